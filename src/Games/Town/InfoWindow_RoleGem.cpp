#include "Games/Town/InfoWindow_RoleGem.h"

#include "Games/Models/ItemModel.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/views/things/InfoWindow_Gem.h"
#include "StaticDatas/SData_CreatGem.h"
#include "net/CMD/commands.h"
#include "shell/MyEventManagerOne.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(InfoWindow_RoleGem, GamePanel, onShowRole, checkInArea, onSelectGem, readonly(sprBack), nowRole);

InfoWindow_RoleGem::InfoWindow_RoleGem() = default;
InfoWindow_RoleGem::~InfoWindow_RoleGem() = default;

void InfoWindow_RoleGem::construct(const Ref<SwfSprite>& panel)
{
    if (!takePlace(panel))
        return;
    for (int group = 0; group < 3; ++group) {
        const Ref<SwfSprite> sprite = view->getSprite("mc" + std::to_string(group + 1));
        if (!sprite)
            continue;
        const auto add = [&](const Text& name) {
            const Ref<SwfSprite> socket = sprite->getSprite(name);
            if (socket)
                m_groups[group].push_back(own(make<InfoWindow_RoleGem_one_icon>(socket)));
            return static_cast<bool>(socket);
        };
        add("主");
        for (int number = 1; add("副" + std::to_string(number)); ++number) { }
    }
    own(make<MyEventManagerOne>())->addListenerF("移除宝石", bind<&InfoWindow_RoleGem::onDraggedOut>(this));
}

void InfoWindow_RoleGem::dispose()
{
    destroy(winGem);
    nowRole = nullptr;
    GamePanel::dispose();
}

void InfoWindow_RoleGem::onShowRole(const Ref<RoleModel>& hero)
{
    nowRole = hero;
    show();
}

void InfoWindow_RoleGem::show()
{
    for (int group = 1; nowRole && group <= 3; ++group) {
        const Value gems = nowRole->DicGem[group];
        const auto& sockets = m_groups[group - 1];
        const int main = gems[0].isAbsent() ? 0 : gems[0].integer();
        const Text type = main > 0 ? SData_CreatGem::getInstance()->getTypeByBaseID(main) : Text();
        for (int position = 0; position < static_cast<int>(sockets.size()); ++position) {
            if (position > 0)
                sockets[position]->setType(type);
            const Value gem = gems[position];
            sockets[position]->onShowGem(main > 0 && !gem.isAbsent() ? gem.integer() : 0);
        }
    }
}

// A gem's place, and where it may go

InfoWindow_RoleGem::Socket InfoWindow_RoleGem::socketNamed(const Text& button)
{
    const Ref<List> parts = button.characters()->split("_");
    return parts->length() == 3 ? Socket{ parts->at(1).integer(), parts->at(2).integer() } : nowhere;
}

int InfoWindow_RoleGem::gemIn(const Socket& socket) const // -1 where there is no socket.
{
    const auto& [group, position] = socket;
    if (group < 1 || group > 3 || position < 0 || position >= static_cast<int>(m_groups[group - 1].size()))
        return -1;
    return m_groups[group - 1][position]->baseID;
}

Value InfoWindow_RoleGem::checkInArea(double x, double y) const
{
    const Text button = controls && controls->MBC ? controls->MBC->checkInBtn(x, y) : Text();
    const Socket socket = button ? socketNamed(button) : nowhere;
    return socket == nowhere ? Value(nullptr) : list({ socket.first, socket.second });
}

InfoWindow_RoleGem::Socket InfoWindow_RoleGem::freeSocketFor(const Text& type) const
{
    for (int group = 1; group <= 3; ++group)
        if (const int main = gemIn({ group, 0 });
            main > 0 && SData_CreatGem::getInstance()->getTypeByBaseID(main) == type)
            for (const int position : { 1, 2 })
                if (gemIn({ group, position }) == 0)
                    return { group, position };
    for (int group = 1; group <= 3; ++group)
        if (gemIn({ group, 0 }) == 0)
            return { group, 0 };
    return nowhere;
}

// What the player does

void InfoWindow_RoleGem::onSelectGem(const Ref<ItemModel>& gem, int group, int position)
{
    if (!nowRole || winGem || busy())
        return;
    nowGem = gem;
    if (group == Look)
        openGem(gem, InfoWindow_Gem::PutIn);
    else if (group == Anywhere)
        onAnswer("btn_装备");
    else if (position == 0 || gemIn({ group, 0 }) > 0)
        putIn({ group, position });
}

void InfoWindow_RoleGem::openGem(const Ref<ItemModel>& gem, int offer)
{
    winGem = make<InfoWindow_Gem>(gem, bind<&InfoWindow_RoleGem::onAnswer>(this), offer);
    winGem->closeBeside();
}

void InfoWindow_RoleGem::onButton(const Text& name)
{
    destroy(winGem);
    const Socket socket = socketNamed(name);
    const int id = gemIn(socket);
    if (id <= 0)
        return;
    nowGem = make<ItemModel>(-1, id, 1);
    nowWantRemovePo = socket;
    openGem(nowGem, InfoWindow_Gem::TakeOut);
}

void InfoWindow_RoleGem::onAnswer(const Value& button)
{
    destroy(winGem);
    if (button == "btn_卸下")
        return takeOut(nowWantRemovePo);
    if (button != "btn_装备")
        return;
    const Socket socket = freeSocketFor(SData_CreatGem::getInstance()->getTypeByBaseID(nowGem->baseID));
    if (socket == nowhere)
        AlertWindow::showF("无法自动装备");
    else
        putIn(socket);
}

void InfoWindow_RoleGem::onDraggedOut(const Value& socket)
{
    for (int group = 1; group <= 3 && !busy(); ++group)
        for (int position = 0; gemIn({ group, position }) >= 0; ++position)
            if (socket == m_groups[group - 1][position])
                return takeOut({ group, position });
}

void InfoWindow_RoleGem::putIn(const Socket& socket)
{
    ask<CMD113>({ { "操作", "装上" }, { "佣兵id", nowRole->NetID }, { "宝石id", nowGem->NetID },
                    { "主孔", socket.first }, { "孔位", socket.second } },
        bind<&InfoWindow_RoleGem::show>(this));
}

void InfoWindow_RoleGem::takeOut(const Socket& socket)
{
    ask<CMD113>(
        { { "操作", "取下" }, { "佣兵id", nowRole->NetID }, { "主孔", socket.first }, { "孔位", socket.second } },
        bind<&InfoWindow_RoleGem::show>(this));
}
