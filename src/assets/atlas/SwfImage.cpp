#include "assets/atlas/SwfImage.h"

REFLECT(SwfImage, Image, swfName, metaData);
