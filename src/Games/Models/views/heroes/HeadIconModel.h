// The small head of a hero, on a frame in the colour of his rank and with his level.
//
//     own(make<HeadIconModel>(hero, view->getSprite("head1")));

#pragma once

#include "Games/Models/RoleModel.h"
#include "assets/atlas/SwfImage.h"
#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyViewNumsController.h"

class HeadIconModel final : public Sprite {
public:
    // A hero, a fighter or null. The head takes the cell's place in the layout, or, `inside` it, leaves it where it is;
    // without a cell it makes one. `library`: where pictures are looked for first.
    void construct(
        const Value& role, const Ref<SwfSprite>& cell = nullptr, const Text& library = nullptr, bool isInside = false);
    void initF(const Value& role);
    void destroyF() { dispose(); }
    void dispose() override;

    // Inside a cell it is the cell that moves.
    double x() const override { return inside && m_cell ? m_cell->x() : Sprite::x(); }
    void x(double) override;
    double y() const override { return inside && m_cell ? m_cell->y() : Sprite::y(); }
    void y(double) override;

    static Ref<RoleModel> heroOf(const Value& role); // The hero himself, or the one behind a fighter.

    Ref<RoleModel> rm;
    Ref<SwfImage> icon;
    Ref<SwfImage> imgBack;
    Text swfIcon;
    bool inside = false;

private:
    Ref<SwfImage> picture(const Text& name) const;

    Ref<SwfSprite> m_cell;
    Ref<MyViewNumsController> m_numbers;
};

template <>
Class& classOf<HeadIconModel>();
