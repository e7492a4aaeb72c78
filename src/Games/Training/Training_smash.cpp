#include "Games/Training/Training_smash.h"

#include "Games/Models/views/heroes/HeadIconBigModel.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(Training_smash, GamePanel, initRole, readonly(maxNum), Arr_one);
REFLECT(smash_tarOne, GamePanel, setRole, Tar);

Training_smash::Training_smash() = default;
Training_smash::~Training_smash() = default;
smash_tarOne::smash_tarOne() = default;
smash_tarOne::~smash_tarOne() = default;

void Training_smash::construct(const Ref<SwfSprite>& panel, const Function& fun)
{
    Fun = fun;
    if (!takePlace(panel))
        return;
    std::vector<Ref<SwfSprite>> slots;
    for (const Ref<DisplayObject>& child : view->children())
        if (auto* sprite = dynamic_cast<SwfSprite*>(child.get()); sprite && child->classLink == "spr_RoleOne")
            slots.push_back(sprite);
    std::ranges::stable_sort(slots, {}, [](const auto& slot) { return std::pair(slot->y(), slot->x()); });
    for (const Ref<SwfSprite>& slot : slots)
        Arr_one->add(own(make<smash_tarOne>(
            slot, whileAlive(this, [this](const Ref<smash_tarOne>& one) { Fun("取消", one->Tar->NetID); }))));
}

void Training_smash::initRole(const Ref<List>& heroes)
{
    for (int index = 0; index < maxNum(); ++index)
        Arr_one->at(index).to<Ref<smash_tarOne>>()->setRole(
            heroes && index < heroes->length() ? heroes->at(index).as<RoleModel>() : Ref<RoleModel>());
}

void Training_smash::onButton(const Text& name)
{
    const Ref<List> ids = list();
    for (const Value& slot : *Arr_one)
        if (const Ref<RoleModel> hero = slot.to<Ref<smash_tarOne>>()->Tar)
            ids->add(hero->NetID);
    if (name == "btn_分解" && ids->length() > 0)
        Fun("分解", ids);
}

// A slot

void smash_tarOne::construct(const Ref<SwfSprite>& slot, const Function& fun)
{
    Fun = fun;
    if (!slot)
        return;
    Tool_SpriteUtils::onAddchild_ChangeParent(this, slot);
    m_head = own(make<HeadIconBigMainModel>(slot)); // The head works the slot's controls.
    whenTapped(this, whileAlive(this, [this] {
        if (Tar)
            Fun(this);
    }));
    setRole(nullptr);
}

void smash_tarOne::setRole(const Ref<RoleModel>& hero)
{
    Tar = hero;
    m_head->initRole(hero);
    m_head->visible(static_cast<bool>(hero));
}
