#include "engine/server/workers/IOSWorkerTest.h"

#include "device/deflate.h"
#include "device/device.h"
#include "device/http_transfers.h"
#include "device/local_files.h"
#include "engine/server/workers/RawPicture.h"
#include "engine/server/workers/qr_code.h"
#include "object/numbers.h"

#include <algorithm>
#include <cmath>

void IOSWorkerTest::receive(const Plain& message)
{
    const Plain none;
    const bool isPair = message.kind == Plain::Kind::List && message.items.size() == 2;
    const Plain& value = isPair ? message.items[1] : none;
    const std::string operation = isPair ? message.items[0].text : message.text;
    log({ "收到操作：", operation });
    try {
        if (operation == "加载文件")
            load(value);
        else if (operation == "保存PNG")
            savePicture(value);
        else if (operation == "压缩二进制")
            pack(value);
        else if (operation == "解析二维码")
            readCode(value);
        else if (operation == "转换为MP3")
            convertSound(value);
        else if (operation == "json")
            answer("json", Plain(value["str"].text, Plain::Kind::Json));
        else
            log({ "Worker收到未知的控制：", operation });
    } catch (const std::exception& error) {
        log({ "Worker报错！", error.what() });
    }
}

// Answers

void IOSWorkerTest::answer(const char* event, Plain value) const
{
    send(std::vector<Plain>{ event, std::move(value) });
}

static std::string written(const Plain& value)
{
    std::string all;
    switch (value.kind) {
    case Plain::Kind::Null:
        return "NULL";
    case Plain::Kind::True:
        return "true";
    case Plain::Kind::False:
        return "false";
    case Plain::Kind::Number:
        return numberToString(value.number);
    case Plain::Kind::List:
        for (const Plain& item : value.items)
            all += (all.empty() ? "" : ",") + written(item);
        return "[" + all + "]";
    case Plain::Kind::Record:
        for (const auto& [key, entry] : value.entries)
            all += (all.empty() ? "" : ",") + key + "=" + written(entry);
        return "{" + all + "}";
    default:
        return value.text;
    }
}

void IOSWorkerTest::log(const std::vector<Plain>& pieces) const
{
    std::string line;
    for (const Plain& piece : pieces)
        line += (&piece == pieces.data() ? "" : "   ") + written(piece);
    answer("Log", line);
}

// Files and pictures

std::shared_ptr<const std::string> IOSWorkerTest::bytesOf(const Plain& value) const
{
    if (value.isBytes())
        return std::make_shared<const std::string>(value.text);
    return value.isText() ? shared(value.text) : nullptr;
}

void IOSWorkerTest::load(const Plain& value)
{
    const std::string& path = value["url"].text;
    if (path.empty())
        return log({ "加载文件参数错误！" });
    std::optional<std::string> bytes = path.starts_with("http://") || path.starts_with("https://")
        ? HttpTransfers::loadWhole(path, [this] { return !isStopped(); })
        : LocalFiles::readWhole(path);
    answer("加载文件结果", bytes ? Plain(std::move(*bytes), Plain::Kind::Bytes) : Plain());
}

void IOSWorkerTest::savePicture(const Plain& value)
{
    const std::string& path = value["url"].text;
    const auto bytes = bytesOf(value["bd"]);
    const std::optional<RawPicture> picture = bytes ? RawPicture::read(*bytes) : std::nullopt;
    if (path.empty() || !picture)
        return log({ "保存PNG操作参数错误！" });
    const auto isWanted = [this] { return !isStopped(); };
    const auto number = [&](const char* key, int usual) {
        return value[key].kind == Plain::Kind::Number ? toInt32(value[key].number) : usual;
    };
    const std::string format = value["格式"].text.empty() ? "png" : value["格式"].text;
    try {
        const std::string file = format == "png" ? picture->toPng(value["压缩"].kind == Plain::Kind::True, isWanted)
            : format == "jpegXR"                 ? picture->toJpegXr(number("压缩率", 20), isWanted)
                                                 : picture->toJpeg(std::clamp(number("质量", 80), 1, 100), isWanted);
        if (!isWanted())
            return;
        LocalFiles::writeWhole(path, file);
        answer("保存图片结果", true);
    } catch (const std::exception& error) {
        answer("保存图片结果", error.what());
    }
}

void IOSWorkerTest::pack(const Plain& value)
{
    answer("压缩二进制结果", Plain(deflate(value.text), Plain::Kind::Bytes));
}

void IOSWorkerTest::readCode(const Plain& value)
{
    const auto bytes = bytesOf(value["bd"]);
    const std::optional<RawPicture> picture = bytes ? RawPicture::read(*bytes) : std::nullopt;
    if (!picture) {
        log({ "二维码解析报错:bitmapData错误" });
        return answer("二维码解析结果", {});
    }
    const auto look = [this](const std::function<void()>& action) {
        const auto held = hold(); // The reader has tables that go with the program.
        if (!isStopped())
            action();
        return !isStopped();
    };
    try {
        if (const std::string text = readQrCode(*picture, look); !text.empty())
            answer("二维码解析结果", text);
    } catch (const std::exception& error) {
        log({ "二维码解析报错:", error.what() });
        answer("二维码解析结果", {});
    }
}

// Sounds

void IOSWorkerTest::convertSound(const Plain& value)
{
    const Plain& name = value["name"];
    const auto isKnown = [&](const Sound& sound) { return written(sound.name) == written(name); };
    if (std::ranges::none_of(m_sounds, isKnown))
        m_sounds.push_back({ name, value["byte"].text, value["压缩"].kind == Plain::Kind::True });
}

bool IOSWorkerTest::proceed()
{
    if (m_sounds.empty())
        return false;
    if (!m_encoder) {
        m_start = Device::stopwatch();
        m_encoder = std::make_unique<Mp3Encoder>(std::move(m_sounds.front().samples));
    }
    if (!m_encoder->proceed())
        finishSound();
    return !m_sounds.empty();
}

void IOSWorkerTest::finishSound()
{
    const Sound sound = std::move(m_sounds.front());
    m_sounds.pop_front();
    const std::unique_ptr<Mp3Encoder> encoder = std::move(m_encoder);
    log({ "MP3转换耗时： ", std::round(Device::stopwatch() - m_start) });
    std::string bytes = sound.isPacked ? deflate(encoder->bytes) : std::move(encoder->bytes);
    answer("MP3转换结果", std::vector<Plain>{ sound.name, Plain(std::move(bytes), Plain::Kind::Bytes) });
}
