#include "ui/MyView/MyViewTXController.h"

#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MyTextInput.h"
#include "ui/MyView/MyTextfield.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyViewTXController, Object, getTextField, getInput, getText, setText, addChangeEventListener, onHideInput,
    onStopInput, Dic_TX, Dic_TXI);

void MyViewTXController::construct(const Ref<Container>& sprite, bool glyphs, const Ref<Container>& stage)
{
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children)
        if (auto* field = dynamic_cast<TextField*>(child.get()); field && child->name.startsWith("tx_"))
            addText(field, glyphs);
        else if (child->name.startsWith("txi_"))
            addInput(sprite, child, stage);
}

void MyViewTXController::addText(const Ref<TextField>& field, bool glyphs)
{
    field->autoScale(true);
    if (!glyphs) {
        Dic_TX->set(field->name, field);
        return;
    }
    const Ref<MyTextfield> own = make<MyTextfield>(field->width(), field->height(), field->text(), field->format());
    own->name = field->name;
    Tool_SpriteUtils::onTakePlace(own, field);
    field->dispose();
    Dic_TX->set(own->name, own);
}

void MyViewTXController::addInput(
    const Ref<Container>& sprite, const Ref<DisplayObject>& box, const Ref<Container>& stage)
{
    const auto* field = dynamic_cast<const TextField*>(box.get());
    const Ref<MyTextInput> input = MyTextInput::getNewOne(sprite, box->name,
        field ? field->format().size * field->scaleY() : 0, field ? Value(field->color()) : "白", stage);
    Dic_TXI->set(input->Name, input);
    if (field && !input->strDefault)
        input->setValue("默认文字", field->text());
    box->visible(false);
}

void MyViewTXController::destroyF()
{
    m_listeners.clear();
    Tool_ObjUtils::onClearObj(Dic_TX);
    Tool_ObjUtils::onClearObj(Dic_TXI);
    retire();
}

Ref<TextField> MyViewTXController::getTextField(const Text& name) const { return Dic_TX->get(name).as<TextField>(); }
Ref<MyTextInput> MyViewTXController::getInput(const Text& key) const { return Dic_TXI->get(key).as<MyTextInput>(); }

Text MyViewTXController::getText(const Text& name) const
{
    for (const Ref<Map>& texts : { Dic_TX, Dic_TXI })
        if (texts->has(name))
            return texts->get(name)["text"].text();
    for (const Ref<Map>& texts : { Dic_TX, Dic_TXI })
        for (const auto& [key, field] : *texts)
            if (key.view().starts_with(name))
                return field["text"].text();
    return nullptr;
}

void MyViewTXController::setText(const Text& name, const Value& text)
{
    const Text shown = text.isAbsent() ? Text("") : text.toText();
    for (const auto& [all, texts] : { std::pair{ "tx_", Dic_TX }, { "txi_", Dic_TXI } })
        for (const auto& [key, field] : *texts)
            if (name == all || key == name)
                field.set("text", shown);
}

void MyViewTXController::addChangeEventListener(const Text& key, const Function& fun)
{
    const Ref<MyTextInput> input = getInput(key);
    if (!input || !fun)
        return;
    input->setValue("输入事件", bind<&MyViewTXController::onChange>(this));
    std::vector<Function>& listeners = m_listeners[key.string()];
    if (std::ranges::find(listeners, fun) == listeners.end())
        listeners.push_back(fun);
}

void MyViewTXController::onChange(const Text& key)
{
    const Ref<MyViewTXController> kept = this;
    const std::vector<Function> listeners = m_listeners[key.string()];
    for (const Function& listener : listeners)
        if (const Ref<MyTextInput> input = getInput(key)) // A listener may end the screen.
            listener.parameters() == 2 ? listener(key, input->text()) : listener(key);
}

void MyViewTXController::onHideInput(bool hides)
{
    for (const auto& [key, input] : *Dic_TXI) {
        const std::string name = key.toText().string();
        if (hides ? m_hidden.insert(name).second : m_hidden.erase(name) > 0)
            input.to<MyTextInput*>()->setValue("隐藏", hides);
    }
}

void MyViewTXController::onStopInput(bool stops)
{
    for (const auto& [key, input] : *Dic_TXI)
        input.to<MyTextInput*>()->setValue("可编辑", !stops);
}
