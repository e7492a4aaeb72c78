// The two faces of a sheet: one lies flat, the other turns with the corner that is pulled.

#pragma once

#include "display/container.h"
#include "engine/book/PageCorner.h"

class Page final : public Sprite {
public:
    void construct(const Ref<DisplayObject>& pa, const Ref<DisplayObject>& pb, double w, double h);

    void setCor(const PageCorner&); // The sheet lies flat on the corner's side.
    bool updateRotation(double x, double y); // For a corner that was pulled there. False if that is its place at rest.
    void shows(bool flat, bool turning); // Clips play only while they are seen.
    Ref<Sprite> _target() const { return target; } // Holds the turning face by the corner that is pulled.
    void flush_pa() { c_mc1->addChild(pa); }
    void flush_pb() { c_mc2->addChild(pb); }
    void addBounds(Bounds&, const Matrix&) const override;

    Ref<DisplayObject> pa; // The front, which is seen on the right.
    Ref<DisplayObject> pb;
    double angle = 0; // Leads from the pulled corner to its place at rest. The fold is at right angles to it.

private:
    Ref<Sprite> c_mc1 = make<Sprite>(); // Holds the front.
    Ref<Sprite> c_mc2 = make<Sprite>();
    Ref<Sprite> target;
    PageCorner m_corner;
    double m_width = 0;
    double m_height = 0;
};

// Shows or hides what holds a face. A clip that moves plays meanwhile.
void showFace(const Ref<Container>& holder, bool isShown);

template <>
Class& classOf<Page>();
