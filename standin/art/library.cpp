#include "library.h"

#include "device/deflate.h"
#include "display/rectangle_packer.h"
#include "jpeg.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <set>

namespace {

constexpr double density = 2; // Pixels for a unit, so that pictures stay sharp on large screens.

void save(const std::filesystem::path& path, const std::string& bytes)
{
    std::ofstream file(path, std::ios::binary);
    if (!file.write(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        throw Error(path.string() + " can't be written");
}

double eased(double share, const std::string& easing)
{
    if (easing == "in")
        return share * share;
    if (easing == "out")
        return 1 - (1 - share) * (1 - share);
    if (easing == "back") { // Beyond the end and back.
        const double rest = share - 1;
        return rest * rest * (2.7 * rest + 1.7) + 1;
    }
    return easing == "both" ? share * share * (3 - 2 * share) : share;
}

// Metadata: the last word, if it is a record.
Value metaData(const Statement& statement)
{
    return statement.words.back().starts_with('{') ? parseJson(statement.words.back()) : Value();
}

// With its outermost pixels once more around it, so that its edges stay clean when it is drawn larger.
void putInto(Bitmap& sheet, const Bitmap& picture, int left, int top)
{
    for (int y = -1; y <= picture.height(); ++y)
        for (int x = -1; x <= picture.width(); ++x)
            sheet.pixel(left + x, top + y,
                picture.pixel(std::clamp(x, 0, picture.width() - 1), std::clamp(y, 0, picture.height() - 1)));
}

} // namespace

Library::Library(const std::string& name, const Script& script, const std::string& folder, double share)
    : m_name(name),
      m_folder("assets/" + name),
      m_share(share)
{
    for (const char* table : { "img", "s9", "spr", "mc", "particle", "text" })
        m_document->set(table, record());
    for (const Statement& statement : script.statements) {
        const std::string& kind = statement.words[0];
        if (kind == "paint")
            m_palette.add(statement);
        else if (kind == "folder")
            m_folder = statement.word(1);
        else if (kind == "img" || kind == "s9" || kind == "draw")
            m_drawings[statement.word(1)] = &statement;
        if (kind != "draw")
            m_kinds[statement.words.size() > 1 ? statement.words[1] : ""] = kind;
    }
    for (const Statement& statement : script.statements) {
        const std::string& kind = statement.words[0];
        if (kind == "img" || kind == "s9")
            picture(statement, kind == "s9");
        else if (kind == "spr")
            sprite(statement);
        else if (kind == "mc")
            clip(statement);
        else if (kind == "particle")
            particle(statement, folder);
        else if (kind == "picture")
            m_alone.push_back(draw(statement, 1));
        else if (kind != "draw" && kind != "paint" && kind != "folder")
            statement.fail("a library knows no " + kind);
    }
}

Library::Picture Library::draw(const Statement& statement, double scale) const
{
    Words words(statement, {}, 2);
    const double width = words.number();
    const Point whole{ width, words.number() };
    std::vector<Statement> shapes;
    for (const Statement& line : statement.below)
        if (line.words[0] == "scale")
            scale = evaluate(line.word(1), whole, line);
        else
            shapes.push_back(line);
    scale *= m_share;
    Canvas canvas(static_cast<int>(std::ceil(whole.x * scale)), static_cast<int>(std::ceil(whole.y * scale)), m_palette,
        m_drawings);
    canvas.draw(shapes, whole, { scale, 0, 0, scale, 0, 0 });
    return { statement.word(1), canvas.bitmap(), scale };
}

void Library::picture(const Statement& statement, bool isNineSlice)
{
    m_pictures.push_back(draw(statement, density));
    Words words(statement, {}, 2);
    const double width = words.number();
    const Point whole{ width, words.number() };
    Point pivot;
    for (const Statement& line : statement.below)
        if (line.words[0] == "pivot")
            pivot = { evaluate(line.word(1), whole, line), evaluate(line.word(2), whole, line) };

    if (!isNineSlice) {
        (*m_document).get("img").set(statement.word(1), list({ pivot.x, pivot.y }));
        return;
    }
    const double left = words.number(), top = words.isEnd() ? left : words.number();
    const double right = words.isEnd() ? left : words.number(), bottom = words.isEnd() ? top : words.number();
    m_document->get("s9").set(statement.word(1), list({ left, top, whole.x - left - right, whole.y - top - bottom }));
}

std::string Library::kindOf(const Statement& statement, const std::string& symbol) const
{
    const auto found = m_kinds.find(symbol);
    if (found == m_kinds.end())
        statement.fail("there is no symbol " + symbol);
    return found->second;
}

Value Library::child(const Statement& statement) const
{
    Words words(statement, {}, 0);
    const std::string& symbol = words.text();
    const bool isText = symbol == "text";
    const std::string name = words.text();
    const Ref<Map> child = record({ { "type", isText ? "text" : kindOf(statement, symbol) }, { "url", symbol },
        { "name", name == "-" ? "" : name }, { "x", words.number() }, { "y", words.number() }, { "sx", 1 }, { "sy", 1 },
        { "skewx", 0 }, { "skewy", 0 }, { "alpha", 1 } });
    if (isText) {
        child->set("w", words.number());
        child->set("h", words.number());
        child->set("text", words.text());
        child->set("font", "Arial");
        child->set("size", 20);
        child->set("align", "center");
        child->set("bold", false);
        child->set("italic", false);
        child->set("color", 0);
    }
    while (!words.isEnd())
        if (isText && words.takes("size")) {
            child->set("size", words.number());
        } else if (isText && words.takes("color")) {
            child->set("color", std::stoul(words.text().substr(1), nullptr, 16));
        } else if (words.takes("left")) {
            child->set("align", "left");
        } else if (words.takes("middle")) { // Texts stand at the top of their box: it becomes as low as a line.
            const double line = std::ceil(child->get("size").number() * 1.3);
            child->set("y", child->get("y").number() + std::floor((child->get("h").number() - line) / 2));
            child->set("h", line);
        } else if (words.takes("right")) {
            child->set("align", "right");
        } else if (words.takes("bold")) {
            child->set("bold", true);
        } else if (words.takes("italic")) {
            child->set("italic", true);
        } else if (words.takes("size")) {
            child->set("w", words.number());
            child->set("h", words.number());
        } else if (words.takes("scale")) {
            child->set("sx", words.number());
            child->set("sy", words.isNumber() ? words.number() : child->get("sx").number());
        } else if (words.takes("turn")) {
            child->set("skewx", words.number());
            child->set("skewy", child->get("skewx"));
        } else if (words.takes("alpha")) {
            child->set("alpha", words.number());
        } else if (words.takes("blend")) {
            child->set("blend", words.text());
        } else {
            words.fail("a child knows no " + words.text());
        }
    if (child->get("type") == "s9" && !child->has("w"))
        statement.fail("it needs a size");
    return child;
}

Value Library::children(const std::vector<Statement>& statements) const
{
    const Ref<List> all = list();
    std::map<std::string, int> counts;
    for (const Statement& statement : statements) {
        const Value one = child(statement);
        one.set("index", counts[statement.words[0]]++);
        all->add(one);
    }
    return all;
}

void Library::sprite(const Statement& statement)
{
    const Ref<List> content = children(statement.below).to<Ref<List>>();
    if (const Value meta = metaData(statement); !meta.isAbsent())
        content->unshift({ meta });
    m_document->get("spr").set(statement.word(1), content);
}

void Library::clip(const Statement& statement)
{
    const Ref<List> frames = list(), labels = list();
    const Ref<Map> repeated = record(), events = record(), counts = record();
    int moves = 0;
    std::string easing;
    const auto close = [&] { // The label that is open.
        if (labels->length() > 0)
            labels->items.back().set(2, frames->length() - 1);
    };
    for (const Statement& line : statement.below) {
        Words words(line, {});
        if (line.words[0] == "label") {
            close();
            labels->add(list({ words.text(), frames->length(), frames->length() }));
        } else if (line.words[0] == "event") {
            events->set(frames->length(), words.text());
        } else if (line.words[0] == "move") {
            moves = static_cast<int>(words.number());
            easing = words.isEnd() ? "" : words.text();
        } else if (line.words[0] == "frame") {
            const Value content = children(line.below);
            if (moves > 0) {
                const Value from = frames->items.back();
                for (int step = 1; step < moves; ++step) {
                    const double share = eased(double(step) / moves, easing);
                    const Ref<List> between = list();
                    for (const Value former : *from.to<List*>())
                        for (const Value latter : *content.to<List*>())
                            if (former["name"] == latter["name"] && former["url"] == latter["url"]) {
                                const Ref<Map> one = record();
                                for (const auto& [key, value] : *former.as<Map>())
                                    one->set(key, value);
                                for (const char* key : { "x", "y", "sx", "sy", "skewx", "skewy", "alpha", "w", "h" })
                                    if (former.has(key))
                                        one->set(key,
                                            former[key].number()
                                                + (latter[key].number() - former[key].number()) * share);
                                between->add(one);
                                break;
                            }
                    frames->add(between);
                }
                moves = 0;
            }
            frames->add(content);
            const int count = words.isEnd() ? 1 : std::stoi(words.text().substr(1));
            for (int more = 1; more < count; ++more) {
                repeated->set(frames->length(), true);
                frames->add(list());
            }
        } else {
            line.fail("a clip knows no " + line.words[0]);
        }
    }
    close();
    if (frames->length() == 0)
        statement.fail("a clip needs a frame");
    for (const Value frame : *frames)
        for (const Value one : *frame.to<List*>()) {
            const int needed = one["index"].integer() + 1;
            if (counts->get(one["url"].text())[1].integer() < needed)
                counts->set(one["url"], list({ one["type"], needed }));
        }
    const Ref<Map> clip = record({ { "frames", frames }, { "labels", labels }, { "objCount", counts },
        { "loop", statement.words.size() > 2 && statement.words[2] == "loop" } });
    if (repeated->size() > 0)
        clip->set("重复", repeated);
    if (events->size() > 0)
        clip->set("frameEvents", events);
    if (const Value meta = metaData(statement); !meta.isAbsent())
        clip->set("meta", meta);
    m_document->get("mc").set(statement.word(1), clip);
}

void Library::particle(const Statement& statement, const std::string& folder)
{
    std::ifstream file(folder + "/" + statement.word(3));
    if (!file)
        statement.fail(statement.word(3) + " can't be read");
    const std::string xml{ std::istreambuf_iterator<char>(file), {} };
    m_document->get("particle").set(statement.word(1), record({ { "img", statement.word(2) }, { "xml", xml } }));
}

void Library::write(const std::string& package) const
{
    for (const Picture& picture : m_alone) {
        std::filesystem::create_directories(std::filesystem::path(package) / "assets");
        save(std::filesystem::path(package) / "assets" / picture.name,
            picture.name.ends_with(".png") ? picture.bitmap->toPng() : toJpeg(*picture.bitmap));
    }
    if (m_alone.size() > 0 && m_pictures.empty())
        return;

    // The smallest sheet that holds all; large pictures first.
    std::vector<const Picture*> order;
    for (const Picture& picture : m_pictures)
        order.push_back(&picture);
    std::ranges::stable_sort(order, [](const Picture* a, const Picture* b) {
        return std::max(a->bitmap->width(), a->bitmap->height()) > std::max(b->bitmap->width(), b->bitmap->height());
    });
    Ref<Bitmap> sheet;
    std::string places;
    for (const auto& [width, height] : { std::pair{ 64, 64 }, { 128, 128 }, { 256, 256 }, { 512, 256 }, { 512, 512 },
             { 1024, 512 }, { 1024, 1024 }, { 2048, 1024 }, { 2048, 2048 }, { 4096, 2048 }, { 4096, 4096 } }) {
        RectanglePacker packer(width, height);
        places.clear();
        sheet = make<Bitmap>(width, height);
        const bool isWhole = std::ranges::all_of(order, [&](const Picture* picture) {
            const Rectangle place = packer.insert(picture->bitmap->width() + 2, picture->bitmap->height() + 2);
            if (place.isEmpty())
                return false;
            putInto(*sheet, *picture->bitmap, int(place.x) + 1, int(place.y) + 1);
            const auto attribute = [&](const char* name, double value) {
                places += std::string(" ") + name + "=\"" + Value(value).toText().string() + "\"";
            };
            places += "  <SubTexture name=\"" + picture->name + "\"";
            attribute("x", place.x + 1);
            attribute("y", place.y + 1);
            attribute("width", picture->bitmap->width());
            attribute("height", picture->bitmap->height());
            attribute("scale", picture->scale);
            places += "/>\n";
            return true;
        });
        if (isWhole)
            break;
        sheet = nullptr;
    }
    if (!sheet)
        throw Error(m_name + " has more pictures than one sheet can hold");

    const std::filesystem::path folder = std::filesystem::path(package) / m_folder;
    std::filesystem::create_directories(folder);
    save(folder / (m_name + ".png"), sheet->toPng());
    save(folder / (m_name + ".xml"), "<TextureAtlas>\n" + places + "</TextureAtlas>\n");
    save(folder / (m_name + ".bytes"), deflate(writeJson(m_document)));
}
