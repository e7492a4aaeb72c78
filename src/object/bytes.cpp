#include "object/bytes.h"

REFLECT(Bytes, Object, readonly(length), position, readUTFBytes, writeUTFBytes);

Text Bytes::readUTFBytes(int count)
{
    const auto from = static_cast<std::size_t>(std::clamp(position, 0, length()));
    const std::string_view read = std::string_view(data).substr(from, std::max(0, count));
    position = static_cast<int>(from + read.size());
    return Text::fromOutside(read);
}

void Bytes::writeUTFBytes(const Text& text)
{
    const auto from = static_cast<std::size_t>(std::max(0, position));
    if (from > data.size())
        data.resize(from);
    data.replace(from, text.view().size(), text.view());
    position = static_cast<int>(from + text.view().size());
}

Text Bytes::text() const
{
    std::string_view rest = data;
    if (constexpr std::string_view mark = "\uFEFF"; rest.starts_with(mark))
        rest.remove_prefix(mark.size());
    return Text::fromOutside(rest);
}
