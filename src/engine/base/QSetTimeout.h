// The engine's clock. Its time stands still with the display, and may run faster or slower than that of the wall.

#pragma once

#include "display/animation_clock.h"

class GpuDisplay;

class QSetTimeout final : public Object, public Animated {
public:
    static Ref<QSetTimeout> instance;
    static Ref<QSetTimeout> getInstance();
    static void dispose(); // The next one begins with the time of the wall again.

    void construct();

    // Milliseconds of this clock. These give a number by which to clear them; 0 for a function that is not set.
    int setTimeout(const Function&, double delay, Arguments);
    int setInterval(const Function&, double delay, Arguments); // Calls once a frame at most; missed calls follow.
    void clearTimeout(const Value& id);
    void clearInterval(const Value& id);

    double getNow() const { return now; } // Milliseconds since 1970.
    double timeScale() const { return _timeScale; }
    void timeScale(double scale) { _timeScale = scale; }
    void stop() { _isStop = true; }
    void play() { _isStop = false; }
    void stopTimeout(); // Stops, and leaves the display's clock.
    void startTimeout();

    void advanceTime(double seconds) override;

    double now = 0;
    int timeoutNum = 1; // The last number given.
    double _timeScale = 1;
    bool _isStop = false;

private:
    struct Entry {
        int id;
        double time; // The time when it is due.
        double delay;
        Function closure;
        std::vector<Value> para;
    };
    int add(std::vector<Entry>&, const Function&, double delay, Arguments);
    void follow(); // Joins the clock of the present display.

    std::vector<Entry> m_timeouts; // The oldest first.
    std::vector<Entry> m_intervals;
    Ref<GpuDisplay> m_display;
};

template <>
Class& classOf<QSetTimeout>();

inline double engineTime() { return QSetTimeout::getInstance()->getNow(); } // Now, in milliseconds of this clock.
