// What the engine stores: on this device, or on its server if it has one.

#pragma once

#include "device/timers.h"
#include "object/class.h"
#include "shell/StoredRecord.h"

class SaveLogic final : public Object {
public:
    static Ref<SaveLogic> getInstance();

    // A null value removes the key. `onSaved` gets 1, or 0 when the server refuses, and the context if it takes that.
    void saveObject(const Text& key, const Value& value, bool isSendToServer = false, const Function& onSaved = nullptr,
        const Value& context = nullptr);
    // Null when it comes from the server: then only `onLoaded` gets it. That gets 1 or 0, the value and the context;
    // from the server, one of two parameters gets the last two, and one of a single parameter the value.
    Value getObject(const Text& key, bool isGetFromServer = false, const Function& onLoaded = nullptr,
        const Value& context = nullptr);
    void logout(); // Forgets everything on this device.
    int logouts() const { return m_logouts; } // How many there were since the program began.
    bool isUnread() { return m_stored.isUnread(); } // Whether what this device has stored can't be read now.

    // What is saved while one of these lives is written at its end, in one step: all of it is stored, or nothing.
    class Together {
    public:
        Together() { ++getInstance()->m_waiting; }
        Together(const Together&) = delete;
        Together& operator=(const Together&) = delete;
        ~Together();
    };

private:
    void write();

    int m_logouts = 0;
    StoredRecord m_stored{ "gameSave.data" };
    int m_waiting = 0;
    bool m_isChanged = false;
    Timer m_nextTry; // While the disk has no room
};

template <>
Class& classOf<SaveLogic>();
