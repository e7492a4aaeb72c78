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

    void moveF();                    // One frame.
    void stopF(bool isAuto = false); // With `isAuto` the end function is not called.

    Ref<DisplayObject> target; // Null once it has stopped.
    Function FunOver;
    Value FunVal;
    Function FunRun;
    Value FunVal2;
    double spdXYMax = 30;
    double secondLimite = 0.5;
    double secondLimiteBack = 0.15;
    double FR = 1;
    bool canOut = true;
};
