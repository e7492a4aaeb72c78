// Shows a clip of the classic list once and then goes: TmpMovieClip for what lies in front of the GPU display.

#pragma once

#include "display/movie_clip.h"

class TmpMovieClip_Ori final : public Sprite {
public:
    // At the end of the clip: "nor" goes, "点击" and "屏幕点击" go after a click on it or anywhere, and each calls back
    // as it goes. "手动" calls back and stays.
    void construct(const Ref<MovieClip>& clip, const Function& callback = nullptr, const Text& endAction = "nor");
    void destroyF() { dispose(); } // Calls back if that has not happened yet.
    void dispose() override;

    void addMC(const Ref<MovieClip>& clip); // One more to show, stop and play.
    void stopF();
    void playF();

    bool End = false;

private:
    void onEnd();

    Function m_callback;
    Text m_endAction;
    std::vector<Ref<MovieClip>> m_clips;
};

template <>
Class& classOf<TmpMovieClip_Ori>();
