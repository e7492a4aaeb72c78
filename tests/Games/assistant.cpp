// The assistant in the box of a screen.

#include "Games/Models/AssistanceModel.h"
#include "Games/Models/SkillModel.h"
#include "StaticDatas/SData_Skills.h"
#include "ui/MyView/ImageNum.h"
#include "ui/controls.h"
#include "warnings.h"

namespace {

// Sets up an assistant whose skill 7 costs 20 rage, and a box of plain images named like the parts
// that the model looks for. The tests change the model and read the box back.
class Assistant : public Controls {
protected:
    Assistant()
    {
        SData_Skills::getInstance()->Dic = record({ { "7", record({ { "costValue", "怒气" }, { "cost", 20 } }) } });
        model->setData(record({ { "baseid", 1 }, { "等级", 3 }, { "技能id", 7 }, { "技能等级", 2 } }));
        box->name = "古神";
        stage->addChild(box);
        int x = 0;
        // The bar has to come first, since shown() measures child 0. Each image is 10 wide and
        // they stand 100 apart, which puts the icon at 200, where the tap at 205 hits it.
        for (const char* name : { "_进度条", "技能图标", "num_古神等级", "num_怒气", "num_技能等级", "num_技能消耗" }) {
            const Ref<Image> image = make<Image>(Texture::fromColor(10, 50));
            image->name = name;
            image->classLink = "img_gold_0";
            image->x(x += 100);
            box->addChild(image);
        }
    }
    // The numbers in their order, and how high the bar stands.
    std::string shown() const
    {
        std::string all;
        for (const Ref<DisplayObject>& child : box->children())
            if (const auto* number = dynamic_cast<const ImageNum*>(child.get()))
                all += number->NowStr.string() + " ";
        return all + Value(box->getChildAt(0)->height()).toText().string();
    }

    Ref<AssistanceModel> model = make<AssistanceModel>();
    Ref<Sprite> box = make<Sprite>();
};

} // namespace

TEST_F(Assistant, ShowsItsRageAndLetsTheSkillBeUsed)
{
    expectWarning("没有SWF");
    model->onShowF(); // Nothing yet.
    model->nowPower(10);
    model->setSprite(box, note("skill"));
    // Level 3, rage 10, skill level 2, cost 20, and a bar of 5 out of 50, a tenth.
    EXPECT_EQ(shown(), "3 10 2 20 5");
    const char* tap = "p205,25 u";
    EXPECT_EQ(play(tap), "") << "too little rage";
    model->nowPower(20);
    EXPECT_EQ(play(tap), "skillundefined ");
    model->maxPower(10);
    // The lower maximum cuts the rage from 20 to 10, which fills the bar.
    EXPECT_EQ(shown(), "3 10 2 20 50");

    model->destroyF();
    // The box leaves the stage and the skill goes, but the rage is kept.
    EXPECT_FALSE(box->parent() || model->skill);
    EXPECT_EQ(model->nowPower(), 10);
}

TEST_F(Assistant, WithoutASkillHasNoIconOfOne)
{
    // Takes away the 7 that setData gave.
    model->sid = 0;
    model->setSprite(box);
    EXPECT_FALSE(box->getChildByName("技能图标"));
    model->destroyF();
}
