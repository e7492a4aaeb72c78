// All controls of a screen's sprite, made live by the names that the layout gives its children. What a sprite has no
// child for stays null.
//
//     m_page = make<MyViewAllCompsController>(page);
//     m_page->Fun_mbc_click = bind<&InfoWindow_Role::onTraitButton>(this); // Gets the name, such as "btn_特质正面1".
//     m_page->setText("tx_正面1", trait["名称"]);

#pragma once

#include "ui/MyView/MyViewBtnController.h"
#include "ui/MyView/MyViewNumsController.h"
#include "ui/MyView/MyViewSelectBtnController.h"
#include "ui/MyView/MyViewSlideMCs.h"
#include "ui/MyView/MyViewTXController.h"

class MyViewAllCompsController final : public Object {
public:
    // `glyphs`: texts become MyTextfields. `library`: of the numbers that name none.
    void construct(const Ref<Container>& sprite, bool glyphs = true, const Text& library = nullptr);
    void destroyF();

    void setText(const Text& name, const Value& text);
    void setNum(const Text& key, const Value& value);
    Function Fun_mbc_none() const { return m_none; } // A tap anywhere on a sprite that has buttons.
    void Fun_mbc_none(const Function& fun);
    void initChildComp(const Ref<Container>& child); // Its controls are then in `childrens`, by its name.

    Ref<MyViewTXController> MT; // "tx_...", "txi_..."
    Ref<MyViewBtnController> MBC; // "btn_..."
    Ref<MyViewSelectBtnController> MSB; // "SBtn_..."
    Ref<MyViewSlideMCs> MS; // "slide_..."
    Ref<MyViewNumsController> MNum; // "num_..."
    Ref<Map> childrens = record();
    Function Fun_mbc_click, Fun_mbc_down, Fun_mbc_up; // The buttons' callbacks, which get the name.
    Function Fun_msb_click; // The groups' callback, which gets the group's name and the value.

private:
    static void tell(Function callback, Arguments);
    void onClick(const Text& name) { tell(Fun_mbc_click, { name }); }
    void onDown(const Text& name) { tell(Fun_mbc_down, { name }); }
    void onUp(const Text& name) { tell(Fun_mbc_up, { name }); }
    void onSelect(const Text& group, const Value& value) { tell(Fun_msb_click, { group, value }); }

    Function m_none;
};

template <>
Class& classOf<MyViewAllCompsController>();
