/*
 * Finds a player's position in the team by ID and uses it as an index into the badges and name
 * labels, which have to be in the same order. The methods that write return quietly if the index
 * has no entry.
 */
#include "game/battle/display/damage_tags.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"

COMPONENT(UIDamageProfileManager, MonoBehaviourObject)

size_t UIDamageProfileManager::GetIndex(int64_t pid) const {
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle) return 0;
    // Empty entries are skipped but still count, so the index keeps matching the badges.
    const auto found =
        std::ranges::find_if(battle->TeamList, [=](const auto& player) { return player && player->ID == pid; });
    return found == battle->TeamList.end() ? 0 : size_t(found - battle->TeamList.begin());
}

void UIDamageProfileManager::SetName(int64_t pid, const std::string& name, Color color) {
    const size_t index = GetIndex(pid);
    if (index >= teamNameList.size() || !teamNameList[index]) return;
    teamNameList[index]->SetText(EscapeText(name));
    teamNameList[index]->SetTint(color);
}

// Pads the shorter name, so that the word between the names is centred.
void UIDamageProfileManager::SetName(int64_t target, int64_t shooterID) {
    const size_t index = GetIndex(target);
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle || index >= profileList.size() || !profileList[index]) return;
    // An index above 0 means that GetIndex found an entry, so it can be read; at 0 the name stays
    // empty.
    std::string shooterName, targetName = index > 0 ? battle->TeamList[index]->Name : "";
    for (const Ref<VehicleObject>& vehicle : battle->GetEnemyVehicleList())
        if (vehicle && vehicle->ID == shooterID && vehicle->Player) {
            shooterName = vehicle->Player->Name;
            break;
        }
    // Counts UTF-16 units, since bytes would make non-ASCII names too long. A shooter "Al" against
    // "Robert" gets four spaces in front. Escaping comes after the padding and doesn't add to the
    // length.
    const size_t shooterLength = ToUtf16(shooterName).size(), targetLength = ToUtf16(targetName).size();
    const size_t length = std::max(shooterLength, targetLength);
    shooterName.insert(0, length - shooterLength, ' ');
    targetName.append(length - targetLength, ' ');
    profileList[index]->SetNameMarkup(
        Format("[ff0000]{0}[-] ATK [0000ff]{1}[-]", EscapeText(shooterName), EscapeText(targetName)), {1, 1, 1, 1});
}

void UIDamageProfileManager::Death(int64_t pid) {
    const size_t index = GetIndex(pid);
    // 0 may be the local player or an unknown one, so nothing moves.
    if (index == 0 || index >= profileList.size() || !profileList[index]) return;
    profileList[index]->_localPosition(PanelIngameProfile::DeadBadgePos(index));
}
