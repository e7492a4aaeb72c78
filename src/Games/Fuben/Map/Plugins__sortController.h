// Puts the children of a layer in order every now and then, by numbers that they hold.

#pragma once

#include "display/container.h"

class Plugins__sortController final : public Object {
public:
    void construct(const Ref<Container>& layer, const Text& key, double seconds = 0.5);
    void destroyF() { m_layer = nullptr; }

    void enterF(); // Once a frame.
    void on刷新冷却F() { m_framesLeft = 0; } // Sorts in the next frame.
    void on排序F();

    Ref<List> arrSortKeys = list(); // Keys that decide between those with the same first key.
    Text type = "升序"; // "升序": the smallest first. "降序": the largest first.

private:
    Ref<Container> m_layer;
    Text m_key;
    double m_seconds = 0;
    int m_framesLeft = 0;
};

template <>
Class& classOf<Plugins__sortController>();
