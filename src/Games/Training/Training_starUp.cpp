#include "Games/Training/Training_starUp.h"

#include "Games/Models/views/heroes/HeadIconBigModel.h"
#include "StaticDatas/SData_RolePiece.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "ui/MyView/TmpMovieClip.h"
#include "ui/Tools/isAsSeen.h"

REFLECT(Training_starUp, GamePanel, initRole, startAni);

Training_starUp::Training_starUp() = default;
Training_starUp::~Training_starUp() = default;

void Training_starUp::construct(const Ref<SwfSprite>& panel, const Function& fun)
{
    Fun = fun;
    if (!takePlace(panel))
        return;
    for (const char* text : { "tx_升星消耗金币", "tx_升星消耗魔晶", "tx_升星加成" })
        controls->setText(text, "");
    m_head = own(make<HeadIconBigMainModel>(view->getSprite("角色")));
}

// Nothing for who has all stars.
static Value starPrice(const RoleModel& hero)
{
    const Value table = SData_RolePiece::getInstance()->Dic;
    const Value shards = table["所需碎片"][hero.Rank][hero.Star]["碎片数量"];
    if (shards.isAbsent())
        return nullptr;
    return record({ { "魔晶", shards }, { "金币", toInt32(table["碎片金币消耗比"].number() * shards.number()) } });
}

void Training_starUp::initRole(const Ref<RoleModel>& hero)
{
    m_hero = hero;
    m_price = starPrice(*hero);
    m_head->initRole(hero);
    const bool isHighest = hero->Star >= SData_Other::getInstance()->Dic["佣兵最高星级"].number();
    controls->setNum("num_星级初始", hero->Star);
    controls->setNum("num_星级升级", isHighest ? hero->Star : hero->Star + 1);

    controls->setText("tx_升星消耗魔晶", m_price["魔晶"]);
    controls->setText("tx_升星消耗金币", m_price["金币"]);
    controls->setText("tx_升星加成", SData_RolePiece::getInstance()->Dic["所需碎片"][hero->Rank][hero->Star]["描述"]);
}

void Training_starUp::startAni(const Function& fun)
{
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_StarClass", "mc_特效_牌光");
    if (!clip)
        return void(fun());
    const Ref<TmpMovieClip> light = make<TmpMovieClip>(clip, fun);
    light->touchable(false);
    m_head->addChild(light);
}

void Training_starUp::onButton(const Text& name)
{
    if (name != "btn_升星")
        return;
    if (m_hero && !isAsSeen(m_price, starPrice(*m_hero), "价格"))
        return initRole(m_hero);
    Fun(record({ { "操作", "升星" } }));
}
