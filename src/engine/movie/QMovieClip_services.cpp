// Changes to a clip from outside: scale and facing, elements by the names of what they show, overlays, and
// what is bound to it.

#include "engine/assets/QAssetManager.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QMovieClipSkel.h"
#include "engine/movie/QMovieClip_layers.h"
#include "engine/movie/QTexture.h"

#include <numbers>

// Scale and facing

void QMovieClip::scale(double scale)
{
    // Stored before the two writes below, and scale() is what the methods after this one pass back
    // in here to have both axes written anew.
    scaleNum = scale;
    scaleX(realScale() * m_direction);
    scaleY(realScale());
}

void QMovieClip::setLibScale(double scale)
{
    libScale = scale;
    // Setting the scale to its present value changes nothing in the number itself, but it makes
    // scale(double) write both axes again.
    this->scale(this->scale());
}

void QMovieClip::jScale(double scale)
{
    m_extraScale = scale;
    this->scale(this->scale());
}

void QMovieClip::cloneScale(const Ref<QMovieClip>& other)
{
    // Both factors are copied first and the number last, so that one call of scale(double) writes
    // the axes with all three in place. The facing isn't taken over.
    libScale = other->libScale;
    m_extraScale = other->m_extraScale;
    scale(other->scale());
}

void QMovieClip::direction(int direction)
{
    // Only the sign counts: -5 gives -1, while 0 and 7 give 1. As m_direction is a factor of
    // scaleX, a 0 here would leave the clip without width.
    m_direction = direction < 0 ? -1 : 1;
    scaleX(realScale() * m_direction);
}

double QMovieClip::moveR()
{
    // The half turn is worked out once, at the first call, and kept. A matrix whose d is negative
    // at that moment adds pi to each later answer, and a matrix that comes afterwards doesn't
    // change it.
    if (!m_addedTurn)
        m_addedTurn = transformationMatrix().d < 0 ? std::numbers::pi : 0;
    return rotation() + *m_addedTurn;
}

double QMovieClip::formatPix(double length) const
{
    // A library without inputScale leaves the length as it is. With an inputScale of 0.5 a length
    // of 40 becomes 20.
    const Value scale = libObj["inputScale"];
    return scale.isAbsent() ? length : length * scale.number();
}

void QMovieClip::x(double x)
{
    // The position has to be written first, since the effects and the bound displays are placed
    // from it.
    QSprite::x(x);
    if (m_effects)
        m_effects->follow(*this);
    flushBindDisplay();
}

void QMovieClip::y(double y)
{
    QSprite::y(y);
    if (m_effects)
        m_effects->follow(*this);
    flushBindDisplay();
}

void QMovieClip::transformationMatrix(const Matrix& matrix)
{
    // A refused matrix ends the call before the bound displays are touched, so they stay beside
    // the clip's present place.
    if (!takesMatrix(matrix))
        return;
    QSprite::transformationMatrix(matrix);
    flushBindDisplay();
}

bool QMovieClip::isSameMatrix(const Value& one, const Value& other)
{
    // An absent matrix equals nothing, not even another absent one, so two elements without
    // matrices don't count as the same.
    return !one.isAbsent() && !other.isAbsent() && Matrix::fromValue(one) == Matrix::fromValue(other);
}

void QMovieClip::color(unsigned color)
{
    // Kept in the clip as well as passed on, because the loop reaches only the children that it
    // has now.
    m_color = color;
    for (const Ref<DisplayObject>& child : children())
        child->color(color);
}

void QMovieClip::touchable(bool isTouchable)
{
    QSprite::touchable(isTouchable);
    for (const Ref<DisplayObject>& child : children())
        child->touchable(isTouchable);
}

// Links

template <class Action> // The action gives whether it has found what it wanted.
static bool forElements(const Container& container, const Text& link, const Action& action)
{
    // The walk runs over a copy, so an action may change the child list. It goes from the last
    // child, which is drawn on top, to the first, and down into nested clips. A clip that matches
    // the link itself is handed to the action but not searched, and the first true ends the walk
    // on all levels.
    const std::vector<Ref<DisplayObject>> all = container.children();
    for (auto child = all.rbegin(); child != all.rend(); ++child) {
        const auto* display = dynamic_cast<const IDisplay*>(child->get());
        if (display && display->displaySrcLibName() == link) {
            if (action(*child))
                return true;
        } else if (const auto* nested = dynamic_cast<const QMovieClip*>(child->get())) {
            if (forElements(*nested, link, action))
                return true;
        }
    }
    return false;
}

void QMovieClip::replaceLinkDisplay(const Text& link, const Text& newLink, const Value& newLibrary)
{
    // Without a new library the name is looked for in the clip's own one.
    const Value library = newLibrary.isAbsent() ? libObj : QAssetManager::libraryOf(newLibrary);
    // The replacement is kept under the old link besides being applied to the elements that the
    // walk finds now. A second call for the same link overwrites the first.
    m_replacedLinks[link.string()] = { newLink, library };
    forElements(*this, link, [&](const Ref<DisplayObject>& element) {
        // The cast can't give null, since forElements() hands over only elements that are an
        // IDisplay. The false keeps the walk going, so that each match is changed.
        dynamic_cast<IDisplay*>(element.get())->setDisplayLinkName(newLink, library);
        return false;
    });
}

void QMovieClip::scaleElement(DisplayObject& element, double factor, int positionRule)
{
    // The size before scaling is needed below to find how much the element has grown.
    const double width = element.width(), height = element.height();
    element.scaleX(element.scaleX() * factor);
    element.scaleY(element.scaleY() * factor);
    if (auto* display = dynamic_cast<IDisplay*>(&element))
        display->forgetMatrix(); // The next one is scaled anew.
    // With other rules the element is scaled but keeps its x and y.
    if (positionRule != 1)
        return;
    element.x(element.x() + (static_cast<int>(element.width() - width) >> 1));
    // For an element that hangs down from its y the lower edge stays: one that grows from 50 to 60
    // in height goes up by 10.
    element.y(element.y() - (element.height() - height));
}

void QMovieClip::scaleLinkDisplay(const Text& link, double factor, int positionRule)
{
    // A factor of 1 is the ordinary state and needs no entry.
    if (factor == 1)
        m_scaledLinks.erase(link.string());
    else
        m_scaledLinks[link.string()] = { factor, positionRule };
    forElements(*this, link, [&](const Ref<DisplayObject>& element) {
        scaleElement(*element, factor, positionRule);
        return false;
    });
}

void QMovieClip::visibleLinkDisplay(const Text& link, bool isVisible)
{
    // The map holds hidden links only. A link without an entry is visible, whatever value an entry
    // has.
    if (isVisible)
        m_hiddenLinks.erase(link.string());
    else
        m_hiddenLinks[link.string()] = false;
    // The layers hold their img and mc beside the child list, and the walk below can't reach one
    // that isn't a child at the moment.
    if (isVisible) // Pictures appear even where their layer doesn't show them now.
        for (const auto& [index, layer] : m_layers) {
            if (layer.img && layer.img->displaySrcLibName() == link)
                layer.img->visible(true);
            if (layer.mc && layer.mc->displaySrcLibName() == link)
                layer.mc->visible(true);
        }
    forElements(*this, link, [&](const Ref<DisplayObject>& element) {
        element->visible(isVisible);
        return false;
    });
}

Ref<DisplayObject> QMovieClip::getLinkDisplay(const Text& link) const
{
    Ref<DisplayObject> found;
    // The true stops at the first match, which is the topmost one because the walk goes backwards.
    // Without a match the result stays null.
    forElements(*this, link, [&](const Ref<DisplayObject>& element) {
        found = element;
        return true;
    });
    return found;
}

Ref<DisplayObject> QMovieClip::getLibNameDisplay(const Text& link) const
{
    // Looks only at direct children, topmost first, and compares displayLibName() where
    // getLinkDisplay() goes by displaySrcLibName().
    for (auto child = children().rbegin(); child != children().rend(); ++child)
        if (const auto* display = dynamic_cast<const IDisplay*>(child->get());
            display && display->displayLibName() == link)
            return *child;
    return nullptr;
}

Ref<DisplayObject> QMovieClip::getChildByTextureGroupName(const Text& group) const
{
    // Only pictures among the direct children count, and the topmost one of the group wins.
    for (auto child = children().rbegin(); child != children().rend(); ++child)
        if (const auto* image = dynamic_cast<const QImage*>(child->get());
            image && getTextureGroupName(image->displayLibName()) == group)
            return *child;
    return nullptr;
}

void QMovieClip::addMerge(const Value& libraryOrName)
{
    const Value library = QAssetManager::libraryOf(libraryOrName);
    // Each library stands in the list once at most, and a name that leads to no library changes
    // nothing.
    if (library.isAbsent() || std::ranges::find(m_overlays, library) != m_overlays.end())
        return;
    m_overlays.push_back(library);
    // The frame on show is put again so that the overlay appears at once. While currFrame is
    // negative there is no frame to repeat.
    if (currFrame >= 0)
        put(currFrame);
}

void QMovieClip::removeMerge(const Value& libraryOrName)
{
    std::erase(m_overlays, QAssetManager::libraryOf(libraryOrName));
}

// Displays that are bound to the clip

void QMovieClip::bindDisplay(const Ref<DisplayObject>& display, const Value& offset, bool isBehind)
{
    const Bound bound{ display, Point::fromValue(offset), isBehind };
    // A display is bound once. Binding it again replaces its offset and its side instead of adding
    // a second entry that would pull it elsewhere.
    const auto known = std::ranges::find(m_bound, display, &Bound::display);
    if (known != m_bound.end())
        *known = bound;
    else
        m_bound.push_back(bound);
    // Without a parent flushBindDisplay() returns at once, so the event repeats it as soon as the
    // clip lies in a container.
    if (!parent())
        addEventListener(Event::ADDED, bind<&QMovieClip::flushBindDisplay>(this));
    flushBindDisplay();
}

void QMovieClip::removeBindDisplay(const Ref<DisplayObject>& display)
{
    // Ends only the following. The display stays in its container, at the place that it had last.
    std::erase_if(m_bound, [&](const Bound& bound) { return bound.display == display; });
}

Ref<DisplayObject> QMovieClip::getBindDisplay(const Text& name) const
{
    // Of several displays with the same name the one bound last is found.
    for (auto bound = m_bound.rbegin(); bound != m_bound.rend(); ++bound)
        if (bound->display->name == name)
            return bound->display;
    return nullptr;
}

void QMovieClip::flushBindDisplay()
{
    const Ref<Container> outer = parent();
    // Bound displays become siblings of the clip, not children, so there is nowhere to put them
    // without a parent.
    if (!outer || m_bound.empty())
        return;
    // A copy, because adding a child can run listeners that bind or remove displays while this
    // loop is on its way.
    for (const Bound& bound : std::vector(m_bound)) {
        bound.display->x(QSprite::x() + bound.offset.x);
        bound.display->y(QSprite::y() + bound.offset.y);
        const bool isThere = bound.display->parent() == outer;
        const int own = outer->getChildIndex(this);
        const int other = isThere ? outer->getChildIndex(bound.display) : -1;
        if (other == own + (bound.isBehind ? -1 : 1))
            continue;
        // With the clip at 3 and the other at 1, taking the other out moves the clip to 2. In
        // front the other then goes to 3, behind it goes to 2 and pushes the clip back to 3. If it
        // came from above the clip, own is right as it stands.
        const int place = isThere && other < own ? own - 1 : own; // The clip's place without the other one.
        outer->addChildAt(bound.display, bound.isBehind ? place : place + 1);
    }
}

// Questions

Value QMovieClip::getCurrTexture(double s)
{
    // A lone picture lends its own texture, and nothing is drawn. The argument s isn't used then;
    // the record's "s" is the picture's scaleX.
    if (numChildren() == 1)
        if (const Ref<QImage> image = dynamic_cast<QImage*>(getChildAt(0).get()))
            return record({ { "t", image->texture() }, { "x", image->x() }, { "y", image->y() }, { "img", image },
                { "s", image->scaleX() } });
    const Rectangle box = getBounds(this);
    // Written as a negation so that NaN is turned away too, along with zero and negative scales.
    if (box.isEmpty() || !(s > 0))
        return nullptr;
    const Ref<QRenderTexture> picture = make<QRenderTexture>(box.width * s, box.height * s);
    // The shift brings the box's upper left corner to 0, 0. With a box at -10, -20 and s = 2 the
    // clip is drawn 20 to the right and 40 down.
    picture->draw(this, Matrix{ s, 0, 0, s, -box.x * s, -box.y * s });
    // "isNew" tells the caller that this texture was made for the call, unlike the one that the
    // branch above hands out.
    return record({ { "t", picture }, { "x", box.x }, { "y", box.y }, { "s", s }, { "isNew", true } });
}

bool QMovieClip::isMovie() const
{
    // One frame is enough to be still only if no nested clip moves, at whatever depth, and no
    // child is a skeleton.
    return m_totalFrame > 1 || std::ranges::any_of(children(), [](const Ref<DisplayObject>& child) {
        const auto* clip = dynamic_cast<const QMovieClip*>(child.get());
        return (clip && clip->isMovie()) || dynamic_cast<const QMovieClipSkel*>(child.get());
    });
}

bool QMovieClip::flattenIsMovie()
{
    bool moves = m_totalFrame > 1;
    for (const Ref<DisplayObject>& child : std::vector(children()))
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get()))
            moves = clip->flattenIsMovie() || moves;
        else
            moves = moves || dynamic_cast<const QMovieClipSkel*>(child.get());
    // Only a clip in which nothing moves is flattened. Inside a moving one the still clips have
    // been flattened each by itself.
    if (!moves)
        flatten();
    return moves;
}

bool QMovieClip::isInPDP() const
{
    return std::ranges::any_of(children(), [](const Ref<DisplayObject>& child) {
        const auto* clip = dynamic_cast<const QMovieClip*>(child.get());
        return (clip && clip->isInPDP()) || dynamic_cast<const QPDParticleSystem*>(child.get());
    });
}

void QMovieClip::flushMCNameListener()
{
    // Listeners get the child as the event's data and may change the child list, hence the copy.
    // The event doesn't bubble: each clip on the way down dispatches for its own named children.
    const std::vector<Ref<DisplayObject>> all = children();
    for (auto child = all.rbegin(); child != all.rend(); ++child) {
        if (!(*child)->name.isEmpty())
            dispatchEventWith(EVENT_MC_NAME, false, *child);
        if (auto* clip = dynamic_cast<QMovieClip*>(child->get()))
            clip->flushMCNameListener();
    }
}
