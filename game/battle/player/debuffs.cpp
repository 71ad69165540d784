/*
 * Runs timed effects as components of the participant. CreateDebuff adds one, OnWake finds its
 * player, OnEnable sets its kind and Init starts the timer, which needs the player to be known.
 * OnFrame destroys the component when time is up, and OnDisable clears the player's CurrentDebuff.
 */
#include "game/battle/player/debuffs.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Debuff, MonoBehaviourObject)
COMPONENT(Fire, Debuff)
COMPONENT(Oil, Debuff)
COMPONENT(Explosion, Debuff)
COMPONENT(DotDamage, MonoBehaviourObject)

using CommonDefine::eDebuff;

void Debuff::CreateDebuff(const Ref<Object>& player, eDebuff debuffType, float seconds) {
    if (!player) return;
    // A second debuff of the same kind is dropped and doesn't extend the first one's time.
    for (const Ref<Component>& component : player->Components())
        if (const Ref<Debuff> debuff = component.As<Debuff>(); debuff && debuff->DebuffType() == debuffType) return;
    if (debuffType == eDebuff::OIL) player->Add<Oil>()->Init(seconds);
    if (debuffType == eDebuff::FIRE) player->Add<Fire>()->Init(seconds);
}

void Debuff::OnWake() { m_player = Host()->Get<NetworkPlayer>(); }

// For other participants no timer starts, so the debuff stays until something else removes it.
void Debuff::EndAfter(float seconds) {
    if (m_player && (m_player->IsMy() || m_player->OwnerID != 0)) SetDestroyTimer(seconds);
}

void Debuff::SetDestroyTimer(float seconds) {
    m_time = 0;
    m_maxTime = seconds;
    m_isActiveDestroyTimeer = true;
}

void Debuff::OnFrame() {
    if (!m_isActiveDestroyTimeer) return;
    m_time += WorldClock().delta;
    if (m_time >= m_maxTime) Destroy();
}

void Debuff::OnDisable() {
    if (m_player) m_player->CurrentDebuff = eDebuff::NONE;
}

void Fire::OnDisable() {
    Debuff::OnDisable();
    if (m_player && !m_player->IsMy() && m_player->Vehicle) m_player->Vehicle->ActiveEffectBurning(false);
}

void Explosion::OnEnable() {
    if (m_player) {
        if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectExplosion(_position());
        if (m_player->SoundControl) m_player->SoundControl->PlayExplosion();
        if (m_player->Vehicle) m_player->Vehicle->PlayExplosionJump();
    }
    Destroy();
}

void DotDamage::DoDotDamage(const CommonDefine::Damage& hit) { Restart("CoDotDamage", CoDotDamage(hit)); }

Routine DotDamage::CoDotDamage(CommonDefine::Damage hit) {
    // Damage falls due after 1, 2, 3 and 4 seconds. A new hit restarts the routine, and what was
    // left of the earlier hit is lost.
    for (int i = 0; i < 4; ++i) {
        co_await Seconds(1);
        Host()->Send("OnDotDamage", hit.id, hit.damage);
    }
}
