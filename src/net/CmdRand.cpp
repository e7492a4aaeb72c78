#include "net/CmdRand.h"

#include "object/statics.h"
#include "wire/sequence.h"

REFLECT(CmdRand, Object, getInstance, setSeed, next, seed, lastSeed);

static Ref<CmdRand> instance;
static const Statics statics(Lifetime::Run, instance);

Ref<CmdRand> CmdRand::getInstance()
{
    if (!instance)
        instance = make<CmdRand>();
    return instance;
}

void CmdRand::setSeed(int n) { m_state = lastSeed = n; }

int CmdRand::next()
{
    if (m_state == 0)
        return 0;
    lastSeed = m_state;
    do
        m_state = nextSequenceNumber(m_state);
    while (m_state == seed);
    return seed = m_state;
}
