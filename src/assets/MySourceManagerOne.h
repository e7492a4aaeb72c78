// What one screen, window or panel has loaded. Mostly it is a member of its owner, made with it:
//
//     Ref<MySourceManagerOne> m_assets = make<MySourceManagerOne>();
//     m_assets->addSource(list({ list({ "SWF_Town", "swf" }) }), bind<&ViewClass_Town::initF>(this));
//
// Its destroyF hands what the next screen also needs over to it; only the rest is released.

#pragma once

#include "assets/MySourceManager.h"

class MySourceManagerOne final : public Object {
public:
    void construct(); // Throws when there is no asset manager.
    void destroyF(); // The callback does not come any more.
    void onRealDestroyF(); // Releases everything at once.
    // Releases all destroyed sets that still wait for the next screen, once the manager is through with them.
    static void onClearWaite();

    // Loads the entries that the set does not have yet; it takes those that it has, and repeated ones, off the list.
    // While the set is loading, further requests wait. `needLoadingMC`: a number shows the loading view with that
    // background, true the one with the first. Without `_autoClear` the view stays until onRemoveLoadView, and the
    // callback never comes.
    void addSource(const Ref<List>& entries, const Function& callback, const Value& needLoadingMC = false,
        bool _autoClear = true, Arguments more = {});
    void onRemoveLoadView();
    void onRemoveSources(const Ref<List>& kept); // Releases what is not on the list.
    void deleteSourceFromArray(const Ref<List>& names); // Releases nothing: the caller does that some day.

    // The asset manager's functions of the same names.
    Ref<Texture> getTexture(const Text& name) const { return m_manager->getTexture(name); }
    Ref<List> getTextureVector(const Text& prefix = "") const { return m_manager->getTextureVector(prefix); }
    Text getJson(const Text& name) const { return m_manager->getJson(name); }
    Ref<Swf> getSwf(const Text& library) const { return m_manager->getSwf(library); }
    Ref<Texture> getTextureFromSWF(const Text& library, const Text& image) const;
    Ref<SwfImage> getImgFromSwf(const Text& library, const Text& image) const;
    Ref<SwfImage> getS9FromSwf(const Text& library, const Text& image) const;
    Ref<SwfSprite> getSprFromSwf(const Text& library, const Text& sprite) const;
    Ref<SwfSprite> getMcFromSwf(const Text& library, const Text& clip) const;
    Ref<DisplayObject> getObjFromSwf(const Text& library, const Text& name) const;
    void setSwfAutoSmooth(const Text& library) const; // Images made from now on are drawn smoothly.

    Ref<List> Arr_source = list(); // The entries; null where one was released.
    Ref<Object> LView; // The loading view.
    // Makes the loading view, from the number of entries and `needLoadingMC`; with further arguments of addSource, from
    // one list of all of these.
    static inline Function Fun获得LoadView;

private:
    struct Request {
        Ref<List> entries;
        Function callback;
        Value needLoadingMC;
        bool autoClear;
    };

    void load(const Request&, Arguments more = {});
    void showLoadView(int count, const Value& needLoadingMC, Arguments more);
    void addOver();

    static std::vector<Ref<MySourceManagerOne>> s_waiting; // Sets that are destroyed, but not released yet.

    Ref<MySourceManager> m_manager;
    std::deque<Request> m_requests; // Requests that wait for the one that is loading.
    int m_requestCount = 0;
    int m_loadingLists = 0; // Lists that the asset manager still works on, also for requests that were ended early.
    bool m_isBusy = false;
    bool m_autoClear = true;
    Function m_callback;
};

template <>
Class& classOf<MySourceManagerOne>();
