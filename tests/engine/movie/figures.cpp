#include "StaticDatas/SData_AI.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "assets/own_package.h"
#include "engine/assets/QAssetManager.h"
#include "ui/MyView/MyMC.h"
#include "ui/MyView/MyQMovieClip.h"
#include "ui/MyView/MyViewSkelController.h"

namespace {

struct Figures : LoadedAssets {
    Figures() { Config::playSpeedTrue = 30; }
    Ref<MyQMovieClip> figure(const char* library)
    {
        load({ list({ library, "qmc", library }) });
        return Value(manager->getMcFromSwf(library, "figure")).as<MyQMovieClip>();
    }
};

} // namespace

TEST_F(Figures, AreSteppedThroughAMotionByTheGame)
{
    const Ref<MyQMovieClip> hero = figure("Role811");
    ASSERT_TRUE(hero);
    const Ref<MyMC> player = make<MyMC>(hero);
    std::string heard;
    player->addEvent(Function(
        [&](const Value& event) { heard += event.toText().string() + std::to_string(hero->currentFrame()) + " "; }));
    hero->gotoAndStopLable("skill1001");
    EXPECT_EQ(hero->totalFrames(), 31);
    int steps = 0;
    for (; !player->isComplete() && steps < 100; ++steps)
        player->enterPlayF();
    EXPECT_EQ(steps, 31) << "the first step shows nothing new";
    EXPECT_EQ(heard, "hit15 ");
    EXPECT_EQ(hero->currentFrame(), 30);

    player->destroyF();
    EXPECT_FALSE(hero->qGameMc);
    EXPECT_EQ(hero->totalFrames(), 0);
    manager->removeTexture("Role811");
    EXPECT_FALSE(manager->getMcFromSwf("Role811", "figure"));
    EXPECT_EQ(classOf<SkeletonData>().live, 0);
}

TEST_F(Figures, FitTheirScreenFromTheNextScaleOn)
{
    figure("Role811")->destroyF();
    const Value library = QAssetManager::getInstance()->getLibObj("Role811");
    const Value skeletons = library["aliasObj"];
    skeletons[skeletons.as<Map>()->keyAt(0)].set("screenH", 1280);
    const Ref<QGameMovieClip> hero = make<QGameMovieClip>(library);
    EXPECT_EQ(hero->scaleX(), 1);
    hero->scale(2);
    EXPECT_EQ(hero->scaleX(), 1) << "half as high a stage, twice as large";
    hero->gotoAndPlayLabel("zhanli");
    EXPECT_EQ(hero->currPlayLabel(), "zhanli");
    hero->dispose();
}

TEST_F(Figures, MoveWithoutALabelList)
{
    figure("Role811")->destroyF();
    const Value library = QAssetManager::getInstance()->getLibObj("Role811");
    const Text name = library["aliasObj"].as<Map>()->keyAt(0).text();
    library["aliasObj"][name].as<Map>()->remove("labels");
    const Ref<QMovieClipSkel> hero = make<QMovieClipSkel>(library, name);
    hero->play();
    device.step(3);
    EXPECT_TRUE(hero->hasAnimation());
    EXPECT_GT(hero->animationTime(), 0);
    hero->dispose();
}

TEST_F(Figures, ShowWhatTheyHaveForMotionsThatTheyLack)
{
    const Ref<MyQMovieClip> hero = figure("Role811");
    const std::vector<std::tuple<const char*, std::string, int>> asked{ { "houtui", "houtui", 1 },
        { "zhanli_hou", "zhanli", 1 }, { "zhanli_zuo", "zhanli", -1 }, { "zhanli_zheng", "zhanli", -1 },
        { "zhanli", "zhanli", 1 }, { "feixing", "zhanli", 1 } };
    expectWarning("没有动作：feixing");
    for (const auto& [label, shown, direction] : asked) {
        hero->gotoAndStopLable(label);
        EXPECT_EQ(hero->qGameMc->getCurrLabel(), shown) << label;
        EXPECT_EQ(hero->qGameMc->qcs->direction(), direction) << label;
        EXPECT_EQ(hero->nowLabel, label);
    }
    hero->destroyF();
}

TEST_F(Figures, MakeEveryMotionThatTheTablesAskFor)
{
    const std::map<std::string, std::string> skillsOf{ { "81", "100" }, { "82", "200" }, { "83", "300" },
        { "84", "400" }, { "85", "500" }, { "87", "700" }, { "91", "110" } }; // Heroes' skills, by how ids begin.
    const Value skills = SData_Skills::getInstance()->Dic, rules = SData_AI::getInstance()->Dic;
    std::string faults;
    int figures = 0;
    for (const auto& [role, face] : *SData_Faces::getInstance()->Dic.as<Map>()) {
        const std::string library = "Role" + role.toText().string();
        const Ref<MyQMovieClip> clip = figure(library.c_str());
        ASSERT_TRUE(clip) << library;
        ++figures;
        const auto framesOf = [&](const Text& label) {
            const Value range = clip->qGameMc->getLabelObj(label);
            return range["end"].integer() - range["begin"].integer();
        };
        const auto ask = [&](const Text& label, int frames) {
            if (framesOf(label) <= frames)
                faults += library + " has no " + label.string() + " of " + std::to_string(frames) + " frames\n";
        };
        for (const auto& [name, action] : *face["Action"].as<Map>())
            if (action.has("url"))
                ask(action["url"].text(), 0);
        std::vector<Value> used;
        for (const Value rule : *face["AI"].as<List>())
            if (rule)
                used.push_back(rules[rule]["act"]);
        if (used.empty())
            for (const auto& [id, skill] : *skills.as<Map>())
                if (id.toText().length() == 4 && skill.has("攻击帧")
                    && id.toText().startsWith(skillsOf.at(role.toText().string().substr(0, 2))))
                    used.push_back(id);
        for (const Value& id : used) {
            const Value named = face["Action"]["特殊"][id], hits = skills[id]["攻击帧"];
            int last = hits.integer();
            if (const auto* several = hits.as<List>())
                for (const Value& hit : several->items)
                    last = std::max(last, hit.integer());
            ask(named.isAbsent() ? "skill" + id.toText() : named.text(), last);
        }
        clip->destroyF();
        manager->removeTexture(library);
    }
    EXPECT_EQ(faults, "");
    EXPECT_EQ(figures, 89);
}

TEST_F(Figures, HaveEachEffectOfTheirSkills)
{
    std::map<std::string, std::string> faults;
    const auto ask = [&](const Value& library, const Value& clip, const Value& frames) {
        if (!library || !clip || library == "SWF_FightView")
            return;
        if (!manager->isLoaded(library.text()))
            load({ list({ library, "swf" }) });
        const Ref<SwfSprite> found = manager->getMcFromSwf(library.text(), clip.text());
        const auto* shown = dynamic_cast<const ISwfClip*>(found.get());
        int last = frames.integer();
        if (const auto* several = frames.as<List>())
            for (const Value& one : several->items)
                last = std::max(last, one.integer());
        if (!shown || shown->totalFrames() <= last + 1)
            faults[clip.text().string()]
                = "of " + std::to_string(last) + " frames is missing in " + library.text().string();
    };
    for (const auto& [id, skill] : *SData_Skills::getInstance()->Dic.as<Map>()) {
        ask(skill["swfSelf"], skill["urlSelf"], {});
        ask(skill["swfSelf"], skill["urlSelfG"], {});
        ask(skill["击打光效swf"], skill["击打光效"], {});
        ask(skill["Ani_swf"], skill["Ani_url"], skill["Ani_hurtFrame"]);
        ask(skill["Ani_swf"], skill["Ani_urlG"], {});
        ask(skill["Fly_swf"], skill["Fly_url"], {});
        ask(skill["特殊属性"]["swf"], skill["特殊属性"]["url1"], {});
        ask(skill["特殊属性"]["swf"], skill["特殊属性"]["url2"], {});
    }
    for (const auto& [id, buff] : *SData_Buff::getInstance()->Dic.as<Map>())
        ask(buff["特殊"]["swf"], buff["特殊"]["url"], buff["特殊"]["Ani_hurtFrame"]);
    for (const auto& [clip, fault] : faults)
        ADD_FAILURE() << clip << " " << fault;
}

namespace {

struct LooseSkeletons : OwnPackage {
    void put(const std::string& name, const std::string& json)
    {
        const std::string file = "assets/Source_Skel/" + name;
        OwnPackage::put(file + ".atlas", "\npage.png\nsize: 4, 4\nbox\n  xy: 0, 0\n  size: 4, 4\n");
        OwnPackage::put(file + ".json", json);
        OwnPackage::put(file + ".png", picture());
    }
};

} // namespace

TEST_F(LooseSkeletons, PlayInTheSpritesThatNameThem)
{
    const std::string mia = R"({"bones":[{"name":"root"}],"slots":[{"name":"a","bone":"root","attachment":"box"}],
        "skins":{"default":{"a":{"box":{"width":8,"height":8}}}},
        "animations":{"wave":{"bones":{"root":{"translate":[{"time":0},{"time":1,"x":30}]}}},"other":{}}})";
    put("mia", mia);
    put("damaged", "{");
    const Ref<SwfSprite> view = make<SwfSprite>();
    for (const auto& [name, symbol] : std::vector<std::pair<const char*, const char*>>{ { "skel_damaged", "spr_a" },
             { "skel_1", "spr_Skel_mia" }, { "skel_mia", "spr_b" }, { "other", "spr_Skel_mia" } }) {
        const Ref<SwfSprite> child = make<SwfSprite>();
        child->name = name;
        child->classLink = symbol;
        view->addChild(child);
    }
    expectWarning("Skel动画加载失败:skel_damaged");
    const Ref<MyViewSkelController> controller = make<MyViewSkelController>(view);
    device.step(12);
    std::string shown;
    for (const Ref<DisplayObject>& child : view->children())
        shown += std::to_string(static_cast<SwfSprite*>(child.get())->numChildren());
    EXPECT_EQ(shown, "0110");
    EXPECT_GT(view->getChildAt(2)->getBounds(nullptr).x, -4) << "it moves";
    controller->destroyF();
    EXPECT_EQ(view->numChildren(), 1);
    EXPECT_EQ(classOf<AnimatedSkeleton>().live, 0);
}
