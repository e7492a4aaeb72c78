#include "engine/world/CameraPlaces.h"

#include "engine/base/tell.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QWorld.h"

void CameraPlaces::clear()
{
    m_zones.clear();
    m_zone = nullptr;
    m_edges.clear();
}

// Zones

void CameraPlaces::addZone(const Text& label)
{
    const Value rectangle = m_world.getCameraObj(label);
    if (rectangle.isAbsent() || std::ranges::find(m_zones, label, &Zone::label) != m_zones.end())
        return;
    const double left = rectangle["x"].number() * m_world.bgScale(),
                 width = rectangle["w"].number() * m_world.bgScale();
    m_zones.push_back({ label, left, left + width, m_world.mcObj["screenH"].number() / rectangle["h"].number() });
}

void CameraPlaces::removeZone(const Text& label)
{
    std::erase_if(m_zones, [&](const Zone& zone) { return zone.label == label; });
}

void CameraPlaces::onFollowed(double x)
{
    constexpr double ease = 0.01;
    for (auto zone = m_zones.rbegin(); zone != m_zones.rend(); ++zone)
        if (zone->left < x && x < zone->right) {
            if (m_zone == zone->label)
                return;
            m_zone = zone->label;
            m_world.setSrcCamerScale(zone->zoom);
            return m_world.cameraScale2(zone->zoom, ease, ease);
        }
    if (!std::exchange(m_zone, nullptr))
        return;
    m_world.setSrcCamerScale(1);
    m_world.cameraScale2(1, ease, ease);
    m_world.followDisplay->stopCameraScale = false; // Who jumps high may zoom out again.
}

// Edges

void CameraPlaces::addListener(const Text& label, const Function& listener, const Value& value)
{
    const Value rectangle = m_world.getCameraObj(label);
    if (rectangle.isAbsent())
        return;
    auto known = std::ranges::find_if(m_edges, [&](const Value& edge) { return edge["cameraLabel"] == label; });
    if (known == m_edges.end()) {
        const double scale = m_world.bgScale(), end = m_world.contentWidth();
        const double width = std::max(rectangle["w"].number(), m_world.width()) * scale;
        const double left = std::min(rectangle["x"].number() * scale + m_world.positionBgX, end - width);
        m_edges.push_back(record({ { "cameraLabel", label }, { "retFunArr", list() }, { "x", left }, { "w", width },
            { "x2", left + width } }));
        known = m_edges.end() - 1;
    }
    const Ref<List> listeners = (*known)["retFunArr"].as<List>();
    for (const Value& entry : listeners->items)
        if (entry["fun"].function() == listener)
            return entry.set("cs", value);
    listeners->add(record({ { "fun", listener }, { "cs", value } }));
    known->set("isLeft", !m_world.cl || m_world.cl->left() < (*known)["x"].number());
}

void CameraPlaces::removeListener(const Text& label, const Function& listener)
{
    std::erase_if(m_edges, [&](const Value& edge) {
        const std::vector<Value>& all = edge["retFunArr"].as<List>()->items;
        return edge["cameraLabel"] == label && (!listener || std::ranges::any_of(all, [&](const Value& entry) {
            return entry["fun"].function() == listener;
        }));
    });
}

void CameraPlaces::onCamera(double left, double right)
{
    for (const Value& edge : std::vector(m_edges)) {
        const bool isDue = edge["isLeft"] ? edge["x"].number() < left : edge["x2"].number() > right;
        const std::vector<Value> listeners = edge["retFunArr"].as<List>()->items;
        for (auto entry = listeners.rbegin(); isDue && entry != listeners.rend(); ++entry)
            tell((*entry)["fun"].function(), { edge, (*entry)["cs"] });
    }
}
