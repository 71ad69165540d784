#include "practice/battle/bot.h"

#include <algorithm>
#include <cmath>

#include "game/rules/battle_times.h"
#include "game/rules/geometry.h"
#include "game/rules/lane_steps.h"
#include "game/rules/positions.h"
#include "game/rules/throws.h"
#include "game/rules/weapon_cycle.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr double REPORT_PAUSE_SECONDS = 0.2, FLIGHT_SECONDS = 0.3, SWING_SECONDS = 0.1;
static constexpr double AIM_SECONDS = 0.3;              // between two reports of an aim, as players send them
static constexpr float ALERT_SECONDS[] = {0.3f, 0.9f};  // a bot ignores an aim for a random time between these
static constexpr int DODGE_CHANCE = 8;                  // at most 1 in DODGE_CHANCE movements is a random dodge
static constexpr int BOX_CHANCE = 4;                    // at most 1 in BOX_CHANCE attacks targets a supply box
static constexpr int SHOTS_PER_AIM = 3;                 // shots after aiming once
static constexpr double HOLD_SECONDS = 1.5;             // how long a bot holds an automatic weapon's trigger
static constexpr float PROJECTILE_HIT_SHARE = 0.6f;     // share of a shot's projectiles that hit
static constexpr float MELEE_DISTANCE = 76;       // distance of melee attacks: closer bots would fill a player's view
static constexpr float LOW_HEALTH_SHARE = 0.18f;  // bots leave an enemy with less to the player who aims at it
static constexpr float MISS_DISTANCE = 34;        // distance at which a miss passes its target
static constexpr float DODGE_DISTANCE = 16;       // a target that moves this far while a shot flies avoids it

// Heights above the ground: of the weapon, and of everything that a shot may hit.
static constexpr float HAND = 20, HEAD = 29, CHEST = 19, HULL = 12, WHEEL = 8, BOX = 50;

static bool Chance(int32_t share, int32_t total) { return Random::Int(0, std::max(total, 1)) < share; }

const CRefAIPattern* Bot::Pattern() const { return CReferenceManager::Instance().FindRefAIPattern(m_me.patternID); }

void Bot::Update(DateTime now) {
    m_now = now;
    if (!m_me.IsAlive()) return;
    Move();
    if (m_me.status.IsHeld(now)) {
        ++m_attack;  // cancels its current attack
    } else if (now >= m_nextThought) {
        Think();
    }
}

// -- driving

void Bot::DriveTo(float x, float z, float speed) {
    m_path.fromX = m_me.x;
    m_path.fromZ = m_me.z;
    m_path.toX = x;
    m_path.toZ = z;
    m_path.detour = {};
    m_path.departure = m_now;
    m_path.arrival = After(m_now, std::max(0.5f, std::hypot(x - m_me.x, z - m_me.z) / std::max(speed, 5.0f)));
}

void Bot::Drag(float x, float z, float seconds) {
    m_now = m_battle.Now();
    DriveTo(x, z, 1);
    m_path.arrival = m_path.draggedUntil = After(m_now, seconds);
    m_path.meleeTarget = 0;
    ++m_attack;
}

static float HalfWidth() { return DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX"); }

// True for a living player, not a bot, on the bot's team.
bool Bot::IsLivingPlayerMate(const Fighter& fighter) const {
    return fighter.account && &fighter != &m_me && fighter.team == m_me.team && fighter.IsAlive();
}

// Returns the nearest place where the bot doesn't cover the view of a player on its team: to the player's side and
// behind the camera. `margin` is an additional distance from the player.
Vector2 Bot::PlaceAside(Vector2 place, Vector2 margin) const {
    constexpr float SIDE_DISTANCE = 65, BACK_DISTANCE = 10;
    for (const auto& fighter : m_battle.fighters) {
        if (!IsLivingPlayerMate(*fighter)) continue;
        float direction = m_me.x < fighter->x ? -1.0f : 1.0f;
        if (fighter->x * direction + SIDE_DISTANCE > HalfWidth()) direction = -direction;  // no room on this side
        place.x = fighter->x + direction * std::max(SIDE_DISTANCE + margin.x, direction * (place.x - fighter->x));
        place.x = std::clamp(place.x, -HalfWidth(), HalfWidth());
        place.y = SideSign() * std::max(SideSign() * place.y, SideSign() * fighter->z + BACK_DISTANCE + margin.y);
    }
    return place;
}

bool Bot::IsInSight() const {
    constexpr float TOLERANCE = 15;  // the bot may be this far inside a player's view
    const Vector2 position(m_me.x, m_me.z);
    return distance(position, PlaceAside(position)) > TOLERANCE;
}

static constexpr float VIEW_ROOM = 36;  // distance from a player's line of sight that keeps the view free

// Returns where the living players on the bot's team are and look.
std::vector<Bot::View> Bot::Views() const {
    std::vector<View> views;
    for (const auto& fighter : m_battle.fighters) {
        if (!IsLivingPlayerMate(*fighter)) continue;
        const Vector2 gaze = fighter->gaze == Vector2() ? Vector2(0, -SideSign()) : fighter->gaze;
        views.push_back({{fighter->x, fighter->z}, gaze, {-gaze.y, gaze.x}});
    }
    return views;
}

// Moves the place out of the lines of sight of the players on the bot's team, to the side where the bot already is.
Vector2 Bot::AvoidViews(Vector2 place) const {
    for (const View& view : Views()) {
        const float offset = view.Offset(place);
        if (view.Depth(place) <= 0 || std::abs(offset) >= VIEW_ROOM) continue;
        place += view.sideAxis * (std::copysign(VIEW_ROOM, view.Offset({m_me.x, m_me.z})) - offset);
    }
    return place;
}

// True if an attack on the target would lead the bot into the view of a player on its team, or across it.
bool Bot::IsInView(const Fighter& target) const {
    return std::ranges::any_of(Views(), [&](const View& view) {
        const float targetSide = view.Offset({target.x, target.z}), ownSide = view.Offset({m_me.x, m_me.z});
        return std::abs(targetSide) < VIEW_ROOM || (targetSide > 0) != (ownSide > 0);
    });
}

Vector2 Bot::GiveWay(Vector2 place) {
    const float maxStep = float(m_me.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed) * REPORT_PAUSE_SECONDS);
    const Vector2 offsetChange = AvoidViews(place) - place - m_path.detour;
    m_path.detour += offsetChange * std::min(1.0f, maxStep / std::max(length(offsetChange), 0.01f));
    return place + m_path.detour;
}

void Bot::DriveToNextPlace() {
    const float halfWidth = HalfWidth();
    const float middleX = halfWidth * float(m_me.slot - 2) * 0.6f;
    const auto maxOffset = float(std::max(1, m_me.Stat(EEquipSlot::Vehicle, EEquipStat::MovingArea)));
    const float secondsLeft = float((m_battle.EndTime() - m_now).TotalSeconds());
    const float laneZ =
        SideSign() * Quelto::Vehicle::LaneDistance(*DataManager::GetRefBattleArea(m_battle.arena.ArenaID), secondsLeft);
    const bool isStart = m_path.arrival == DateTime{}, isFarAway = std::abs(m_me.z - laneZ) > 60 || IsInSight();
    const bool isDodge = !isStart && !isFarAway && (std::exchange(m_path.isDodge, false) || Chance(1, DODGE_CHANCE)) &&
                         m_battle.Dodge(m_me);
    if (isStart) m_me.x = m_me.slot == 3 ? halfWidth : -halfWidth;  // players have seen the bot arrive on this side
    float goalX = middleX + Random::Float(-maxOffset, maxOffset);
    if (isDodge) {  // far enough to avoid a shot
        const float dodgeDistance = Random::Float(DODGE_DISTANCE * 2.5f, maxOffset * 2);
        const bool isRight = std::abs(m_me.x) + dodgeDistance > halfWidth ? m_me.x < 0 : Chance(1, 2);
        goalX = m_me.x + (isRight ? dodgeDistance : -dodgeDistance);
    }
    // Without this random distance, a bot next to a player would choose its present place again and stand still.
    const Vector2 shift(Random::Float(0, 20), Random::Float(0, 20));
    const Vector2 place = PlaceAside({std::clamp(goalX, -halfWidth, halfWidth), laneZ + Random::Float(-20, 20)}, shift);
    if (isStart) {
        m_me.x = place.x;
        m_me.z = place.y;
    }
    const auto speed = [&](EEquipStat stat) { return float(m_me.Stat(EEquipSlot::Vehicle, stat)); };
    DriveTo(place.x, place.y,
            isFarAway ? speed(EEquipStat::RushSpeed)
                      : Random::Float(speed(EEquipStat::MinMoveSpeed), speed(EEquipStat::MaxMoveSpeed)) *
                            (isDodge ? 4.0f : 1.0f));
    m_path.meleeTarget = 0;
}

void Bot::Move() {
    const bool isHeld = m_me.status.IsHeld(m_now) && m_now >= m_path.draggedUntil;
    if (isHeld) {
        DriveTo(m_me.x, m_me.z, 1);
        m_path.arrival = m_now;
        m_path.meleeTarget = 0;
    }
    const bool canDriveFreely = !m_path.meleeTarget && m_now >= m_path.draggedUntil;
    const bool isInTheWay = canDriveFreely && m_now - m_path.departure > Span::OfSeconds(1) && IsInSight();
    if (!isHeld && (m_now >= m_path.arrival || isInTheWay)) DriveToNextPlace();
    if (m_now < m_path.nextReport) return;
    m_path.nextReport = After(m_now, REPORT_PAUSE_SECONDS);
    if (const Fighter* enemy = m_battle.Find(m_path.meleeTarget)) {  // the target moves, too
        m_path.toX = enemy->x;
        m_path.toZ = enemy->z + SideSign() * MELEE_DISTANCE;
    }
    const double length = (m_path.arrival - m_path.departure).TotalSeconds();
    const auto share = float(std::clamp((m_now - m_path.departure).TotalSeconds() / std::max(length, 0.01), 0.0, 1.0));
    Vector2 place(std::lerp(m_path.fromX, m_path.toX, share), std::lerp(m_path.fromZ, m_path.toZ, share));
    if (!isHeld && m_now >= m_path.draggedUntil) place = GiveWay(place);
    m_battle.Move(m_me, place.x, place.y);
}

// -- choice of the next action

void Bot::Guard() {
    const double holdSeconds = m_me.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    ++m_attack;
    m_battle.RaiseShield(m_me, true);
    m_battle.RunLater(holdSeconds, [this] { m_battle.RaiseShield(m_me, false); });
    m_nextThought = After(m_now, holdSeconds);
}

bool Bot::HelpMate() {
    for (auto& mate : m_battle.fighters) {
        if (!m_battle.CanHelp(m_me, *mate)) continue;
        const int64_t pid = mate->PID;
        m_battle.Help(m_me, pid, EHelpGaugeState::Charging);
        m_battle.RunLater(CommonDefine::HELP_SECONDS, [this, pid, attack = ++m_attack] {
            const bool hasHelped = m_me.IsAlive() && attack == m_attack;
            m_battle.Help(m_me, pid, hasHelped ? EHelpGaugeState::Complete : EHelpGaugeState::Abort);
        });
        m_nextThought = After(m_now, CommonDefine::HELP_SECONDS + 0.5);
        return true;
    }
    return false;
}

void Bot::Think() {
    const CRefAIPattern* pattern = Pattern();
    if (!pattern) return;
    m_nextThought = After(m_now, 1);
    int32_t randomNumber =
        Random::Int(0, pattern->AttackProb + pattern->HelpProb + pattern->GuardProb + pattern->IdleWaitingProb);
    if ((randomNumber -= pattern->IdleWaitingProb) < 0) {
        m_nextThought = After(m_now, Random::Int(pattern->IdleMinWaiting, pattern->IdleMaxWating) * 0.001);
        return;
    }
    if ((randomNumber -= pattern->GuardProb) < 0 && m_battle.CanRaiseShield(m_me)) return Guard();
    if ((randomNumber -= pattern->HelpProb) < 0 && HelpMate()) return;
    Attack(*pattern);
}

// Reacts to a long aim with the shield or a dodge, as often as the pattern says.
void Bot::OnAimedAt(DateTime now) {
    const CRefAIPattern* pattern = Pattern();
    if (!pattern || m_me.status.IsHeld(now)) return;
    if (now - std::exchange(m_threat.lastAim, now) > Span::OfSeconds(AIM_SECONDS * 2.5))
        m_threat = {After(now, Random::Float(ALERT_SECONDS[0], ALERT_SECONDS[1])), now, false};
    if (m_threat.hasReacted || now < m_threat.reactionTime) return;
    m_threat.hasReacted = true;
    m_now = now;
    if (!Chance(pattern->GuardProb * 2, pattern->AttackProb + pattern->GuardProb)) return;
    if (m_battle.CanRaiseShield(m_me) && Chance(1, 2)) return Guard();
    if (m_path.meleeTarget) return;  // no dodge during a melee attack
    m_path.isDodge = true;
    m_path.arrival = now;
}

// -- attacks

// Chooses at random what this shot will hit. A miss passes next to the target.
void Bot::Shot::ChooseHit(const CRefAIPattern& pattern) {
    const auto setHit = [this](EEquipSlot hitSlot, eDamageParts hitPart, float hitHeight, float hitSide = 0) {
        slot = hitSlot;
        part = hitPart;
        height = hitHeight;
        side = hitSide;
    };
    int32_t randomNumber = Random::Int(0, pattern.HeadProb + pattern.BodyProb + pattern.VehicleProb + pattern.Miss);
    if ((randomNumber -= pattern.HeadProb) < 0)
        setHit(EEquipSlot::Helmet, eDamageParts::CHAR_HEAD, HEAD);
    else if ((randomNumber -= pattern.BodyProb) < 0)
        setHit(EEquipSlot::Armor, eDamageParts::CHAR_BODY, CHEST);
    else if ((randomNumber -= pattern.VehicleProb) >= 0)
        setHit(EEquipSlot::None, {}, Random::Float(HULL, HEAD + 16), Chance(1, 2) ? MISS_DISTANCE : -MISS_DISTANCE);
    else if (Chance(1, 5))
        setHit(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_FRONT, WHEEL, -17);
    else if (Chance(1, 4))
        setHit(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_BACK, WHEEL, 16);
    else
        setHit(EEquipSlot::Vehicle,
               eDamageParts(Random::Int(int(eDamageParts::CAR_ENGINE), int(eDamageParts::CAR_WIND_SHIELD) + 1)), HULL);
}

static EWeaponType TypeOf(int32_t weaponID) {
    const CRefWeapon* row = DataManager::GetRefWeapon(weaponID);
    return EWeaponType(row ? row->WeaponType : 0);
}

CPosition Bot::DirectionOf(const Shot& shot) const {
    Vector3 to{shot.side, shot.height, 0};
    if (const Fighter* target = m_battle.Find(shot.target))
        to += Vector3(target->x, 0, target->z);
    else
        to.x += m_battle.BoxX(shot.boxID);
    const Vector3 offset = to - Vector3(m_me.x, HAND, m_me.z);
    return Utility::ToCPosition(TypeOf(shot.weaponID) == EWeaponType::Throw ? CommonDefine::AimThrow(offset)
                                                                            : Normalized(offset));
}

bool Bot::IsLeftToPlayer(const Fighter& enemy) const {
    return enemy.claimedUntil > m_battle.Now() && float(enemy.hp) < float(enemy.maxHP) * LOW_HEALTH_SHARE;
}

// True if a player on the bot's team has no kill yet in this match.
bool Bot::HasMateWithoutKill() const {
    return std::ranges::any_of(m_battle.fighters, [&](const auto& fighter) {
        return fighter->account && fighter->team == m_me.team && !fighter->kills;
    });
}

// Returns the difference between the teams' crowns after a kill of this enemy.
int32_t Bot::CrownGapAfterKill(const Fighter& enemy) const {
    int32_t crownLead = enemy.crowns * 2 + 1;  // the killer takes the victim's crowns and earns another one
    for (const auto& fighter : m_battle.fighters)
        crownLead += fighter->team == m_me.team ? fighter->crowns : -fighter->crowns;
    return std::abs(crownLead);
}

// Melee attacks keep out of the aim and view of players on the bot's team.
Fighter* Bot::ChooseTarget(const CRefAIPattern& pattern, bool isMelee) {
    std::vector<Fighter*> enemies;
    for (auto& fighter : m_battle.fighters)
        if (fighter->team != m_me.team && fighter->IsAlive() && !IsLeftToPlayer(*fighter) &&
            !(isMelee && (fighter->claimedUntil > m_now || IsInView(*fighter))))
            enemies.push_back(fighter.get());
    if (enemies.empty()) return nullptr;
    // Enemies that have just respawned come last. Of the others, the one opposite comes first, except for two rules:
    // - While a player has no kill, bots wound the enemy that players aim at, and leave them the last hit.
    // - In crown mode, most attacks go to the enemy whose death would leave the teams closest together: matches stay
    //   open longer.
    const bool isCrownMode = m_battle.mode == EMatchMode::CrownMode, isHelping = !isMelee && HasMateWithoutKill();
    std::ranges::sort(enemies, {}, [&](const Fighter* enemy) {
        return std::tuple(enemy->protectedUntil > m_now, isHelping && enemy->claimedUntil <= m_now,
                          isCrownMode ? CrownGapAfterKill(*enemy) : 0, std::abs(enemy->x - m_me.x));
    });
    if ((isCrownMode && Chance(3, 5)) || (isHelping && enemies.front()->claimedUntil > m_now)) return enemies.front();
    const int32_t randomNumber = Random::Int(0, 10000);
    size_t index = randomNumber < pattern.Target1Prob                         ? 0
                   : randomNumber < pattern.Target1Prob + pattern.Target2Prob ? 1
                                                                              : 2;
    index = std::min(index, enemies.size() - 1);
    return enemies[index]->protectedUntil > m_now ? enemies.front() : enemies[index];
}

void Bot::Attack(const CRefAIPattern& pattern) {
    using enum EEquipSlot;
    const int32_t randomNumber = Random::Int(0, 10000);
    const EEquipSlot wantedSlot = randomNumber < pattern.Slot1Prob                       ? Weapon1
                                  : randomNumber < pattern.Slot1Prob + pattern.Slot2Prob ? Weapon2
                                                                                         : ThrowWeapon;
    const CBattleEquipInfo* weapon = nullptr;
    const Fighter* target = nullptr;
    for (const EEquipSlot slot : {wantedSlot, Weapon1, Weapon2}) {  // others if the chosen weapon can't attack now
        weapon = m_me.EquipIn(slot);
        if (!weapon || m_weapons[weapon->ID].readyTime > m_now || !m_battle.CanUse(m_me, *weapon)) continue;
        target = ChooseTarget(pattern, TypeOf(weapon->ID) == EWeaponType::Melee);
        if (target) break;
    }
    if (!target || target->protectedUntil > m_now) return;
    const bool isMelee = TypeOf(weapon->ID) == EWeaponType::Melee, isThrown = TypeOf(weapon->ID) == EWeaponType::Throw;
    if (weapon->ID != m_me.weaponID) m_battle.ChangeWeapon(m_me, weapon->ID);

    Shot shot{.attack = ++m_attack, .weaponID = weapon->ID, .target = target->PID};
    shot.ChooseHit(pattern);
    if (const int32_t boxID = m_battle.FirstBoxID(); boxID && !isMelee && !isThrown && Chance(1, BOX_CHANCE))
        shot = {.attack = m_attack, .weaponID = weapon->ID, .boxID = boxID, .height = BOX};

    double aimSeconds = Random::Int(pattern.AimingMinTime, pattern.AimingMaxTime) * 0.001;
    if (isMelee && m_me.state == EBattlePlayerState::Battle) {  // drives to the target first
        DriveTo(target->x, target->z, float(m_me.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed)));
        m_path.meleeTarget = target->PID;
        aimSeconds = (m_path.arrival - m_now).TotalSeconds();
        m_path.arrival = After(m_path.arrival, 0.2);  // stays there for the swing
    }
    AimUntil(shot, aimSeconds);
    const int32_t delay = DataManager::GetRefWeapon(weapon->ID)->TouchHoldConsecutiveDelay;
    const int32_t shots = isMelee || isThrown                    ? 1
                          : CommonDefine::IsHeldDown(weapon->ID) ? int32_t(HOLD_SECONDS * 1000) / std::max(delay, 50)
                                                                 : SHOTS_PER_AIM;
    m_nextThought = After(m_now, aimSeconds + 0.1);  // Shoot postpones this while more shots follow
    m_battle.RunLater(aimSeconds, [this, shot, shots] { Shoot(shot, shots - 1); });
}

void Bot::AimUntil(const Shot& shot, double seconds) {
    for (double at = 0; at < seconds; at += AIM_SECONDS)
        m_battle.RunLater(at, [this, shot, isFirst = at == 0] {
            if (m_battle.IsFighting() && m_me.IsAlive() && shot.attack == m_attack)
                m_battle.Aim(m_me, shot.weaponID, DirectionOf(shot), isFirst);
        });
}

// A miss that passes through a dead fighter would look like a shot at it.
bool Bot::IsNearDeadEnemy(float x) const {
    return std::ranges::any_of(m_battle.fighters, [&](const auto& fighter) {
        return fighter->team != m_me.team && !fighter->IsAlive() && std::abs(fighter->x - x) < MISS_DISTANCE;
    });
}

void Bot::Shoot(Shot shot, int32_t moreShots) {
    CBattleEquipInfo* weapon = m_me.FindEquip(shot.weaponID);
    if (!m_battle.IsFighting() || !m_me.IsAlive() || m_me.isShieldUp || shot.attack != m_attack || !weapon) return;
    if (m_me.status.IsHeld(m_battle.Now())) return;  // it was stunned meanwhile, for example
    if (!m_battle.CanUse(m_me, *weapon)) return;     // it has lost its vehicle, for example
    const bool isMelee = TypeOf(shot.weaponID) == EWeaponType::Melee;
    const Fighter* target = m_battle.Find(shot.target);
    if (target && !target->IsAlive()) return;                               // it has been killed meanwhile
    if (target && IsLeftToPlayer(*target) && HasMateWithoutKill()) return;  // the player gets the last hit
    if (isMelee && target && std::hypot(target->x - m_me.x, target->z - m_me.z) > MELEE_DISTANCE * 1.3f) return;
    if (shot.slot == EEquipSlot::None && target && IsNearDeadEnemy(target->x + shot.side)) shot.side = -shot.side;
    m_battle.Fire(m_me, shot.weaponID, DirectionOf(shot));
    HeldWeapon& heldWeapon = m_weapons[shot.weaponID];
    const double pause = heldWeapon.cycle.Shoot(*weapon);
    heldWeapon.readyTime = After(m_battle.Now(), pause);

    Shot firedShot = shot;
    if (target) {
        firedShot.x = target->x;
        firedShot.z = target->z;
    }
    if (shot.boxID || shot.slot != EEquipSlot::None)
        m_battle.RunLater(isMelee ? SWING_SECONDS : FLIGHT_SECONDS, [=, this] { ReportHit(firedShot); });

    const CRefAIPattern* pattern = Pattern();
    if (target && IsLeftToPlayer(*target)) return;
    if (moreShots <= 0 || !pattern || pause > 2) return;  // instead of a long pause, the bot may use another weapon
    if (target) shot.ChooseHit(*pattern);
    m_nextThought = After(m_battle.Now(), pause + 0.1);
    m_battle.RunLater(pause, [=, this] { Shoot(shot, moreShots - 1); });
}

// Reports the shot's hits, like a player's client.
void Bot::ReportHit(const Shot& shot) {
    if (shot.boxID)
        return m_battle.Hit(m_me,
                            {.WeaponID = shot.weaponID, .HitTarget = EHitTarget::SupplyBox, .HitEquipID = shot.boxID});
    Fighter& victim = *m_battle.Find(shot.target);
    if (std::hypot(victim.x - shot.x, victim.z - shot.z) > DODGE_DISTANCE) return;
    const CBattleEquipInfo* item = victim.EquipIn(victim.isShieldUp ? EEquipSlot::Shield : shot.slot);
    const CRefWeapon* row = DataManager::GetRefWeapon(shot.weaponID);
    if (!item || !row) return;
    const int projectiles = row->ShootingCount * row->ConsecutiveCount;
    CPosition position{.X = 0, .Y = shot.height, .Z = 0};
    // A firework's position is relative to the shooter.
    if (CommonDefine::GetWeaponEffectValue(row->ID, 1, EEffectType::DivideDamage))
        position = {.X = victim.x - m_me.x, .Y = shot.height, .Z = -SideSign() * (victim.z - m_me.z)};
    for (int i = 0; i < std::max(1, int(float(projectiles) * PROJECTILE_HIT_SHARE)); ++i)
        m_battle.Hit(m_me, {.WeaponID = shot.weaponID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = victim.PID,
                            .HitEquipID = item->ID,
                            .HitPos = position,
                            .PartsID = int32_t(victim.isShieldUp ? eDamageParts::SHIELD : shot.part)});
}

}  // namespace Practice
