#include "engine/server/workers/MyWorkerManager.h"

#include "assets/own_package.h"
#include "device/hearing.h"
#include "far_server.h"
#include "object/json.h"

#include <fstream>
#include <sys/stat.h>

namespace {

struct WorkerManager : OwnPackage {
    WorkerManager()
    {
        workers->FunLog = [this](Arguments pieces) {
            for (const Value& piece : pieces)
                logged += piece.toText().string();
            logged += "\n";
        };
        workers->addNewWorker("w", make<Bytes>("IOSWorkerTest"));
    }
    // What the worker answers, and with which event.
    Value ask(const char* operation, const Value& value, const char* event)
    {
        Value answer;
        logged.clear();
        workers->addEventListener(event, [&](const Value& value) { answer = value; });
        workers->onSendToWorker("w", operation, value);
        device.step();
        workers->removeEventListener(event);
        return answer;
    }
    static std::string number(std::uint32_t value)
    {
        std::string bytes;
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(value >> shift);
        return bytes;
    }
    // Pixels of one colour: alpha, red, green and blue.
    static Ref<Bytes> plain(int width, int height, std::uint32_t color)
    {
        std::string row, bytes = number(width) + number(height);
        for (int x = 0; x < width; ++x)
            row += number(color);
        for (int y = 0; y < height; ++y)
            bytes += row;
        return make<Bytes>(bytes);
    }

    Ref<MyWorkerManager> workers = MyWorkerManager::getInstance();
    std::string logged;
};

} // namespace

TEST_F(WorkerManager, StartsProgramsByTheirNames)
{
    std::string names;
    const Function note = [&](const Value& name) { names += name.toText().string() + " "; };
    FarServer server(device);
    server.answer = [](const std::string&) { return "IOSWorkerTest"; };
    put("assets/worker.txt", "IOSWorkerTest\n");
    for (const Value& module : { Value(make<Bytes>("IOSWorkerTest")), Value("/assets/worker.txt"),
             Value(server.address("/w")), Value("missing.txt"), Value(make<Bytes>("rm")), Value(5), Value(nullptr) }) {
        workers->addNewWorker(nullptr, module, note);
        device.step(3);
    }
    EXPECT_EQ(names, "1 2 3 null null null null ");
    workers->addNewWorker("w", nullptr);
    EXPECT_EQ(ask("json", record({ { "str", "1" } }), "json"), 1) << "nothing took its place";
}

TEST_F(WorkerManager, TellsListenersWhatTheyTake)
{
    std::string heard;
    const auto note = [&](const char* name) {
        return Function([&heard, name](const Value& first, const Value& second) {
            heard += name + first.toText().string() + second.toText().string() + " ";
        });
    };
    const Function late = note("late"), twice = note("twice");
    workers->addEventListener("json", note("plain"));
    workers->addEventListener("json", [&] {
        workers->addEventListener("json", late);
        heard += "once ";
    });
    workers->addEventListener("json", twice, "bound", false);
    workers->addEventListener("json", twice, "again", false);
    for (const char* json : { "1", "null", "{" }) {
        workers->onSendToWorker(nullptr, "json", record({ { "str", json } }));
        device.step();
        heard += "| ";
    }
    EXPECT_EQ(heard, "plain1undefined once twicebound1 | twiceboundundefined latenullundefined | | ");
    EXPECT_NE(logged.find("ERROR[w]Worker报错："), std::string::npos);
    logged.clear();
    workers->removeEventListener("json", twice);
    workers->onSendToWorker("w", "json", record({ { "str", "[1]" } }));
    workers->onSendToWorker("w", "sing");
    workers->onSendToWorker("nobody", "sing");
    device.step();
    EXPECT_EQ(
        logged, "收到操作：   json\n收到[w]worker的消息：json:1\n收到操作：   sing\nWorker收到未知的控制：   sing\n");
}

TEST_F(WorkerManager, SavesPictures)
{
    const std::string path = device.files().storage() + "/pictures/one";
    const Ref<Bytes> picture = plain(40, 20, 0xFF2060A0);
    const auto save = [&](const Value& more) {
        const Ref<Map> value = record({ { "url", path }, { "bd", picture } });
        for (const auto& [key, entry] : *more.as<Map>())
            value->set(key, entry);
        return ask("保存PNG", value, "保存图片结果");
    };
    for (const char* more : { "{}", R"({"压缩": true})", R"({"格式": "jpg", "质量": 95})" }) {
        EXPECT_EQ(save(parseJson(more)), true);
        const Ref<Bitmap> saved = Bitmap::decode(*device.files().read(path));
        EXPECT_EQ(saved->width(), 40);
        const unsigned color = saved->pixel(20, 10);
        for (const int shift : { 0, 8, 16, 24 })
            EXPECT_NEAR(color >> shift & 255, 0xFF2060A0 >> shift & 255, 3) << more;
    }
    EXPECT_EQ(save(parseJson(R"({"格式": "jpegXR"})")), true);
    EXPECT_EQ(device.files().read(path)->substr(0, 4), std::string("II\xBC\x01", 4));

    workers->onAddNewShareByte("w", "shot", picture);
    EXPECT_EQ(save(record({ { "bd", "shot" } })), true);
    workers->onRemoveShareByte("w", "shot");
    EXPECT_FALSE(workers->onAddNewShareByte("nobody", "shot", picture));
    // Sizes that the pixels do not fill.
    for (const Value& damaged :
        { Value("shot"), Value(make<Bytes>("abcd")), Value(make<Bytes>(number(2) + number(2) + "abcd")),
            Value(make<Bytes>(number(0x80000001) + number(0x80000000) + "abcd")),
            Value(make<Bytes>(number(0) + number(5))) }) {
        EXPECT_TRUE(save(record({ { "bd", damaged } })).isUndefined());
        EXPECT_NE(logged.find("保存PNG操作参数错误！"), std::string::npos);
    }
    const Value refused = ask("保存PNG", record({ { "url", "/proc/none/x" }, { "bd", picture } }), "保存图片结果");
    EXPECT_TRUE(refused.isText());
}

TEST_F(WorkerManager, ReadsADrawnCode)
{
    constexpr std::string_view code[] = { "#######..#.##.#######", "#.....#.##.#..#.....#", "#.###.#.##..#.#.###.#",
        "#.###.#..#.#..#.###.#", "#.###.#.#...#.#.###.#", "#.....#.#..##.#.....#", "#######.#.#.#.#######",
        "........#####........", "##.#..##.##...###.##.", "#####..####..#.#..#..", ".##.###.....##.....#.",
        "##..#...#.##.##.#.###", "##.#..#.#...#.#...#.#", "........#..#...####..", "#######.#.#..###..##.",
        "#.....#..####....#.##", "#.###.#...##.##.#.##.", "#.###.#.##...##...#.#", "#.###.#..##.##.##...#",
        "#.....#.##.#...#...##", "#######.##.##.##..##." };
    // In the middle of a small picture, and in a corner of a large one, where it is seen only from near.
    const auto draw = [&](int width, int left, int top, int size) {
        const Ref<Bytes> picture = plain(width, width, 0xFFFFFFFF);
        for (int y = 0; y < 21 * size; ++y)
            for (int x = 0; x < 21 * size; ++x)
                if (code[y / size][x / size] == '#')
                    picture->data.replace(8 + 4 * (std::size_t(top + y) * width + left + x) + 1, 3, 3, '\x10');
        return picture;
    };
    for (const Ref<Bytes>& picture : { draw(200, 40, 30, 5), draw(2000, 1901, 1851, 2) })
        EXPECT_EQ(ask("解析二维码", record({ { "bd", picture } }), "二维码解析结果"), "营地 42");
    EXPECT_EQ(ask("解析二维码", record({ { "bd", plain(200, 200, 0xFF888888) } }), "二维码解析结果"), nullptr);
    EXPECT_NE(logged.find("二维码解析报错:"), std::string::npos);
    for (const Value& empty : { Value("none"), Value(plain(60000, 1, 0)), Value(plain(1, 60000, 0)) })
        EXPECT_EQ(ask("解析二维码", record({ { "bd", empty } }), "二维码解析结果"), nullptr);
}

TEST_F(WorkerManager, MakesMp3ThatTheGameCanPlay)
{
    std::string samples;
    for (int index = 0; index < 2 * 44100; ++index) {
        const auto sample = static_cast<float>(0.5 * std::sin(index * 2 * M_PI * 441 / 44100));
        samples.append(reinterpret_cast<const char*>(&sample), sizeof sample);
    }
    const auto convert = [&](const Value& name, bool isPacked) {
        workers->onSendToWorker(
            "w", "转换为MP3", record({ { "name", name }, { "byte", make<Bytes>(samples) }, { "压缩", isPacked } }));
    };
    std::map<std::string, std::string> made;
    std::string order;
    workers->addEventListener(
        "MP3转换结果",
        [&](const Value& sound) {
            order += sound[0].text().string() + " ";
            made[sound[0].text().string()] = sound[1].to<Ref<Bytes>>()->data;
        },
        nullptr, false);
    const std::string pipe = device.files().storage() + "/pipe"; // Who reads from it waits for its writer.
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    workers->onSendToWorker("w", "加载文件", record({ { "url", pipe } }));
    convert("one", false);
    convert("one", false); // The first is still waiting.
    convert(2, true);
    convert(3, false);
    std::ofstream(pipe).close();
    device.step();
    EXPECT_EQ(order, "one 2 3 ");
    EXPECT_EQ(inflate(made["2"]), made["one"]);

    const std::shared_ptr<Sound> sound = device.mixer().load(made["one"]);
    EXPECT_NEAR(sound->length(), 2000, 100);
    const auto channel = device.mixer().play(sound);
    std::vector<float> pairs(2 * 44100);
    static_cast<SoundMixer&>(device.mixer()).mix(pairs.data(), 44100);
    int crossings = 0;
    float loudest = 0;
    for (std::size_t index = 22050; index + 2 < 66150; index += 2) { // Half a second from its middle.
        crossings += pairs[index] < 0 && pairs[index + 2] >= 0;
        loudest = std::max(loudest, pairs[index]);
    }
    EXPECT_NEAR(crossings, 441 / 2, 2);
    EXPECT_NEAR(loudest, 0.5, 0.1);
}

TEST_F(WorkerManager, LoadsAndPacks)
{
    put("assets/song", "la");
    const Value loaded
        = ask("加载文件", record({ { "url", device.files().package() + "/assets/song" } }), "加载文件结果");
    EXPECT_EQ(loaded.as<Bytes>()->data, "la");
    EXPECT_EQ(ask("加载文件", record({ { "url", "/none" } }), "加载文件结果"), nullptr);
    FarServer server(device);
    EXPECT_TRUE(ask("加载文件", record(), "加载文件结果").isUndefined());
    EXPECT_EQ(inflate(ask("压缩二进制", make<Bytes>("bytes"), "压缩二进制结果").as<Bytes>()->data), "bytes");
}

TEST_F(WorkerManager, EndsInTheMiddleOfItsWork)
{
    const Ref<Bytes> large = plain(6000, 4000, 0xFF336699);
    for (const char* format : { "png", "jpegXR" }) {
        workers->addEventListener("保存图片结果", [] { FAIL(); });
        workers->onSendToWorker("w", "保存PNG",
            record({ { "url", device.files().storage() + "/large" }, { "bd", large }, { "压缩", true },
                { "格式", format } }));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        const double start = Device::stopwatch();
        workers->removeWorker("w");
        device.step();
        EXPECT_LT(Device::stopwatch() - start, 500) << "the whole picture takes seconds";
        workers->addNewWorker("w", make<Bytes>("IOSWorkerTest"));
    }
    EXPECT_FALSE(device.files().exists(device.files().storage() + "/large"));
}
