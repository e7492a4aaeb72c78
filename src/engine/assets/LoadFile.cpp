#include "engine/assets/LoadFile.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/assets/BytearrayToDisplay.h"
#include "engine/base/DebugWindow.h"
#include "engine/base/Log.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "shell/Config.h"

#include <cmath>

REFLECT(
    LoadFile, Object, NO_EXISTS, READ_SUCCESS, IO_ERROR, load, loadApplicationPath, loadTmpApplicationPath, cancelLoad);

static Text inside(const Text& directory, const Text& path)
{
    const std::string_view name = path.view().substr(path.startsWith("/") ? 1 : 0);
    const std::optional<std::string> whole = Files::inside(directory, name);
    return whole ? Text(*whole) : Text();
}

void LoadFile::loadApplicationPath(const Text& filePath, const Function& loadRet, const Value& cs, bool isLoadBinary)
{
    m_isOfStorage = false;
    load(inside(Util::applicationDirectoryPath, filePath), loadRet, cs, isLoadBinary);
}

void LoadFile::loadTmpApplicationPath(const Text& filePath, const Function& loadRet, const Value& cs, bool isLoadBinary)
{
    m_isOfStorage = true;
    load(inside(Util::tmpDirectoryPath, filePath), loadRet, cs, isLoadBinary);
}

void LoadFile::load(const Text& filePath, const Function& loadRet, const Value& cs, bool isLoadBinary)
{
    m_requests.push_back({ filePath, loadRet, cs, isLoadBinary });
    begin();
}

void LoadFile::begin()
{
    if (m_isReading || m_requests.empty())
        return;
    m_isReading = true;
    const Text path = m_requests.front().path;
    Log::debug("读取文件:" + path.replaced("/", Util::separator.view()));
    m_start = Device::stopwatch();
    const Function onRead = [self = Ref(this), round = m_round](const Value& bytes) {
        if (round == self->m_round)
            self->read(bytes);
    };
    if (path && Util::getFileByteArraySync && Util::getFileByteArraySync(path, onRead))
        return;
    const std::optional<std::string> packaged = path
        ? Files::inside(Device::current().files().package(), path.view().substr(path.startsWith("/")))
        : std::nullopt;
    Device::current().files().readLater(packaged.value_or(""), [onRead](std::optional<std::string> bytes) {
        onRead(bytes ? Value(make<Bytes>(std::move(*bytes))) : Value(nullptr));
    });
}

void LoadFile::read(const Value& bytes)
{
    if (m_requests.front().isBinary || bytes.isAbsent())
        return finish(bytes);
    BytearrayToDisplay::loadBinaryData(bytes.as<Bytes>(), [self = Ref(this), round = m_round](const Value& picture) {
        if (round == self->m_round)
            self->finish(picture);
    });
}

void LoadFile::finish(const Value& result)
{
    const Request request = std::move(m_requests.front());
    m_requests.pop_front();
    m_isReading = false;
    const int code = result.isAbsent() ? IO_ERROR : READ_SUCCESS;
    Log::debug("读取状态:" + Value(code).toText());
    Log::debug("加载所用时间:" + Value(std::round(Device::stopwatch() - m_start)).toText());
    if (code == IO_ERROR && Util::isAutoShowDebug && !m_isOfStorage && Config::mStage)
        DebugWindow::getInstance()->show();
    tell(request.callback, { code, result, request.value });
    begin();
}

void LoadFile::cancelLoad()
{
    ++m_round;
    m_requests.clear();
    m_isReading = false;
    if (Util::cancelSyncLoad)
        Util::cancelSyncLoad();
    BytearrayToDisplay::cancelLoad();
}
