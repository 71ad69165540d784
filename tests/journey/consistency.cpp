// Compares the battle server's state with what the client shows, while a player acting at random uses weapons, blocks,
// dodges, helps teammates, loses the connection and dies in any arena. The test fails if a difference lasts longer than
// messages and clips take, or if the button of a weapon or of the shield does nothing.
//
//     SEED=7 MATCHES=100 build/test_journey --gtest_filter='Consistency.*'
//     SEED=7 FIRST=42 MATCHES=1 build/test_journey ...                       repeats one match
#include <cstdlib>
#include <random>

#include "core/flag.h"
#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/supply_box.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/foundation/utility_shapes.h"
#include "game/rules/positions.h"
#include "tests/game/game_tables.h"
#include "tests/journey/served_match.h"
#include "tests/platform/env_number.h"

namespace {

using CommonDefine::eCombatType, CommonDefine::eState;
using Practice::Fighter;

class CheckLog {  // reports conditions that have been false for too long
public:
    // Watch sets this before each round of comparisons and nothing else moves it on, so CanAct and
    // Report see the time of the last round, not the exact present.
    double now = 0;  // seconds into the fight
    std::string failures;

    // The text of the condition is the key of its check, and the changing note stays out of the
    // key, or each new value would start a new check. One moment of agreement resets the clock and
    // allows another report. With a check every 0.25 s and maxDelay 1, a condition last met at
    // 10.0 s is still tolerated at 11.0 s and is reported once at 11.25 s.
    void Expect(bool isMet, const std::string& condition, double maxDelay = 1, const std::string& note = "") {
        Check& check = m_checks[condition];
        // The time without checks says nothing about the condition, so the delay begins anew.
        // Callers use this when they skip checks, such as after a death or during an outage. The
        // interval between two calls of Watch must therefore stay below 0.6 s, or no difference
        // would ever be reported.
        const bool wasPaused = now - check.lastCheckTime > 0.6;  // not checked for a while
        if (isMet || wasPaused) check = {.lastMetTime = now};
        check.lastCheckTime = now;
        if (!isMet && now - check.lastMetTime > maxDelay && !std::exchange(check.isReported, true))
            Report(condition + note);
    }
    // Both values must have the same type, because T is deduced from both; hence the casts and the
    // conversions to text in the callers.
    template <class T>
    void Compare(const T& server, const T& client, const std::string& condition, double maxDelay = 1) {
        Expect(server == client, condition, maxDelay, Format(": {0}, but {1} is shown", server, client));
    }
    // Writes at once, without a delay or a memory of earlier reports, so Try lists each failed
    // action separately.
    void Report(const std::string& failure) { failures += Format("{0:0.0} s: {1}\n", now, failure); }

private:
    struct Check {
        double lastCheckTime = 0, lastMetTime = 0;
        bool isReported = false;
    };
    // One entry for each condition text. Play replaces the whole log, so that no delay or report
    // is carried from one match into the next.
    std::map<std::string, Check> m_checks;
};

// Play prepares the account, starts a match and calls ActAtRandom until there is a result. The
// actions let time pass with Run, and meanwhile the layout event calls Watch, which compares the
// server's Battle() with GameManager and feeds m_log. Differences are therefore also seen in the
// middle of an action. Both sides share m_log.now, m_lastDeathTime and m_isRecovering: Watch keeps
// the first two, CanAct reads them, and LoseConnection sets the third to silence Watch.
class Consistency : public ServedMatch {
protected:
    Consistency() {
        AddDownloadableBundles(BuiltContent::Folder());
        TakeChestsAway();
        MutableRow(DataManager::GetRefArena(101)).PlayingTime = 120;
        account.maxArena = 103;
        account.Record(101).WinCnt = 1;  // else the first victory would open a lesson on chests
        // The earlier OpenRoom is captured before the assignment replaces it, and the new one
        // calls it. Fighters without an account get random weapons here; the player's own come
        // from the account, which Play has filled.
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            // Seeding comes before the room is opened, so that what is drawn while opening it is
            // the same when a match is repeated.
            Random::Seed(m_seed);
            const int64_t roomID = open(players, arena, mode);
            for (auto& fighter : home.servers.battles.Find(roomID)->fighters)
                if (!fighter->account) Arm(fighter->equips, fighter->weaponID);
            return roomID;
        };
    }

    // -- random numbers and weapons
    int Roll(int sides) { return int(m_dice() % unsigned(sides)); }
    // The list must not be empty, since Roll(0) would divide by zero.
    template <class T>
    T PickOneOf(const std::vector<T>& choices) {
        return choices[size_t(Roll(int(choices.size())))];
    }
    using ThrownWeapons = Flag<struct ThrownTag>;
    static constexpr ThrownWeapons THROWN_WEAPONS = true;
    // Weapons for the hand are the types below Throw; a type above Throw is in neither list. The
    // dice choose a position in the table, so a changed table gives other weapons for the same
    // seed.
    int32_t RandomWeaponID(ThrownWeapons isThrown = false) {
        std::vector<int32_t> weapons;
        for (const CRefWeapon& row : DataManager::DicRefWeapon())
            if (isThrown ? row.WeaponType == int(EWeaponType::Throw) : row.WeaponType < int(EWeaponType::Throw))
                weapons.push_back(row.ID);
        return PickOneOf(weapons);
    }
    // The order of the three entries matters, because Arm takes the third from the end as the
    // weapon in the hand. Braces evaluate their elements from left to right, so the dice are
    // rolled in a fixed order and a seed gives the same weapons again.
    std::vector<CEquipInfo> RandomWeapons() {
        const int32_t firstID = RandomWeaponID();
        // Starting with the same ID forces at least one draw; the loop then repeats until the two
        // weapons differ, which needs two or more weapons for the hand in the table.
        int32_t secondID = firstID;
        while (secondID == firstID) secondID = RandomWeaponID();
        return {{firstID, EEquipType::Weapon, EEquipSlot::Weapon1, 1 + Roll(6), 0},
                {secondID, EEquipType::Weapon, EEquipSlot::Weapon2, 1 + Roll(6), 0},
                {RandomWeaponID(THROWN_WEAPONS), EEquipType::Weapon, EEquipSlot::ThrowWeapon, 1, 10}};
    }
    // Replaces the weapons and keeps other equipment such as the shield and the helmet.
    void Arm(std::vector<CBattleEquipInfo>& equips, int32_t& weaponID) {
        std::erase_if(equips, [](const CBattleEquipInfo& equip) { return equip.Type == EEquipType::Weapon; });
        for (const CBattleEquipInfo& equip : Practice::BattleEquips(RandomWeapons())) equips.push_back(equip);
        // The new weapons are the last three entries, the first of them for Weapon1. With four
        // other items there are seven entries, and index 4 is that weapon.
        weaponID = equips[equips.size() - 3].ID;
    }

    // -- comparison of server and client
    static bool IsFighting() {
        // The existence of the manager is tested first, so that the later terms are not evaluated
        // without one.
        return GameManager::Instance_noneCreate() && Phase() == CommonDefine::ePhase::GAME &&
               !GameManager::Instance().IsFinish();
    }
    // Runs within Run, by the layout event that the test registers. During an outage the two sides
    // must differ, so nothing is compared; that lasts at least 2.8 s, more than the 0.6 s after
    // which each check starts afresh.
    void Watch() {
        if (!IsFighting() || m_isRecovering) return;
        m_log.now = (home.now - m_beginTime).TotalSeconds();
        // Moves on as long as the player is dead, so that CanAct measures its two seconds from the
        // end of death and not from its beginning.
        if (GameManager::Instance().Player->IsDeath) m_lastDeathTime = m_log.now;
        for (auto& fighter : Battle().fighters) {
            const Ref<NetworkPlayer> player = GameManager::Instance().FindPlayer(fighter->PID);
            // The tag becomes part of the condition's key. The slot, as in "enemy's 3 health",
            // keeps the fighters' delays apart; without it one healthy enemy would reset the check
            // of another.
            const std::string tag = player->IsMy() ? "own " : (player->IsEnemy() ? "enemy's " : "mate's ");
            WatchLife(*fighter, *player, tag + (player->IsMy() ? "" : std::to_string(fighter->slot) + " "));
        }
        WatchScore(Battle(), GameManager::Instance());
        WatchHands(*Battle().Find(account.PID), GameManager::Instance());
        WatchCamera(GameManager::Instance());
        ++m_comparisonCount;
    }

    void WatchLife(Fighter& fighter, NetworkPlayer& player, const std::string& tag) {
        const bool isOnFoot = fighter.state == EBattlePlayerState::Escape;
        m_log.Compare(!fighter.IsAlive(), player.IsDeath, tag + "death");
        m_log.Expect(player.State() != eState::CELEMONY && player.State() != eState::PULL, tag + "taunt has no end", 6);
        // If either side holds the fighter for dead, the other comparisons would only repeat the
        // difference in "death". Leaving them out for more than 0.6 s also gives them a fresh
        // delay when the fighter returns.
        if (!fighter.IsAlive() || player.IsDeath)
            return m_log.Expect(!fighter.isShieldUp && !player.IsShield, tag + "shield is up after death");
        m_log.Compare(isOnFoot, player.IsRunning, tag + "escape");
        m_log.Compare(fighter.hp, player.CharHP.HP, tag + "health");
        m_log.Compare(fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability), player.ShieldHP.HP,
                      tag + "shield's strength");
        m_log.Compare(fighter.isShieldUp, player.IsShield, tag + "raised shield", 3);  // 3 s: a breaking shield's clip
        m_log.Compare(fighter.protectedUntil > home.now, player.IsInvincibility(), tag + "protection");
        // The own weapon is left to WatchHands, which knows about the shield in the hand and the
        // times when the player cannot act.
        if (!player.IsMy()) {
            m_log.Compare(fighter.weaponID, player.CurrWeapon() ? player.CurrWeapon()->ID() : 0, tag + "weapon");
            m_log.Expect(player.IsActiveCurrWeapon(), tag + "weapon is hidden");
            m_log.Expect(player.Character->Motion->IsPlaying(player.Character->LastAnim()), tag + "rider is frozen", 1,
                         " after " + player.Character->LastAnim());
        }
        // A vehicle that has no such child counts as not burning, the same as one whose effect is
        // inactive.
        const Ref<Object> fire = Utility::FindChildByName(player.Vehicle->Host(), "Effect_Burning");
        m_log.Compare(fighter.status.Has(EEffectType::MakeFlame, home.now), fire && fire->IsActive(), tag + "fire");
        WatchPlace(fighter, *player.Vehicle, tag);

        const Ref<UIIngameProfile> badge = PanelIngameProfile::Instance().Get(fighter.PID);
        const auto isShown = [](const Ref<Object>& mark) { return mark && mark->IsActiveSelf(); };
        // This compares two parts of the client, the bar and the player's health; that the health
        // matches the server is checked above.
        m_log.Expect(std::abs(badge->m_hpBar->value - player.HpRate()) < 0.01f, tag + "bar");
        m_log.Expect(!isShown(FindByField(badge, "m_labelTakeOff")), tag + "mark of a pull stays", 10);
        m_log.Expect(!isShown(badge->objHelpTeamGauge), tag + "help has no end", 12);
        if (player.IsMy())
            m_log.Compare(player.IsStun() || player.IsFetter(), isShown(badge->m_stunGaugeObject), tag + "stun gauge");
        else
            m_log.Compare(fighter.crowns > 0 ? std::to_string(fighter.crowns) : "",
                          isShown(badge->Crown) ? badge->LabelCrown->text : "", tag + "crowns");
    }
    // The server learns the player's position late, and the client shows other vehicles late. The late position must be
    // on the vehicle's recent path. A vehicle that stops may have gone on for 0.2 s after its last report.
    void WatchPlace(const Fighter& fighter, const VehicleObject& vehicle, const std::string& tag) {
        // The server's coordinates are converted as the client does it, with the mirrored arena in
        // mind, and height is left out on both sides.
        const Vector3 serverPlace =
            Utility::ConvertNetPos({fighter.x, 0, fighter.z}, GameManager::Instance().IsArenaMirrored());
        const Vector3 at{vehicle.CurrPos().x, 0, vehicle.CurrPos().z};
        const bool isOwn = vehicle.Player->IsMy();
        const Vector3 latePlace = isOwn ? serverPlace : at;
        std::deque<Vector3>& trail = m_trails[fighter.PID];
        // The trail belongs to the side that is ahead: the client for the own vehicle, the server
        // for the others. The place from the other side is then looked for on it.
        trail.push_back(isOwn ? at : serverPlace);
        // Four points make three segments, so the trail covers the last three intervals between
        // comparisons. A longer one would tolerate a greater lag.
        if (trail.size() > 4) trail.pop_front();
        // The direct distance is the starting value, as the first comparison has one point and no
        // segment yet.
        float deviation = distance(at, serverPlace);
        for (size_t i = 1; i < trail.size(); ++i) {
            const Vector3 segment = trail[i] - trail[i - 1];
            // Finds the nearest point of the segment; clamping keeps it between the ends, and 0.01
            // avoids a division by zero for a standing vehicle. For a segment from (0, 0, 0) to
            // (10, 0, 0) and a late place (4, 0, 3) the ratio is 40 / 100 = 0.4, the nearest point
            // (4, 0, 0) and the deviation 3.
            const float ratio =
                std::clamp(dot(latePlace - trail[i - 1], segment) / std::max(0.01f, dot(segment, segment)), 0.f, 1.f);
            deviation = std::min(deviation, distance(latePlace, trail[i - 1] + segment * ratio));
        }
        m_log.Expect(deviation < 18, tag + "place", 1.5, Format(" is {0:0} away", deviation));
        // The exchange returns the previous place and stores the new one in the same step. Any
        // movement at all meets the condition, so only six seconds on exactly one spot are
        // reported.
        if (fighter.account && fighter.state == EBattlePlayerState::Battle)
            m_log.Expect(distance(at, std::exchange(m_lastOwnPlace, at)) > 0, tag + "vehicle stands still", 6);
    }

    void WatchScore(Practice::Battle& battle, GameManager& game) {
        int32_t ownScore = 0, otherScore = 0;
        for (auto& fighter : battle.fighters) {
            // In crown mode a team scores its own crowns, otherwise the deaths of its opponents.
            // In kill mode an enemy with 3 deaths has isOwn false and isCrownMode false; these are
            // equal, so the 3 go to the own score.
            const bool isOwn = fighter->team == game.Player->RealTeam,
                       isCrownMode = battle.mode == EMatchMode::CrownMode;
            (isOwn == isCrownMode ? ownScore : otherScore) += isCrownMode ? fighter->crowns : fighter->deaths;
        }
        const BattleCounters::CounterWidgets& counters = game.PanelIngameUI()->counters;
        m_log.Compare(std::to_string(ownScore), counters.m_teamKillCount->text, "own score");
        m_log.Compare(std::to_string(otherScore), counters.m_enemyKilCount->text, "other score");
        const double secondsLeft = (battle.EndTime() - home.now).TotalSeconds();
        // The clock is compared in this phase alone; in others the check pauses.
        if (battle.phase == Practice::Battle::EPhase::Fighting)
            m_log.Expect(std::abs(secondsLeft - game.GameTime) < 1, "clock", 1,
                         Format(" shows {0}, not {1}", game.GameTime, secondsLeft));
        m_log.Compare(int64_t(battle.BoxCount()),
                      int64_t(std::ranges::count_if(game.GetSupplyBoxes(), [](auto& b) { return b->_activeSelf(); })),
                      "boxes", 4);
    }

    void WatchHands(Fighter& me, GameManager& game) {
        const NetworkPlayer& player = *game.Player;
        const PanelIngame& display = *game.PanelIngameUI();
        const WeaponSystem& weapons = *game.hands.m_weaponSystem;
        const eCombatType heldSlot = weapons.CurrWeaponIndex();
        // While the player is dead, stunned, pulled or on foot, hands and buttons may rightly
        // differ, so the checks below pause and begin anew afterwards.
        if (!CanAct()) return;
        m_log.Compare(int(heldSlot == eCombatType::SHIELD), int(player.IsShield), "shield in the hand");
        // With the shield in the hand the current index is SHIELD and names no weapon, so there is
        // nothing to compare with the server's weaponID.
        if (heldSlot < eCombatType::SHIELD) m_log.Compare(me.weaponID, game.m_weapon->ID(), "own weapon", 2);
        m_log.Expect(game.m_weapon->_activeInHierarchy(), "own weapon is hidden", 2);
        // The client's gauge is capped before the comparison, so 104 counts as 100, and a fraction
        // of the server's value is cut off.
        m_log.Compare(int(me.dodgeGauge), std::min(100, player.DodgeGauge()), "dodge gauge", 1.5);
        m_log.Compare(player.HpRate() < 0.3f, display.overlays.m_hpWarning->IsActiveSelf(), "warning of low health");
        // Relies on a thrown weapon being equipped, which RandomWeapons ensures for each match.
        const int32_t bombs = me.EquipIn(EEquipSlot::ThrowWeapon)->UsableCount;
        m_log.Compare(bombs, weapons.GetWeapon(eCombatType::WEAPON_3)->UsingLimitCount(), "bombs");
        m_log.Compare(bombs ? Format("x{0}", bombs) : "", display.buttons.m_buttons[2].count->text, "number of bombs");
        const bool isBoosted = std::ranges::any_of(me.boosts, [this](auto& boost) { return boost.end > home.now; });
        // Works in one direction only: a boost needs a visible timer, but a timer without a boost
        // is not reported.
        m_log.Expect(!isBoosted || std::ranges::any_of(display.buffs.m_itemTimers,
                                                       [](auto& timer) { return timer.go->IsActiveSelf(); }),
                     "boost without a timer");
        const float fov = CameraManager::Instance().Cam()->fieldOfView;
        // Aiming narrows the view. With a normal field of view of 60, a weapon waiting to shoot
        // must bring it below 58.
        m_log.Expect(game.m_weapon->state() != Weapon::State::SHOOTWAIT || fov < m_normalFov - 2, "aim is lost", 1,
                     Format(" with {0}", game.m_weapon->Host()->name));
        const bool isCircleShown = FindByField(game.hands.m_arm, "m_targetCircleEffect")->IsActive();
        m_log.Expect(!isCircleShown || heldSlot == eCombatType::WEAPON_3, "target circle without a thrown weapon");
        const Ref<AudioSource>& sound = game.m_weapon->m_audioSource;
        // The clip must be looping, playing and the one listed for PULL; a sound that simply fades
        // out after a shot does not count. The audio source may be null, and then there is no such
        // sound.
        const bool hasDrawSound = std::ranges::any_of(game.m_weapon->m_weaponAudio, [&](const Weapon::ClipInfo& info) {
            return info.state == Weapon::State::PULL && sound && sound->isLooping && sound->IsPlaying() &&
                   sound->clip == info.clip;
        });
        m_log.Expect(!hasDrawSound || game.m_weapon->state() != Weapon::State::IDLE,
                     "idle weapon sounds as if it were drawn");
        const bool isWeaponLocked = game.m_weapon->IsLocked();  // such as while the mind gun holds an enemy
        // The buttons have the same order as the first three values of eCombatType, so the index
        // serves for both.
        for (size_t i = 0; i < 3; ++i) {
            const BtnEquip& button = display.buttons.m_buttons[i];
            const std::string name = "button " + std::to_string(i + 1);
            const bool isShown = button.root->IsActive(), isUsable = weapons.IsPossible(eCombatType(i));
            // The two directions have different delays: a button that cannot be used may stay for
            // one second, while a missing one is excused for longer, and altogether with a scope
            // or a locked weapon.
            m_log.Expect(!isShown || isUsable, name + " is shown but unusable");
            m_log.Expect(isShown || !isUsable || game.HasScope() || isWeaponLocked, name + " is missing", 8,
                         Format(" while {0} is held", game.m_weapon->Host()->name));  // 8 s: some throws hide buttons
            // Exactly the button of the held slot must have a visible mark. With the shield in the
            // hand the marks are not checked.
            if (isShown && heldSlot < eCombatType::SHIELD)
                m_log.Compare(size_t(heldSlot) == i, button.toggle->mark->tint.a > 0.5f, name + "'s mark");
        }
        const Ref<Button>& shieldButton = display.buttons.m_shieldObject;
        const bool isShieldShown = shieldButton->IsEnabled() && shieldButton->Host()->IsActive();
        m_log.Expect(isShieldShown || player.IsShield || !player.IsPossibleShield() || isWeaponLocked,
                     "shield's button is missing", 12);
        m_log.Expect(!isShieldShown || player.IsPossibleShield(), "shield's button is shown but unusable", 2);
    }

    void WatchCamera(GameManager& game) {
        const Vector3 camera = CameraManager::Instance().CamTrans()->Position();
        // The ray starts at a height of 1000 above the camera's position to find the ground there.
        // Without a hit, such as outside the land, the condition counts as met.
        const auto ground = LandManager::Instance().RayHitPos({camera.x, 1000, camera.z});
        m_log.Expect(!ground || camera.y > ground->point.y, "the camera is below ground");
        // Tests the box around a hull, not its exact shape, and ignores hulls that are missing,
        // disabled or inactive.
        const auto containsCamera = [camera](const Ref<Renderer>& hull) {
            return hull && hull->IsEnabled() && hull->Host()->IsActive() &&
                   Utility::MakeBounds(std::vector{hull}).Contains(camera);
        };
        m_log.Expect(std::ranges::none_of(game.m_playerList,
                                          [&](const Ref<NetworkPlayer>& player) {
                                              // A vehicle that has faded to half or less may
                                              // contain the camera.
                                              return player->Alpha > 0.5f &&
                                                     std::ranges::any_of(player->Vehicle->allRendererList,
                                                                         containsCamera);
                                          }),
                     "the camera is in a vehicle", 2);
    }

    // -- random actions of the player
    bool CanAct() const {  // the player can act freely
        if (!IsFighting()) return false;
        const NetworkPlayer& player = *GameManager::Instance().Player;
        return m_log.now - m_lastDeathTime > 2 && !player.IsDeath && !player.IsRunning && !player.IsStun() &&
               player.State() != eState::PULL;
    }
    // Acts, and reports if that has no effect although the player could act freely before and after.
    void Try(const std::string& action, const std::function<void()>& act, const std::function<bool()>& hasWorked) {
        // The ability to act is read before the action and again after it, because a stun or a
        // death during the 0.2 s would explain a missing effect.
        const bool couldAct = CanAct();
        act();
        Run(0.2f);
        if (couldAct && CanAct() && !hasWorked()) m_log.Report(action + " does nothing");
    }
    // Aims at a living enemy or an active box and holds the middle of the screen for 0.1 to 2 s,
    // then waits for up to 1.1 s.
    void Shoot(GameManager& game) {
        std::vector<Vector3> targets;
        for (const Ref<NetworkPlayer>& player : game.EnemyList)
            if (!player->IsDeath) targets.push_back(player->Character->HeadPosition() - Vector3(0, float(Roll(20)), 0));
        for (const Ref<SupplyBox>& box : game.GetSupplyBoxes())
            if (box->_activeSelf()) targets.push_back(box->_position());
        // One shot in five keeps the present direction, as does a shot without targets.
        if (!targets.empty() && Roll(5)) CameraManager::Instance().LookAtPos(PickOneOf(targets));
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        Run(0.1f * float(1 + Roll(20)));
        home.touch.Release();
        Run(0.1f * float(Roll(12)));
    }
    // False near the end: if the match ended during an outage, the player would get to the lobby without a result.
    bool MayLoseConnection() {
        // The longest outage is 0.3 * 25 = 7.5 s, and 2.5 s of recovery follow, 10 s in all. This
        // limit must stay above that sum if the times in LoseConnection change.
        constexpr double MAX_SECONDS = 12;
        const Practice::Battle& battle = Battle();
        return battle.mode == EMatchMode::KillMode && battle.phase == Practice::Battle::EPhase::Fighting &&
               (battle.EndTime() - home.now).TotalSeconds() > MAX_SECONDS;
    }
    void LoseConnection() {
        // Set before the outage begins and cleared only after the recovery, since Watch runs
        // inside both calls of Run below.
        m_isRecovering = true;
        home.connection->StartOutage();
        if (Roll(4)) home.servers.battles.peers.CutConnections();  // the server notices it and drives for the player
        Run(0.3f * float(1 + Roll(25)));
        home.connection->EndOutage(Roll(2) == 0);  // resumes the session or begins a new one
        Run(2.5f);
        m_isRecovering = false;
    }
    // Performs one action and returns when it is over. The dice are rolled depending on the state
    // of the game, so a match repeats only if the game itself runs the same way.
    void ActAtRandom(GameManager& game) {
        if (!Roll(6) && MayLoseConnection()) return LoseConnection();
        const ActionButtons::ButtonWidgets& buttons = game.PanelIngameUI()->buttons;
        const auto canTap = [](const Ref<Button>& button) { return button->IsEnabled() && button->Host()->IsActive(); };
        // Takes the first visible help button with a chance of three in four. One hold in four
        // ends after 1 s instead of 3.4 s, which also tries help that is broken off.
        for (const PanelIngameProfile::ButtonHelp& help : PanelIngameProfile::Instance().btnHelps)
            if (help.button->IsActive() && Roll(3)) {
                home.touch.Hold(help.button);
                Run(Roll(4) ? 3.4f : 1);
                return home.touch.Release();
            }
        const int choice = Roll(12), slot = Roll(3);
        const Ref<Button>& dodgeButton = Roll(2) ? buttons.m_dodgeObjectL : buttons.m_dodgeObjectR;
        // If the chosen weapon has no usable button, the choice falls through to the shield, and
        // if that is not possible either, to shooting. Choices 6 to 11 shoot directly, so at least
        // half of these rolls end in a shot.
        if (choice < 2 && buttons.m_buttons[size_t(slot)].root->IsActive() &&
            game.hands.m_weaponSystem->IsPossible(eCombatType(slot))) {
            Try(
                "weapon's button", [&] { home.touch.Tap(buttons.m_buttons[size_t(slot)].button); },
                [&] {  // a shot may have hidden the buttons during the touch
                    return int(game.hands.m_weaponSystem->CurrWeaponIndex()) == slot ||
                           !buttons.m_buttons[size_t(slot)].root->IsActive();
                });
        } else if (choice < 4 && canTap(buttons.m_shieldObject)) {
            Try(
                "shield's button", [&] { home.touch.Hold(buttons.m_shieldObject->Host()); },
                [&] { return game.Player->IsShield; });
            Run(0.1f * float(Roll(50)));
            // The finger is lifted even if the shield did not go up, or the touch would still be
            // held during the next action.
            Try(
                "letting the shield go", [&] { home.touch.Release(); }, [&] { return !game.Player->IsShield; });
        } else if (choice == 4 && canTap(dodgeButton)) {
            home.touch.Tap(dodgeButton->Host());
        } else if (choice == 5) {
            Run(float(Roll(8)));
        } else {
            Shoot(game);
        }
    }

    void Play(int match) {
        // Each match has a seed of its own: SEED=7 with match 42 gives 7042. That is why FIRST=42
        // repeats the match without the 42 before it. Numbers from 1000 on would run into the
        // seeds of the next SEED.
        m_seed = unsigned(EnvNumber("SEED", 1) * 1000 + match);
        m_dice.seed(m_seed);
        m_log = {};
        m_trails.clear();
        // With the last death at 0, CanAct also holds back during the first two seconds of the
        // fight.
        m_lastDeathTime = m_comparisonCount = 0;
        const Ref<PanelBattle> screen = PrefabManager::Get<PanelBattle>();
        // Two taps to the left lead to the first of the three arenas wherever the last match left
        // the screen, then 0 to 2 taps lead to the right. For arena = 1 the taps are left, left,
        // right.
        for (int step = -2, arena = Roll(3); step < arena; ++step) {
            home.touch.Tap(step < 0 ? screen->BtnArrowLeft : screen->BtnArrowRight);
            Run(0.5f);
        }
        // Old weapons go first, otherwise each match would add three more to the account.
        std::erase_if(account.equips, [](const CEquipInfo& equip) { return equip.Type == EEquipType::Weapon; });
        for (const CEquipInfo& weapon : RandomWeapons()) account.equips.push_back(weapon);
        account.gold = 10000;  // enough for the entry fee
        account.streak = account.losses = 0;
        for (const int32_t id : {101, 102, 103})
            account.Record(id) = {.ArenaID = id, .Trophy = 150, .PlayCnt = 1, .WinCnt = 1};  // the same in each match
        const Ref<Object>& startButton = Roll(2) ? screen->BtnStartSelectKill : screen->BtnStartSelectCrown;
        // The chosen mode may have no visible button in this arena; then the plain start button is
        // used.
        StartMatch(startButton->IsActive() ? startButton : screen->BtnStartKill);
        // A failed ASSERT leaves only the function it stands in, so Play has to stop here itself.
        if (HasFatalFailure()) return;
        m_beginTime = home.now;
        m_normalFov = CameraManager::Instance().Cam()->fieldOfView;
        // The seed is set once more, so that the fight does not depend on how many numbers were
        // drawn while the match was loading.
        Random::Seed(m_seed);
        while (!home.Result()) {
            if (IsFighting())
                ActAtRandom(GameManager::Instance());
            else
                Run(0.5f);
        }
        // Done before the lobby returns, so that no chest is ready when the next match is to be
        // started.
        TakeChestsAway();
        LeaveResultScreen();
        CloseGreetings();
    }
    void TakeChestsAway() {  // a free chest would cover the start button
        const DateTime farFuture = home.now + TimeSpan::OfSeconds(1e6);
        account.freeChests = {.nextCharge = farFuture};
        account.killChest = {.nextRefresh = farFuture};
    }
    // Counts components rather than objects, so a component left on a lasting object is noticed
    // too.
    size_t CountObjects() const {
        size_t count = 0;
        for (const Ref<Object>& root : home.world->Roots()) count += root->AllBelow<Component>().size();
        return count;
    }

    CheckLog m_log;
    std::mt19937 m_dice;
    // Set by Play and read by the OpenRoom function, which runs later, while the match starts.
    unsigned m_seed = 0;
    bool m_isRecovering = false;  // from an outage
    DateTime m_beginTime;
    int m_comparisonCount = 0;
    double m_lastDeathTime = 0;  // when the player was last dead
    float m_normalFov = 0;       // field of view without aiming
    Vector3 m_lastOwnPlace;
    // At most four places for each PID, the newest last; see WatchPlace for whose places they are.
    std::map<int64_t, std::deque<Vector3>> m_trails;
};

TEST_F(Consistency, ServerAndClientAgreeDuringRandomPlay) {
    OpenLobby();
    // The handler stays registered for the whole test and keeps its own frame counter across
    // matches; Watch itself decides whether there is anything to compare.
    home.world->OnLayout.Add(nullptr, [this, frame = 0](float) mutable {
        if (++frame % 15 == 0) Watch();
    });
    size_t maxObjects = 0;
    for (int match = EnvNumber("FIRST", 0), end = match + EnvNumber("MATCHES", 12); match < end; ++match) {
        Play(match);
        ASSERT_FALSE(HasFatalFailure()) << "in match " << match;
        EXPECT_EQ(m_log.failures, "") << "SEED=" << EnvNumber("SEED", 1) << " FIRST=" << match << " MATCHES=1";
        // Without this, a match in which Watch hardly ever ran would pass with an empty log.
        EXPECT_GT(m_comparisonCount, 50);
        const size_t objectCount = CountObjects();
        // The first match sets the limit for the others, with room for 200 more. It is not raised
        // later, so small leaks add up: 20 components left by each match make 220 after eleven
        // more matches and fail the test.
        if (!maxObjects) maxObjects = objectCount + 200;
        EXPECT_LT(objectCount, maxObjects) << "matches must leave no objects behind";
    }
}

}  // namespace
