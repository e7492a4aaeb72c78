// A buff's icon above its holder, with the rounds that are left.

#pragma once

#include "assets/atlas/SwfImage.h"
#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyViewNumsController.h"

class Fight_Buff;

class Fight_BuffIcon final : public Sprite {
public:
    void construct(Fight_Buff* buff);
    void destroyF() { dispose(); }
    void dispose() override;

    void onShowF();
    void setXY(int x, int y); // Places the icon, measured from the holder's feet.
    void enterF(); // Follows him.

    Fight_Buff* buff = nullptr;
    Ref<SwfSprite> sprBack;
    Ref<SwfImage> icon;
    int x0 = 0, y0 = 0;

private:
    Ref<MyViewNumsController> mnum;
};

template <>
Class& classOf<Fight_BuffIcon>();
