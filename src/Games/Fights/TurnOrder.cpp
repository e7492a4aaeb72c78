#include "Games/Fights/TurnOrder.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"

#include <algorithm>
#include <tuple>

void TurnOrder::begin(const std::vector<Ref<Fight_Role>>& fighters)
{
    // Values are read once: buffs may answer by chance, and an order must not contradict itself.
    std::vector<std::tuple<double, int, int, Ref<Fight_Role>>> order;
    for (const Ref<Fight_Role>& one : fighters)
        if (!one->isDead)
            order.emplace_back(-one->get属性(attr::速度).number(), one->camp, one->Position, one);
    std::ranges::stable_sort(order, [](const auto& a, const auto& b) {
        return std::tie(std::get<0>(a), std::get<1>(a), std::get<2>(a))
            < std::tie(std::get<0>(b), std::get<1>(b), std::get<2>(b));
    });
    Arr_waiteRole.clear();
    for (const auto& [speed, camp, position, one] : order)
        Arr_waiteRole.push_back(one);
    m_hasBegun = false;
}

Fight_Role* TurnOrder::advance()
{
    if (std::exchange(m_hasBegun, true) && !Arr_waiteRole.empty()) {
        Arr_waiteRole.erase(Arr_waiteRole.begin());
        std::erase_if(Arr_waiteRole, [](const Ref<Fight_Role>& one) { return one->isDead; });
    }
    return Arr_waiteRole.empty() ? nullptr : Arr_waiteRole.front().get();
}
