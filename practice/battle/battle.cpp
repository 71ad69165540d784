#include "practice/battle/battle.h"

#include <algorithm>
#include <cmath>

#include "core/log.h"
#include "core/text.h"
#include "game/rules/arena.h"
#include "game/rules/weapon_cycle.h"
#include "practice/battle/bot.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/missions.h"

namespace Practice {

static constexpr float MAX_Z = 320;  // limit for reported positions: messages contain z * 100 as int16_t
static constexpr double TARGET_CLAIM_SECONDS = 3;
// Greatest distance between a line of fire and the enemy that it is meant for. Beginners miss by far.
static constexpr float MAX_AIM_ERROR = 60;
static constexpr float ALERT_DISTANCE = 20;        // a bot only notices an aim that passes it this closely
static constexpr double GAUGE_STEP_SECONDS = 0.5;  // between two steps of recharging the dodge gauges
static constexpr float DRAW_SECONDS = 0.3f;        // time to draw a weapon, before it charges

Battle::~Battle() = default;

Fighter* Battle::Find(int64_t pid) {
    for (auto& fighter : fighters)
        if (fighter->PID == pid) return fighter.get();
    return nullptr;
}

// A returning client gets the fight's state once it is ready. Earlier messages would disturb its introduction.
static bool CanReceive(const Fighter& fighter) { return fighter.peer && (!fighter.isReloading || fighter.isReady); }

void Battle::Broadcast(IProtocolData message, const Fighter* excluded) {
    for (auto& fighter : fighters)
        if (CanReceive(*fighter) && fighter.get() != excluded) fighter->peer->SendProtocol(message);
}
void Battle::Broadcast(EProtocolID id) {
    for (auto& fighter : fighters)
        if (CanReceive(*fighter)) fighter->peer->SendProtocol(id);
}

void Battle::RunLater(double seconds, std::function<void()> work) {
    m_delayedWork.emplace(After(m_now, seconds), std::move(work));
}

// -- actions

CPData_NotifyMoveInfo4BS Battle::PositionOf(const Fighter& fighter) {
    return {.PlayerPID = fighter.PID, .PosX = fighter.x, .PosZ = int16_t(fighter.z * 100)};
}

void Battle::Move(Fighter& fighter, float x, float z) {
    if (!std::isfinite(x) || !std::isfinite(z)) return;
    fighter.x = std::clamp(x, -ARENA_HALF_WIDTH, ARENA_HALF_WIDTH);
    fighter.z = std::clamp(z, -MAX_Z, MAX_Z);
    Broadcast(PositionOf(fighter), &fighter);
}

static const CRefVehicle* VehicleRow(Fighter& fighter) {
    const CBattleEquipInfo* vehicle = fighter.EquipIn(EEquipSlot::Vehicle);
    return vehicle ? DataManager::GetRefVehicle(vehicle->ID) : nullptr;
}

bool Battle::CanDodge(Fighter& fighter) const {
    const CRefVehicle* row = VehicleRow(fighter);
    return row && fighter.dodgeGauge >= float(row->DodgeGaugeUsage);
}

bool Battle::Dodge(Fighter& fighter, int16_t side) {
    if (!CanDodge(fighter)) return false;
    fighter.dodgeGauge -= float(VehicleRow(fighter)->DodgeGaugeUsage);
    CPData_NotifyMoveInfo4BS message = PositionOf(fighter);
    message.State = side;
    Broadcast(message, &fighter);
    message.Gauge = int16_t(fighter.dodgeGauge);
    if (fighter.peer) fighter.peer->SendProtocol(message);
    return true;
}

// -- positions of players' vehicles

// Other devices move a vehicle gradually to its last known position, so they show it late. Therefore they are told
// where it will probably be by then.
void Battle::FollowClient(Fighter& fighter, Vector2 position) {
    const CRefVehicle* row = VehicleRow(fighter);
    if (std::exchange(fighter.isReloading, false)) fighter.protectedUntil = m_now;  // the client was still in the match
    if (!row || !std::isfinite(position.x + position.y)) return;
    // A report is half an interval old on average, and others take one interval to follow it.
    const float delay = 1.5f * float(row->CarPacketInterval) / 1000;
    constexpr float MAX_LEAD = 11;
    const auto seconds = float((m_now - fighter.reported.time).TotalSeconds());
    const Vector2 way = position - fighter.reported.position;
    fighter.reported = {position, m_now};
    if (m_now < fighter.sideStepEnd) return;
    const bool wasDriving = seconds > 0 && seconds < 2 * delay;
    const float lead = wasDriving ? std::min(length(way) / seconds * delay, MAX_LEAD) : 0;
    const Vector2 expected = position + Normalized(way) * lead;
    Move(fighter, expected.x, expected.y);
    RunLater(2 * delay, [this, &fighter, position, time = m_now] {
        if (fighter.reported.time == time) Move(fighter, position.x, position.y);  // it has stopped there
    });
}

// Others see the vehicle drive to the end of its side step at once. A shot that can be seen coming would hit otherwise.
void Battle::DodgeForClient(Fighter& fighter, int16_t side) {
    if (!Dodge(fighter, side)) return;
    const CRefVehicle& row = *VehicleRow(fighter);
    const float toTheRight = side == 2 ? 1 : -1,
                laneHalfWidth = DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX");
    const double seconds = row.DodgeDistance / std::max(double(row.DodgeSpeed), 1.0);
    if (m_now >= fighter.sideStepEnd) fighter.reported.position = {fighter.x, fighter.z};  // until the next report
    Move(fighter, std::clamp(fighter.x + toTheRight * float(row.DodgeDistance), -laneHalfWidth, laneHalfWidth),
         fighter.z);
    fighter.sideStepEnd = After(m_now, seconds);
    RunLater(seconds, [this, &fighter] { Move(fighter, fighter.reported.position.x, fighter.reported.position.y); });
}

void Battle::Aim(Fighter& fighter, int32_t weaponID, const CPosition& direction, bool isAimStart) {
    if (!IsFighting()) return;  // after the match, other clients would show it instead of the cheering
    if (!std::isfinite(direction.X + direction.Y + direction.Z)) return;  // bots that avoid the aim would stand still
    if (!IsSwinging(fighter)) {  // otherwise, other clients would end the swing
        Broadcast(
            CPData_NotifyAimingInfo4BS{
                .PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction, .IsFirstAiming = isAimStart},
            &fighter);
    }
    if (isAimStart) {
        fighter.shot.aimStart = m_now;
        HelpAfterAimStart(fighter);
    }
    fighter.shot.direction = direction;
    fighter.gaze = Normalized(Vector2(direction.X, direction.Z));
    NotifyTarget(fighter, direction);
}

// Finds the enemy that the shooter aims at. If that is a bot, it may dodge or raise its shield. If the shooter is a
// player, bots may leave the enemy to the player.
void Battle::NotifyTarget(const Fighter& shooter, const CPosition& direction) {
    Fighter* target = nullptr;
    float nearestDistance = MAX_AIM_ERROR;
    for (auto& fighter : fighters) {
        const float x = fighter->x - shooter.x, z = fighter->z - shooter.z;
        const float distance =
            std::abs(x * direction.Z - z * direction.X) / std::max(0.01f, std::hypot(direction.X, direction.Z));
        if (fighter->team == shooter.team || !fighter->IsAlive() || x * direction.X + z * direction.Z <= 0 ||
            distance > nearestDistance)
            continue;
        nearestDistance = distance;
        target = fighter.get();
    }
    if (!target) return;
    if (shooter.account) target->claimedUntil = After(m_now, TARGET_CLAIM_SECONDS);
    const auto bot = m_bots.find(target->PID);
    if (bot != m_bots.end() && nearestDistance <= ALERT_DISTANCE) bot->second->OnAimedAt();
}

void Battle::Fire(Fighter& fighter, int32_t weaponID, const CPosition& direction) {
    if (!IsFighting()) return;
    const bool wasSwingShown = CommonDefine::SwingsWhileHeld(weaponID) && fighter.lastSwing > fighter.shot.aimStart;
    // Clients create the held weapon's shots. Those of guns that fire while held are light, and may be frequent.
    if (!wasSwingShown && (CommonDefine::FiresWhileHeld(fighter.weaponID) || fighter.shotLimit.Allow(m_now)))
        Broadcast(CPData_NotifyFireInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction}, &fighter);
    if (fighter.account && !std::exchange(fighter.hasFired, true))
        Log(ELog::Debug, Format("Player {0} has fired in battle {1}", fighter.PID, number));
    HelpAfterShot(fighter);
    fighter.bombGunID = CommonDefine::GetWeaponEffectValue(weaponID, 1, EEffectType::EquipBomb) ? weaponID : 0;
    const float chargeSeconds = float((m_now - fighter.shot.aimStart).TotalSeconds()) - DRAW_SECONDS;
    if (weaponID == int32_t(CommonDefine::eWeaponType::PHOTONCANNON))
        fighter.shot.charge = CommonDefine::ChargeFraction(chargeSeconds);
    CBattleEquipInfo* weapon = fighter.FindEquip(weaponID);
    if (weapon && weaponID == int32_t(CommonDefine::eWeaponType::SHOTGUN_GAUNTLET))
        CountMissedPunches(fighter, *weapon);
    if (!weapon || weapon->Slot != EEquipSlot::ThrowWeapon || weapon->UsableCount <= 0) return;
    fighter.lastThrowTime = m_now;
    Consume(fighter, *weapon);
    if (fighter.account) AdvanceMissions(*fighter.account, EMissionType::UseThrowWeapon, 1, weaponID);
}

// Players with an axe or a bat strike for as long as they touch the screen, but their clients only report one shot, at
// the end of the touch. Others would be hit by a weapon that doesn't move. So they are shown each swing that hits.
bool Battle::IsSwinging(const Fighter& fighter) const {
    constexpr double SWING_SECONDS = 0.45;  // length of the rider's clip
    return CommonDefine::SwingsWhileHeld(fighter.weaponID) && m_now < After(fighter.lastSwing, SWING_SECONDS);
}
void Battle::ShowSwing(Fighter& fighter, int32_t weaponID) {
    if (fighter.weaponID != weaponID || IsSwinging(fighter)) return;  // clients would show a shot of the held weapon
    fighter.lastSwing = m_now;
    Broadcast(CPData_NotifyFireInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = fighter.shot.direction},
              &fighter);
}

void Battle::Consume(Fighter& fighter, CBattleEquipInfo& item) {
    --item.UsableCount;
    --item.Count;
    CEquipInfo* ownedItem = fighter.account ? fighter.account->FindEquip(item.ID) : nullptr;
    if (ownedItem && ownedItem->Count > 0) --ownedItem->Count;
    BroadcastEquip(fighter, item);
}

bool Battle::CanUse(const Fighter& fighter, const CBattleEquipInfo& weapon) const {
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon.ID);
    const auto unusableEntry = fighter.unusableUntil.find(weapon.ID);
    return row && (unusableEntry == fighter.unusableUntil.end() || unusableEntry->second <= m_now) &&
           CommonDefine::CanUseWeapon(*row, weapon.UsableCount, fighter.state == EBattlePlayerState::Escape);
}

void Battle::ChangeWeapon(Fighter& fighter, int32_t weaponID) {
    // Clients that are still loading would miss the change, and create the first weapon's shots instead (see Fire).
    if (!IsFighting() || fighter.state == EBattlePlayerState::Dead) return;
    fighter.weaponID = weaponID;
    Broadcast(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID}, &fighter);
}

bool Battle::CanRaiseShield(Fighter& fighter) const {
    return fighter.state == EBattlePlayerState::Battle && fighter.shieldReadyTime <= m_now &&
           !fighter.status.CantAct(m_now) && fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability) > 0;
}

void Battle::SetShieldUp(Fighter& fighter, bool isUp) {
    const bool mayRaiseShield =  // not after the match: other clients would show it instead of the cheering
        IsFighting() && fighter.IsAlive() && fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability) > 0;
    if (fighter.isShieldUp == isUp || (isUp && !mayRaiseShield)) return;
    fighter.isShieldUp = isUp;
    const double holdSeconds = fighter.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    Broadcast(
        CPData_NotifyActivateShieldInfo{
            .PID = fighter.PID, .IsActivated = isUp, .ExpireTime = isUp ? After(m_now, holdSeconds) : DateTime{}},
        &fighter);
    if (isUp) return;
    // A lowered shield must recharge, and is repaired at the end of that time. Because of the network's delay, the
    // player may raise it again slightly earlier.
    const double rechargeSeconds = fighter.Stat(EEquipSlot::Shield, EEquipStat::ReuseCooltime) * 0.001;
    fighter.shieldReadyTime = After(m_now, rechargeSeconds);
    RunLater(rechargeSeconds, [this, pid = fighter.PID] {
        Fighter* owner = Find(pid);
        CBattleEquipInfo* shield = owner->EquipIn(EEquipSlot::Shield);
        const int32_t fullDurability = shield ? FullDurability(*shield) : 0;
        if (!owner->IsAlive() || !fullDurability) return;
        if (std::exchange(StatOf(*shield, EEquipStat::Durability), fullDurability) != fullDurability)
            BroadcastEquip(*owner, *shield);
    });
}

// Honest clients let the shield recharge, and lower it in time. The tolerance allows for the network's delay.
void Battle::SetClientsShieldUp(Fighter& fighter, bool isUp) {
    constexpr double TOLERANCE_SECONDS = 2;
    if (!isUp || fighter.isShieldUp) return SetShieldUp(fighter, isUp);
    const bool isCharged = fighter.shieldReadyTime <= After(m_now, TOLERANCE_SECONDS);
    if (!isCharged && !fighter.earlyShieldLimit.Allow(m_now)) return;
    SetShieldUp(fighter, true);
    const double holdSeconds = fighter.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001 + TOLERANCE_SECONDS;
    fighter.shieldEndTime = After(m_now, holdSeconds);
    RunLater(holdSeconds, [this, &fighter] {
        if (m_now >= fighter.shieldEndTime) SetShieldUp(fighter, false);
    });
}

// A fighter can help teammates that have lost their vehicle, but each of them only once until the helper respawns.
bool Battle::CanHelp(const Fighter& helper, const Fighter& mate) const {
    return &helper != &mate && helper.team == mate.team && helper.IsAlive() &&
           mate.state == EBattlePlayerState::Escape && !helper.helpedPIDs.contains(mate.PID);
}

void Battle::SetHelpState(Fighter& helper, int64_t requesterPID, EHelpGaugeState gaugeState) {
    Fighter* requester = Find(requesterPID);
    if (!requester || requester->team != helper.team || !IsFighting()) return;
    if (gaugeState != EHelpGaugeState::Abort && !CanHelp(helper, *requester)) return;
    helper.currentlyHelpedPID = gaugeState == EHelpGaugeState::Charging ? requesterPID : 0;
    CPData_NotifyChargingHelpGauage4BS message{
        .HelperPID = helper.PID, .RequesterPID = requesterPID, .HelpGaugeState = gaugeState};
    if (gaugeState == EHelpGaugeState::Complete) {
        const CBattleEquipInfo* armor = requester->EquipIn(EEquipSlot::Armor);
        const CRefArmorLVup* row = armor ? DataManager::GetRefArmorLVup(armor->ID, armor->Level) : nullptr;
        message.RecoveryHP = std::min(row ? row->HelpHP : 0, requester->maxHP - requester->hp);
        requester->hp += message.RecoveryHP;
        helper.helpedPIDs.insert(requesterPID);
        ++helper.helps;
    }
    Broadcast(message);
}

// -- regular updates

void Battle::Update(DateTime time) {
    m_now = time;
    while (!m_delayedWork.empty() && m_delayedWork.begin()->first <= time) {
        const auto work = std::move(m_delayedWork.begin()->second);
        m_delayedWork.erase(m_delayedWork.begin());
        work();
    }
    // Doesn't wait for players who have disconnected, or don't log in in time. If it didn't wait for logins, a hostile
    // client could begin the fight alone.
    const bool areAllReady = std::ranges::all_of(fighters, [&](const auto& fighter) {
        return fighter->isReady || (!fighter->IsConnected() && (fighter->hasLoggedIn || time >= m_loginEnd));
    });
    const bool hasClients = std::ranges::any_of(fighters, [](const auto& fighter) { return fighter->IsConnected(); });
    if (phase == EPhase::Loading && areAllReady && hasClients) Start();
    if (!IsFighting() || time < m_begin) return;

    for (auto& [pid, bot] : m_bots) bot->Update();
    DriveForAbsentPlayers();
    if (time - m_lastGaugeFill >= TimeSpan::OfSeconds(GAUGE_STEP_SECONDS)) {
        m_lastGaugeFill = time;
        FillDodgeGauges();
    }
    EndIfDecided();
}

// A disconnected player would otherwise stand still until the match ends. The substitute only drives: without a
// pattern, a bot doesn't attack, so it uses up none of the player's items.
void Battle::AddSubstitute(Fighter& fighter) {
    std::unique_ptr<Bot>& substitute = m_substitutes[fighter.PID];
    if (substitute) return;
    substitute = std::make_unique<Bot>(*this, fighter);
    // Starts at the player's position. If the client hasn't reported any, it starts where a bot would.
    if (fighter.HasPosition()) substitute->Drag(fighter.x, fighter.z, 0);
}

void Battle::DriveForAbsentPlayers() {
    for (auto& fighter : fighters) {
        const bool isOnFoot = fighter->state == EBattlePlayerState::Escape;  // such players stand still
        if (fighter->IsPlaying() || isOnFoot)
            m_substitutes.erase(fighter->PID);
        else if (fighter->account && fighter->allowsSubstitute)
            AddSubstitute(*fighter);
    }
    for (auto& [pid, substitute] : m_substitutes) substitute->Update();
}

void Battle::FillDodgeGauges() {
    for (auto& fighter : fighters) {
        const CRefVehicle* row = VehicleRow(*fighter);
        if (!row || fighter->dodgeGauge >= MaxDodgeGauge()) continue;
        fighter->dodgeGauge =
            std::min(MaxDodgeGauge(), fighter->dodgeGauge + float(row->DodgeGaugeRechargeAmount * GAUGE_STEP_SECONDS));
        SendDodgeGauge(*fighter);
    }
}

void Battle::SendDodgeGauge(const Fighter& fighter) {
    if (fighter.peer)
        fighter.peer->SendProtocol(
            CPData_NotifyMoveInfo4BS{.PlayerPID = fighter.PID, .Gauge = int16_t(fighter.dodgeGauge)});
}

}  // namespace Practice
