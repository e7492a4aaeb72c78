// The game's codes for the keys of a keyboard.

#pragma once

#include <SDL_keycode.h>

int codeOfKey(SDL_Keycode); // 0 for keys that the game does not know.
