// A fighter on the screen: his figure at its place, the bar of his life, and what happens around him. The figure is a
// skeleton with a label for each action, or a clip of an atlas library for each; actions step it frame by frame.

#pragma once

#include "Games/Fights/FightFigure.h"
#include "ui/MyView/MyMC.h"

#include <deque>

class Fight_Role;
class MyMouseEventGpu;

class Fight_Figure final : public FightFigure {
public:
    static Fight_Figure* of(const Fight_Role& role); // Null for a fighter whom nobody shows.
    static Fight_Figure& madeFor(Fight_Role& role);

    Fight_Figure();
    ~Fight_Figure() override;
    void construct(Fight_Role* role);
    void destroyF() override;
    void place(const Ref<SwfSprite>& sprite); // Puts him on the screen. Buffs may have acted on him before.
    void addMouseEvent(const Function& fun); // A tap gives the fighter.

    bool hasClip() const override { return static_cast<bool>(roleMC); }
    void show(const Text& url, const Text& library) override;
    void rebuild() override;
    void step(bool loops = false) override;
    void stepTo(int frame) override;
    int frame() const override { return roleMC ? roleMC->currentFrame() : 0; }
    int frames() const override { return roleMC ? roleMC->totalFrames() : 0; }
    bool isComplete() const override { return !roleMC || roleMC->isComplete(); }
    void follow() override;
    void hide() override;
    void onIcons() override { m_hasNewIcons = true; }
    void onAct(const Ref<Fight_Buff>& buff) override { m_acting.push_back(buff); }
    bool isHidden() const { return !Role || !Role->visible(); }

    void showDrops(const Value& things);
    void enterF(); // One buff after another shows that it acts, and their icons keep in line.

    Ref<SwfSprite> Role; // The fighter's place in the layout, which holds the clip.
    Ref<MyMC> roleMC;
    Text nowMcLink; // The clip or label that shows.
    Value McHp; // A Fight_RoleHPMc, or its replacement.

private:
    Ref<MyMC> makeSkeleton() const;
    Ref<MyMC> makeClip(const Text& library, const Text& url) const;
    void wear(const Ref<MyMC>&);
    void lineUpIcons() const;

    Fight_Role* m_role = nullptr;
    std::map<std::string, Ref<MyMC>> dicMCs; // An atlas library's clips by name; null for one that it lacks.
    Ref<MyMouseEventGpu> m_touch;
    Ref<Sprite> m_drops;
    std::deque<Ref<Fight_Buff>> m_acting; // Buffs that wait for their turn to show that they act.
    bool m_hasNewIcons = false;
    int m_rest = 0; // Frames until the next buff shows that it acts.
};

template <>
Class& classOf<Fight_Figure>();
