/*
 * Each frame the manager collects the active bombs on each enemy, matches that enemy's row of
 * gauges to them by copying or destroying objects, then places and scales the gauges on the
 * screen. Each gauge reads the time left from the bomb last assigned to it. Init must run first,
 * as it sizes the list of rows and switches the manager on.
 */
#include "game/battle/display/bomb_gauges.h"

#include <algorithm>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/utility_objects.h"

COMPONENT(UIBombGaugeManager, MonoBehaviourObject)
COMPONENT(UIBombGauge, MonoBehaviourObject)

static constexpr Color GREEN{0.1294f, 0.6117f, 0.1882f, 0.8039f}, ORANGE{1, 0.3568f, 0, 0.8039f},
    RED{0.9294f, 0.0823f, 0.0823f, 0.8039f};

void UIBombGauge::OnFrame() {
    if (!m_weaken) return;
    const float fractionLeft = m_weaken->TimeRange();
    gauge->SetAmount(fractionLeft);
    // Exactly 0.7 is already orange and exactly 0.3 is red.
    gaugeBG->SetTint(fractionLeft > 0.7f ? GREEN : fractionLeft > 0.3f ? ORANGE : RED);
}

// The original is only a template; ListCheck shows the copies.
void UIBombGaugeManager::OnWake() { Show(originalObject, false); }

void UIBombGaugeManager::Init() {
    const Ref<GameManager> battle = BattleView::Battle();
    m_list.assign(battle ? battle->EnemyList.size() : 0, {});
    m_isActive = true;
}

void UIBombGaugeManager::OnFrame() {
    const Ref<GameManager> battle = BattleView::Battle();
    if (!m_isActive || !battle || !battle->Player) return;
    const Vector3 ownPos = battle->Player->_position();
    for (size_t i = 0; i < std::min(m_list.size(), battle->EnemyList.size()); ++i) {
        std::vector<Ref<Weaken>> bombs;
        // For a null enemy `bombs` stays empty, so ListCheck removes its gauges.
        if (const Ref<NetworkPlayer>& enemy = battle->EnemyList[i])
            std::ranges::copy_if(enemy->WeakenList, std::back_inserter(bombs),
                                 [](const Ref<Weaken>& bomb) { return bomb && bomb->Host()->IsActive(); });
        ListCheck(m_list[i], bombs);
        for (size_t k = 0; k < m_list[i].size(); ++k) {
            const Vector3 at = CameraManager::Instance().WorldToScreenPos(bombs[k]->_position());
            // Scale is 2 up to a distance of 100 and 1 from 1100 on; at 600, shrinkage is 0.5 and
            // the scale 1.5.
            const float shrinkage = std::clamp((distance(ownPos, bombs[k]->_position()) - 100) / 1000, 0.f, 1.f);
            m_list[i][k]->_position({at.x, at.y, 0});
            m_list[i][k]->Host()->SetLocalScale(Vector3(2 - shrinkage));
        }
    }
}

// Adds or removes gauges until there is one per bomb, and assigns the bombs.
void UIBombGaugeManager::ListCheck(Gauges& gauges, const std::vector<Ref<Weaken>>& bombs) {
    while (gauges.size() > bombs.size()) {
        gauges.back()->Host()->Destroy();
        gauges.pop_back();
    }
    while (originalObject && gauges.size() < bombs.size()) {
        const Ref<Object> copy = originalObject->Copy(Host());
        Utility::Reset(copy);
        Show(copy);
        const Ref<UIBombGauge> gauge = copy->Get<UIBombGauge>();
        if (!gauge) return copy->Destroy();
        gauges.push_back(gauge);
    }
    // Assign all of them again: when a bomb goes, those behind it move to other gauges.
    for (size_t i = 0; i < gauges.size(); ++i) gauges[i]->Init(bombs[i]);
}
