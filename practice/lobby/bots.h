// The other players of this server: forty bots, each with a character that stays the same.
#pragma once
#include "practice/account.h"

namespace Practice {

// A number below the given count; equal arguments always give the same one. The topic keeps a bot's traits apart: those
// below 10 are his looks and records, those above his luck in one season of a ranking.
int32_t TraitOf(int64_t bot, int32_t topic, int32_t count);
bool IsBot(int64_t pid);
int32_t BotTrophies(int64_t bot);
CAnotherPlayerProfileInfo BotProfile(int64_t bot, const Account& viewer);  // with what he wears against the viewer

// Whom this player meets in an arena: as good as his trophies, his luck and his share of kills ask for.
int32_t BotGroup(const Account& player, int32_t arena);
// The teammates' group: like the enemies, or like a winner's enemies while the player falls more often than it kills.
int32_t MateGroup(const Account& player, int32_t arena);
std::vector<int32_t> GroupPatterns(int32_t group);  // the ways to fight in it
int32_t BotPattern(int64_t bot, int32_t group);     // how he fights, and with which weapons; 0: the group is empty
std::vector<CEquipInfo> PatternEquips(int32_t patternID);  // what is usual for it, in its slots
// What he himself wears and drives instead, in one arena always the same, so that one remembers him. In a battle it is
// as strong as what is usual.
std::vector<CEquipInfo> BotEquips(int64_t bot, int32_t arena, int32_t patternID);

}  // namespace Practice
