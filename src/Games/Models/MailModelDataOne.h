// A mail.

#pragma once

#include "object/date.h"

class MailModelDataOne final : public Object {
public:
    void construct(const Value& mail); // `mail`: the server's record.

    int ID = 0;
    Text Name;
    Text strMessage;
    Ref<Date> dateSend; // Null when the server's text is no date.
    Text timeSend; // "2025年1月2日 13时"
    Text timeEnd;
    Value from;
    int Flag = 0; // 0: the mail is not read, or its gifts are not claimed.
    Value Arr_gift; // Records of goods; nothing or an empty list for none.

    bool hasGifts() const;
    Text getLastTime() const; // How long it stays: "2天", "1小时", "59分"
};

template <>
Class& classOf<MailModelDataOne>();
