// What every window shares in which a player chooses an account.

#pragma once

#include "object/text.h"

Text findAccountFault(const Text& account, const Text& password, const Text& repeated); // Null when they can be taken.
void saveLogin(const Text& account, const Text& password); // The title offers it from now on.
