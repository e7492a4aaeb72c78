#include "ui/Tools/Announcement.h"

#include "assets/EmbeddedLibrary.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "ui/classic/LayerManager.h"
#include "ui/classic/MyMouseEvent.h"

#include <deque>

REFLECT(Announcement, Object, show);

static std::deque<Text> unread;
static Ref<Announcement> shown;
static const Statics statics(Lifetime::Restart, unread, shown);

void Announcement::show(const Text& html)
{
    unread.push_back(html);
    if (!shown)
        showNext();
}

void Announcement::showNext()
{
    shown = nullptr;
    if (unread.empty())
        return;
    const Text html = std::move(unread.front());
    unread.pop_front();
    shown = make<Announcement>(html);
}

void Announcement::construct(const Text& html)
{
    m_banner = EmbeddedLibrary::create("__MC_GonggaoAni");
    const Ref<SwfSprite> box = m_banner->getSprite("mc");
    const Ref<TextField> text = box->getTextField("tx");
    text->isHtmlText(true);
    text->text(html);
    box->getChildByName("_back")->height(20 + text->textHeight());
    LayerManager::getInstence()->topLayer->addChild(m_banner);
    if (auto* clip = dynamic_cast<SwfMovieClip*>(m_banner.get())) {
        clip->loop = false;
        clip->completeFunction = bind<&Announcement::onShown>(this);
    } else {
        onShown();
    }
}

void Announcement::onShown()
{
    MyMouseEvent::keep(m_banner);
    m_banner->addEventListener(MouseEvent::MOUSE_DOWN, bind<&Announcement::destroyF>(this));
    m_timeOut = Config::NowGpu->clock->delayCall(bind<&Announcement::destroyF>(this), stay, {});
}

void Announcement::destroyF()
{
    const Ref<Announcement> kept(this);
    if (Config::NowGpu)
        Config::NowGpu->clock->removeByID(m_timeOut);
    if (const Ref<SwfSprite> banner = std::exchange(m_banner, nullptr))
        banner->removeFromParent(true);
    retire();
    if (shown == this)
        showNext();
}
