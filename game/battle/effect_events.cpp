// What weapons and consumables do to participants for a time, as the server begins and ends it.
#include <algorithm>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/thrown/firework.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/battle_times.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"
#include "game/rules/utility.h"

using CommonDefine::eCombatType, CommonDefine::eDebuff, CommonDefine::eState, CommonDefine::eWeaponType;
using CommonDefine::Team, CommonDefine::PULL_SECONDS;
using EAnimation = CharacterObject::EAnimation;

using EffectEvent = CPData_NotifyEffectEvent;

static bool IsInvoke(const EffectEvent& data) { return data.Action == EEffectAction::Invoke; }
static bool IsRelease(const EffectEvent& data) { return data.Action == EEffectAction::Release; }
static eWeaponType WeaponOf(const EffectEvent& data) { return eWeaponType(data.FireWeaponID); }
static std::optional<CommonDefine::WeaponEffectValue> ValueOf(const EffectEvent& data, EEffectType type) {
    return CommonDefine::GetWeaponEffectValue(data.FireWeaponID, data.FireWeaponLevel, type);
}
static Vector3 HitPlace(const EffectEvent& data) { return {data.HitX, data.HitY, data.HitZ}; }

// -- dispatch

// Those that nobody sees stand here, too: any event but a repeated pull is news.
EffectEvents::Method EffectEvents::MethodOf(EEffectType type) {
    using E = EffectEvents;
    switch (type) {
        case EEffectType::InPull: return &E::InPull;
        case EEffectType::ChangeWeapon: return &E::ChangeWeapon;
        case EEffectType::MakeFlame: return &E::MakeFlame;
        case EEffectType::Knockback: return &E::Knockback;
        case EEffectType::MakeStun: return &E::MakeStun;
        case EEffectType::ScreenBlank: return &E::ScreenBlank;
        case EEffectType::EquipBomb: return &E::EquipBomb;
        case EEffectType::DamageUpToBomb: return &E::DamageUpToBomb;
        case EEffectType::KnockbackFromHitPosition: return &E::KnockbackFromHitPosition;
        case EEffectType::ClearAbnormal: return &E::ClearAbnormal;
        case EEffectType::MoveSpeedUp:
        case EEffectType::DefenceUp:
        case EEffectType::ShotAndReloadDelayDown: return &E::ShowBuff;
        case EEffectType::DivideDamage: return &E::DivideDamage;
        case EEffectType::IncreaseStackCount: return &E::IncreaseStackCount;
        case EEffectType::IncreaseAndResetStackCount: return &E::IncreaseAndResetStackCount;
        case EEffectType::MakeElectricShock: return &E::MakeElectricShock;
        case EEffectType::NotUsed: return &E::NotUsed;
        case EEffectType::Explosion: return &E::Explosion;
        case EEffectType::DotDamage:
        case EEffectType::HealByDotDamage:
        case EEffectType::MakeOil:
        case EEffectType::AttackUp: return &E::Nothing;
        default: return nullptr;
    }
}

void EffectEvents::OnNotifyEffectEvent(const EffectEvent& data) {
    const Method method = MethodOf(data.Type);
    if (!method || (m_lastData && CheckRepetition(data))) return;
    m_lastData = data;
    (this->*method)(data);
}

// A pull that is told twice in a row; its id differs.
bool EffectEvents::CheckRepetition(const EffectEvent& data) const {
    const auto key = [](const EffectEvent& one) {
        return std::tie(one.Action, one.Type, one.Value1, one.Value2, one.FirePID, one.FireWeaponID,
                        one.FireWeaponLevel, one.HitPID, one.HitEquipID, one.HitEquipLevel, one.HitX, one.HitY,
                        one.HitZ);
    };
    return data.Type == EEffectType::InPull && key(data) == key(*m_lastData);
}

// -- the harpoon

void EffectEvents::InPull(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID), target = Me().FindPlayer(data.HitPID);
    if (!firer || !target) return;
    if (IsInvoke(data)) BeginPull(*firer, *target);
    if (IsRelease(data)) EndPull(*firer, *target);
}

// Whoever is pulled hangs on one rope at a time: a new one takes him from the one before.
void EffectEvents::BeginPull(NetworkPlayer& firer, NetworkPlayer& target) {
    const int64_t before = std::exchange(m_pulledBy[target.ID], firer.ID);
    if (const Ref<NetworkPlayer> other = before != firer.ID ? Me().FindPlayer(before) : nullptr) LetGo(*other);
    firer.ChangeState(eState::PULL);
    target.ChangeState(eState::PULL);
    target.Character->SetAnimation(EAnimation::Pull, false);
    target.Character->OnPlayEnd = {&*target.Character,
                                   [rider = target.Character] { rider->SetAnimation(EAnimation::ShootIdle, false); }};
    if (firer.IsMy()) {
        firer.Vehicle->DriveOn();  // no farther
    } else {
        RemoveChain(firer.ID);  // a second pull before the first one has ended
        if (const Ref<HarpoonChain> chain = Me().EffectHitChain(firer, target)) m_harpoonChain[firer.ID] = chain;
    }
    if (const Ref<UIIngameProfile> badge = target.UiProfile()) badge->PlayTakeOff(PULL_SECONDS);
    if (!target.IsMy()) return;
    target.Vehicle->PlayMoveDragging(&firer, PULL_SECONDS, [vehicle = target.Vehicle] {
        if (vehicle) vehicle->DriveOn();
    });
}

void EffectEvents::EndPull(NetworkPlayer& firer, NetworkPlayer& target) {
    LetGo(firer);
    const auto rope = m_pulledBy.find(target.ID);
    if (rope == m_pulledBy.end() || rope->second != firer.ID) return;
    m_pulledBy.erase(rope);
    target.ChangeState(eState::RELEASE);
}

void EffectEvents::LetGo(NetworkPlayer& firer) {
    RemoveChain(firer.ID);
    if (firer.State() == eState::PULL) firer.ChangeState(eState::RELEASE);
    if (firer.IsMy()) firer.EndState(eState::RELEASE);
}

void EffectEvents::RemoveChain(int64_t firerID) {
    const auto found = m_harpoonChain.find(firerID);
    if (found == m_harpoonChain.end()) return;
    if (found->second) found->second->Remove();
    m_harpoonChain.erase(found);
}

// At the end of a battle.
void EffectEvents::Clear() {
    m_pulledBy.clear();
    while (!m_harpoonChain.empty()) RemoveChain(m_harpoonChain.begin()->first);
}

// -- a weapon forced into the hand

void EffectEvents::ChangeWeapon(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    if (!firer) return;
    if (firer->Team == Team::USER) {
        if (IsInvoke(data)) Me().TakeForcedWeapon(data.ID);
        if (IsRelease(data)) Me().DropForcedWeapon();
        return;
    }
    if (IsInvoke(data)) firer->ChangeWeapon(data.Value1);
    if (!IsRelease(data)) return;
    int32_t id = firer->PrevWeapon ? firer->PrevWeapon->ID() : 0;
    if (!firer->PrevWeapon)
        for (const Ref<Weapon>& one : firer->m_weaponList)
            if (one && one->IsPossible()) id = one->ID();
    firer->ChangeWeapon(id);
}

// -- what clings to somebody

void EffectEvents::MakeFlame(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    if (!target || (!IsInvoke(data) && !IsRelease(data))) return;
    target->Vehicle->ActiveEffectBurning(IsInvoke(data));
    target->Character->ActiveDebuff(IsInvoke(data) ? eDebuff::FIRE : eDebuff::NONE);
}

void EffectEvents::MakeStun(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    if (!target) return;
    if (IsInvoke(data)) target->StartStun(false, data.FirePID, GetWeaponDetailData(data).EffectDuration);
    if (IsRelease(data)) target->RemoveStun();
}

void EffectEvents::MakeElectricShock(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID), firer = Me().FindPlayer(data.FirePID);
    const auto effect = ValueOf(data, data.Type);
    if (!target || !effect || (!IsInvoke(data) && !IsRelease(data))) return;
    if (IsRelease(data)) return target->EndFetter();
    target->StartFetter(WeaponOf(data), float(effect->Duration) * 0.001f);
    if (firer && firer->IsMy())
        Me().PanelIngameUI()->AddDamageNumber(target->Character->HeadPosition(), data.FireWeaponID, data.Value1, 1,
                                              target->IsInvincibility(), 0);
}

void EffectEvents::IncreaseStackCount(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    if (firer && IsInvoke(data)) firer->Stack[WeaponOf(data)] = std::min(firer->Stack[WeaponOf(data)] + 1, data.Value1);
}

void EffectEvents::IncreaseAndResetStackCount(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    if (!target) return;
    if (IsInvoke(data)) {
        int32_t& count = target->Stack[WeaponOf(data)];
        if (count + 1 < data.Value1) {
            ++count;
            target->AddMjollnirTimer(float(data.Value2) * 0.001f);
        }
        target->AddCloud(WeaponOf(data), data.Value1);
    } else if (IsRelease(data)) {
        target->ClearMjollnirTimer();
        target->ClearCloud(WeaponOf(data));
    }
}

// -- blows and explosions

void EffectEvents::Knockback(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID), target = Me().FindPlayer(data.HitPID);
    if (firer && target && IsInvoke(data))
        target->Knockback(Normalized(target->_position() - firer->_position()), float(data.Value1));
}

void EffectEvents::KnockbackFromHitPosition(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID), target = Me().FindPlayer(data.HitPID);
    if (!firer || !target || !IsInvoke(data)) return;
    const Vector3 from = firer->_position() + Utility::ConvertNetPos(HitPlace(data), Me().IsTurned());
    target->Knockback(Normalized(target->_position() - from), float(data.Value1));
}

void EffectEvents::ScreenBlank(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    const auto effect = ValueOf(data, EEffectType::ScreenBlank);
    if (!target || !target->IsMy() || !effect || !IsInvoke(data)) return;
    const float seconds = float(effect->Duration) * 0.001f;
    switch (data.Value1) {
        case 1: return CameraManager::Instance().ScreenOilEffect(seconds);
        case 2: return CameraManager::Instance().AddScreenTomatoEffect(0, seconds);
        case 3: return CameraManager::Instance().AddScreenTomatoEffect(1, seconds);
        default: return Me().PanelIngameUI()->PlayWhiteout(seconds);
    }
}

void EffectEvents::Explosion(const EffectEvent& data) {
    if (const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID)) {
        Me().EffectExplosion(HitPlace(data));
        if (target->SoundControl) target->SoundControl->PlayVehicleEffect("EXPLOSION_CAR");
        if (target->Vehicle) {
            target->Vehicle->PlayExplosionJump();
            target->Vehicle->StopShaderControl();
            target->Vehicle->ActiveEffectBurning(false);
        }
    }
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    if (firer && firer->Team == Team::USER)
        Me().PanelIngameUI()->AddDamageNumber(HitPlace(data), data.FireWeaponID, data.Value1, data.HitEquipID, false,
                                              0);
}

void EffectEvents::DivideDamage(const EffectEvent& data) {
    if (!IsInvoke(data)) return;
    const Ref<Object> made = Me().CreateFireworkBullet();
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    if (!made) return;
    const Ref<FireworkBullet> rocket = made->Get<FireworkBullet>();
    if (!firer || !rocket) return made->Destroy();
    rocket->SetOwnPlayer(firer).SetIsMy(firer->IsMy()).SetTeam(firer->Team);
    rocket->ActiveWeaponEffect(data.ID, WeaponOf(data), data.FireWeaponLevel, eCombatType::NONE, data.Value2,
                               firer->IsMy());
    const Vector3 offset = HitPlace(data);
    made->SetPosition(firer->_position() + (firer->Team == Team::ENEMY ? Utility::Z_Inverse(offset) : offset));
}

// -- the time bomb

void EffectEvents::EquipBomb(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    if (!target) return;
    if (IsInvoke(data)) target->AddWeaken(data);
    if (IsRelease(data)) target->RemoveWeaken(data);
}

// Each client reports all whom the blast reaches; the server counts each once.
void EffectEvents::DamageUpToBomb(const EffectEvent& data) {
    const auto isThis = [&](const Ref<Weaken>& one) { return one && one->Data.ID == data.ID; };
    const auto found = std::ranges::find_if(Me().HitEffects::WeakenList, isThis);
    const auto effect = ValueOf(data, EEffectType::DamageUpToBomb);
    if (!IsInvoke(data) || found == Me().HitEffects::WeakenList.end() || !effect) return;
    const Vector3 at = (*found)->_position();
    const auto isNear = [&](Vector3 place) { return distance(at, place) < float(effect->Value1); };
    const auto report = [&](int64_t victim, int32_t equipID, int32_t part) {
        QueltoNetwork::Instance().HitReq(0, data.FireWeaponID, EHitTarget::Player, victim, equipID, part,
                                         Me().Host()->Position());
    };
    for (const Ref<NetworkPlayer>& one : Me().m_playerList)
        if (one && isNear(one->_position())) report(one->ID, data.HitEquipID, 1);
    for (const Ref<Weaken>& other : Me().HitEffects::WeakenList)
        if (other && !isThis(other) && other->_activeInHierarchy() && !other->IsBoom && isNear(other->_position()))
            report(other->Data.HitPID, other->Data.ID, 0);
}

// -- consumables

void EffectEvents::ClearAbnormal(const EffectEvent& data) {
    const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID);
    if (!target || (!IsInvoke(data) && !IsRelease(data))) return;
    UiEffect_Consumable_Add(data, *target);
    UiEffect_Consumable_Spray(data, *target);
    target->ClearStatus();
    if (target->Team != Team::USER) return;
    Me().PanelIngameUI()->StopWhiteout();
    CameraManager::Instance().WipeScreen();
}

void EffectEvents::ShowBuff(const EffectEvent& data) {
    if (const Ref<NetworkPlayer> target = Me().FindPlayer(data.HitPID)) UiEffect_Consumable_Add(data, *target);
}

void EffectEvents::UiEffect_Consumable_Add(const EffectEvent& data, const NetworkPlayer& target) {
    if (target.Team != Team::USER) return;  // what others take is theirs
    if (IsRelease(data)) return Me().PanelIngameUI()->RemoveConsumEffect(data.FireWeaponID);
    const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(data.FireWeaponID, data.FireWeaponLevel);
    if (row && IsInvoke(data)) Me().PanelIngameUI()->AddConsumEffect(data.FireWeaponID, row->EffectDuration1 / 1000);
}

void EffectEvents::UiEffect_Consumable_Spray(const EffectEvent& data, const NetworkPlayer& target) {
    if (!IsInvoke(data)) return;
    if (target.Team != Team::USER) {
        if (const Ref<UIIngameProfile> badge = target.UiProfile()) badge->ShowSpray(true);
        return;
    }
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    const CRefWeapon* row = DataManager::GetRefWeapon(data.FireWeaponID);
    Me().PanelIngameUI()->PlayBuffMessage_Spray(
        data.FireWeaponID,
        Format("{0}이(가) {1}를 사용하였습니다.", firer ? firer->Name : "", row ? row->WeaponDescrioptin : ""));
}

// -- a weapon that is out of use

void EffectEvents::NotUsed(const EffectEvent& data) {
    const Ref<NetworkPlayer> firer = Me().FindPlayer(data.FirePID);
    if (!firer) return;
    const auto item = std::ranges::find(firer->EquipInfos, data.FireWeaponID, &CBattleEquipInfo::ID);
    if (item == firer->EquipInfos.end()) return;
    const int slot = int(item->Slot) - 1;
    if (Utility::IsOutOfRange(firer->m_weaponList, slot) || !firer->m_weaponList[size_t(slot)]) return;
    if (firer->Team != Team::USER) return;
    if (IsRelease(data)) {
        if (const Ref<WeaponSystem> system = Me().hands.m_weaponSystem)
            system->ClearNotUsing(firer->m_weaponList[size_t(slot)]->CombatType());
        firer->Stack[WeaponOf(data)] = 0;
        firer->IsBaseballBatCritical = false;  // its last swing was over when this was told
    } else if (IsInvoke(data) && WeaponOf(data) == eWeaponType::BASEBALL_BAT) {
        firer->IsBaseballBatCritical = true;
    }
}

// -- from the tables

EffectEvents::WeaponDetail EffectEvents::GetWeaponDetailData(const EffectEvent& data) {
    const auto effect = ValueOf(data, data.Type);
    if (!effect) return {};
    return {.EffectType = effect->EffectType,
            .EffectCondition = int32_t(effect->ActiveType),
            .EffectDuration = effect->Duration,
            .EffectTarget = int32_t(effect->TargetType),
            .EffectValue1 = effect->Value1,
            .EffectValue2 = effect->Value2};
}
