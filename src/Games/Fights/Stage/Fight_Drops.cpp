/*
 * Shows one dropped thing with its name, and runs its short life on a frame timer of its own. The
 * picture and text are chosen from the kind of the item; then the hop is set up and the timer
 * starts. enterF counts the frames, and the last one disposes of the sprite. An item without a
 * picture leaves an empty sprite with no timer.
 */
#include "Games/Fights/Stage/Fight_Drops.h"

#include "assets/MySourceManager.h"
#include "display/text/text_field.h"
#include "object/random.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_Drops, Sprite, Data, ico);

static constexpr int framesToHop = 30, framesToRest = 30, framesToFade = 30;

void Fight_Drops::construct(const Ref<GameObjectModel>& item, int sx, int sy, int line)
{
    Data = item;
    touchable(false);
    if (!Data || !showThing(line))
        return;
    x(sx);
    m_hops = make<MyEffect_DropItem>();
    // Subtracting 15 lets the thing hop to either side.
    m_hops->initialize(Random::below(30) - 15, sy, 0.5, 0.4);
    m_hops->setTarget(this);
    m_frames = make<MainManagerOne>();
    m_frames->addEnterFrameFun(bind<&Fight_Drops::enterF>(this));
}

void Fight_Drops::dispose()
{
    // enterF calls this from the timer that is destroyed here, so the object must stay alive until
    // the end.
    const Ref<Fight_Drops> kept = this;
    destroy(m_frames, m_hops, ico);
    Data = nullptr;
    Sprite::dispose();
    retire();
}

// The first kind that fits decides picture and words. False means that no picture was found, and
// nothing has been added.
bool Fight_Drops::showThing(int line)
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    const Text amount = numberToString(Data->Num);
    Text words;
    if (Data->Type == "金币") {
        ico = assets->getImgFromSwf("SWF_FightView", "img_金币");
        words = "x" + amount;
    } else if (Data->wea) {
        ico = assets->getImgFromSwf("SWF_IconWea", Data->getURL());
        words = Data->wea->Name;
    } else if (Data->arm) {
        ico = assets->getImgFromSwf("SWF_IconArm", Data->getURL());
        words = Data->arm->Name;
    } else if (Data->item) {
        ico = assets->getImgFromSwf("SWF_IconItem", Data->getURL());
        words = Data->item->Name + " x" + amount;
    }
    if (!ico)
        return false;
    ico->x(-ico->width() / 2);
    addChild(ico);
    const Ref<TextField> text = make<TextField>(150, 20, words, TextFormat{ .size = 16, .color = 0xFFFFFF });
    // Half of the width of 150, which centres the text box over the picture.
    text->x(-75);
    text->y(-18 - 20 * line);
    addChild(text);
    return true;
}

void Fight_Drops::enterF()
{
    ++m_count;
    // The sideways way is spread evenly, so frame 15 of 30 is halfway. Frames 31 to 60 match
    // neither branch and are the rest; from 61 to 90 a thirtieth of the opacity goes each time.
    if (m_count <= framesToHop)
        m_hops->x(m_hops->endOffsetX() * static_cast<double>(m_count) / framesToHop);
    else if (m_count > framesToHop + framesToRest)
        alpha(alpha() - 1.0 / framesToFade);
    if (m_count >= framesToHop + framesToRest + framesToFade)
        dispose();
}
