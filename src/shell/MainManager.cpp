#include "shell/MainManager.h"

#include "display/stage.h"
#include "object/finally.h"
#include "object/numbers.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MyPools.h"
#include "shell/MyTweenerManager.h"
#include "ui/classic/LayerManager.h"

REFLECT(MainManager, Object, _instence, getInstence, init, clearF, addEnterFrameFun, removeEnterFrameFun,
    add_delayFunction, remove_delayFunction, addStageUpFun, removeStageUpFun, MEM, MTM, Time, pause);

Ref<MainManager> MainManager::_instence;
static const Statics statics(Lifetime::Restart, [] {
    if (MainManager::_instence)
        MainManager::_instence->destroyF();
});

void DelayedCall::run() const
{
    if (value.isAbsent())
        function();
    else
        function(value);
}

MainManager::~MainManager() = default;

Ref<MainManager> MainManager::getInstence()
{
    if (!_instence)
        _instence = make<MainManager>();
    return _instence;
}

void MainManager::init(const Ref<Stage>& stage)
{
    MEM = make<MyEventManager>();
    MTM = make<MyTweenerManager>();
    m_stage = stage;
    if (!stage)
        return;
    LayerManager::getInstence()->init(stage);
    stage->addEventListener(Event::ENTER_FRAME, bind<&MainManager::onEnterFrame>(this));
}

void MainManager::destroyF()
{
    if (m_stage) {
        m_stage->removeEventListener(MouseEvent::MOUSE_UP, bind<&MainManager::onStageUp>(this));
        m_stage->removeEventListener(Event::ENTER_FRAME, bind<&MainManager::onEnterFrame>(this));
        m_stage = nullptr;
        LayerManager::getInstence()->destroyF();
    }
    m_stageUps.clear();
    if (MEM)
        std::exchange(MEM, nullptr)->destroyF();
    stopWork();
    MTM = nullptr;
    retire();
    _instence = nullptr; // The last reference may have been this one.
}

void MainManager::clearF()
{
    stopWork();
    MTM = make<MyTweenerManager>();
}

void MainManager::stopWork()
{
    m_functions.clear();
    m_delays.clear();
    if (MTM)
        MTM->stopAll();
    if (const Ref<MyPools> pools = MyPools::instance)
        pools->destroyF();
}

void MainManager::addEnterFrameFun(const Function& fun)
{
    std::erase(m_removals, fun);
    if (fun && std::ranges::find(m_functions, fun) == m_functions.end())
        m_functions.push_back(fun);
}

void MainManager::removeEnterFrameFun(const Function& fun)
{
    if (m_isInPass)
        m_removals.push_back(fun);
    else
        std::erase(m_functions, fun);
}

void MainManager::add_delayFunction(const Function& fun, double delay, const Value& val)
{
    if (!fun)
        return;
    remove_delayFunction(fun);
    const DelayedCall call{ fun, toUint32(delay), val };
    if (call.framesLeft == 0)
        call.run();
    else
        m_delays.push_back(call);
}

void MainManager::remove_delayFunction(const Function& f)
{
    for (DelayedCall& call : m_delays)
        if (!f || call.function == f)
            call = {};
}

void MainManager::addStageUpFun(const Function& f)
{
    if (m_stageUps.empty() && m_stage)
        m_stage->addEventListener(MouseEvent::MOUSE_UP, bind<&MainManager::onStageUp>(this));
    if (std::ranges::find(m_stageUps, f) == m_stageUps.end())
        m_stageUps.push_back(f);
}

void MainManager::removeStageUpFun(const Function& f)
{
    std::erase(m_stageUps, f);
    if (m_stageUps.empty() && m_stage)
        m_stage->removeEventListener(MouseEvent::MOUSE_UP, bind<&MainManager::onStageUp>(this));
}

void MainManager::onEnterFrame()
{
    if (pause || !Config::Active)
        return;
    ++Time;
    m_isInPass = true;
    const Finally leave([this] {
        m_isInPass = false;
        for (const Function& fun : std::exchange(m_removals, {}))
            std::erase(m_functions, fun);
        std::erase_if(m_delays, [](const DelayedCall& call) { return !call.function; });
    });
    // Functions that are added during the pass begin with the next one. A callback may also end everything.
    const std::size_t functions = m_functions.size(), delays = m_delays.size();
    for (std::size_t index = 0; index < std::min(functions, m_functions.size()); ++index) {
        const Function fun = m_functions[index];
        fun();
    }
    for (std::size_t index = 0; index < std::min(delays, m_delays.size()); ++index) {
        if (!m_delays[index].function)
            continue;
        if (m_delays[index].framesLeft > 0)
            --m_delays[index].framesLeft;
        else
            std::exchange(m_delays[index], {}).run();
    }
}

void MainManager::onStageUp()
{
    for (std::size_t index = m_stageUps.size(); index-- > 0;)
        if (index < m_stageUps.size()) {
            const Function fun = m_stageUps[index];
            fun();
        }
}
