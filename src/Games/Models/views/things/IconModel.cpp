#include "Games/Models/views/things/IconModel.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/views/things/InfoWindow_Equip.h"
#include "Games/Models/views/things/InfoWindow_Item.h"
#include "assets/MySourceManager.h"
#include "object/statics.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MyMouseEventGpu.h"
#include "ui/MyView/MyViewNumsController.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(IconModel, Sprite, initF, onShowInfoWindow, openOnTap, obj, needShowLv, needShowNum, poInPackage, sprBack,
    swfIcon, icon, imgBack, imgUp, mnum);

static Ref<InfoWindow> openDetails; // The open details, of whatever cell.
static const Statics statics(Lifetime::Restart, openDetails);

IconModel::IconModel() = default;
IconModel::~IconModel() = default;

// Null also where the library is not loaded: then the cell lacks only that piece.
static Ref<DisplayObject> picture(const Text& library, const Text& name)
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    return name && library && assets->getSwf(library) ? assets->getObjFromSwf(library, name) : nullptr;
}

void IconModel::construct(
    const Ref<Object>& thing, const Ref<SwfSprite>& cell, const Text& library, bool showLevel, bool showCount)
{
    swfIcon = library;
    needShowLv = showLevel;
    needShowNum = showCount;
    sprBack = cell ? cell : MySourceManager::getInstance()->getSprFromSwf("SWF_Default", "spr_Icon");
    if (sprBack) {
        name = sprBack->name;
        Tool_SpriteUtils::onAddchild_ChangeParent(this, sprBack);
        mnum = make<MyViewNumsController>(sprBack);
    }
    initF(thing);
}

void IconModel::dispose()
{
    obj = nullptr;
    destroy(m_taps, m_details, mnum, icon, imgBack, imgUp, sprBack);
    Sprite::dispose();
    retire();
}

void IconModel::initF(const Ref<Object>& thing)
{
    obj = thing;
    destroy(icon, imgBack, imgUp);
    if (!sprBack)
        return;
    const Look look = thing ? lookOf(thing) : Look{ nullptr, "", "" };
    mnum->onShowF("num_装备等级", look.level);
    mnum->onShowF("num_数量", look.count);
    if (thing) {
        const Text name = Value(thing).call("getURL", {}).text();
        icon = picture(swfIcon, name);
        if (!icon)
            icon = picture(look.library, name);
        if (!icon && dynamic_cast<GameObjectModel*>(thing.get()))
            icon = picture("SWF_Default", name);
    }
    if (icon)
        lay(look);
    else if (const Ref<DisplayObject> empty = sprBack->getChildByName("b"))
        empty->visible(true);
}

IconModel::Look IconModel::lookOf(const Ref<Object>& thing) const
{
    const auto number = [](bool shows, int value) { return shows ? Value(value) : Value(""); };
    const auto equipment = [&](const char* library, int rank, int level) {
        return Look{ library, number(needShowLv, level), "", rank };
    };
    if (const auto* weapon = dynamic_cast<WeaponModel*>(thing.get()))
        return equipment("SWF_IconWea", weapon->rank, weapon->lv);
    if (const auto* armor = dynamic_cast<ArmorModel*>(thing.get()))
        return equipment("SWF_IconArm", armor->rank, armor->lv);
    if (const auto* item = dynamic_cast<ItemModel*>(thing.get()))
        return { "SWF_IconItem", number(item->Type == "宝石", item->lv), number(needShowNum, item->Num) };
    if (const auto* material = dynamic_cast<MaterialModel*>(thing.get()))
        return { "SWF_IconMat", "", number(needShowNum, material->Num) };
    const auto* goods = dynamic_cast<GameObjectModel*>(thing.get());
    if (!goods)
        return { nullptr, "", "" };
    const Text& type = goods->Type;
    if (type == "武器" || type == "防具")
        return equipment(type == "武器" ? "SWF_IconWea" : "SWF_IconArm", goods->rank(), goods->lv());
    if (type == "随机武器" || type == "随机防具")
        return { "SWF_Default", "", "" };
    const char* library = type == "道具" || type == "角色碎片" ? "SWF_IconItem"
        : type == "素材"                                       ? "SWF_IconMat"
                                                               : nullptr;
    return { library, "", number(needShowNum && goods->Num > 0, goods->Num) };
}

// The order from below: the frame behind, or "b", then the icon, the frame over it, and the rest of the cell.
void IconModel::lay(const Look& look)
{
    const Ref<DisplayObject> empty = sprBack->getChildByName("b");
    const int bottom = empty ? 1 : 0;
    sprBack->addChildAt(icon, bottom);
    if (const Ref<DisplayObject> place = sprBack->getChildByName("_icon")) {
        icon->x(place->x());
        icon->y(place->y());
    }
    if (look.rank >= 0) {
        const Text rank = Value(look.rank).toText();
        imgUp = picture("SWF_IconWea", "img_装备等级框_" + rank);
        imgBack = picture("SWF_Default", "img_品级框" + rank);
    }
    if (imgUp)
        sprBack->addChildAt(imgUp, bottom + 1);
    if (imgBack)
        sprBack->addChildAt(imgBack, 0);
    if (empty)
        empty->visible(!imgBack);
}

void IconModel::onShowInfoWindow(const Ref<RoleModel>& hero)
{
    destroy(openDetails);
    Ref<Object> thing = obj;
    if (const auto* goods = dynamic_cast<GameObjectModel*>(obj.get())) {
        if (goods->wea)
            thing = goods->wea;
        else if (goods->arm)
            thing = goods->arm;
        else
            thing = goods->item;
    }
    if (!thing)
        return;
    if (const Ref<EquipmentModel> piece = dynamic_cast<EquipmentModel*>(thing.get()))
        m_details = make<InfoWindow_Equip>(piece, nullptr, hero);
    else
        m_details = make<InfoWindow_Item>(thing, nullptr, hero ? InfoWindow_Item::Use : InfoWindow_Item::Nothing);
    m_details->closeBeside();
    openDetails = m_details;
}

void IconModel::openOnTap()
{
    m_taps = make<MyMouseEventGpu>(this);
    m_taps->keepsClicks = true; // A list below still scrolls when the finger begins here.
    m_taps->setValue("点击", whileAlive(this, [this] { onShowInfoWindow(); }));
}
