// Sounds by name.

#include "engine/assets/AppLoadFile.h"
#include "engine/assets/QAssetManager.h"
#include "engine/assets/Util.h"
#include "object/statics.h"
#include "shell/warn.h"

static constexpr const char* commonSounds = "sounds";

static Ref<Map> streamed = record(); // The bytes of files, by their paths.
static const Statics statics(Lifetime::Run, [] { streamed = record(); });

Ref<QSound> Util::getSound(const Text& name, const Text& library)
{
    const Text chosen = library ? library : Text(commonSounds);
    const Ref<QSound> sound
        = PlaySound::soundOf(QAssetManager::getInstance()->getLibObj(chosen)["sObj"][name].as<Bytes>());
    if (!sound)
        warn({ "获取声音错误，声音没有找到 声音名:" + name + " 隶属库文件:" + chosen });
    return sound;
}

Ref<QSoundChannel> Util::playSound(const Text& name, const Text& library, int type, double position, double volume,
    const Text& group, const Function& finRet, const Ref<List>& finArgas, double startTime, double endTime, double eIn,
    double eOut)
{
    return PlaySound::playSound(
        getSound(name, library), type, position, volume, group, startTime, endTime, eIn, eOut, finRet, finArgas);
}

Ref<QSoundChannel> Util::playSoundFromPath(const Text& path, int type, double position, double volume,
    const Text& group, double startTime, double endTime, double eIn, double eOut)
{
    if (!streamed->has(path))
        if (const Ref<Bytes> file = AppLoadFile::getFileByteArray(path))
            streamed->set(path, file);
    return PlaySound::play(
        streamed->get(path).as<Bytes>(), position, type, volume, group, startTime, endTime, eIn, eOut);
}

void Util::playSoundFromStr(const Value& record, const Text& key)
{
    if (record[key].isText()) {
        const Ref<List> names = record[key].call("split", { ";" }).to<Ref<List>>();
        if (names->length() == 1)
            names->add(nullptr);
        record.set(key, names);
    }
    playSound(record[key][0].text(), record[key][1].text());
}
