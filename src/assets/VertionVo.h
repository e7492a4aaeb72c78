// Which resources the server has replaced, and their replacements in the storage directory.

#pragma once

#include "object/bytes.h"

#include <set>

class Sound;

class VertionVo final : public Object {
public:
    static inline Ref<VertionVo> instance;
    static Ref<VertionVo> getInstance(); // Made once, at the start and before any table. It outlives a restart.
    void construct();

    // The replacement of a table, by the table itself or by its name; null when there is none of this main version.
    static Value getData(const Value& table);
    // A script object in place of one of the class, which is given itself or by name; null when there is none.
    static Value onNewASCriptClass(const Value& type, Arguments);

    Ref<Map> Dic_Ver; // Versions by name; what was never replaced is not in it.
    double getVertion(const Text& name) const; // 0 for what was never replaced.
    void changeVertion(const Text& name, double version); // 0 forgets the name, -1 is newer than all.

    // The replacements themselves. What is absent is read as null, and deletes when it is written.
    Value getDataSource(const Text& name); // The stored table, whatever its version.
    void changeDataSource(const Text& name, const Value& data);
    Text get代码资源(const Text& name); // The source of a script class.
    void change代码资源(const Text& name, const Text& source);
    bool on_Have_AS代码(const Text& className) const;
    Text getTXTSource(const Text& name) const;
    void changeTXTSource(const Text& name, const Text& text);
    std::shared_ptr<Sound> getMP3(const Text& name) const;
    void changeMP3资源(const Text& name, const Ref<Bytes>& bytes);

private:
    void save() const;
    bool loadScript(const Text& name);

    std::set<std::string, std::less<>> m_scripts; // Classes that the interpreter has.
};

template <>
Class& classOf<VertionVo>();
