#include "game/battle/weapons/thrown/weaken.h"

#include <algorithm>
#include <cmath>

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "render/render.h"

COMPONENT(Weaken, Projectile)

using namespace CommonDefine;

// The vehicle, which always shows the player the same side, would hide a bomb in its middle.
static constexpr Vector3 SIDE_OF_VEHICLE{0, 0, 9};

float Weaken::GetTime() const {
    const auto effect = GetWeaponEffectValue(Data, EEffectType::EquipBomb);
    return effect ? float(effect->Duration) * 0.001f : 0;
}
float Weaken::TimeRange() const { return lifeTime > 0 ? std::clamp(m_time / lifeTime, 0.f, 1.f) : 0; }

void Weaken::Init(int64_t, Ref<NetworkPlayer> victim, const CPData_NotifyEffectEvent& data) {
    if (!DataManager::GetRefWeaponLVup(data.FireWeaponID, data.FireWeaponLevel)) return;
    m_hitPlayer = victim;
    Data = data;
    if (victim) {
        const CBattleEquipInfo* item = victim->FindEquip(data.HitEquipID);
        IsChar = item && (item->Type == EEquipType::Helmet || item->Type == EEquipType::Armor);
        if (model && !IsChar) model->SetLocalPosition(SIDE_OF_VEHICLE);
    }
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate())
        SetOwnPlayer(battle->FindPlayer(data.FirePID));
    lifeTime = m_time = GetTime();
    m_isPlay = true;
    const auto effect = GetWeaponEffectValue(data, EEffectType::EquipBomb);
    if (collider) collider->size = Vector3(effect && effect->Value1 ? float(effect->Value1) : 15);
    if (!victim || !victim->IsMy()) PlayEffect();
    m_ticking = AudioManager::Instance().PlayAudioClip(timerSound);
}

// Other bombs may tick at the same time, and the manager uses its sources again for other sounds.
void Weaken::StopTicking() {
    if (m_ticking && m_ticking->clip == timerSound) m_ticking->Stop();
    m_ticking = {};
}

void Weaken::PlayEffect() { Restart("grow", coScaleEffect()); }

Routine Weaken::coScaleEffect() {
    for (float rate = 0; rate < 1;) {
        co_await NextFrame();
        rate = std::min(rate + WorldClock().delta * 10, 1.f);
        Host()->SetLocalScale(Vector3(std::sqrt(1 - (rate - 1) * (rate - 1))));
    }
}

// The bomb turns from white to red until its time is up. It explodes when the server says so.
void Weaken::OnFrame() {
    if (!m_isPlay) return;
    m_time = std::max(m_time - WorldClock().delta, 0.f);
    if (m_time <= 0) m_isPlay = false;
    if (mesh) mesh->Overrides().Set("_Color", Color(1, TimeRange(), TimeRange(), 1));
}

// -- hits

void Weaken::OnTriggerEnter(Collider& other) {
    if (const Ref<Projectile> shot = other.Host()->Above<Projectile>()) Hit(*shot);
}

void Weaken::Hit(Projectile& shot) {
    if (shot.WeaponType() == eWeaponType::WEAKENGUN || !Data.ID) return;  // the ID of dummy bombs on the ground is 0
    shot.IsHitWeaken(true);
    QueltoNetwork::Instance().HitReq(0, Data.FireWeaponID, EHitTarget::Player, Data.HitPID, int32_t(Data.ID), 0,
                                     _position());
}

// -- the explosion

void Weaken::Bomb() {
    StopTicking();
    IsBoom = true;
    Host()->SetActive(false);
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate())
        battle->EffectExpolsionFirebomb(_position());
    if (m_ownPlayer && m_ownPlayer->IsMy()) CheckSplash();
}

void Weaken::CheckSplash() {
    const auto effect = GetWeaponEffectValue(Data, EEffectType::DamageUpToBomb);
    // The server ignores the reported hits on players, because they have the event's ID instead of a weapon's: it
    // calculates that damage itself. It counts the hits on other bombs, which makes their explosions stronger.
    if (effect) ReportBlast(float(effect->Value1), int32_t(Data.ID), Data.HitEquipID, _localPosition());
}

void Weaken::ReportBlast(float radius, int32_t weaponID, int32_t equipID, Vector3 from) const {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (!battle) return;
    const auto isInRadius = [&](Vector3 at) { return distance(_position(), at) < radius; };
    constexpr int32_t NO_PART = 0, VEHICLE_BODY = int32_t(eDamageParts::CAR_BODY);
    const auto reportHit = [&](int64_t victimPID, int32_t equipOrBombID, int32_t part) {
        QueltoNetwork::Instance().HitReq(0, weaponID, EHitTarget::Player, victimPID, equipOrBombID, part, from);
    };
    for (const Ref<NetworkPlayer>& player : battle->m_playerList)
        if (player && isInRadius(player->_position())) reportHit(player->ID, equipID, VEHICLE_BODY);
    for (const Ref<Weaken>& otherBomb : battle->HitEffects::WeakenList)
        if (otherBomb && otherBomb->_activeInHierarchy() && !otherBomb->IsBoom && otherBomb->Data.ID != Data.ID &&
            isInRadius(otherBomb->_position()))
            reportHit(otherBomb->Data.HitPID, int32_t(otherBomb->Data.ID), NO_PART);
}
