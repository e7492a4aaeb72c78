// A fighter: keys lead him, or his AI. He walks, jumps, strikes, guards, throws others, and falls when he is struck.
//
//     const Ref<BasicPerson> hero = make<BasicPerson>("Fighter1");
//     hero->group = "heroes";
//     hero->isCheckWorldBorder = true;
//     world->addPerson(hero);
//     hero->contralStart(); // The player leads him from now on.
//
//     const Ref<BasicPerson> foe = make<BasicPerson>("Fighter2");
//     foe->fightDataId("skeleton");
//     foe->getAi()->start();
//
// Each of his parts has a header of its own; scripts find all of their members here.
//
//     PersonKeys      what each key does
//     PersonLabels    what he does by the keys that are held; jumps, stuns, and how he gets up
//     PersonSkills    skills that keys begin, with KeyHistory and PowerLogic; PersonActs plays them
//     PersonHits      how he takes a blow, guards, and has his own one parried; blows.h has the kinds
//     PersonRoom      how bodies push each other
//     PersonData      where his fight data come from

#pragma once

#include "engine/sprites/PersonActs.h"
#include "engine/sprites/PersonData.h"
#include "engine/sprites/PersonHits.h"
#include "engine/sprites/PersonKeys.h"
#include "engine/sprites/PersonLabels.h"
#include "engine/sprites/PersonRoom.h"
#include "engine/sprites/PersonSkills.h"
#include "engine/sprites/QGameSprite.h"

class QAI;
class QContral;

class BasicPerson : public QGameSprite,
                    public PersonLabels,
                    public PersonKeys,
                    public PersonSkills,
                    public PersonActs,
                    public PersonHits,
                    public PersonRoom,
                    public PersonData {
public:
    static constexpr const char* className = "BP";

    BasicPerson();
    ~BasicPerson() override;
    void construct(const Value& libObj, const Text& mcName = nullptr, double scale_ = 1, bool delayInit = false,
        bool isInSkel = false);
    void dispose() override;
    bool isPerson() const override { return true; }

    // --- Who leads him

    void contralStart(const Value& libObj = nullptr); // The player: with a library, there are buttons on the screen.
    void contralStop();
    bool isContralStop() const;
    Ref<QContral> zc; // Null until then.
    Ref<QAI> getAi(); // Made on first use. It does nothing until it is started.
    void fightInit(); // He walks in from one side, if nobody has given him a place.

    void setPowerLevel(int) { } // For scripts that still call them.
    void setPowerProgress(double) { }

    // --- What his parts do with a sprite's life

    Value gotoAndPlayLabel(const Text& label, bool isPlayToEnd = false, bool reverse = false) override;
    void frameComplete(const Ref<Event>& event = nullptr) override;
    void wait(bool isKeyDown = false) override { choose(isKeyDown); }
    void onTouchFloor() override { touchFloor(); }
    void onRest() override;
    void play() override;
    void execSoFun(const Value& skill) override { startSkill(skill); }
    void clearBufferAction(const Text& id = nullptr) override;
    void xuanyun() override { stun(); }
    void xuanyunFin() override { endStun(); }
    void hitLogic(const Value& strike, const Ref<QGameSprite>& attacker, const Point& point, const Value& body, bool,
        int hitNum, bool isNoHitCheck = false) override;
    bool checkHitedObject(const Value& body, const Value& strike, const Ref<QGameSprite>& victim, int hitNum) override;
    void past(const Value& area, const Ref<QGameSprite>& holder) override;
    void checkBorder(double srcX = -1, bool isNowCheck = false, double backBl = 0.5,
        const Ref<QGameSprite>& passZG = nullptr) override;
    void moveToX(double x, double time = 0.2, const Value& user = nullptr) override; // `user`: pushes him.
    using QGameSprite::jumpY;
    void jumpY(double) override;
    using QGameSprite::visible;
    void visible(bool) override; // While he is hidden he is not in the world.
    void loadMosterID(const Text& id) override { fightDataId(id); }
    void takeAiData(const Value& fightData) override;
    void takeControl(const Ref<QGameSprite>& former) override;

private:
    void leaveWorld();
    void forgetHiding();

    Ref<QWorld> m_hiddenFrom; // The world that he has left.
};

template <>
Class& classOf<BasicPerson>();
