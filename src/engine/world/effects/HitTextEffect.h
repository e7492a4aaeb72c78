// Words and numbers that rise above fighters and fade: what a blow took, how many came in a row, who has died. They are
// drawn as one, from pictures of the library "effect".

#pragma once

#include "display/animation_clock.h"
#include "display/mesh_batch.h"

class HitTextEffect final : public MeshBatch, public Animated {
public:
    // `root` takes it while something floats; without one the stage does.
    void construct(const Ref<Container>& root = nullptr);
    static Ref<HitTextEffect> getInstance(); // One without a root.
    void dispose() override;

    // A number in this colour, the name of a picture such as "dead", or a number and "hit" for blows in a row.
    void showEffectText(const Text& text, double x, double y, unsigned color = 0xFFFFFF, double scale = 1);
    void advanceTime(double seconds) override;

private:
    struct Request {
        Text text;
        double x, y;
        unsigned color;
        double scale;
    };
    struct Floating {
        Ref<DisplayObject> display; // An image, or a batch of them
        double risen = 0;
    };
    void onLibrary(const Value& library);
    void show(const Request&);
    Ref<DisplayObject> picture(const Request&) const;
    Ref<DisplayObject> combo(std::string_view text) const;
    double addLetters(MeshBatch&, std::string_view text, const char* prefix, double height, unsigned color) const;
    Ref<Image> image(const Text& name, double height) const; // Null, if the library has none.

    Container* m_root = nullptr;
    Value m_library;
    std::vector<Request> m_waiting; // For the library.
    std::vector<Floating> m_floating;
};

template <>
Class& classOf<HitTextEffect>();
