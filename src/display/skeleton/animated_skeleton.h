// A figure with joints, which plays one motion at a time. It moves on the animation clock, or is put into any pose.
//
//     figure = make<AnimatedSkeleton>(data);
//     figure->setAnimation("paobu", true);
//     Config::NowGpu->clock->add(figure);

#pragma once

#include "display/animation_clock.h"
#include "display/display_object.h"
#include "display/painter.h"
#include "display/skeleton/skeleton_data.h"

class AnimatedSkeleton : public DisplayObject, public Animated {
public:
    void construct(const Ref<SkeletonData>&);
    void dispose() override;

    void setAnimation(const Text& name, bool loops); // Begins at its start. Throws an Error for an unknown name.
    bool hasAnimation() const { return m_animation; }
    void advanceTime(double seconds) override;
    // The pose at that time of the motion. What it tells on the way from `since` is told.
    void show(double seconds, double since);
    double animationTime() const { return m_time; }
    virtual double timeScale() const { return m_timeScale; }
    virtual void timeScale(double scale) { m_timeScale = scale; }

    // Called with 0 and a record, whose `data` have `name`, `intValue`, `floatValue` and `stringValue`.
    void addSkelEventListener(const Function& listener);

    Ref<SkeletonData> skeleton() const { return m_data; }
    unsigned color() const override { return m_color; }
    void color(unsigned) override;
    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override; // The bounds of all that it shows now.

protected:
    virtual void onAnimationComplete() { } // After each pass, and at most once an advance.

private:
    struct Bone {
        Point place;
        Point scale;
        Point shear;
        double turn;
    };
    struct Slot {
        std::array<double, 4> color; // Red, green and blue up to 255; alpha up to 1.
        const SkeletonData::Attachment* attachment;
    };

    void move(double time);
    void tell(double since, double until);
    void pose() const; // Computes the pose, only when somebody asks.
    void apply(const SkeletonData::Timeline&) const;
    template <class Action>
    void forCorners(const SkeletonData::Slot&, const SkeletonData::Attachment&, const Action&) const;

    Ref<SkeletonData> m_data;
    const SkeletonData::Animation* m_animation = nullptr;
    bool m_loops = false;
    double m_time = 0;
    double m_told = -1; // The time until which events were told.
    double m_timeScale = 1;
    unsigned m_color = 0xFFFFFF;
    std::vector<Function> m_listeners;
    mutable bool m_isPosed = false;
    mutable std::vector<Bone> m_bones;
    mutable std::vector<Matrix> m_places; // The bones' places.
    mutable std::vector<Slot> m_slots;
    mutable std::vector<std::uint16_t> m_order; // Slots from the back to the front.
    std::vector<Painter::Corner> m_corners; // Kept for their memory.
    std::vector<std::uint16_t> m_triangles;
};

template <>
Class& classOf<AnimatedSkeleton>();
