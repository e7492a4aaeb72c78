#include "Games/Models/views/heroes/TezhiAni_food.h"

#include "Games/Models/views/heroes/HeadIconModel.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "display/text/text_field.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManagerOne.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/TmpMovieClip.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/Tool_ViewFit.h"

#include <deque>

REFLECT(TezhiAni_food, Object, onShowOne, entry, startFrame, end);

static std::deque<Ref<TezhiAni_food>> queue;
static Ref<MainManagerOne> frames; // The queue's frame events, while it holds anything.
static const Statics untilRestart(Lifetime::Restart, queue, frames);
static double secondsBetween = 0;
static const Statics forTheRun(Lifetime::Run, secondsBetween);

int TezhiAni_food::gap()
{
    if (secondsBetween <= 0) {
        const Value seconds = SData_Other::getInstance()->Dic["特质动画间隔"];
        secondsBetween = seconds ? seconds.number() : 0.8;
    }
    return static_cast<int>(secondsBetween * Config::playSpeedTrue);
}

void TezhiAni_food::onShowOne(const Value& entry)
{
    const int now = MainManager::getInstence()->Time;
    const int between = gap();
    if (!frames) {
        frames = make<MainManagerOne>();
        frames->addEnterFrameFun([] { onFrame(); });
    }
    const int frame = queue.empty() ? now : std::max(now, queue.back()->startFrame + between);
    queue.push_back(make<TezhiAni_food>(entry, frame));
    if (frame == now)
        queue.back()->start();
}

void TezhiAni_food::construct(const Value& what, int frame)
{
    entry = what;
    startFrame = frame;
}

void TezhiAni_food::onFrame()
{
    std::erase_if(queue, [](const Ref<TezhiAni_food>& notice) { return notice->end; });
    const int now = MainManager::getInstence()->Time;
    for (const Ref<TezhiAni_food>& notice : std::deque(queue))
        if (notice->startFrame <= now)
            notice->start();
    if (queue.empty())
        std::exchange(frames, nullptr)->destroyF();
}

void TezhiAni_food::start()
{
    if (std::exchange(m_hasStarted, true))
        return;
    const Text type = entry["type"].toText();
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_Default", "mc_" + type);
    if (!clip) {
        AlertSmall::showF(entry["role"]["Name"].toText() + "的[" + type + "]特质影响食物");
        end = true;
        return;
    }
    fill(clip);
    const Ref<TmpMovieClip> player = make<TmpMovieClip>(clip, [notice = Ref(this)] { notice->end = true; });
    LayerGpuManager::instance->LayerTop->addChild(player);
    player->touchable(false);
    Tool_ViewFit::onWindowFitScreen(player, 2);
}

void TezhiAni_food::fill(const Ref<SwfSprite>& clip)
{
    const Ref<SwfSprite> content = dynamic_cast<SwfSprite*>(clip->getChildAt(0).get());
    if (!content)
        return;
    if (const Ref<TextField> text = content->getTextField("tx_name"))
        text->text(entry["value"].toText());
    if (const Ref<SwfSprite> head = content->getSprite("head"))
        make<HeadIconModel>(entry["role"], head); // The head goes with the clip.
}
