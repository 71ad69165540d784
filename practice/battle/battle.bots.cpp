// Bots drive along their lane, choose somebody, aim, and fire at just what they will strike: who watches can tell a hit
// from a miss, and get out of the way. The tables say how often they do what, and how well.
#include <algorithm>
#include <cmath>

#include "game/rules/geometry.h"
#include "practice/battle/battle.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/rules.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr double REPORT_SECONDS = 0.2, FLIGHT_SECONDS = 0.3, HELP_SECONDS = 3;
static constexpr double AIM_SECONDS = 0.3;       // between two reports of an aim, as players send them
static constexpr double ALERT_SECONDS = 0.8;     // whoever is aimed at for so long notices
static constexpr int DODGE_CHANCE = 8;           // one drive of so many is a quick one
static constexpr int BOX_CHANCE = 4;             // one attack of so many is for a supply box
static constexpr int VOLLEY = 3;                 // shots, once somebody has taken aim
static constexpr float SPREAD = 0.6f;            // of a shot's projectiles so many reach whom it meets
static constexpr float REACH = 42;               // of a blow
static constexpr float DODGED = 16;              // whoever gets so far while a shot flies is not where it strikes
static constexpr int32_t MELEE = 3, THROWN = 4;  // types of weapons

// Heights above the ground: where a shot leaves, and what it may strike.
static constexpr float HAND = 20, HEAD = 29, CHEST = 19, HULL = 12, WHEEL = 8, BOX = 50;

// The upper bound is not drawn, so Chance(1, 4) is true for 0 out of 0 to 3. A whole of 0 counts
// as 1.
static bool Chance(int32_t share, int32_t whole) { return Random::Int(0, std::max(whole, 1)) < share; }

// The lane's line at this time, away from the middle; the sides close in on each other.
static float LaneDistance(const CRefArena& arena, double left) {
    // Time left counts down, so a row's BeginTime is the larger number: a row from 90 to 60 holds
    // while 60 <= left < 90. If no row fits, the first one is used.
    const auto* rows = DataManager::GetRefBattleArea(arena.ArenaID);
    if (!rows || rows->empty()) return 150;
    for (const CRefBattleArea& one : *rows)
        if (one.EndTime <= left && left < one.BeginTime) return float(one.Distance);
    return float(rows->front().Distance);
}

static const CRefAIPattern* PatternOf(const Fighter& bot) {
    return CReferenceManager::Instance().FindRefAIPattern(bot.patternID);
}
static float Distance(const Fighter& a, const Fighter& b) { return std::hypot(b.x - a.x, b.z - a.z); }

// -- driving

void Battle::Drive(Fighter& bot, Brain& brain, float x, float z, float speed) {
    // Stores only the ends and times of the drive; MoveBot works out the places between them.
    brain.fromX = bot.x, brain.fromZ = bot.z;
    brain.toX = x, brain.toZ = z;
    brain.departure = m_now;
    // Lasts at least half a second, because MoveBot divides by this span. 60 units at speed 20
    // take 3 seconds, 2 units take 0.5.
    brain.arrival = After(m_now, std::max(0.5f, std::hypot(x - bot.x, z - bot.z) / std::max(speed, 5.0f)));
}

// A place from where he hides nobody from a player of his own side: beside him, and behind his eyes.
Vector2 Battle::OutOfSight(const Fighter& bot, Vector2 place, float wide) const {
    constexpr float ROOM = 65, BEHIND = 10;
    // Team A stands at negative z. Multiplying z by side gives the distance from the middle for
    // both teams.
    const float side = bot.team == ETeam::A ? -1.0f : 1.0f;
    for (const auto& one : fighters) {
        if (!one->account || one->team != bot.team || one.get() == &bot || !one->IsAlive()) continue;
        if (const float beside = place.x - one->x; std::abs(beside) < ROOM) {
            // Moves him to the side he is already on, or to the other if that is outside the
            // arena. With a player at x = 10, a place at 30 becomes 75, or -55 if wide is 70.
            place.x = one->x + std::copysign(ROOM, beside);
            if (std::abs(place.x) > wide) place.x = one->x - std::copysign(ROOM, beside);
        }
        // place.y is a z here. For team A with a player at z = -150, a place at -140 becomes -160:
        // 10 behind the player.
        place.y = side * std::max(side * place.y, side * one->z + BEHIND);
    }
    return place;
}

bool Battle::IsInSight(const Fighter& bot) const {
    constexpr float MOST = 15;  // so far he may be from where he hides nobody
    const Vector2 here(bot.x, bot.z);
    // OutOfSight leaves a place as it is if he hides nobody there, and the distance is then 0.
    return distance(here, OutOfSight(bot, here, DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX"))) >
           MOST;
}

void Battle::DriveOn(Fighter& bot, Brain& brain) {
    const float side = bot.team == ETeam::A ? -1.0f : 1.0f;
    const float wide = DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX");
    // Spreads the bots by slot: if wide is 100, slot 1 drives around -60, slot 2 around 0 and slot
    // 3 around 60.
    const float middle = wide * float(bot.slot - 2) * 0.6f;
    const auto area = float(std::max(1, bot.Stat(EEquipSlot::Vehicle, EEquipStat::MovingArea)));
    const float lane = side * LaneDistance(arena, (m_end - m_now).TotalSeconds());
    // An arrival that was never set means that he has not driven yet. Whoever is away from the
    // lane, or in a player's sight, hurries and doesn't dodge.
    const bool isFirst = brain.arrival == DateTime{}, isAway = std::abs(bot.z - lane) > 60 || IsInSight(bot);
    const bool isDodge = !isFirst && !isAway && (brain.isDodging || Chance(1, DODGE_CHANCE));
    const float reach = isDodge ? area * 2 : area;
    const float wish = std::clamp(middle + Random::Float(-reach, reach), -wide, wide);
    const Vector2 place = OutOfSight(bot, {wish, lane + Random::Float(-20, 20)}, wide);
    const float x = place.x, z = place.y;
    // The first place is taken at once, not driven to.
    if (isFirst) bot.x = x, bot.z = z;
    const float slow = float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::MinMoveSpeed)),
                fast = float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::MaxMoveSpeed));
    const float speed = isAway ? float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed))
                               : Random::Float(slow, fast) * (isDodge ? 4.0f : 1.0f);
    Drive(bot, brain, x, z, speed);
    // The wish to dodge is used up even if he was away and only hurried. Clearing the prey ends a
    // chase, so that MoveBot no longer changes the goal.
    brain.isDodging = false;
    brain.prey = 0;
    if (isDodge)
        Tell(CPData_NotifyMoveInfo4BS{.PlayerPID = bot.PID, .PosX = bot.x, .PosZ = int16_t(bot.z * 100), .State = 1});
}

void Battle::MoveBot(Fighter& bot, Brain& brain) {
    if (!bot.IsAlive()) return;
    // Waits a second after each departure, or he would choose a new goal in every frame until he
    // is out of sight. A chase may cross a player's view.
    const bool isInTheWay = !brain.prey && m_now - brain.departure > Span::OfSeconds(1) && IsInSight(bot);
    if (m_now >= brain.arrival || isInTheWay) DriveOn(bot, brain);
    if (m_now >= brain.nextReport) {
        brain.nextReport = After(m_now, REPORT_SECONDS);
        // Only the goal follows the prey; departure and arrival stay. He stops 33.6 short of it
        // (42 * 0.8), on his own side.
        if (const Fighter* prey = Find(brain.prey)) {  // who drives on, too
            brain.toX = prey->x;
            brain.toZ = prey->z + (bot.team == ETeam::A ? -REACH : REACH) * 0.8f;
        }
        // Stays below 1, because DriveOn has already begun a new drive if the arrival was reached.
        const auto passed =
            float((m_now - brain.departure).TotalSeconds() / (brain.arrival - brain.departure).TotalSeconds());
        Move(bot, std::lerp(brain.fromX, brain.toX, passed), std::lerp(brain.fromZ, brain.toZ, passed));
    }
    if (m_now >= brain.nextThought) Think(bot, brain);
}

// -- what to do next

void Battle::Guard(Fighter& bot, Brain& brain) {
    const double holding = bot.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    // A new number cancels the aims and shots still waiting from his last attack: they compare it
    // with their own.
    ++brain.attack;
    RaiseShield(bot, true);
    // Delayed calls keep the PID and look the fighter up when they run, so fighters must stay in
    // the battle that long.
    Later(holding, [this, pid = bot.PID] { RaiseShield(*Find(pid), false); });
    brain.nextThought = After(m_now, holding);
}

void Battle::Think(Fighter& bot, Brain& brain) {
    const CRefAIPattern* pattern = PatternOf(bot);
    if (!pattern) return;
    // Holds if nothing below sets another time, as when Attack finds no target: he then thinks
    // again after a second.
    brain.nextThought = After(m_now, 1);
    // Each share is subtracted in turn, and the one that brings luck below 0 is chosen. With idle
    // 20, guard 10, help 10 and attack 60, a draw of 25 leaves 5 and then -5: guard.
    int32_t luck =
        Random::Int(0, pattern->AttackProb + pattern->HelpProb + pattern->GuardProb + pattern->IdleWaitingProb);
    if ((luck -= pattern->IdleWaitingProb) < 0) {
        brain.nextThought = After(m_now, Random::Int(pattern->IdleMinWaiting, pattern->IdleMaxWating) * 0.001);
        return;
    }
    // If he can't guard now, luck stays negative, so the next test succeeds too: he helps instead,
    // or attacks if no mate needs help.
    if ((luck -= pattern->GuardProb) < 0 && bot.state == EBattlePlayerState::Battle) return Guard(bot, brain);
    if ((luck -= pattern->HelpProb) < 0)
        for (auto& mate : fighters) {
            if (mate->team != bot.team || mate->state != EBattlePlayerState::Escape || mate.get() == &bot) continue;
            Help(bot, mate->PID, EHelpGaugeState::Charging);
            Later(HELP_SECONDS, [this, pid = bot.PID, matePID = mate->PID] {
                Fighter& helper = *Find(pid);
                Help(helper, matePID, helper.IsAlive() ? EHelpGaugeState::Complete : EHelpGaugeState::Abort);
            });
            // Half a second more than the help takes, so that his next thought doesn't come before
            // its end.
            brain.nextThought = After(m_now, HELP_SECONDS + 0.5);
            return;
        }
    Attack(bot, *pattern, brain);
}

// Whoever is aimed at for long raises the shield or dodges, as often as his kind does.
void Battle::Watch(const Fighter& shooter, const CPosition& direction) {
    Fighter* target = nullptr;
    float best = 20;  // so far beside somebody a line still seems to point at him
    for (auto& one : fighters) {
        const float x = one->x - shooter.x, z = one->z - shooter.z;
        // The cross product divided by the direction's length is the distance from the line: with
        // direction (0, 1), somebody at x = 12, z = 100 is 12 beside it. The minimum avoids
        // dividing by 0 when the aim is vertical.
        const float beside =
            std::abs(x * direction.Z - z * direction.X) / std::max(0.01f, std::hypot(direction.X, direction.Z));
        // A dot product of 0 or less means behind or exactly beside the shooter. As best shrinks,
        // the one closest to the line remains.
        if (one->team == shooter.team || !one->IsAlive() || x * direction.X + z * direction.Z <= 0 || beside > best)
            continue;
        best = beside;
        target = one.get();
    }
    // Players decide for themselves; only fighters without an account are answered for here.
    const CRefAIPattern* pattern = target && !target->account ? PatternOf(*target) : nullptr;
    if (!pattern) return;
    Brain& brain = m_brains[target->PID];
    // Aims are reported every 0.3 seconds, so a gap of over 0.75 is a new aim, while a single lost
    // report is not.
    if (m_now - std::exchange(brain.watched, m_now) > Span::OfSeconds(AIM_SECONDS * 2.5)) {
        brain.watchBegin = m_now;
        brain.hasAnswered = false;
    }
    if (brain.hasAnswered || m_now - brain.watchBegin < Span::OfSeconds(ALERT_SECONDS)) return;
    // Set before the draw, so that each aim gets one decision and not a new chance with every
    // report.
    brain.hasAnswered = true;
    // With guard 10 and attack 30, this is 20 of 40: he reacts to every second aim.
    if (!Chance(pattern->GuardProb * 2, pattern->AttackProb + pattern->GuardProb)) return;
    if (target->state == EBattlePlayerState::Battle && Chance(1, 2)) return Guard(*target, brain);
    brain.isDodging = true;
    // Ends the present drive, so that the next MoveBot calls DriveOn, which reads isDodging.
    brain.arrival = m_now;
}

// -- attacks

// What this shot will strike; past everybody it strikes nothing.
void Battle::Shot::Choose(const CRefAIPattern& pattern) {
    const auto set = [this](EEquipSlot what, eDamageParts which, float up, float beside = 0) {
        slot = what, part = which, height = up, side = beside;
    };
    // Shares are subtracted as in Think; what is left after head, body and vehicle is a miss,
    // marked by EEquipSlot::None and aimed 34 to one side. On a vehicle a fifth strike the front
    // tire, a quarter of the rest (another fifth) the back tire, and the others a random part.
    int32_t luck = Random::Int(0, pattern.HeadProb + pattern.BodyProb + pattern.VehicleProb + pattern.Miss);
    if ((luck -= pattern.HeadProb) < 0)
        set(EEquipSlot::Helmet, eDamageParts::CHAR_HEAD, HEAD);
    else if ((luck -= pattern.BodyProb) < 0)
        set(EEquipSlot::Armor, eDamageParts::CHAR_BODY, CHEST);
    else if ((luck -= pattern.VehicleProb) >= 0)
        set(EEquipSlot::None, {}, Random::Float(HULL, HEAD + 16), Chance(1, 2) ? 34.0f : -34.0f);
    else if (Chance(1, 5))
        set(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_FRONT, WHEEL, -17);
    else if (Chance(1, 4))
        set(EEquipSlot::Vehicle, eDamageParts::CAR_TIRE_BACK, WHEEL, 16);
    else
        set(EEquipSlot::Vehicle,
            eDamageParts(Random::Int(int(eDamageParts::CAR_ENGINE), int(eDamageParts::CAR_WIND_SHIELD) + 1)), HULL);
}

// A bomb's way is lifted when it leaves the hand, and bends down again; all else flies straight. The length of a
// throw's direction is its force.
static CPosition DirectionTo(Vector3 way, bool isThrown) {
    const Vector3 flat = Normalized(Utility::Y(way, 0));
    if (!isThrown) return {.X = Normalized(way).x, .Y = Normalized(way).y, .Z = Normalized(way).z};
    constexpr float SPEED = 176, GRAVITY = 98.1f, LIFT = 0.5f;
    const float distance = std::hypot(way.x, way.z);
    // The aim rises by a quarter of its length along the ground. The lift, added at right angles
    // to it, makes the real slope about 0.84, so the force is computed from thrown but applied to
    // aim.
    const Vector3 aim = Normalized(flat + Vector3(0, 0.25f, 0));
    const Vector3 thrown = Normalized(aim + LIFT * (Vector3(0, 1, 0) - aim * aim.y));
    const float along = std::hypot(thrown.x, thrown.z);
    // way.y = distance * slope - g * distance² / (2 * (speed * along)²)
    const float drop = std::max(1.0f, distance * thrown.y / along - way.y);
    // The formula above, solved for the force. For 100 units away and 1 down, drop is about 84.7
    // and the force about 0.56.
    const float force = std::sqrt(GRAVITY * distance * distance / (2 * drop)) / (SPEED * along);
    return {.X = aim.x * force, .Y = aim.y * force, .Z = aim.z * force};
}

CPosition Battle::DirectionOf(const Shot& shot) {
    const Fighter& bot = *Find(shot.bot);
    const CRefWeapon* row = DataManager::GetRefWeapon(shot.weaponID);
    // Computed anew at each call, so aims and shots follow a target that drives. A box adds only
    // its x: its z counts as 0.
    Vector3 to{shot.side, shot.height, 0};
    if (const Fighter* target = Find(shot.target))
        to += Vector3(target->x, 0, target->z);
    else if (const auto box = m_boxes.find(shot.box); box != m_boxes.end())
        to.x += box->second.x;
    return DirectionTo(to - Vector3(bot.x, HAND, bot.z), row && row->WeaponType == THROWN);
}

Fighter* Battle::ChooseTarget(const Fighter& bot, const CRefAIPattern& pattern) {
    std::vector<Fighter*> enemies;
    for (auto& one : fighters)
        if (one->team != bot.team && one->IsAlive()) enemies.push_back(one.get());
    if (enemies.empty()) return nullptr;
    // Who is opposite comes first, whoever has just come back last.
    std::ranges::sort(enemies, {}, [&](const Fighter* one) {
        return std::pair(one->protectedUntil > m_now, std::abs(one->x - bot.x));
    });
    const int32_t luck = Random::Int(0, 10000);
    // With 6000 and 3000, a draw of 7000 takes the second enemy and 9500 the third, or the last if
    // there are fewer.
    size_t wish = luck < pattern.Target1Prob ? 0 : luck < pattern.Target1Prob + pattern.Target2Prob ? 1 : 2;
    wish = std::min(wish, enemies.size() - 1);
    // The first is protected only if all are; Attack then gives up.
    return enemies[wish]->protectedUntil > m_now ? enemies.front() : enemies[wish];
}

static const CBattleEquipInfo* ChooseWeapon(Fighter& bot, const CRefAIPattern& pattern) {
    const int32_t choice = Random::Int(0, 10000);
    const EEquipSlot slot = choice < pattern.Slot1Prob                       ? EEquipSlot::Weapon1
                            : choice < pattern.Slot1Prob + pattern.Slot2Prob ? EEquipSlot::Weapon2
                                                                             : EEquipSlot::ThrowWeapon;
    const CBattleEquipInfo* weapon = bot.EquipIn(slot);
    // An empty slot or used-up throws fall back to the first weapon. Without that too, the result
    // is null and Attack does nothing.
    if (!weapon || (slot == EEquipSlot::ThrowWeapon && !weapon->UsableCount)) weapon = bot.EquipIn(EEquipSlot::Weapon1);
    return weapon;
}

void Battle::Attack(Fighter& bot, const CRefAIPattern& pattern, Brain& brain) {
    const Fighter* target = ChooseTarget(bot, pattern);
    const CBattleEquipInfo* weapon = ChooseWeapon(bot, pattern);
    if (!target || !weapon || target->protectedUntil > m_now) return;
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon->ID);
    const bool isBlow = row && row->WeaponType == MELEE, isThrown = row && row->WeaponType == THROWN;
    if (weapon->ID != bot.weaponID) ChangeWeapon(bot, weapon->ID);

    Shot shot{.bot = bot.PID, .attack = ++brain.attack, .weaponID = weapon->ID, .target = target->PID};
    shot.Choose(pattern);
    // This shot has no target, which keeps Choose from changing it below and sends Strike to the
    // box.
    if (!m_boxes.empty() && !isBlow && !isThrown && Chance(1, BOX_CHANCE))
        shot = {.bot = bot.PID,
                .attack = brain.attack,
                .weaponID = weapon->ID,
                .box = m_boxes.begin()->first,
                .height = BOX};

    double at = Random::Int(pattern.AimingMinTime, pattern.AimingMaxTime) * 0.001;
    if (isBlow) {  // first drive there
        Drive(bot, brain, target->x, target->z, float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::RushSpeed)));
        brain.prey = target->PID;
        // The drive takes the place of the drawn aiming time, so the blow falls when he gets
        // there.
        at = (brain.arrival - m_now).TotalSeconds();
        brain.arrival = After(brain.arrival, 0.2);  // and stay for the blow
    }
    // A time of 1 second gives aims at 0, 0.3, 0.6 and 0.9. Each keeps its own copy of the first
    // shot, so the aim shows what that shot will strike.
    for (double seconds = 0; seconds < at; seconds += AIM_SECONDS)
        Later(seconds, [this, shot, isFirst = seconds == 0] {
            Fighter& shooter = *Find(shot.bot);
            if (IsFighting() && shooter.IsAlive() && m_brains[shot.bot].attack == shot.attack)
                Aim(shooter, shot.weaponID, DirectionOf(shot), isFirst);
        });
    const double pause = (row ? std::max(row->ShootingDelay, 400) : 1000) * 0.001;
    const int shots = isBlow || isThrown ? 1 : VOLLEY;
    for (int i = 0; i < shots; ++i, at += pause) {
        Later(at, [this, shot] { Shoot(shot); });
        // Chosen after the shot was copied into its call, so it applies to the next one.
        if (shot.target) shot.Choose(pattern);
    }
    // at is now one pause after the last shot: from 1 second with pauses of 0.5, shots come at 1,
    // 1.5 and 2, and the thought at 2.5.
    brain.nextThought = After(m_now, at);
}

void Battle::Shoot(const Shot& shot) {
    Fighter& bot = *Find(shot.bot);
    // The shot was planned earlier: he may have died, raised his shield or begun something else
    // since.
    if (!IsFighting() || !bot.IsAlive() || bot.isShieldUp || m_brains[shot.bot].attack != shot.attack) return;
    Fire(bot, shot.weaponID, DirectionOf(shot));
    const CRefWeapon* row = DataManager::GetRefWeapon(shot.weaponID);
    const bool isBlow = row && row->WeaponType == MELEE;
    Shot fired = shot;
    if (const Fighter* target = Find(shot.target)) {
        // Comes after Fire, so that a miss is still seen. A blow reaches up to 63 units here,
        // since the target may have driven on.
        if (shot.slot == EEquipSlot::None || (isBlow && Distance(bot, *target) > REACH * 1.5f)) return;
        // Keeps where the target was when the shot left; Strike compares it with where he is then.
        fired.x = target->x, fired.z = target->z;
    }
    Later(isBlow ? 0.1 : FLIGHT_SECONDS, [=, this] { Strike(fired); });
}

void Battle::Strike(const Shot& shot) {
    Fighter& from = *Find(shot.bot);
    // Must come first, because a shot at a box has no target to look up.
    if (shot.box) return HitBox(from, shot.box);
    Fighter& to = *Find(shot.target);
    if (std::hypot(to.x - shot.x, to.z - shot.z) > DODGED) return;
    CBattleEquipInfo* weapon = from.FindEquip(shot.weaponID);
    // A raised shield takes the hit, whatever part was chosen. Without equipment in that slot
    // nothing is struck.
    const CBattleEquipInfo* struck = to.EquipIn(to.isShieldUp ? EEquipSlot::Shield : shot.slot);
    if (!IsFighting() || !weapon || !struck) return;
    const CRefWeapon* row = DataManager::GetRefWeapon(shot.weaponID);
    // 8 projectiles give int(4.8) = 4 hits, each with its own call of Hurt; even a single
    // projectile gives one.
    const int all = row ? row->ShootingCount * row->ConsecutiveCount : 1;
    for (int i = 0; i < std::max(1, int(float(all) * SPREAD)); ++i)
        Hurt(from, to, *weapon, struck->ID, int32_t(to.isShieldUp ? eDamageParts::SHIELD : shot.part),
             {0, shot.height, 0});
}

}  // namespace Practice
