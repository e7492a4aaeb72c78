#include "Games/Fuben/Map/MAP_Square.h"

#include "Games/Fuben/Map/MAP_Event.h"
#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/Map/Plugins__sortController.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/records.h"
#include "shell/Config.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MAP_Square, Sprite, enterF, onWant刷新, readonly(SquareSize), getRowByY, getColumnByX, getItemByRC,
    getGroundOneByRC, getEventByRC, onChangeOne, onLimiteRole, addRoleF, setMainRole, addMcToLayerUp, addMcToUp,
    addMcToTop, addMcToGroundUp, data, plugins_main, mainRole, LayerG);

MAP_Square::MAP_Square() = default;
MAP_Square::~MAP_Square() = default;

static Rectangle screen()
{
    const Value& shown = Config::stageScaleInfo;
    if (Config::TypeFit == Config::Cover && shown.isObject())
        return { 0, 0, shown["屏幕w"].number(), shown["屏幕h"].number() };
    return { 0, 0, double(Config::stageW), double(Config::stageH) };
}

void MAP_Square::construct(const Value& map, const Value& view)
{
    data = map;
    for (const Ref<Sprite>& layer : { LayerG, m_groundUp, m_upper, m_top }) {
        layer->touchable(false); // Taps are for the whole screen.
        addChild(layer);
    }
    plugins_main = make<Plugins__map_topview_square>(this, LayerG, m_upper,
        view.isAbsent() ? screen() : view.to<Rectangle>(), map, record({ { "边缘限制", false } }));
    plugins_main->FunChanged = bind<&MAP_Square::onMoved>(this);
    m_order = make<Plugins__sortController>(m_upper, "row");
    m_order->arrSortKeys = list({ "renderIndex", "col" });
}

void MAP_Square::dispose()
{
    const Ref<MAP_Square> kept = this;
    for (const auto& [square, event] : std::exchange(Dic_Event, {}))
        event->destroyF();
    destroy(mainRole, plugins_main, m_order);
    Sprite::dispose();
    retire();
}

void MAP_Square::enterF()
{
    plugins_main->enterF();
    for (const Ref<Sprite>& layer : { m_top, m_groundUp }) {
        layer->x(m_upper->x());
        layer->y(m_upper->y());
    }
    m_order->enterF();
    if (!std::exchange(m_hasEvents, true))
        addEvents();
    showEvents();
}

void MAP_Square::onWant刷新() const { m_order->on刷新冷却F(); }

// Squares

static int indexAt(double place, double size, int count)
{
    const int index = static_cast<int>(place / size);
    return index < count ? index : -1;
}

int MAP_Square::getRowByY(double place) const
{
    return indexAt(place - y() - LayerG->y(), data["h0"].number(), data["地面"].as<List>()->length());
}

int MAP_Square::getColumnByX(double place) const
{
    const auto* row = data["地面"][0].as<List>();
    return indexAt(place - x() - LayerG->x(), SquareSize(), row ? row->length() : 0);
}

void MAP_Square::onMoved() const
{
    onWant刷新(); // What has come into view lies above everything yet.
    auto* seen = ViewClass_Fuben::DicGround.as<Map>();
    if (!seen)
        return;
    const Plugins__map_topview_square& view = *plugins_main;
    for (int row = view.last行 - 1; row <= view.last行 + view.numShow行; ++row) {
        if (!seen->has(row))
            seen->set(row, dictionary());
        auto* columns = seen->get(row).as<Map>();
        for (int column = view.last列 - 1; column <= view.last列 + view.numShow列; ++column)
            columns->set(column, true);
    }
}

// Figures and what else is on the map

void MAP_Square::addRoleF(const Ref<MAP_Role>& figure)
{
    addMcToLayerUp(figure);
    figure->sizeMap = SquareSize();
    figure->initF(this);
}

void MAP_Square::setMainRole(const Ref<MAP_Role>& figure)
{
    mainRole = figure;
    plugins_main->mainRole = figure;
    enterF();
}

void MAP_Square::addMcToLayerUp(const Ref<DisplayObject>& object) const
{
    m_upper->addChild(object);
    onWant刷新();
}

void MAP_Square::addMcToTop(const Ref<DisplayObject>& object) const { m_top->addChild(object); }

void MAP_Square::addMcToGroundUp(const Ref<DisplayObject>& object) const { m_groundUp->addChild(object); }

Ref<MAP_Event> MAP_Square::getEventByRC(int row, int column) const
{
    const auto found = Dic_Event.find({ row, column });
    return found == Dic_Event.end() ? nullptr : found->second;
}

void MAP_Square::addEvents()
{
    for (const auto& [key, info] : entriesOf(data["事件"])) {
        const std::optional<Square> square = Square::parse(key.text());
        if (!square || Dic_Event.contains(*square))
            continue;
        const Ref<MAP_Event> event = MAP_Event::getOneByInfo(info, square->row, square->column);
        event->x(SquareSize() * square->column);
        event->y(SquareSize() * square->row);
        event->map = this;
        addMcToLayerUp(event);
        Dic_Event[*square] = event;
    }
}

void MAP_Square::showEvents()
{
    const Plugins__map_topview_square& view = *plugins_main;
    for (auto place = Dic_Event.begin(); place != Dic_Event.end();) {
        const auto [square, event] = *place;
        if (!event->map) { // The event has ended itself.
            place = Dic_Event.erase(place);
            continue;
        }
        event->onVisible(square.row >= view.last行 && square.row <= view.last行 + view.numShow行
            && square.column >= view.last列 && square.column <= view.last列 + view.numShow列);
        ++place;
    }
}
