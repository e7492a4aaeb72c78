#include "shell/SoundManagerMy.h"

#include "assets/VertionVo.h"
#include "device/device.h"
#include "object/statics.h"
#include "shell/MyLocalStorage.h"
#include "shell/warn.h"

REFLECT(SoundManagerMy, Object, soundVal, instance, getInstance, addSounds, haveSound, removeSound, playMusic,
    playSound, stopMusic, stopAll, setVol, mute, DirPath);

Ref<SoundManagerMy> SoundManagerMy::instance;
static const Statics statics(Lifetime::Restart, [] {
    if (SoundManagerMy::instance)
        SoundManagerMy::instance->destroyF();
});
static const Statics settings(Lifetime::Run, SoundManagerMy::soundVal, SoundManagerMy::lastError);

Ref<SoundManagerMy> SoundManagerMy::getInstance()
{
    if (!instance)
        instance = make<SoundManagerMy>();
    return instance;
}

void SoundManagerMy::construct()
{
    const Value chosen = MyLocalStorage::getF("声音信息")["声音信息_音量"];
    if (chosen.isAbsent())
        return;
    soundVal = chosen.number();
    setVol(soundVal);
}

void SoundManagerMy::destroyF()
{
    stopAll();
    m_sounds.clear();
    m_requests.clear();
    retire();
    if (instance == this)
        instance = nullptr; // The last reference may have been this one.
}

void SoundManagerMy::addSounds(const Ref<List>& sounds, const Function& callback)
{
    m_requests.push_back({ sounds->items, callback });
    if (!m_isLoading)
        load();
}

// Loads one sound after another, until a file must be waited for.
void SoundManagerMy::load()
{
    const Ref<SoundManagerMy> kept = this;
    m_isLoading = true;
    while (!m_requests.empty()) {
        std::vector<Value>& sounds = m_requests.front().sounds;
        if (!sounds.empty()) {
            const Value sound = sounds.front();
            sounds.erase(sounds.begin());
            if (!loadOne(sound))
                return;
        } else {
            const Function callback = m_requests.front().callback;
            m_requests.pop_front();
            if (callback)
                Device::current().guard([&] { callback(); });
        }
    }
    m_isLoading = false;
}

// False when the file comes later.
bool SoundManagerMy::loadOne(const Value& sound)
{
    if (sound.isAbsent())
        return true;
    const Text name = sound[0].text();
    Text folder = sound[1].text();
    if (!folder.isEmpty() && !folder.endsWith("/"))
        folder += "/";
    const std::string id = (folder + name).string();
    if (m_sounds.contains(id))
        return true;
    if (VertionVo::instance && VertionVo::instance->getVertion(name) > 0)
        if (const std::shared_ptr<Sound> stored = VertionVo::instance->getMP3(name)) {
            m_sounds[id] = stored;
            return true;
        }
    Files& files = Device::current().files();
    const std::optional<std::string> path = Files::inside(files.package(), DirPath.string() + "/" + id + ".mp3");
    if (!path) {
        keep(id, std::nullopt);
        return true;
    }
    files.readLater(*path, [self = Ref<SoundManagerMy>(this), id](const std::optional<std::string>& bytes) {
        if (self->isRetired())
            return;
        self->keep(id, bytes);
        self->load();
    });
    return false;
}

void SoundManagerMy::keep(const std::string& id, const std::optional<std::string>& bytes)
{
    std::shared_ptr<Sound>& sound = m_sounds[id];
    try {
        if (!bytes)
            throw Error("there is no such file");
        sound = Device::current().mixer().load(*bytes);
    } catch (const Error& error) {
        lastError = "sound " + id + ": " + error.what();
        warn({ lastError });
    }
}

void SoundManagerMy::removeSound(const Text& id)
{
    stopMusic(id);
    m_sounds.erase(id.string());
}

std::shared_ptr<Sound> SoundManagerMy::find(const Text& name) const
{
    const auto found = m_sounds.find(name.view());
    return found != m_sounds.end() ? found->second : nullptr;
}

void SoundManagerMy::playMusic(const Text& name, double vol, const Function& stopF, double, int loop, double fadeTime)
{
    const std::shared_ptr<Sound> sound = find(name);
    if (!sound) {
        if (stopF)
            stopF();
        return;
    }
    stopMusic(name);
    const double volume = vol > 0 ? vol : soundVal;
    const int times = stopF ? 1 : loop == endless ? 0 : std::max(0, loop) + 1;
    Channel& channel = play(name, sound, fadeTime > 0 ? 0 : volume, times);
    if (fadeTime > 0)
        channel.fade(volume, fadeTime);
    if (stopF)
        channel.onEnd = [stopF] { stopF(); };
}

void SoundManagerMy::playSound(const Text& name, double vol)
{
    std::shared_ptr<Sound> sound = find(name);
    if (!sound)
        sound = find(name.slice(name.lastIndexOf("/") + 1));
    const double volume = vol > 0 ? vol : soundVal;
    if (sound && volume > 0)
        play(name, sound, volume, 1);
}

Channel& SoundManagerMy::play(const Text& name, const std::shared_ptr<Sound>& sound, double volume, int times)
{
    std::erase_if(m_playing, [](const auto& entry) { return !entry.second->isPlaying(); });
    const Playing playing = { .times = times, .volume = volume };
    return *m_playing.emplace(name.string(), Device::current().mixer().play(sound, playing))->second;
}

void SoundManagerMy::stopMusic(const Text& name, double fadeTime)
{
    const auto [first, last] = m_playing.equal_range(name.view());
    for (auto entry = first; entry != last; ++entry)
        entry->second->stop(fadeTime);
}

void SoundManagerMy::stopAll()
{
    for (const auto& [name, channel] : m_playing)
        channel->stop();
}

void SoundManagerMy::setVol(double vol, const Text& name)
{
    if (!name)
        return Device::current().mixer().volume(vol);
    const auto [first, last] = m_playing.equal_range(name.view());
    for (auto entry = first; entry != last; ++entry)
        entry->second->volume(vol);
}

void SoundManagerMy::mute(bool isMute)
{
    m_isMute = isMute;
    setVol(isMute ? 0 : soundVal);
}
