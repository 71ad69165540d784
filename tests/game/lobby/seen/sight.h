// Describes what a player sees of a screen as text: lines for visible fields that the code can change.
//
//     labelName: Junkyard #FFD24A
//     grid.1.labelCount: 3/10
//     aniReward: plays MissionRewardNoti
//     PanelEquip models: Lobby+crossbowOwn
//
// What only the layout determines is left out. Objects that the code has moved or resized have a line for it:
//
//     objProfile at: 120, 35
//     spIcon size: 96x64
#pragma once
#include <map>
#include <string>
#include <vector>

#include "world/component.h"

class World;

// Endings of names in lines about an object that the code has moved or resized.
constexpr const char *MOVED = " at", *RESIZED = " size";
struct Seen {
    std::vector<std::pair<std::string, std::string>> lines;  // name of the field, and what it shows
    std::map<std::string, Ref<Object>> places;               // objects of the fields, by name of the field
};
// Adds the screen's visible fields. Their names begin with the screen's class.
void LookAt(const Ref<Component>& screen, Seen& seen);
void LookAtModels(World& world, Seen& seen);  // adds the visible models
