#include "assets/atlas/SwfScale9Image.h"

REFLECT(SwfScale9Image, Sprite, readonly(texture));

void SwfScale9Image::construct(const Ref<Texture>& texture, const Rectangle& grid)
{
    touchable(false);
    _texture = texture;
    _scale9Grid = grid;
    _width = texture->width();
    _height = texture->height();
    const double lefts[] = { 0, grid.x, grid.right(), _width }, tops[] = { 0, grid.y, grid.bottom(), _height };
    for (int part = 0; part < 9; ++part) {
        const double x = lefts[part % 3], y = tops[part / 3];
        _images[part] = make<SwfImage>(texture->part({ x, y, lefts[part % 3 + 1] - x, tops[part / 3 + 1] - y }));
        _images[part]->x(x);
        _images[part]->y(y);
        addChild(_images[part]);
    }
}

void SwfScale9Image::width(double width)
{
    _width = width;
    const double middle = width - _scale9Grid.x - (_texture->width() - _scale9Grid.right());
    for (int row = 0; row < 9; row += 3) {
        _images[row + 1]->width(middle);
        _images[row + 2]->x(_scale9Grid.x + middle);
    }
}

void SwfScale9Image::height(double height)
{
    _height = height;
    const double middle = height - _scale9Grid.y - (_texture->height() - _scale9Grid.bottom());
    for (int column = 0; column < 3; ++column) {
        _images[column + 3]->height(middle);
        _images[column + 6]->y(_scale9Grid.y + middle);
    }
}
