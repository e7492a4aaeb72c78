#include "Games/Models/views/things/window_valueChange.h"

#include "Games/Models/EquipmentModel.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/equipment_texts.h"
#include "assets/MySourceManager.h"

REFLECT(window_valueChange, GamePanel);

void window_valueChange::construct(const Ref<RoleModel>& hero, const Ref<EquipmentModel>& piece)
{
    constexpr double lineHeight = 21;
    const std::vector<ValueChange> changes = changesBy(hero, piece);
    if (!takePlace(MySourceManager::getInstance()->getSprFromSwf("SWF_Default", "spr_Win属性变化")))
        return;
    const Ref<SwfSprite> one = view->getSprite("one");
    visible(one && !changes.empty());
    if (!one)
        return;
    one->removeFromParent();
    double height = 0;
    for (const ValueChange& change : changes) {
        const Text symbol = change.change > 0 ? one->classLink : one->classLink + "2";
        const Ref<SwfSprite> line = MySourceManager::getInstance()->getSprFromSwf("SWF_Default", symbol);
        if (!line)
            continue;
        line->x(one->x());
        line->y(one->y() + height);
        height += lineHeight;
        view->addChild(line);
        const Ref<MyViewAllCompsController> texts = own(make<MyViewAllCompsController>(line));
        texts->setText("tx_name", change.name + ":" + Value(change.before).toText());
        texts->setText("tx_属性", (change.change > 0 ? "+" : "") + Value(change.change).toText());
    }
    if (const Ref<DisplayObject> back = view->getChildByName("_b"))
        back->height(back->height() + height);
}
