// What a fighter does: it switches his figure when it begins, and plays it frame by frame while it lasts.

#pragma once

#include "object/class.h"

class Fight_Role;

class Fight_ActionDefault : public Object {
public:
    void construct(Fight_Role* role, const Value& fields = nullptr); // As the figure's row gives them.

    virtual void resetF(); // It begins.
    virtual void onChangeRoleMcByURL();
    virtual void enterF() { }
    virtual bool canDead() { return true; } // Whether he may die in the middle of it.
    virtual void breakF() { } // Another one takes its place.
    virtual void destroyF();

    Fight_Role* Role = nullptr;
    Text Name;
    Text swf, url; // The figure's clip and its library. Without a clip the figure goes on as it was.
};

template <>
Class& classOf<Fight_ActionDefault>();
