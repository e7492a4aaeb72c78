// What shows of a buff: its icon, and the clips that play on its holder, before and behind him, as long as it lasts.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"
#include "Games/Fights/Stage/Fight_BuffIcon.h"
#include "ui/MyView/MyMC.h"

class Fight_BuffPictures final : public Object {
public:
    void construct(Fight_Buff* buff);
    void destroyF();

    void onCount(); // The icon goes with the last round; a fuse burns down.
    void removeIcon();
    void enterF(); // Follows the holder.
    void onEnd(); // The buff ends by itself, and not with the fight.
    static void showAct(const Fight_Buff&);
    static Fight_BuffIcon* iconOf(const Fight_Buff&);

private:
    Ref<SwfSprite> loop(const Text& name, bool isBehind) const;
    void showCount(const Ref<SwfSprite>& clip) const;
    void setMcPosition() const;

    Fight_Buff* m_buff = nullptr;
    Ref<Fight_BuffIcon> m_icon;
    Ref<SwfSprite> mcUp, mcG;
};

template <>
Class& classOf<Fight_BuffPictures>();
