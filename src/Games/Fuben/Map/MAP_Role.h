// A figure on the map: the party, which walks by keys or along a tapped way, or the leader of a band of monsters, who
// only stands there.

#pragma once

#include "Games/Fuben/Map/MAP_Square.h"

class MAP_Event;
class MyKeyboardManager;
class MyMC;
class MySoundManagerOne;

class MAP_Role final : public Sprite {
public:
    MAP_Role();
    ~MAP_Role() override;
    void construct(int id); // The row of SData_Faces.
    void destroyF() { dispose(); }
    void dispose() override;

    void initF(const Ref<MAP_Square>& where = nullptr); // Puts it on its square of `where`, or of its present map.
    void onVisibleF(bool isVisible);
    void enterF(); // Once a frame.
    void onMoveTo(const Text& direction); // "上", "下", "左" or "右"
    void onStandF(); // Stops, and forgets its way.
    bool walksOn() const { return Arr_automove || heldDirection(); } // It has not come to where the player wants it.
    void askHere(); // Lets what it stands on answer as if it had just come.
    void onRefreshControllItems(); // Finds what it can do from here, and marks it.
    bool avoids(const Square&) const; // True: what the player sees there happens to whoever comes by.
    void clearMcCanUnlock();
    void clearMcCanControll();

    int RoleID = 0;
    int row = 0; // The row where it stands, or steps to.
    int col = 0;
    int lastRow = 0; // The row that it came from.
    int lastColum = 0;
    int renderIndex = 1005;
    double sizeMap = 80;
    Text nowDirect = "下";
    enum Moving { Stands, Steps, Arrives };
    int isMoving = Stands;
    Ref<List> Arr_automove; // The squares of its way that are left; null for none.
    Ref<MyKeyboardManager> mkm;
    bool canActComp = false; // True: the figure is the party.
    double speed = 0;
    Ref<List> Arr_canControllItem; // The things and events that a tap can reach.
    Ref<List> Arr_canUnlockItem; // Hidden things beside it that were not searched for yet.
    Ref<MyMC> roleMC;
    Ref<DisplayObject> mcDown; // The figure's shadow.
    bool isVisible = false;

private:
    struct Direction;
    static const Direction directions[4];
    static const Direction& direction(const Text& name);

    Square square() const { return { row, col }; }
    Square former() const { return { lastRow, lastColum }; }
    Point feet() const;
    void moveShadow() const;

    // Walking
    const Direction* heldDirection() const;
    void walk();
    void followWay();
    void step();
    void arrive();
    bool meetsEvent();
    bool meetsThing() const;
    bool canStandOn(const Square&, bool isTarget);
    const Direction* aroundCorner(const Direction&);

    // The things nearby
    void findThings();
    void findEvents();
    void findHidden();
    void showDanger();

    // Looks
    void showLabel(const Text& label);
    void applyLabel();
    void rest(); // Looks as if it stood.
    void playStep();
    void onStepSounded();
    void stopSteps();

    Value m_face;
    Ref<MAP_Square> m_map;
    Text m_label;
    Text m_shown; // The label that shows, with the side that the figure turns.
    bool m_hasStepped = false; // True: it has stepped since the last arrival.
    std::vector<Ref<DisplayObject>> m_marks;
    std::map<Square, Ref<MAP_Item>> m_dangers;
    Ref<DisplayObject> m_exclamation;
    Ref<MySoundManagerOne> m_sounds;
    int m_foot = 0; // The foot whose step sounds next.
    int m_soundTime = 0; // The frame in which the last step's sound began.
};

template <>
Class& classOf<MAP_Role>();
