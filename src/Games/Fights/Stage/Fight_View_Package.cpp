#include "Games/Fights/Stage/Fight_View_Package.h"

#include "Games/Fights/fight_words.h"
#include "Games/Models/EquipmentModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/views/things/InfoWindow_Equip.h"
#include "Games/Models/views/things/InfoWindow_Item.h"
#include "net/CMD/commands.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/AlertSmall.h"

REFLECT(Fight_View_Package, GameWindow);

void Fight_View_Package::construct(Fight_Role* drinker, const Function& fun)
{
    m_role = drinker;
    Fun = fun;
    reportAs("战斗_背包");
    open("SWF_FightView", "spr_V喝药");
}

void Fight_View_Package::onOpen()
{
    whenTappedBeside([this] { m_details && !m_details->isRetired() ? destroy(m_details) : leave(false); });
    m_bag = own(make<PackageModel>(view->getSprite("_背包")));
    m_bag->FunSelect = bind<&Fight_View_Package::onThing>(this);
}

void Fight_View_Package::onThing(int index)
{
    m_bag->nowPo = index;
    destroy(m_details);
    const Ref<Object> thing = m_bag->getNowObj();
    if (const Ref<EquipmentModel> piece = dynamic_cast<EquipmentModel*>(thing.get()))
        return void(m_details = own(make<InfoWindow_Equip>(piece, nullptr)));
    const Ref<ItemModel> item = dynamic_cast<ItemModel*>(thing.get());
    if (!item || item->Num <= 0 || item->Type != "药剂")
        return;
    m_details = own(make<InfoWindow_Item>(item,
        whileAlive(this,
            [this, item](const Value& button) {
                if (button == "btn_使用" && !busy())
                    drink(item);
            }),
        InfoWindow_Item::Use));
}

void Fight_View_Package::drink(const Ref<ItemModel>& potion)
{
    if (m_role->value(attr::hp) >= m_role->value(attr::hpMax)) // It would cost the potion and his turn.
        return AlertSmall::showF("该佣兵的生命已满！");
    ask<CMD106>({ { "操作", "使用道具" }, { "mid", potion->NetID }, { "战斗中", true } },
        whileAlive(this, [this, potion](const Value& reply) {
            if (reply["结果"] != true) // A refusal shows not even a reason.
                return;
            const Value hp = potion->dicValues["hp"];
            m_role->bePureF(hp.isAbsent() ? potion->dicValues["生命"].integer() : hp.integer());
            leave(true);
        }));
}
