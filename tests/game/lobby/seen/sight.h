// Describes what a player sees of a screen as text: a line for each visible field that the code can change.
//
//     labelName: Junkyard #FFD24A
//     grid.1: labelCount 3/10
//     aniReward: plays MissionRewardNoti
//     PanelEquip models: Lobby+crossbowOwn
//
// What only the layout determines is left out. Objects that the code has moved, resized or painted have a line for it:
//
//     objProfile at: 120, 35
//     spIcon size: 96x64
//     sprBG style: #FAFAFA to #C8D2E6, 50% visible, turned 90
//     grid rows: 0, 0; 0, -120; 0, -240
//     grid rows 0 2: spIcon style 60% visible
//     PanelEquip models at: crossbowOwn 3 2 4     centre and height in fifths of the picture
#pragma once
#include <map>
#include <string>
#include <vector>

#include "world/component.h"

class World;

struct VisibleFields {
    std::vector<std::pair<std::string, std::string>> lines;     // name of the field, and what it shows
    std::vector<std::pair<std::string, std::string>> geometry;  // positions, sizes and styles
    std::map<std::string, Ref<Object>> places;                  // visible objects, by name of the field
};
// Adds the screen's visible fields. Their names begin with the screen's class.
void LookAt(const Ref<Component>& screen, VisibleFields& fields);
void LookAtModels(World& world, VisibleFields& fields);  // adds the visible models, by screen or scene object
