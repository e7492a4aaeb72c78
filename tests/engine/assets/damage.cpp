// Libraries come from outside: whatever is in them, the game goes on.

#include "assets/own_package.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/QGameMovieClip.h"
#include "object/json.h"
#include "object/random.h"
#include "object/serial.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

namespace {

struct Damage : OwnPackage {
    Damage() { expectWarning(""); }

    // Loads the library and plays all that it has.
    void play(const Value& library)
    {
        put("assets/x/x.qmc", serialize(library));
        put("assets/x/x/sheet.xml", R"(<A imagePath="a.png"><S name="pennant" width="4" height="4"/>
            <S name="left" width="4" height="2"/><S name="spark" width="2" height="2"/></A>)");
        put("assets/x/x/a.png", picture());
        load({ list({ "x", "qmc" }) });
        const Value loaded = QAssetManager::getInstance()->getLibObj("x");
        for (const char* table : { "mcObjs", "aliasObj" })
            if (const Ref<Map> all = loaded.get(table).as<Map>())
                for (const auto& [name, clip] : *all)
                    play(loaded, name.toText());
        manager->removeTexture("x");
    }
    void play(const Value& library, const Text& name)
    {
        Ref<QGameMovieClip> clip;
        try {
            clip = make<QGameMovieClip>(library, name);
            Config::NowGpu->stage->addChild(clip);
            if (const auto* labels = clip->getLabels().as<List>(); labels && labels->length() > 0)
                clip->gotoAndPlayLabel(labels->at(labels->length() - 1)["label"].text());
            clip->play();
            for (int frame = 0; frame < 4; ++frame) {
                device.step();
                Painter painter({ 0, 0, 200, 200 });
                clip->render(painter);
            }
            clip->gotoAndStop(clip->totalFrame() - 1);
            clip->getBounds(nullptr);
        } catch (const Error&) {
            // A clear refusal is as good.
        }
        if (clip)
            clip->dispose();
    }

    static Value anything()
    {
        const Value values[] = { nullptr, undefined, true, "", "root", "粒子_sparks", 0, -1, 1, 3, 1e5, 1e9, -1e300,
            0.0 / 0.0, list(), record(), list({ list(), 1 }), record({ { "x", 1 }, { "libName", "root" } }) };
        return values[Random::below(std::size(values))];
    }
    // Puts something else into one place of the library.
    static void damage(const Value& whole)
    {
        Value at = whole;
        for (;;) {
            const Ref<List> keys = at.isObject() ? at.object()->keys() : nullptr;
            if (!keys || keys->length() == 0)
                return;
            const Value key = keys->at(Random::below(keys->length())), inner = at[key];
            if (!inner.isObject() || Random::below(4) == 0)
                return at.set(key, anything());
            at = inner;
        }
    }
};

Value clips()
{
    std::ifstream file(std::filesystem::path(__FILE__).parent_path().parent_path() / "fairground.json");
    std::stringstream text;
    text << file.rdbuf();
    const Value library = parseJson(text.str());
    library.set("fileName", "x");
    return library;
}

Value skeleton()
{
    const Value library
        = parseJson(R"({"fileName":"x","imgArr":[{"name":"sheet"}],"aliasObj":{"a":{"fps":0.03,"totalFrame":9,
        "labels":[{"label":"go","begin":0,"end":4},{"label":"bend","begin":4,"end":9,"timeScale":2}],
        "a":"\npage\nsize: 4, 4\nbox\n  rotate: true\n  xy: 0, 0\n  size: 2, 2\n  orig: 4, 4\n  offset: 1, 1\n",
        "p":{"page":{"imgName":"sheet","w":2,"h":2}},"j":{
        "bones":[{"name":"root"},{"name":"arm","parent":"root","x":3,"rotation":20}],
        "slots":[{"name":"s","bone":"arm","attachment":"box","blend":"additive"},{"name":"m","bone":"root","attachment":"box"}],
        "skins":{"default":{"s":{"box":{"width":4,"height":4}},"m":{"box":{"type":"mesh","uvs":[0,0,1,0,0,1],
            "triangles":[0,1,2],"vertices":[1,1,0,0,1,2,0,4,0,0.5,1,4,0,0.5,1,0,0,4,1]}}}},
        "animations":{"go":{"bones":{"arm":{"rotate":[{"time":0,"angle":0,"curve":[0.1,0.2,0.3,1]},{"time":0.1,"angle":9}]}},
            "drawOrder":[{"time":0.05,"offsets":[{"slot":"s","offset":1}]}],"events":[{"time":0.1,"name":"hit"}]},
            "bend":{"slots":{"s":{"attachment":[{"time":0,"name":null}],"color":[{"time":0,"color":"ff0000ff"}]}}}}}}}})");
    return library;
}

} // namespace

TEST_F(Damage, EndsNoGame)
{
    const char* const rounds = std::getenv("DAMAGE_ROUNDS"); // More rounds, for a long look.
    Random::seed(rounds ? static_cast<std::uint64_t>(std::atoi(rounds)) : 1);
    for (int round = 0; round < (rounds ? std::atoi(rounds) : 60); ++round) {
        const Value library = round % 2 ? clips() : skeleton();
        for (int count = 1 + Random::below(3); count > 0; --count)
            damage(library);
        if (rounds)
            std::ofstream("damage.json") << writeJson(library);
        play(library);
    }
}
