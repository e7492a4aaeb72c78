#include "Games/Fuben/Windows/Fuben_SmallMap.h"

#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/Map/map_data.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "display/quad.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/MySlideMC.h"
#include "ui/Tools/Tool_Filters.h"

REFLECT(Fuben_SmallMap, Object, visible, enterF, canShow);

Fuben_SmallMap::Fuben_SmallMap() = default;
Fuben_SmallMap::~Fuben_SmallMap() = default;

static constexpr const char* mapLibrary = "SWF_Fuben";

bool Fuben_SmallMap::canShow(const Value& map, const Square& square)
{
    if (!MapData::isGroundOpen(map, square))
        return false;
    const Value thing = MapData::componentAt(map, square);
    if (thing.isAbsent())
        return !MapData::isBlocked(map, square);
    const Value known = thing["默认数据"]["Name"];
    return SData_SmallMap::getInstance()->Dic["可显示组件"][known.isAbsent() ? thing["Name"] : known] == Value(true);
}

void Fuben_SmallMap::construct(const Ref<SwfSprite>& holder, const Ref<MAP_Square>& map)
{
    m_holder = holder;
    m_map = map;
    m_size = { holder->width(), holder->height() };
    holder->DisplayObject::mask(make<Quad>(m_size.x, m_size.y));
    m_layer = make<Sprite>();
    holder->addChild(m_layer);
    const auto* rows = map->data["地面"].as<List>();
    for (int row = 0; row < rows->length(); ++row)
        for (int column = 0; column < rows->at(0).as<List>()->length(); ++column) {
            const Square square{ row, column };
            const Ref<SwfImage> picture = canShow(map->data, square)
                ? MySourceManager::getInstance()->getImgFromSwf(mapLibrary, "img_Smap_G")
                : nullptr;
            if (!picture)
                continue;
            picture->x(wone * column);
            picture->y(wone * row);
            picture->textureSmoothing("none");
            picture->visible(false);
            m_layer->addChild(picture);
            m_hidden[square] = picture;
        }
    m_party = MySourceManager::getInstance()->getSprFromSwf(mapLibrary, "spr_Smap_Player");
    if (m_party)
        m_layer->addChild(m_party);
    m_touch = make<MyMouseEventGpu>(holder);
    m_touch->setValue("停止冒泡");
    m_touch->setValue("点击", bind<&Fuben_SmallMap::onTap>(this));
}

void Fuben_SmallMap::destroyF()
{
    m_map = nullptr;
    m_hidden.clear();
    destroy(m_touch, m_largeTouch, m_slide, m_large, m_layer, m_party, m_holder);
    retire();
}

void Fuben_SmallMap::visible(bool isVisible) { m_holder->visible(isVisible); }

void Fuben_SmallMap::enterF()
{
    if (m_large || !m_holder->visible())
        return;
    showSeen();
    showParty();
}

void Fuben_SmallMap::showSeen()
{
    const Value& seen = ViewClass_Fuben::DicGround;
    std::erase_if(m_hidden, [&](const auto& place) {
        const bool isSeen = static_cast<bool>(seen[place.first.row][place.first.column]);
        if (isSeen)
            place.second->visible(true);
        return isSeen;
    });
}

Point Fuben_SmallMap::centred() const
{
    return m_party ? Point{ m_size.x / 2 - m_party->x(), m_size.y / 2 - m_party->y() } : Point();
}

void Fuben_SmallMap::showParty()
{
    const Ref<MAP_Role> party = m_map->mainRole;
    if (!party || !m_party)
        return;
    m_party->x(party->x() * wone / m_map->SquareSize());
    m_party->y(party->y() * wone / m_map->SquareSize());
    const Point place = centred();
    m_layer->x(place.x);
    m_layer->y(place.y);
    if (party->nowDirect == m_direction)
        return;
    m_direction = party->nowDirect;
    const double angle = m_direction == "上" ? -90 : m_direction == "右" ? 0 : m_direction == "下" ? 90 : 180;
    Tool_Function::onRotationF(m_party, angle);
}

// The large one

void Fuben_SmallMap::onTap() { m_large ? close() : open(); }

void Fuben_SmallMap::open()
{
    m_large = MySourceManager::getInstance()->getSprFromSwf(mapLibrary, "spr_Bmap_V");
    const Ref<DisplayObject> window = m_large ? m_large->getChildByName("_layer") : nullptr;
    if (!window)
        return destroy(m_large);
    LayerGpuManager::instance->LayerView->addChild(m_large);
    Tool_Function::onWindowFitScreen(m_large, 4);
    const Rectangle area{ 0, 0, window->width(), window->height() };
    const Ref<Sprite> place = make<Sprite>();
    place->x(window->x());
    place->y(window->y());
    m_large->addChild(place);
    place->addChild(m_layer);
    m_layer->x(0);
    m_layer->y(0);
    Tool_Filters::addGlowFilter(m_layer, 0x000000, 3, 1.5, 1, true);
    m_slide = make<MySlideMC>(m_layer, true, true, area, "min", false);
    m_slide->autoClearLayer = false;
    m_slide->setValue("透明图", MySourceManager::getInstance()->getImgFromSwf("SWF_Default", "img_透明"));
    if (m_party) {
        m_slide->setValue("改变x", area.width / 2 - m_party->x());
        m_slide->setValue("改变y", area.height / 2 - m_party->y());
    }
    m_largeTouch = make<MyMouseEventGpu>(m_large);
    m_largeTouch->setValue("停止冒泡");
    m_largeTouch->setValue("点击", bind<&Fuben_SmallMap::onTap>(this));
}

void Fuben_SmallMap::close()
{
    m_holder->addChild(m_layer);
    m_layer->mask(nullptr);
    Tool_Filters::onClearFilters(m_layer);
    m_layer->scale(1);
    const Point place = centred();
    m_layer->x(place.x);
    m_layer->y(place.y);
    destroy(m_largeTouch, m_slide, m_large);
}
