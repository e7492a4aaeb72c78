/*
 * Reads a local page with pugixml and sets the elements of its body as centred lines, one below
 * the other, on a sprite over the stage. The address holds the file before its first "?" and the
 * order as JSON behind it. A click on a link goes to onLink(), which opens the address here unless
 * onNavigate refuses it.
 */
#include "launcher/PageView.h"

#include "display/quad.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "object/json.h"

#include <pugixml.hpp>

static std::string textOf(const pugi::xml_node& node, const Value& order)
{
    // The value from the order takes the place of whatever the element contains, children
    // included; an absent one leaves it empty.
    if (const auto name = node.attribute("data-order")) {
        const Value& value = order[name.value()];
        return value.isAbsent() ? "" : value.toText().string();
    }
    std::string text = node.type() == pugi::node_pcdata ? node.value() : "";
    for (const pugi::xml_node child : node.children())
        text += textOf(child, order);
    return text;
}

void PageView::open(const std::string& address, int, int, int width, int height)
{
    close();
    const std::size_t query = std::min(address.find('?'), address.size());
    pugi::xml_document document;
    // By default pugixml drops text that is only white space. Kept, it makes "<b>a</b> <b>b</b>"
    // read "a b".
    if (!address.starts_with("file://")
        || !document.load_file(address.substr(7, query - 7).c_str(), pugi::parse_default | pugi::parse_ws_pcdata)) {
        // Told from a timer, so that open() has returned before the listener acts; close() stops
        // it.
        m_later = Device::current().after(0, [this, address] { Device::current().tell(onFailure, address); });
        return;
    }
    const Value order = query < address.size() ? parseJson(address.substr(query + 1)) : Value();
    m_page = make<Sprite>();
    m_page->addChild(make<Quad>(width, height, 0xF4F1EAu));
    Screen::current().classic->addChild(m_page);
    m_unit = height / 20.0;
    m_width = width;
    m_next = m_unit;
    for (const pugi::xml_node node : document.child("html").child("body").children()) {
        const std::string_view name = node.name();
        if (name.empty()) // The line break between two of them.
            continue;
        addText(textOf(node, order), name == "h1" ? 1.6 : 1, name == "a");
        if (name != "a")
            continue;
        // addText() has just appended the line, so the last child is this link.
        const Ref<DisplayObject> link = m_page->getChildAt(m_page->numChildren() - 1);
        link->name = node.attribute("id").value();
        link->addEventListener(
            MouseEvent::CLICK, [this, address = std::string(node.attribute("href").value())] { onLink(address); });
    }
}

void PageView::addText(const Text& text, double size, bool isLink)
{
    TextFormat format;
    format.size = m_unit * size;
    format.color = isLink ? 0xFFFFFF : 0x303030;
    format.align = TextFormat::Align::Center;
    format.verticalAlign = TextFormat::VerticalAlign::Center;
    // For a height of 600 the unit is 30: a heading has size 48 and a line of 96, and the next
    // line begins 111 further down.
    const double height = m_unit * size * 2, width = isLink ? m_width / 3 : m_width;
    const Ref<Sprite> line = make<Sprite>();
    line->x((m_width - width) / 2);
    line->y(m_next);
    if (isLink)
        line->addChild(make<Quad>(width, height, 0x2E7D4Fu));
    line->addChild(make<TextField>(width, height, text, format));
    m_page->addChild(line);
    m_next += height + m_unit / 2;
}

void PageView::onLink(const std::string& address)
{
    // The unit is a twentieth of the height, so this gives the full height back.
    const double width = m_width, height = m_unit * 20;
    if (!onNavigate || onNavigate(address))
        open(address, 0, 0, static_cast<int>(width), static_cast<int>(height));
}

void PageView::close()
{
    m_later.stop();
    if (const Ref<Sprite> page = std::exchange(m_page, nullptr))
        page->removeFromParent(true);
}
