#include "Games/things.h"
#include "assets/MySourceManagerOne.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

#include <map>

class OpenedScreens : public Things { };

// Whatever a screen makes goes with it: a second opening leaves no more objects of any class than the first.
TEST_F(OpenedScreens, LeaveNothingBehind)
{
    change(R"({"仓库":{"页数":1,"容量":20,"详情":{"1":{"类型":"道具","内容":{"id":9,"baseid":201,"数量":2}}}},
        "活动":{"签到":{"天数":1,"可领":true}},"任务":{"1":{"进度":{"剩余数量":1}}},
        "商城":{"商店":{"商品":{"1":{"类型":"道具","baseid":201,"数量":3,"货币":"金币","单价":5}}}}})");
    put(R"({"1":{"类型":"道具","内容":{"id":1,"baseid":201,"数量":5}},"2":{"类型":"武器","内容":{"id":2,"baseid":1}}})");
    SData_Task::getInstance()->Dic = parseJson(R"({"1":{"名称":"a","奖励":[{"类型":"金币","数量":1}]}})");
    SData_Activity::getInstance()->Arr = parseJson(R"([{"名称":"a","界面":"V_签到","类型":"签到","详情":
        {"1":{"类型":"金币","数量":1}}}])");
    SData_Mall::getInstance()->Dic = parseJson(R"({"商品":[{"商品id":1,"类型":"道具","baseid":201,"货币":"金币"}]})");

    const std::pair<const char*, Value> screens[] = { { "ViewClass_Storage", nullptr },
        { "ViewClass_ItemShop", record() }, { "ViewClass_FubenShop", nullptr }, { "ViewClass_MoneyShop", nullptr },
        { "ViewClass_TaskView", nullptr }, { "ViewClass_Activity", nullptr } };
    for (const auto& [name, argument] : screens) {
        const auto open = [&] {
            Ref<Object> screen = Tool_Function::onNewClass(name, { argument });
            device.step(150);
            for (const char* cell : { "_背包/one", "_仓库/one" }) {
                if (findNode(cell))
                    play(std::string("tap ") + cell + " \n step 3");
                if (findNode("tx_介绍")) // The thing's details
                    play("tap tx_介绍 \n step 5");
            }
            Tool_ObjUtils::destroyF_One(screen);
            screen = nullptr;
            MySourceManagerOne::onClearWaite();
            device.step(120);
            std::map<std::string, int> live;
            for (const Class* type : Class::all())
                live[std::string(type->name)] = type->live;
            return live;
        };
        const std::map<std::string, int> first = open();
        for (const auto& [type, count] : open())
            EXPECT_LE(count, first.at(type)) << name << " leaves a " << type;
    }
}
