#include "ui/MyView/MySlideMC_defaultOne.h"

#include "shell/Tool_ObjUtils.h"

REFLECT(MySlideMC_defaultOne, Sprite, initF, setValue, getValue, sprBack, values);

void MySlideMC_defaultOne::initF(const Ref<DisplayObject>& sprite)
{
    sprBack = sprite;
    if (sprite)
        addChild(sprite);
}

void MySlideMC_defaultOne::dispose()
{
    const Ref<MySlideMC_defaultOne> kept = this;
    destroy(sprBack, values);
    Sprite::dispose();
    retire();
}

void MySlideMC_defaultOne::setValue(const Text& key, const Value& value)
{
    if (!values)
        values = record();
    values->set(key, value);
}
