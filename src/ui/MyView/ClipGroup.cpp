#include "ui/MyView/ClipGroup.h"

#include "assets/atlas/ISwfClip.h"

REFLECT(ClipGroup, Sprite, addMC, stopF, playF, End);

void ClipGroup::addMC(const Ref<SwfSprite>& clip)
{
    if (!clip)
        return;
    addChild(clip);
    m_clips->add(clip);
}

void ClipGroup::stopF()
{
    for (const Value clip : *m_clips)
        if (auto* player = dynamic_cast<ISwfClip*>(clip.object()))
            player->stop();
}

void ClipGroup::playF()
{
    for (const Value clip : *m_clips)
        if (auto* player = dynamic_cast<ISwfClip*>(clip.object()))
            player->play();
}
