// The groups of tabs, boxes and switches ("SBtn_...") among a sprite's children, by the rest of their names. Their
// metadata says how they behave: "前缀", "多选", "参数", "初始" and "初始且事件".

#pragma once

#include "display/container.h"

class MySelectSingleBTN;

class MyViewSelectBtnController final : public Object {
public:
    // `fun` gets the group's name and the value, an option's name or index. It may come from in here.
    void construct(const Ref<Container>& sprite, const Function& fun);
    void destroyF();

    Ref<MySelectSingleBTN> getSBtn(const Text& group) const; // Null when there is none.
    void clickF(const Text& group, const Value& option); // Acts as a tap on the option.
    // `group`: null for all groups.
    void setNow(const Text& group, const Value& option, bool on = true);
    void onPauseF(const Text& group, bool pauses);

    Function Fun;
    Ref<Map> DicMc = record();

private:
    void add(const Text& group, const Ref<Container>& sprite, const Value& settings);
    void onSelect(const Text& group, const Value& value) const;
    template <class Action>
    void forGroups(const Text& group, const Action& action) const;
};

template <>
Class& classOf<MyViewSelectBtnController>();
