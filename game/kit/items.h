// Items as every screen shows them, from the tables alone. Consumables count as weapons here.
#pragma once
#include <string>

#include "game/net/protocol/enums.h"
#include "game/rules/item_level.h"
#include "ui/label.h"
#include "ui/sprite.h"

class ClipPlayer;
class Slider;

struct ItemLook {
    int32_t id = 0, grade = 0;  // grade 1 to 4; 0: there is no such item
    int32_t arena = 0;          // from which it appears
    EEquipType type{};
    bool isStock = false;        // thrown or consumable: counted in pieces, without levels
    bool isOnlyOwned = false;    // listed while the player has it
    std::string name, text;      // terms
    std::string icon, kindText;  // a sprite; "Melee weapon", translated
    static ItemLook Of(int32_t id);
};
// "12/40" and how full the bar is, or that there are no more levels.
void ShowCards(const Ref<Label>& amount, const Ref<Slider>& bar, const ItemLevel& level, int64_t held);

std::string GradeSprite(const char* family, int32_t grade);                         // "IconLevel2"; any grade has one
void WriteGraded(const Ref<Label>& label, const std::string& term, int32_t grade);  // in its grade's colour
// Two texts of one line, the first aligned to the right and the second to the left, around their parent's middle.
void CenterPair(const Ref<Label>& first, const Ref<Label>& second);

// Behind an item; shining while it waits for its upgrade.
void PaintGround(const Ref<Sprite>& ground, bool isReady = false);

struct GradeGlow {  // what layouts put behind an item
    Ref<Object> epic, legend;
    Ref<Sprite> tint;
    Ref<ClipPlayer> player;
    const char* clip = "EquipPopupBGLegendEffect";
};
void ShowGlow(const GradeGlow& glow, int32_t grade);  // 0: none
