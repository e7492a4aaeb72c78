#include "Games/Skills/SkillLvupWin.h"

#include "Games/Models/ItemModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/Skills/skill_study.h"
#include "StaticDatas/tables.h"
#include "net/CMD/commands.h"

REFLECT(SkillLvupWin, PriceWindow);

void SkillLvupWin::construct(const Ref<RoleModel>& hero, const Ref<SkillModel>& skill, const Function& fun)
{
    Fun = fun;
    m_hero = hero;
    m_skill = skill;
    open("SWF_SkillView", "spr_弹窗_升级消耗");
}

Value SkillLvupWin::price() const { return skill_study::cost(*m_hero, *m_skill); }

void SkillLvupWin::onPrice(const Value& price)
{
    whenTapped(view, whileAlive(this, [this] { leave(false); }));
    if (price.isAbsent())
        return;
    const int item = price["道具id"].integer(), count = price["道具消耗"].integer();
    const Value name = SData_Item::getInstance()->Dic[item]["名称"];
    controls->setNum("num_gold", price["金币消耗"]);
    controls->setText("tx_item", (name.isAbsent() ? Text("Null") : name.text()) + " x" + Value(count).toText());
    controls->setText("tx_now", "当前数量：" + Value(PlayerMain::getInstance()->getItemNumByBaseID(item)).toText());
    own(make<IconModel>(make<ItemModel>(0, item, count), view->getSprite("_icon")));
}

void SkillLvupWin::confirm()
{
    pay<CMD114>({ { "操作", "学习" }, { "佣兵id", m_hero->NetID }, { "技能id", m_skill->SID } }, "升级成功");
}
