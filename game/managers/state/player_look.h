// How players are shown to each other: the flags of their countries, and what bots go by.
#pragma once
#include <cstdint>
#include <string>

#include "core/flag.h"
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefAIProfile;
}

// The image of a country's flag, by its code of two letters: "IconFlag^SWE"; "" when there is no such country.
// One country's flag has two pictures. Players from China see the plain one, but never as their own.
using OwnCountry = Flag<struct OwnCountryTag>;
inline constexpr OwnCountry OWN_COUNTRY = true;
std::string FlagImage(const std::string& countryCode, OwnCountry isOwn = false);
// Null for people. Bots are known by the lower half of their number.
const NORQ::ReferenceTable::CRefAIProfile* BotOf(int64_t playerPID);
// What others read: the first name from the social network, a bot's name, or else the number.
std::string PlayerName(const CJoinedBattlePlayerInfo& player);
