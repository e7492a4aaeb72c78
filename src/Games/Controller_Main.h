// Switches the screens by events: "Title_进入" opens one, "Title_离开" forgets it. It also answers the phone's back
// key.

#pragma once

#include "Games/Models/MailModel.h"
#include "shell/Dictionary.h"
#include "shell/MyEventManagerOne.h"
#include "shell/MyKeyboardManager.h"

class Controller_Main final : public Object {
public:
    static Ref<Controller_Main> instance;
    static Ref<Controller_Main> getInstance();
    static void destroyF();

    void construct();

    Ref<MailModel> mailModel;
    Ref<MyKeyboardManager> mkm;
    Ref<Dictionary> dicView = make<Dictionary>(); // The screens by key.
    Ref<MyEventManagerOne> meo;

private:
    void on进入F(const Text& key, const Value& value);
    void on离开F(const Text& key);
    void onKey(int code);
    void onBack();
    void onAnswer(bool exits);

    bool HandlerExit = false; // The exit question is open.
};

template <>
Class& classOf<Controller_Main>();
