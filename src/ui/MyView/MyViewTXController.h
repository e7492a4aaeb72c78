// The texts ("tx_...") and inputs ("txi_...") among a sprite's children, by name.

#pragma once

#include "display/container.h"

#include <map>
#include <set>

class MyTextInput;
class TextField;

class MyViewTXController final : public Object {
public:
    // `glyphs`: with a MyTextfield in the place of each text. `stage`: where the inputs lie; null for the usual place.
    void construct(const Ref<Container>& sprite, bool glyphs = false, const Ref<Container>& stage = nullptr);
    void destroyF();

    Ref<TextField> getTextField(const Text& name) const; // Null when there is none, as for inputs.
    Ref<MyTextInput> getInput(const Text& key) const; // "txi_" and the name's second part.
    Text getText(const Text& name) const; // The text, else that of the first name that begins so; or null.
    void setText(const Text& name, const Value& text); // "tx_" and "txi_" stand for all.
    // Called with the key, or the key and the text, when the player leaves an input.
    void addChangeEventListener(const Text& key, const Function& fun);
    void onHideInput(bool hides); // Shows again only what it has hidden itself.
    void onStopInput(bool stops); // Keeps the player from typing.

    Ref<Map> Dic_TX = record();
    Ref<Map> Dic_TXI = record();

private:
    void addText(const Ref<TextField>&, bool glyphs);
    void addInput(const Ref<Container>& sprite, const Ref<DisplayObject>& box, const Ref<Container>& stage);
    void onChange(const Text& key);

    std::map<std::string, std::vector<Function>, std::less<>> m_listeners;
    std::set<std::string> m_hidden; // The keys of the inputs that it has hidden.
};

template <>
Class& classOf<MyViewTXController>();
