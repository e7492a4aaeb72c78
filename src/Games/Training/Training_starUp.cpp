#include "Games/Training/Training_starUp.h"

#include "Games/Models/views/heroes/HeadIconBigModel.h"
#include "StaticDatas/SData_RolePiece.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "ui/MyView/TmpMovieClip.h"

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

void Training_starUp::initRole(const Ref<RoleModel>& hero)
{
    m_head->initRole(hero);
    const bool isHighest = hero->Star >= SData_Other::getInstance()->Dic["佣兵最高星级"].number();
    controls->setNum("num_星级初始", hero->Star);
    controls->setNum("num_星级升级", isHighest ? hero->Star : hero->Star + 1);

    const Value table = SData_RolePiece::getInstance()->Dic, step = table["所需碎片"][hero->Rank][hero->Star];
    const Value shards = step["碎片数量"];
    controls->setText("tx_升星消耗魔晶", shards.isAbsent() ? Value("") : shards);
    controls->setText("tx_升星消耗金币",
        shards.isAbsent() ? Value("") : Value(toInt32(table["碎片金币消耗比"].number() * shards.number())));
    controls->setText("tx_升星加成", step["描述"].isAbsent() ? Value("") : step["描述"]);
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
    if (name == "btn_升星")
        Fun(record({ { "操作", "升星" } }));
}
