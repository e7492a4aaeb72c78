#include "Games/Models/views/heroes/standing_figure.h"

#include "Games/Models/figure_library.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "shell/Config.h"
#include "ui/MyView/MyQMovieClip.h"

Ref<MyMC> standingFigure(const RoleModel& hero)
{
    const Text library = figureLibrary(hero.baseID);
    if (!MySourceManager::getInstance()->isLoaded(library))
        return nullptr;
    const Value look = SData_Faces::getInstance()->Dic[hero.baseID], own = hero.getValues("skel", false);
    const Ref<SwfSprite> clip
        = MySourceManager::getInstance()->getMcFromSwf(library, (own.isAbsent() ? look["skel"] : own).text());
    if (!clip)
        return nullptr;
    if (look.isAbsent())
        Config::Log({ "没有找到形象数据：" + Value(hero.baseID).toText() });
    const Ref<MyMC> figure = make<MyMC>(clip);
    figure->touchable(false);
    if (look["缩放"])
        figure->scale(look["缩放"].number());
    if (const Value stand = look["Action"]["站立"]["url"]; !stand.isAbsent())
        if (auto* skeleton = dynamic_cast<MyQMovieClip*>(clip.get()))
            skeleton->gotoAndStopLable(stand.text());
    figure->loop(true);
    if (figure->totalFrames() > 0) // Neighbours neither breathe nor blink together.
        figure->gotoAndStop(hero.baseID * 7 % figure->totalFrames());
    figure->play();
    return figure;
}
