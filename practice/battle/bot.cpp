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
static constexpr double AIM_PAUSE_SECONDS = 0.3;               // time between two aim messages, as in a player's client
static constexpr float BOT_REACTION_SECONDS[] = {0.3f, 0.9f};  // shortest and longest reaction time to an enemy's aim
static constexpr int MOVES_PER_DODGE = 8;            // at most 1 in MOVES_PER_DODGE movements is a random dodge
static constexpr int ATTACKS_PER_BOX = 4;            // at most 1 in ATTACKS_PER_BOX attacks targets a supply box
static constexpr int SHOTS_PER_AIM = 3;              // shots after aiming once
static constexpr double HOLD_SECONDS = 1.5;          // how long a bot holds an automatic weapon's trigger
static constexpr float PROJECTILE_HIT_SHARE = 0.6f;  // share of a shot's projectiles that hit
static constexpr float MELEE_DISTANCE = 76;       // distance of melee attacks: closer bots would fill a player's view
static constexpr float LOW_HEALTH_SHARE = 0.18f;  // enemies with less health may be left to the player aiming at them
static constexpr float MISS_DISTANCE = 34;        // distance at which a miss passes its target
static constexpr float DODGE_DISTANCE = 16;       // a target that moves this far while a shot flies avoids it
static constexpr float MISSES_PER_KILL = 0.1f;    // share of additional misses per kill that the bot's team is ahead
static constexpr int32_t MAX_KILL_LEAD = 3;       // a greater lead doesn't cause more misses

// Heights above the ground: of the weapon, and of everything that a shot may hit.
static constexpr float HAND_Y = 20, HEAD_Y = 29, CHEST_Y = 19, CAR_Y = 12, WHEEL_Y = 8, BOX_Y = 50;

static bool HappensByChance(int32_t share, int32_t total) { return Random::Int(0, std::max(total, 1)) < share; }

const CRefAIPattern* Bot::Pattern() const { return CReferenceManager::Instance().FindRefAIPattern(m_bot.patternID); }

void Bot::Update() {
    if (!m_bot.IsAlive()) return;
    Move();
    if (m_bot.status.CantAct(Now())) {
        ++m_attackNumber;  // cancels its current attack
    } else if (Now() >= m_nextThought) {
        Think();
    }
}

// -- driving

void Bot::DriveTo(float x, float z, float speed) {
    m_path.fromX = m_bot.x;
    m_path.fromZ = m_bot.z;
    m_path.toX = x;
    m_path.toZ = z;
    m_path.detour = {};
    m_path.departure = Now();
    m_path.arrival = After(Now(), std::max(0.5f, std::hypot(x - m_bot.x, z - m_bot.z) / std::max(speed, 5.0f)));
}

void Bot::Drag(float x, float z, float seconds) {
    DriveTo(x, z, 1);
    m_path.arrival = m_path.draggedUntil = After(Now(), seconds);
    m_path.meleeTargetPID = 0;
    ++m_attackNumber;
}

static float HalfWidth() { return DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX"); }

// True for a living player on the bot's team, but not for a bot, nor for a player who is absent. Otherwise, two bots
// that replace players would each drive behind the other one, until both are far behind their lanes.
bool Bot::IsLivingPlayerMate(const Fighter& fighter) const {
    return fighter.IsPlaying() && &fighter != &m_bot && fighter.team == m_bot.team && fighter.IsAlive();
}

// Returns `place`, moved to the side of the players on the bot's team and behind them, so that the bot doesn't cover
// their view when they look ahead. `margin`: additional distance from these players.
Vector2 Bot::PlaceBesideMates(Vector2 place, Vector2 margin) const {
    constexpr float SIDE_DISTANCE = 65, BACK_DISTANCE = 10;
    for (const auto& fighter : m_battle.fighters) {
        if (!IsLivingPlayerMate(*fighter)) continue;
        float direction = m_bot.x < fighter->x ? -1.0f : 1.0f;
        if (fighter->x * direction + SIDE_DISTANCE > HalfWidth()) direction = -direction;  // no room on this side
        place.x = fighter->x + direction * std::max(SIDE_DISTANCE + margin.x, direction * (place.x - fighter->x));
        place.x = std::clamp(place.x, -HalfWidth(), HalfWidth());
        place.y = SideSign() * std::max(SideSign() * place.y, SideSign() * fighter->z + BACK_DISTANCE + margin.y);
    }
    return place;
}

bool Bot::BlocksView() const {
    constexpr float TOLERANCE = 15;  // the bot may be this far inside a player's view
    const Vector2 position(m_bot.x, m_bot.z);
    return distance(position, PlaceBesideMates(position)) > TOLERANCE;
}

static constexpr float VIEW_MARGIN = 36;  // distance from a player's line of sight that keeps the view free

// Returns the positions and view directions of the living players on the bot's team.
std::vector<Bot::PlayerView> Bot::PlayerViews() const {
    std::vector<PlayerView> views;
    for (const auto& fighter : m_battle.fighters) {
        if (!IsLivingPlayerMate(*fighter)) continue;
        const Vector2 gaze = fighter->gaze == Vector2() ? Vector2(0, -SideSign()) : fighter->gaze;
        views.push_back({{fighter->x, fighter->z}, gaze, {-gaze.y, gaze.x}});
    }
    return views;
}

// Returns `place`, moved out of the directions in which players on the bot's team currently aim, to the side where the
// bot already is.
Vector2 Bot::AvoidViews(Vector2 place) const {
    for (const PlayerView& view : PlayerViews()) {
        const float offset = view.Offset(place);
        if (view.Depth(place) <= 0 || std::abs(offset) >= VIEW_MARGIN) continue;
        place += view.sideAxis * (std::copysign(VIEW_MARGIN, view.Offset({m_bot.x, m_bot.z})) - offset);
    }
    return place;
}

// True if an attack on the target would lead the bot into the view of a player on its team, or across it.
bool Bot::LeadsIntoView(const Fighter& target) const {
    return std::ranges::any_of(PlayerViews(), [&](const PlayerView& view) {
        const float targetOffset = view.Offset({target.x, target.z}), ownOffset = view.Offset({m_bot.x, m_bot.z});
        return std::abs(targetOffset) < VIEW_MARGIN || (targetOffset > 0) != (ownOffset > 0);
    });
}

// Returns `place` with the offset that keeps players' views free. The offset changes gradually, so the bot never jumps.
Vector2 Bot::AddDetour(Vector2 place) {
    const float maxStep = float(m_bot.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed) * REPORT_PAUSE_SECONDS);
    const Vector2 detourChange = AvoidViews(place) - place - m_path.detour;
    m_path.detour += detourChange * std::min(1.0f, maxStep / std::max(length(detourChange), 0.01f));
    return place + m_path.detour;
}

void Bot::DriveToNextPlace() {
    const float halfWidth = HalfWidth();
    const float middleX = halfWidth * float(m_bot.slot - 2) * 0.6f;
    const auto maxOffset = float(std::max(1, m_bot.Stat(EEquipSlot::Vehicle, EEquipStat::MovingArea)));
    const float secondsLeft = float((m_battle.EndTime() - Now()).TotalSeconds());
    const float laneZ =
        SideSign() * Quelto::Vehicle::LaneDistance(*DataManager::GetRefBattleArea(m_battle.arena.ArenaID), secondsLeft);
    const bool isMatchStart = m_path.arrival == DateTime{}, isFarAway = std::abs(m_bot.z - laneZ) > 60 || BlocksView();
    const bool wantsDodge = std::exchange(m_path.wantsDodge, false);  // dropped if the bot can't dodge now
    const bool dodges =
        !isMatchStart && !isFarAway && (wantsDodge || HappensByChance(1, MOVES_PER_DODGE)) && m_battle.CanDodge(m_bot);
    // The bot starts on the side that the intro shows. PlaceBesideMates keeps it on that side of a player if possible.
    if (isMatchStart) m_bot.x = m_bot.slot == 3 ? halfWidth : -halfWidth;
    float goalX = middleX + Random::Float(-maxOffset, maxOffset);
    if (dodges) {
        const float dodgeDistance = Random::Float(DODGE_DISTANCE * 2.5f, maxOffset * 2);
        const bool dodgesRight = std::abs(m_bot.x) + dodgeDistance > halfWidth ? m_bot.x < 0 : HappensByChance(1, 2);
        goalX = m_bot.x + (dodgesRight ? dodgeDistance : -dodgeDistance);
    }
    // Without this random distance, a bot next to a player would choose its present place again and stand still.
    const Vector2 randomMargin(Random::Float(0, 20), Random::Float(0, 20));
    const Vector2 place =
        PlaceBesideMates({std::clamp(goalX, -halfWidth, halfWidth), laneZ + Random::Float(-20, 20)}, randomMargin);
    if (dodges) m_battle.Dodge(m_bot, place.x < m_bot.x ? 1 : 2);
    if (isMatchStart) {
        m_bot.x = place.x;
        m_bot.z = place.y;
    }
    const auto speed = [&](EEquipStat stat) { return float(m_bot.Stat(EEquipSlot::Vehicle, stat)); };
    DriveTo(place.x, place.y,
            isFarAway ? speed(EEquipStat::RushSpeed)
                      : Random::Float(speed(EEquipStat::MinMoveSpeed), speed(EEquipStat::MaxMoveSpeed)) *
                            (dodges ? 4.0f : 1.0f));
    m_path.meleeTargetPID = 0;
}

void Bot::Move() {
    const bool isImmobile = m_bot.status.CantAct(Now()) && Now() >= m_path.draggedUntil;
    if (isImmobile) {
        DriveTo(m_bot.x, m_bot.z, 1);
        m_path.arrival = Now();
        m_path.meleeTargetPID = 0;
    }
    const bool canDriveFreely = !m_path.meleeTargetPID && Now() >= m_path.draggedUntil;
    const bool isInTheWay = canDriveFreely && Now() - m_path.departure > TimeSpan::OfSeconds(1) && BlocksView();
    if (!isImmobile && (Now() >= m_path.arrival || isInTheWay)) DriveToNextPlace();
    if (Now() < m_path.nextReport) return;
    m_path.nextReport = After(Now(), REPORT_PAUSE_SECONDS);
    if (const Fighter* enemy = m_battle.Find(m_path.meleeTargetPID)) {  // the target moves, too
        m_path.toX = enemy->x;
        m_path.toZ = enemy->z + SideSign() * MELEE_DISTANCE;
    }
    const double time = (m_path.arrival - m_path.departure).TotalSeconds();
    const auto progress = float(std::clamp((Now() - m_path.departure).TotalSeconds() / std::max(time, 0.01), 0.0, 1.0));
    Vector2 place(std::lerp(m_path.fromX, m_path.toX, progress), std::lerp(m_path.fromZ, m_path.toZ, progress));
    if (!isImmobile && Now() >= m_path.draggedUntil) place = AddDetour(place);
    m_battle.Move(m_bot, place.x, place.y);
}

// -- choice of the next action

void Bot::HoldShield() {
    const double holdSeconds = m_bot.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    ++m_attackNumber;
    m_battle.SetShieldUp(m_bot, true);
    m_battle.RunLater(holdSeconds, [this] {
        if (!m_bot.isShieldUp) return;
        m_battle.SetShieldUp(m_bot, false);
        m_battle.ChangeWeapon(m_bot, m_bot.weaponID);  // as clients do: the rider takes up the weapon again
    });
    m_nextThought = After(Now(), holdSeconds);
}

bool Bot::HelpMate() {
    for (auto& mate : m_battle.fighters) {
        if (!m_battle.CanHelp(m_bot, *mate)) continue;
        const int64_t pid = mate->PID;
        m_battle.SetHelpState(m_bot, pid, EHelpGaugeState::Charging);
        m_battle.RunLater(CommonDefine::HELP_SECONDS, [this, pid, attack = ++m_attackNumber] {
            if (m_bot.currentlyHelpedPID != pid) return;  // the bot has died
            const bool isHelpComplete = attack == m_attackNumber;
            m_battle.SetHelpState(m_bot, pid, isHelpComplete ? EHelpGaugeState::Complete : EHelpGaugeState::Abort);
        });
        m_nextThought = After(Now(), CommonDefine::HELP_SECONDS + 0.5);
        return true;
    }
    return false;
}

void Bot::Think() {
    const CRefAIPattern* pattern = Pattern();
    if (!pattern) return;  // it replaces a disconnected player, and only drives
    m_nextThought = After(Now(), 1);
    int32_t randomNumber =
        Random::Int(0, pattern->AttackProb + pattern->HelpProb + pattern->GuardProb + pattern->IdleWaitingProb);
    if ((randomNumber -= pattern->IdleWaitingProb) < 0) {
        m_nextThought = After(Now(), Random::Int(pattern->IdleMinWaiting, pattern->IdleMaxWating) * 0.001);
        return;
    }
    if ((randomNumber -= pattern->GuardProb) < 0 && m_battle.CanRaiseShield(m_bot)) return HoldShield();
    if ((randomNumber -= pattern->HelpProb) < 0 && HelpMate()) return;
    Attack(*pattern);
}

// If an enemy keeps aiming at this bot, it may raise its shield or dodge. The AI pattern sets how often.
void Bot::OnAimedAt() {
    const DateTime now = Now();
    const CRefAIPattern* pattern = Pattern();
    if (!pattern || m_bot.status.CantAct(now)) return;
    if (now - std::exchange(m_threat.lastAim, now) > TimeSpan::OfSeconds(AIM_PAUSE_SECONDS * 2.5))
        m_threat = {After(now, Random::Float(BOT_REACTION_SECONDS[0], BOT_REACTION_SECONDS[1])), now, false};
    if (m_threat.hasReacted || now < m_threat.reactionTime) return;
    m_threat.hasReacted = true;
    if (!HappensByChance(pattern->GuardProb * 2, pattern->AttackProb + pattern->GuardProb)) return;
    if (m_battle.CanRaiseShield(m_bot) && HappensByChance(1, 2)) return HoldShield();
    if (m_path.meleeTargetPID) return;  // no dodge during a melee attack
    m_path.wantsDodge = true;
    m_path.arrival = now;
}

// -- attacks

// Chooses at random what this shot will hit. A miss passes next to the target. Bots with a dirty windscreen mostly
// miss.
void Bot::Shot::ChooseHit(const CRefAIPattern& pattern, float missFactor, HasDirtyScreen hasDirtyScreen) {
    const auto setHit = [this](EEquipSlot hitSlot, eDamageParts hitPart, float hitHeight, float hitSideOffset = 0) {
        slot = hitSlot;
        part = hitPart;
        height = hitHeight;
        sideOffset = hitSideOffset;
    };
    const int32_t sum =
        pattern.HeadProb + pattern.BodyProb + pattern.VehicleProb + int32_t(float(pattern.Miss) * missFactor);
    int32_t randomNumber = hasDirtyScreen && HappensByChance(3, 4) ? sum : Random::Int(0, sum);
    if ((randomNumber -= pattern.HeadProb) < 0)
        setHit(EEquipSlot::Helmet, eDamageParts::CHAR_HEAD, HEAD_Y);
    else if ((randomNumber -= pattern.BodyProb) < 0)
        setHit(EEquipSlot::Armor, eDamageParts::CHAR_BODY, CHEST_Y);
    else if ((randomNumber -= pattern.VehicleProb) >= 0)
        setHit(EEquipSlot::None, {}, Random::Float(CAR_Y, HEAD_Y + 16),
               HappensByChance(1, 2) ? MISS_DISTANCE : -MISS_DISTANCE);
    else if (HappensByChance(1, 5))
        setHit(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_FRONT, WHEEL_Y, -17);
    else if (HappensByChance(1, 4))
        setHit(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_BACK, WHEEL_Y, 16);
    else
        setHit(EEquipSlot::Vehicle,
               eDamageParts(Random::Int(int(eDamageParts::CAR_ENGINE), int(eDamageParts::CAR_WIND_SHIELD) + 1)), CAR_Y);
}

// Returns how much more often than usual the bot misses: a little more often while its team is ahead, and less often
// while it is behind. So most matches stay open until the end. In crown mode, ChooseTarget does this.
float Bot::MissFactor() const {
    if (m_battle.mode == EMatchMode::CrownMode) return 1;
    const int32_t killLead = m_battle.Score(m_bot.team) - m_battle.Score(m_bot.team == ETeam::A ? ETeam::B : ETeam::A);
    return 1 + MISSES_PER_KILL * float(std::clamp(killLead, -MAX_KILL_LEAD, MAX_KILL_LEAD));
}

static EWeaponType WeaponTypeOf(int32_t weaponID) {
    const CRefWeapon* row = DataManager::GetRefWeapon(weaponID);
    return EWeaponType(row ? row->WeaponType : 0);
}

CPosition Bot::DirectionOf(const Shot& shot) const {
    Vector3 to{shot.sideOffset, shot.height, 0};
    if (const Fighter* target = m_battle.Find(shot.target))
        to += Vector3(target->x, 0, target->z);
    else
        to.x += m_battle.BoxX(shot.boxID);
    const Vector3 offset = to - Vector3(m_bot.x, HAND_Y, m_bot.z);
    return Utility::ToCPosition(WeaponTypeOf(shot.weaponID) == EWeaponType::Throw ? CommonDefine::ThrowAim(offset)
                                                                                  : Normalized(offset));
}

bool Bot::IsReservedForPlayer(const Fighter& enemy) const {
    return enemy.claimedUntil > Now() && float(enemy.hp) < float(enemy.maxHP) * LOW_HEALTH_SHARE;
}

// True if a player on the bot's team has no kill yet in this match.
bool Bot::HasMateWithoutKill() const {
    return std::ranges::any_of(m_battle.fighters, [&](const auto& fighter) {
        return fighter->account && fighter->team == m_bot.team && !fighter->kills;
    });
}

// Returns the difference between the teams' crowns after a kill of this enemy.
int32_t Bot::CrownGapAfterKill(const Fighter& enemy) const {
    int32_t crownLead = enemy.crowns * 2 + 1;  // the killer takes the victim's crowns and earns another one
    for (const auto& fighter : m_battle.fighters)
        crownLead += fighter->team == m_bot.team ? fighter->crowns : -fighter->crowns;
    return std::abs(crownLead);
}

// For a melee attack, skips enemies that would lead the bot into the view or aim of a player on its team.
Fighter* Bot::ChooseTarget(const CRefAIPattern& pattern, bool isMelee) {
    std::vector<Fighter*> enemies;
    for (auto& fighter : m_battle.fighters)
        if (fighter->team != m_bot.team && fighter->IsAlive() && !IsReservedForPlayer(*fighter) &&
            !(isMelee && (fighter->claimedUntil > Now() || LeadsIntoView(*fighter))))
            enemies.push_back(fighter.get());
    if (enemies.empty()) return nullptr;
    // Enemies that can't be damaged at the moment come last. The other rules, the most important one first:
    // - While a player on the bot's team has no kill, enemies that players aim at come first.
    // - In crown mode, enemies whose death would keep the teams' crowns close together come first.
    // - Enemies opposite the bot come first.
    const bool isCrownMode = m_battle.mode == EMatchMode::CrownMode, supportsMate = !isMelee && HasMateWithoutKill();
    std::ranges::sort(enemies, {}, [&](const Fighter* enemy) {
        return std::tuple(enemy->protectedUntil > Now(), supportsMate && enemy->claimedUntil <= Now(),
                          isCrownMode ? CrownGapAfterKill(*enemy) : 0, std::abs(enemy->x - m_bot.x));
    });
    if ((isCrownMode && HappensByChance(3, 5)) || (supportsMate && enemies.front()->claimedUntil > Now()))
        return enemies.front();
    const int32_t randomNumber = Random::Int(0, 10000);
    size_t index = randomNumber < pattern.Target1Prob                         ? 0
                   : randomNumber < pattern.Target1Prob + pattern.Target2Prob ? 1
                                                                              : 2;
    index = std::min(index, enemies.size() - 1);
    return enemies[index]->protectedUntil > Now() ? enemies.front() : enemies[index];
}

void Bot::Attack(const CRefAIPattern& pattern) {
    using enum EEquipSlot;
    const int32_t randomNumber = Random::Int(0, 10000);
    const EEquipSlot wantedSlot = randomNumber < pattern.Slot1Prob                       ? Weapon1
                                  : randomNumber < pattern.Slot1Prob + pattern.Slot2Prob ? Weapon2
                                                                                         : ThrowWeapon;
    const CBattleEquipInfo* weapon = nullptr;
    const Fighter* target = nullptr;
    for (const EEquipSlot slot : {wantedSlot, Weapon1, Weapon2}) {  // uses the first weapon that can attack now
        weapon = m_bot.EquipIn(slot);
        if (!weapon || m_weapons[weapon->ID].readyTime > Now() || !m_battle.CanUse(m_bot, *weapon)) continue;
        target = ChooseTarget(pattern, WeaponTypeOf(weapon->ID) == EWeaponType::Melee);
        if (target) break;
    }
    if (!target || target->protectedUntil > Now()) return;
    const bool isMelee = WeaponTypeOf(weapon->ID) == EWeaponType::Melee,
               isThrown = WeaponTypeOf(weapon->ID) == EWeaponType::Throw;
    if (weapon->ID != m_bot.weaponID) m_battle.ChangeWeapon(m_bot, weapon->ID);

    Shot shot{.attack = ++m_attackNumber, .weaponID = weapon->ID, .target = target->PID};
    shot.ChooseHit(pattern, MissFactor(), HasDirtyWindscreen());
    if (const int32_t boxID = m_battle.FirstBoxID();
        boxID && !isMelee && !isThrown && HappensByChance(1, ATTACKS_PER_BOX))
        shot = {.attack = m_attackNumber, .weaponID = weapon->ID, .boxID = boxID, .height = BOX_Y};

    double aimSeconds = Random::Int(pattern.AimingMinTime, pattern.AimingMaxTime) * 0.001;
    if (isMelee && m_bot.state == EBattlePlayerState::Battle) {  // drives to the target first
        DriveTo(target->x, target->z, float(m_bot.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed)));
        m_path.meleeTargetPID = target->PID;
        aimSeconds = (m_path.arrival - Now()).TotalSeconds();
        m_path.arrival = After(m_path.arrival, 0.2);  // stays there for the swing
    }
    AimFor(shot, aimSeconds);
    const int32_t delay = DataManager::GetRefWeapon(weapon->ID)->TouchHoldConsecutiveDelay;
    const int32_t shotCount = isMelee || isThrown ? 1
                              : CommonDefine::FiresWhileHeld(weapon->ID)
                                  ? int32_t(HOLD_SECONDS * 1000) / std::max(delay, 50)
                                  : SHOTS_PER_AIM;
    m_nextThought = After(Now(), aimSeconds + 0.1);  // Shoot postpones this while more shots follow
    m_battle.RunLater(aimSeconds, [this, shot, shotCount] { Shoot(shot, shotCount - 1); });
}

void Bot::AimFor(const Shot& shot, double seconds) {
    for (double at = 0; at < seconds; at += AIM_PAUSE_SECONDS)
        m_battle.RunLater(at, [this, shot, isFirst = at == 0] {
            if (m_battle.IsFighting() && m_bot.IsAlive() && shot.attack == m_attackNumber)
                m_battle.Aim(m_bot, shot.weaponID, DirectionOf(shot), isFirst);
        });
}

// True if a missed shot that passes at `x` would seem to be aimed at a dead enemy.
bool Bot::IsNearDeadEnemy(float x) const {
    return std::ranges::any_of(m_battle.fighters, [&](const auto& fighter) {
        return fighter->team != m_bot.team && !fighter->IsAlive() && std::abs(fighter->x - x) < MISS_DISTANCE;
    });
}

void Bot::Shoot(Shot shot, int32_t remainingShots) {
    CBattleEquipInfo* weapon = m_bot.FindEquip(shot.weaponID);
    if (!m_battle.IsFighting() || !m_bot.IsAlive() || m_bot.isShieldUp || shot.attack != m_attackNumber || !weapon)
        return;
    if (m_bot.status.CantAct(Now())) return;       // it was stunned meanwhile, for example
    if (!m_battle.CanUse(m_bot, *weapon)) return;  // it has lost its vehicle, for example
    const bool isMelee = WeaponTypeOf(shot.weaponID) == EWeaponType::Melee;
    const Fighter* target = m_battle.Find(shot.target);
    if (target && !target->IsAlive()) return;                                    // it has been killed meanwhile
    if (target && IsReservedForPlayer(*target) && HasMateWithoutKill()) return;  // the player gets the last hit
    if (isMelee && target && std::hypot(target->x - m_bot.x, target->z - m_bot.z) > MELEE_DISTANCE * 1.3f) return;
    if (shot.slot == EEquipSlot::None && target && IsNearDeadEnemy(target->x + shot.sideOffset))
        shot.sideOffset = -shot.sideOffset;
    m_battle.Fire(m_bot, shot.weaponID, DirectionOf(shot));
    WeaponState& weaponState = m_weapons[shot.weaponID];
    const double pauseSeconds = weaponState.cycle.Shoot(*weapon);
    weaponState.readyTime = After(Now(), pauseSeconds);

    Shot firedShot = shot;
    if (target) {
        firedShot.x = target->x;
        firedShot.z = target->z;
    }
    if (shot.boxID || shot.slot != EEquipSlot::None)
        m_battle.RunLater(isMelee ? SWING_SECONDS : FLIGHT_SECONDS, [=, this] { ReportHit(firedShot); });

    const CRefAIPattern* pattern = Pattern();
    if (target && IsReservedForPlayer(*target)) return;  // leaves the remaining shots to the player
    if (remainingShots <= 0 || !pattern || pauseSeconds > 2)
        return;  // instead of a long pause, the bot may use another weapon
    if (target) shot.ChooseHit(*pattern, MissFactor(), HasDirtyWindscreen());
    m_nextThought = After(Now(), pauseSeconds + 0.1);
    m_battle.RunLater(pauseSeconds, [=, this] { Shoot(shot, remainingShots - 1); });
}

// Reports the shot's hits, like a player's client.
void Bot::ReportHit(const Shot& shot) {
    if (shot.boxID)
        return m_battle.Hit(m_bot,
                            {.WeaponID = shot.weaponID, .HitTarget = EHitTarget::SupplyBox, .HitEquipID = shot.boxID});
    Fighter& victim = *m_battle.Find(shot.target);
    if (std::hypot(victim.x - shot.x, victim.z - shot.z) > DODGE_DISTANCE) return;
    const CBattleEquipInfo* hitItem = victim.EquipIn(victim.isShieldUp ? EEquipSlot::Shield : shot.slot);
    const CRefWeapon* row = DataManager::GetRefWeapon(shot.weaponID);
    if (!hitItem || !row) return;
    const int projectileCount = row->ShootingCount * row->ConsecutiveCount;
    CPosition position{.X = 0, .Y = shot.height, .Z = 0};
    // For fireworks, HitPos is relative to the shooter.
    if (CommonDefine::GetWeaponEffectValue(row->ID, 1, EEffectType::DivideDamage))
        position = {.X = victim.x - m_bot.x, .Y = shot.height, .Z = -SideSign() * (victim.z - m_bot.z)};
    // The random number keeps the share right for weapons with few projectiles.
    const auto hits = int(float(projectileCount) * PROJECTILE_HIT_SHARE + Random::Float(0, 1));
    for (int i = 0; i < std::max(1, hits); ++i)
        m_battle.Hit(m_bot, {.WeaponID = shot.weaponID,
                             .HitTarget = EHitTarget::Player,
                             .VictimPID = victim.PID,
                             .HitEquipID = hitItem->ID,
                             .HitPos = position,
                             .PartsID = int32_t(victim.isShieldUp ? eDamageParts::SHIELD : shot.part)});
}

}  // namespace Practice
