// An action of a fighter: it switches his figure when it begins, and plays it frame by frame while it lasts.

#pragma once

#include "object/class.h"

class Fight_Role;

class Fight_ActionDefault : public Object {
public:
    void construct(Fight_Role* role, const Value& fields = nullptr); // `fields`: the action's part of the figure's row.

    virtual void resetF(); // Begins the action.
    virtual void onChangeRoleMcByURL();
    virtual void enterF() { }
    virtual bool canDead() { return true; } // True: the fighter may die in the middle of it.
    virtual void breakF() { } // Called when another action takes its place.
    virtual void destroyF();

    Fight_Role* Role = nullptr;
    Text Name;
    Text swf, url; // The figure's clip and its library. Without a clip the figure goes on as it was.
};

template <>
Class& classOf<Fight_ActionDefault>();
