// The places of the engine's own servers.

#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "object/statics.h"

using Listeners = std::vector<Function>;
static Listeners serverListeners, clientListeners;
static const Statics statics(Lifetime::Run, serverListeners, clientListeners, Util::serverURL, Util::uploadURL,
    Util::clientURL, Util::downloadURL, Util::serverURLArr, Util::uploadURLArr, Util::clientURLArr,
    Util::downloadURLArr);

static void add(Listeners& listeners, const Function& listener)
{
    if (std::ranges::find(listeners, listener) == listeners.end())
        listeners.push_back(listener);
}

void Util::addServerURLModifyListener(const Function& listener) { add(serverListeners, listener); }
void Util::addClientURLModifyListener(const Function& listener) { add(clientListeners, listener); }
void Util::forgetClientListeners() { clientListeners.clear(); }

static Text storedAddresses(const Text& kind)
{
    const Value stored = SaveLogic::getInstance()->getObject(kind);
    return stored.isText() && !stored.text().isEmpty() ? stored.text() : Text();
}

// Whether others are in use now.
static bool choose(const Text& kind, bool isForced, const Ref<List>& usual, Ref<List>& used, const Listeners& listeners)
{
    const Text stored = storedAddresses(kind);
    if (stored ? used && !isForced : used == usual)
        return false;
    used = stored ? Util::getURLArr(stored) : usual;
    const Listeners all = listeners;
    for (auto listener = all.rbegin(); listener != all.rend(); ++listener)
        tell(*listener, {});
    return true;
}

// The connection stands above this folder.
static void tellConnection(const Ref<List>& addresses)
{
    Class* const kind = Class::named("HttpConnect");
    if (const Value connection = kind ? Value(kind)["client"] : Value(); !connection.isAbsent())
        connection.call("setConnects", { addresses });
}

void Util::updateSaveServerURL(const Text& updateType)
{
    const auto chosen = [](const Text& kind, const Ref<List>& usual) {
        const Text stored = storedAddresses(kind);
        return stored ? getURLArr(stored) : usual;
    };
    choose("serverURL", updateType == "serverURL", serverURL, serverURLArr, serverListeners);
    uploadURLArr = chosen("uploadURL", uploadURL);
    if (choose("clientURL", updateType == "clientURL", clientURL, clientURLArr, clientListeners))
        tellConnection(clientURLArr);
    downloadURLArr = chosen("downloadURL", downloadURL);
}

Ref<List> Util::getURLArr(const Text& addresses)
{
    const Ref<List> found = addresses.characters()->split(";");
    for (Value& address : found->items) {
        const Text lower = address.text().toLower();
        if (!lower.startsWith("http://") && !lower.startsWith("https://"))
            address = "http://" + address.text();
    }
    return found;
}
