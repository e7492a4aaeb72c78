#include "object/console.h" // It has moved there.
