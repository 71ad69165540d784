// How players are shown to each other: country flags and names.
#pragma once
#include <cstdint>
#include <string>

#include "core/flag.h"
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefAIProfile;
}

// The image of a country's flag, by its code of two letters: "IconFlag^SWE"; "" when there is no such country.
// The flag of TPE has two images: players in China see the plain one, except as their own.
using OwnCountry = Flag<struct OwnCountryTag>;
inline constexpr OwnCountry OWN_COUNTRY = true;
std::string FlagImage(const std::string& countryCode, OwnCountry isOwn = false);
// Null for human players. A bot's profile ID is the lower half of its PID.
const NORQ::ReferenceTable::CRefAIProfile* BotProfileOf(int64_t playerPID);
// The name shown to others: the first name in the social network, a bot's name, or the PID.
std::string PlayerName(const CJoinedBattlePlayerInfo& player);
