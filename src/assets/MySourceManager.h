// The one queue that loads libraries, pictures, sounds and texts. Each is kept under its name and counted, and goes
// when its count is 0 again. Screens ask through a MySourceManagerOne, which releases all of theirs at once.
//
//     manager->addTexture(list({ list({ "SWF_Town", "swf" }), list({ "anniu", "mp3" }) }), [&] { ... });
//     view = manager->getSprFromSwf("SWF_Town", "spr_Town");
//
// An entry has a name, a type and, where its files lie elsewhere, a location. "swf" is an atlas library, "qmc" an
// engine library, "png", "jpg", "atf" and "net" are pictures, "atlas" a picture with parts, "mp3" and "wav" sounds,
// "json" a text. Source.h tells how a type is loaded.

#pragma once

#include "assets/Source.h"
#include "assets/atlas/Swf.h"

#include <deque>
#include <optional>

class MySourceManager final : public Object {
public:
    static Ref<MySourceManager> instance; // Null until the display starts.
    static Ref<MySourceManager> getInstance();
    void destroyF();

    static inline Text DirMain; // Stands in front of every path in the package.
    static inline int LoadWaite = 1; // Frames between two loads.
    static inline int RemoveWaite = 0; // Frames between two removals, during which nothing loads. 0: all at once.
    static inline double swfScale = 1; // The scale at which updated libraries keep their pictures.

    // Loads one entry after another, and lists in their order. `done` comes when the whole list is through, whatever
    // failed. Meanwhile the hub hears "加载进度": a number from 0 to 1 within an entry, anything else after each.
    void addTexture(const Ref<List>& entries, const Function& done = nullptr);
    void removeTexture(const Text& name); // Nothing happens to one that is not loaded.
    void removeTextures(const Ref<List>& entriesOrNames); // Empties the list.
    bool isLoading() const { return !m_requests.empty() && !m_requests.front().entries.empty(); }
    bool isLoaded(const Text& name) const { return m_loaded.contains(name.view()); }

    // Null for what is not loaded and for what a library lacks. Display objects are new ones.
    Ref<Texture> getTexture(const Text& name) const;
    Ref<List> getTextureVector(const Text& prefix = "") const; // The textures in the order of their names.
    Text getJson(const Text& name) const { return texts->get(name).text(); }
    Ref<Swf> getSwf(const Text& library) const { return Dic_swf->get(library).as<Swf>(); }
    Ref<Texture> getTextureFromSWF(const Text& library, const Text& image) const;
    Ref<SwfImage> getImgFromSwf(const Text& library, const Text& image) const;
    Ref<SwfImage> getS9FromSwf(const Text& library, const Text& image) const;
    Ref<SwfSprite> getSprFromSwf(const Text& library, const Text& sprite) const;
    // A SwfMovieClip, or the adapter that plays an engine library like one.
    Ref<SwfSprite> getMcFromSwf(const Text& library, const Text& clip) const;
    // The kind by the name: "img_", "s9_", "spr_" or "mc_".
    Ref<DisplayObject> getObjFromSwf(const Text& library, const Text& name) const;

    Ref<Map> Dic_swf = dictionary(); // The atlas libraries by name.

    // Members for the sources:
    Ref<AssetStore> pictures = make<AssetStore>();
    Ref<Map> texts = dictionary();
    void tellProgress(const Value& progress) const;
    Text entriesLeft() const; // The entries left, as the report of an error shows them.

private:
    struct Request {
        std::deque<Value> entries; // The first is being loaded.
        Function done;
    };
    struct Loaded {
        Source* source;
        SourceEntry entry;
    };

    void loadNextF(bool first = false);
    bool finishRequest();
    void load(const SourceEntry&);
    void finish(const SourceEntry&, Source*, Source::Result);
    void tellEntryDone() const;
    void remove(const Text& name);
    void removeNext();

    std::deque<Request> m_requests; // The first is being loaded.
    int m_tries = 0; // The tries of the entry that is being loaded.
    std::map<std::string, int, std::less<>> m_counts;
    std::map<std::string, Loaded, std::less<>> m_loaded;
    bool m_isRemoving = false;
    std::deque<Text> m_removals; // What waits for its turn.
    std::optional<bool> m_heldStep; // A load that waits for the removals, with its `first`.
};

template <>
Class& classOf<MySourceManager>();
