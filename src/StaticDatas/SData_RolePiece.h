// What heroes need to rise by a star, and what their fragments are worth. Only the server has rows.

#pragma once

#include "StaticDatas/Table.h"

struct SData_RolePiece final : Table<SData_RolePiece> {
    static int getNeedExp(const Value& hero, int star = -1); // `star`: -1 for the hero's own. Gives -1 at the last one.
    static int getExpFromGameObj(const Value& obj);
    static int getGoldFromExp(double exp);
    static Value getAllIDtoRole(const Value& rid); // The list of ids, if any.

    Value Dic = data();
};
