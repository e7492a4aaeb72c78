// Lets a library that was loaded while the program runs take the names of another one's classes.

#pragma once

#include "object/class.h"

void forgetClasses(std::span<Class* const>); // Nobody finds them by name any more. Their objects stay as they are.
void recallClasses(std::span<Class* const>); // Throws when another one has taken a name.
