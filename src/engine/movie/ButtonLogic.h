// Makes elements of clips into buttons by their names: "_btn" one to press ("_弹动" bounces), "_btnCB" a check box,
// "_btnGroup" a group of which one is selected. Their children look pressed ("按下"), selected ("选择") or not
// ("默认").

#pragma once

#include "engine/movie/QMovieClip.h"

class ButtonLogic : public Object {
public:
    // Told to whoever listens to the element.
    static constexpr const char* EVENT_CLICK = "EVENT_CLICK";
    static constexpr const char* EVENT_RADIO_BUTTON_SELECT = "EVENT_RADIO_BUTTON_SELECT";
    static constexpr const char* EVENT_CHECK_BOX_SELECT = "EVENT_CHECK_BOX_SELECT";
    static constexpr const char* EVENT_CHECK_BOX_UNSELECT = "EVENT_CHECK_BOX_UNSELECT";

    static void formatButtonLogic(const Ref<DisplayObject>& element);
    static void removeButtonLogic(const Ref<DisplayObject>& element); // Undoes this for a button to press.
    static void checkBoxSelect(const Ref<Container>& clip, bool isSelected); // Changes only its look.
    static bool getIsSelect(const Ref<Container>& clip);
    static Ref<DisplayObject> getCurrSelect(const Ref<Container>& group);
    static void radioButtonSelect(const Ref<QMovieClip>& member);
    static void radioButtonSelectByName(const Ref<Container>& group, const Text& name);

    // Listeners
    static void onPress(const Ref<Event>&);
    static void onCheckBox(const Ref<Event>&);
    static void onMember(const Ref<Event>&);
    static void onLeave(const Ref<Event>&);

private:
    static void addHotArea(QMovieClip&);
};

template <>
Class& classOf<ButtonLogic>();
