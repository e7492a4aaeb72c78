// The launcher: it chooses between the main module of the package and one that an update has stored, and loads it again
// when the game starts anew.
//
//     Screen::current().classic->addChild(make<MainAND>(packagedModule, server));

#pragma once

#include "device/timers.h"
#include "display/container.h"
#include "launcher/LoadedModule.h"
#include "launcher/PlatForm_ALI_Weixin.h"
#include "launcher/version.h"

class MainAND final : public Sprite {
public:
    static constexpr double baseSwfVer = packagedVersion; // A stored module is used only if it is newer.

    void construct(const std::string& packagedModule, const std::string& server); // HOST:PORT:HTTPPORT
    void destroyF();
    void on重启(); // The game asks for it from inside itself, and so it comes in the next frame.

    static inline std::string publisherKey; // The publisher whose modules are taken; see VertionVo.

    bool useLocalSwf = true; // True: the packaged module is used.
    Ref<PlatForm_ALI_Weixin> PF; // One for all modules.
    Ref<Sprite> mcLogo; // The logo, until the game shows itself.
    Ref<DisplayObject> loader; // The running module's root.

private:
    friend Ref<MainAND>;
    MainAND() = default;

    void checkVersion();
    void start();
    void run();
    bool loadStored();
    void unload();

    std::string m_packaged;
    std::string m_server;
    double m_version = 0; // The stored module's version.
    double m_running = 0; // The version that is loaded; that of the packaged one is 0.
    LoadedModule m_module;
    Timer m_restart;
    Timer m_proof;
};

template <>
Class& classOf<MainAND>();
