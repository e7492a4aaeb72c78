/*
 * Makes at most one controller for each kind of control, chosen by the name prefixes of the
 * sprite's direct children, and gives it the whole sprite, not the child. Buttons and select
 * groups report to the handlers bound here, which read the public callbacks at the time of the
 * event, so a screen can set or swap these after construct().
 */
#include "ui/MyView/MyViewAllCompsController.h"

#include "assets/atlas/SwfSprite.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MyViewAllCompsController, Object, setText, setNum, Fun_mbc_none, initChildComp, MT, MBC, MSB, MS, MNum,
    childrens, Fun_mbc_click, Fun_mbc_down, Fun_mbc_up, Fun_msb_click);

void MyViewAllCompsController::construct(const Ref<Container>& sprite, bool glyphs, const Text& library)
{
    // Metadata can only switch the glyphs on: a child from initChildComp(), which passes false,
    // still gets them if its layout asks.
    if (const auto* layout = dynamic_cast<const SwfSprite*>(sprite.get()))
        glyphs |= layout->metaData["vc"]["mt"]["mytext"] == true;
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children) {
        const Text name = child->name;
        if (name.startsWith("tx_") || name.startsWith("txi_")) {
            // The first child of a kind makes the controller; with "btn_a" and "btn_b", the second
            // finds MBC set.
            if (!MT)
                MT = make<MyViewTXController>(sprite, glyphs);
        } else if (name.startsWith("btn_")) {
            if (!MBC)
                MBC = make<MyViewBtnController>(sprite, bind<&MyViewAllCompsController::onClick>(this),
                    bind<&MyViewAllCompsController::onDown>(this), bind<&MyViewAllCompsController::onUp>(this));
        } else if (name.startsWith("SBtn_")) {
            if (!MSB)
                MSB = make<MyViewSelectBtnController>(sprite, bind<&MyViewAllCompsController::onSelect>(this));
        } else if (name.startsWith("slide_")) {
            if (!MS)
                MS = make<MyViewSlideMCs>(sprite);
        } else if (name.startsWith("num_")) {
            if (!MNum)
                MNum = make<MyViewNumsController>(sprite, nullptr, library);
        }
    }
}

void MyViewAllCompsController::destroyF()
{
    // Goes first, so that whatever a controller still reports while it is destroyed finds no
    // callback in tell().
    Fun_mbc_click = Fun_mbc_down = Fun_mbc_up = Fun_msb_click = m_none = nullptr;
    destroy(MT, MBC, MSB, MS, MNum);
    Tool_ObjUtils::onClearObj(childrens);
    retire();
}

// Takes the callback by value: the copy outlives the call even if the callback runs destroyF(),
// which clears the fields.
void MyViewAllCompsController::tell(Function callback, Arguments arguments)
{
    if (callback)
        callback.call(arguments);
}

void MyViewAllCompsController::setText(const Text& name, const Value& text)
{
    if (MT)
        MT->setText(name, text);
}

void MyViewAllCompsController::setNum(const Text& key, const Value& value)
{
    if (MNum)
        MNum->onShowF(key, value);
}

void MyViewAllCompsController::Fun_mbc_none(const Function& fun)
{
    m_none = fun;
    if (MBC)
        MBC->addNoneClick(fun);
}

void MyViewAllCompsController::initChildComp(const Ref<Container>& child)
{
    childrens->set(child->name, make<MyViewAllCompsController>(child, false));
}
