// The busy indicator around requests: covers the screen and takes its touches.

#pragma once

#include "assets/atlas/SwfSprite.h"

class LoadingSmall final : public Object {
public:
    static void showF(const Text& str = nullptr, bool org = false); // `org`: on the classic list.
    static void removeF(int num = 99999); // Takes back so many shows; without a number all of them.

    static inline int countNum = 0;
    static Ref<LoadingSmall> One;

    void construct(const Text& str, bool org);
    void onChangeTX(const Text& str);
    void destroyF();

private:
    Ref<SwfSprite> m_view;
};

template <>
Class& classOf<LoadingSmall>();
