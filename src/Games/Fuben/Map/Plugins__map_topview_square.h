// Keeps tiles and things for the part of a large map that the screen shows, and moves the map under the party.

#pragma once

#include "Games/Fuben/Map/MAP_Item.h"
#include "Games/Fuben/Map/Square.h"

#include <map>

class MAP_Role;

class Plugins__map_topview_square final : public Object {
public:
    Plugins__map_topview_square();
    ~Plugins__map_topview_square() override;
    void construct(const Ref<MAP_Square>& owner, const Ref<Container>& ground, const Ref<Container>& upper,
        const Rectangle& view, const Value& data, const Value& options = nullptr);
    void destroyF();

    void enterF(); // Once a frame.
    void on刷新F();

    Value getGroundValueByRC(int row, int column) const; // The ground's id on the map, or null.
    Value getItemValueByRC(int row, int column) const;
    Ref<MAP_Ground> getGroundObjectByRC(int row, int column) const; // The tile; null far from the screen.
    Ref<MAP_Item> getItemObjectByRC(int row, int column) const;
    void onChangeOneGround(int row, int column, const Value& id); // Changes nothing far from the screen.
    void onLimiteRole(const Ref<DisplayObject>& figure) const; // Keeps it on the map.

    int numShow行 = 0; // The rows and columns that fit on the screen, rounded up.
    int numShow列 = 0;
    int last行 = -9999; // The screen's first row and column; there is one more around it.
    int last列 = -99;
    Ref<MAP_Role> mainRole; // The figure that the view follows.
    Point cameraTar;
    double moveSpeed = 99999; // The view's speed in units a frame.
    Function FunChanged; // Called when other squares show.

private:
    struct Range {
        int top, left, bottom, right; // The range includes its ends.
        bool has(const Square& square) const;
    };
    Range held(int more) const; // The range with one column and row around the screen, at its end `more` further.

    Point cameraOnMap() const;
    void rebuild();
    void addGround(const Square&);
    void addItem(const Square&);

    Ref<MAP_Square> m_owner;
    Ref<Container> m_groundLayer;
    Ref<Container> m_upperLayer;
    Rectangle m_view;
    Value m_data;
    double m_width = 0; // The width of a square.
    double m_height = 0;
    Point m_end; // The end of the ground.
    std::map<Square, Ref<MAP_Ground>> m_grounds;
    std::map<Square, Ref<MAP_Item>> m_items;
};

template <>
Class& classOf<Plugins__map_topview_square>();
