// The cell in which every screen shows a thing: one that the player owns, or goods that are offered or won.
//
//     cells.push_back(own(make<IconModel>(goods, view->getSprite("one"))));
//
// A layout's cell may have "b", which shows while it is empty, "_icon", the icon's place, "num_装备等级" and
// "num_数量".

#pragma once

#include "assets/atlas/SwfSprite.h"

class InfoWindow;
class MyMouseEventGpu;
class MyViewNumsController;
class RoleModel;

class IconModel final : public Sprite {
public:
    IconModel();
    ~IconModel() override;
    // Takes the place of `cell`; without one it holds "spr_Icon". Icons are looked for in `library` first.
    void construct(const Ref<Object>& thing = nullptr, const Ref<SwfSprite>& cell = nullptr,
        const Text& library = nullptr, bool showLevel = true, bool showCount = true);
    void destroyF() { dispose(); }
    void dispose() override;
    void initF(const Ref<Object>& thing); // Shows it, or nothing.
    void onShowInfoWindow(const Ref<RoleModel>& hero = nullptr); // Its details, which go with the next press elsewhere.
    void openOnTap(); // A tap shows them, and reaches nothing else.

    Ref<Object> obj; // A WeaponModel, ArmorModel, ItemModel, MaterialModel or GameObjectModel.
    bool needShowLv = true;
    bool needShowNum = true;
    int poInPackage = -1; // The slot of the bag or the storage that a grid shows here.
    Ref<SwfSprite> sprBack;
    Text swfIcon;
    Ref<DisplayObject> icon;
    Ref<DisplayObject> imgBack; // The frame behind the icon, which tells how rare the thing is.
    Ref<DisplayObject> imgUp; // The frame over the icon.
    Ref<MyViewNumsController> mnum;

private:
    struct Look {
        Text library;
        Value level, count; // "" shows none.
        int rank = -1; // -1: no frame, as only equipment has one.
    };
    Look lookOf(const Ref<Object>& thing) const;
    void lay(const Look& look);

    Ref<InfoWindow> m_details;
    Ref<MyMouseEventGpu> m_taps;
};

template <>
Class& classOf<IconModel>();
