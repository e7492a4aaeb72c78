#include "shell/MyKeyboardManager.h"

REFLECT(MyKeyboardManager, Object, onForceDown, onForceUp, onUpAll, isDown, add转换Key, addFunctionListener,
    removeFunctionListener, add组合按键监听, stopEventMop, S, Dic, Funs_Down, Funs_Up, Funs_组合键, Dic转换,
    Dic_stop冒泡, pause, noKeyEvent);

static constexpr const char* every = "Every";

void MyKeyboardManager::construct(const Ref<EventDispatcher>& stage)
{
    S = stage;
    if (!stage)
        return;
    stage->addEventListener(KeyEvent::KEY_DOWN, bind<&MyKeyboardManager::onKey>(this));
    stage->addEventListener(KeyEvent::KEY_UP, bind<&MyKeyboardManager::onKey>(this));
}

void MyKeyboardManager::destroyF()
{
    if (!S)
        return;
    S->removeEventListener(KeyEvent::KEY_DOWN, bind<&MyKeyboardManager::onKey>(this));
    S->removeEventListener(KeyEvent::KEY_UP, bind<&MyKeyboardManager::onKey>(this));
    S = nullptr;
}

void MyKeyboardManager::onKey(const Ref<KeyEvent>& event)
{
    if (noKeyEvent)
        return;
    const Value translated = Dic转换->get(event->keyCode);
    const Value key = translated ? translated : event->keyCode;
    if (Dic_stop冒泡->get(key) || Dic_stop冒泡->get("all"))
        event->preventDefault();
    change(key, event->type == KeyEvent::KEY_DOWN);
}

void MyKeyboardManager::onForceDown(const Value& key) { change(key, true); }
void MyKeyboardManager::onForceUp(const Value& key) { change(key, false); }

void MyKeyboardManager::change(const Value& key, bool isDown)
{
    if (pause || Dic->get(key) == Value(isDown))
        return;
    const Ref<MyKeyboardManager> kept(this);
    Dic->set(key, isDown);
    const Ref<Map> functions = isDown ? Funs_Down : Funs_Up;
    // The lists are read anew for each call, since a listener may change them.
    const Ref<List> forEvery = functions->get(every).as<List>(), forKey = functions->get(key).as<List>();
    for (int index = 0; index < forEvery->length(); ++index)
        forEvery->at(index).function()(key);
    for (int index = 0; forKey && index < forKey->length(); ++index)
        if (const Function function = forKey->at(index).function())
            function();
        else
            runCombinations(forKey->at(index).as<List>());
}

void MyKeyboardManager::runCombinations(const Ref<List>& combinations)
{
    for (int index = 0; index < combinations->length(); ++index) {
        const Ref<List> keys = combinations->at(index)["keys"].as<List>();
        if (std::ranges::all_of(keys->items, [&](const Value& key) { return key == Value("ctrl") || isDown(key); }))
            combinations->at(index)["function"].function()();
    }
}

void MyKeyboardManager::onUpAll()
{
    for (const auto& [key, isDown] : *Dic)
        Dic->set(key, false);
}

void MyKeyboardManager::add转换Key(int code, const Value& key) { Dic转换->set(code, key); }

const Ref<Map>& MyKeyboardManager::listeners(const Text& kind, const Function& listener) const
{
    if (!listener || (kind != "down" && kind != "up"))
        throw Error("错误的参数");
    return kind == "down" ? Funs_Down : Funs_Up;
}

static Ref<List> listIn(const Ref<Map>& map, const Value& key)
{
    if (!map->has(key))
        map->set(key, list());
    return map->get(key).as<List>();
}

void MyKeyboardManager::addFunctionListener(const Value& key, const Function& listener, const Text& kind)
{
    const Ref<List> functions = listIn(listeners(kind, listener), key.isAbsent() ? every : key);
    if (functions->indexOf(listener) < 0)
        functions->add(listener);
}

void MyKeyboardManager::removeFunctionListener(const Value& key, const Function& listener, const Text& kind)
{
    if (auto* functions = listeners(kind, listener)->get(key.isAbsent() ? every : key).as<List>())
        functions->remove(listener);
}

void MyKeyboardManager::add组合按键监听(const Ref<List>& keys, const Function& listener)
{
    const Value trigger = keys->at(keys->length() - 1);
    const bool isFirst = !Funs_组合键->has(trigger);
    const Ref<List> combinations = listIn(Funs_组合键, trigger);
    if (isFirst) // Combinations have their turn together among the key's listeners.
        listIn(Funs_Down, trigger)->add(combinations);
    combinations->add(record({ { "keys", keys }, { "function", listener } }));
}

void MyKeyboardManager::stopEventMop(const Value& key, bool stops) { Dic_stop冒泡->set(key, stops); }
