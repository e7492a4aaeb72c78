// Makes of a decoded engine library what the display needs: textures, skeletons and particle definitions.
//
// One picture at a time, and unpacked in the background, so that no frame waits for it. What is damaged or missing is
// left out with a warning; whoever asks for it gets nothing.

#pragma once

#include "display/texture.h"
#include "object/bytes.h"

class LibraryContents final : public Object {
public:
    using Read = std::function<void(const Text& file, std::function<void(const Ref<Bytes>&)>)>; // Null: no such file.

    void construct(const Ref<Map>& library);
    // `read` gives files of the library's folder; pictures that lie in the library itself are taken from there.
    void start(const Read& read, std::function<void()> onStep, std::function<void()> onDone);
    void cancel();

    bool isDark = false; // Its pictures are darkened, but for compressed ones and those of skeletons.
    double share() const { return m_steps > 0 ? static_cast<double>(m_finished) / m_steps : 0; } // What is done.

private:
    using Done = std::function<void(const Ref<Texture>&)>;

    void next();
    void takeNext();
    void step();
    void nextPicture(const Value& picture);
    void dropPicture(const Value& picture, const Text& reason);
    bool nextPage(const Text& name, const Value& skeleton);
    void finishSkeletons();
    void finishParticles();
    void readTexture(const Text& file, const Done&);
    void unpack(const Ref<Bytes>&, const Done&);

    Ref<Map> m_library;
    Read m_read;
    double m_scale = 1;
    int m_steps = 0;
    int m_finished = 0;
    bool m_isTaking = false;
    bool m_isNextDue = false;
    std::function<void()> m_onStep;
    std::function<void()> m_onDone;
};

// The texture of that name among the pictures of a library and their parts. Null if there is none.
Ref<Texture> textureOf(const Value& library, const Text& name);

template <>
Class& classOf<LibraryContents>();
