// The label with the client's version.

#pragma once

#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyViewTXController.h"

class LoginV_vertionMc final : public Object {
public:
    void construct(const Ref<SwfSprite>& spr);
    void destroyF();

private:
    Ref<MyViewTXController> m_texts;
};

template <>
Class& classOf<LoginV_vertionMc>();
