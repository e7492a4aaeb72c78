#include "Games/Task/Task_One.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Models/views/things/IconModel.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "object/statics.h"

REFLECT(Task_One, GamePanel, onShowNowFlag, ID);

static std::map<std::string, Rectangle> rooms; // By the symbol of the rows.
static const Statics statics(Lifetime::Restart, rooms);

void Task_One::construct(const Text& symbol, int id, const Value& screen)
{
    m_symbol = symbol;
    ID = id;
    m_screen = screen;
    visible(false);
}

void Task_One::dispose()
{
    m_screen = nullptr;
    GamePanel::dispose();
}

void Task_One::visible(bool isVisible)
{
    GamePanel::visible(isVisible);
    if (isVisible && !view)
        build();
}

void Task_One::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    const Rectangle taken = room();
    for (const Point& corner : { Point{ taken.x, taken.y }, Point{ taken.right(), taken.bottom() } })
        bounds.add(matrix * corner);
}

Rectangle Task_One::room() const
{
    const auto [known, isNew] = rooms.try_emplace(m_symbol.string());
    if (isNew)
        if (const Ref<SwfSprite> row = MySourceManager::getInstance()->getSprFromSwf("SWF_TaskView", m_symbol)) {
            known->second = row->getBounds(row.get());
            row->dispose();
        }
    return known->second;
}

void Task_One::build()
{
    view = MySourceManager::getInstance()->getSprFromSwf("SWF_TaskView", m_symbol);
    if (!view)
        return;
    addChild(view);
    wire();
    const Value task = SData_Task::getInstance()->Dic[ID], rewards = task["奖励"];
    for (int number = 1;; ++number) {
        const Ref<SwfSprite> place = view->getSprite("icon" + std::to_string(number));
        if (!place)
            break;
        if (const Value reward = rewards[number - 1]; reward.isAbsent())
            place->removeFromParent(true);
        else
            own(make<IconModel>(make<GameObjectModel>(reward), place))->openOnTap();
    }
    controls->setText("tx_地点", task["地点"]);
    onShowNowFlag();
}

void Task_One::onShowNowFlag()
{
    if (!view)
        return;
    const Value task = SData_Task::getInstance()->Dic[ID], state = PlayerMain::getInstance()->Dic_任务[ID];
    const bool isDone = state["完成"] == true, isClaimed = isDone && state["进度"] == "已领取",
               isClaimable = isDone && state["进度"] == "未领取",
               isRunning = !state.isAbsent() && !isClaimed && !isClaimable;
    for (const auto& [name, shows] :
        { std::pair("_未接", state.isAbsent()), { "_进行中", isRunning }, { "_已领取", isClaimed } })
        if (const Ref<DisplayObject> mark = view->getChildByName(name))
            mark->visible(shows);
    if (controls->MBC)
        controls->MBC->onVisible("btn_领取", isClaimable);
    controls->setText("tx_name", task["名称"]);
    const std::vector<Map::Pair> targets = entriesOf(task["内容"]);
    Text progress = "";
    if (isRunning && task["类型"] == 1 && !targets.empty()) { // Something to defeat
        const int needed = targets[0].value.integer();
        progress
            = "进度：" + Value(needed - state["进度"]["剩余数量"].integer()).toText() + "/" + Value(needed).toText();
    }
    controls->setText("tx_进度", progress);
}

void Task_One::onButton(const Text&) { m_screen.call("onClickToGift", { ID }); }
