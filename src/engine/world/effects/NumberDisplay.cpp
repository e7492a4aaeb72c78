/*
 * Turns a number into one picture for each character of its decimal form and puts them side by
 * side, skipping those the library lacks.
 */
#include "engine/world/effects/NumberDisplay.h"

#include "display/quad.h"
#include "engine/assets/QAssetManager.h"

REFLECT(NumberDisplay, Sprite, number);

void NumberDisplay::construct(const Value& libraryOrName, int number, const Text& prefix)
{
    m_library = libraryOrName;
    m_prefix = prefix;
    this->number(number);
}

void NumberDisplay::number(int number)
{
    // The count of children lets a first 0 through, as m_number already begins with 0.
    if (std::exchange(m_number, number) == number && numChildren() > 0)
        return;
    removeChildren(0, -1, true);
    for (const char digit : std::to_string(number))
        if (const Ref<Texture> texture
            = QAssetManager::getInstance()->getLibTexture(m_library, m_prefix + std::string(1, digit).c_str())) {
            const Ref<Image> image = make<Image>(texture);
            image->x(width());
            addChild(image);
        }
}
