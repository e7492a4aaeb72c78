#include "Games/Models/views/things/InfoWindow_Equip_SetInfo.h"

#include "Games/Models/EquipmentModel.h"
#include "Games/Models/equipment_texts.h"
#include "StaticDatas/SData_Default.h"
#include "assets/MySourceManager.h"
#include "display/text/text_field.h"

REFLECT(InfoWindow_Equip_SetInfo, Sprite, H);

void InfoWindow_Equip_SetInfo::construct(const Ref<EquipmentModel>& piece)
{
    constexpr double width = 400, lineHeight = 22;
    constexpr unsigned green = 0x00FF00, grey = 0xB9C2D8; // Both colours can be read on the window's dark card.
    const std::vector<SetLine> lines = setLinesOf(*piece);
    if (lines.empty())
        return;
    if (const Ref<DisplayObject> rule = MySourceManager::getInstance()->getImgFromSwf("SWF_Default", "img_分割线")) {
        rule->x((width - rule->width()) / 2);
        rule->y(-rule->height()); // Not on the set's name
        addChild(rule);
    }
    TextFormat format;
    format.font = SData_Default::entry("默认字体").text();
    format.size = 18;
    for (const SetLine& line : lines) {
        format.color = line.isActive ? green : grey;
        const Ref<TextField> text = make<TextField>(width, lineHeight, line.text, format);
        text->autoScale(true);
        text->y(H);
        H += lineHeight;
        addChild(text);
    }
}
