// Somebody who walks through the town: the player's own hero, or that of another player.

#pragma once

#include "display/container.h"

class MyMC;

class Town_City_Role final : public Sprite {
public:
    enum Moving { Stands, Walks, Arrived };

    void construct(int netID, const Value& info); // `info`: its "baseid" names the figure.
    void destroyF() { dispose(); }
    void dispose() override;

    void initF(int point, double x, double y); // He stands there from now on.
    void onStandF();
    void onGiveRoad(const Ref<List>& road); // Walks it: {"x", "y", "p"}, the number of the point, for each.
    void enterF(); // A frame of the game.

    int NetID = 0;
    int RoleID = 0;
    int isMoving = Stands;
    int countStand = 0; // The frames for which he still stands.
    int nowPoint = -1; // The point where he stands, or to which he walks.
    double spd = 1; // His speed in units a frame, on each axis.

private:
    void nextPoint();
    void show(const Text& label);

    Ref<Sprite> m_body = make<Sprite>(); // The body looks to where he walks.
    Ref<MyMC> m_clip;
    Text m_skeleton;
    Text m_stand;
    Text m_walk;
    Text m_label; // The label of the animation that shows.
    Ref<List> m_road; // What is left of it.
    Point m_target;
};

template <>
Class& classOf<Town_City_Role>();
