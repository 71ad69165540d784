// What a player sees of a screen, as text: whatever the code has a hand in, a line each, and nothing that is hidden.
//
//     labelName: Junkyard #FFD24A
//     grid.1.labelCount: 3/10
//     aniReward: plays MissionRewardNoti
//     PanelEquip models: Lobby+crossbowOwn
//
// Whatever only the layout says is left to those who draw; what the code has moved is told:
//
//     objProfile at: 120, 35
#pragma once
#include <map>
#include <string>
#include <vector>

#include "world/component.h"

class World;

constexpr const char* MOVED = " at";  // after the name of what stands elsewhere than in the layout
struct Seen {
    std::vector<std::pair<std::string, std::string>> lines;  // its name, and what can be read there
    std::map<std::string, Ref<Object>> places;               // for a finger, also where nothing can be read
};
// Adds what there is, each name after that of the screen's class.
void LookAt(const Ref<Component>& screen, Seen& seen);
void LookAtModels(World& world, Seen& seen);  // that are in sight: of each screen, and of the scenery's parts
