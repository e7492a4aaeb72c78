#include "Games/Fights/Stage/Fight_roundsActionList.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/Stage/Fight_Figure.h"
#include "Games/Fights/Stage/Fight_RoleHPMc.h"
#include "Games/Fights/TurnOrder.h"
#include "Games/Models/views/heroes/HeadIconModel.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"

REFLECT(Fight_roundsActionList, GamePanel);

static constexpr double slideTime = 0.25;
static constexpr int slideFrames = 8;
static constexpr double headWidth = 58; // The plate's edge included

Fight_roundsActionList::Fight_roundsActionList() = default;
Fight_roundsActionList::~Fight_roundsActionList() = default;

void Fight_roundsActionList::construct(const Ref<SwfSprite>& place, int count)
{
    if (!takePlace(place))
        return;
    for (int number = 1; const Ref<SwfSprite> cell = view->getSprite("_head" + numberToString(number)); ++number) {
        if (number > count) {
            cell->removeFromParent(true);
            continue;
        }
        Arr_posizion.push_back(cell->x());
        Arr_icon.push_back({ own(make<HeadIconModel>(nullptr, cell, nullptr, true)), nullptr });
        cell->visible(false);
    }
    const Ref<DisplayObject> plate = view->getChildByName("_back");
    if (!plate || Arr_posizion.empty())
        return;
    const double before = plate->width(); // The plate holds all heads that there can be.
    plate->width(Arr_posizion.back() + headWidth - plate->x());
    x(x() + (before - plate->width()) / 2 * view->scaleX());
}

void Fight_roundsActionList::onNewRoundsF(const TurnOrder& order)
{
    const std::vector<Ref<Fight_Role>>& waiting = order.waiting();
    for (std::size_t index = 0; index < Arr_icon.size(); ++index) {
        Head& head = Arr_icon[index];
        const bool isUsed = index < waiting.size();
        head.icon->parent()->visible(isUsed);
        head.fighter = isUsed ? waiting[index] : nullptr;
        if (!isUsed)
            continue;
        head.icon->initF(waiting[index]);
        head.icon->x(Arr_posizion[index]);
        if (const Value bar = waiting[index]->McHp(); !bar.isAbsent())
            bar.call("setActPosition", { index + 1 });
    }
}

int Fight_roundsActionList::onNextF(const TurnOrder& order)
{
    std::size_t place = 0;
    for (const Ref<Fight_Role>& one : order.waiting()) {
        const auto head = std::ranges::find(Arr_icon, Ref<Object>(one), &Head::fighter);
        if (head == Arr_icon.end())
            continue;
        const Ref<Tween> tween = make<Tween>(head->icon->parent(), slideTime);
        tween->animate("x", Arr_posizion[place++]);
        MainManager::getInstence()->MTM->addTmpTween(make<TmpTween>(tween));
    }
    for (const Head& head : Arr_icon) // The heads of those who have acted or fallen
        if (std::ranges::find(order.waiting(), head.fighter, [](const auto& one) { return Ref<Object>(one); })
            == order.waiting().end())
            head.icon->parent()->visible(false);
    return place > 0 ? slideFrames : 0;
}
