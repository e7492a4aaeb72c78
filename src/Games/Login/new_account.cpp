#include "Games/Login/new_account.h"

#include "Games/SensitiveWords.h"
#include "StaticDatas/SData_Strings.h"
#include "shell/LSOManager.h"
#include "shell/Tool_StringBuild.h"

Text findAccountFault(const Text& account, const Text& password, const Text& repeated)
{
    constexpr int longest = 12; // Letters; a Chinese character counts as two.
    if (account.isEmpty() || password.isEmpty() || repeated.isEmpty())
        return SData_Strings::Alert_账号密码错误;
    if (password != repeated)
        return SData_Strings::Alert_重复密码错误;
    if (account.view().find_first_of("\n\r\t") != std::string_view::npos)
        return SData_Strings::Alert_账号非法字符;
    if (Tool_StringBuild::rebuild_by_length(account, longest, true) != account)
        return SData_Strings::Alert_账号太长;
    if (SensitiveWords::onReplaceWord(account) != account)
        return SData_Strings::Alert_账号非法字符;
    return nullptr;
}

static constexpr const char* guestAccount = "游客账号";

static SavedLogin readLogin(const char* key)
{
    const Ref<Bytes> password = LSOManager::getItem_Encrypted(key);
    return { LSOManager::get(key)["账号"].text(), password ? password->text() : Text() };
}

static void writeLogin(const char* key, const SavedLogin& login)
{
    LSOManager::put(key, record({ { "账号", login.account } }));
    LSOManager::setItem_Encrypted(key, make<Bytes>(login.password.string()));
}

SavedLogin lastLogin() { return readLogin(SData_Strings::LOCS_账号密码); }

void saveLogin(const Text& account, const Text& password)
{
    writeLogin(SData_Strings::LOCS_账号密码, { account, password });
}

SavedLogin guestLogin() { return readLogin(guestAccount); }

void saveGuest(const SavedLogin& login) { writeLogin(guestAccount, login); }
