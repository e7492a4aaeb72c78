#include "Games/Fuben/Fuben_Duty.h"

#include "Games/Fuben/Map/MAP_CompOne.h"
#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "net/CMD/commands.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LoadingSmall.h"

REFLECT(Fuben_Duty, Object);

Fuben_Duty::Fuben_Duty() = default;
Fuben_Duty::~Fuben_Duty() = default;

void Fuben_Duty::construct(ViewClass_Fuben* owner)
{
    screen = owner;
    m_events = make<MyEventManagerOne>();
    start();
}

void Fuben_Duty::destroyF()
{
    destroy(m_events);
    retire();
}

bool Fuben_Duty::take(const Ref<MAP_Item>& item)
{
    if (!screen->isFree())
        return false;
    square = { item->row, item->col };
    screen->busy(true);
    return true;
}

Ref<MAP_CompOne> Fuben_Duty::component() const
{
    const Ref<MAP_Item> item = screen->Map->getItemByRC(square.row, square.column);
    return item ? item->comp : nullptr;
}

void Fuben_Duty::finish() const
{
    screen->RoleMain->onRefreshControllItems();
    screen->busy(false);
}

static Ref<CMD106> request(const char* operation, const Value& square)
{
    const Ref<CMD106> command = make<CMD106>();
    command->writeValue_Dic("操作", operation);
    command->writeValue_Dic("坐标", square);
    return command;
}

void Fuben_Duty::report(const char* operation, const Value& where) const { request(operation, where)->sendF(false); }

void Fuben_Duty::ask(const char* operation, const Value& where, Pairs more, const Function& onDone)
{
    const Ref<CMD106> command = request(operation, where);
    for (const auto& [key, value] : more)
        command->writeValue_Dic(key, value);
    LoadingSmall::showF();
    command->funAddListener(
        [kept = Ref(this), operation, onDone](const Value& reply) {
            LoadingSmall::removeF(1);
            if (kept->isRetired())
                return;
            Config::Log({ operation, reply });
            if (!reply.isAbsent() && !reply["结果"].looselyEquals(false))
                return void(onDone(reply));
            kept->finish();
            Tool_Function::onShowNetBadWindow(reply);
        },
        true);
    command->sendF();
}
