// One download of an update. The hub hears "更新进度" with a list: the speed in KB/s and the share done.

#pragma once

#include "object/bytes.h"

class Transfer;

class Net_UpdataSource final : public Object {
public:
    static inline int time超时 = 5; // Seconds without progress after which a download fails; 0: never.

    // Starts at once. Types: "文本" gives a Text, "byte" and "mp3" Bytes, "pic" a Bitmap. The callback gets null after
    // any failure. The shares that are told go from `start` to `end`.
    void construct(const Text& type, const Text& address, const Function& callback, double start = 0, double end = 1);
    ~Net_UpdataSource() override;

    Ref<Bytes> received; // What the callback's result was made of.

private:
    void onEnterFrame();
    void onProgress(double loaded, double total);
    void finish(const Value& result);
    Value read(const Ref<Bytes>&) const;

    Text m_type;
    Function m_callback;
    double m_start = 0;
    double m_end = 1;
    std::unique_ptr<Transfer> m_transfer;
    int m_framesLeft = 0;
    double m_lastTime = 0; // The time of the last progress, in milliseconds.
    double m_lastLoaded = 0;
    std::vector<double> m_speeds; // The latest speeds, oldest first.
    Ref<List> m_progress = list({ 0, 0 });
};

template <>
Class& classOf<Net_UpdataSource>();
