// One replacement on its way from the server into the storage directory. It stores nothing before all its files are
// there and have passed their checks.
//
// Kinds: "数据" a table, which the value itself holds; for the others the value is an address. "AS" the source of a
// script class, "AS_Swf" the main module, "swf" and "swf２" an atlas library (with a packed picture), "qmc" an engine
// library, "html" a page, "mp3", "png", "atf" (a packed picture), "txt". "重用" only notes the version.

#pragma once

#include "assets/Net_UpdataSource.h"
#include "assets/VertionVo.h"

class HotUpdate final : public Object {
public:
    // The callback gets true, or else false or the reason. Throws for any other kind.
    void construct(const Ref<VertionVo>& versions, const Text& kind, const Text& name, double version,
        const Value& value, const Value& callback);

private:
    struct File {
        const char* ending; // What follows the address.
        const char* type;
        const char* failure = nullptr; // The reason that is told when the file does not come.
    };
    static const std::vector<File>& filesOf(const Text& kind);

    void load();
    void onFile(const Value& file);
    void onSignature(const Value& signature);
    void store();
    void storeTable(const Value& value);
    void storePages();
    void storeArchive(const Text& folder, const Text& neededFile);
    void note() const;
    void withdraw() const;
    void attempt(const std::function<void()>& action); // Ends the update with the action's result.
    void end(const Value& result);

    Ref<VertionVo> m_versions;
    Text m_kind;
    Text m_name;
    double m_version = 0;
    Text m_address;
    Value m_callback;
    Ref<Net_UpdataSource> m_download; // The last file's download.
    std::vector<Value> m_files;
    Ref<Bytes> m_signature; // The last file's signature.
};

template <>
Class& classOf<HotUpdate>();
