#include "Games/Hospital/hospital_roleWin.h"

#include "Games/Hospital/Hospital_WinCure.h"
#include "Games/Models/records.h"
#include "Games/Models/views/heroes/HeadIconBigModel.h"
#include "Games/Models/views/heroes/InfoWindow_Trait.h"
#include "StaticDatas/tables.h"
#include "display/text/text_field.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(hospital_roleWin, GamePanel, initRole, hero);
REFLECT(hospital_traitOne, GamePanel, setID, setOn, readonly(isOn), ID, isGood);

hospital_roleWin::hospital_roleWin() = default;
hospital_roleWin::~hospital_roleWin() = default;

void hospital_roleWin::construct(const Ref<SwfSprite>& window, const Function& fun)
{
    Fun = fun;
    if (!takePlace(window))
        return;
    m_head = own(make<HeadIconBigMainModel>(view->getSprite("角色")));
    for (const bool isGood : { true, false }) {
        auto& slots = isGood ? m_good : m_bad;
        while (
            const Ref<SwfSprite> slot = view->getSprite((isGood ? "正面" : "负面") + Value(slots.size() + 1).toText()))
            slots.push_back(own(make<hospital_traitOne>(slot, isGood, bind<&hospital_roleWin::onSlot>(this))));
    }
}

void hospital_roleWin::initRole(const Ref<RoleModel>& role)
{
    hero = role;
    if (m_head)
        m_head->initRole(role);
    fill(m_good, "正面");
    fill(m_bad, "负面");
}

void hospital_roleWin::fill(const std::vector<Ref<hospital_traitOne>>& slots, const Text& side) const
{
    const std::vector<int> ids = hero->traitIds(side);
    for (std::size_t index = 0; index < slots.size(); ++index) {
        const int id = index < ids.size() ? ids[index] : 0;
        slots[index]->setID(id);
        slots[index]->setOn(static_cast<bool>(hero->Dic_Trait[side][id]["锁定"]));
    }
}

void hospital_roleWin::onSlot(const Ref<hospital_traitOne>& slot, const Text& button)
{
    if (button == "btn_锁")
        return void(Fun(slot));
    destroy(m_description);
    m_description = own(make<InfoWindow_Trait>(slot->ID));
}

// A slot

void hospital_traitOne::construct(const Ref<SwfSprite>& slot, bool good, const Function& fun)
{
    Fun = fun;
    isGood = good;
    if (!takePlace(slot))
        return;
    for (const char* name : { "tx_name", "tx_操作" })
        if (const Ref<TextField> text = controls->MT ? controls->MT->getTextField(name) : nullptr)
            text->touchable(false); // It lies on a button.
    setID(0);
    setOn(false);
}

void hospital_traitOne::setID(int id)
{
    ID = id;
    visible(id > 0);
    if (id > 0)
        controls->setText("tx_name", SData_Trait::getInstance()->Dic[id]["名称"]);
}

void hospital_traitOne::setOn(bool isLocked)
{
    if (const Ref<DisplayObject> mark = isGood ? view->getChildByName("_锁") : nullptr)
        mark->visible(isLocked);
    controls->setText("tx_操作", Hospital_WinCure::operation(isGood, isLocked));
}

bool hospital_traitOne::isOn() const
{
    const Ref<DisplayObject> mark = isGood ? view->getChildByName("_锁") : nullptr;
    return mark && mark->visible();
}
