// The town, where the player is between two dungeons. It opens what waits behind its buildings, and leads into the
// dungeons.

#pragma once

#include "ui/GamePanel.h"

class MainManagerOne;
class MyEventManagerOne;
class MySoundManagerOne;
class Town_CityView;
class Town_UI;

class ViewClass_Town final : public GamePanel {
public:
    void construct();
    void dispose() override;

    // What the town's picture and its bars call:
    void playBackMic();
    void setBusy(bool real);
    void onHideF(bool real); // The picture goes behind a window, and the music down.
    void onStopF(bool real); // The people stand still.
    void onClickUIF(const Text& btn);
    void onWantFuben();
    static bool isLocked(const Text& feature); // True: the player has been told what he lacks.

    // What concerns a dungeon that the player has not finished:
    void checkLastTimeFuben();
    void onReturnToFuben(bool real); // True: he goes back into it; false: he gives it up.

    // What the tutorial calls:
    void onCheckGuide(); // Begins the tutorial that is due.
    Value getBtnPosition(const Text& btn) const; // The middle of a button on the stage, or null.
    void onGuideBack(const Value& value);

    Ref<Town_UI> UI;
    Ref<Town_CityView> city;
    Ref<MySoundManagerOne> smo;

private:
    void initF();
    void openSecond(const char* name, Arguments given);
    void hideBehindWindow();
    void onBackF();
    void onBackToLogin();

    void checkTavernGet();
    void checkMailMention();
    bool showBubble(Ref<SwfSprite>& bubble, const char* clip, const char* btn); // Whether the bubble is a new one.

    void onSelectFubenEnd(int fid);
    void onLoadFubenData();
    void onStartFuben();

    Ref<Object> vSecond; // What is open over the town.
    Ref<MainManagerOne> m_hiding; // Until the picture is hidden.
    int fubenID = 0;
    bool haveCheckedLastFuben = false;
    bool isLeaving = false;
    Ref<SwfSprite> mcTavernGet;
    Ref<SwfSprite> mcNewMail;
    Ref<MyViewNumsController> m_mailCount; // The number in mcNewMail.
};

template <>
Class& classOf<ViewClass_Town>();
