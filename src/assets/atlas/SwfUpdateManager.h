// Steps the playing clips of one atlas library, once a frame. It listens only while there are any.

#pragma once

#include "display/container.h"

class ISwfAnimation {
public:
    virtual ~ISwfAnimation() = default;
    virtual void update() = 0;
};

class SwfUpdateManager final : public Object {
public:
    void construct(const Ref<Container>& root) { m_root = root; }

    void addSwfAnimation(const Ref<DisplayObject>& animation); // One added during a pass moves from the next one on.
    void removeSwfAnimation(const Ref<DisplayObject>& animation);
    void dispose();

private:
    void onEnterFrame();
    void listen(bool listens);

    Ref<Container> m_root;
    std::vector<Ref<DisplayObject>> m_animations; // Null for what was removed during the pass.
    bool m_isInPass = false;
    bool m_listens = false;
};

template <>
Class& classOf<SwfUpdateManager>();
