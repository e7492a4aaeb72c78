#include "device/desktop_device.h"

#include <sys/utsname.h>

DesktopDevice::DesktopDevice(double startDate, std::unique_ptr<Files> files, const std::string& keyFile)
    : Device(startDate),
      m_secrets(*files, files->storage() + "/secrets", keyFile.empty() ? files->storage() + "/secrets/key" : keyFile)
{
    m_files = std::move(files);
}

std::string DesktopDevice::systemName() const
{
    utsname system;
    return ::uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "Linux";
}

void DesktopDevice::RecordingWebView::open(const std::string& address, int, int, int, int)
{
    addresses.push_back(address);
    isOpen = true;
}

std::optional<std::string> DesktopDevice::callNative(const std::vector<std::string>& arguments)
{
    nativeCalls.push_back(arguments);
    return std::nullopt;
}
