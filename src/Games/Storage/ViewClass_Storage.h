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
    // A tap on a cell shows what lies there; in batch mode all of it moves at once.
    void onBag(int index);
    void onStored(int index);
    static int selectStack(ThingGrid& grid, int index); // Marks the cell; how many things lie there.
    void store(int count);
    void takeOut(int count);

    Ref<PackageModel> m_bag;
    Ref<StorageModel> m_storage;
    Ref<ThingDetails> m_bagDetails, m_storedDetails;
};

template <>
Class& classOf<ViewClass_Storage>();
