// A list: a window onto a layer that the player drags and flings, with the buttons on it.
//
//     list = make<MySlideMC>(layer, false, true, Rectangle{ 0, 0, 300, 500 }, "min");
//     list->setValue("按钮集", ::list({ rows, bind<&MailWindow::onRow>(this) }));

#pragma once

#include "display/touch_event.h"
#include "ui/MyView/BTNControllerGpu.h"
#include "ui/MyView/MyMouseEventGpu.h"
#include "ui/MyView/MyScoll.h"

class MySlideMC final : public Sprite {
public:
    // Takes the layer's place where it lies; a layer without a parent waits for addedToStageF(). `end` says how far the
    // content goes: until its end is in the "mid"dle, until 100 units are left ("max"), or just until its end shows.
    void construct(const Ref<Container>& layer, bool canX, bool canY, const Rectangle& viewport,
        const Text& end = "mid", bool canOut = true);
    void destroyF() { dispose(); }
    void dispose() override;
    void addedToStageF() { setValue("rec", m_viewport); }

    // What it shows: "rec" the viewport (the layer then starts where it is now); "x滑动", "y滑动" and "回弹" whether it
    //     moves across, down and beyond its ends; "改变x" and "改变y" scroll; "暂停" pauses.
    // Its parts: "滑动条" a MyScoll; "底层" what lies at the bottom; "透明图" an image there that takes the touches
    //     between the rows; "控制元件" something else that takes the touches.
    // Its buttons: "按钮集" [rows, callback]; "按钮集2" [rows, other buttons, callback, other callback, rows to list];
    //     callbacks get the index. "按钮集自动清理": they go with the list.
    // What it tells: "移动事件" after each move; "down事件"; "点击事件" a touch between the buttons, with its place on
    //     the layer. "停止冒泡" keeps its touches from all that lies behind.
    void setValue(const Text& key, const Value& value = nullptr);
    Value getValue(const Text& name) { return Value(this)[name]; }
    void setButtons(const Ref<List>& entries, const Value& callback, const Ref<List>& rows);

    void checkMINXY(); // Finds the ends anew after the content has changed its size.
    void rejuseSize();
    void onCheckVisible(); // Hides the rows out of sight.
    void onStopSlide(); // Ends the touch, as when one of the rows is pulled out.
    void onSlideToOne(int index); // Scrolls the row into the middle.
    // Closes the gap, too. `level`: what carries the row's place is the entry, its parent or its grandparent.
    void removeAt(int index, int level = 0);
    void toStart(); // Scrolls to the start without telling anybody.
    Rectangle getNowShowArea() const; // The part of the layer that shows.

    Ref<Container> Layer; // The content, whose place is how far the list has gone.
    bool canX = false;
    bool canY = false;
    int maxX = 0; // The layer's place at the start.
    int maxY = 0;
    int minX = 0; // The layer's place at the end.
    int minY = 0;
    int w0 = 0; // Rows that far beyond the start still show; 0: all do.
    int h0 = 0;
    Ref<BTNControllerGpu> BC2;
    bool autoClearLayer = true; // The layer goes with the list.
    Function FunBottom; // Told "中断" with each move, and asked "开始" beyond the start: true keeps the list there.
    Function FunTop; // The same for the end.
    Function FunStop; // Called when the list has come to rest.
    int nowFirstIndex = 0; // The first row's index, for the callbacks.

private:
    Ref<BTNControllerGpu> buttons(const Ref<List>& entries, const Function& click) const;
    void onSlide(const Value& report);
    void drag(double wayX, double wayY);
    void letGo(double speedX, double speedY);
    void stopFling();
    void onMoved();
    void onStopped();
    void showBar();
    void scrollTo(double x, double y);
    void onWheel(const Ref<MouseEvent>&);
    void onClick(int index);
    void onClick2(int index);
    void onClickBetween(const Point&);

    Rectangle m_viewport;
    Text m_end;
    bool m_canOut = true;
    bool m_isPaused = false;
    Ref<List> m_rows; // The owner's own list.
    Ref<DisplayObject> m_control;
    Ref<DisplayObject> m_touchImage;
    Ref<MyScoll> m_bar;
    Ref<MyMouseEventGpu> m_tracker;
    Ref<BTNControllerGpu> m_buttons;
    Value m_click, m_click2, m_clickBetween;
    Function m_moved;
};

template <>
Class& classOf<MySlideMC>();
