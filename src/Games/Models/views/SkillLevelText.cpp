#include "Games/Models/views/SkillLevelText.h"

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
