// A socket for a gem. The first of a group takes any kind; the others take its kind, which they show.

#pragma once

#include "assets/atlas/SwfSprite.h"

class MyGesture_DragAndCopy;
class MyViewNumsController;

class InfoWindow_RoleGem_one_icon final : public Object {
public:
    InfoWindow_RoleGem_one_icon();
    ~InfoWindow_RoleGem_one_icon() override;
    void construct(const Ref<SwfSprite>& sprite);
    void destroyF();

    void setType(const Text& type); // Null: none, and no gem either.
    // 0 or less for none. Whoever drags it out makes the hub tell "移除宝石" with this socket.
    void onShowGem(int id);

    int baseID = 0; // The kind of the gem in it; 0 for none.

private:
    void onDrag(const Text& phase, const Point& place);

    Ref<SwfSprite> m_sprite;
    Ref<DisplayObject> m_active; // What shows that a group's first socket has a gem; null in the others.
    Ref<MyViewNumsController> m_numbers;
    Ref<DisplayObject> m_icon;
    Ref<MyGesture_DragAndCopy> m_drag;
};

template <>
Class& classOf<InfoWindow_RoleGem_one_icon>();
