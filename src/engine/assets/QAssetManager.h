// The engine's loader. It keeps what it loads: animation libraries ("qmc"), textures, and data files.
//
//     loader->addLoad("Role811.qmc", nullptr, nullptr, nullptr, nullptr, "/assets/Role811");
//     loader->loadQueue([](double share) { ... });
//     clip = make<QGameMovieClip>(loader->getLibObj("Role811"));
//
// One entry loads after another. Its file's ending tells what becomes of it.

#pragma once

#include "display/event.h"
#include "display/texture.h"
#include "engine/assets/LibraryContents.h"
#include "engine/assets/LoadFile.h"
#include "engine/assets/clip_frames.h"

#include <set>

class QAssetManager final : public EventDispatcher {
public:
    static constexpr const char* EVENT_ADD_LOAD = "addLoad";
    static constexpr const char* EVENT_REMOVE_LOAD = "removeLoad";
    static constexpr const char* EVENT_STOP_LOAD = "stopLoad"; // Who waits for an object will not hear of it any more.
    static constexpr const char* EVENT_DISPOSE_ALL = "EVENT_DISPOSE_ALL";
    static Ref<QAssetManager> getInstance();

    // The file is resDir/fileDir/fileName in the storage directory or else in the package; `loadType` 1 looks only in
    // the first, 2 only in the second. Loading begins with loadStart() or loadQueue(). `retFun` gets the object, or
    // null when it can't be had, and `cs`. `par` "dark" darkens a library's pictures.
    void addLoad(const Text& fileName, const Text& fileDir = nullptr, const Function& retFun = nullptr,
        const Value& cs = nullptr, const Text& par = nullptr, const Text& resDir = "/res", bool isAbsPath = false,
        int isSyncLoad = 0, int loadType = 0);
    void addLoadPath(const Text& path, const Function& retFun = nullptr, const Value& cs = nullptr,
        const Text& par = nullptr, bool isAbsPath = false, const Text& fileName = nullptr, int isSyncLoad = 0,
        int loadType = 0);
    void loadStart();
    void loadQueue(const Function& onProgress); // `onProgress` gets 0 to 1; 1 once, at the end.
    void stopLoad(); // Forgets what is not there yet.
    void currRemove(); // Forgets everything and disposes of nothing.

    // A library by the name in it, with or without ".qmc"; all else by the name of its file. Null if it is not there.
    Value getLibObj(const Text& fileName) const;
    static Value libraryOf(const Value& libraryOrName);
    Ref<Texture> getLibTexture(const Value& libraryOrName, const Text& textureName) const;
    Value getTextureObject(const Text& fileName, const Text& tName) const;

    Value readJson(const Text& path) const; // A data file, at once.

    static void unMcObject(const Value& clip) { expandClip(clip); }
    static Value getFrameMovieObject(const Value& keyframe, int frames) { return frameAfter(keyframe, frames); }
    // Libraries that another one needs, as "folder/name.qmc;...". They go with the last one that needs them, unless
    // somebody has asked for them as well.
    void parseRely(const Text& libraries, const Value& library);
    // Makes ready what a library holds in itself; `receFun` gets it, and `cs`.
    void parseLib(const Value& library, const Function& receFun, const Value& cs = nullptr);

    void disposeLib(const Value& objectOrName);
    void disposeAll(const Ref<List>& overcome = nullptr); // Disposes of all but these files or objects.

    Ref<Map> loadCatch = record(); // What was asked for, by its path.

private:
    struct Registration {
        Function callback;
        std::vector<Value> values;
    };
    struct Entry {
        Text path;
        Text fileName;
        Text type;
        int loadType;
        bool isAbsolute;
        Text par;
        int isSyncLoad; // Anything but 0: a worker decodes it, if there is one.
        std::vector<Registration> registrations;
        Value object; // Absent until it is there.
        bool isLoading = true;
        bool isFailed = false;
        bool isCounted = false; // True: the progress counts it.
        bool isInPackage = false; // True: it was found in the package.
    };
    using EntryRef = std::shared_ptr<Entry>;
    struct Delivery {
        Function callback;
        Value object;
        Value value;
    };

    void next();
    void read(const EntryRef&);
    void decode(const EntryRef&, const Ref<Bytes>&);
    void decodeLibrary(const EntryRef&, const std::function<Value()>& decode, double start); // `start`: when it began.
    void prepare(const EntryRef&, const Ref<Map>& library, double start);
    void finish(const EntryRef&);
    void tellProgress(double share);
    void remove(const EntryRef&);
    void release(const Value& object);
    bool isNeeded(const Text& library) const;
    bool isKept(const EntryRef&) const;

    std::vector<EntryRef> m_entries; // The oldest first.
    EntryRef m_current;
    std::vector<Delivery> m_deliveries; // Objects that were there when asked for; the next start hands them out.
    Ref<LoadFile> m_files = make<LoadFile>();
    Ref<LibraryContents> m_contents; // The contents of the library that is being prepared.
    std::set<std::string> m_dependencies; // Libraries that only other libraries need.
    Ref<List> m_kept; // The files or objects that stay while all others are disposed of.
    Function m_onProgress;
    double m_lastStep = 0; // The stopwatch's time at the queue's last step; 0 while it doesn't run.
    int m_counted = 0;
    int m_finished = 0;
};

template <>
Class& classOf<QAssetManager>();
