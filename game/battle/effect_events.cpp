// Applies the battle server's notifications about effects of weapons and consumables.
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
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/battle_times.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"
#include "game/rules/utility.h"
#include "ui/label.h"
#include "ui/texts.h"

using CommonDefine::eCombatType, CommonDefine::eDebuff, CommonDefine::eState, CommonDefine::eWeaponType;
using CommonDefine::PULL_SECONDS;
using EAnimation = CharacterObject::EAnimation;

using EffectEvent = CPData_NotifyEffectEvent;

// Built once per event in OnNotifyEffectEvent, so that the handlers get both players already
// looked up. A handler may use a player without a test only if its row in AllHandlers needs that
// player. The other one can be null, like the firer in BeginShock.
struct EffectEvents::Effect : EffectEvent {
    Ref<NetworkPlayer> firer, target;  // not null if the handlers need them
};

static eWeaponType WeaponOf(const EffectEvent& data) { return eWeaponType(data.FireWeaponID); }
// The raw coordinates of the event. Their meaning depends on the type: Explosion uses them as a
// place, while DivideDamage and KnockbackFromHitPosition add them to the firer's position as an
// offset.
static Vector3 HitPosition(const EffectEvent& data) { return {data.HitX, data.HitY, data.HitZ}; }

// -- dispatch

// Also lists types without handlers, because CheckRepetition compares a pull with the last event of a listed type.
const std::map<EEffectType, EffectEvents::Handlers>& EffectEvents::AllHandlers() {
    using Self = EffectEvents;
    // A row with one handler leaves `end` null, so a Release of that type does nothing. Explosion
    // names the same handler twice, which makes it run whatever the action is.
    static const std::map<EEffectType, Handlers> handlers{
        {EEffectType::InPull, {Needs::Both, &Self::BeginPull, &Self::EndPull}},
        {EEffectType::ChangeWeapon, {Needs::Firer, &Self::BeginForcedWeapon, &Self::EndForcedWeapon}},
        {EEffectType::MakeFlame, {Needs::Target, &Self::BeginFlame, &Self::EndFlame}},
        {EEffectType::Knockback, {Needs::Both, &Self::Knockback}},
        {EEffectType::MakeStun, {Needs::Target, &Self::BeginStun, &Self::EndStun}},
        {EEffectType::ScreenBlank, {Needs::Target, &Self::ScreenBlank}},
        {EEffectType::EquipBomb, {Needs::Target, &Self::AddBomb, &Self::RemoveBomb}},
        {EEffectType::DamageUpToBomb, {Needs::None, &Self::DamageUpToBomb}},
        {EEffectType::DotDamage, {}},
        {EEffectType::HealByDotDamage, {}},
        {EEffectType::KnockbackFromHitPosition, {Needs::Both, &Self::KnockbackFromHitPosition}},
        {EEffectType::MakeOil, {}},
        {EEffectType::ClearAbnormal, {Needs::Target, &Self::BeginCleansing, &Self::EndCleansing}},
        {EEffectType::MoveSpeedUp, {Needs::Target, &Self::AddBuff, &Self::RemoveBuff}},
        {EEffectType::DefenceUp, {Needs::Target, &Self::AddBuff, &Self::RemoveBuff}},
        {EEffectType::ShotAndReloadDelayDown, {Needs::Target, &Self::AddBuff, &Self::RemoveBuff}},
        {EEffectType::DivideDamage, {Needs::Firer, &Self::DivideDamage}},
        {EEffectType::IncreaseStackCount, {Needs::Firer, &Self::IncreaseStackCount}},
        {EEffectType::AttackUp, {}},
        {EEffectType::IncreaseAndResetStackCount, {Needs::Target, &Self::CountHammerHit, &Self::ClearHammerHits}},
        {EEffectType::MakeElectricShock, {Needs::Target, &Self::BeginShock, &Self::EndShock}},
        {EEffectType::NotUsed, {Needs::Firer, &Self::OnWeaponDisabled, &Self::OnWeaponReenabled}},
        {EEffectType::Explosion, {Needs::None, &Self::Explosion, &Self::Explosion}},
    };
    return handlers;
}

// Looks up the type, drops a repeated pull, finds the two players and calls the handler for the
// action. An unlisted type returns before m_lastData is written, so it doesn't separate two equal
// pulls.
void EffectEvents::OnNotifyEffectEvent(const EffectEvent& data) {
    const auto found = AllHandlers().find(data.Type);
    if (found == AllHandlers().end() || (m_lastData && CheckRepetition(data))) return;
    // Stored before the players are checked, so an event counts as the last one even if it's then
    // ignored because a player is unknown.
    m_lastData = data;
    const Handlers& handlers = found->second;
    const Effect effect{data, Me().FindPlayer(data.FirePID), Me().FindPlayer(data.HitPID)};
    if (!effect.firer && (handlers.needs == Needs::Firer || handlers.needs == Needs::Both)) return;
    if (!effect.target && (handlers.needs == Needs::Target || handlers.needs == Needs::Both)) return;
    // Equal handlers mean that the action doesn't matter. Otherwise Invoke picks `begin`, Release
    // picks `end` and another action picks nothing.
    const bool ignoresAction = handlers.begin == handlers.end;
    const Handler handler = ignoresAction || data.Action == EEffectAction::Invoke ? handlers.begin
                            : data.Action == EEffectAction::Release               ? handlers.end
                                                                                  : nullptr;
    if (handler) (this->*handler)(effect);
}

// True if the server sends the same pull twice in a row. The events' ids may differ.
bool EffectEvents::CheckRepetition(const EffectEvent& data) const {
    // Action is part of the key, so a Release after its Invoke isn't a repetition. The tuples hold
    // references, so the events are compared field by field without being copied.
    const auto key = [](const EffectEvent& event) {
        return std::tie(event.Action, event.Type, event.Value1, event.Value2, event.FirePID, event.FireWeaponID,
                        event.FireWeaponLevel, event.HitPID, event.HitEquipID, event.HitEquipLevel, event.HitX,
                        event.HitY, event.HitZ);
    };
    // The caller must make sure that m_lastData has a value, because it's dereferenced here. Other
    // types may repeat: two equal IncreaseStackCount events count twice.
    return data.Type == EEffectType::InPull && key(data) == key(*m_lastData);
}

// -- the harpoon

void EffectEvents::BeginPull(const Effect& effect) {
    NetworkPlayer &firer = *effect.firer, &target = *effect.target;
    // A second puller overwrites the first one's entry. EndPull relies on this to tell whose
    // Release may free the target.
    m_pullerIDs[target.ID] = firer.ID;
    // Must come before DriveOn below, which reads this state.
    firer.ChangeState(eState::PULL);
    target.ChangeState(eState::PULL);
    target.Character->SetAnimation(EAnimation::Pull);
    target.Character->OnPlayEnd = {&*target.Character,
                                   [rider = target.Character] { rider->SetAnimation(EAnimation::ShootIdle); }};
    if (firer.IsMy()) {
        firer.Vehicle->DriveOn();  // stops the vehicle, because DriveOn sees that its player is pulling
    } else {
        RemoveChain(firer.ID);  // in case this player's previous pull hasn't ended yet
        // Chains are stored for other players' pulls only, so RemoveChain finds nothing to do when
        // the local player's pull ends.
        if (const Ref<HarpoonChain> chain = Me().EffectHitChain(firer, target)) m_harpoonChain[firer.ID] = chain;
    }
    if (const Ref<UIIngameProfile> badge = target.UiProfile()) badge->PlayTakeOff(PULL_SECONDS);
    if (!target.IsMy()) return;
    // Each client drags just its own player's vehicle, so the others have returned above. The
    // callback lets the vehicle drive again after the pull.
    target.Vehicle->PlayMoveDragging(&firer, PULL_SECONDS, [vehicle = target.Vehicle] {
        if (vehicle) vehicle->DriveOn();
    });
}

// Releases the firer in any case, but the target only if this firer is still the one recorded for
// it. Example: player 5 pulls 9, then 7 pulls 9, so the entry for 9 holds 7. The Release from 5
// frees 5 alone, and 9 stays pulled until the Release from 7.
void EffectEvents::EndPull(const Effect& effect) {
    ReleaseFirer(*effect.firer);
    const auto pullEntry = m_pullerIDs.find(effect.target->ID);
    if (pullEntry == m_pullerIDs.end() || pullEntry->second != effect.firer->ID) return;
    m_pullerIDs.erase(pullEntry);
    effect.target->ChangeState(eState::RELEASE);
}

// Also called for players who aren't pulling, which is harmless to the chains, as RemoveChain
// ignores unknown ids.
void EffectEvents::ReleaseFirer(NetworkPlayer& firer) {
    RemoveChain(firer.ID);
    // Without this test, a state that has replaced PULL in the meantime would be overwritten.
    if (firer.State() == eState::PULL) firer.ChangeState(eState::RELEASE);
    if (firer.IsMy()) firer.EndState(eState::RELEASE);
}

// The entry is erased even if its chain is null, which lets the loop in Clear end. The id is
// passed by value, because Clear takes it from the very entry that is erased here.
void EffectEvents::RemoveChain(int64_t firerID) {
    const auto found = m_harpoonChain.find(firerID);
    if (found == m_harpoonChain.end()) return;
    if (found->second) found->second->Remove();
    m_harpoonChain.erase(found);
}

// Covers both roles of the player. ReleaseFirer ends the PULL state, which a pulled player has as
// well as a puller. If somebody was pulling this player, that puller is released too, and the
// entry goes even if the puller is no longer known.
void EffectEvents::EndPulls(NetworkPlayer& player) {
    ReleaseFirer(player);
    const auto pullEntry = m_pullerIDs.find(player.ID);
    if (pullEntry == m_pullerIDs.end()) return;
    if (const Ref<NetworkPlayer> puller = Me().FindPlayer(pullEntry->second)) ReleaseFirer(*puller);
    m_pullerIDs.erase(pullEntry);
}

// Called at the end of a battle.
void EffectEvents::Clear() {
    // Drops only the record of who pulls whom; the players' states stay as they are.
    m_pullerIDs.clear();
    while (!m_harpoonChain.empty()) RemoveChain(m_harpoonChain.begin()->first);
}

// -- weapons forced by the server

void EffectEvents::BeginForcedWeapon(const Effect& effect) {
    // The local player's weapon is requested with the event's own id, while another player simply
    // changes to the weapon whose id is in Value1.
    if (effect.firer->IsMy())
        Me().EquipForcedWeapon(effect.ID);
    else
        effect.firer->ChangeWeapon(effect.Value1);
}

// Another player goes back to the previous weapon or, without one, to the last possible weapon in
// the list. The loop has no break: if weapons 3 and 8 are possible, in that order, `id` ends as 8.
// If none is, ChangeWeapon gets 0.
void EffectEvents::EndForcedWeapon(const Effect& effect) {
    NetworkPlayer& firer = *effect.firer;
    if (firer.IsMy()) return Me().RemoveForcedWeapon();
    if (firer.PrevWeapon) return firer.ChangeWeapon(firer.PrevWeapon->ID());
    int32_t id = 0;
    for (const Ref<Weapon>& weapon : firer.m_weaponList)
        if (weapon && weapon->IsPossible()) id = weapon->ID();
    firer.ChangeWeapon(id);
}

// -- lasting effects

void EffectEvents::BeginFlame(const Effect& effect) {
    // Explosion may turn the burning off before the Release arrives, so EndFlame can be the second
    // call to do so.
    effect.target->Vehicle->ActiveEffectBurning(true);
    effect.target->Character->ActiveDebuff(eDebuff::FIRE);
}
void EffectEvents::EndFlame(const Effect& effect) {
    effect.target->Vehicle->ActiveEffectBurning(false);
    effect.target->Character->ActiveDebuff(eDebuff::NONE);
}

// Only the target is sure to be known here, so the attacker is passed on as an id. The duration is
// 0 if the reference data has no such effect, because GetWeaponDetailData then returns its
// defaults.
void EffectEvents::BeginStun(const Effect& effect) {
    effect.target->StartStun(NetworkPlayer::KEEPS_MOVING, effect.FirePID, GetWeaponDetailData(effect).EffectDuration);
}
void EffectEvents::EndStun(const Effect& effect) { effect.target->RemoveStun(); }

void EffectEvents::BeginShock(const Effect& effect) {
    // The shock's length comes from the reference data alone, so without it no shock starts.
    // Milliseconds become seconds: 1500 gives 1.5.
    const auto value = CommonDefine::GetWeaponEffectValue(effect, effect.Type);
    if (!value) return;
    effect.target->StartFetter(WeaponOf(effect), float(value->Duration) * 0.001f);
    // The firer may be null, as this type needs only the target. The damage number appears just
    // for the player who fired.
    if (effect.firer && effect.firer->IsMy())
        Me().PanelIngameUI()->AddDamageNumber(effect.target->Character->HeadPosition(), effect.FireWeaponID,
                                              effect.Value1, int32_t(CommonDefine::eDamageParts::CAR_BODY),
                                              effect.target->IsInvincibility(), 0);
}
void EffectEvents::EndShock(const Effect& effect) { effect.target->EndFetter(); }

// Value1 is the upper limit. If it's 3, four events starting from 0 give the counts 1, 2, 3 and 3.
void EffectEvents::IncreaseStackCount(const Effect& effect) {
    int32_t& count = effect.firer->Stack[WeaponOf(effect)];
    count = std::min(count + 1, effect.Value1);
}

// The count stops one below Value1. If that is 3, the first two hits make it 1 and 2 and each sets
// the timer with Value2 in milliseconds. The third hit leaves count and timer alone, but adds a
// cloud like the others.
void EffectEvents::CountHammerHit(const Effect& effect) {
    NetworkPlayer& target = *effect.target;
    int32_t& count = target.Stack[WeaponOf(effect)];
    if (count + 1 < effect.Value1) {
        ++count;
        target.AddMjollnirTimer(float(effect.Value2) * 0.001f);
    }
    target.AddCloud(WeaponOf(effect), effect.Value1);
}
void EffectEvents::ClearHammerHits(const Effect& effect) {
    effect.target->ClearMjollnirTimer();
    effect.target->ClearCloud(WeaponOf(effect));
}

// -- knockbacks and explosions

void EffectEvents::Knockback(const Effect& effect) {
    // Target minus firer points away from the firer. Normalising removes the influence of their
    // distance, so the strength depends on Value1 alone.
    effect.target->Knockback(Normalized(effect.target->_position() - effect.firer->_position()), float(effect.Value1));
}

// Pushes the target away from the place of the hit instead of from the firer. The event's offset
// must be converted for a mirrored arena before it's added to the firer's position in this
// client's world.
void EffectEvents::KnockbackFromHitPosition(const Effect& effect) {
    const Vector3 from =
        effect.firer->_position() + Utility::ConvertNetPos(HitPosition(effect), Me().IsArenaMirrored());
    effect.target->Knockback(Normalized(effect.target->_position() - from), float(effect.Value1));
}

// Affects the screen of the player who was hit, so other clients do nothing. Value1 chooses the
// look: 1 is oil, 2 and 3 are the two tomato variants, and other values give a whiteout.
void EffectEvents::ScreenBlank(const Effect& effect) {
    const auto value = CommonDefine::GetWeaponEffectValue(effect, EEffectType::ScreenBlank);
    if (!effect.target->IsMy() || !value) return;
    const float seconds = float(value->Duration) * 0.001f;
    switch (effect.Value1) {
        case 1: return CameraManager::Instance().ScreenOilEffect(seconds);
        case 2: return CameraManager::Instance().AddScreenTomatoEffect(0, seconds);
        case 3: return CameraManager::Instance().AddScreenTomatoEffect(1, seconds);
        default: return Me().PanelIngameUI()->PlayWhiteout(seconds);
    }
}

// This type needs no player, so each part tests for its own. If the target is unknown, there is no
// blast, but a local firer still gets the damage number.
void EffectEvents::Explosion(const Effect& effect) {
    const Vector3 at = HitPosition(effect);
    if (effect.target) {
        Me().EffectExplosion(at);
        if (effect.target->SoundControl) effect.target->SoundControl->PlayExplosion();
        if (const Ref<VehicleObject> vehicle = effect.target->Vehicle) {
            vehicle->PlayExplosionJump();
            vehicle->StopShaderControl();
            vehicle->ActiveEffectBurning(false);
        }
    }
    if (effect.firer && effect.firer->IsMy())  // here, HitEquipID is the hit part
        Me().PanelIngameUI()->AddDamageNumber(at, effect.FireWeaponID, effect.Value1, effect.HitEquipID,
                                              PanelIngame::VULNERABLE, 0);
}

// Creates a firework rocket near the firer and gives it the firer's ownership and team and the
// weapon's values from the event.
void EffectEvents::DivideDamage(const Effect& effect) {
    const Ref<Object> rocketObject = Me().CreateFireworkBullet();
    if (!rocketObject) return;
    const Ref<FireworkBullet> rocket = rocketObject->Get<FireworkBullet>();
    // An object without the rocket component would have no use, so it's destroyed instead of being
    // left in the world.
    if (!rocket) return rocketObject->Destroy();
    const NetworkPlayer& firer = *effect.firer;
    rocket->SetOwnPlayer(effect.firer).SetIsMy(firer.IsMy()).SetTeam(firer.Team);
    rocket->ActiveWeaponEffect(effect.ID, WeaponOf(effect), effect.FireWeaponLevel, eCombatType::NONE, effect.Value2,
                               firer.IsMy());
    const Vector3 offset = HitPosition(effect);
    // The offset is relative to the firer, and for an enemy it's turned around along z first.
    rocketObject->SetPosition(firer._position() + (firer.IsEnemy() ? Utility::Z_Inverse(offset) : offset));
}

// -- the time bomb

void EffectEvents::AddBomb(const Effect& effect) { effect.target->AddWeaken(effect); }
void EffectEvents::RemoveBomb(const Effect& effect) { effect.target->RemoveWeaken(effect); }

// The event refers to the bomb by its ID and not by the player who carries it, which is why the
// table asks for no player. If the bomb has already gone or the reference data is missing, nothing
// is reported.
void EffectEvents::DamageUpToBomb(const Effect& effect) {
    const auto value = CommonDefine::GetWeaponEffectValue(effect, EEffectType::DamageUpToBomb);
    const auto& bombs = Me().HitEffects::WeakenList;
    const auto hasSameID = [&](const Ref<Weaken>& bomb) { return bomb && bomb->Data.ID == effect.ID; };
    const auto found = std::ranges::find_if(bombs, hasSameID);
    if (value && found != bombs.end())
        (*found)->ReportBlast(float(value->Value1), effect.FireWeaponID, effect.HitEquipID, Me().Host()->Position());
}

// -- consumables: timers are shown for the local player only

void EffectEvents::AddBuff(const Effect& effect) {
    // The length of the timer depends on the weapon's level, so without a row for that level no
    // timer is shown.
    const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(effect.FireWeaponID, effect.FireWeaponLevel);
    if (row && effect.target->IsMy())
        Me().PanelIngameUI()->AddConsumEffect(effect.FireWeaponID, float(row->EffectDuration1 / 1000));
}
void EffectEvents::RemoveBuff(const Effect& effect) {
    if (effect.target->IsMy()) Me().PanelIngameUI()->RemoveConsumEffect(effect.FireWeaponID);
}

// Cleansing clears the target's status at the start and again in EndCleansing, so effects that
// arrive in between are removed at the end.
void EffectEvents::BeginCleansing(const Effect& effect) {
    AddBuff(effect);
    ShowSpray(effect);
    Cleanse(*effect.target);
}
void EffectEvents::EndCleansing(const Effect& effect) {
    RemoveBuff(effect);
    Cleanse(*effect.target);
}

void EffectEvents::Cleanse(NetworkPlayer& target) {
    target.ClearStatus();
    // The whiteout lies on this client's own screen, so cleansing another player mustn't stop it.
    if (target.IsMy()) Me().PanelIngameUI()->StopWhiteout();
}

// Other players' use appears on their badge, while the local player gets a message.
void EffectEvents::ShowSpray(const Effect& effect) {
    if (!effect.target->IsMy()) {
        if (const Ref<UIIngameProfile> badge = effect.target->UiProfile()) badge->ShowSpray(true);
        return;
    }
    const CRefWeapon* row = DataManager::GetRefWeapon(effect.FireWeaponID);
    // Both parts can be missing: this type doesn't need the firer, and the weapon may have no row.
    // The message then has an empty text in that place.
    const std::string user = effect.firer ? EscapeText(effect.firer->Name) : "",
                      item = row ? row->WeaponDescrioptin : "";
    std::string text = Texts::Translate("IngameItemUsed", user, item);
    if (text.empty()) text = Format("{0}이(가) {1}를 사용하였습니다.", user, item);  // no translation
    Me().PanelIngameUI()->PlayBuffMessage_Spray(effect.FireWeaponID, text);
}

// -- disabled weapons

// Null if the attacker isn't the local player or doesn't have the weapon.
Ref<Weapon> EffectEvents::OwnWeapon(const Effect& effect) {
    const CBattleEquipInfo* item = effect.firer->IsMy() ? effect.firer->FindEquip(effect.FireWeaponID) : nullptr;
    // Slots count from 1 and the list from 0, so slot 2 becomes index 1. A missing item gives -1,
    // which the range check turns into null. The cast to size_t must come after that check, since
    // -1 would become a huge index.
    const int slot = item ? int(item->Slot) - 1 : -1;
    const auto& weapons = effect.firer->m_weaponList;
    return Utility::IsOutOfRange(weapons, slot) ? Ref<Weapon>() : weapons[size_t(slot)];
}

void EffectEvents::OnWeaponDisabled(const Effect& effect) {
    // OwnWeapon also serves as the test for the local player, so the flag isn't set for others.
    // Weapons other than the bat need nothing here.
    if (OwnWeapon(effect) && WeaponOf(effect) == eWeaponType::BASEBALL_BAT) effect.firer->IsBaseballBatCritical = true;
}

// Undoes the disabling for the local player's weapon. The stack goes back to 0, so
// IncreaseStackCount starts counting anew.
void EffectEvents::OnWeaponReenabled(const Effect& effect) {
    const Ref<Weapon> weapon = OwnWeapon(effect);
    if (!weapon) return;
    if (const Ref<WeaponSystem> weapons = Me().hands.m_weaponSystem) weapons->ClearNotUsing(weapon->CombatType());
    effect.firer->Stack[WeaponOf(effect)] = 0;
    effect.firer->IsBaseballBatCritical = false;  // in case no swing has reset it
}

// -- reference data

EffectEvents::WeaponDetail EffectEvents::GetWeaponDetailData(const EffectEvent& data) {
    // Looks up the effect by the event's own type. If there is none, the caller gets the defaults,
    // with type NotUsed and all numbers 0, and no error.
    const auto effect = CommonDefine::GetWeaponEffectValue(data, data.Type);
    if (!effect) return {};
    return {.EffectType = effect->EffectType,
            .EffectCondition = int32_t(effect->ActiveType),
            .EffectDuration = effect->Duration,
            .EffectTarget = int32_t(effect->TargetType),
            .EffectValue1 = effect->Value1,
            .EffectValue2 = effect->Value2};
}
