#include "assets/MySourceManagerOne.h"

#include "device/device.h"
#include "object/statics.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MySourceManagerOne, Object, onRealDestroyF, onClearWaite, addSource, onRemoveLoadView, onRemoveSources,
    deleteSourceFromArray, getTexture, getTextureVector, getJson, getSwf, getTextureFromSWF, getImgFromSwf,
    getS9FromSwf, getSprFromSwf, getMcFromSwf, getObjFromSwf, setSwfAutoSmooth, Arr_source, LView, Fun获得LoadView);

std::vector<Ref<MySourceManagerOne>> MySourceManagerOne::s_waiting;
static const Statics statics(Lifetime::Run, MySourceManagerOne::Fun获得LoadView);

static bool holds(const Ref<List>& entries, const Value& entry)
{
    return std::ranges::any_of(entries->items, [&](const Value& one) { return Tool_ObjUtils::isEqual(one, entry); });
}

void MySourceManagerOne::construct()
{
    if (!MySourceManager::instance)
        throw Error("无法新建");
    m_manager = MySourceManager::instance;
}

void MySourceManagerOne::destroyF()
{
    if (isRetired())
        return;
    retire();
    m_requests.clear();
    m_callback = nullptr;
    destroy(LView);
    s_waiting.push_back(this);
}

void MySourceManagerOne::onRealDestroyF() { m_manager->removeTextures(Arr_source); }

void MySourceManagerOne::onClearWaite()
{
    for (const Ref<MySourceManagerOne>& set : std::exchange(s_waiting, {}))
        if (set->m_loadingLists > 0 && !set->m_manager->isRetired())
            s_waiting.push_back(set); // What is still to come can't be released yet.
        else
            set->onRealDestroyF();
}

void MySourceManagerOne::addSource(
    const Ref<List>& entries, const Function& callback, const Value& needLoadingMC, bool _autoClear, Arguments more)
{
    const Request request{ entries, callback, needLoadingMC, _autoClear };
    if (m_isBusy)
        m_requests.push_back(request);
    else
        load(request, more);
}

void MySourceManagerOne::load(const Request& request, Arguments more)
{
    m_isBusy = true;
    m_autoClear = request.autoClear;
    m_callback = request.autoClear ? request.callback : nullptr;
    for (const Value& entry : std::exchange(request.entries->items, {}))
        if (!holds(Arr_source, entry) && !holds(request.entries, entry))
            request.entries->add(entry);
    const int count = request.entries->length();
    Arr_source->items.insert(Arr_source->items.end(), request.entries->items.begin(), request.entries->items.end());
    // A request that was ended early may still be loading when the next one runs, or when the set is gone.
    ++m_loadingLists;
    m_manager->addTexture(request.entries, [self = Ref(this), number = ++m_requestCount] {
        --self->m_loadingLists;
        if (self->m_isBusy && number == self->m_requestCount)
            self->addOver();
    });
    // Waiting sets go only now that this set's entries are counted, so that nothing goes that both need.
    for (std::size_t index = 0; index < s_waiting.size(); ++index)
        Ref(s_waiting[index])->onRemoveSources(Arr_source);
    showLoadView(count, request.needLoadingMC, more);
}

void MySourceManagerOne::showLoadView(int count, const Value& needLoadingMC, Arguments more)
{
    if (Fun获得LoadView && more.size() == 0) {
        LView = Fun获得LoadView(count, needLoadingMC).object();
    } else if (Fun获得LoadView) {
        const Ref<List> all = list({ count, needLoadingMC });
        all->push(more);
        LView = Fun获得LoadView(all).object();
    }
    if (!LView && (needLoadingMC.isNumber() || needLoadingMC == true))
        LView = Tool_Function::onNewClass_NoVer(
            "LoadingView", list({ count, needLoadingMC.isNumber() ? needLoadingMC : Value(0) }));
}

void MySourceManagerOne::onRemoveLoadView()
{
    m_autoClear = true;
    addOver();
}

void MySourceManagerOne::addOver()
{
    if (!m_autoClear || isRetired())
        return;
    const Ref<MySourceManagerOne> kept = this; // The callback may end this set.
    destroy(LView);
    if (const Function callback = std::exchange(m_callback, nullptr))
        Device::current().guard([&] { callback(); });
    m_isBusy = false;
    if (!m_requests.empty()) {
        const Request next = m_requests.front();
        m_requests.pop_front();
        load(next);
    }
    onClearWaite();
}

void MySourceManagerOne::onRemoveSources(const Ref<List>& kept)
{
    const Ref<List> released = list();
    for (Value& entry : Arr_source->items)
        // What is still to come can't be released yet.
        if (!entry.isAbsent() && !holds(kept, entry) && m_manager->isLoaded(entry[0].text()))
            released->add(std::exchange(entry, nullptr));
    m_manager->removeTextures(released);
}

void MySourceManagerOne::deleteSourceFromArray(const Ref<List>& names)
{
    std::erase_if(
        Arr_source->items, [&](const Value& entry) { return !entry.isAbsent() && names->indexOf(entry[0]) >= 0; });
}

Ref<Texture> MySourceManagerOne::getTextureFromSWF(const Text& library, const Text& image) const
{
    return m_manager->getTextureFromSWF(library, image);
}

Ref<SwfImage> MySourceManagerOne::getImgFromSwf(const Text& library, const Text& image) const
{
    return m_manager->getImgFromSwf(library, image);
}

Ref<SwfImage> MySourceManagerOne::getS9FromSwf(const Text& library, const Text& image) const
{
    return m_manager->getS9FromSwf(library, image);
}

Ref<SwfSprite> MySourceManagerOne::getSprFromSwf(const Text& library, const Text& sprite) const
{
    return m_manager->getSprFromSwf(library, sprite);
}

Ref<SwfSprite> MySourceManagerOne::getMcFromSwf(const Text& library, const Text& clip) const
{
    return m_manager->getMcFromSwf(library, clip);
}

Ref<DisplayObject> MySourceManagerOne::getObjFromSwf(const Text& library, const Text& name) const
{
    return m_manager->getObjFromSwf(library, name);
}

void MySourceManagerOne::setSwfAutoSmooth(const Text& library) const
{
    if (const Ref<Swf> swf = getSwf(library))
        swf->textureSmoothing = "bilinear";
}
