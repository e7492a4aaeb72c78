// Decides where a draw call ends: the only place that does.
//
// A draw joins an earlier call of the same key when it overlaps nothing that was drawn in between, so that a screen of
// many cells of several pictures each takes as many calls as one cell. Cells of different pictures leave calls that
// overlap nothing up to a later one of their key: these wait for it.

#pragma once

#include "display/draw_list.h"

#include <array>

class Batcher {
public:
    struct Call {
        DrawKey key;
        std::uint32_t firstIndex = 0;
        std::uint32_t indexCount = 0;
    };
    void batch(const DrawList&);

    std::vector<Call> calls;
    std::vector<std::uint32_t> indices; // Indices of the list's vertices: three for a triangle.

private:
    struct Block { // Some draws of one call, laid out to be compared all at once.
        static constexpr int size = 16;
        Block(const Box& first, std::uint32_t previous);
        float left[size], top[size], right[size], bottom[size];
        Box around;
        std::uint32_t previous; // The previous block of the same call.
        std::uint32_t count = 0;
    };
    struct Group { // What the search needs of a call.
        Box around;
        std::uint32_t lastBlock = none;
    };
    static constexpr std::uint32_t none = ~0u;
    static constexpr int mostTests = 96; // The most tests for a draw. What lies further back counts as overlapped.

    // Joining would cost more time than it saves with more calls, or with more tests for all of them, than these.
    static constexpr std::size_t mostToJoin = 64;
    static constexpr int mostTestsToJoin = 6000;

    std::uint32_t callFor(const DrawList&, std::size_t draw);
    std::uint32_t lastCallBelow(const DrawList&, std::size_t draw); // The last one that the draw may overlap.
    void joinLaterCalls(const DrawList&);
    void noteBoxes(const DrawList&, std::size_t end); // Notes the boxes of the draws before `end`, for the search.
    void note(std::uint32_t call, const Box&);
    bool overlaps(const Group&, const Box&, int& testsLeft) const;
    bool overlaps(const Group&, const Group&, int& testsLeft) const;
    void join(Group&, const Group& other); // Takes the other's boxes.
    template <typename Action>
    void forEachField(const Box&, Action) const;

    // Fields of the target remember the last call that drew there, so that a box need not be compared with later ones.
    // In a crowd, few comparisons are left.
    static constexpr int fieldsInRow = 32;
    std::array<std::uint32_t, fieldsInRow * fieldsInRow> m_lastCalls;
    Box m_area;

    std::vector<Group> m_groups;
    std::vector<Block> m_blocks;
    std::vector<std::uint32_t> m_callOfDraw;
    std::size_t m_noted = 0; // The number of draws that have their boxes in the blocks: 0 until a search needs them.
};
