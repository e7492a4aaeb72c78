// The storage, where the player puts what the bag need not hold.

#pragma once

#include "ui/GameWindow.h"

class PackageModel;
class StorageModel;
class ThingDetails;
class ThingGrid;

class ViewClass_Storage final : public GameWindow {
public:
    ViewClass_Storage();
    ~ViewClass_Storage() override;
    void construct(const Function& fun);

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    void onBag(int index) { select(*m_bagDetails, index, true); }
    void onStored(int index) { select(*m_storedDetails, index, false); }
    void select(ThingDetails& details, int index, bool isBag);
    void move(bool isBag, int count);

    Ref<PackageModel> m_bag;
    Ref<StorageModel> m_storage;
    Ref<ThingDetails> m_bagDetails, m_storedDetails;
};

template <>
Class& classOf<ViewClass_Storage>();
