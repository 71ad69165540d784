/*
 * An item follows one attacker: it turns an arrow towards an attacker off the screen, and draws a
 * shrinking ring at the head of one on it. After 3 seconds it fades for 1 second and then calls
 * onStop; it does so early if the attacker dies or is gone. Refresh restarts this time without
 * replaying the ring.
 */
#include "game/battle/display/damage_indicator.h"

#include <algorithm>
#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/rules/geometry.h"
#include "world/world.h"

COMPONENT(UIDamageIndicator, MonoBehaviourObject)
COMPONENT(UIDamageIndicatorItem, MonoBehaviourObject)

static constexpr float PLAY_TIME = 3, HIDE_TIME = 1, SHRINK_SPEED = 1.5f;

Ref<NetworkPlayer> UIDamageIndicator::GetTarget(int64_t pid) const {
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle) return {};
    // Only living players with a vehicle in the enemy list are found; otherwise the result is
    // empty.
    for (const Ref<VehicleObject>& vehicle : battle->GetEnemyVehicleList())
        if (vehicle && vehicle->Player && !vehicle->Player->IsDeath && vehicle->Player->ID == pid)
            return vehicle->Player;
    return {};
}

void UIDamageIndicator::Stop(UIDamageIndicatorItem& item) {
    // Must precede Destroy, as the item belongs to the host that is destroyed.
    std::erase(m_itemList, Ref<UIDamageIndicatorItem>(&item));
    item.Host()->Destroy();
}

// -- indicator of a single attacker

void UIDamageIndicatorItem::Play(Ref<NetworkPlayer> attacker) {
    m_playerObject = CameraManager::Instance().CamTrans();
    m_targetObject = attacker;
    // Reset here and not in Refresh, so the ring shrinks once per Play.
    m_effectTime = 0;
    Refresh();
}

void UIDamageIndicatorItem::Refresh() { m_playTime = m_hideTime = 0; }

int64_t UIDamageIndicatorItem::ID() const { return m_targetObject ? m_targetObject->ID : 0; }

void UIDamageIndicatorItem::OnFrame() {
    const auto stop = [this] {
        if (onStop) onStop(*this);
    };
    // Returns right after onStop, since the item may have been destroyed in it.
    if (!m_targetObject || m_targetObject->IsDeath || !m_targetObject->Character || !m_playerObject) return stop();
    const CameraManager& camera = CameraManager::Instance();
    const Vector3 screenPos = camera.WorldToScreenPos(m_targetObject->Character->HeadPosition());
    if (camera.IsOutScreen({screenPos.x, screenPos.y, 0}, 1, 1))
        PointAt(m_targetObject->_position());
    else
        ShowRing(screenPos);
    if (m_playTime < PLAY_TIME) {
        m_playTime += WorldClock().delta;
    } else if (m_hideTime < HIDE_TIME) {
        m_hideTime += WorldClock().delta;
        // Must follow PointAt or ShowRing, which set the alpha back to 1 in each frame. The time
        // serves directly as the faded fraction because HIDE_TIME is 1.
        if (m_activeSprite) m_activeSprite->SetAlpha(1 - std::min(m_hideTime, 1.f));
    } else {
        stop();
    }
}

static void ShowAndHide(const Ref<Sprite>& spriteToShow, const Ref<Sprite>& spriteToHide) {
    if (spriteToShow) spriteToShow->SetAlpha(1);
    if (spriteToHide) spriteToHide->SetAlpha(0);
}

void UIDamageIndicatorItem::PointAt(Vector3 attackerPos) {
    ShowAndHide(indicator, aim);
    m_activeSprite = indicator;
    const Vector3 toAttacker = attackerPos - m_playerObject->Position();
    const float yaw = Utility::HalfAngle(m_playerObject->Angles().y);
    const float bearing = glm::degrees(std::atan2(toAttacker.x, toAttacker.z));
    // With a camera yaw of 30 and the attacker straight along +x, the bearing is 90 and the
    // arrow's angle -60.
    Host()->SetAngles({0, 0, yaw - bearing});
    _position({0, 0, 0});
}

void UIDamageIndicatorItem::ShowRing(Vector3 screenPos) {
    ShowAndHide(aim, indicator);
    m_activeSprite = aim;
    Host()->SetAngles({0, 0, 0});
    _position({screenPos.x, screenPos.y, 0});
    if (m_effectTime >= 1 || !aim) return;
    m_effectTime += SHRINK_SPEED * WorldClock().delta;
    // Shrinks fast, then slowly: at 0 the scale is 5, at 0.5 progress is already 0.97 and the
    // scale 1.125, and at 1 it is 1. SHRINK_SPEED makes this take about 0.67 seconds.
    const float progress = std::pow(std::min(m_effectTime, 1.f) - 1, 5.f) + 1;
    aim->Host()->SetLocalScale(Vector3(Lerp(5, 1, progress)));
}
