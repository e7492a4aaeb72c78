#include "assets/atlas/SwfUpdateManager.h"

#include "object/finally.h"

REFLECT(SwfUpdateManager, Object, addSwfAnimation, removeSwfAnimation);

void SwfUpdateManager::addSwfAnimation(const Ref<DisplayObject>& animation)
{
    if (std::ranges::find(m_animations, animation) != m_animations.end())
        return;
    m_animations.push_back(animation);
    listen(true);
}

void SwfUpdateManager::removeSwfAnimation(const Ref<DisplayObject>& animation)
{
    const auto found = std::ranges::find(m_animations, animation);
    if (found == m_animations.end())
        return;
    if (m_isInPass) {
        *found = nullptr;
        return;
    }
    m_animations.erase(found);
    listen(!m_animations.empty());
}

void SwfUpdateManager::listen(bool listens)
{
    if (std::exchange(m_listens, listens) == listens || !m_root)
        return;
    if (listens)
        m_root->addEventListener(Event::ENTER_FRAME, bind<&SwfUpdateManager::onEnterFrame>(this));
    else
        m_root->removeEventListener(Event::ENTER_FRAME, bind<&SwfUpdateManager::onEnterFrame>(this));
}

void SwfUpdateManager::onEnterFrame()
{
    m_isInPass = true;
    const Finally end([this] {
        m_isInPass = false;
        std::erase(m_animations, nullptr);
        listen(!m_animations.empty());
    });
    for (std::size_t index = 0, count = m_animations.size(); index < std::min(count, m_animations.size()); ++index)
        if (const Ref<DisplayObject> animation = m_animations[index]; animation && animation->visible())
            dynamic_cast<ISwfAnimation&>(*animation).update();
}

void SwfUpdateManager::dispose()
{
    m_animations.clear();
    listen(false);
    m_root = nullptr;
}
