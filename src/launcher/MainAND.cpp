/*
 * Chooses a main module, loads it, gives it the platform object and puts its Main on the stage.
 * The first start() only makes the platform, whose callback logs in and calls start() again, which
 * then goes on to run(). A restart goes through unload(), checkVersion() and start(), and reaches
 * run() directly because the platform is kept. A count in a file, raised before a stored module
 * starts and removed once it has proved itself, decides when to fall back to the packaged one.
 */
#include "launcher/MainAND.h"

#include "device/device.h"
#include "display/quad.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "launcher/MainModule.h"
#include "launcher/VertionMain.h"
#include "object/console.h"
#include "object/random.h"
#include "object/statics.h"

#include <random>

REFLECT(MainAND, Sprite, baseSwfVer, on重启, useLocalSwf, PF, mcLogo, loader);

static Ref<Sprite> makeLogo()
{
    const Device& device = Device::current();
    const Ref<Sprite> logo = make<Sprite>();
    logo->addChild(make<Quad>(device.width(), device.height(), 0x10141Cu));
    TextFormat format;
    format.size = device.height() / 8.0;
    format.color = 0xE8D8B0;
    format.align = TextFormat::Align::Center;
    format.verticalAlign = TextFormat::VerticalAlign::Center;
    logo->addChild(make<TextField>(device.width(), device.height(), "远征之塔", format));
    return logo;
}

void MainAND::construct(const std::string& packagedModule, const std::string& server)
{
    m_packaged = packagedModule;
    m_server = server;
    mcLogo = makeLogo();
    addChild(mcLogo);
    checkVersion();
    start();
}

// The order matters: unload() still needs PF to clear its callbacks, and lets go of the module's
// root before the module itself is given up.
void MainAND::destroyF()
{
    unload();
    PF = nullptr;
    m_module = {};
    removeFromParent();
    retire();
}

// A module that ends the program each time, before it has proved itself, is given up. Once tells nothing: a player may
// leave early. The file holds its version and how often it was begun, "5.2 1".
static std::string attemptFile() { return Device::current().files().storage() + "/Main.attempt"; }
static constexpr int mostAttempts = 3;

// The count belongs to one version: with "5.2 2" in the file, 5.2 has two attempts and 5.3 has
// none.
static int attemptsWith(double version)
{
    const Text file = Device::current().files().read(attemptFile()).value_or("");
    const Ref<List> words = file.characters()->split(" ");
    return words->at(0).number() == version ? words->at(1).integer() : 0;
}

static void countAttempt(double version)
{
    const Value count = attemptsWith(version) + 1;
    try {
        Device::current().files().write(attemptFile(), (Value(version).toText() + " " + count.toText()).view());
    } catch (const FileError& error) { // The game can be played on a full disk.
        Console::write(error.what());
    }
}

void MainAND::checkVersion()
{
    m_version = make<VertionMain>()->main();
    // An equal version is not newer. Three starts without proof leave 3 in the file, so the fourth
    // takes the packaged module.
    useLocalSwf = !(m_version > baseSwfVer) || attemptsWith(m_version) >= mostAttempts;
}

void MainAND::start()
{
    if (PF)
        return run();
    const Ref<MainAND> self = this;
    // The platform calls back from a timer, after PF has been assigned, so the inner start() finds
    // it and runs.
    PF = make<PlatForm_ALI_Weixin>([self] { self->PF->_登陆([self] { self->start(); }); });
}

bool MainAND::loadStored()
{
    // A restart with the same stored version keeps the library that is loaded.
    if (m_module && m_running == m_version)
        return true;
    // The old module goes at the end of this statement, so its class names are free before the new
    // library registers the same ones.
    m_module = {};
    try {
        const std::optional<std::string> module = MainModule::read("Main", publisherKey);
        if (!module)
            throw Error("没有找到更新的主程序，或者它不是发布者的");
        m_module = LoadedModule::ofBytes(*module);
        m_running = m_version;
        return true;
    } catch (const Error& error) {
        Console::write(error.what());
        make<VertionMain>()->forgetMain();
        return false;
    }
}

void MainAND::run()
{
    Files& files = Device::current().files();
    if (!useLocalSwf && loadStored()) {
        countAttempt(m_version);
        m_proof = Device::current().after(10000, [&files] { files.remove(attemptFile()); });
    } else if (!m_module || m_running != 0) {
        // Reached with nothing loaded, also after loadStored() has failed, or with a stored module
        // that must give way. A packaged module already loaded is kept.
        m_module = {};
        try {
            m_module = LoadedModule(m_packaged);
            m_running = 0;
        } catch (const Error& error) {
            Console::write(error.what());
            return Device::current().exit();
        }
    }
    m_module.prepare(m_server, publisherKey);
    // Config comes with the module, so it can be looked up only after loading, and must be filled
    // before Main is created.
    const Value config = Class::named("com.MyClass.Config");
    config.set("PF", PF);
    config.set("Platform", PF->Platform);
    config.set("FunReloadSwf", bind<&MainAND::on重启>(this));
    if (const Ref<Sprite> logo = std::exchange(mcLogo, nullptr))
        logo->removeFromParent(true);
    loader = dynamic_cast<DisplayObject*>(Class::named("Main")->create({}).get());
    Screen::current().classic->addChild(loader);
}

void MainAND::on重启()
{
    m_restart = Device::current().after(0, [this] {
        unload();
        checkVersion();
        start();
    });
}

// Whatever the module runs, the window and what it hears included, is put back to where it was at the start.
void MainAND::unload()
{
    // The launcher is put back on the stage at the end; until then this reference keeps it alive.
    const Ref<MainAND> kept = this;
    m_restart.stop();
    m_proof.stop();
    if (loader && m_running != 0) // The run ends in good order.
        Device::current().files().remove(attemptFile());
    if (PF)
        PF->forgetCallbacks();
    loader = nullptr;
    Device::current().mixer().stopAll();
    Statics::reset(Lifetime::Run);
    Device::current().onError = nullptr;
    Random::seed(std::random_device()());
    if (!isRetired())
        Screen::current().classic->addChild(this);
}
