/*
 * Keeps a list of the colliders in reach for each enemy's ID and colours the crosshair by it.
 * Entering adds a collider, while leaving or being hidden removes it. Emptied lists stay in the
 * map, so HasEnemy looks into the lists and not at the map's size.
 */
#include "game/battle/player/in_range.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/shield.h"

COMPONENT(InRange, MonoBehaviourObject)
FOR_BUNDLES(InRange)

// Returns the enemy that the collider belongs to. Null for shields and for colliders that belong to no enemy.
static Ref<NetworkPlayer> EnemyOf(const Collider& collider) {
    // Has to come first: a shield hangs on its owner's vehicle and would otherwise count as the
    // enemy.
    if (collider.Host()->Above<Shield>()) return {};
    const Ref<NetworkPlayer> player = collider.Host()->Above<NetworkPlayer>();
    return player && player->Team == CommonDefine::Team::ENEMY ? player : Ref<NetworkPlayer>();
}

bool InRange::HasEnemy() const {
    return std::ranges::any_of(m_dataList, [](const auto& entry) { return entry.second.IsActive(); });
}

void InRange::Show(bool isEnemyInReach) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    const Ref<PanelIngame> display = battle ? battle->PanelIngameUI() : Ref<PanelIngame>();
    if (display) display->SetCrossHairColor(isEnemyInReach ? Color{1, 0, 0, 1} : Color{});
}

void InRange::OnTriggerEnter(Collider& other) {
    const Ref<NetworkPlayer> enemy = EnemyOf(other);
    if (!enemy) return;
    // One enemy can have several colliders in reach; if one of two leaves, the crosshair stays
    // red.
    m_dataList[enemy->ID].ObjectList.emplace_back(other.Host());
    Show(true);
}

void InRange::OnTriggerExit(Collider& other) {
    const Ref<NetworkPlayer> enemy = EnemyOf(other);
    if (!enemy || !m_dataList.contains(enemy->ID)) return;
    std::erase(m_dataList[enemy->ID].ObjectList, Ref<Object>(other.Host()));
    if (!HasEnemy()) Show(false);
}

// Forgets enemies' colliders that were hidden, because OnTriggerExit isn't called for them.
void InRange::OnFrame() {
    for (auto& [id, enemy] : m_dataList) {
        // Removes at most one collider per enemy and frame, so three hidden at once take three
        // frames.
        const auto inactiveObject =
            std::ranges::find_if(enemy.ObjectList, [](const Ref<Object>& o) { return !o || !o->IsActive(); });
        if (inactiveObject == enemy.ObjectList.end()) continue;
        enemy.ObjectList.erase(inactiveObject);
        if (!HasEnemy()) Show(false);
    }
}
