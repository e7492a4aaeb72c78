// A panel drawn in the animation editor. When its size is set, its parts are laid out anew by the rules that came with
// them: the parts of a frame grow, others keep to the right or lower edge, stretch, or follow their neighbours.

#pragma once

#include "engine/movie/QMovieClip.h"

class QUI final : public QMovieClip {
public:
    static constexpr const char* EVENT_RESIZE = "EVENT_RESIZE"; // The panel was laid out by rules.

    void construct(
        const Value& libraryOrName, const Text& name = "root", bool isInSkeleton = true, const Value& libraryScale = 1);

    // The size that was asked for, in its parent's units. Without a picture that is cut, what it takes.
    double width() const override;
    double height() const override;
    void width(double) override;
    void height(double) override;
    double contentW() const { return DisplayObject::width(); }
    double contentH() const { return DisplayObject::height(); }
    double getScreenW() const { return m_screen.x; } // The width if the panel fills the screen; else not a number.
    double getScreenH() const { return m_screen.y; }
    using QMovieClip::transformationMatrix;
    void transformationMatrix(const Matrix&) override; // Its scale becomes a size; it is never turned.

    void initAction(int actionType = 0, const Function& actionComplete = nullptr); // Slides in; 0: from above.

private:
    struct Entry { // A part with its rule, and where it lay when the panel was built.
        Value element; // A display object, or the record of an area.
        Value rule;
        Rectangle place;
        Ref<Texture> cut = {};
    };
    enum class Frame { None, Nine, Three }; // What the parts make together.
    enum class Grid { Fixed, Nine, Vertical, Horizontal };

    bool isScreen() const { return !std::isnan(m_screen.x); }
    void cutPicture();
    void readRules();
    void readFrame(const Value& rule);
    void addEntry(const Value& element, const Value& rule);
    void layOut();
    void resizeGrid();
    void resizeMiddle(Ref<DisplayObject>& middle, bool isVertical, double size);
    void stretch(Entry&, const Point& ratio);
    void crop(Entry&, int columns, int rows);
    void anchorInFrame(const Entry&, Value& firstBottom, Value& firstRight);
    void anchor(const Entry&, const Point& ratio, const Point& leftover, bool isFree);
    void updateFollowers(const Entry&);

    Point m_source; // The size for which the panel was built.
    Point m_size; // The size that was asked for.
    Point m_screen{ none, none };
    Point m_fixed; // What of a frame does not stretch.
    Frame m_frame = Frame::None;
    Grid m_grid = Grid::Fixed;
    std::vector<std::vector<Ref<DisplayObject>>> m_pieces; // The grid's columns from the left, each from the top.
    std::vector<Entry> m_entries;
    std::vector<std::pair<Text, Entry>> m_followers; // Entries by the name of the part that they follow.
    bool m_hasRules = false;

    static constexpr double none = std::numeric_limits<double>::quiet_NaN();
};

template <>
Class& classOf<QUI>();
