// Decides the traits, skill and equipment of this server's bots.
#pragma once
#include "practice/account.h"

namespace Practice {

// Returns a random number below `count`, always the same for equal arguments. Each trait has its own `topic`: topics
// below 10 are for looks and records, the others for results in one season or week.
int32_t TraitOf(int64_t pid, int32_t topic, int32_t count);
bool IsBot(int64_t pid);
int32_t BotTrophies(int64_t pid);
CAnotherPlayerProfileInfo BotProfile(int64_t pid, const Account& viewer);  // equipped for the viewer's highest arena

// Returns the group of AI patterns for the player's enemies. It depends on trophies, recent results and kill ratio.
int32_t EnemyPatternGroup(const Account& player, int32_t arena);
// Returns the group of AI patterns for the player's teammates. It depends on trophies and winning streaks. A player
// with a low kill ratio gets the same teammates as during a winning streak.
int32_t MatePatternGroup(const Account& player, int32_t arena);
std::vector<int32_t> PatternsOfGroup(int32_t group);  // pattern IDs; a pattern has behaviour and weapons
int32_t PatternOfBot(int64_t pid, int32_t group);     // the bot's pattern; 0 if the group is empty
std::vector<CEquipInfo> EquipsOfPattern(int32_t patternID);
// Returns the pattern's weapons, and the bot's own helmet, armour, shield and vehicle, by which players recognise the
// bot. They are about as strong as the pattern's items.
std::vector<CEquipInfo> EquipsOfBot(int64_t pid, int32_t arena, int32_t patternID);

}  // namespace Practice
