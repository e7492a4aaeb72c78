// The player's tasks, beside the bag into which the rewards go.

#pragma once

#include "Games/Task/Task_One.h"
#include "ui/GameWindow.h"

class ViewClass_TaskView final : public GameWindow {
public:
    void construct(const Function& fun);
    void onClickToGift(int id); // Claims the reward of that task.

    // The tasks by their ids as texts: first those with a reward to claim, last those whose reward was claimed.
    static std::vector<int> orderOf(const Value& tasks);

private:
    void onOpen() override;

    std::vector<Ref<Task_One>> m_rows;
};

template <>
Class& classOf<ViewClass_TaskView>();
