#include "Games/Fights/Actions/Fight_ActionDefault.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Models/records.h"
#include "shell/warn.h"

REFLECT(Fight_ActionDefault, Object, resetF, onChangeRoleMcByURL, enterF, canDead, breakF, Role, Name, swf, url);

void Fight_ActionDefault::construct(Fight_Role* role, const Value& fields)
{
    Role = role;
    for (const auto& [name, value] : entriesOf(fields)) {
        const Member* field = objectClass().find(name.toText());
        if (field && field->set)
            field->set(this, value);
        else
            warn({ "动作没有属性：" + name.toText() });
    }
}

void Fight_ActionDefault::resetF()
{
    if (url)
        onChangeRoleMcByURL();
}

void Fight_ActionDefault::onChangeRoleMcByURL() { Role->figure->show(url, swf); }

void Fight_ActionDefault::destroyF()
{
    Role = nullptr;
    retire();
}
