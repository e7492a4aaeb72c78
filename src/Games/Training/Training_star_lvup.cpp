#include "Games/Training/Training_star_lvup.h"

#include "Games/Models/views/heroes/InfoWindow_Trait.h"
#include "StaticDatas/SData_RolePiece.h"
#include "StaticDatas/tables.h"
#include "display/text/text_field.h"
#include "net/CMD/commands.h"
#include "ui/MyView/MySelectSingleBTN.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(Training_star_lvup, GameWindow);
REFLECT(training_starup_Tezhi, GamePanel, readonly(NowTID), Arr_id);

Training_star_lvup::Training_star_lvup() = default;
Training_star_lvup::~Training_star_lvup() = default;

void Training_star_lvup::construct(
    const Function& fun, int star, const Value& traits, const Value& values, const Ref<RoleModel>& hero)
{
    Fun = fun;
    m_star = star;
    m_traits = traits;
    m_values = values;
    m_hero = hero;
    open("SWF_StarClass", "spr_弹窗_星级提升");
}

void Training_star_lvup::onOpen()
{
    m_choice = own(make<training_starup_Tezhi>(view->getSprite("_特质"), m_traits));
    controls->setNum("num_星级初始", m_star);
    controls->setNum("num_星级升级", m_hero->Star);
    for (const auto& [before, after, key] :
        std::initializer_list<std::array<const char*, 3>>{ { "tx_生命升前", "tx_生命升后", "hpMax" },
            { "tx_物攻升前", "tx_物攻升后", "物攻" }, { "tx_魔攻升前", "tx_魔攻升后", "魔攻" },
            { "tx_物防升前", "tx_物防升后", "物防" }, { "tx_魔防升前", "tx_魔防升后", "魔防" } }) {
        controls->setText(before, m_values[key]);
        controls->setText(after, m_hero->DicValues[key]);
    }
    controls->setText("tx_升星加成", SData_RolePiece::getInstance()->Dic["所需碎片"][m_hero->Rank][m_star]["描述"]);
}

void Training_star_lvup::onButton(const Text& name)
{
    const Value trait = m_choice->NowTID();
    if (name == "btn_exit")
        return askToLeave("确认不保留特质离开吗？");
    if (trait == -1)
        return askToLeave("还未选择特质，确认要离开吗？");
    ask<CMD116>({ { "操作", "特质" }, { "保留", true }, { "佣兵id", m_hero->NetID }, { "特质id", trait } },
        whileAlive(this, [this] { leave(); }));
}

void Training_star_lvup::askToLeave(const char* question)
{
    AlertWindow::showF(question, nullptr, busyUntil(whileAlive(this, [this] { leave(); })), nullptr, true, busyUntil());
}

// The choice

void training_starup_Tezhi::construct(const Ref<SwfSprite>& panel, const Value& traits)
{
    Arr_id = traits;
    if (!takePlace(panel))
        return;
    const Value table = SData_Trait::getInstance()->Dic;
    for (const int number : { 1, 2 })
        if (const Text name = "tx_name" + Value(number).toText();
            const Ref<TextField> field = controls->MT->getTextField(name)) {
            controls->setText(name, table[traits[number - 1]]["名称"]); // Traits may be fewer than fields.
            field->touchable(false); // The text lies on a button.
        }
    if (const Ref<MySelectSingleBTN> group = controls->MSB ? controls->MSB->getSBtn("特质") : nullptr) {
        group->setNow("btn_1");
        group->canCancel = true;
    }
}

Value training_starup_Tezhi::NowTID() const
{
    const Ref<MySelectSingleBTN> group = controls && controls->MSB ? controls->MSB->getSBtn("特质") : nullptr;
    const Value trait = group && group->Now >= 0 ? Arr_id[group->Now] : Value();
    return trait.isAbsent() ? Value(-1) : trait;
}

void training_starup_Tezhi::onButton(const Text& name)
{
    if (name == "btn_获得" && NowTID() != -1) {
        busy(true); // The choice is made. Without one it could only be given up from now on.
        controls->MBC->onPause(nullptr, true); // One sees that these buttons are out of use.
    } else if (name.startsWith("btn_介绍"))
        own(make<InfoWindow_Trait>(Arr_id[Value(name.substring(6)).integer() - 1]));
}
