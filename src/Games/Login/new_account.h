// What every window shares in which a player chooses an account, and the accounts that this device remembers.

#pragma once

#include "object/text.h"

Text findAccountFault(const Text& account, const Text& password, const Text& repeated); // Null when they can be taken.

struct SavedLogin {
    Text account, password; // Null when there are none.
};
SavedLogin lastLogin();
void saveLogin(const Text& account, const Text& password); // The title offers it from now on.
// The server makes up a guest's password, and nobody ever reads it. So it is kept when others log in here.
SavedLogin guestLogin();
void saveGuest(const SavedLogin&);
