// A line of news from the server, which slides in over everything. It goes when it is pressed, or after a while, and
// then the next one comes.
//
//     Announcement::show("<b>今晚维护</b>");

#pragma once

#include "assets/atlas/SwfMovieClip.h"

class Announcement final : public Object {
public:
    static void show(const Text& html);

    void construct(const Text& html);
    void destroyF();

private:
    static void showNext();
    void onShown();

    static constexpr double stay = 8; // Seconds

    Ref<SwfSprite> m_banner;
    int m_timeOut = 0;
};

template <>
Class& classOf<Announcement>();
