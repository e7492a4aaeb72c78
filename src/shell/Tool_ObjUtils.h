// Release, copy and comparison of any value. All of it can also be called on the instance.

#pragma once

#include "display/display_object.h"

class Tool_ObjUtils final : public Object {
public:
    static Ref<Tool_ObjUtils> getInstance();

    // Releases what the value holds: lists and maps are emptied, objects get their destroyF, display objects leave the
    // display. Gives null, or 0 for a number; owners in C++ write destroy(m_view, m_buttons) instead.
    static Value destroyF_One(const Value&);
    static void destroyDisplayObj(const Value&);
    static Value destroyOrgSpr(const Ref<DisplayObject>&); // The children are only taken off. Gives null.
    static bool hasFunction(const Value& target, const Key& name);
    static void onClearObj(const Ref<Map>&); // Releases the entries; the map stays.
    static int getLengthOfObject(const Value&);

    static Value CopyF(const Value&, bool 浅层 = false); // Class instances are shared, pictures and sprites copied.
    static bool isEqual(const Value&, const Value&); // Compares by content; numbers to the fifth digit.
    static void onComboObject(const Ref<Map>& target, const Ref<Map>& source, bool copies = false); // Adds up numbers.
    static Value onGetValueFromObjAndDelete(const Ref<Map>&, const Value& key);
    static Ref<Map> getNewObjectFromPool(Arguments keysAndValues = {});
    static void returnObjectToPool(const Ref<Map>&);

    Ref<Filter> add颜色滤镜(const Ref<DisplayObject>&, const Text& type, const Value& value = {});
    static void changeMeshStyle(const Ref<DisplayObject>&, Class* style); // Changes every image in it.
    // What an object on the display holds: its children, and for a clip those of all its frames.
    static std::vector<Ref<DisplayObject>> heldBy(const DisplayObject*);

    Text Color滤镜Type_灰度 = "灰度";
    Text Color滤镜Type_亮度 = "亮度";
    Text Color滤镜Type_反色 = "反色";
    Text Color滤镜Type_颜色 = "颜色";

    bool hasOther(const Key&) const override;
    Value getOther(const Key&) const override;
    Value callOther(const Key&, Arguments) override;
};

template <>
Class& classOf<Tool_ObjUtils>();

// Releases members and clears them. They are cleared first, since what they hold may call back.
template <class... Member>
void destroy(Member&... members)
{
    (Tool_ObjUtils::destroyF_One(std::exchange(members, Member())), ...);
}
