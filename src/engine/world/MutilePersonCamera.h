// Decides where a world's camera looks while it follows one or several: at the first one, or so that all are in view.
// Its place is what it looks at. Nobody sees the red box that it is.

#pragma once

#include "display/quad.h"

class QWorld;

class MutilePersonCamera final : public Quad {
public:
    static constexpr const char* EVENT_MOVE = "qmove_camera";

    void construct(const Ref<QWorld>& world);
    void dispose() override;

    void addDisplayObject(const Ref<DisplayObject>&, double speed = 0.2, bool isMain = false);
    void removeDisplayObjec(const Ref<DisplayObject>&); // The last one of all stays in view until it goes again.
    void removeAllFollowCameraDisplay();
    void flushCamera(); // Looks where they are now.
    bool getIsMainFollow(const Ref<DisplayObject>& display) const { return display && display == followDisplay; }
    // What the main one says of himself.
    bool isCameraModify() const;
    bool isFollowCamera() const;

    Ref<DisplayObject> followDisplay; // The main one.
    double srcScale = 1; // The greatest zoom at which it shows a group.
    bool stopCameraScale = false; // The world zooms by itself: it only moves.

private:
    void lookAtGroup(double y);
    void setMain(const Ref<DisplayObject>&);

    Ref<QWorld> m_world;
    std::vector<Ref<DisplayObject>> m_followed;
    double m_speed = 0.2;
    double m_halfWidth = 0; // The main one's
};

template <>
Class& classOf<MutilePersonCamera>();
