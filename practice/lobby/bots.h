// This server's bots: their traits, skill and equipment.
#pragma once
#include "practice/account.h"

namespace Practice {

// Returns a random number below `count`, always the same for equal arguments. Each trait has its own `topic`: numbers
// below 10 are for looks and records, the others for results in one season or week.
int32_t TraitOf(int64_t bot, int32_t topic, int32_t count);
bool IsBot(int64_t pid);
int32_t BotTrophies(int64_t bot);
CAnotherPlayerProfileInfo BotProfile(int64_t bot, const Account& viewer);  // with the equipment used against the viewer

// The group of the player's enemies in an arena. Depends on trophies, recent results and the share of kills.
int32_t BotGroup(const Account& player, int32_t arena);
// The group that decides the teammates' behaviour. They are as skilful as the enemies of an excellent player or, while
// the player has few kills, of an excellent player who is winning.
int32_t MateGroup(const Account& player, int32_t arena);
std::vector<int32_t> GroupPatterns(int32_t group);         // pattern IDs; a pattern has behaviour and weapons
int32_t BotPattern(int64_t bot, int32_t group);            // the bot's pattern; 0 if the group is empty
std::vector<CEquipInfo> PatternEquips(int32_t patternID);  // the pattern's equipment, in its slots
// The pattern's weapons, with the bot's own helmet, armour, shield and vehicle. Those stay the same in an arena, so
// that players recognise the bot. In a battle they are as strong as the pattern's.
std::vector<CEquipInfo> BotEquips(int64_t bot, int32_t arena, int32_t patternID);

}  // namespace Practice
