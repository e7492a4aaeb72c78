#include "Games/Storage/ViewClass_Storage.h"

#include "Games/Models/views/UserInfoModel.h"
#include "Games/Models/views/things/PackageModel.h"
#include "Games/Models/views/things/ThingDetails.h"
#include "Games/Storage/StorageModel.h"
#include "net/CMD/commands.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_Function.h"

REFLECT(ViewClass_Storage, GameWindow);

ViewClass_Storage::ViewClass_Storage() = default;
ViewClass_Storage::~ViewClass_Storage() = default;

void ViewClass_Storage::construct(const Function& fun)
{
    tellsFirst = true;
    Fun = fun;
    reportAs("仓库");
    open("SWF_StorageView", "spr_View", { "SWF_IconArm", "SWF_IconItem", "SWF_IconMat", "SWF_IconWea", "trial_chain" },
        Tool_Function::onFitViewToScreen);
}

void ViewClass_Storage::onOpen()
{
    SoundManagerMy::getInstance()->playSound("trial_chain");
    own(make<UserInfoModel>(view->getSprite("_账号信息")));
    m_bag = own(make<PackageModel>(view->getSprite("_背包")));
    m_bag->onCanSoldF();
    m_storage = own(make<StorageModel>(view->getSprite("_仓库")));
    m_bagDetails = own(make<ThingDetails>(view, m_bag, "spr_存入", whileAlive(this, [this] { store(1); })));
    m_storedDetails = own(make<ThingDetails>(view, m_storage, "spr_取出", whileAlive(this, [this] { takeOut(1); })));
    m_bag->FunSelect = bind<&ViewClass_Storage::onBag>(this);
    m_storage->FunSelect = bind<&ViewClass_Storage::onStored>(this);
}

void ViewClass_Storage::onBag(int index)
{
    if (busy() || !m_storage->isAuto())
        m_bagDetails->select(index);
    else
        store(selectStack(*m_bag, index));
}

void ViewClass_Storage::onStored(int index)
{
    if (busy() || !m_storage->isAuto())
        m_storedDetails->select(index);
    else
        takeOut(selectStack(*m_storage, index));
}

int ViewClass_Storage::selectStack(ThingGrid& grid, int index)
{
    grid.nowPo = index;
    grid.addMcToIcon();
    const Value thing = grid.getNowObj();
    return thing.isAbsent() ? 0 : thing["Num"].integer();
}

void ViewClass_Storage::store(int count)
{
    if (count > 0)
        ask<CMD109>({ { "操作", "存放" }, { "背包", m_bag->getNowPo() }, { "数量", count } },
            bind<&ThingDetails::again>(m_bagDetails.get()));
}

void ViewClass_Storage::takeOut(int count)
{
    if (count > 0)
        ask<CMD109>({ { "操作", "取出" }, { "仓库", m_storage->getNowPo() }, { "数量", count } },
            bind<&ThingDetails::again>(m_storedDetails.get()));
}
