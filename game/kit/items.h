// How screens show an item: its name, picture, grade and cards. Consumables have the type Weapon here.
#pragma once
#include <string>

#include "core/flag.h"
#include "game/net/protocol/enums.h"
#include "game/rules/item_level.h"
#include "ui/label.h"
#include "ui/sprite.h"

class ClipPlayer;
class Slider;

struct ItemLook {
    int32_t id = 0, grade = 0;  // grade 1 to 4; 0 if there is no such item
    int32_t arena = 0;          // first arena in which it appears
    EEquipType type{};
    bool isStackable = false;        // thrown or consumable: has a number of pieces instead of levels
    bool isHiddenIfUnowned = false;  // only listed if the player owns it
    std::string name, text;          // keys of translated texts
    std::string icon, kindText;      // sprite name; translated text such as "Melee weapon"
    static ItemLook Of(int32_t id);
};
// Shows owned and required cards for the next level, such as "12/40", or that there are no more levels.
using Compact = Flag<struct CompactTag>;
inline constexpr Compact COMPACT = true;  // "600/1200" instead of "600/1,200"
void ShowCardProgress(const Ref<Label>& amount, const Ref<Slider>& gauge, const LevelUpCost& level, int64_t ownedCards,
                      Compact isCompact = false);

std::string GradeSprite(const char* prefix, int32_t grade);  // "IconLevel2" for grade 3
void WriteInGradeColor(const Ref<Label>& label, const std::string& term, int32_t grade);
// Centres two labels as one line in their parent. The left one must be aligned to the right, and vice versa.
void CenterPair(const Ref<Label>& leftLabel, const Ref<Label>& rightLabel);

// Colours the background of an item; `isUpgradable` highlights an item that can be upgraded.
void PaintBackground(const Ref<Sprite>& background, bool isUpgradable = false);

struct GradeGlow {  // effects behind an item
    Ref<Object> tintedEffect, legendEffect;
    Ref<Sprite> tintedSprite;
    Ref<ClipPlayer> player;
    const char* clip = "EquipPopupBGLegendEffect";
};
void ShowGlow(const GradeGlow& glow, int32_t grade);  // grade 0 hides all effects
