// Pictures in memory: cut, scaled, and as bytes.

#pragma once

#include "display/bitmap.h"
#include "object/bytes.h"

class Tool_BitmapData final : public Object {
public:
    static Ref<Bitmap> on裁剪边缘透明(const Value& picture); // The visible part, a row and a column more; or null.

    // Width and height, then the pixels: big-endian, alpha first.
    static Ref<Bytes> on变为ByteArray(const Ref<Bitmap>&);
    static Ref<Bitmap> on生成BD_FromBytes(const Ref<Bytes>&); // Reads from the position on. Null for damaged bytes.

    static Ref<Bitmap> on生成NewBD_FromBDScale(const Ref<Bitmap>&, double scale);
};

template <>
Class& classOf<Tool_BitmapData>();
