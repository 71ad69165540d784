// How players are shown to each other: country flags and names.
#pragma once
#include <cstdint>
#include <string>

#include "core/flag.h"
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefAIProfile;
}

// Returns the image of a country's flag, such as "IconFlag^SWE", for a code of two letters; "" for an unknown code.
// Players in China see a different image for Taiwan (TPE), unless `isOwn` is true.
using OwnCountry = Flag<struct OwnCountryTag>;
inline constexpr OwnCountry OWN_COUNTRY = true;
std::string FlagImage(const std::string& countryCode, OwnCountry isOwn = false);
// Null for human players. A bot's profile ID is the lower half of its PID.
const NORQ::ReferenceTable::CRefAIProfile* BotProfileOf(int64_t playerPID);
// The name shown to others: a bot's name, the first name in the social network, or the PID.
std::string PlayerName(const CJoinedBattlePlayerInfo& player);
