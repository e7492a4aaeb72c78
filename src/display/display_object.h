// What stands on the display: a place in a tree, a transform and a look.
//
// Accessors are virtual, since clips and panels replace them; drawing, bounds and points use the plain transform.

#pragma once

#include "display/event.h"
#include "display/geometry.h"

class Container;
class Filter;
class Painter;
class Stage;
struct BlendMode;

class DisplayObject : public EventDispatcher {
public:
    DisplayObject();
    ~DisplayObject() override;

    virtual double x() const { return m_x; }
    virtual void x(double);
    virtual double y() const { return m_y; }
    virtual void y(double);
    virtual double pivotX() const { return m_pivotX; } // The point that lies on x and y, in the object's own units.
    virtual void pivotX(double);
    virtual double pivotY() const { return m_pivotY; }
    virtual void pivotY(double);
    virtual double scaleX() const { return m_scaleX; } // Negative: mirrored.
    virtual void scaleX(double);
    virtual double scaleY() const { return m_scaleY; }
    virtual void scaleY(double);
    virtual double scale() const { return scaleX(); }
    virtual void scale(double);
    virtual double rotation() const { return m_rotation; } // Radians, clockwise; reads back from -π to π.
    virtual void rotation(double);
    virtual double skewX() const { return m_skewX; }
    virtual void skewX(double);
    virtual double skewY() const { return m_skewY; }
    virtual void skewY(double);
    virtual Matrix transformationMatrix() const { return matrix(); }
    virtual void transformationMatrix(const Matrix&); // Sets the pivot to 0.

    // The bounds' size in the parent. A written size scales the object to it, also after 0, and keeps it mirrored.
    virtual double width() const;
    virtual void width(double);
    virtual double height() const;
    virtual void height(double);

    virtual double alpha() const { return m_alpha; } // 0 to 1; at 0 it still takes touches.
    virtual void alpha(double);
    virtual bool visible() const { return m_isVisible; }
    virtual void visible(bool);
    virtual bool touchable() const { return m_isTouchable; } // False: also shuts out what the object holds.
    virtual void touchable(bool);
    virtual unsigned color() const { return 0xFFFFFF; } // The tint of what is drawn; nothing in itself has none.
    virtual void color(unsigned) { }

    Text blendMode() const;
    void blendMode(const Text&); // Throws for a name that nobody registered.
    Ref<Filter> filter() const;
    void filter(const Ref<Filter>&);
    // Shows only what lies on (or, inverted, off) the mask, and takes touches only there. A mask outside the tree lies
    // in this object's coordinates, one in the tree keeps its own place. It is not drawn, and may serve several.
    Ref<DisplayObject> mask() const;
    void mask(const Ref<DisplayObject>&);
    bool maskInverted() const { return m_isMaskInverted; }
    void maskInverted(bool);

    Ref<Container> parent() const;
    Ref<DisplayObject> root() const; // The topmost ancestor, or the object itself.
    Ref<Stage> stage() const; // Null while it is not on the display.
    void removeFromParent(bool dispose = false);
    virtual void dispose(); // Leaves the parent, drops listeners and filter. May come twice.

    Rectangle getBounds(const DisplayObject* space) const; // Invisible children count. Null: the root's coordinates.
    Point localToGlobal(const Point&) const;
    Point globalToLocal(const Point&) const;
    Matrix matrixTo(const DisplayObject* space) const;
    virtual DisplayObject* hitTest(const Point& local); // The topmost at this point that takes touches.

    void addEventListener(const Text& type, const Function& listener) override;
    // "enterFrame" to all who hear it in the tree of `root`, at no cost for the others.
    static void enterFrame(const DisplayObject& root);

    // The functions from here on are for subclasses and the tree.
    virtual bool takesGrey() const { return false; } // It can draw itself without colours.
    virtual void draw(Painter&) = 0; // Draws in the object's own coordinates.
    virtual void addBounds(Bounds&, const Matrix&) const = 0; // Adds the bounds of all that it draws.
    void render(Painter&); // Draws with transform, alpha, mask and filter; nothing when it is hidden or a mask.
    void render(Painter&, const Matrix& placement); // Draws in any case, and at this place.
    const Matrix& matrix() const;
    void place(double x, double y, double scaleX, double scaleY, double skewX, double skewY); // Sets all at once.
    static void requireRedraw() { s_needsRedraw = true; }
    static bool takeRedraw() { return std::exchange(s_needsRedraw, false); }

    Text name;
    Text classLink; // The symbol of an asset library that it was built from.
    Value data; // A value for the object's owner.

protected:
    bool isMask() const { return m_maskedCount > 0; }
    bool isUnderMask(const Point& local);
    EventDispatcher* bubblesTo() const override;

private:
    friend Container;

    void move(double& property, double value);
    void renderMasked(Painter&);
    double scaleFor(double size, double& scale, double Rectangle::*extent);

    static inline bool s_needsRedraw = true;

    double m_x = 0, m_y = 0, m_pivotX = 0, m_pivotY = 0, m_scaleX = 1, m_scaleY = 1;
    double m_rotation = 0, m_skewX = 0, m_skewY = 0;
    double m_mirrorX = 1, m_mirrorY = 1; // The signs of the scales before they became 0.
    mutable Matrix m_matrix;
    mutable bool m_isMatrixOld = false;
    bool m_isVisible = true;
    bool m_isTouchable = true;
    bool m_isMaskInverted = false;
    bool m_isLeaving = false; // Its listeners are hearing so.
    double m_alpha = 1;
    const BlendMode* m_blendMode = nullptr; // Null: the parent's.
    Container* m_parent = nullptr;
    int m_maskedCount = 0;
    Ref<DisplayObject> m_mask;
    Ref<Filter> m_filter;
};

template <>
Class& classOf<DisplayObject>();
