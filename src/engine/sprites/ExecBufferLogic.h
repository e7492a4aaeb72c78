// What buffers do at once: a stun, which ends by itself, and a body that blows do not stop.

#pragma once

#include "object/class.h"

class QGameSprite;

class ExecBufferLogic final : public Object {
public:
    void construct(const Ref<QGameSprite>& sprite);
    void start(const Value& row); // { var: "眩晕" or "霸体", numTime: milliseconds }
    void stop();

    Ref<Map> bufferObj = record(); // { time, execTime } by the names of what lasts.

private:
    void end();

    QGameSprite* m_sprite = nullptr;
    int m_timer = 0;
};

template <>
Class& classOf<ExecBufferLogic>();
