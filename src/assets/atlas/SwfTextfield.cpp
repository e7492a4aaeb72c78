#include "assets/atlas/SwfTextfield.h"

REFLECT(SwfTextfield, TextField, swfName, changed, isCleared);
