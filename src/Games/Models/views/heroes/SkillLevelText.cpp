#include "Games/Models/views/heroes/SkillLevelText.h"

#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"
#include "assets/MySourceManager.h"
#include "display/text/text_field.h"

REFLECT(SkillLevelText, GamePanel, changeTXColor, H);

void SkillLevelText::construct(const Ref<SwfSprite>& line, int level, const Text& text)
{
    if (!takePlace(line) || !controls->MT)
        return;
    controls->setText("tx_技能等级", "等级" + Value(level).toText() + ":");
    const Ref<TextField> field = controls->MT->getTextField("tx_line");
    if (!field)
        return;
    field->autoScale(false);
    field->wordWrap(true);
    field->autoSize("vertical");
    field->text(text ? text : Text(""));
    H = field->textHeight();
}

void SkillLevelText::changeTXColor(unsigned color)
{
    for (const char* name : { "tx_技能等级", "tx_line" })
        if (const Ref<TextField> field = controls ? controls->MT->getTextField(name) : nullptr)
            field->color(color);
}

std::vector<Ref<SkillLevelText>> levelTexts(
    const SkillModel& skill, const Ref<RoleModel>& hero, const char* library, const Text& symbol, const Point& place)
{
    const Ref<List> texts = skill.getIntroduceArr(hero);
    std::vector<Ref<SkillLevelText>> lines;
    double y = place.y;
    for (int level = 1; level < texts->length(); ++level) {
        const Ref<SwfSprite> sprite = MySourceManager::getInstance()->getSprFromSwf(library, symbol);
        if (!sprite)
            break;
        const Ref<SkillLevelText> line = make<SkillLevelText>(sprite, level, texts->at(level).text());
        line->x(place.x);
        line->y(y);
        y += line->H;
        if (level == skill.Lv)
            line->changeTXColor(0xFF3300);
        lines.push_back(line);
    }
    return lines;
}
