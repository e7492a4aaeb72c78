#include "Games/Fuben/Map/Plugins__map_topview_square.h"

#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/Map/MAP_Square.h"
#include "Games/Fuben/Map/map_data.h"

REFLECT(Plugins__map_topview_square, Object, enterF, on刷新F, getGroundValueByRC, getItemValueByRC, getGroundObjectByRC,
    getItemObjectByRC, onChangeOneGround, onLimiteRole, numShow行, numShow列, last行, last列, mainRole, cameraTar,
    moveSpeed, FunChanged);

Plugins__map_topview_square::Plugins__map_topview_square() = default;
Plugins__map_topview_square::~Plugins__map_topview_square() = default;

void Plugins__map_topview_square::construct(const Ref<MAP_Square>& owner, const Ref<Container>& ground,
    const Ref<Container>& upper, const Rectangle& view, const Value& data, const Value&)
{
    m_owner = owner;
    m_groundLayer = ground;
    m_upperLayer = upper;
    m_view = view;
    m_data = data;
    m_width = data["w0"].number();
    m_height = data["h0"].number();
    numShow行 = static_cast<int>(std::ceil(view.height / m_height));
    numShow列 = static_cast<int>(std::ceil(view.width / m_width));
    const auto& rows = data["地面"].as<List>()->items;
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (int column = rows[row].as<List>()->length() - 1; column >= 0; --column)
            if (!rows[row][column].isAbsent()) {
                m_end = { std::max(m_end.x, (column + 1) * m_width), double(row + 1) * m_height };
                break;
            }
}

void Plugins__map_topview_square::destroyF()
{
    for (const auto& [square, tile] : std::exchange(m_grounds, {}))
        tile->dispose();
    for (const auto& [square, item] : std::exchange(m_items, {}))
        item->dispose();
    MAP_Tile::clearPictures();
    m_owner = nullptr;
    m_groundLayer = m_upperLayer = nullptr;
    mainRole = nullptr;
    FunChanged = nullptr;
    retire();
}

// The camera

static double stepped(double from, double to, double most)
{
    return std::abs(to - from) < most ? to : from + std::copysign(most, to - from);
}

void Plugins__map_topview_square::enterF()
{
    if (mainRole)
        cameraTar = { stepped(cameraTar.x, mainRole->x(), moveSpeed), stepped(cameraTar.y, mainRole->y(), moveSpeed) };
    on刷新F();
}

Point Plugins__map_topview_square::cameraOnMap() const
{
    return { std::clamp(cameraTar.x, 0.0, m_end.x), std::clamp(cameraTar.y, 0.0, m_end.y) };
}

void Plugins__map_topview_square::onLimiteRole(const Ref<DisplayObject>& figure) const
{
    figure->x(std::clamp(figure->x(), 0.0, m_end.x));
    figure->y(std::clamp(figure->y(), 0.0, m_end.y));
}

void Plugins__map_topview_square::on刷新F()
{
    const Point camera = cameraOnMap();
    for (const Ref<Container>& layer : { m_groundLayer, m_upperLayer }) {
        layer->x(m_view.width / 2 - camera.x);
        layer->y(m_view.height / 2 - camera.y);
    }
    const int top = static_cast<int>(camera.y / m_height) - numShow行 / 2;
    const int left = static_cast<int>(camera.x / m_width) - numShow列 / 2;
    if (top == last行 && left == last列)
        return;
    last行 = top;
    last列 = left;
    rebuild();
}

// The squares around the screen

bool Plugins__map_topview_square::Range::has(const Square& square) const
{
    return square.row >= top && square.row <= bottom && square.column >= left && square.column <= right;
}

Plugins__map_topview_square::Range Plugins__map_topview_square::held(int more) const
{
    return { last行 - 1, last列 - 1, last行 + numShow行 + more, last列 + numShow列 + more };
}

void Plugins__map_topview_square::rebuild()
{
    const auto release = [kept = held(1)](auto& tiles) {
        for (auto tile = tiles.begin(); tile != tiles.end();)
            if (kept.has(tile->first)) {
                ++tile;
            } else {
                tile->second->dispose();
                tile = tiles.erase(tile);
            }
    };
    release(m_grounds);
    release(m_items);
    const Range shown = held(0);
    for (int row = shown.top; row <= shown.bottom; ++row)
        for (int column = shown.left; column <= shown.right; ++column)
            if (const Square square{ row, column }; !m_grounds.contains(square)) {
                addGround(square);
                if (!m_items.contains(square))
                    addItem(square);
            }
    if (FunChanged)
        FunChanged();
}

void Plugins__map_topview_square::addGround(const Square& square)
{
    const Value info = MapData::resource(m_data, "地面", MapData::groundAt(m_data, square));
    if (info.isAbsent())
        return;
    const Ref<MAP_Ground> tile = make<MAP_Ground>(info);
    tile->row = square.row;
    tile->col = square.column;
    tile->x(square.column * m_width);
    tile->y(square.row * m_height);
    m_groundLayer->addChild(tile);
    m_grounds[square] = tile;
}

void Plugins__map_topview_square::addItem(const Square& square)
{
    const Value info = MapData::resource(m_data, "物品", MapData::thingAt(m_data, square));
    if (info.isAbsent())
        return;
    const Ref<MAP_Item> item = make<MAP_Item>(info);
    item->map = m_owner;
    item->renderIndex = info["底层"] == Value(false) ? 1000 : 900;
    item->row = square.row;
    item->col = square.column;
    item->x(square.column * m_width);
    item->y(square.row * m_height);
    m_upperLayer->addChild(item);
    m_items[square] = item;
    if (const Value component = MapData::componentAt(m_data, square); component.isObject()) {
        component.set("默认数据", m_data["组件属性"][component["Name"]]);
        item->addComponent(component);
    }
}

Value Plugins__map_topview_square::getGroundValueByRC(int row, int column) const
{
    return MapData::groundAt(m_data, { row, column });
}

Value Plugins__map_topview_square::getItemValueByRC(int row, int column) const
{
    return MapData::thingAt(m_data, { row, column });
}

template <class Tile>
static Ref<Tile> find(const std::map<Square, Ref<Tile>>& tiles, int row, int column)
{
    const auto found = tiles.find({ row, column });
    return found == tiles.end() ? nullptr : found->second;
}

Ref<MAP_Ground> Plugins__map_topview_square::getGroundObjectByRC(int row, int column) const
{
    return find(m_grounds, row, column);
}

Ref<MAP_Item> Plugins__map_topview_square::getItemObjectByRC(int row, int column) const
{
    return find(m_items, row, column);
}

void Plugins__map_topview_square::onChangeOneGround(int row, int column, const Value& id)
{
    const Square square{ row, column };
    auto* cells = m_data["地面"][row].as<List>();
    if (!held(1).has(square) || !cells || column < 0 || column >= cells->length())
        return;
    cells->put(column, id);
    if (const auto tile = m_grounds.find(square); tile != m_grounds.end()) {
        tile->second->dispose();
        m_grounds.erase(tile);
    }
    addGround(square);
}
