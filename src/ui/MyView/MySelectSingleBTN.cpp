#include "ui/MyView/MySelectSingleBTN.h"

#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/BTNControllerGpu.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MySelectSingleBTN, Object, ValueType_ArrayIndex, ValueType_Name, creatBtnFromSprite, creatBtnFromArr, initF,
    clickF, clickNameF, setNow, selectNone, getNow, getNowName, getAllSelected, getBTN_by_Name, Spr, Arr, DicName, BC, Now, Busy,
    canCancel, canSelectMuti, funValueType, sprSecond);

static constexpr int on = BTN_Gpu::FrameSelect, off = BTN_Gpu::FrameNor;

// Making

Ref<MySelectSingleBTN> MySelectSingleBTN::creatBtnFromSprite(const Ref<Container>& sprite, const Function& change,
    const Value& id, const Text& prefix, bool canSelectMuti, int valueType)
{
    const Ref<List> options = readOptions(sprite, prefix, valueType == ValueType_ArrayIndex);
    const Ref<MySelectSingleBTN> group = make<MySelectSingleBTN>(sprite, change, id, canSelectMuti, valueType);
    group->initF(options);
    return group;
}

Ref<MySelectSingleBTN> MySelectSingleBTN::creatBtnFromArr(
    const Ref<Container>& sprite, const Ref<List>& options, const Function& change, const Value& id, bool canSelectMuti)
{
    const Ref<List> buttons = list();
    for (const Value& option : *options)
        buttons->add(option.isAbsent() || option.as<BTN_Gpu>()
                ? option
                : Tool_SpriteUtils::onWrapBtn(option.to<Ref<DisplayObject>>()));
    const Ref<MySelectSingleBTN> group = make<MySelectSingleBTN>(sprite, change, id, canSelectMuti);
    group->initF(list({ buttons, dictionary() }));
    return group;
}

Ref<List> MySelectSingleBTN::readOptions(const Ref<Container>& sprite, const Text& prefix, bool byNumber)
{
    const Ref<List> options = list();
    const Ref<Map> names = dictionary();
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children) {
        if (!dynamic_cast<SwfMovieClip*>(child.get()) || !child->name.startsWith(prefix))
            continue;
        const Ref<BTN_Gpu> button = Tool_SpriteUtils::onWrapBtn(child);
        button->setFrame(off);
        const int index = byNumber ? std::max(0, Value(child->name.substring(4)).integer()) : options->length();
        options->put(index, button);
        names->set(index, child->name);
    }
    return list({ options, names });
}

void MySelectSingleBTN::construct(
    const Ref<Container>& sprite, const Function& change, const Value& id, bool givenCanSelectMuti, int valueType)
{
    Spr = sprite;
    m_change = change;
    m_id = id;
    canSelectMuti = givenCanSelectMuti;
    funValueType = valueType;
}

void MySelectSingleBTN::initF(const Ref<List>& optionsAndNames)
{
    m_isReady = true;
    const Ref<List> options = optionsAndNames->at(0).as<List>();
    if (!options)
        return;
    Arr = options;
    if (const Ref<Map> names = optionsAndNames->at(1).as<Map>())
        DicName = names;
    if (Arr->length() == 0) {
        if (!dynamic_cast<SwfMovieClip*>(Spr.get()))
            return;
        canSelectMuti = true;
        const Ref<BTN_Gpu> button = Tool_SpriteUtils::onWrapBtn(Spr);
        Arr->add(button);
        listen(button, list({ Spr })); // The button itself would show its own frames.
        return;
    }
    for (const auto& [index, name] : *DicName)
        takePage(index.integer(), name.text());
    const auto* sprite = dynamic_cast<const SwfSprite*>(Spr.get());
    const Ref<DisplayObject> area = Spr->getChildByName("_area");
    if (area && sprite && !sprite->metaData.isAbsent())
        scroll(area, sprite->metaData);
    else
        listen(Spr, Arr);
}

void MySelectSingleBTN::takePage(int index, const Text& name)
{
    const Ref<DisplayObject> placeholder = Spr->getChildByName(pageOf(name));
    if (!placeholder)
        return;
    m_pages[index] = { Value(placeholder)["swfName"].text(), placeholder->classLink,
        { placeholder->x(), placeholder->y() }, { placeholder->scaleX(), placeholder->scaleY() } };
    m_pageIndex = std::min(m_pageIndex, Spr->getChildIndex(placeholder));
    placeholder->removeFromParent(true);
}

void MySelectSingleBTN::listen(const Ref<Container>& layer, const Ref<List>& entries)
{
    BC = make<BTNControllerGpu>(layer, entries, bind<&MySelectSingleBTN::clickF>(this));
    BC->autoChangeFrame = false;
    BC->冒泡方式 = BTNControllerGpu::冒泡_触发禁止;
}

void MySelectSingleBTN::destroyF()
{
    m_change = nullptr;
    destroy(sprSecond, m_list, BC, Arr);
    destroy(Spr);
    Arr = list();
    m_marks.clear();
    retire();
}

// Scrolling

void MySelectSingleBTN::scroll(const Ref<DisplayObject>& area, const Value& settings)
{
    const Ref<Sprite> layer = make<Sprite>();
    Spr->addChild(layer);
    for (const Value& button : *Arr)
        if (!button.isAbsent())
            layer->addChild(button.to<Ref<DisplayObject>>());
    listen(layer, Arr);
    const bool isAcross = settings["方向"] == "x";
    const Value edge = settings["边界"];
    m_list = make<MySlideMC>(layer, isAcross, !isAcross,
        Rectangle{ area->x(), area->y(), area->width(), area->height() }, edge ? edge.text() : "mid");
    m_list->BC2 = BC;
    if (settings["透明区域"])
        m_list->setValue("透明图", area);
    else
        area->removeFromParent(true);
    // The list must hear every touch to its end, so it is the list that keeps them from others.
    BC->冒泡方式 = nullptr;
    m_list->setValue("停止冒泡");

    for (const char* direction : { isAcross ? "左" : "上", isAcross ? "右" : "下" })
        if (const Ref<DisplayObject> mark = Spr->getChildByName(Text("_可滑动") + direction)) {
            mark->touchable(false);
            Spr->addChild(mark);
            m_marks[direction] = mark;
        }
    if (!m_marks.empty())
        m_list->setValue("移动事件", bind<&MySelectSingleBTN::onScroll>(this));
}

void MySelectSingleBTN::onScroll()
{
    const double x = m_list->Layer->x(), y = m_list->Layer->y();
    for (const auto& [direction, mark] : m_marks)
        mark->visible(direction == "上" ? y < m_list->maxY
                : direction == "下"     ? y > m_list->minY
                : direction == "左"     ? x < m_list->maxX
                                        : x > m_list->minX);
}

// Selecting

int MySelectSingleBTN::indexOf(const Value& nameOrIndex) const
{
    if (!nameOrIndex.isText())
        return nameOrIndex.isAbsent() ? -1 : nameOrIndex.integer();
    for (const auto& [index, name] : *DicName)
        if (name == nameOrIndex)
            return index.integer();
    return -1;
}

void MySelectSingleBTN::showFrame(int index, int frame) const
{
    if (const Ref<BTN_Gpu> button = Arr->at(index).as<BTN_Gpu>())
        button->setFrame(frame);
}

// False when nothing changes.
bool MySelectSingleBTN::select(int index)
{
    if (index == Now && !canCancel)
        return false;
    showFrame(Now, off);
    Now = index == Now ? -1 : index;
    showFrame(Now, on);
    showPage();
    return true;
}

void MySelectSingleBTN::turn(int index, bool isOn)
{
    if (const auto found = m_states.find(index); found != m_states.end() && found->second == isOn)
        return;
    m_states[index] = isOn;
    showFrame(index, isOn ? on : off);
}

void MySelectSingleBTN::showPage()
{
    destroy(sprSecond);
    const auto found = m_pages.find(Now);
    if (found == m_pages.end())
        return;
    const Page& page = found->second;
    sprSecond = MySourceManager::getInstance()->getSprFromSwf(page.library, page.symbol);
    if (!sprSecond)
        return;
    sprSecond->name = pageOf(DicName->get(Now).text());
    sprSecond->x(page.place.x);
    sprSecond->y(page.place.y);
    sprSecond->scaleX(page.scale.x);
    sprSecond->scaleY(page.scale.y);
    Spr->addChildAt(sprSecond, m_pageIndex);
}

void MySelectSingleBTN::clickF(int index)
{
    if (Busy)
        return;
    if (!m_isReady && Spr)
        initF(readOptions(Spr, "btn_", funValueType == ValueType_ArrayIndex));
    if (canSelectMuti)
        turn(index, getNow(index) != true);
    else if (!select(index))
        return;
    Value value = index;
    if (canSelectMuti && Arr->length() == 1)
        value = getNow(index);
    else if (const Value name = DicName->get(index); funValueType == ValueType_Name && !name.isAbsent())
        value = name;
    if (const Function change = m_change)
        m_id.isAbsent() || m_id == -1 ? change(value) : change(m_id, value);
}

void MySelectSingleBTN::clickNameF(const Text& name)
{
    if (const int index = indexOf(name); index >= 0)
        clickF(index);
}

void MySelectSingleBTN::setNow(const Value& nameOrIndex, bool isOn)
{
    const int index = indexOf(nameOrIndex);
    if (index == -1)
        return;
    if (canSelectMuti)
        turn(index, isOn);
    else
        select(index);
}

void MySelectSingleBTN::selectNone()
{
    showFrame(Now, off);
    Now = -1;
    showPage();
}

Value MySelectSingleBTN::getNow(const Value& nameOrIndex) const
{
    if (!canSelectMuti)
        return Now;
    const auto found = m_states.find(indexOf(nameOrIndex));
    return found != m_states.end() ? Value(found->second) : undefined;
}

Value MySelectSingleBTN::getNowName() const { return canSelectMuti ? nullptr : Value(DicName->get(Now).text()); }

Value MySelectSingleBTN::getAllSelected(bool byName) const
{
    if (!canSelectMuti)
        return Now < 0 ? Value(nullptr) : dictionary({ { Now, true } });
    const Ref<Map> selected = dictionary();
    for (const auto& [index, isOn] : m_states)
        if (isOn)
            selected->set(byName ? DicName->get(index) : Value(index), true);
    return selected;
}

Ref<BTN_Gpu> MySelectSingleBTN::getBTN_by_Name(const Text& name) const { return Arr->at(indexOf(name)).as<BTN_Gpu>(); }
