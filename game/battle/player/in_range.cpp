#include "game/battle/player/in_range.h"

#include <algorithm>

#include "core/outside.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"

COMPONENT(InRange, MonoBehaviourObject)
FOR_BUNDLES(InRange)

InRange::PlayerData* InRange::Find(const Collider& met, bool isNew) {
    if (met.Host()->name.find("shield") != std::string::npos) return nullptr;
    const Ref<NetworkPlayer> player = met.Host()->Above<NetworkPlayer>();
    if (!player || player->Team != CommonDefine::Team::ENEMY) return nullptr;
    if (isNew) return &m_dataList[player->ID];
    const auto at = m_dataList.find(player->ID);
    return at == m_dataList.end() ? nullptr : &at->second;
}

void InRange::Show(bool isInside) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    const Ref<PanelIngame> display = battle ? battle->PanelIngameUI() : Ref<PanelIngame>();
    if (display) display->SetCrossHairColor(isInside ? Color{1, 0, 0, 1} : Color{});
}

void InRange::OnTriggerEnter(Collider& met) {
    PlayerData* enemy = Find(met, true);
    if (!enemy) return;
    enemy->ObjectList.emplace_back(met.Host());
    Show(true);
}

void InRange::OnTriggerExit(Collider& met) {
    PlayerData* enemy = Find(met, false);
    if (!enemy) return;
    std::erase(enemy->ObjectList, Ref<Object>(met.Host()));
    if (std::ranges::none_of(m_dataList, [](const auto& one) { return one.second.IsActive(); })) Show(false);
}

// What is hidden inside the trigger never leaves it by itself.
void InRange::OnFrame() {
    for (auto& [id, enemy] : m_dataList) {
        const auto gone =
            std::ranges::find_if(enemy.ObjectList, [](const Ref<Object>& o) { return !o || !o->IsActive(); });
        if (gone == enemy.ObjectList.end()) continue;
        enemy.ObjectList.erase(gone);
        if (!enemy.IsActive()) Show(false);
    }
}
