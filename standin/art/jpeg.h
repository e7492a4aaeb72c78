// Writes pictures without transparency small.

#pragma once

#include "display/bitmap.h"

std::string toJpeg(const Bitmap& bitmap);
