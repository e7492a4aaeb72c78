#include "shell/Tool_ObjUtils.h"

#include "assets/atlas/SwfMovieClip.h"
#include "display/filter.h"
#include "display/mesh_style.h"
#include "display/particle/particle_system.h"
#include "display/stage.h"
#include "object/stack.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MyPools.h"
#include "shell/Tool_ArrayUtils.h"
#include "shell/Tool_DictionUtils.h"
#include "shell/Tool_Function.h"
#include "ui/Tools/Tool_ImgUtils.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(Tool_ObjUtils, Object, getInstance, destroyF_One, destroyDisplayObj, destroyOrgSpr, hasFunction, onClearObj,
    getLengthOfObject, CopyF, isEqual, onComboObject, onGetValueFromObjAndDelete, getNewObjectFromPool,
    returnObjectToPool, add颜色滤镜, changeMeshStyle, Color滤镜Type_灰度, Color滤镜Type_亮度, Color滤镜Type_反色,
    Color滤镜Type_颜色);

static Ref<Tool_ObjUtils> instance;
static const Statics statics(Lifetime::Run, instance);

Ref<Tool_ObjUtils> Tool_ObjUtils::getInstance()
{
    if (!instance)
        instance = make<Tool_ObjUtils>();
    return instance;
}

// The static methods can also be called on the instance.
bool Tool_ObjUtils::hasOther(const Key& key) const { return objectClass().hasOther(key); }
Value Tool_ObjUtils::getOther(const Key& key) const { return objectClass().getOther(key); }
Value Tool_ObjUtils::callOther(const Key& key, Arguments arguments) { return objectClass().callOther(key, arguments); }

Value Tool_ObjUtils::destroyF_One(const Value& value)
{
    checkStack();
    if (value.isNumber())
        return 0;
    if (!value.isObject() || value.as<Class>())
        return nullptr;
    const Ref<Object> kept = value.object();
    if (auto* list = value.as<List>()) {
        while (list->length() > 0)
            for (const Value& item : std::exchange(list->items, {}))
                destroyF_One(item);
        Tool_ArrayUtils::returnArrayToPool(list);
    } else if (auto* map = value.as<Map>()) {
        const Ref<List> keys = map->keys();
        onClearObj(map);
        destroyF_One(keys); // A dictionary may have objects there too.
        if (!map->isDictionary())
            returnObjectToPool(map);
    } else if (value.has("destroyF")) {
        value.call("destroyF", {});
    } else if (Tool_Function::isScript(value)) { // A script without its own destroyF ends with what it extends.
        destroyF_One(Tool_Function::compiled(value));
    } else {
        if (auto* particles = value.as<ParticleSystem>()) {
            particles->stop();
            if (Config::NowGpu)
                Config::NowGpu->clock->remove(particles);
        }
        destroyDisplayObj(value);
    }
    return nullptr;
}

void Tool_ObjUtils::destroyDisplayObj(const Value& value)
{
    const Ref<DisplayObject> object = Tool_Function::compiled(value).as<DisplayObject>();
    if (!object)
        return;
    if (const Ref<Filter> filter = object->filter())
        filter->dispose();
    object->removeFromParent(true);
}

Value Tool_ObjUtils::destroyOrgSpr(const Ref<DisplayObject>& object)
{
    if (auto* container = dynamic_cast<Container*>(object.get()))
        container->removeChildren();
    if (object)
        object->removeFromParent();
    return nullptr;
}

bool Tool_ObjUtils::hasFunction(const Value& target, const Key& name)
{
    if (!target.isObject() || Tool_Function::isScript(target))
        return target.isObject(); // The script runtime reports a method that is missing when it is called.
    const Member* member = target.object()->objectClass().find(name);
    return (member && member->call) || target[name.text()].function();
}

void Tool_ObjUtils::onClearObj(const Ref<Map>& map)
{
    if (!map)
        return;
    const Ref<List> keys = map->keys(); // What is released may change the map.
    for (const Value& key : *keys)
        destroyF_One(onGetValueFromObjAndDelete(map, key));
}

int Tool_ObjUtils::getLengthOfObject(const Value& value)
{
    return value.isObject() ? value.object()->keys()->length() : 0;
}

Value Tool_ObjUtils::CopyF(const Value& value, bool 浅层)
{
    checkStack();
    if (auto* list = value.as<List>())
        return Tool_ArrayUtils::copyArr(list);
    if (const auto* map = value.as<Map>()) {
        const Ref<Map> copy = record();
        for (const auto& [key, entry] : *map)
            copy->set(key, CopyF(entry, 浅层));
        return copy;
    }
    if (浅层)
        return value;
    if (value.as<Image>())
        return Tool_ImgUtils::cloneImage(value.to<Ref<Image>>());
    if (value.as<Sprite>())
        return Tool_SpriteUtils::cloneSprite(value.to<Ref<Sprite>>());
    return value;
}

bool Tool_ObjUtils::isEqual(const Value& a, const Value& b)
{
    checkStack();
    if (a.isAbsent() || b.isAbsent())
        return a.isAbsent() && b.isAbsent();
    if (a.isNumber() && b.isNumber())
        return a == b || std::abs(a.number() - b.number()) < 0.00001;
    if (auto* list = a.as<List>())
        return b.as<List>() && Tool_ArrayUtils::isEqual(list, b.as<List>());
    if (auto* map = a.as<Map>())
        return Tool_DictionUtils::isEqual(map, b.as<Map>());
    return a.looselyEquals(b);
}

void Tool_ObjUtils::onComboObject(const Ref<Map>& target, const Ref<Map>& source, bool copies)
{
    if (!target || !source)
        return;
    for (const auto& [key, value] : *source) {
        const Value& old = target->get(key);
        if (value.isNumber() && old.isNumber())
            target->set(key, old.number() + value.number());
        else if (!value.isAbsent())
            target->set(key, copies ? CopyF(value) : value);
    }
}

Value Tool_ObjUtils::onGetValueFromObjAndDelete(const Ref<Map>& map, const Value& key)
{
    if (!map)
        return nullptr;
    const Value value = map->get(key);
    map->remove(key);
    return value;
}

Ref<Map> Tool_ObjUtils::getNewObjectFromPool(Arguments keysAndValues)
{
    const Ref<Map> pooled = MyPools::instance ? MyPools::instance->getFromPool("Object").as<Map>() : nullptr;
    const Ref<Map> result = pooled ? pooled : record();
    for (std::size_t index = 0; index < keysAndValues.size(); index += 2)
        result->set(keysAndValues[index], keysAndValues[index + 1]);
    return result;
}

void Tool_ObjUtils::returnObjectToPool(const Ref<Map>& object)
{
    if (!object || !MyPools::instance || !MyPools::instance->hasPool("Object"))
        return;
    object->clear();
    if (MyPools::instance->hasRoom("Object"))
        MyPools::instance->returnToPool("Object", record()); // The old object may still be held elsewhere.
}

Ref<Filter> Tool_ObjUtils::add颜色滤镜(const Ref<DisplayObject>& object, const Text& type, const Value& value)
{
    const double offset = value.isAbsent() ? 0 : value.number();
    const auto channel = [&](int bits) { return (value.integer() >> bits & 0xFF) / 255.0; };
    const auto [red, green, blue] = ColorMatrixFilter::greyWeights;
    Ref<List> matrix;
    if (type == Color滤镜Type_灰度)
        matrix = list({ red, green, blue, 0, offset, //
            red, green, blue, 0, offset, //
            red, green, blue, 0, offset, //
            0, 0, 0, 1, 0 });
    else if (type == Color滤镜Type_亮度)
        matrix = list({ 1, 0, 0, 0, offset, //
            0, 1, 0, 0, offset, //
            0, 0, 1, 0, offset, //
            0, 0, 0, 1, 0 });
    else if (type == Color滤镜Type_反色)
        matrix = list({ -1, 0, 0, 0, 255, //
            0, -1, 0, 0, 255, //
            0, 0, -1, 0, 255, //
            0, 0, 0, 1, 0 });
    else if (type == Color滤镜Type_颜色)
        matrix = list({ channel(16), green, blue, 0, 0, //
            red, channel(8), blue, 0, 0, //
            red, green, channel(0), 0, 0, //
            0, 0, 0, 1, 0 });
    else
        return nullptr;
    const Ref<ColorMatrixFilter> filter = make<ColorMatrixFilter>(matrix);
    object->filter(filter);
    return filter;
}

void Tool_ObjUtils::changeMeshStyle(const Ref<DisplayObject>& object, Class* style)
{
    if (auto* image = dynamic_cast<Image*>(object.get()))
        Value(style->create({})).to<Ref<MeshStyle>>()->apply(*image);
    for (const Ref<DisplayObject>& held : heldBy(object.get()))
        changeMeshStyle(held, style);
}

std::vector<Ref<DisplayObject>> Tool_ObjUtils::heldBy(const DisplayObject* object)
{
    std::vector<Ref<DisplayObject>> held;
    const auto* clip = dynamic_cast<const SwfMovieClip*>(object);
    const auto* container = dynamic_cast<const Container*>(object);
    if (const auto* pools = clip ? clip->_displayObjects.as<Map>() : nullptr) {
        for (const auto& [symbol, instances] : *pools)
            for (const Value& instance : instances.to<List*>()->items)
                if (auto* child = instance.as<DisplayObject>())
                    held.push_back(child);
    } else if (container) {
        for (int index = 0; index < container->numChildren(); ++index)
            held.push_back(container->getChildAt(index));
    }
    return held;
}
