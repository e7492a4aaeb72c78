#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/server/HttpConnect.h"
#include "far_server.h"
#include "object/json.h"

namespace {

struct Connected : LoadedAssets {
    Connected()
    {
        Util::clientURLArr = list({ server.address("/game") });
        connection = HttpConnect::getClient();
        connection->addEventListener(HttpConnect::EVENT_OTHER_RECE,
            [this](const Ref<Event>& event) { heard += "other" + writeJson(event->data) + " "; });
    }

    void ask(const char* type, bool isLocal = false)
    {
        const auto onAnswer = [this](const Value& answer, const Value& cs, const Value& request) {
            heard += cs.text().string() + request["id"].toText().string() + answer["type"].text().string() + " ";
        };
        connection->send(record({ { "type", type } }), onAnswer, type, isLocal);
    }
    std::string take() { return std::exchange(heard, {}); }
    std::vector<std::string> posts() { return std::exchange(server.posts, {}); }

    FarServer server{ device };
    Ref<HttpConnect> connection;
    std::string heard;
};

using Posts = std::vector<std::string>;

} // namespace

TEST_F(Connected, GathersRequestsAndHandsOutTheAnswers)
{
    server.answer = [](const std::string&) {
        return R"({"rid": "101", "data": [{"id": 2, "type": "error"}, {"id": 1, "type": "result", "sid": "s"}, {"id": 9}]})";
    };
    for (const char* type : { "a", "b", "c" }) {
        ask(type);
        device.step(3);
    }
    EXPECT_EQ(posts(), Posts());
    device.step(7);
    EXPECT_EQ(posts(),
        Posts({ R"({"data":[{"type":"a","id":1},{"type":"b","id":2},{"type":"c","id":3}],"rid":101,"sid":""})" }));
    EXPECT_EQ(take(), R"(b2error a1result other{"id":9} )");
    ask("d");
    device.step(10);
    EXPECT_EQ(posts(), Posts({ R"({"data":[{"type":"d","id":4}],"rid":102,"sid":"s"})" }));

    take();

    // Listeners that fail, and answers that are none, harm nobody.
    expectWarning("my own fault");
    const Function failing = [] { throw Error("my own fault"); };
    connection->addEventListener(HttpConnect::EVENT_OTHER_RECE, failing);
    expectWarning("The engine's server");
    connection->send(record({ { "type", "e" } }), failing);
    ask("f");
    expectWarning("A request to the engine's server");
    const Ref<List> endless = list();
    endless->add(endless);
    connection->send(record({ { "data", endless } }), [this](const Value& answer) { heard += writeJson(answer); });
    server.answer = [](const std::string&) {
        return R"({"rid": 103, "data": [{"id": 99}, {"id": 5}, {"id": 6, "type": "ok"}]})";
    };
    device.step(10);
    EXPECT_EQ(take(), R"({"type":"error","id":7}other{"id":99} f6ok )");
    endless->items.clear();
    for (const char* answer : { "<html>", "[]", "{\"data\":1}", "" })
        connection->receString(answer);
    EXPECT_EQ(take(), "");
}

TEST_F(Connected, SendsAgainUntilItIsAnswered)
{
    ask("a");
    device.step(10);
    ask("b");
    device.step(10);
    const std::vector<std::string> first = posts();
    ASSERT_EQ(first.size(), 2u);
    connection->receString(R"({"data": [{"id": 1, "type": "late", "sid": "new"}]})");
    EXPECT_EQ(take(), "a1late ");
    device.step(29 * 30);
    EXPECT_EQ(posts(), Posts());
    server.answer = [](const std::string& post) {
        const Value rid = parseJson(post)["rid"];
        return writeJson(record(
            { { "rid", rid }, { "data", list({ record({ { "id", rid.number() - 100 }, { "type", "again" } }) }) } }));
    };
    device.step(16 * 30);
    EXPECT_EQ(posts(), first) << "the same texts, the oldest first";
    EXPECT_EQ(take(), R"(other{"id":1,"type":"again"} b2again )");
    device.step(60 * 30);
    EXPECT_EQ(posts(), Posts());
}

TEST_F(Connected, AsksTheServerInThisProgramOrNone)
{
    server.answer = [](const std::string&) { return R"({"data": []})"; };
    ask("far");
    ask("version", true);
    EXPECT_EQ(take(), "version2result ") << "at once";
    device.step();
    EXPECT_EQ(posts(), Posts({ R"({"data":[{"type":"far","id":1}],"rid":101,"sid":""})" }));
    connection->stop();
    ask("version");
    device.step(20);
    connection->start();
    device.step(20);
    EXPECT_EQ(take(), "");
    connection->startVMServer();
    ask("login");
    device.step(10);
    EXPECT_EQ(take(), "version3result login4result ");
    EXPECT_EQ(connection->sid, "****-****-****");
    EXPECT_EQ(posts(), Posts());
    device.step(45 * 30);
    EXPECT_EQ(take(), "far1error ") << "what the network never answered comes here, too";

    ask("version");
    SaveLogic::getInstance()->logout();
    device.step(10);
    EXPECT_EQ(take(), "version5error ") << "the next player would get it";
}

TEST_F(Connected, WaitsForAnAddress)
{
    HttpConnect::client = nullptr;
    Util::clientURLArr = nullptr;
    connection = HttpConnect::getClient();
    ask("a");
    device.step(10);
    Util::clientURL = list({ server.address("/") });
    Util::updateSaveServerURL();
    device.step(45 * 30);
    EXPECT_EQ(posts().size(), 1u);
}

TEST_F(Connected, UploadsFilesAndDeletesThem)
{
    const Function onEnd
        = [this](const Value& answer, const Value& cs) { heard += (answer.text() + cs.text()).string(); };
    server.answer = [](const std::string&) { return "stored"; };
    connection->upload(server.address("/up"), make<Bytes>("bytes"), "", "a&type=delete#.png", "w=1&h=2", onEnd, "!");
    device.step();
    EXPECT_EQ(take(), "stored!");
    EXPECT_EQ(posts(), Posts({ "bytes" }));
    EXPECT_EQ(server.heads[0].find("POST /up?sid=&fileName=a%26type%3Ddelete%23.png&fileExtInfo=w=1&h=2 "), 0u)
        << server.heads[0];
    EXPECT_NE(server.heads[0].find("Content-Type: application/octet-stream; boundary="), std::string::npos);
    connection->deleteFile(server.address("/up"), "s", "剑.png", onEnd);
    device.step();
    EXPECT_EQ(server.heads[1].find("POST /up?sid=s&fileName=%E5%89%91.png&type=delete "), 0u) << server.heads[1];
    server.answer = nullptr;
    connection->deleteFile(server.address("/up"), "s", "x", onEnd);
    device.step();
    EXPECT_EQ(take(), "stored0");
}
