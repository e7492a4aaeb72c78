/*
 * Shows one short-lived number over a fighter. The constructing call loads the clip, takes a start
 * and a leap from the fighter if there is one, and then picks word, colour and motion from the
 * value. After that each enterF plays one frame and lets the leap carry the sprite, until the clip
 * is complete and the number disposes of itself.
 */
#include "Games/Fights/Stage/FIght_HurtHp.h"

#include "Games/Fights/Fight_Role.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/ImageNum.h"
#include "ui/MyView/MyViewNumsController.h"

REFLECT(FIght_HurtHp, Sprite, enterF, end);

namespace {

struct Look {
    const char* key;
    const char* word; // The word in front of the number, or in its place.
    // A negative colour leaves the number's own colour as it is.
    int color;
};
constexpr Look looks[]
    = { { "闪避", "闪", -1 }, { "回复HP", "", 0x008000 }, { "回复MP", "", 0x0000FF }, { "暴击", "暴", 0xFF0000 } };

} // namespace

FIght_HurtHp::FIght_HurtHp() = default;
FIght_HurtHp::~FIght_HurtHp() = default;

void FIght_HurtHp::construct(const Value& value, Fight_Role* role)
{
    touchable(false);
    m_clip = MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf("SWF_FightView", "mc_HurtHP"));
    if (!m_clip)
        return dispose();
    addChild(m_clip);
    m_clip->fps(30);
    m_number = make<MyViewNumsController>(m_clip->MC, nullptr, "SWF_FightView");
    // This comes before say, which may overwrite parts of the leap chosen here.
    if (role)
        startFrom(*role);
    say(value);
}

void FIght_HurtHp::startFrom(const Fight_Role& role)
{
    m_leap = Leap::any();
    x(role.Role_x);
    y(role.Role_z - role.RoleHeight / 2.0);
    if (role.camp != 1)
        return;
    m_leap.vx = -m_leap.vx; // The number flies away from the enemy.
    if (const Ref<ImageNum> number = m_number->getNum("num_hp"))
        number->setValue("对齐", "右");
}

void FIght_HurtHp::say(const Value& value)
{
    const Ref<ImageNum> number = m_number->getNum("num_hp");
    Value shown = value;
    // The first key found wins, and a plain number matches none and is shown as it is. {"闪避":
    // true} gives "闪" alone, {"暴击": 120} gives "暴120".
    for (const Look& look : looks)
        if (const Value amount = value[look.key]; !amount.isAbsent()) {
            shown = look.word + (amount.isBoolean() ? Text("") : amount.toText());
            if (number && look.color >= 0)
                number->setValue("颜色", look.color);
            const bool isCritical = look.key == std::string_view("暴击");
            m_leap.vx = isCritical ? 1 : 0;
            if (isCritical) {
                // A critical hit gets half the vertical acceleration and half the frame rate, 15
                // instead of 30.
                m_leap.ay /= 2;
                m_clip->fps(15);
            }
            break;
        }
    if (number)
        number->showF(shown);
}

void FIght_HurtHp::dispose()
{
    // Holds the object until the end of the method, since the calls below may let go of the last
    // other reference.
    const Ref<FIght_HurtHp> kept = this;
    end = true;
    destroy(m_number, m_clip);
    Sprite::dispose();
    retire();
}

void FIght_HurtHp::keepOff(const FIght_HurtHp& other)
{
    constexpr double height = 36;
    // Only a number that has not moved yet, at the same x and less than 36 away in height, gets in
    // the way. With both at y 200, this one goes to 164.
    if (!other.m_isNew || other.x() != x() || std::abs(other.y() - y()) >= height)
        return;
    y(other.y() - height);
    // With the same leap both numbers move alike and keep their distance.
    m_leap = other.m_leap;
}

void FIght_HurtHp::enterF()
{
    if (end)
        return;
    if (m_clip->isComplete())
        return dispose();
    m_clip->enterPlayF();
    m_isNew = false;
    m_leap.carry(*this);
}
