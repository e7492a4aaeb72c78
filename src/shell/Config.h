// The global settings, which every screen reads, and the fitting of the design stage to the device.

#pragma once

#include "display/geometry.h"

class Config_FunAPP;
class Event;
class GpuDisplay;
class Stage;

class Config final : public Object {
public:
    enum Fit { FitInside, Stretch, Cover };
    static constexpr const char* Event_StageSizeChange = "Stage尺寸改变"; // The hub's event after a new fit.

    // The design stage, in units, and how it lies on the device's screen.
    static inline unsigned stageW = 1136;
    static inline unsigned stageH = 640;
    static inline int TypeFit = FitInside;
    static inline int deviceWidth = 0; // Pixels
    static inline int deviceHeight = 0;
    static inline Value stageScale; // Pixels for a unit; a list of two, for x and y, when stretched.
    static inline Value stageScaleInfo; // "屏幕w" and "屏幕h": the units that can be seen. Only for Cover.
    static inline Rectangle stageRec; // Pixels that the whole design stage takes.
    static void onResizeF(const Value& marker = {}); // Tells the display and the hub only with a marker.

    // Frames
    static inline unsigned playSpeedTrue = 60; // Frames a second.
    static inline double frameMS = 0;
    static Ref<Stage> mStage; // The classic list.
    static Ref<GpuDisplay> NowGpu;
    static inline bool Active = true; // The program is in the foreground.
    static inline Function ActiveFun; // Called once, when it comes back there.
    static inline Function DeActiveFun;
    static inline Text gpuStopType; // "ANE" when a payment stopped the display, else "NOR".
    static inline int count丢失 = 0;
    static inline bool canMutiTouch = true;
    static inline bool Set_pauseCMDonBack = true;

    // The GPU display stands still in the background, during a payment and while the device is held upright.
    // start/DisplayCycle.cpp holds these.
    static void initGpu(const Function& whenUp);
    static void stopGpuF(bool isANE = false); // `isANE`: by the phone, around a payment; only the phone ends that.
    static void recoverGpuF(bool isANE = false); // Tries again each second until the display runs.
    static void onRecoverGpuFromANE(const Function& whenBack);
    static void closeGpu();
    // Shows the display again, once as many textures are back as were lost, or at once with any value.
    static void onRecoverTextureF(const Value& atOnce = {});

    // The device and the program
    static inline Text MainDevice; // "AND", "IOS" or "WIN". One that is set before initF stays.
    static inline Text OS;
    static inline Text Platform = "本地"; // The channel through which the player got the game.
    static inline Value PF; // The launcher's platform object.
    static inline Value DeviceInfos;
    static inline double VerMain = 1;
    static inline int VerSecond = 1;
    static inline bool canLoadAsync = true;
    static inline bool isLowphone = false;
    static inline bool is4096 = true; // Textures may be 4096 pixels wide.
    static inline Value mainClassInstance;
    static Ref<Config_FunAPP> ClassFunction;
    static inline Value ClassLostContext; // The class of the cover that hides lost textures.
    static void initF();

    // Hooks
    static inline Function FunRestart;
    static inline Function FunReloadSwf;
    static inline Function FunThrowError; // Takes the text in place of a throw.
    static inline Function FunLog;
    static void onRestart();
    static void onThrowError(const Text& text);
    static void onCloseProgram();

    // Log({ "hp", 5, list }) writes "hp  5  [1, 2]".
    static inline bool Debug = false;
    static void Log(Arguments);
    static Text toStringF(const Value&);

    // What the game was doing, for the report of an error.
    static inline bool canErrorMessage = true;
    static inline Text nowErrorMessage;
    static void addErrorMessage(Arguments);
    static void clearErrorMessage() { nowErrorMessage = nullptr; }
};

template <>
Class& classOf<Config>();
