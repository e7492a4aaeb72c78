// What the engine knows of the game around it, and what its classes share.

#pragma once

#include "display/container.h"
#include "display/texture.h"
#include "engine/base/PlaySound.h"
#include "object/bytes.h"

class QShap;

class Util : public Object {
public:
    // --- Given by the game

    // Files lie in the package, and updated ones in the storage. Native paths without a separator at the end.
    static inline Text applicationDirectoryPath = "";
    static inline Text tmpDirectoryPath = "";
    // Functions that read files. Without these the engine reads what lies in the package.
    static inline Function getFileByteArray; // (path): its bytes, or null.
    static inline Function
        getFileByteArraySync; // (path, callback, more values for it): false if there is no such file.
    static inline Function cancelSyncLoad;
    static inline Function addAroundSound; // (sounds, clip), of whoever plays what is heard around a clip.
    static inline double powerScale = 1; // The scale of distances that were given for a screen of 1536 units.
    static inline Value httpConnect; // The connection to the engine's own server. Without it there is none.
    static Ref<Map> pluginObj; // The game's own rules, as functions by name.
    static inline Function logoutFun;
    static inline Function restartFun;
    static inline Text separator = "/"; // The separator in paths that the log shows.
    static inline bool isAutoShowDebug = false; // Shows the log when a file of the package can't be read.
    static inline bool isAutoHiddenContral = false; // Leaves out the controls on the screen where there are keys.
    static inline Text username;

    // Free for the game and its scripts: the engine itself neither sets nor reads them.
    static Ref<Map> config;
    static inline Value nd;
    static inline Function addDisposeModel, modifyLog, appendLog, exit, talkStop, talkStart, isConnStop;

    // What there is one of in the engine, and a restart ends.
    static Ref<List> instanceManage();
    static void removeInstanceManage(const Ref<Object>&);
    static void restart(bool isRestart = true);

    static void logout(); // Forgets what is stored, too, and ends the display.

    // --- The engine's own servers. Lists of addresses: those of the game, and those in use

    static inline Ref<List> serverURL, uploadURL, clientURL, downloadURL;
    static inline Ref<List> serverURLArr, uploadURLArr, clientURLArr, downloadURLArr;
    // Takes what the player has stored under "serverURL", ... instead of the game's. Servers and clients that are in
    // use stay, unless `updateType` names them.
    static void updateSaveServerURL(const Text& updateType = nullptr);
    static void addServerURLModifyListener(const Function&);
    static void addClientURLModifyListener(const Function&);
    static Ref<List> getURLArr(const Text& addresses); // "host;https://host": each with its scheme.

    // --- Sounds by their names in a loaded library. Without one, in that of the engine's common sounds

    static Ref<QSound> getSound(const Text& name, const Text& library = nullptr);
    static Ref<QSoundChannel> playSound(const Text& name, const Text& library = nullptr, int type = 0,
        double position = 0, double volume = 1, const Text& group = nullptr, const Function& finRet = nullptr,
        const Ref<List>& finArgas = nullptr, double startTime = PlaySound::none, double endTime = PlaySound::none,
        double eIn = PlaySound::none, double eOut = PlaySound::none);
    static Ref<QSoundChannel> playSoundFromPath(const Text& path, int type = 0, double position = 0, double volume = 1,
        const Text& group = nullptr, double startTime = PlaySound::none, double endTime = PlaySound::none,
        double eIn = PlaySound::none, double eOut = PlaySound::none);
    static void playSoundFromStr(const Value& record, const Text& key); // The entry: "name" or "name;library".

    // --- By name. Nothing there is null.

    static Value newMovieDisplay(const Value& libraryOrName, const Text& clip = nullptr); // A clip or a skeleton.
    static Value getMcObject(const Value& libraryOrName, const Text& clip); // The clip's record.
    static Value newPerson(const Value& libraryOrName, const Text& clip = nullptr); // The clip names the class.
    static Class* getClassByString(const Text& name);
    static Value getFilterArr(const Value& descriptions); // Filters, the last first. { name: class, and its members }
    static Ref<Texture> getTextureByName(const Value& library, const Text& name);
    static Ref<List> getTextureArrByName(const Value& library, const Text& picture); // Pieces, the last first: t, x, y.
    static void addBlendMode(const Text& name); // "source_destination": the names of two factors.

    // --- On the display

    static Ref<QShap> getDrawCanvas(const Value& drawing, const Ref<QShap>& shape = nullptr);
    static void draw(const Value& drawing, const Ref<QShap>& surface); // Its outlines alone, anew.
    static void disposeDisplay(const Ref<DisplayObject>&);
    static void clearDisposeDisplay(const Ref<Container>&); // Disposes of all that it holds.
    static Ref<DisplayObject> findDisplayByName(const Ref<Container>&, const Text& name); // Searches at any depth.
    static Value getPointByName(const Ref<Container>&, const Text& name); // { o: a clip's named point, dc: the clip }
    static void flushAreaMovieClip(const Ref<Container>&, const Text& area);
    static void setLightShadowVisible(const Value& id, bool visible); // Asks the engine's world, if there is one.
    // Puts one just in front of or behind another, where it is seen now.
    static void setDisplayDepth(
        const Ref<DisplayObject>& moved, const Ref<DisplayObject>& reference, bool isInFront = true);
    static Point getPointByOtherDisplay(
        const Ref<DisplayObject>& from, const Value& point, const Ref<DisplayObject>& to);

    // --- Pictures in memory

    static Ref<Bitmap> cutEmptyImage(const Ref<Bitmap>&, const Value& found = nullptr); // Writes where the rest was.
    static Ref<Bitmap> resizeBitmap(
        const Ref<Bitmap>&, double scale, const Value& frame = nullptr, const Value& offset = nullptr);
    static Ref<Bitmap> getWaterBitmapData(int width, int height, int waves); // Waves from red to blue and back.

    // --- Plain values

    static Value clone(const Value&); // A deep copy. Objects become records.
    static void appendArr(const Ref<List>& target, const Ref<List>& source);
    static Value colorToRGB(const Value& color); // { r, g, b }
    static int RGBToColor(int red, int green, int blue) { return red << 16 | green << 8 | blue; }
    static Value formatParams(const Text& parameters); // "a:1;b" is { a: "1", b: null }. The first of two counts.
    static Value getAreaObject(const Value& areas); // The areas by their ids. The first of two counts.
    static bool isObjContent(const Value&); // Whether it has entries.

    static double getRandom();
    static bool getChance(double chance); // A chance of 1 is always true.
    static Ref<List> randomizeArray(const Ref<List>&); // Shuffles the list itself.
    static Value getRandomObj(const Ref<List>&);
    static Text getRandomStr(const Ref<List>&);
    static void checkTalkRand(const Ref<List>& lines); // Leaves one of those whose `rand` is 1.

    static Text getJobName(int job);
    static Text getNameByJobID(const Text& name); // The job's number, or the name of an unknown one.
    static Text formatByteArraySize(double bytes); // "1.50 KB"
    static Text getCurrOS(); // "linux", "windows", "iphone" or "mac os"

    static int mmToPixels(double millimetres);
    static Point rotationPoint(double angle, const Point&, const Value& centre = nullptr);
    static double getDist(double x1, double y1, double x2, double y2, bool isGetAbs = true);

    // Milliseconds. Between two looks at it, it goes on by ten seconds at most.
    static double timestamp();
    static void timestamp(double);
    static void traceMemory() { }

    // --- A worker that reads libraries in the background

    static inline Function createWorker; // (its program): one that answers to `setSharedProperty` and `start`.
    static void setWorkerByteArray(const Ref<Bytes>& module); // Starts the worker.
    static void workerExec(const Ref<Bytes>& file, const Text& type, const Function& onDone,
        const Value& context = nullptr, int isSyncLoad = 0);
    static void getWorkerObject(const Value& query, const Function& onDone = nullptr, const Ref<List>& more = nullptr);
    static inline Value worker;
    static inline Value mainToWorker; // Message channels.
    static inline Value workerToMain;

private:
    static void forgetClientListeners();
};

template <>
Class& classOf<Util>();
