/*
 * Keeps the version and file name of the reference tables, both in memory and in Preferences, and
 * works out the version text of the build. That text is made on first use from the Dev version and
 * the server group, then kept. GetVersion reads single numbers from it.
 */
#include "game/content/client_version.h"

#include "core/text.h"
#include "io/preferences.h"

static constexpr const char *playerprefs_builtinresversion = "builtinresversion", *playerprefs_resname = "resfilename";

void ClientVersion::Initialize() {
    m_OriginalServer = CurrServer;
    ResVersionName = Preferences::GetText(playerprefs_resname);
    CurrResVersion = Preferences::GetInt(playerprefs_builtinresversion, -1);
    // With nothing saved, -1 is read and the built-in version is stored instead. It also replaces
    // a lower saved version.
    if (CurrResVersion <= 0 || CurrResVersion < BuiltInResVersion) ResVersion(BuiltInResVersion);
}

void ClientVersion::ResVersion(int32_t version) {
    CurrResVersion = version;
    Preferences::Set(playerprefs_builtinresversion, version);
}

void ClientVersion::ResFileName(const std::string& name) {
    ResVersionName = name;
    Preferences::Set(playerprefs_resname, name);
}

const std::string& ClientVersion::BuildVersionDetailString() {
    // Setting an empty text makes the next call work it out again.
    if (m_BuildVersionDetailString.empty()) m_BuildVersionDetailString = GetServerVersion(CurrServer);
    return m_BuildVersionDetailString;
}

// Returns the version of the build for a group of servers. The groups' builds only differ in the last number.
std::string ClientVersion::GetServerVersion(EServerGroupType type) {
    const std::string text = Version::CAOS::Version;
    std::vector<std::string> parts = Split(text, ".");
    std::erase(parts, "");
    // With fewer than four parts, or a last part that is no number, the text is returned
    // unchanged.
    const auto buildNumber = parts.size() < 4 ? std::nullopt : Parse<int32_t>(parts[3]);
    if (type == EServerGroupType::Dev || !buildNumber) return text;
    const int32_t buildOffset = type == EServerGroupType::Release  ? 3
                                : type == EServerGroupType::Review ? 2
                                : type == EServerGroupType::QA     ? 1
                                                                   : 0;
    // For Review, "7.01.01.000008" becomes "7.01.01.000006": 8 - 2, padded to six digits. The
    // other parts stay text and so keep their zeros.
    return Format("{0}.{1}.{2}.{3:D6}", parts[0], parts[1], parts[2], *buildNumber - buildOffset);
}

int32_t ClientVersion::GetVersion(int32_t vType) {
    const std::vector<std::string> parts = Split(BuildVersionDetailString(), ".");
    if (vType < 0 || vType >= int32_t(parts.size())) return 0;
    return Parse<int32_t>(parts[size_t(vType)]).value_or(0);
}
