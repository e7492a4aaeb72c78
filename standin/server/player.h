// What the server knows of a player, under the names that change sets use.

#pragma once

#include "object/map.h"

#include <vector>

class Player {
public:
    std::string account;
    std::string salt;
    std::string passwordHash;
    Ref<Map> values;
    Ref<Map> mails = dictionary(); // Mails by their ids.
    Ref<Map> notes = record(); // What only the server knows, by theme.

    Value operator[](const char* name) const { return values->get(name); }
    // Takes "修改背包" and the like too, which change a part. The client hears of it before the reply.
    void change(const Text& name, const Value& value);
    std::vector<Ref<Map>> changes; // What the client has not heard yet.
    Ref<Map> newMails = dictionary(); // Mails that the client has not heard of yet.

    Value remember() const; // The whole state, for restore(), which also forgets what the client should have heard.
    void restore(const Value& before);

    // Requests are numbered from the seed of the login on. One that comes again, over the next connection, is not done
    // twice but answered alike.
    bool accepts(int sequenceNumber); // False for a number that does not follow.
    int lastNumber = 0;
    std::string lastAnswer;
};
