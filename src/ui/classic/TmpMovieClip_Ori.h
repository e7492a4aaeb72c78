// Shows a clip on the classic list once and then goes: TmpMovieClip for what lies in front of the GPU display.

#pragma once

#include "ui/MyView/ClipGroup.h"

class TmpMovieClip_Ori final : public ClipGroup {
public:
    // `endAction` at the end: "nor" goes, "点击" and "屏幕点击" go after a click on it or anywhere, and each calls back
    // as it goes. "手动" calls back and stays.
    void construct(const Ref<SwfSprite>& clip, const Function& callback = nullptr, const Text& endAction = "nor");
    void dispose() override; // Calls back if that has not happened yet.

private:
    void onEnd();

    Function m_callback;
    Text m_endAction;
};

template <>
Class& classOf<TmpMovieClip_Ori>();
