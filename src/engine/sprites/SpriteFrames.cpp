#include "engine/sprites/SpriteFrames.h"

#include "device/device.h"
#include "engine/sprites/JumpLineLogic.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/sprites/flight.h"
#include "engine/world/effects/FireEffectLogic.h"

SpriteFrames::SpriteFrames(QGameSprite& sprite) : m_sprite(sprite) { }
SpriteFrames::~SpriteFrames() = default;

void SpriteFrames::leaveFrames(const Text& nextLabel)
{
    if (m_sprite.currPlayLabel() != nextLabel) {
        if (m_sprite.isCameraModify)
            m_sprite.cameraOut();
        m_sprite.zml->endS_xy();
    }
    m_sprite.endGlide();
    parentFrame = -1; // A label that begins again acts again.
    delayPlayHoldMove = 0;
    if (currType == untouchable)
        currType = unguarded;
    currSkill = nullptr;
    stopBurning();
    m_sprite.checkWorldCamera(false);
    isExecsoType = 0;
    delaySo = nullptr;
    clickGotoLabel = nullptr;
    isClickA = false;
}

void SpriteFrames::actOnFrame()
{
    const Ref<QGameSprite> kept = &m_sprite;
    m_sprite.showFrameInShadow();
    m_sprite.hidePictures();
    const Value zoom = m_sprite.getCurrFrameInfo()["镜头"];
    if (zoom && m_sprite.world() && m_sprite.isCameraFollow && m_sprite.isFollowCamera) {
        m_sprite.isCameraModify = true;
        m_sprite.cameraScale(zoom.number());
    }
    const Value frame = m_sprite.currFrameObj, entry = frame["scriptObj"];
    const int label = m_sprite.labelNumber();
    const auto isElsewhere = [&] { return label != m_sprite.labelNumber() || m_sprite.isDispose; };
    const bool isNew = !frame.isAbsent() && m_sprite.currentFrame() != parentFrame;
    if (isNew) {
        parentFrame = m_sprite.currentFrame();
        m_sprite.areaHandle(frame["area"]);
        if (isElsewhere()) // A blow has led to another label, whose frame has acted by now.
            return;
        m_sprite.isBackDaijiArea = false;
        if (m_sprite.pastArr && !m_sprite.holdsByFrame())
            m_sprite.releaseAll();
        if (!entry.isAbsent())
            act(entry);
        if (isElsewhere())
            return;
    }
    const bool isOver = !aldObj.isAbsent() && entry == aldObj; // He has not landed since it acted.
    if (!powerFrameObject.isAbsent())
        goOnWithPower(entry);
    else if (isNew)
        throwHim(entry, nullptr);
    if (isNew && entry["isHit"] && !isOver && !isElsewhere()) {
        m_sprite.u_area = list();
        m_sprite.execAreas();
    }
}

void SpriteFrames::goOnWithPower(const Value& frameEntry)
{
    const double now = Device::current().now(); // The clip's frame and the flight's may be due at once.
    if (std::exchange(m_powerTime, now) == now)
        return;
    const Value next = powerFrameObject["curr"].integer();
    powerFrameObject.set("curr", next.number() + 1);
    throwHim(powerFrameObject[next], frameEntry);
}

// What the entry says, but for throws

void SpriteFrames::act(const Value& entry)
{
    if (entry["n_h"]) {
        if (m_sprite.isPlay())
            m_sprite.isHoleMovie = false;
        else
            delayPlayHoldMove = 1;
    }
    const Ref<QWorld> world = m_sprite.world();
    if (const Value shake = entry["shake"]; !shake.isAbsent() && world) {
        const auto number
            = [&](const char* key, double usual) { return shake[key].isAbsent() ? usual : shake[key].number(); };
        world->shake(static_cast<int>(number("num", 5)), m_sprite.timeScale(),
            world->formatPower(number("p", 0)) / world->bgScale(), number("s", 1.02));
    }
    if (entry["n_c"])
        currType = untouchable;
    if (entry["cameraIn"] && world && std::isnan(world->delayBackCamera)) {
        world->cameraScale(1.5, m_sprite.x(), m_sprite.y(), 0.05);
        m_sprite.cameraOutLater(m_sprite.isCameraFollow ? 1000 : 100);
    }
    if (const Text next = entry["c_t"].text(); next == "检测") {
        if (const Value waiting = std::exchange(delaySo, nullptr); !waiting.isAbsent())
            m_sprite.execSoFun(waiting);
        isExecsoType = 1;
    } else if (next) {
        clickGotoLabel = next;
        if (isClickA) {
            m_sprite.forceLabel(next);
            return;
        }
    }
    if (entry["c_e"] || entry["c_e_f"]) {
        isExecsoType = entry["c_e"] ? 0 : -1;
        clickGotoLabel = nullptr;
    }
    if (const Value begins = entry["o_info"]; !begins.isAbsent())
        begin(begins);
}

void SpriteFrames::begin(const Value& what)
{
    const Ref<QWorld> world = m_sprite.world();
    if (what["特效火"]) {
        checkFireEffect = true;
        burn();
    }
    if (what["跳界"] && m_sprite.isPerson()) {
        if (!jll)
            jll = make<JumpLineLogic>(Ref(&m_sprite));
        jll->jump();
        m_sprite.dispatchEventWith(EVENT_JUMP_LINE);
    }
    if (what["停特效火"])
        stopBurning();
    if (what["声波"] && world && m_sprite.parent()) {
        const Point head{ m_sprite.x(), m_sprite.y() - m_sprite.height() };
        world->soundWave(world->globalToLocal(m_sprite.parent()->localToGlobal(head)), 200);
    }
    if (const Text skill = what["技能"].text())
        currSkill = skill;
}

void SpriteFrames::burn()
{
    if (!checkFireEffect || !m_sprite.world() || !(m_sprite.jumpY() > m_sprite.world()->MIN_JUMP_FIRE()))
        return;
    checkFireEffect = false;
    if (!fel)
        fel = make<FireEffectLogic>(Ref(&m_sprite));
    fel->timeScale(m_sprite.timeScale());
    fel->start();
}

void SpriteFrames::stopBurning()
{
    checkFireEffect = false;
    if (fel)
        fel->stop();
}

void SpriteFrames::forgetFrames()
{
    if (const Ref<FireEffectLogic> fire = std::exchange(fel, nullptr))
        fire->dispose();
}

// Throws

void SpriteFrames::throwHim(const Value& entry, const Value& frameEntry)
{
    if (entry.isAbsent() || (!aldObj.isAbsent() && entry == aldObj))
        return;
    if (entry["ald"])
        aldObj = entry;
    const Ref<QWorld> world = m_sprite.world();
    const auto number = [](const Value& value) { return value ? value.number() : 0; };
    if (!world || (entry["px"].isAbsent() && entry["py"].isAbsent()))
        return shift(entry);

    const double power = world->powerScale();
    const Value physics = entry["p_o"], by = frameEntry.isAbsent() ? entry : frameEntry;
    const Ref<Map> motion = record({ { "px", number(entry["px"]) * power }, { "py", number(entry["py"]) * power },
        { "gravity", physics["gravity"].isAbsent() ? world->gravity() : physics["gravity"].number() * power },
        { "force", physics["force"].isAbsent() ? world->force : physics["force"].number() * power },
        { "sx", number(by["sx"]) * power }, { "sy", number(by["sy"]) * power }, { "sye", by["sye"] } });
    if (!m_sprite.isFly())
        m_sprite.jumpY(motion->get("py").number());
    m_sprite.moveToX(m_sprite.x() + motion->get("px").number() * m_sprite.gameDirection());
    if (entry["ar"] && m_sprite.pivotX() != 0) { // He turns around his rear end.
        const double before = m_sprite.pivotX() * m_sprite.realScale();
        m_sprite.rotation(0);
        m_sprite.pivotX(0);
        m_sprite.moveToX(m_sprite.x() - before * m_sprite.gameDirection());
    }
    m_sprite.dispatchEventWith(EVENT_POWER_LISTENER, false, motion);
    if (entry["ap"] && !targetMovePoint.isAbsent())
        aim(motion);
    if (motion->get("px") == 0 && motion->get("py") == 0)
        return;
    m_sprite.d_label = entry["d_label"].isAbsent() ? Text("空中") : entry["d_label"].text();
    m_sprite.zml->setMoveObj(motion, 0.5, static_cast<bool>(entry["ar"]));
}

// He flies as much further and higher as he must to come down at his aim.
void SpriteFrames::aim(const Ref<Map>& motion)
{
    const Point target = Point::fromValue(std::exchange(targetMovePoint, nullptr));
    targetXLen = std::abs(target.x - m_sprite.x());
    targetYLen = target.y - m_sprite.y();
    const double factor = QMoveLogic::gcfps->fpsScale * m_sprite.scale();
    const double step = factor * m_sprite.realTimeScale * m_sprite.worldScale;
    const auto value = [&](const char* key) { return motion->get(key).number(); };
    const auto flight = [&] {
        const double px = value("px") * step, py = value("py") * step,
                     gravity = value("gravity") * step * step * factor;
        if (m_sprite.jumpY() < 0)
            return flightOf(m_sprite.jumpY(), px, py, gravity);
        Flight whole = flightOf(py, px, py, gravity); // Gravity does not act on the step that leaves the floor.
        whole.len_num += px;
        ++whole.num;
        return whole;
    };
    const double reach = std::abs(flight().len_num);
    if (reach == 0 || (reach >= targetXLen && !isMovieTarget))
        return;
    for (const char* key : { "px", "py", "gravity" })
        motion->set(key, value(key) * targetXLen / reach);
    const int ticks = flight().num;
    motion->set("px", std::copysign(targetXLen / (ticks * step), value("px")));
    if (isMovieTarget) // It may also lie nearer to the viewer, or farther.
        motion->set("frameMoveY", targetYLen / ticks);
}

void SpriteFrames::shift(const Value& entry)
{
    const auto number = [&](const char* key) { return entry[key] ? entry[key].number() : 0; };
    const double back = number("sx"), down = number("sy");
    if (entry["sye"] || back != 0 || down != 0)
        m_sprite.zml->setS_xy(back, down, static_cast<bool>(entry["sye"]));
}

// Children that go into the world

void SpriteFrames::layOnFloor(const Ref<DisplayObject>& effect)
{
    if (const Ref<QWorld> world = m_sprite.world())
        world->floorSp->addChild(effect);
}

Ref<DisplayObject> SpriteFrames::takeChild(const Ref<DisplayObject>& child)
{
    const Ref<Container> outer = m_sprite.parent();
    if (!outer)
        return nullptr;
    if (child->name == "复制") {
        const Ref<QGameSprite> copy = make<QGameSprite>(m_sprite.libObj, m_sprite.mcName());
        copy->timeScale(m_sprite.timeScale());
        formatCopyPosition(copy, child);
        outer->addChildAt(copy, outer->getChildIndex(&m_sprite));
        return copy;
    }
    const Ref<QMovieClip> own = dynamic_cast<QMovieClip*>(child.get());
    if (!own || !child->name.startsWith("特效") || child->parent() != &m_sprite)
        return nullptr;
    const Ref<QMovieClip> effect = make<QMovieClip>(own->libObj, own->mcName());
    effect->transformationMatrix(m_sprite.matrix() * own->matrix());
    effect->timeScale(own->timeScale());
    effect->blendMode(own->blendMode());
    effect->addEventListener(QMovieClip::EVENT_FRAME_COMPLETE, bind<&QMovieClip::dispose>(effect.get()));
    m_sprite.addChildAtEnd(effect);
    effect->play();
    own->stop();
    own->removeFromParent();
    return effect;
}

void SpriteFrames::formatCopyPosition(const Ref<QGameSprite>& copy, const Ref<DisplayObject>& child) const
{
    const int facing = m_sprite.gameDirection();
    if (copy->gameDirection() != facing)
        copy->turnDirection();
    copy->libScale = m_sprite.libScale;
    copy->scale(m_sprite.scale());
    const double scale = m_sprite.realScale();
    copy->x(m_sprite.x() - (child->x() - child->pivotX()) * scale * facing);
    copy->y(m_sprite.superY() + (child->y() - child->pivotY()) * scale);
    copy->rotation(child->rotation() * facing);
}
