#include "assets/Net_UpdataSource.h"

#include "device/device.h"
#include "display/bitmap.h"
#include "object/numbers.h"
#include "object/random.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/warn.h"

#include <cstdio>
#include <numeric>

REFLECT(Net_UpdataSource, Object, time超时);

static const Statics statics(Lifetime::Run, Net_UpdataSource::time超时);

static constexpr std::size_t mostSpeeds = 10;

Net_UpdataSource::~Net_UpdataSource() = default;

void Net_UpdataSource::construct(
    const Text& type, const Text& address, const Function& callback, double start, double end)
{
    m_type = type;
    m_callback = callback;
    m_start = start;
    m_end = end;
    m_lastTime = Device::current().runningTime();
    if (time超时 > 0 && MainManager::_instence) {
        m_framesLeft = static_cast<int>(time超时 * Config::playSpeedTrue);
        MainManager::_instence->addEnterFrameFun(bind<&Net_UpdataSource::onEnterFrame>(this));
    }
    if (type != "文本" && type != "byte" && type != "mp3" && type != "pic")
        return;
    // The number keeps caches on the way from answering.
    HttpRequest request{ .address = address.string() + "?A=" + numberToString(Random::next()) };
    const Ref<Net_UpdataSource> self(this);
    request.onProgress = [self](double loaded, double total) { self->onProgress(loaded, total); };
    request.onDone = [self](std::string body) {
        self->received = make<Bytes>(std::move(body));
        self->finish(self->read(self->received));
    };
    request.onFailure = [self](const std::string& reason) {
        warn({ reason });
        self->finish(nullptr);
    };
    try {
        m_transfer = Device::current().network().request(std::move(request));
    } catch (const Error& error) {
        warn({ error.what() });
        finish(nullptr);
    }
}

Value Net_UpdataSource::read(const Ref<Bytes>& bytes) const
{
    if (m_type == "文本")
        return bytes->text();
    if (m_type != "pic")
        return bytes;
    try {
        return Bitmap::decode(bytes->data);
    } catch (const Error&) {
        return nullptr;
    }
}

void Net_UpdataSource::onEnterFrame()
{
    if (m_framesLeft-- > 0)
        return;
    warn({ "下载超时" });
    finish(nullptr);
}

void Net_UpdataSource::onProgress(double loaded, double total)
{
    if (!MainManager::_instence || !MainManager::_instence->MEM)
        return;
    const double now = Device::current().runningTime();
    const double passed = std::max(now - std::exchange(m_lastTime, now), 1.0);
    m_speeds.push_back((loaded - std::exchange(m_lastLoaded, loaded)) * 1000 / (passed * 1024));
    if (m_speeds.size() > mostSpeeds)
        m_speeds.erase(m_speeds.begin());
    char speed[32];
    std::snprintf(speed, sizeof speed, "%.2f",
        std::accumulate(m_speeds.begin(), m_speeds.end(), 0.0) / static_cast<double>(m_speeds.size()));
    const double share = total > 0 ? std::min(loaded / total, 1.0) : 1;
    m_progress->items = { Text(speed), m_start + (m_end - m_start) * share };
    m_framesLeft = static_cast<int>(m_framesLeft + 1 + passed * Config::playSpeedTrue / 1000);
    MainManager::_instence->MEM->dispatchF("更新进度", m_progress);
}

void Net_UpdataSource::finish(const Value& result)
{
    const Ref<Net_UpdataSource> kept = this;
    if (MainManager::_instence)
        MainManager::_instence->removeEnterFrameFun(bind<&Net_UpdataSource::onEnterFrame>(this));
    if (m_transfer)
        std::exchange(m_transfer, nullptr)->close();
    const Function callback = std::exchange(m_callback, nullptr);
    retire();
    if (callback)
        callback(result);
}
