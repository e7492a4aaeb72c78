// Shows what the server wants to tell: a dialog, a toast, or whatever a script does.
//
// The record: "内容" and "标题", "haveNo" for a Cancel button, "强制ORG" for one outside the queue; "小弹窗" for a
// toast; "fun", "funName" and "funVal" for a script class, which is told the answer; "纯代码" for a script alone.

#pragma once

#include "ui/Tools/MyAscriptClass.h"

class MyNetAlertWindow final : public Object {
public:
    void construct(const Value& record);

private:
    void show(const Value& record);
    void onAnswer(bool isOK);

    Ref<MyAscriptClass> m_script;
};

template <>
Class& classOf<MyNetAlertWindow>();
