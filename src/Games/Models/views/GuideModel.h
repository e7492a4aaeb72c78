// A step of the tutorial, over all screens: somebody explains, and a pointer shows where to tap. There is one at a
// time.
//
//     if (!GuideModel::instance)
//         make<GuideModel>(this, "主线", SData_Guide::getInstance()->Dic[1]["town"]);
//
// The host, compiled or a script, has onGuideBack, which gets {"type": "click", "btn"} or {"type": "click", "坐标"} for
// what it shall do in place of the player, or null; and getBtnPosition and getPosition, which tell where something is
// on the stage, or null.

#pragma once

#include "ui/GameWindow.h"

class GuideModel final : public GameWindow {
public:
    static Ref<GuideModel> instance; // The one that is open.

    void construct(const Value& host, const Text& module, const Value& step);
    void dispose() override; // The host hears nothing.

private:
    void onOpen() override;
    void onButton(const Text&) override;
    void listen(const Ref<SwfSprite>& pointer);
    void movePointer(const Ref<DisplayObject>& pointer) const;
    void onDown();
    void onTap();
    void end();
    void finish();
    Value result() const;
    Value hostSays(const char* method, const Value& argument) const; // Null when it has no such method.

    Value m_host;
    Text m_module;
    Value m_step;
};

template <>
Class& classOf<GuideModel>();
