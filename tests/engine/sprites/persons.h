// Fighters in the arena.

#pragma once

#include "engine/sprites/BasicPerson.h"
#include "engine/sprites/arena.h"

#define BODY R"({"type":1,"areaType":3,"x":-40,"y":-100,"w":80,"h":100})"

struct Persons : Arena {
    template <class T = BasicPerson>
    Ref<BasicPerson> fighter(const char* labels, double x = 500, const char* group = "us")
    {
        const Ref<BasicPerson> made = actor<T>(labels, x);
        made->group = group;
        made->isCheckWorldBorder = true;
        made->gotoAndPlayLabel("待机");
        return made;
    }
};
