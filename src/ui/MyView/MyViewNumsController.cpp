/*
 * Keeps the ImageNums that Tool_SpriteUtils finds in the sprite and passes values on to the one
 * with the given key; an unknown key is ignored, so a layout may leave a number out.
 */
#include "ui/MyView/MyViewNumsController.h"

#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/ImageNum.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyViewNumsController, Object, getNum, onShowF, onAppendShowF, Nums);

// Must run before all else: Nums is null until then, and getNum() does not test it.
void MyViewNumsController::construct(const Ref<Container>& sprite, const Text& font, const Text& library)
{
    Nums = Tool_SpriteUtils::onGetAll_ImageNum(sprite, font, library);
}

void MyViewNumsController::destroyF()
{
    Tool_ObjUtils::onClearObj(Nums);
    retire();
}

Ref<ImageNum> MyViewNumsController::getNum(const Text& key) const { return Nums->get(key).as<ImageNum>(); }

void MyViewNumsController::onShowF(const Text& key, const Value& value)
{
    if (const Ref<ImageNum> number = getNum(key))
        number->showF(value);
}

void MyViewNumsController::onAppendShowF(const Text& key, const Value& value)
{
    if (const Ref<ImageNum> number = getNum(key))
        number->appendShowF(value);
}
