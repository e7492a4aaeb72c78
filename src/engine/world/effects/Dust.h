// Faint motes of dust in an area of a scene, drawn as one.

#pragma once

#include "display/animation_clock.h"
#include "display/mesh_batch.h"

class Dust final : public MeshBatch, public Animated {
public:
    ~Dust() override;
    void construct();
    void dispose() override;
    void advanceTime(double seconds) override;

    // The area's. There is no dust before both are set.
    double width() const override { return m_size.x; }
    void width(double) override;
    double height() const override { return m_size.y; }
    void height(double) override;

    // The camera has moved: what is off the screen stands still, and has fewer motes from then on.
    static void checkDust();

private:
    struct Mote {
        Point place;
        Point speed;
        double size;
        double alpha;
        double fade;
    };
    void begin();
    Mote mote() const;
    bool isSeen() const;

    Point m_size;
    Ref<Image> m_image; // Null until it begins.
    std::vector<Mote> m_motes;
    double m_lastStep = 0;
};

template <>
Class& classOf<Dust>();
