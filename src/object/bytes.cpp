#include "object/bytes.h"

REFLECT(Bytes, Object, readonly(length));
