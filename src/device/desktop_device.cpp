#include "device/desktop_device.h"

#include "device/sound_mixer.h"

#include <sys/utsname.h>

DesktopDevice::DesktopDevice(double startDate, std::unique_ptr<Files> files, const std::string& keyFile)
    : Device(startDate),
      m_secrets(*files, files->storage() + "/secrets", keyFile.empty() ? files->storage() + "/secrets/key" : keyFile)
{
    // Only now may `files` be moved from, as the initialisers above still read it.
    m_files = std::move(files);
    m_mixer = std::make_unique<SoundMixer>(*this);
}

std::string DesktopDevice::systemName() const
{
    utsname system;
    return ::uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "Linux";
}

void DesktopDevice::MissingWebView::open(const std::string& address, int, int, int, int)
{
    // The timer lets open() return before onFailure is called, and gives close() something to
    // stop.
    m_failure = current().after(
        0, [this, address] { current().tell(onFailure, "Can't show " + address + ": there is no web view"); });
}
