// The part of a world that decides what is seen of it: the camera looks at places and at sprites, zooms, and keeps to
// the rectangles that the scene has for it.
//
// Points are in the world's units. An ease is the share of the way left that the camera makes in each frame; with a
// time in milliseconds it goes evenly instead. What is not given is not a number, and stays as it was.

#pragma once

#include "engine/world/CameraLogic.h"
#include "engine/world/CameraPlaces.h"

class GotoCameraLogic;
class MutilePersonCamera;
class QWorld;
class QWorldContent;
class WorldSprite;

class WorldCamera {
public:
    static constexpr const char* EVENT_CAMERA_MOVE = "cameraMove"; // At the end of a frame in which it moved.
    static constexpr const char* EVENT_CAMERA_SCALE = "EVENT_CAMERA_SCALE"; // In each frame in which the zoom changed.
    static constexpr double none = CameraLogic::none;

    Ref<CameraLogic> cl; // Null until the world knows its size.
    Ref<QWorldContent> zwc; // What it moves and zooms.

    void moveTo(double x, double y = none, double moveEase = 0.2, double moveTime = none);
    void cameraMoveTo(const Ref<DisplayObject>& display, double = 0.2) { moveTo(display->x(), display->y()); }
    void cameraMoveToP(double x, double y = none, double zoom = none, double speed = 1, double moveTime = none);
    void cameraDeviation(double x = none, double y = none); // It looks beside its aim from now on.
    bool isCameraIn(const Ref<DisplayObject>&) const; // Whether that is between the view's left and right edge.

    // A zoom shows no more than the stage's height and what lies between the borders.
    void cameraScale(double zoom, double x = none, double y = none, double zoomEase = 0.05, double moveEase = 0.2,
        double moveTime = none);
    void cameraScale2(double zoom, double zoomEase = 0.05, double moveEase = 0.2); // Around whom it follows.
    void cameraScaleFromHeight(double height, double x, double y, double zoomEase = 0.05, double moveEase = 0.2);
    void cameraScaleLock(bool isLocked); // Every later zoom is the present one.
    double checkScale(double zoom) const;
    double getCameraScale() const { return cl ? cl->cameraScaleNum : 1; }
    // The zoom to which others return.
    double getSrcCamerScale() const { return m_sourceZoom; }
    void setSrcCamerScale(double zoom, bool isForFollowed = true);
    void setMinCamerHeight(double height, double zoomEase = 0.05, double moveEase = 0.2); // Shows at least so much.
    void backCamerScale(double time = 0.01, double x = none, double y = none, double delay = 0);
    double delayBackCamera = none; // The number of a return that is to come after its delay.

    // Whom it follows.
    void addFollowCameraDisplay(const Ref<DisplayObject>&, double speed = 0.2);
    void removeFollowCameraDisplay(const Ref<DisplayObject>&);
    void removeAllFollowCameraDisplay();
    bool getIsMainFollow(const Ref<DisplayObject>&) const;
    void flushCamera();
    Ref<MutilePersonCamera> followDisplay; // Null while it follows nobody.
    // Who jumps high: the camera zooms out until he is in view.
    void addCheckCamera(const Ref<WorldSprite>&);
    void removeCheckCamera(const Ref<WorldSprite>&);
    void checkCameraScale();

    // The scene's rectangles, by their labels. `done` gets `value` when the camera is there.
    Value getCameraObj(const Text& label) const;
    void gotoCamera(const Text& label, const Function& done = nullptr, const Value& value = nullptr, double time = 1,
        bool isLocked = true, double = none, double = none); // Null: back to the whole scene.
    void gotoCameraObj(const Value& rectangle, const Function& done = nullptr, const Value& value = nullptr,
        double time = 1, bool isLocked = true, double = none, double = none);
    void cameraBack(const Function& done = nullptr, const Value& value = nullptr, double time = 1, bool isLocked = true,
        double = none, double = none);
    void cameraUnlock(const Function& done = nullptr, const Value& value = nullptr, double time = 1,
        bool isLocked = true, double = none, double = none)
    {
        cameraBack(done, value, time, isLocked);
    }
    void isLockCurrCamera(bool isLocked);
    void gotoCameraBorder(const Text& label); // Holds the sprites in a rectangle, but not the camera.
    void gotoBorderObj(const Value& rectangle);
    // Zones that zoom in while the followed one is in them, and places that tell when the camera comes there.
    void addAutoCameraScale(const Text& label) { m_places.addZone(label); }
    void removeAutoCameraScale(const Text& label) { m_places.removeZone(label); }
    void addAllAutoCameraScale();
    void removeAllAutoCameraScale();
    void addAutoCameraListener(const Text& label, const Function& listener, const Value& value = nullptr)
    {
        m_places.addListener(label, listener, value);
    }
    void removeAutoCameraListener(const Text& label, const Function& listener = nullptr)
    {
        m_places.removeListener(label, listener);
    }

protected:
    explicit WorldCamera(QWorld&);
    ~WorldCamera();

    void forgetScene();
    void beginScene(); // Looks at its screen.
    void fitCamera(double stageWidth, double stageUp); // The world has a new size or scene.
    bool tellMoves(); // Once a frame. Gives whether it has moved.
    void disposeCamera();

private:
    void onZoom();
    void goTo(double left, double right, double zoom, const Function& done, const Value&, double time, bool isLocked);

    QWorld& m_world;
    CameraPlaces m_places;
    Point m_focus; // What it was last sent to.
    double m_minZoom = 1;
    double m_sourceZoom = 1;
    double m_lockedZoom = none;
    bool m_hasMoved = false;
    Text m_label; // The rectangle where it is.
    Ref<GotoCameraLogic> m_drive;
    std::vector<Ref<WorldSprite>> m_jumpers;
};
