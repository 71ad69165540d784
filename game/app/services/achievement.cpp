/*
 * Registers the component; its three reports have empty bodies.
 */
#include "game/app/services/achievement.h"

COMPONENT(Achievement, Component)

void Achievement::ArenaMaster(int, int) {}
void Achievement::TrophyMaster() {}
void Achievement::TheHunter() {}
