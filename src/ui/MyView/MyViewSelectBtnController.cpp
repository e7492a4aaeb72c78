/*
 * Turns the sprite's "SBtn_..." children into MySelectSingleBTNs, set up from their metadata, and
 * keeps them in DicMc by the rest of their names. Their picks come in at onSelect(), which passes
 * them on to Fun with the group's name; calls from a screen go the other way and find the group by
 * that name.
 */
#include "ui/MyView/MyViewSelectBtnController.h"

#include "assets/atlas/SwfSprite.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MySelectSingleBTN.h"

REFLECT(MyViewSelectBtnController, Object, getSBtn, clickF, setNow, onPauseF, Fun, DicMc);

void MyViewSelectBtnController::construct(const Ref<Container>& sprite, const Function& fun)
{
    constexpr int prefix = 5; // "SBtn_"
    // Set before the groups are made, because a first tap in add() already reports to it.
    Fun = fun;
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children)
        if (auto* group = dynamic_cast<SwfSprite*>(child.get());
            group && child->name.startsWith("SBtn_") && child->name.length() > prefix)
            add(child->name.substring(prefix), group, group->metaData);
}

void MyViewSelectBtnController::add(const Text& name, const Ref<Container>& sprite, const Value& settings)
{
    const Value prefix = settings["前缀"], type = settings["参数"], first = settings["初始"],
                firstTap = settings["初始且事件"];
    const Ref<MySelectSingleBTN> group = MySelectSingleBTN::creatBtnFromSprite(sprite,
        bind<&MyViewSelectBtnController::onSelect>(this), name, prefix.isAbsent() ? "btn_" : prefix.text(),
        static_cast<bool>(settings["多选"]), type.isAbsent() ? MySelectSingleBTN::ValueType_Name : type.integer());
    // Must come before the first tap, as clickF() looks the group up here by its name.
    DicMc->set(name, group);
    // If both settings are given, "初始" wins and there is no first tap.
    if (!first.isAbsent())
        group->setNow(first);
    else if (!firstTap.isAbsent())
        clickF(name, firstTap);
}

void MyViewSelectBtnController::destroyF()
{
    Fun = nullptr;
    Tool_ObjUtils::onClearObj(DicMc);
    retire();
}

void MyViewSelectBtnController::onSelect(const Text& group, const Value& value) const
{
    // The copy keeps the function alive if the callback runs destroyF(), which clears Fun. An
    // absent value and -1 are not passed on, but index 0 is.
    if (const Function fun = Fun; fun && !value.isAbsent() && value != -1)
        fun(group, value);
}

Ref<MySelectSingleBTN> MyViewSelectBtnController::getSBtn(const Text& group) const
{
    return DicMc->get(group).as<MySelectSingleBTN>();
}

void MyViewSelectBtnController::clickF(const Text& name, const Value& option)
{
    const Ref<MySelectSingleBTN> group = getSBtn(name);
    // A number is taken as the option's index, all else as its name: 1 is an index, the text "1" a
    // name.
    if (group && option.isNumber())
        group->clickF(option.integer());
    else if (group)
        group->clickNameF(option.text());
}

template <class Action>
void MyViewSelectBtnController::forGroups(const Text& name, const Action& action) const
{
    for (const auto& [key, group] : *DicMc)
        if (!name || key == name)
            action(*group.template to<MySelectSingleBTN*>());
}

void MyViewSelectBtnController::setNow(const Text& group, const Value& option, bool on)
{
    forGroups(group, [&](MySelectSingleBTN& one) { one.setNow(option, on); });
}

void MyViewSelectBtnController::onPauseF(const Text& group, bool pauses)
{
    forGroups(group, [&](MySelectSingleBTN& one) { one.Busy = pauses; });
}
