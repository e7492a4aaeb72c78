#include "Games/Storage/StorageModel.h"

#include "StaticDatas/SData_EventNames.h"
#include "net/CMD/commands.h"

REFLECT(StorageModel, ThingGrid, isAuto);

void StorageModel::construct(const Ref<SwfSprite>& sprite)
{
    const Store storage{ "仓库", &PlayerMain::Dic_仓库, &PlayerMain::Info仓库, SData_EventNames::Storage_Change,
        SData_EventNames::Storage_Update, [] { return Ref<Net_SocketCMD>(make<CMD109>()); }, nullptr };
    if (!begin(sprite, storage))
        return;
    if (const Ref<DisplayObject> mark = view->getChildByName("_批量"))
        mark->touchable(false); // It lies on its button.
    isAuto(false);
    makeCells(Finger::MayMoveOn);
}

void StorageModel::isAuto(bool isOn)
{
    m_isAuto = isOn;
    if (const Ref<DisplayObject> mark = view ? view->getChildByName("_批量") : nullptr)
        mark->visible(isOn);
}

void StorageModel::onPage()
{
    if (FunSelect)
        FunSelect(-1);
}

void StorageModel::onCell(int index)
{
    if (FunSelect)
        FunSelect(index);
}

void StorageModel::onButton(const Text& name)
{
    if (name == "btn_批量")
        isAuto(!m_isAuto);
    else
        ThingGrid::onButton(name);
}

void StorageModel::onSelect(const Text& group, const Value& option)
{
    if (group == "批量")
        isAuto(!m_isAuto);
    else
        ThingGrid::onSelect(group, option);
}
