// A fighter's figure at his place on the screen: a skeleton with a label for each action, or a clip of an atlas library
// for each. Actions step it frame by frame.

#pragma once

#include "ui/MyView/MyMC.h"

class Fight_Role;

class Fight_Figure final : public Object {
public:
    void construct(Fight_Role* role, const Ref<SwfSprite>& place);
    void destroyF();

    void show(const Text& url, const Text& library); // From its first frame, standing still.
    void rebuild(); // The fighter has changed his shape.
    void step(bool loops = false); // One frame of the game.
    void stepTo(int frame);
    int frame() const { return roleMC ? roleMC->currentFrame() : 0; }
    int frames() const { return roleMC ? roleMC->totalFrames() : 0; }
    bool isComplete() const { return !roleMC || roleMC->isComplete(); }
    void follow(); // To where the fighter is.
    void hide();

    Ref<SwfSprite> Role; // The place
    Ref<MyMC> roleMC;
    Text nowMcLink; // What shows.

private:
    Ref<MyMC> makeSkeleton() const;
    Ref<MyMC> makeClip(const Text& library, const Text& url) const;
    void wear(const Ref<MyMC>&);

    Fight_Role* m_role = nullptr;
    std::map<std::string, Ref<MyMC>> dicMCs; // Of an atlas library, by name; null for one that it lacks.
};

template <>
Class& classOf<Fight_Figure>();
