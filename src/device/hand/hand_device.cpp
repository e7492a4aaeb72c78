/*
 * Runs a device frame by frame at the caller's word and lets the caller play the world around it:
 * window size, focus, clock, disk, graphics context and file dialog. deliverWork() waits for each
 * kind of background work before it delivers the results, so that a frame doesn't depend on the
 * speed of threads. Calls that the game makes to the outside are recorded, and answered from what
 * the caller has set.
 */
#include "device/hand/hand_device.h"

#include "device/background.h"
#include "device/hand/framebuffer.h"
#include "device/hand/hand_files.h"
#include "device/hand/hand_network.h"
#include "device/worker_thread.h"
#include "object/random.h"

HandDevice::HandDevice() : HandDevice(Options()) { }

HandDevice::HandDevice(const Options& options)
    : HandDevice(options, std::make_unique<HandFiles>(options.package, options.storage))
{
}

HandDevice::HandDevice(const Options& options, std::unique_ptr<HandFiles> files)
    : DesktopDevice(options.date, std::move(files), ""),
      m_handFiles(static_cast<HandFiles&>(this->files())),
      m_width(options.width),
      m_height(options.height),
      m_hasGpu(options.hasGpu),
      m_isHurried(options.isHurried)
{
    // m_network owns the object through a more general type, so the plain pointer is kept for
    // settle().
    auto network = std::make_unique<HandNetwork>(*this);
    m_handNetwork = network.get();
    m_network = std::move(network);
    Random::seed(options.seed);
    if (m_hasGpu)
        Framebuffer::current().resize(m_width, m_height);
}

void HandDevice::step(int frames)
{
    for (; frames > 0; --frames)
        runFrame(++m_frame);
}

void HandDevice::run()
{
    // exit() lets the current frame finish. One that came before run() has no effect, as the flag
    // is set here.
    for (m_isRunning = true; m_isRunning;)
        step();
}

void HandDevice::deliverWork()
{
    // Work that the callbacks of the files start in the background or the workers is still waited
    // for below. Files that later callbacks ask for are left for the next call.
    m_handFiles.wait();
    m_handFiles.poll();
    m_background->wait();
    m_background->deliver(*this);
    m_workers->wait();
    m_workers->deliver();
    m_handNetwork->settle();
}

void HandDevice::resize(int width, int height)
{
    m_width = width;
    m_height = height;
    if (m_hasGpu)
        Framebuffer::current().resize(width, height);
    tell(onResize);
}

void HandDevice::activate(bool isActive)
{
    if (std::exchange(m_isActive, isActive) != isActive)
        tell(onActive, isActive);
}

void HandDevice::turnClock(double milliseconds) { m_startDate += milliseconds; }

void HandDevice::loseContext()
{
    // The context is renewed first, so that whoever hears of the loss can already create things in
    // the new one.
    if (m_hasGpu)
        Framebuffer::current().loseContext();
    tell(onContextLost);
}

void HandDevice::fillDisk(bool isFull, int writesLeft)
{
    m_handFiles.wait(); // Files that were written earlier found room.
    // With isFull and writesLeft 2, two more writes succeed and the third fails.
    m_handFiles.writesLeft = isFull ? writesLeft : HandFiles::unlimited;
}

void HandDevice::failReads(const std::string& ending, int count)
{
    m_handFiles.unreadable = ending;
    m_handFiles.failuresLeft = count;
}

unsigned HandDevice::framebuffer() const { return m_hasGpu ? Framebuffer::current().id() : 0; }

void HandDevice::RecordingWebView::open(const std::string& address, int x, int y, int width, int height)
{
    addresses.push_back(address);
    isOpen = true;
    if (!shown)
        return;
    // Passed on at each opening, since webView() may have put another view in `shown`.
    shown->onNavigate = onNavigate;
    shown->onFailure = onFailure;
    shown->open(address, x, y, width, height);
}

void HandDevice::RecordingWebView::close()
{
    isOpen = false;
    if (shown)
        shown->close();
}

std::optional<std::string> HandDevice::callNative(const std::vector<std::string>& arguments)
{
    nativeCalls.push_back(arguments);
    return answerNative ? answerNative(arguments) : DesktopDevice::callNative(arguments);
}

void HandDevice::chooseFile(const std::string&, const std::vector<std::string>&, const std::string&,
    std::function<void(std::optional<std::string> path)> callback)
{
    // chosenFile is read when the timer fires, so it may still be set after the game has asked.
    m_choice = after(0, [this, callback = std::move(callback)] { callback(chosenFile); });
}
