#include "object/bytes.h"

REFLECT(Bytes, Object, readonly(length), position);

Text Bytes::text() const
{
    std::string_view rest = data;
    if (constexpr std::string_view mark = "\uFEFF"; rest.starts_with(mark))
        rest.remove_prefix(mark.size());
    return Text::fromOutside(rest);
}
