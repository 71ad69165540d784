/*
 * Looks up flag images and display names in the reference tables, with fallbacks for missing data.
 */
#include "game/managers/state/player_look.h"

#include "core/text.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

std::string FlagImage(const std::string& countryCode, OwnCountry isOwn) {
    const CRefCountry* country = countryCode.empty() ? nullptr : DataManager::GetCountry(countryCode);
    if (!country) return "";
    // The viewer's own account decides, not the country shown. For TPE, a viewer with "CN" gets
    // IconFlag^TPE, others IconFlag^TPE_TW.
    const bool hidesTaiwanFlag = !isOwn && Lower(AccountManager::Instance().CountryCode()) == "cn";
    const bool showsTaiwanFlag = !hidesTaiwanFlag && Upper(country->CountryCode3) == "TPE";
    return Format("IconFlag^{0}", showsTaiwanFlag ? "TPE_TW" : country->CountryCode3);
}

const CRefAIProfile* BotProfileOf(int64_t playerPID) { return DataManager::GetRefAIProfile(int32_t(playerPID)); }

std::string PlayerName(const CJoinedBattlePlayerInfo& player) {
    // Bots are tested first, so a PID that matches a bot profile never shows its number or a first
    // name.
    if (const CRefAIProfile* bot = BotProfileOf(player.PlayerPID)) return bot->Name;
    return player.FacebookFirstName.empty() ? std::to_string(player.PlayerPID) : player.FacebookFirstName;
}
