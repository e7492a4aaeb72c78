// A clip of an engine library: frames with layers of pictures, drawings, texts, particles and other clips, and with
// what happens on them. Frames count from 0.
//
//     clip = make<QMovieClip>("fireworks", "rocket");
//     clip->addEventListener(QMovieClip::EVENT_FRAME_COMPLETE, onEnd);
//     clip->gotoAndPlayLabel("fly");
//
// The class has several source files: QMovieClip.cpp plays, QMovieClip_record.cpp gets what it plays,
// QMovieClip_elements.cpp finds what a frame shows and QMovieClip_looks.cpp gives it its place and look,
// QMovieClip_actions.cpp does what happens on it, QMovieClip_services.cpp is for those who change a clip from outside.

#pragma once

#include "display/animation_clock.h"
#include "display/geometry.h"
#include "engine/movie/IDisplay.h"
#include "engine/movie/IMovieDisplay.h"
#include "engine/movie/QSprite.h"

#include <map>
#include <optional>

class ClipEffects;
class ExecQScript;
struct EffectHost;
class LargeImage;
class QImage;
class QPDParticleSystem;
class QShap;
class QSprite3D;

class QMovieClip : public QSprite, public IMovieDisplay, public IDisplay, public Animated {
public:
    static constexpr const char* className = "QMC";
    static constexpr const char* EVENT_FRAME_COMPLETE = "qframeComplete"; // The end of the label or the clip.
    static constexpr const char* EVENT_MOVE = "move";
    static constexpr const char* EVENT_ENTER_FRAME = "qenterFrame"; // The last of each frame's events but two.
    static constexpr const char* EVENT_MC_NAME
        = "mcName"; // An element with a name was placed, here or in a nested clip.
    static constexpr const char* EVENT_MC_FONT = "mcFont";
    static constexpr const char* EVENT_AREA = "area";
    static constexpr const char* EVENT_GOTOANDPLAYLABEL = "gotoAndPlayLabel";
    static constexpr const char* EVENT_ADD_EFFECT_FLOOR = "addEffectFloor"; // The listener puts it on the floor.
    static constexpr const char* EVENT_MC_PROP = "mcProp"; // The listener makes the thing.
    static constexpr const char* EVENT_MC_DISPOSE = "EVENT_MC_DISPOSE";
    static constexpr const char* EVENT_MC_INIT = "EVENT_MC_INIT";
    static constexpr const char* EVENT_MC_FRAME_GET_WORKER_FIN = "EVENT_MC_FRAME_GET_WORKER_FIN";
    static constexpr const char* EVENT_ADD_AROUND_SOUND = "EVENT_ADD_AROUND_SOUND";
    static constexpr const char* EVENT_FRAME_INFO = "EVENT_FRAME_INFO";
    static constexpr const char* EVENT_ADD_MOVIE_CLIP = "EVENT_ADD_MOVIE_CLIP";

    QMovieClip();
    ~QMovieClip() override;
    // `libObj` is a library or its name. What the library lacks stays empty.
    void construct(const Value& libObj = nullptr, const Text& mcName = nullptr, double scale_ = 1,
        bool delayInit = false, bool isInSkel = false, bool set_blendMode = true, const Value& set_libScale = 1,
        const Value& secondLibrary = nullptr);
    virtual void setMovieObject(const Value& libObj, const Text& mcName = nullptr, double scale_ = 1,
        bool delayInit = false, const Value& set_libScale = 1);
    void setSameMovieObject(const Value& libObj); // Shows the same name of another library, one frame on.
    void dispose() override;
    // Makes a clip of that name for the inside of `outer`. Throws an Error when it would hold itself, without end.
    static Ref<QMovieClip> makeInside(const DisplayObject* outer, const Value& library, const Text& name,
        const std::function<Ref<QMovieClip>()>& makeOne);

    // --- Playing

    // A nested clip follows its parent's frames until its owner plays, stops or sends it himself.
    void play() override;
    void stop() override;
    void gotoAndPlay(int frame) override;
    void gotoAndStop(int frame) override;
    void playMovieClip(); // The parent calls this and the next three.
    void stopMovieClip();
    void gotoAndPlay2(int frame);
    void gotoAndStop2(int frame);
    void nextFrame() override;
    void prevFrame() override;
    bool isPlay() const override { return m_isPlaying; }
    virtual bool isLoopStop() const
    {
        return m_isLoopStop;
    } // True: it has come to the end of a label that does not loop.
    int currentFrame() const override { return currFrame; }
    int totalFrame() const override { return m_totalFrame; }
    virtual double timeScale() const { return m_timeScale; } // A factor on top of the label's own.
    virtual void timeScale(double);
    void advanceTime(double seconds) override; // Goes on when the frame's time is over; 0 does so at once.

    // A label that there is not plays the whole clip. `isPlayToEnd`: of the clip, not only of the label.
    Value gotoAndPlayLabel(const Text& label, bool isPlayToEnd = false, bool reverse = false) override;
    Value gotoAndStopLabel(const Text& label) override;
    virtual bool getIsExistLabel(const Text& label) { return !getLabelObj(label).isAbsent(); }
    Value getLabelObj(const Text& label) override { return mcObj["frameLabels"][label]; }
    Value getLabels() override { return mcObj["frameLabels"]; }
    Value getLabelObject(const Text& label) { return getLabelObj(label); }
    Text getCurrLabel() const override { return m_label; }
    Text currPlayLabel() const { return m_label; }
    void currPlayLabel(const Text& label) { m_formerLabel = std::exchange(m_label, label); }
    Value getCurrLabelObj() const override;
    Text getParentPlayLabel() const { return m_formerLabel; }

    Text mcName() const override { return m_name; }

    Value libObj;
    Value mcObj; // Its record in the library; absent if there is none.
    Value srcLibObj; // A second library, for what the first one lacks.
    // A worker may hold the library (`tid`). Then the clip waits for its record and its frames, and these for the clip.
    bool isGetWorkering = false;
    Text delayGotoLabel;
    Value delayTimeScale;
    Value currFrameObj; // What is in the frame that it shows.
    int currFrame = -1;
    int beginFrame = 0; // The first of the frames that are being played.
    int endFrame = -1; // The last of them; -1: the clip's last.
    Text eLabel; // The label that follows the one that plays.
    int frameTime = 0; // A frame's milliseconds at the clip's speed.
    double parentPlayTime = 0; // The time when the frame was shown, in milliseconds; 0: the next one is due.
    double pTimeScale = 1; // The label's time scale.
    double realTimeScale = 1;
    bool isLoop = true;
    bool isAutoStop = true; // True: a clip of a single frame stays off the clock.
    bool reverse = false;
    bool isStopChild = false; // Its owner has sent or stopped it.
    bool isPlayChild = false; // Its owner has played it.
    bool isDispose = false;
    Text cn = className; // The kind of clip: others tell of their labels themselves.
    Value obj; // Free for whoever uses the clip, like the next five.
    Value missionObj;
    int replayID = 0;
    Text replayLabel;
    Text pid;
    int syncType = 0;

    // --- What happens on its frames

    virtual Value getCurrArea(bool isDG = false) const; // `isDG`: with those of nested clips, as copies with `qm`.
    Value getCurrAreaObj() const; // The areas by their ids.
    Value getCurrAreaById(const Text& id) const;
    void flushAreaMovieClip(const Text& id); // Makes the clips that hang on such areas anew.
    // The callback gets how far that frame moves, or what is in it, and `more`: never, if there is no such frame.
    void getFrameMoveObj(int frame, const Function& callback, const Ref<List>& more = nullptr);
    void getFrameObject(int frame, const Function& callback, const Ref<List>& more = nullptr);
    static Value getFrameMovieObject(const Value& keyframe, int frames); // What its layer shows so many frames later.
    Value getObjMatrix(const Value& entry) const { return entry["matrix"]; }
    Value getScaleMo(const Value& frame) const; // How far the frame moves, at the clip's scale. Null if it stays.
    Value getCurrPaths() const { return mcObj["pathObject"][currFrame]; }
    Value getCurrPathById(const Value& id) const;
    Value getCurrFrameInfo() const { return mcObj["frameInfo"][currFrame]; }
    void formatProperty(const Ref<QMovieClip>& effect, const Value& parameters); // Places an effect.
    bool isInEffectMC() const { return m_holdsEffects; } // Effects lie in the clip, and not beside it.
    virtual void isInEffectMC(bool isInside) { m_holdsEffects = isInside; }
    Value currArea; // The last areas: a frame without any leaves them.
    Ref<ExecQScript> ecq; // Runs its scripts; null without any.

    // --- For those who change it from outside

    using DisplayObject::scale;
    double scale() const override { return scaleNum; } // One of three factors of the real scale.
    void scale(double) override;
    double realScale() const { return libScale * scaleNum * m_extraScale; }
    double scaleNum = 1;
    double libScale = 1; // Holds from the next write of a scale on; setLibScale() writes it.
    void setLibScale(double);
    double getLibScale() const { return libScale; }
    virtual double jScale() const { return m_extraScale; }
    virtual void jScale(double);
    void cloneScale(const Ref<QMovieClip>& other);
    virtual int direction() const { return m_direction; } // 1, or -1 for mirrored.
    virtual void direction(int);
    void turnDirection() override { direction(-direction()); }
    double moveR(); // Its rotation, and half a turn for a clip that was upside down when this was first read.
    double formatPix(double length) const;

    using DisplayObject::x;
    using DisplayObject::y;
    void x(double) override;
    void y(double) override;
    using DisplayObject::transformationMatrix;
    void transformationMatrix(const Matrix&) override; // The same matrix again changes nothing.
    static bool isSameMatrix(const Value& one, const Value& other); // False if one is missing.
    unsigned color() const override { return m_color; } // The colour of all that it shows.
    void color(unsigned) override;
    using DisplayObject::touchable;
    void touchable(bool) override;
    void flatten() override { stop(); }
    bool isNoreadjustSize = false; // Its pictures keep their size when they change.
    // { col: colour, al: alpha, scale, b: blend mode, bri, co, hu, sa: brightness, contrast, hue and saturation }
    static void overrideLook(DisplayObject& element, const Value& look);
    void disposeLayerImg(); // Disposes of all elements. The next frame that changes makes them anew.

    // The name `link` is the one that an element had first. Changes hold for later elements and in nested clips, too.
    void replaceLinkDisplay(const Text& link, const Text& newLink, const Value& newLibrary = nullptr);
    void scaleLinkDisplay(const Text& link, double factor, int positionRule = 1); // Rule 1: the element's foot stays.
    void visibleLinkDisplay(const Text& link, bool isVisible);
    Ref<DisplayObject> getLinkDisplay(const Text& link) const; // The first one found, in nested clips, too.
    Ref<DisplayObject> getLibNameDisplay(const Text& link) const; // Looks for what is shown now; own elements only.
    Value getTextureGroupName(const Text& link) const { return libObj["otherGroup"][link]; }
    Ref<DisplayObject> getChildByTextureGroupName(const Text& group) const;
    // Layers of the same clip in another library lie in place of its own.
    void addMerge(const Value& library);
    void removeMerge(const Value& library); // Takes effect with the next frame.

    // Bound displays lie beside the clip, in its parent, and move with it.
    void bindDisplay(const Ref<DisplayObject>&, const Value& offset = nullptr, bool isBehind = false);
    void removeBindDisplay(const Ref<DisplayObject>&);
    Ref<DisplayObject> getBindDisplay(const Text& name) const;
    virtual void flushBindDisplay();

    Value getCurrTexture(double s = 0.5); // A picture of it, with its place; null for an empty one.
    bool isMovie() const; // Whether something in it moves.
    bool flattenIsMovie(); // Whether something in it moves; stops it if nothing does.
    bool isInPDP() const; // Whether it has particles.
    void flushMCNameListener(); // Tells of all elements with a name again.

    Text displayLibName() const override { return m_name; }
    void displayLibName(const Text&) override { }
    void setDisplayLinkName(const Text& name, const Value& library) override;

protected:
    void giveAway(const DisplayObject&); // Its layer shows nothing any more.

private:
    struct Layer;
    struct Item;

    // What it plays
    void stayEmpty();
    bool isHeldByWorker() const;
    void fetchRecord(double scale, const Value& libraryScale, bool isLater);
    void setRecord(const Value&);
    void start(const Value&, double scale, const Value& libraryScale, bool isLater);
    void playAnew(const std::function<void()>& change);
    void withFrame(int frame, const std::function<void(const Value& content)>& use);

    // Playing
    void step(bool isTick);
    void repeatSingleFrame();
    void complete();
    void completeOnce();
    void show();
    void showFrom(int layer);
    void onNestedReady(const Ref<Event>&);
    void put(int frame);
    void playNested(bool areAll);
    void stopNested();
    void followParent();
    bool drives(const QMovieClip& child) const;
    bool isOffClock() const { return m_totalFrame <= 1 && isAutoStop; }
    bool keepsTime(const QMovieClip& child) const;

    // Elements
    void showLayers(int first);
    void showLayer(int index, const Item&);
    Item itemOf(int layer, const Value& entry) const;
    Ref<DisplayObject> elementFor(Layer&, const Item&);
    Ref<DisplayObject> imageFor(Layer&, const Item&, const Ref<Texture>&);
    Ref<DisplayObject> emitterFor(Layer&, const Item&);
    Ref<DisplayObject> clipFor(Layer&, const Item&);
    Ref<QMovieClip> newClip(const Item&);
    Ref<DisplayObject> textFor(Layer&, const Item&);
    template <class T, class Make>
    Ref<T> prepared(Ref<T>& kept, const Item&, const Make&);
    void makeRoom(Layer&, const DisplayObject* stays);
    bool isLeft(const QPDParticleSystem&, int layer) const;
    void place(Layer&, const Item&);
    void blend(Layer&, const Item&);
    void placeEmitter(QPDParticleSystem&, const Item&);
    void decorate(Layer&, const Item&);
    void turnInSpace(Layer&, const Item&);
    void section(Layer&);
    void unwrap(Layer&);
    static void scaleElement(DisplayObject&, double factor, int positionRule);
    void maskLayers();
    void addChildToDepth(const Ref<DisplayObject>&, int depth);
    void onNestedName(const Ref<Event>&);
    void forgetLayers(); // All layers are built anew.

    // Actions
    void act();
    void runScript();
    void playSounds(const Value& sounds);
    EffectHost effectHost() const;
    void makeEffects(const Value& effects);
    void showAreas();
    void tellRest();

    Text m_name;
    const DisplayObject* m_outer = nullptr; // What it will lie in, while it is being made.
    bool m_isPlaying = false;
    bool m_isStepped = false; // Somebody shows one frame of it: nested clips of another speed play meanwhile.
    bool m_isPaused = false; // Its parent has stopped it and will let it go on.
    bool m_isLoopStop = false;
    int m_totalFrame = 0;
    Text m_label;
    Text m_formerLabel;
    double m_timeScale = 1;
    int m_requests = 0; // The number of requests to play, stop or go elsewhere: it shows whether a listener made one.
    int m_shown = 0; // The number of frames shown.
    bool m_isShowing = false; // True: its layers are being built. Whoever sends it elsewhere is heard after that.
    bool m_isWaiting = false; // True: its frame, or what a nested clip plays, is still to come.
    const Object* m_awaited = nullptr; // The nested clip for which it waits.
    bool m_isDue = false;
    bool m_isFirst = false; // The frame begins a record.
    bool m_isNew = false; // Nobody has heard of its first frame.

    bool m_setsBlendMode = true;
    bool m_isInSkeleton = false;
    std::map<int, Layer> m_layers;

    bool m_holdsEffects = true;
    using AreaClip = std::pair<Value, Ref<DisplayObject>>;
    std::vector<AreaClip> m_areaClips; // Clips by their areas; null for an area without.
    Ref<ClipEffects> m_effects; // Null without any.

    double m_extraScale = 1;
    int m_direction = 1;
    std::optional<double> m_addedTurn;
    unsigned m_color = 0xFFFFFF;
    struct Link {
        Text name;
        Value library;
    };
    std::map<std::string, Link> m_replacedLinks;
    std::map<std::string, std::pair<double, int>> m_scaledLinks;
    std::map<std::string, bool> m_hiddenLinks;
    std::vector<Value> m_overlays;
    struct Bound {
        Ref<DisplayObject> display;
        Point offset;
        bool isBehind;
    };
    std::vector<Bound> m_bound;
};

template <>
Class& classOf<QMovieClip>();
