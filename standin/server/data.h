// The files of data/, built into the program.

#pragma once

#include "object/value.h"

#include <optional>

namespace Data {

std::optional<std::string> page(std::string_view path); // "/privacy.html"
// What an account begins with: "玩家", its values; goods in "背包" and "仓库"; and "邮件". "new" or "rich".
Ref<Map> player(const std::string& kind);

// All callers share these: copy what is to change.
Ref<Map> tables(); // What replaces the client's tables at each login, by their names.
Value table(std::string_view name); // One of these tables, or the client's own "SData_Buff" and "SData_Skills".
Value rules(std::string_view name); // A file of rules/, which only the server knows.

} // namespace Data
