#include "Games/Fuben/Map/Plugins__sortController.h"

#include "shell/Config.h"

REFLECT(Plugins__sortController, Object, enterF, on刷新冷却F, on排序F, arrSortKeys, type);

void Plugins__sortController::construct(const Ref<Container>& layer, const Text& key, double seconds)
{
    m_layer = layer;
    m_key = key;
    m_seconds = seconds;
}

void Plugins__sortController::enterF()
{
    if (m_framesLeft <= 0)
        on排序F();
    --m_framesLeft;
}

void Plugins__sortController::on排序F()
{
    m_framesLeft = static_cast<int>(m_seconds * Config::playSpeedTrue);
    std::vector<Key> names{ m_key };
    for (const Value& name : arrSortKeys->items)
        names.emplace_back(name.text());
    const std::vector<Ref<DisplayObject>>& former = m_layer->children();
    std::vector<double> keys; // The keys of one child after the other.
    std::vector<std::size_t> order;
    for (const Ref<DisplayObject>& child : former) {
        order.push_back(keys.size());
        for (const Key& name : names)
            keys.push_back(Value(child)[name.text()].number());
    }
    const auto isBefore = [&](std::size_t one, std::size_t other) {
        const double* const values = keys.data();
        return std::lexicographical_compare(
            values + one, values + one + names.size(), values + other, values + other + names.size());
    };
    // Exchanges in this order: it decides which of two with the same keys lies above.
    const bool isRising = type != "降序";
    for (std::size_t first = 0; first < order.size(); ++first)
        for (std::size_t second = first + 1; second < order.size(); ++second)
            if (isRising ? isBefore(order[second], order[first]) : isBefore(order[first], order[second]))
                std::swap(order[first], order[second]);

    std::vector<Ref<DisplayObject>> children;
    for (const std::size_t place : order)
        children.push_back(former[place / names.size()]);
    m_layer->setChildren(children);
}
