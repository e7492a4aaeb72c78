#include "assets/loaded_assets.h"
#include "launcher/PageView.h"
#include "launcher/PlatForm_ALI_Weixin.h"
#include "launcher/SData_数据输出.h"
#include "object/json.h"
#include "shell/Keyboard.h"
#include "wire/text_record.h"

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

namespace {

struct Phone : LoadedAssets {
    Phone()
    {
        Config::mStage = Screen::current().classic;
        Config::Active = true;
        std::ifstream file(std::filesystem::path(__FILE__).parent_path() / "../../standin/pages/payH5/index.html");
        page = (std::stringstream() << file.rdbuf()).str();
        device.files().write(device.files().storage() + "/h5/payH5/index.html", page);
        platform = make<PlatForm_ALI_Weixin>(Function([this] { ++readies; }));
    }

    ~Phone() override { platform->forgetCallbacks(); }

    void pay(const Value& request)
    {
        heard.clear();
        device.nativeCalls.clear();
        platform->onWantPay([this](const Value& result) { heard += result.toText().string(); }, request);
    }
    // Taps a link of the page.
    void follow(const std::string& id)
    {
        std::smatch link;
        ASSERT_TRUE(std::regex_search(page, link, std::regex("id=\"" + id + "\" href=\"([^\"]*)\""))) << id;
        EXPECT_FALSE(device.webView().onNavigate(link[1]));
    }
    void press(int key)
    {
        const Ref<KeyEvent> event = make<KeyEvent>();
        event->construct(KeyEvent::KEY_DOWN);
        event->keyCode = key;
        Config::mStage->dispatchEvent(event);
        EXPECT_TRUE(event->isDefaultPrevented);
    }

    Ref<PlatForm_ALI_Weixin> platform;
    std::string page;
    std::string heard;
    int readies = 0;
    const Ref<Map> diamonds = record({ { "id", 7 }, { "player", 12 }, { "元", 6 }, { "钻石", 60 }, { "type", 2 },
        { "回调", "1.2.3.4:80/backzfbpay" } });
};

} // namespace

TEST_F(Phone, APaymentEndsInEveryWay)
{
    struct Way {
        const char* name;
        std::function<void()> end;
        const char* kind; // The kind of what was paid.
    };
    const auto go = [this](const char* address) { EXPECT_FALSE(device.webView().onNavigate(address)) << address; };
    for (const Way& way : { Way{ "weixin", [this] { follow("weixin"); }, "微信" },
             Way{ "alipay", [this] { follow("alipay"); }, "支付宝" },
             Way{ "closed", [this] { follow("close"); }, nullptr }, Way{ "error", [&] { go("ERROR"); }, nullptr },
             Way{ "back key", [this] { press(Keyboard::A), press(Keyboard::BACK); }, nullptr },
             Way{ "no page", [this] { device.webView().onFailure("404"); }, nullptr } }) {
        SCOPED_TRACE(way.name);
        pay(diamonds);
        EXPECT_FALSE(Config::NowGpu->isStarted);
        EXPECT_TRUE(device.webView().isOpen);
        way.end();
        EXPECT_FALSE(device.webView().isOpen);
        go("exit:weixin"); // A page that is gone may still speak.
        EXPECT_EQ(device.nativeCalls.size(), way.kind ? 1 : 0);
        if (way.kind) {
            const Value order = readTextRecord(device.nativeCalls[0][2], false);
            EXPECT_EQ(writeJson(order),
                R"({"ID":7,"人民币_分":600,"人民币_元":6,"数量":1,"验证":"12_7_2","方式":")" + std::string(way.kind)
                    + R"(","渠道":"本地","货币":"钻石x 60","回调":"1.2.3.4:80/backzfbpay","type":2})");
            device.step(60);
            EXPECT_EQ(heard, "") << "the phone has not answered";
            device.onNative("支付", "1");
            device.onNative("支付", "1");
        }
        device.step(60);
        EXPECT_EQ(heard, "true");
        EXPECT_TRUE(Config::NowGpu->isStarted);
    }
}

TEST_F(Phone, APaymentEndsWithoutPageOrAnswer)
{
    pay(diamonds);
    follow("alipay");
    Screen::current().classic->dispatchEventWith(Screen::ACTIVATE);
    device.step(400);
    EXPECT_EQ(heard, "true") << "who comes back does not stay before a black screen";

    device.files().remove(device.files().storage() + "/h5");
    pay(diamonds);
    EXPECT_EQ(heard, "");
    device.step(60);
    EXPECT_EQ(heard, "true");
}

TEST_F(Phone, ThePageGetsTheOrderAndOpensOnlyPaymentApps)
{
    pay(record({ { "id", 1 }, { "player", 2 }, { "元", 30 }, { "name", "月 卡#1 50%" } }));
    const std::string address = device.webView().addresses.back();
    EXPECT_EQ(address.find('#'), address.npos);
    EXPECT_EQ(address.find('%'), address.npos);
    const Value order = parseJson(address.substr(address.find('?') + 1));
    EXPECT_EQ(writeJson(order), R"({"player":2,"id":1,"yuan":30,"name":"月 卡#1 50%"})");

    const std::tuple<const char*, bool, const char*> cases[]
        = { { "https://pay.example/a", true, "" }, { "trace:hello", false, "" },
              { "weixin://wap/pay?a", false, "weixin://wap/pay?a" }, { "alipays://pay", false, "alipays://pay" },
              { "intent://pay?a#Intent;scheme=alipays;component=evil/.App;end", false,
                  "intent://pay?a#Intent;scheme=alipays;end" },
              { "intent://x#Intent;scheme=file;end", false, "" },
              { "intent://x#Intent;scheme=weixin;scheme=file;end", false, "" }, { "intent://x", false, "" } };
    for (const auto& [asked, follows, opened] : cases) {
        device.openedAddresses.clear();
        EXPECT_EQ(device.webView().onNavigate(asked), follows) << asked;
        EXPECT_EQ(device.openedAddresses, opened[0] ? std::vector<std::string>{ opened } : std::vector<std::string>())
            << asked;
    }
    EXPECT_TRUE(device.webView().isOpen);
}

TEST_F(Phone, AnswersWhatTheGameAsks)
{
    device.step(2);
    EXPECT_EQ(readies, 0);
    device.step(2);
    EXPECT_EQ(readies, 1);
    device.answerNative = [](const std::vector<std::string>& call) -> std::optional<std::string> {
        return call[1] == "获得手机网络" ? std::optional("dict&int&1&utf&网络&utf&wifi") : std::nullopt;
    };
    const Function hear = [this](Arguments given) {
        for (const Value& value : given)
            heard += value.toText().string() + " ";
    };
    platform->_登陆(hear);
    platform->get手机网络(hear);
    platform->on获取设备信息(hear);
    platform->on获取权限(hear, "写存储");
    EXPECT_EQ(device.nativeCalls.back()[2], "dict&int&1&utf&type&utf&写存储");
    pay(diamonds); // The player may pay before he answers.
    follow("close");
    heard = "wifi null ";
    device.onNative("权限", "0");
    device.onNative("权限", "1");
    platform->on更新APK(hear, "http://a");
    device.onNative("更新失败", "full");
    EXPECT_EQ(heard, "wifi null false false full ");
}

TEST_F(Phone, ADesktopShowsThePageWithoutAWebEngine)
{
    PageView view;
    std::string followed;
    view.onNavigate = [&](const std::string& address) {
        followed += address;
        view.close();
        return false;
    };
    const Ref<Stage> stage = Screen::current().classic;
    const int before = stage->numChildren();
    view.open("file://" + device.files().storage() + R"(/h5/payH5/index.html?{"name":"钻石","yuan":6,"diamond":60})", 0,
        0, 800, 480);
    ASSERT_EQ(stage->numChildren(), before + 1);
    const Ref<Sprite> page = dynamic_cast<Sprite*>(stage->getChildAt(before).get());
    const auto textOf = [&](int index) {
        const auto* line = dynamic_cast<Container*>(page->getChildAt(index).get());
        return dynamic_cast<TextField&>(*line->children().back()).text();
    };
    EXPECT_EQ(textOf(2), "钻石 60");
    EXPECT_EQ(textOf(3), "¥ 6");
    page->getChildAt(5)->dispatchEventWith(MouseEvent::CLICK);
    EXPECT_EQ(followed, "exit:alipay");
    EXPECT_EQ(stage->numChildren(), before);
}

TEST(TextRecords, CarryValuesOfEveryKind)
{
    const std::pair<Value, const char*> cases[] = { { 3, "int&3" }, { 3.5, "double&3.5" },
        { 1e10, "double&10000000000" }, { true, "bool&1" }, { "", "utf&" }, { "a&b&\nc", "utf&a$b$\\nc" },
        { nullptr, "null" }, { list({ 1, record({ { "a", nullptr } }) }), "array&int&2&int&1&dict&int&1&utf&a&null" } };
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(writeTextRecord(value), text);
        if (!Text(text).contains("$")) {
            EXPECT_EQ(writeTextRecord(readTextRecord(text, false)), text);
        }
    }
    const Ref<Map> numbered = dictionary({ { 5, 1 } });
    EXPECT_EQ(writeTextRecord(numbered), "dict&int&1&int&5&int&1");
    EXPECT_EQ(writeTextRecord(numbered, true), "dict&int&1&utf&5&int&1");
    for (const auto& [text, isTrue] : { std::pair("bool&0", false), { "bool&1", true }, { "bool&true", true } })
        EXPECT_EQ(make<SData_数据输出>()->toObject(text), isTrue) << text;
}
