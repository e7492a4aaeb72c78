#include "Games/Fuben/Windows/Fuben_UI_TaskInfo.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "StaticDatas/tables.h"
#include "shell/MyEventManagerOne.h"

REFLECT(Fuben_UI_TaskInfo, GamePanel, onRefreshF);

void Fuben_UI_TaskInfo::construct(const Ref<SwfSprite>& place)
{
    if (!takePlace(place))
        return;
    own(make<MyEventManagerOne>())
        ->addListenerF(PlayerMain::changed("Dic_任务"), bind<&Fuben_UI_TaskInfo::onRefreshF>(this));
    onRefreshF();
}

void Fuben_UI_TaskInfo::onRefreshF()
{
    const auto tasks = entriesOf(PlayerMain::getInstance()->Dic_任务);
    const auto task = std::ranges::find_if(
        tasks, [](const Map::Pair& one) { return !one.value.isAbsent() && one.value["完成"] != Value(true); });
    visible(task != tasks.end());
    if (task == tasks.end())
        return;
    const Value row = SData_Task::getInstance()->Dic[task->key];
    const Text name = row["名称"].toText();
    if (const Value hint = row["地点"]; !hint.isAbsent())
        controls->setText("tx_地点", hint.toText()); // The name alone doesn't say what there is to do.
    if (row["类型"] == Value(2))
        controls->setText("tx_info", name);
    if (row["类型"] != Value(1))
        return;
    const auto counts = entriesOf(row["内容"]);
    const int needed = counts.empty() ? 0 : counts[0].value.integer();
    const int done = needed - task->value["进度"]["剩余数量"].integer();
    controls->setText("tx_info", name + "(" + Value(done).toText() + "/" + Value(needed).toText() + ")");
}
