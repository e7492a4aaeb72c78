#include "display/batcher.h"

#include <array>
#include <limits>

Batcher::Block::Block(const Box& first, std::uint32_t previous) : around(first), previous(previous)
{
    std::ranges::fill(left, std::numeric_limits<float>::infinity()); // What is not filled yet overlaps nothing.
}

void Batcher::batch(const DrawList& list)
{
    calls.clear();
    m_groups.clear();
    m_blocks.clear();
    m_noted = 0;
    m_lastCalls.fill(0);
    m_area = list.area;
    m_callOfDraw.resize(list.draws.size());
    for (std::size_t index = 0; index < list.draws.size(); ++index) {
        const Draw& draw = list.draws[index];
        const std::uint32_t call = callFor(list, index);
        m_callOfDraw[index] = call;
        calls[call].indexCount += draw.indexCount ? draw.indexCount : 6;
    }
    if (calls.size() > 2 && calls.size() <= mostToJoin)
        joinLaterCalls(list);

    std::uint32_t total = 0;
    for (Call& call : calls) {
        call.firstIndex = total;
        total += call.indexCount;
        call.indexCount = 0;
    }
    indices.resize(total);
    for (std::size_t index = 0; index < list.draws.size(); ++index) {
        const Draw& draw = list.draws[index];
        Call& call = calls[m_callOfDraw[index]];
        std::uint32_t* next = indices.data() + call.firstIndex + call.indexCount;
        if (!draw.indexCount) {
            for (const std::uint32_t corner : { 0, 1, 2, 2, 1, 3 })
                *next++ = draw.firstVertex + corner;
            call.indexCount += 6;
            continue;
        }
        for (std::uint32_t corner = 0; corner < draw.indexCount; ++corner)
            *next++ = draw.firstVertex + list.meshes[draw.firstIndex + corner];
        call.indexCount += draw.indexCount;
    }
}

std::uint32_t Batcher::callFor(const DrawList& list, std::size_t place)
{
    // The earliest one: in a later one, it would keep what lies on it from joining the earlier ones.
    const DrawKey& key = list.draws[place].key;
    const auto count = static_cast<std::uint32_t>(calls.size());
    std::uint32_t call = count > 1 ? lastCallBelow(list, place) : 0;
    while (call < count && !calls[call].key.joins(key))
        ++call;
    if (call == count) {
        calls.push_back({ key });
        m_groups.push_back({ list.draws[place].box });
    } else if (!calls[call].key.source.picture) {
        calls[call].key.source = key.source;
    }
    return call;
}

std::uint32_t Batcher::lastCallBelow(const DrawList& list, std::size_t place)
{
    noteBoxes(list, place);
    const Box& box = list.draws[place].box;
    std::uint32_t call = calls.size() > mostTests ? static_cast<std::uint32_t>(calls.size() - mostTests) : 0;
    const std::uint32_t earliest = call;
    forEachField(box, [&](int field) { call = std::max(call, m_lastCalls[field]); });
    int testsLeft = calls.size() > mostToJoin ? 0 : mostTests; // The fields say enough in a crowd.
    while (call > earliest && !overlaps(m_groups[call], box, testsLeft))
        --call;
    return call;
}

void Batcher::joinLaterCalls(const DrawList& list)
{
    noteBoxes(list, list.draws.size());
    int testsLeft = mostTestsToJoin;
    std::array<std::uint32_t, mostToJoin> goals; // The call that each call's draws go to.
    const auto count = static_cast<std::uint32_t>(calls.size());
    for (std::uint32_t index = count; index-- > 0;) {
        goals[index] = index;
        for (std::uint32_t later = index + 1; later < count; ++later) {
            if (goals[later] != later)
                continue;
            if (!calls[later].key.joins(calls[index].key)) {
                if (overlaps(m_groups[index], m_groups[later], testsLeft))
                    break;
                continue;
            }
            if (!calls[later].key.source.picture)
                calls[later].key.source = calls[index].key.source;
            calls[later].indexCount += calls[index].indexCount;
            join(m_groups[later], m_groups[index]);
            goals[index] = later;
            break;
        }
    }

    std::array<std::uint32_t, mostToJoin> places; // The places of the calls that are left.
    std::uint32_t left = 0;
    for (std::uint32_t index = 0; index < count; ++index)
        if (goals[index] == index) {
            calls[left] = calls[index];
            places[index] = left++;
        }
    if (left == count)
        return;
    calls.resize(left);
    for (std::uint32_t& call : m_callOfDraw)
        call = places[goals[call]];
}

void Batcher::noteBoxes(const DrawList& list, std::size_t end)
{
    for (; m_noted < end; ++m_noted)
        note(m_callOfDraw[m_noted], list.draws[m_noted].box);
}

template <typename Action>
void Batcher::forEachField(const Box& box, Action action) const
{
    const auto field = [](float place, float start, float end) {
        const float part = (place - start) / (end - start) * fieldsInRow;
        return part > 0 ? static_cast<int>(std::min<float>(part, fieldsInRow - 1)) : 0;
    };
    const int left = field(box.left, m_area.left, m_area.right), right = field(box.right, m_area.left, m_area.right);
    const int bottom = field(box.bottom, m_area.top, m_area.bottom);
    for (int row = field(box.top, m_area.top, m_area.bottom); row <= bottom; ++row)
        for (int column = left; column <= right; ++column)
            action(row * fieldsInRow + column);
}

bool Batcher::overlaps(const Group& group, const Box& box, int& testsLeft) const
{
    if (!group.around.overlaps(box))
        return false;
    for (std::uint32_t index = group.lastBlock; index != none; index = m_blocks[index].previous) {
        const Block& block = m_blocks[index];
        if (--testsLeft < 0)
            return true;
        if (!block.around.overlaps(box))
            continue;
        int found = 0;
        for (int place = 0; place < Block::size; ++place)
            found |= (block.left[place] < box.right) & (box.left < block.right[place]) & (block.top[place] < box.bottom)
                & (box.top < block.bottom[place]);
        if (found)
            return true;
    }
    return false;
}

bool Batcher::overlaps(const Group& one, const Group& other, int& testsLeft) const
{
    if (!one.around.overlaps(other.around))
        return false;
    for (std::uint32_t index = one.lastBlock; index != none; index = m_blocks[index].previous) {
        const Block& block = m_blocks[index];
        for (std::uint32_t place = 0; place < block.count; ++place) {
            const Box box{ block.left[place], block.top[place], block.right[place], block.bottom[place] };
            if (overlaps(other, box, testsLeft))
                return true;
        }
    }
    return false;
}

void Batcher::join(Group& group, const Group& other)
{
    group.around.add(other.around);
    std::uint32_t first = group.lastBlock;
    while (m_blocks[first].previous != none)
        first = m_blocks[first].previous;
    m_blocks[first].previous = other.lastBlock;
}

void Batcher::note(std::uint32_t call, const Box& box)
{
    forEachField(box, [&](int field) { m_lastCalls[field] = std::max(m_lastCalls[field], call); });
    Group& group = m_groups[call];
    group.around.add(box);
    if (group.lastBlock == none || m_blocks[group.lastBlock].count == Block::size) {
        m_blocks.emplace_back(box, group.lastBlock);
        group.lastBlock = static_cast<std::uint32_t>(m_blocks.size() - 1);
    }
    Block& block = m_blocks[group.lastBlock];
    block.left[block.count] = box.left;
    block.top[block.count] = box.top;
    block.right[block.count] = box.right;
    block.bottom[block.count] = box.bottom;
    block.around.add(box);
    ++block.count;
}
