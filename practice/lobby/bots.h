// The other players of this server: forty bots, each with a character that stays the same.
#pragma once
#include "game/net/protocol/shared_records.h"

namespace Practice {

// A number below the given count; equal arguments always give the same one.
int32_t Steady(int64_t bot, int32_t topic, int32_t count);
bool IsBot(int64_t pid);
int32_t BotTrophies(int64_t bot);
CAnotherPlayerProfileInfo BotProfile(int64_t bot);
std::vector<CEquipInfo> PatternEquips(int32_t patternID);  // what a bot of this kind wears, in its slots

}  // namespace Practice
