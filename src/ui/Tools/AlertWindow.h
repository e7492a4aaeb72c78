// The one modal message box: a text, an OK button and perhaps a Cancel button.
//
//     AlertWindow::showF(SData_Strings::Alert_传送门激活, nullptr, bind<&Fuben_Ways::wake>(this));

#pragma once

#include "display/container.h"

#include <deque>

class BTNController;
class BTNControllerGpu;
class MySourceManagerOne;
class SwfSprite;

class AlertWindow final : public Object {
public:
    struct Request {
        Text str; // May hold the HTML that texts know.
        Value viewText; // "title", "ok" and "no"; null for the usual ones.
        Function fok;
        Value okVal; // Given to the callback, unless it is null.
        bool haveno = false;
        Function fno;
        Value noVal;
    };

    // One dialog is open at a time, and none opens in the background: the others wait.
    static void showF(const Text& str, const Value& viewText = nullptr, const Function& fok = nullptr,
        const Value& okVal = nullptr, bool haveno = false, const Function& fno = nullptr, const Value& noVal = nullptr);
    // Opens at once, whatever is open. `强制org`: on the classic list; `不弹出`: without its effect.
    static void showSimpleF(const Text& str, const Value& viewText = nullptr, const Function& fok = nullptr,
        const Value& okVal = nullptr, bool haveno = false, const Function& fno = nullptr, const Value& noVal = nullptr,
        bool 强制org = true, bool 不弹出 = false);
    static void onRecoverF(); // Shows the open dialog anew, after the GPU had lost its textures.
    static void raise(); // Brings the open ones above what has covered the GPU display.
    static void clearF(); // Closes all, without their callbacks.
    static void onShowWaite(); // Opens the next one on the return from the background.

    static inline Text classOrg; // The clip of the program for the classic list.
    static inline Text STR_DefaultSWF = "SWF_Default";
    static inline Text STR_UrlWindow = "spr_AlertWin";
    static inline Text STR_Default_OK = "确定";
    static inline Text STR_Default_NO = "取消";
    static Ref<AlertWindow> Instance; // The open one, unless it is simple.

    void open(const Request&, bool simple, bool 强制org, bool 不弹出);
    void clickF(int button); // 0 OK, 1 Cancel; -1 closes without a callback.

    bool Busy = false; // True while its opening plays.
    bool simple = false;

private:
    static void showNext();

    void build();
    bool initGpuVer();
    void initOriVer();
    void clear();
    void fillTexts(const SwfSprite& window) const;

    static std::deque<Request> Arr_Waite;
    static std::vector<Ref<AlertWindow>> s_open; // Simple ones too: a restart closes them.

    Request m_request;
    bool m_isClassic = false;
    bool m_isStill = false;
    int m_failures = 0; // The number of times that the GPU form has failed.
    Ref<Sprite> m_layer;
    Ref<MySourceManagerOne> m_assets;
    Ref<BTNControllerGpu> m_buttons;
    Ref<BTNController> m_classicButtons;
};

template <>
Class& classOf<AlertWindow>();
