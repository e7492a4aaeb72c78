#include "Games/Task/ViewClass_TaskView.h"

#include "Games/Models/records.h"
#include "Games/Models/views/things/PackageModel.h"
#include "net/CMD/commands.h"
#include "ui/Tools/AlertSmall.h"

REFLECT(ViewClass_TaskView, GameWindow, onClickToGift);

static constexpr const char* taskList = "任务";

void ViewClass_TaskView::construct(const Function& fun)
{
    tellsFirst = true;
    Fun = fun;
    reportAs("任务");
    open("SWF_TaskView", "spr_View", { "SWF_IconArm", "SWF_IconItem", "SWF_IconMat", "SWF_IconWea" });
}

std::vector<int> ViewClass_TaskView::orderOf(const Value& tasks)
{
    const auto groupOf = [](const Value& task) {
        return task["完成"] != true ? 1 : task["进度"] == "未领取" ? 0 : task["进度"] == "已领取" ? 2 : 1;
    };
    std::vector<Map::Pair> all = entriesOf(tasks);
    sortStably(all, [&](const Map::Pair& a, const Map::Pair& b) {
        const int groupA = groupOf(a.value), groupB = groupOf(b.value);
        return groupA != groupB ? groupA < groupB : compareTexts(a.key.toText(), b.key.toText()) < 0;
    });
    std::vector<int> ids;
    for (const Map::Pair& task : all)
        ids.push_back(task.key.integer());
    return ids;
}

void ViewClass_TaskView::onOpen()
{
    const Ref<PackageModel> bag = own(make<PackageModel>(view->getSprite("_背包")));
    bag->namesPrice = false;
    bag->onCanSoldF();
    bag->FunSelect = whileAlive(bag.get(), [grid = bag.get()](int index) {
        if (const Ref<IconModel> cell = grid->cell(index))
            cell->onShowInfoWindow();
    });
    if (!controls->MS)
        return;
    const Text symbol = controls->MS->getOneClass_ByName(taskList);
    const Ref<List> rows = list();
    for (const int id : orderOf(PlayerMain::getInstance()->Dic_任务)) {
        m_rows.push_back(own(make<Task_One>(symbol, id, this)));
        rows->add(m_rows.back());
    }
    controls->MS->addSlideMc(taskList, list({ rows, nullptr }));
}

void ViewClass_TaskView::onClickToGift(int id)
{
    if (busy())
        return;
    ask<CMD110>({ { "操作", "领取" }, { "任务", id } }, [this, id] {
        AlertSmall::showF("成功领取奖励！");
        for (const Ref<Task_One>& row : m_rows)
            if (row->ID == id)
                row->onShowNowFlag();
    });
}
