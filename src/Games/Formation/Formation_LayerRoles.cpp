/*
 * Shows the player's formation on up to nine seats and lets him select, swap and remove heroes.
 * Refreshing reads the formation from PlayerMain and fills the seats; a missing figure halts it
 * until the load calls back and the pass starts again. Selections and drops are only reported
 * through Fun: a drag moves nobody in the formation here, so the seats change with the next
 * refresh.
 */
#include "Games/Formation/Formation_LayerRoles.h"

#include "Games/Formation/Formation_RoleOne.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/figure_library.h"
#include "assets/MySourceManagerOne.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Formation_LayerRoles, GamePanel, on刷新F, checkBtnIn, seatAt, onClickSeatF, onSelectSeatF, getSeatByNetID,
    nowSelect, nowID);

static constexpr int seats = 9;
static constexpr double reachX = 75, reachY = 50; // A seat's reach
static constexpr double farAway = 50;

Formation_LayerRoles::Formation_LayerRoles() = default;
Formation_LayerRoles::~Formation_LayerRoles() = default;

void Formation_LayerRoles::construct(const Ref<SwfSprite>& layer, const Function& fun)
{
    Fun = fun;
    if (!takePlace(layer))
        return;
    m_mark = MySourceManager::getInstance()->getObjFromSwf("SWF_Formation", "spr_选中位置");
    m_figures = own(make<MySourceManagerOne>());
    // A seat whose sprite is missing from the layout gets no entry, so later code goes through
    // m_seats rather than counting to nine.
    for (int seat = 1; seat <= seats; ++seat)
        if (const Ref<SwfSprite> sprite = view->getSprite("role" + Value(seat).toText()))
            m_seats[seat] = own(make<Formation_RoleOne>(sprite, bind<&Formation_LayerRoles::onDrag>(this)));
    refresh();
}

void Formation_LayerRoles::dispose()
{
    // Holds a reference to the panel, so that it outlives its own clearing up even if the last
    // outside reference goes meanwhile.
    const Ref<Formation_LayerRoles> kept = this;
    destroy(m_mark, m_loading);
    m_seats.clear();
    GamePanel::dispose();
}

// Who stands where

void Formation_LayerRoles::on刷新F()
{
    // A refresh during a load can be dropped, because the load's callback refreshes anyway and
    // reads the formation as it is by then.
    if (!m_loading)
        refresh();
}

void Formation_LayerRoles::refresh()
{
    destroy(m_loading);
    const Ref<PlayerMain> player = PlayerMain::getInstance();
    if (player->Dic_Formation.isAbsent())
        player->Dic_Formation = dictionary();
    if (player->Dic_Formation[1].isAbsent())
        player->Dic_Formation.set(1, dictionary());
    for (const auto& [seat, shown] : m_seats) {
        const Value id = player->Dic_Formation[1][seat]["佣兵"];
        // Stops at the first hero whose figure must load, so figures arrive one at a time. The
        // remaining seats and the selection wait for the next pass.
        if (!id.isAbsent() && !showHero(seat, player->getRoleModelByNetID(id.integer())))
            return;
    }
    // The selected seat may hold another hero now; selecting it again renews nowID and tells Fun.
    if (nowSelect >= 0)
        onSelectSeatF(nowSelect);
}

// False while the hero's figure is on its way: then all begins anew.
bool Formation_LayerRoles::showHero(int seat, const Ref<RoleModel>& hero)
{
    const Ref<Formation_RoleOne> shown = m_seats[seat];
    if (shown->role == hero)
        return true;
    // The insertion succeeds only the first time, so a figure is requested at most once per panel.
    // When the callback starts the second pass, the hero is set even if his figure is still not
    // loaded; otherwise a failed load would be requested without end.
    if (!hero || !m_asked.insert(hero->baseID).second
        || MySourceManager::getInstance()->isLoaded(figureLibrary(hero->baseID))) {
        shown->setRole(hero);
        return true;
    }
    m_loading = MySourceManager::getInstance()->getMcFromSwf("SWF_Formation", "mc_加载中");
    // An empty sprite stands in when the sign is missing, since m_loading is also the flag that
    // holds back refreshes and drops.
    if (!m_loading)
        m_loading = make<Sprite>();
    shown->addChild(m_loading);
    // The first of these keeps the figure for the dungeon. It may not call back, and so the second one does.
    PlayerMain::addFightRoleSource(hero->baseID, nullptr);
    m_figures->addSource(list({ figureSource(hero->baseID) }), whileAlive(this, [this] { refresh(); }));
    return false;
}

// Searches the heroes on show, not the player's data; -1 means that he is on no seat.
int Formation_LayerRoles::getSeatByNetID(int id) const
{
    for (const auto& [seat, shown] : m_seats)
        if (shown->role && shown->role->NetID == id)
            return seat;
    return -1;
}

// Selection

Text Formation_LayerRoles::checkBtnIn(double x, double y) const
{
    return controls && controls->MBC ? controls->MBC->checkInBtn(x, y) : Text();
}

Text Formation_LayerRoles::seatAt(const Point& place) const
{
    const Point there = view ? view->globalToLocal(place) : Point(); // The layout is fitted to the screen.
    return checkBtnIn(there.x, there.y);
}

// Cuts the first four characters, so "role7" selects seat 7.
void Formation_LayerRoles::onClickSeatF(const Text& button) { onSelectSeatF(Value(button.substring(4)).integer()); }

void Formation_LayerRoles::onSelectSeatF(int seat)
{
    const auto selected = m_seats.find(seat);
    if (selected == m_seats.end())
        return;
    // Both fields are set before Fun runs, so that a listener can already read the new selection.
    // An empty seat can be selected too and gives the ID -1.
    nowSelect = seat;
    nowID = selected->second->role ? selected->second->role->NetID : -1;
    if (m_mark)
        selected->second->addChildAt(m_mark, 0);
    Fun(nullptr);
}

// Dragging

void Formation_LayerRoles::onDrag(const Ref<Formation_RoleOne>& dragged, const Value& place)
{
    if (place.isAbsent()) { // The hero moves; there is one finger at a time.
        for (const auto& [seat, other] : m_seats)
            if (other != dragged)
                other->stopDrag();
        return;
    }
    if (m_loading || busy() || !dragged->role)
        return;
    const Point there = Point::fromValue(place);
    // Swapping is tried before removal, so a drop on another seat never removes the hero. A drop
    // 70 across and 40 down from a seat's position counts as on it, 75 across does not. An empty
    // seat is a valid goal and is reported with -1.
    for (const auto& [seat, other] : m_seats)
        if (other != dragged && std::abs(there.x - other->x()) < reachX && std::abs(there.y - other->y()) < reachY)
            return void(Fun(record({ { "操作", "交换" }, { "tar", dragged->role->NetID }, { "po2", seat },
                { "tar2", other->role ? other->role->NetID : -1 } })));
    const Point way = there - Point{ dragged->x(), dragged->y() };
    // The two distances are added: 30 across and 30 down make 60 and remove the hero, while 30 and
    // 20 make just 50, and nothing is reported.
    if (std::abs(way.x) + std::abs(way.y) > farAway)
        Fun(record(
            { { "操作", "移除" }, { "tar", dragged->role->NetID }, { "seat", getSeatByNetID(dragged->role->NetID) } }));
}
