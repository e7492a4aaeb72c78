#include "Games/Tavern/Tavern_End.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Models/views/heroes/RoleListModel.h"
#include "assets/MySourceManager.h"
#include "assets/atlas/SwfMovieClip.h"
#include "display/stage.h"
#include "shell/MainManagerOne.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/TmpMovieClip.h"

REFLECT(Tavern_End, GameWindow, onHideMore, onClick, arrData, isHide);

static constexpr int fineRank = 4, beat = 26; // Frames

void Tavern_End::construct(const Ref<SwfSprite>& clip, const Value& ids, const Function& fun)
{
    Fun = fun;
    arrData = ids;
    m_clip = dynamic_cast<SwfMovieClip*>(clip.get());
    if (!takePlace(clip) || !m_clip)
        return;
    controls->MBC->onVisible(nullptr, false);
    int best = fineRank - 1, number = 0;
    for (const auto& [index, id] : entriesOf(ids)) {
        const Ref<SwfSprite> place = view->getSprite("card" + Value(++number).toText());
        if (!place)
            break;
        const Ref<RoleModel> hero = PlayerMain::getInstance()->getRoleModelByNetID(id.integer());
        if (!hero)
            continue;
        addCard(place, hero);
        if (hero->Rank > best) {
            best = hero->Rank;
            m_bestCard = number;
        }
    }
    m_isPlaying = true;
    m_clip->loop = false;
    m_clip->completeFunction = bind<&Tavern_End::onPlayed>(this);
    m_clip->hearEvents(bind<&Tavern_End::onEvent>(this));
    m_clip->gotoAndPlay(0, true);
}

void Tavern_End::dispose()
{
    const Ref<Tavern_End> kept = this;
    if (m_clip) {
        m_clip->completeFunction = nullptr;
        m_clip->hearEvents(nullptr);
        m_clip = nullptr;
    }
    GameWindow::dispose();
}

void Tavern_End::addCard(const Ref<SwfSprite>& place, const Ref<RoleModel>& hero)
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    if (hero->Rank >= fineRank)
        if (const Ref<SwfSprite> effect
            = assets->getMcFromSwf("SWF_Tavern", "mc_特效_品质" + Value(hero->Rank).toText()))
            place->addChild(effect);
    if (const Ref<SwfImage> ground = assets->getImgFromSwf("SWF_Tavern", "img_card" + Value(hero->Rank).toText())) {
        ground->x(-ground->width() / 2);
        ground->y(-ground->height() / 2);
        place->addChild(ground);
    }
    if (const Ref<SwfSprite> card = assets->getSprFromSwf("SWF_Tavern", "spr_RoleOne"))
        place->addChild(own(make<RoleListModel_One>(card, hero)));
}

void Tavern_End::onEvent(const Value& event)
{
    if (m_bestCard == 0 || event.toText() != "card" + Value(m_bestCard).toText())
        return;
    m_clip->stop();
    const Ref<DisplayObject> card = view->getChildByName(event.toText());
    if (const Ref<SwfSprite> light = MySourceManager::getInstance()->getMcFromSwf("SWF_Tavern", "mc_期待")) {
        const Ref<TmpMovieClip> player = own(make<TmpMovieClip>(light));
        player->x(card->x());
        player->y(card->y());
        addChild(player);
    }
    own(make<MainManagerOne>())->add_delayFunction(whileAlive(this, [this] { m_clip->play(); }), beat);
}

void Tavern_End::onPlayed()
{
    m_isPlaying = false;
    Screen::current().coverTouches(); // Who has tapped to hurry would press a button.
    controls->MBC->onVisible(nullptr, true);
    if (isHide)
        onHideMore();
}

void Tavern_End::onHideMore()
{
    isHide = true;
    if (m_isPlaying || !controls)
        return;
    const Ref<BTN_Gpu> again = controls->MBC->getBtnByName("btn_招募一次"),
                       done = controls->MBC->getBtnByName("btn_确定");
    controls->MBC->onVisible("btn_招募一次", false);
    controls->MBC->onVisible("btn_招募十次", false);
    if (again && done)
        done->x(again->x());
}

void Tavern_End::onClick(const Text& name)
{
    if (m_isPlaying)
        return;
    if (name == "btn_确定")
        leave(0);
    else if (name == "btn_招募一次")
        leave(1);
    else if (name == "btn_招募十次")
        leave(10);
    else
        dispose();
}
