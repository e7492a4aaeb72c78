#include "ui/MyView/MyTextInput.h"

#include "display/bitmap.h"
#include "display/text/native_text.h"
#include "object/numbers.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManagerOne.h"
#include "shell/Tool_StringBuild.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyTextInput, Sprite, getNewOne, onHideF, DestroyALL, initF, text, setValue, setFocus, getBitmapData, Name, ST,
    strDefault);

static std::vector<Ref<MyTextInput>> live;
static int hides = 0; // How often the inputs were hidden and not shown again.
static const Statics statics(Lifetime::Restart, [] {
    MyTextInput::DestroyALL();
    hides = 0;
});

// Pixels for a unit of the design stage.
static Point stageScale()
{
    const Value& scale = Config::stageScale;
    if (scale.isAbsent())
        return { 1, 1 };
    return scale.isNumber() ? Point{ scale.number(), scale.number() } : Point{ scale[0].number(), scale[1].number() };
}

Ref<MyTextInput> MyTextInput::getNewOne(
    const Ref<Container>& sprite, const Text& name, double size, const Value& givenColor, const Ref<Container>& stage)
{
    const Ref<DisplayObject> box = sprite->getChildByName(name);
    if (!box)
        return nullptr;
    const double height = box->height();
    const Point corner = sprite->localToGlobal({ box->x(), box->y() });
    const Point end = sprite->localToGlobal({ box->x() + box->width(), box->y() + height });
    const double ownSize = size > 0 ? std::min(size, height - 5) : height - 5;
    const double scale = (end.y - corner.y) / height; // The layout may have been fitted to a smaller screen.
    const Ref<MyTextInput> input = make<MyTextInput>(end.x - corner.x, end.y - corner.y, ownSize * scale);

    Value color = givenColor;
    const Ref<List> parts = name.characters()->split("_");
    input->Name = "txi_" + parts->at(1).text();
    for (int index = 2; index < parts->length(); ++index) {
        const Text part = parts->at(index).text(), rest = part.substring(2);
        if (part.startsWith("颜色") && rest.length() == 1)
            color = rest;
        else if (part.startsWith("颜色") && !rest.startsWith("0x"))
            color = toUint32(stringToNumber("0x" + rest));
        else if (part.startsWith("对齐"))
            input->setValue("对齐", rest);
        else if (part.startsWith("密码"))
            input->setValue("密码");
        else if (part.startsWith("默认"))
            input->setValue("默认文字", rest);
    }
    input->x(box->x());
    input->y(box->y());
    input->setValue("颜色", color);
    sprite->addChild(input);
    input->initF(stage);
    return input;
}

void MyTextInput::onHideF(bool isHidden)
{
    hides = std::max(0, hides + (isHidden ? 1 : -1));
    const std::vector<Ref<MyTextInput>> inputs = live; // Hiding ends the typing, which somebody may hear.
    for (const Ref<MyTextInput>& input : inputs)
        input->setValue("隐藏", isHidden);
}

void MyTextInput::DestroyALL()
{
    if (live.empty())
        return;
    NativeText::clearFocus();
    while (!live.empty())
        Ref(live.back())->dispose();
}

void MyTextInput::construct(double width, double height, double size)
{
    m_width = width;
    m_height = height;
    m_size = size > 0 ? size : 25;
    m_shows = 1 - hides;
    ST = make<NativeText>();
    ST->visible(m_shows >= 1);
    ST->addEventListener(NativeText::FOCUS_IN, bind<&MyTextInput::onFocusIn>(this));
    ST->addEventListener(NativeText::FOCUS_OUT, bind<&MyTextInput::onFocusOut>(this));
    place();
    live.push_back(this);
}

void MyTextInput::initF(const Ref<Container>& stage)
{
    if (!m_loop) {
        m_loop = make<MainManagerOne>();
        m_loop->addEnterFrameFun(bind<&MyTextInput::follow>(this));
    }
    ST->name = Name;
    if (stage)
        stage->addChild(ST);
    else if (!ST->parent())
        ST->attach();
    place();
}

void MyTextInput::dispose()
{
    const Ref<MyTextInput> kept = this;
    std::erase(live, kept);
    m_onChange = nullptr;
    ST->removeFromParent(true);
    if (const Ref<MainManagerOne> loop = std::exchange(m_loop, nullptr))
        loop->destroyF();
    Sprite::dispose();
    retire();
}

// Place

void MyTextInput::follow()
{
    if (!visible())
        return;
    const Rectangle before = ST->viewPort();
    place();
    ST->alpha(ST->viewPort() == before); // The text would trail behind its field while a window opens.
}

void MyTextInput::place()
{
    const Point corner = localToGlobal({}), scale = stageScale();
    ST->viewPort({ corner.x * scale.x + Config::stageRec.x, corner.y * scale.y + Config::stageRec.y,
        std::trunc(1 + m_width * scale.x), std::trunc(1 + m_height * scale.y) });
    if (const double size = m_size * std::min(scale.x, scale.y); size != ST->format().size) {
        TextFormat format = ST->format();
        format.size = size;
        ST->format(format);
    }
}

// Text

bool MyTextInput::showsDefault() const { return strDefault && ST->text() == strDefault; }

Text MyTextInput::text() const { return showsDefault() ? "" : ST->text(); }

void MyTextInput::text(const Text& text)
{
    if (strDefault && text == strDefault)
        strDefault = nullptr;
    ST->isPassword(m_isPassword);
    ST->text(text);
    settle();
}

void MyTextInput::setDefault(const Text& text)
{
    if (showsDefault())
        ST->text("");
    strDefault = text.isEmpty() ? Text() : text;
    settle();
}

void MyTextInput::onFocusIn()
{
    if (showsDefault())
        ST->text("");
    ST->isPassword(m_isPassword);
}

void MyTextInput::onFocusOut()
{
    const Ref<MyTextInput> kept = this;
    settle();
    if (const Function onChange = m_onChange)
        onChange(Name);
}

// Sets what shows while nobody types.
void MyTextInput::settle()
{
    if (NativeText::focused() == ST)
        return;
    if (!m_longest.isAbsent() && !showsDefault()) {
        const int limit = m_longest.isNumber() ? m_longest.integer() : m_longest["长度"].integer();
        const Text cut = Tool_StringBuild::rebuild_by_length(ST->text(), limit, static_cast<bool>(m_longest["中文"]));
        if (cut != ST->text())
            ST->text(cut);
    }
    if (strDefault && ST->text().isEmpty())
        ST->text(strDefault);
    ST->isPassword(m_isPassword && !showsDefault());
}

void MyTextInput::setValue(const Text& key, const Value& value)
{
    static const std::pair<std::string_view, unsigned> colors[]
        = { { "红", 0xFF0000 }, { "白", 0xFFFFFF }, { "黑", 0x000000 }, { "黄", 0xFFFF00 } };
    static const std::pair<std::string_view, TextFormat::Align> sides[] = { { "左", TextFormat::Align::Left },
        { "中", TextFormat::Align::Center }, { "右", TextFormat::Align::Right } };

    if (key == "颜色") {
        if (value.isNumber())
            ST->color(toUint32(value.number()));
        for (const auto& [word, color] : colors)
            if (value == word)
                ST->color(color);
    } else if (key == "对齐") {
        TextFormat format = ST->format();
        for (const auto& [word, align] : sides)
            if (value == word)
                format.align = align;
        ST->format(format);
    } else if (key == "隐藏") {
        m_shows += value ? -1 : 1;
        ST->visible(m_shows >= 1);
    } else if (key == "密码") {
        m_isPassword = true;
        ST->isPassword(!showsDefault());
    } else if (key == "仅数字") {
        ST->restrict = "0-9";
    } else if (key == "仅英文") {
        ST->restrict = "A-Z a-z";
    } else if (key == "仅数字英文") {
        ST->restrict = "A-Z a-z 0-9";
    } else if (key == "最大长度") {
        m_longest = value;
        settle();
    } else if (key == "输入事件") {
        m_onChange = value.function();
    } else if (key == "字号") {
        m_size = value.number();
        place();
    } else if (key == "默认文字") {
        setDefault(value.text());
    } else if (key == "可编辑") {
        ST->isEditable(static_cast<bool>(value));
    }
}

void MyTextInput::setFocus() { ST->assignFocus(); }

Ref<Bitmap> MyTextInput::getBitmapData() const { return Tool_SpriteUtils::onDrawToBitmapData(ST); }
