/*
 * Builds a bubble from the pictures of its library and fits them around a text. Until the library
 * has arrived, showText() only keeps a call of itself in m_waiting, which onLibrary() makes later
 * and hidden() drops. arrange() does the whole layout and runs again when a text changes its size
 * or the bubble turns. The bubbles share one count, by which the last one disposed of gives the
 * library back.
 */
#include "engine/world/effects/TalkBubble.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/movie/QTextField.h"
#include "engine/panels/QUI.h"
#include "object/statics.h"

REFLECT(TalkBubble, Sprite, showText, hidden, turnDirection, moveX, readonly(direction), readonly(isLoadFin));

static constexpr const char* bubbleLibrary = "qipao";
static int bubbles = 0;
static const Statics statics(Lifetime::Restart, bubbles);

TalkBubble::TalkBubble() = default;
TalkBubble::~TalkBubble() = default;

void TalkBubble::construct()
{
    ++bubbles;
    touchable(false);
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    loader->addLoad("qipao.qmc", "qui", bind<&TalkBubble::onLibrary>(this));
    loader->loadStart();
}

void TalkBubble::dispose()
{
    // A second call would lower the count twice and take the library from bubbles still in use.
    if (isRetired())
        return;
    const Ref<TalkBubble> kept = this;
    m_waiting = nullptr;
    Sprite::dispose();
    retire();
    if (--bubbles == 0)
        QAssetManager::getInstance()->disposeLib(bubbleLibrary);
}

void TalkBubble::onLibrary(const Value& library)
{
    // m_panel stays null then, so a text goes on waiting and its `showFin` isn't called.
    if (library.isAbsent())
        return;
    m_panel = make<QUI>(library, "bg");
    // Sizes inside the bubble count in the panel's units: a panel 152 wide gets a scale of 2 when
    // powerScale is 1.
    scale(304 * Util::powerScale / m_panel->width());
    m_tail = make<QMovieClip>(library, "jiao");
    m_namePanel = make<QUI>(library, "bg");
    m_nameplate = make<Sprite>();
    m_nameplate->addChild(m_namePanel);
    m_nameplate->scale(0.5);
    m_nameplate->x(10);
    for (const Ref<DisplayObject>& part : std::initializer_list<Ref<DisplayObject>>{ m_panel, m_tail, m_namePanel })
        part->alpha(0.7);
    for (const Ref<DisplayObject>& part : std::initializer_list<Ref<DisplayObject>>{ m_panel, m_tail, m_nameplate })
        addChild(part);
    if (const Function show = std::exchange(m_waiting, nullptr))
        show();
}

// Text

Ref<QTextField> TalkBubble::write(const Text& text, double size, unsigned color, double width)
{
    const Ref<QTextField> field = make<QTextField>(text, size, color, width, true);
    // A picture that arrives in it makes it larger.
    field->addEventListener(QTextField::EVENT_UPDATE_SIZE, bind<&TalkBubble::arrange>(this));
    return field;
}

void TalkBubble::showText(
    const Text& text, double maxW, const Text& speaker, int direction, const Function& showFin, const Ref<List>& argas)
{
    if (!isLoadFin()) {
        m_waiting = whileAlive(this, [=, this] { showText(text, maxW, speaker, direction, showFin, argas); });
        return;
    }
    m_direction = direction < 0 ? -1 : 1;
    for (const Ref<QTextField>& former : { std::exchange(m_text, nullptr), std::exchange(m_name, nullptr) })
        if (former)
            former->dispose();
    if (!speaker.isEmpty())
        m_nameplate->addChild(m_name = write(speaker, 50, 0x663300, 1000));
    addChild(m_text = write(text, 30, 0, maxW));
    arrange();
    tell(showFin, argas ? Arguments(std::span<const Value>(argas->items)) : Arguments());
}

void TalkBubble::turnDirection()
{
    m_direction = -m_direction;
    arrange();
}

static void frame(QUI& panel, DisplayObject& text, const Point& room)
{
    // A text of 200 by 40 with a room of 50 by 50 gets a panel of 250 by 90 and begins 25 inside
    // it.
    const double width = text.width(), height = text.height();
    panel.width(width + room.x);
    panel.height(height + room.y);
    text.x(std::floor(room.x / 2));
    text.y(panel.y() + std::floor(room.y / 2));
}

void TalkBubble::arrange()
{
    if (!m_text)
        return;
    m_nameplate->visible(static_cast<bool>(m_name));
    if (m_name)
        frame(*m_namePanel, *m_name, { 100, 50 });
    // The name is framed first, since the panel begins at 0.8 of the nameplate's height, and text
    // and tail go by the panel.
    m_panel->y(m_name ? 0.8 * m_nameplate->height() : 0);
    frame(*m_panel, *m_text, { 50, 50 });
    m_tail->direction(m_direction);
    m_tail->x(m_direction > 0 ? 10 : m_panel->width() - 20);
    m_tail->y(m_panel->y() + m_panel->height() - 9);
    // The pivot is set last, as it follows the tail; through it, x() and y() of the bubble place
    // the tip.
    pivotX(m_tail->x() + 3 * m_direction);
    pivotY(m_tail->y() + m_tail->height() - 5);
}

double TalkBubble::moveX(double distance, double speakerX)
{
    x(x() - distance);
    // The tail stays between these two. For a panel of 300 and a tail of 20 in direction 1 they
    // are 10 and 260.
    const double least = m_direction > 0 ? 10 : 20 + m_tail->width();
    const double most = m_panel->width() - 20 - (m_direction > 0 ? m_tail->width() : 0);
    // Worked out after the move, as matrix() must hold the new place.
    const double wanted = (matrix().inverse() * Point{ speakerX, 0 }).x + (m_direction > 0 ? 30 : -30);
    // Past a limit only the tail turns; m_direction and the rest of the layout stay as they are.
    m_tail->direction(wanted > most ? -1 : wanted < least ? 1 : m_direction);
    m_tail->x(wanted > most ? most + 10 * m_direction : std::max(wanted, least));
    return distance;
}
