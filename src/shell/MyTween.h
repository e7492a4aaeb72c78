// Moves one display object in steps of frames: a fling that slows down and springs back, or steady changes.

#pragma once

#include "display/display_object.h"

class MyTween final : public Object {
public:
    // Nothing moves before one of the three init methods.
    void construct(const Ref<DisplayObject>& target, const Function& onEnd = nullptr, const Value& endValue = {},
        const Function& onStep = nullptr, const Value& stepValue = {});

    // A fling with a start speed in units per frame. With `canOut` it may pass a bound and springs back.
    void initXYLine(double speedX, double speedY, double lowX, double highX, double lowY, double highY, bool canX,
        bool canY, bool canOut = true);
    // Steps for a frame and ends; a step of 0 leaves the property alone. Rotation in whole degrees.
    void initMCChange(double stepX, double endX, double stepY, double endY, double stepAlpha, double endAlpha,
        double stepScale, double endScale, double stepRotation = 0, double endRotation = 0);
    void init指定参数Change(
        const Ref<List>& names, const Ref<List>& ends, const Ref<List>& steps); // Empties the lists.

    void moveF(); // Moves the target by one frame.
    void stopF(bool isAuto = false); // `isAuto`: the end function is not called.

    Ref<DisplayObject> target; // Null once it has stopped.
    Function FunOver;
    Value FunVal;
    Function FunRun;
    Value FunVal2;
    double spdXYMax = 30;
    double secondLimite = 0.5;
    double secondLimiteBack = 0.15;
    double FR = 1; // What the speed of a fling loses in a frame.
    bool canOut = true;

private:
    struct Fling { // The fling along one axis.
        bool isRunning = false;
        int direction = 0; // The direction at the start.
        double speed = 0;
        double low = 0;
        double high = 0;
        double more = 0; // How far it is beyond a bound while it springs back.
    };
    struct Change {
        double step = 0;
        double end = 0;
    };

    bool springBack(Fling&, double position) const; // False when it would be less than a unit.
    double moved(Fling&, double position) const;
    void moveFling();
    void moveChanges();
    void moveProperties();
    void runStepFunction() const;

    void (MyTween::*m_move)() = nullptr;
    Fling m_flingX, m_flingY;
    Change m_x, m_y, m_alpha, m_scale, m_rotation;
    double m_degrees = 0; // How far the target has turned.
    Ref<List> m_names, m_ends, m_steps;
};

template <>
Class& classOf<MyTween>();
