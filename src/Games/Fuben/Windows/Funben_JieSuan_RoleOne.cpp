#include "Games/Fuben/Windows/Funben_JieSuan_RoleOne.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/heroes/HeadIconModel.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "shell/MainManagerOne.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/TmpMovieClip.h"
#include "ui/Tools/ProgressBar.h"

REFLECT(Funben_JieSuan_RoleOne, GamePanel);

Funben_JieSuan_RoleOne::Funben_JieSuan_RoleOne() = default;
Funben_JieSuan_RoleOne::~Funben_JieSuan_RoleOne() = default;

void Funben_JieSuan_RoleOne::construct(const Ref<SwfSprite>& card, const Value& result, const Value& experience)
{
    const Ref<RoleModel> hero = PlayerMain::getInstance()->getRoleModelByNetID(result["id"].integer());
    if (!takePlace(card) || !hero)
        return;
    if (const Ref<SwfSprite> place = view->getSprite("_icon"))
        own(make<HeadIconModel>(hero, place));
    const Value change = result["特质变化"];
    if (const Ref<DisplayObject> mark = view->getChildByName("获得特质"))
        mark->visible(!change.isAbsent());
    for (const char* kind : { "正面", "负面" }) {
        const Value trait = change[Text(kind) + "获得"];
        const Text name = trait.isAbsent() ? "" : SData_Trait::getInstance()->Dic[trait]["名称"].toText();
        controls->setText("tx_" + Text(kind) + "特质", name);
    }
    m_run = { result["经验前"].number(), result["经验后"].number(), result["等级前"].integer(),
        result["等级后"].integer() };
    controls->setText("tx_name", hero->Name);
    controls->setText("tx_lv", m_run.level());
    controls->setText("tx_过关经验", experience);
    m_bar = own(make<ProgressBar>());
    m_bar->initScaling(view->getChildByName("_exp"));
    m_bar->ratio(m_run.bar());
    own(make<MainManagerOne>())->addEnterFrameFun(bind<&Funben_JieSuan_RoleOne::onFrame>(this));
}

void Funben_JieSuan_RoleOne::onFrame()
{
    if (m_run.isOver())
        return;
    if (m_run.step()) {
        controls->setText("tx_lv", m_run.level());
        showLevelUp();
    }
    m_bar->ratio(m_run.bar());
}

void Funben_JieSuan_RoleOne::showLevelUp()
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    if (const Ref<SwfSprite> flash = assets->getMcFromSwf("SWF_JieSuan", "mc_经验条动画"))
        addChild(make<TmpMovieClip>(flash));
    destroy(m_rise);
    m_rise = assets->getMcFromSwf("SWF_JieSuan", "mc_升级动画");
    if (!m_rise)
        return;
    addChild(m_rise);
    auto& clip = dynamic_cast<ISwfClip&>(*m_rise);
    clip.loop = false;
    clip.play();
}
