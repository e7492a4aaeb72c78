// The storage beside the bag. In batch mode its screen moves whole stacks; "_批量" shows that.

#pragma once

#include "Games/Models/views/things/ThingGrid.h"

class StorageModel final : public ThingGrid {
public:
    void construct(const Ref<SwfSprite>& sprite);

    bool isAuto() const { return m_isAuto; } // Whether the batch mode is on.
    void isAuto(bool);

private:
    void onPage() override;
    void onCell(int index) override;
    void onButton(const Text& name) override;
    void onSelect(const Text& group, const Value& option) override;

    bool m_isAuto = false;
};

template <>
Class& classOf<StorageModel>();
