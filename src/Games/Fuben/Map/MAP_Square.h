// The map of a dungeon as the screen shows it: ground, things, monsters and the party, each in its place.

#pragma once

#include "Games/Fuben/Map/Plugins__map_topview_square.h"

class MAP_Event;
class Plugins__sortController;

class MAP_Square final : public Sprite {
public:
    MAP_Square();
    ~MAP_Square() override;
    void construct(const Value& data, const Value& view = nullptr); // `view`: a rectangle; null for the whole screen.
    void destroyF() { dispose(); }
    void dispose() override;

    void enterF(); // Once a frame.
    void onWant刷新() const; // Sorts by depth in the next frame.

    double SquareSize() const { return data["w0"].number(); }
    int getRowByY(double y) const; // The row under a point of the map's parent; -1 beyond the last.
    int getColumnByX(double x) const;
    Ref<MAP_Item> getItemByRC(int row, int column) const { return plugins_main->getItemObjectByRC(row, column); }
    Ref<MAP_Ground> getGroundOneByRC(int row, int column) const
    {
        return plugins_main->getGroundObjectByRC(row, column);
    }
    Ref<MAP_Event> getEventByRC(int row, int column) const;
    void onChangeOne(int row, int column, const Value& id) const { plugins_main->onChangeOneGround(row, column, id); }
    void onLimiteRole(const Ref<DisplayObject>& figure) const { plugins_main->onLimiteRole(figure); }

    void addRoleF(const Ref<MAP_Role>& figure);
    void setMainRole(const Ref<MAP_Role>& figure); // The view follows it.
    void addMcToLayerUp(const Ref<DisplayObject>& object) const; // Adds it among all that is sorted by depth.
    void addMcToUp(const Ref<DisplayObject>& object) const { addMcToLayerUp(object); } // The other name in scripts.
    void addMcToTop(const Ref<DisplayObject>& object) const; // Adds it above everything.
    void addMcToGroundUp(const Ref<DisplayObject>& object) const; // Adds it on the ground, below everything.

    Value data; // The run's record, shared with everybody.
    Ref<Plugins__map_topview_square> plugins_main;
    Ref<MAP_Role> mainRole;
    Ref<Sprite> LayerG = make<Sprite>(); // The layer's place is how far the map is scrolled.
    std::map<Square, Ref<MAP_Event>> Dic_Event;

private:
    void addEvents();
    void showEvents();
    void onMoved() const; // Called when other squares are on the screen, and so explored.

    Ref<Sprite> m_groundUp = make<Sprite>();
    Ref<Sprite> m_upper = make<Sprite>();
    Ref<Sprite> m_top = make<Sprite>();
    Ref<Plugins__sortController> m_order;
    bool m_hasEvents = false;
};

template <>
Class& classOf<MAP_Square>();
