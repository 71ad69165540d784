// Describes what a player sees of a screen as text: a line for each visible field that the code can change.
//
//     labelName: Junkyard #FFD24A
//     grid.1.labelCount: 3/10
//     aniReward: plays MissionRewardNoti
//     PanelEquip models: Lobby+crossbowOwn
//
// What only the layout determines is left out. Objects that the code has moved have a line with their position:
//
//     objProfile at: 120, 35
#pragma once
#include <map>
#include <string>
#include <vector>

#include "world/component.h"

class World;

constexpr const char* MOVED = " at";  // follows the name of an object that isn't at its place in the layout
struct Seen {
    std::vector<std::pair<std::string, std::string>> lines;  // name of the field, and what it shows
    std::map<std::string, Ref<Object>> places;               // objects to tap, by name of the field
};
// Adds the screen's visible fields. Their names begin with the screen's class.
void LookAt(const Ref<Component>& screen, Seen& seen);
void LookAtModels(World& world, Seen& seen);  // adds the visible models, by screen or scene object
