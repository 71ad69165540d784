// Plays matches against the practice server. Tests rewards, teammates, weapon effects and lost connections.
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_death.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/supply_box.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/utility_objects.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/match/panel_matching.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/intentions/sound_log.h"
#include "tests/journey/served_match.h"
#include "ui/testing.h"

namespace {

using CommonDefine::ePhase;
using Practice::Fighter;

// Plays whole matches between the client and a practice server that run side by side, and compares
// what both know. Battle() and account give the server's view, which tests change directly;
// GameManager and AccountManager give the client's. Fight prepares an arena, starts a match and
// looks up the fighters, so it must come before the use of me, mate, enemy or ownPlayer. Run and
// Until let time pass, which the client needs to hear of changes. The derived ClosedGame and
// Outage repeat this with a restarted client and a broken connection.
class Battles : public ServedMatch {
protected:
    Battles() { KeepStartButtonFree(); }
    // Starts a match of this length.
    void Fight(int32_t seconds) {
        // Has to be set before the match starts, since the length belongs to the arena's row in
        // the tables.
        MutableRow(DataManager::GetRefArena(101)).PlayingTime = seconds;
        OpenLobby();
        StartMatch(home.screen->BtnStartKill);
        // A failed ASSERT in StartMatch leaves only that function. The exception ends the calling
        // test too, which would otherwise go on without fighters.
        if (HasFatalFailure()) throw std::runtime_error("No match");
        FindFightersAndPacifyBots();
    }
    // Finds the player, a teammate and an enemy. Keeps the bots from attacking.
    void FindFightersAndPacifyBots() {
        me = Battle().Find(account.PID);
        // Each fighter found replaces the one before, so mate and enemy end up as the last of
        // their team in the list.
        for (auto& fighter : Battle().fighters) {
            if (fighter.get() == me) continue;
            (fighter->team == me->team ? mate : enemy) = fighter.get();
        }
        ownPlayer = GameManager::Instance().Player;
        // Without this, bots would change health, kills and crowns while a test counts them.
        for (auto& fighter : Battle().fighters) fighter->patternID = 0;
    }
    // Hits on the server only, with the attacker's first weapon on the victim's vehicle. The
    // client learns of it when time passes. The protection is lifted first, otherwise a hit soon
    // after a respawn could have no effect.
    void Hit(Fighter& attacker, Fighter& victim) {
        victim.protectedUntil = {};
        Battle().Hit(attacker, {.WeaponID = attacker.EquipIn(EEquipSlot::Weapon1)->ID,
                                .HitTarget = EHitTarget::Player,
                                .VictimPID = victim.PID,
                                .HitEquipID = victim.EquipIn(EEquipSlot::Vehicle)->ID,
                                .HitPos = {0, 10, 0},
                                .PartsID = 1});
    }
    // Does nothing but wait if the victim is already in this state. The hits follow each other
    // without any time in between; only the 0.2 s at the end let the client hear of them. A failed
    // ASSERT ends this function, not the test that calls it.
    void HitUntil(Fighter& attacker, Fighter& victim, EBattlePlayerState state) {
        for (int i = 0; i < 100 && victim.state != state; ++i) Hit(attacker, victim);
        ASSERT_EQ(victim.state, state);
        Run(0.2f);
    }
    void GetSuperPower() {  // call FillBoxes before the match
        // The check shoots at the boxes each time it is polled, because it isn't known in advance
        // when they appear. It succeeds once the client, not just the server, has noticed the
        // power.
        const auto hitBoxes = [&] {
            for (int32_t boxID = 1; boxID < 20; ++boxID)  // IDs that a box may have
                Battle().Hit(*me, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = boxID});
            return GameManager::Instance().IsSuperPower;
        };
        ASSERT_TRUE(Until(hitBoxes, 40));
    }
    // Leads from the server's fighter to the client's figure of the same player. Most checks
    // compare these two.
    Ref<NetworkPlayer> PlayerOf(const Fighter& fighter) { return GameManager::Instance().FindPlayer(fighter.PID); }

    // These point into the fighters of the current battle and are worthless in the next one, so
    // FindFightersAndPacifyBots must run again after each start.
    Fighter *me = nullptr, *mate = nullptr, *enemy = nullptr;
    Ref<NetworkPlayer> ownPlayer;
};

TEST_F(Battles, PayCorrectRewardsInBothModesAndForBothTeams) {
    MutableRow(DataManager::GetRefArena(102)).PlayingTime = 8;
    MutableRow(DataManager::GetRefArena(103)).UnlockTrophy = 10000;  // the lobby would select it
    account.maxArena = 102;
    // Far enough from zero that a defeat can be deducted in full.
    account.Record(102).Trophy = 40;
    account.gold = 1000;
    account.FindEquip(CROSSBOW)->Level = 10;
    OpenLobby();
    // Collects the combinations of team and mode that really occurred.
    std::set<std::pair<ETeam, EMatchMode>> playedModes;
    for (int match = 0; match < 10; ++match) {
        SCOPED_TRACE(match);
        CloseGreetings();
        const Ref<PanelBattle> screen = PrefabManager::Get<PanelBattle>();
        // A copy from before the fee is paid, against which all changes by the match are measured.
        const Practice::Account oldAccount = account;
        // Two matches for kills alternate with two for crowns: 0 and 1, 4 and 5, 8 and 9 are for
        // kills, the others for crowns.
        StartMatch(match % 4 < 2 ? screen->BtnStartSelectKill : screen->BtnStartSelectCrown);
        ASSERT_FALSE(HasFatalFailure());
        const Practice::Battle& battle = Battle();
        playedModes.emplace(Battle().Find(account.PID)->team, battle.mode);
        EXPECT_EQ(account.gold, oldAccount.gold - 50) << "the player must pay the entry fee";
        const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
        // Plays by touching the middle of the screen, 1 s on and 0.5 s off, until the result
        // appears.
        while (!result->IsActive()) {
            home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
            Run(1);
            home.touch.Release();
            Run(0.5f);
        }
        Run(5);
        // Record can't be called on a constant account, hence the cast for the copy.
        const CArenaRecordInfo record = account.Record(102),
                               oldRecord = const_cast<Practice::Account&>(oldAccount).Record(102);
        EXPECT_EQ(record.PlayCnt, oldRecord.PlayCnt + 1);
        EXPECT_EQ(AccountManager::Instance().IsWin, record.WinCnt > oldRecord.WinCnt);
        // The label carries a plus sign only for a gain: 40 to 48 trophies gives "+8", and 40 to
        // 35 gives "-5". The minus comes from the number itself.
        EXPECT_EQ(Read(FindByField(result, "labelRewardTrophy")),
                  (record.Trophy > oldRecord.Trophy ? "+" : "") + std::to_string(record.Trophy - oldRecord.Trophy));
        LeaveResultScreen();
        ASSERT_FALSE(HasFatalFailure());
        // Back in the lobby, the client's gold and cash must match the server's, including fee and
        // reward.
        EXPECT_EQ(AccountManager::Instance().Gold(), account.gold);
        EXPECT_EQ(AccountManager::Instance().Cash(), account.cash);
    }
    // Two teams times two modes. Ten matches have to bring up all four combinations.
    EXPECT_EQ(playedModes.size(), 4u);
}

TEST_F(Battles, EnemiesHealthIsHiddenUntilTheFightBegins) {
    OpenLobby();
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    // The names are gathered over the whole wait, as a health bar that flashes up for a moment is
    // already an error. Comparing with an empty set makes the report name the enemies concerned.
    std::set<std::string> enemiesWithHealth;
    EXPECT_TRUE(Until(
        [&] {
            // Asks for the manager without creating it, because the polling starts while the lobby
            // is still shown.
            if (const Ref<GameManager> battle = GameManager::Instance_noneCreate())
                for (const Ref<NetworkPlayer>& player : battle->EnemyList)
                    if (const Ref<UIIngameProfile> badge = player->UiProfile())
                        if (badge->m_hpBar->foreground->DrawnAlpha() > 0) enemiesWithHealth.insert(player->Name);
            return Phase() == ePhase::GAME;
        },
        60));
    EXPECT_EQ(enemiesWithHealth, std::set<std::string>());
}

TEST_F(Battles, EnemiesReturnWithHiddenFullHealth) {
    Fight(60);
    HitUntil(*me, *enemy, EBattlePlayerState::Dead);
    const Ref<NetworkPlayer> player = PlayerOf(*enemy);
    // Waits for both sides: the server may already have revived the enemy while the client still
    // shows him dead.
    ASSERT_TRUE(Until([&] { return enemy->IsAlive() && !player->IsDeath; }, 20));
    Run(0.5f);
    EXPECT_EQ(player->CharHP.HP, enemy->maxHP);
    // The bar must hold the full value and yet be invisible.
    EXPECT_EQ(player->UiProfile()->m_hpBar->foreground->DrawnAlpha(), 0);
}

TEST_F(Battles, TeammatesHealEachOtherAndSupplyBoxGivesSuperPower) {
    // Has to come before the match, as GetSuperPower below counts on what the boxes contain.
    FillBoxes(ESupplyBoxEffectType::SuperPower);
    Fight(60);
    // Brings the teammate into the state in which others can help, and the help button must appear
    // for it.
    HitUntil(*enemy, *mate, EBattlePlayerState::Escape);
    const Ref<PanelIngameProfile> badges = PanelIngameProfile::Instance_noneCreate();
    const Ref<Object> button = badges->btnHelps[0].button;
    ASSERT_TRUE(Until([&] { return button->IsActive(); }, 5));
    Run(1);
    const int32_t oldHealth = mate->hp;
    ASSERT_TRUE(home.touch.Hold(button));
    // The button must be held until the help is complete; 3.5 s are enough for that.
    Run(3.5f);
    home.touch.Release();
    EXPECT_GT(mate->hp, oldHealth);
    EXPECT_EQ(me->helps, 1);
    Run(0.5f);
    // The half second before lets the healed value reach the client, which must then agree with
    // the server.
    EXPECT_EQ(PlayerOf(*mate)->CharHP.HP, mate->hp);
    EXPECT_FALSE(button->IsActive());

    HitUntil(*enemy, *me, EBattlePlayerState::Escape);
    EXPECT_TRUE(ownPlayer->IsRunning);
    const int32_t lowHealth = me->hp;
    // The teammate has no client that could hold a button, so its help is reported to the server
    // directly: first the start, then the completion 3 s later.
    Battle().SetHelpState(*mate, me->PID, EHelpGaugeState::Charging);
    Run(3);
    Battle().SetHelpState(*mate, me->PID, EHelpGaugeState::Complete);
    Run(0.5f);
    EXPECT_GT(me->hp, lowHealth);
    EXPECT_EQ(ownPlayer->CharHP.HP, me->hp);

    GetSuperPower();
    Run(1);
    Look(*home.world, "super-power");
    Run(8);
    // About 9 s after the box, the power must be over.
    EXPECT_FALSE(GameManager::Instance().IsSuperPower);
}

// No weapon affects its target forever.
TEST_F(Battles, EachStatusEffectEnds) {
    // Long enough for the whole list of weapons, each of which takes more than a second.
    Fight(400);
    Run(1);
    int effects = 0;
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        // Consumables and weapons without an effect at level 1 are left out, since there is
        // nothing that could end.
        if (row.WeaponType == int(EWeaponType::Consumable) ||
            CommonDefine::GetWeaponEffectValue(DataManager::GetRefWeaponLVup(row.ID, 1)).empty())
            continue;
        SCOPED_TRACE(row.WeaponName);
        ++effects;
        // Both directions matter, because an effect on the player's own figure is shown
        // differently from one on an enemy.
        for (Fighter* attacker : {enemy, me}) {
            Fighter& victim = attacker == me ? *enemy : *me;
            // Lends the attacker the weapon, so that the server accepts a hit with it. It is taken
            // back after the four hits, before the next weapon gets its turn.
            attacker->equips.push_back(Practice::BattleEquips(
                {{.ID = row.ID, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 1, .Count = 1}})[0]);
            for (int hit = 0; hit < 4; ++hit) {
                victim.protectedUntil = {};
                // The victim must survive the four hits, because a death would clear the effects
                // that the test is about.
                victim.hp = victim.maxHP;
                const Vector3 at = PlayerOf(victim)->_position();
                Battle().Hit(*attacker, {.WeaponID = row.ID,
                                         .HitTarget = EHitTarget::Player,
                                         .VictimPID = victim.PID,
                                         .HitEquipID = victim.EquipIn(EEquipSlot::Vehicle)->ID,
                                         .HitPos = {at.x, at.y + 10, at.z},
                                         .PartsID = 1});
                Run(0.1f);
            }
            attacker->equips.pop_back();
        }
        Look(*home.world, row.WeaponAssetID);
        Run(0.5f);
        me->hp = me->maxHP;
        enemy->hp = enemy->maxHP;
    }
    // Guards against a loop that skipped nearly everything, after which the checks below would
    // prove nothing.
    EXPECT_GT(effects, 10);
    // Time for the last effects to run out. From here on, nobody is hit any more.
    Run(15);
    for (const Ref<NetworkPlayer>& player : {ownPlayer, PlayerOf(*enemy)}) {
        EXPECT_FALSE(player->IsStun());
        EXPECT_FALSE(player->IsFetter());
        // Empty entries and hidden bombs may stay in the list. Only a bomb that is still active
        // counts as stuck.
        EXPECT_TRUE(std::ranges::none_of(player->WeakenList,
                                         [](const Ref<Weaken>& bomb) { return bomb && bomb->_activeSelf(); }));
        EXPECT_FALSE(player->IsDeath);
    }
    EXPECT_TRUE(ownPlayer->IsPossibleDodge());
}

TEST_F(Battles, BatBreaksAfterHitsAndBecomesUsableAgain) {
    // Frees the second slot, so that the bat added below is the only weapon in it.
    for (CEquipInfo& equip : account.equips)
        if (equip.Slot == EEquipSlot::Weapon2) equip.Slot = EEquipSlot::None;
    account.equips.push_back({.ID = BASEBALL_BAT, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 1});
    Fight(200);
    GameManager& game = GameManager::Instance();
    ASSERT_TRUE(game.ChangeCombat(CommonDefine::eCombatType::WEAPON_2));
    Run(2);
    const Ref<Weapon> bat = game.m_weapon;
    ASSERT_EQ(bat->ID(), BASEBALL_BAT);
    // The check also refills everyone's health each time it is polled, so that nobody dies while
    // the bat is being worn out.
    const auto isBatBroken = [&] {
        for (auto& fighter : Battle().fighters) fighter->hp = fighter->maxHP;
        return me->unusableUntil[BASEBALL_BAT] > home.now;
    };
    // Several attempts, because a swing may miss. A bat that is already broken ends the loop.
    for (int attempt = 0; attempt < 8 && !isBatBroken(); ++attempt) {
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        // First the server must declare the bat broken, then the client has 2 s to notice it.
        const bool isBatUnusable = Until(isBatBroken, 6) && Until([&] { return bat->NotUse(); }, 2);
        // Catches a client that missed the break: the server would say true, while isBatUnusable
        // stayed false.
        EXPECT_EQ(isBatUnusable, isBatBroken());
        home.touch.Release();
        // A swing that began before the release may still land and break the bat.
        Until(isBatBroken, 1.5f);
    }
    ASSERT_TRUE(isBatBroken());
    Look(*home.world, "bat-burst");
    EXPECT_TRUE(Until([&] { return !isBatBroken(); }, 8));
    Run(0.2f);
    EXPECT_FALSE(bat->NotUse());
    // The client counts the hits up to the break. The count must start from zero again, or the
    // repaired bat would break too early.
    EXPECT_EQ(ownPlayer->Stack[CommonDefine::eWeaponType::BASEBALL_BAT], 0);
}

// Shoots by simulated touches. The server must register a hit by each of these weapons within eight shots.
TEST_F(Battles, EachSpecialWeaponHurtsItsTarget) {
    // Two weapons share each match, one per slot, so ten weapons need only five matches.
    constexpr std::pair<int32_t, int32_t> weaponPairs[] = {{WEAKENGUN, PHOTONCANNON},
                                                           {FIREWORK, MJOLLNIR},
                                                           {HARPOON, MINDGUN},
                                                           {VAMPIRE, FLAME_THROWER},
                                                           {MINIGUN, SPRING_PUNCH}};
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 60;
    OpenLobby();
    for (const auto& [first, second] : weaponPairs) {
        // Takes the weapons of the previous pair out of both slots. Those weapons stay in the
        // account but are no longer equipped.
        for (CEquipInfo& equip : account.equips)
            if (equip.Slot == EEquipSlot::Weapon1 || equip.Slot == EEquipSlot::Weapon2) equip.Slot = EEquipSlot::None;
        for (const auto& [id, slot] : {std::pair(first, EEquipSlot::Weapon1), std::pair(second, EEquipSlot::Weapon2)})
            account.equips.push_back({.ID = id, .Type = EEquipType::Weapon, .Slot = slot, .Level = 1});
        StartMatch(PrefabManager::Get<PanelBattle>()->BtnStartKill);
        ASSERT_FALSE(HasFatalFailure());
        FindFightersAndPacifyBots();
        // The test aims only once per shot, so the target must not drive.
        for (const EEquipStat speed : {EEquipStat::MinMoveSpeed, EEquipStat::MaxMoveSpeed})
            Practice::StatOf(*enemy->EquipIn(EEquipSlot::Vehicle), speed) = 0;
        for (const auto slot : {CommonDefine::eCombatType::WEAPON_1, CommonDefine::eCombatType::WEAPON_2}) {
            GameManager& game = GameManager::Instance();
            // A change may be refused at first, so it is tried again at each poll. If the slot is
            // already in hand, nothing is changed.
            Until([&] { return game.m_weapon->CombatType() == slot || game.ChangeCombat(slot); }, 5);
            Run(1.5f);
            SCOPED_TRACE(game.m_weapon->ID());
            // A hit on any fighter counts, not just on the one aimed at. Each poll also lifts the
            // protection, so that a shot right after a respawn isn't wasted.
            const auto hasHitFighter = [&] {
                return std::ranges::any_of(Battle().fighters, [&](auto& fighter) {
                    fighter->protectedUntil = {};
                    return std::ranges::count(fighter->attackerPIDs, me->PID) > 0;
                });
            };
            // Forgets the hits of the previous weapon, which would otherwise count for this one.
            for (auto& fighter : Battle().fighters) {
                fighter->attackerPIDs.clear();
                fighter->hp = fighter->maxHP;
            }
            for (int shot = 0; shot < 8 && !hasHitFighter(); ++shot) {
                // The offset goes down from the head by 4, 8, 12 and 16 units and then begins
                // anew, so eight shots try each height twice.
                const Vector3 offset(0, float(4 + shot % 4 * 4), 0);  // head, chest or vehicle
                CameraManager::Instance().LookAtPos(PlayerOf(*enemy)->Character->HeadPosition() - offset);
                home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
                // Even shots hold the touch for 0.3 s and odd ones for 1 s. As the height repeats
                // after four shots, each height always gets the same duration.
                Run(shot % 2 ? 1 : 0.3f);  // some weapons must be drawn first, but a long wait makes the aim worse
                home.touch.Release();
                Run(0.5f);
                Until(hasHitFighter, 2.5f);
            }
            EXPECT_TRUE(hasHitFighter());
        }
        LeaveResultScreen();
        CloseGreetings();
    }
}

// The game is restarted during a match, and doesn't return to it. The player stays in the lobby until it has ended.
TEST_F(Battles, TrophiesAreUpdatedInTheLobbyIfPlayerHasLeft) {
    account.Record(101).Trophy = 30;  // neither a victory nor a defeat reaches the limits of 0 and 50
    Fight(30);
    // Empties the server's hook for returning to a match, so that the login leads to the lobby.
    home.servers.lobby.ReopenMatch = {};
    AccountManager::Instance().LogOut();
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "title"; }, 5));
    Run(0.1f);  // the title ends the old connection
    OpenLobby();
    // Still the old value, because the match is going on without the player.
    EXPECT_EQ(account.Record(101).Trophy, 30);
    // Waits on the server's side. Only the labels below show whether the lobby has been told
    // without the player doing anything.
    ASSERT_TRUE(Until([&] { return account.Record(101).Trophy != 30; }, 60));
    Run(1);
    const std::string trophies = std::to_string(account.Record(101).Trophy);
    EXPECT_EQ(Read(FindByField(home.top, "labelTrophy")), trophies);
    EXPECT_EQ(Read(FindByField(home.screen, "labelTrophySelect")), trophies + "/50");
}

// -- a closed game

struct Absence {
    const char* name;
    EBattlePlayerState stateBefore, stateDuring;  // reached before the game is closed, and before it is started again
};

class ClosedGame : public Battles, public testing::WithParamInterface<Absence> {};

TEST_P(ClosedGame, LeadsBackIntoTheFightUnhurt) {
    Fight(90);
    // The separate hit is needed for the case in which stateBefore is Battle: HitUntil doesn't hit
    // a fighter who is already in that state, and the player would go on unhurt.
    Hit(*enemy, *me);
    HitUntil(*enemy, *me, GetParam().stateBefore);
    Run(1);  // until the server hears from the client
    // Zero if the player was dead when the game was closed.
    const int32_t oldHP = me->hp;
    home.RestartGame();
    // Hits the player while the game is closed. If the vehicle survives, the health at the return
    // must nevertheless be oldHP, so this hit may not count.
    Hit(*enemy, *me);
    HitUntil(*enemy, *me, GetParam().stateDuring);
    home.AddInstalledBundles();
    ASSERT_TRUE(home.LogInToServer());
    // Calls the server directly instead of the helper Hit, which would lift the protection that
    // this test is about. As the condition of Until, it shoots again and again during the whole
    // return.
    const auto shootAtPlayer = [&] {
        Battle().Hit(*enemy, {.WeaponID = enemy->EquipIn(EEquipSlot::Weapon1)->ID,
                              .HitTarget = EHitTarget::Player,
                              .VictimPID = me->PID,
                              .HitEquipID = me->EquipIn(EEquipSlot::Vehicle)->ID});
        return Phase() == ePhase::GAME;
    };
    home.Enter();
    ASSERT_TRUE(Until(shootAtPlayer, 8)) << "no introduction must delay the return";
    // A player who was wounded at 700 of 1000 comes back with 700. One whose vehicle was wrecked
    // or who died, before or during the absence, comes back with the full 1000.
    const bool hasLostVehicle = oldHP == 0 || GetParam().stateDuring != EBattlePlayerState::Battle;
    const int32_t expectedHP = hasLostVehicle ? me->maxHP : oldHP;
    EXPECT_EQ(me->hp, expectedHP);
    EXPECT_EQ(GameManager::Instance().Player->CharHP.HP, expectedHP);
    Run(2);
    shootAtPlayer();
    // Two seconds after the return the protection must still hold; after four it must be over, as
    // the last shot shows.
    EXPECT_EQ(me->hp, expectedHP) << "the player needs time to look around";
    Run(2);
    shootAtPlayer();
    EXPECT_LT(me->hp, expectedHP);
}
using enum EBattlePlayerState;
// "Wounded" is the only case without a lost vehicle. "ClosedWhileDead" differs from
// "KilledMeanwhile" in that the player was dead before the game was closed.
INSTANTIATE_TEST_SUITE_P(, ClosedGame,
                         testing::Values(Absence{"Wounded", Battle, Battle},
                                         Absence{"WreckedMeanwhile", Battle, Escape},
                                         Absence{"KilledMeanwhile", Battle, Dead},
                                         Absence{"ClosedWhileDead", Dead, Dead}),
                         [](const auto& absence) { return absence.param.name; });

// -- a lost connection

class Outage : public Battles, public testing::WithParamInterface<bool> {  // true: the server forgets the session
protected:
    // The time runs on for the server while the client hears nothing. The last second belongs to
    // the recovery, so a call takes a second longer than its argument.
    void LoseConnection(float seconds) {
        home.connection->StartOutage();
        Run(seconds);
        home.connection->EndOutage(GetParam());
        Run(1);
    }
    // Its ASSERT ends only this function, so callers must ask HasFatalFailure before they use the
    // fighters.
    void FightForCrowns() {
        MutableRow(DataManager::GetRefArena(102)).PlayingTime = 100;
        account.maxArena = 102;
        account.Record(102).Trophy = 100;
        OpenLobby();
        StartMatch(PrefabManager::Get<PanelBattle>()->BtnStartSelectCrown);
        ASSERT_FALSE(HasFatalFailure());
        FindFightersAndPacifyBots();
    }
    // Needed only if the session was lost. The search for a new match can begin once the lobby's
    // screen is shown again.
    void GoHome() {  // confirms the notice that the match has ended without the player
        const Ref<PanelCommonPopup> notice = UIPopupPanelManager::Instance().panelCommonPopup();
        ASSERT_TRUE(Until([&] { return notice->IsActive(); }, 5));
        Run(1);
        Look(*home.world, "outage-missed");
        ASSERT_TRUE(home.touch.Tap(FindByField(notice, "m_CenterOkBtn")));
        ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelBattle>()); }, 30));
    }
};
// Runs each Outage test twice: once with a session that goes on, and once with one that the server
// has forgotten.
INSTANTIATE_TEST_SUITE_P(, Outage, testing::Bool());

TEST_F(Battles, ADefeatDuringAnOutageStillReturnsAPartOfTheFee) {
    Fight(10);
    // One kill against nine deaths makes sure that the match is lost.
    me->kills = 1;
    me->deaths = 9;
    // Read during the match, after the fee was paid. A higher amount at the end therefore comes
    // from the part that is returned.
    const int64_t oldGold = account.gold;
    home.connection->StartOutage();
    // The server must close its side too, so that it ends the match without a connected client.
    // The rest of the test looks only at the server.
    home.servers.battles.peers.CutConnections();
    ASSERT_TRUE(Until([&] { return Battle().phase == Practice::Battle::EPhase::Over; }, 20));
    EXPECT_EQ(account.Record(101).LoseCnt, 1);
    EXPECT_GT(account.gold, oldGold);
}

// Outages during the search, before the match, in its intro, in the fight, after a death and at the end.
TEST_P(Outage, AtAnyMomentLeadsBackToMatchOrHome) {
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 30;
    OpenLobby();
    // Used for the first search and again whenever the lost session has thrown the player back to
    // the lobby. Greetings could cover the button.
    const auto startSearch = [&] {
        CloseGreetings();
        ASSERT_TRUE(home.touch.Tap(PrefabManager::Get<PanelBattle>()->BtnStartKill));
        ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelMatchFinder>()); }, 5));
    };
    const auto isMatchFound = [] { return bool(PrefabManager::Shown<PanelMatching>()); };
    const auto isInGame = [&] { return home.world->SceneName() == "game"; };
    startSearch();
    LoseConnection(1);
    if (GetParam()) startSearch();  // the server has forgotten the search
    ASSERT_TRUE(Until(isMatchFound, 20));
    LoseConnection(6);  // meanwhile the server calls all players to the match
    // With a lost session the match is gone, so the next stage of the test needs a new one. With a
    // kept session, the client simply goes on.
    if (GetParam()) {
        GoHome();
        startSearch();
    }
    ASSERT_TRUE(Until(isInGame, 30));
    LoseConnection(4);
    if (GetParam()) {
        GoHome();
        startSearch();
    }
    ASSERT_TRUE(Until([] { return Phase() == ePhase::GAME; }, 60));
    // Only now, as the matches before this one may have been abandoned, and with them their
    // fighters.
    FindFightersAndPacifyBots();
    // A return must not add teammates a second time.
    EXPECT_EQ(GameManager::Instance().TeamList.size(), 3u);

    home.connection->StartOutage();
    // This kill happens while the client is cut off, so it can show the enemy as dead only if it
    // is told of it on the return.
    HitUntil(*me, *enemy, EBattlePlayerState::Dead);
    Run(4);
    home.connection->EndOutage(GetParam());
    Run(1);
    EXPECT_TRUE(PlayerOf(*enemy)->IsDeath);
    EXPECT_EQ(ownPlayer->CharHP.HP, me->hp);
    HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    LoseConnection(2);  // while the player is dead
    ASSERT_TRUE(Until([&] { return !ownPlayer->IsDeath; }, 10));
    // The player has now killed twice and died once, which decides the match as a victory.
    HitUntil(*me, *enemy, EBattlePlayerState::Dead);

    // Longer than the rest of the match, so the end and the result fall into the outage. The
    // result screen must appear all the same.
    LoseConnection(25);
    LeaveResultScreen();
    EXPECT_EQ(account.Record(101).WinCnt, 2);
    EXPECT_EQ(AccountManager::Instance().Gold(), account.gold);
}

TEST_P(Outage, ReturningPlayerSeesCrownsAndSupplyBoxes) {
    FightForCrowns();
    ASSERT_FALSE(HasFatalFailure());
    HitUntil(*mate, *enemy, EBattlePlayerState::Dead);  // the teammate loses this crown during the outage
    // Waits until less than 77 of the 100 s are left, so that the first boxes come soon, but only
    // after the outage has begun.
    ASSERT_TRUE(Until([&] { return (Battle().EndTime() - home.now).TotalSeconds() < 77; }, 60));
    home.connection->StartOutage();
    // During the outage the player wins a crown, and the teammate loses the one from before. The
    // client must end up with 1 and 0.
    HitUntil(*me, *enemy, EBattlePlayerState::Dead);
    HitUntil(*enemy, *mate, EBattlePlayerState::Dead);
    ASSERT_TRUE(Until([&] { return Battle().FirstBoxID() > 0; }, 15));
    home.connection->EndOutage(GetParam());
    Run(1.5f);
    GameManager& game = GameManager::Instance();
    EXPECT_EQ(game.GetCrownCount(CommonDefine::Team::USER, me->PID), 1);
    EXPECT_EQ(game.GetCrownCount(CommonDefine::Team::USER, mate->PID), 0);
    // The enemy's crowns are compared with the server's count, as they depend on the kills of both
    // sides.
    EXPECT_EQ(game.GetCrownCount(CommonDefine::Team::ENEMY, enemy->PID), enemy->crowns);
    EXPECT_TRUE(std::ranges::any_of(game.GetSupplyBoxes(), [](auto& box) { return box->_activeSelf(); }));
}

TEST_P(Outage, ClientPredictsReducedDamage) {
    FillBoxes(ESupplyBoxEffectType::IncDefense);
    Fight(90);
    // The client's own estimate of what a hit by the player would take from the enemy. It must
    // agree with the loss that the server computes.
    const auto predictedLoss = [&] {
        const CBattleEquipInfo& weapon = *me->EquipIn(EEquipSlot::Weapon1);
        return PlayerOf(*enemy)->CreateDamageInfo(weapon, enemy->EquipIn(EEquipSlot::Vehicle)->ID).descreaseHP;
    };
    // Hits with full health each time, so the results can be compared with one another. It really
    // hits, whereas predictedLoss changes nothing.
    const auto healthLoss = [&] {
        enemy->hp = enemy->maxHP;
        Hit(*me, *enemy);
        return enemy->maxHP - enemy->hp;
    };
    const int32_t normalLoss = healthLoss();
    EXPECT_EQ(predictedLoss(), normalLoss);
    // First the reduction by a consumable: the server applies it, and half a second later the
    // client must reckon with it too.
    enemy->equips.push_back(
        {.Type = EEquipType::Weapon, .Slot = EEquipSlot::Consumable, .ID = FLOOR_POLISH, .Level = 1, .UsableCount = 1});
    Battle().UseConsumable(*enemy, FLOOR_POLISH);
    Run(0.5f);
    EXPECT_LT(healthLoss(), normalLoss);
    EXPECT_EQ(predictedLoss(), healthLoss());
    // Lets the consumable's effect run out before the boxes are tested, or both reductions would
    // mix.
    Run(10);
    // In the first round the client sees the effect begin and then loses the connection. In the
    // second, it can only learn of the effect on its return.
    for (const bool beginsInOutage : {false, true}) {
        SCOPED_TRACE(beginsInOutage);
        ASSERT_TRUE(Until([&] { return Battle().FirstBoxID() > 0; }, 40));
        if (beginsInOutage) home.connection->StartOutage();
        Run(0.1f);
        // Lets the enemy shoot at the first of three boxes until one is broken, which gives the
        // enemy the defence.
        while (Battle().BoxCount() == 3)
            Battle().Hit(*enemy, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = Battle().FirstBoxID()});
        Run(0.5f);
        EXPECT_LT(healthLoss(), normalLoss);
        if (!beginsInOutage) {
            EXPECT_EQ(predictedLoss(), healthLoss());
            home.connection->StartOutage();
        }
        Run(4);
        home.connection->EndOutage(GetParam());
        Run(1);
        // About 5.5 s after the box was broken, the effect is still active. Five seconds later it
        // must have ended on the client as well, so the remaining time has to survive the outage.
        EXPECT_EQ(predictedLoss(), healthLoss());
        Run(5);
        EXPECT_EQ(predictedLoss(), normalLoss);
        // The remaining boxes must vanish first. Otherwise the next round would start at once with
        // those that are left instead of three new ones.
        ASSERT_TRUE(Until([&] { return Battle().BoxCount() == 0; }, 16));
    }
}

TEST_P(Outage, EndsSuperPowerThatExpiresMeanwhile) {
    FillBoxes(ESupplyBoxEffectType::SuperPower);
    Fight(60);
    GetSuperPower();
    // With the second that LoseConnection adds, 10 s have passed, more than the power lasts.
    LoseConnection(9);
    EXPECT_FALSE(GameManager::Instance().IsSuperPower);
}

TEST_P(Outage, EndsCrownCountdownThatIsStoppedMeanwhile) {
    MutableRow(DataManager::GetRefArena(102)).CrownWinCnt = 3;
    FightForCrowns();
    ASSERT_FALSE(HasFatalFailure());
    // Two crowns here and one for the teammate's kill make the three that start the countdown.
    me->crowns = 2;
    HitUntil(*mate, *enemy, EBattlePlayerState::Dead);
    const Ref<PanelIngame> display = GameManager::Instance().PanelIngameUI();
    EXPECT_TRUE(display->IsPlayCrownCountDown());
    home.connection->StartOutage();
    // During the outage the team loses its crowns: the player's by hand, the teammate's by death.
    // The client never hears of the moment when the countdown stops.
    me->crowns = 0;
    HitUntil(*enemy, *mate, EBattlePlayerState::Dead);
    home.connection->EndOutage(GetParam());
    Run(1);
    EXPECT_FALSE(display->IsPlayCrownCountDown());
}

TEST_P(Outage, ShowsTheSecondsLeftOfCrownCountdownThatBeganMeanwhile) {
    MutableRow(DataManager::GetRefArena(102)).CrownWinCnt = 3;
    FightForCrowns();
    ASSERT_FALSE(HasFatalFailure());
    home.connection->StartOutage();
    // Both the crowns and the kill come during the outage, so the client misses the start of the
    // countdown.
    me->crowns = 2;
    HitUntil(*mate, *enemy, EBattlePlayerState::Dead);
    Run(5);
    home.connection->EndOutage(GetParam());
    Run(2);
    EXPECT_TRUE(GameManager::Instance().PanelIngameUI()->IsPlayCrownCountDown());
    // About 7 s have passed since the start: 0.2 in HitUntil, 5 in the outage and 2 afterwards.
    // Some 3 s must be left, give or take one. A client that started from the beginning would show
    // far more.
    EXPECT_NEAR(std::stoi(PanelIngameNotify::Instance().labelCrownCount->text), 3, 1);
}

TEST_P(Outage, HidesHelpButtonAndStunGaugeThatAreOutdated) {
    Fight(60);
    const PanelIngameProfile& badges = PanelIngameProfile::Instance();
    const Ref<Object> helpButton = badges.btnHelps[0].root, stunGauge = badges.userProfile->m_stunGaugeObject;
    HitUntil(*enemy, *mate, EBattlePlayerState::Escape);
    // Started on the client only, for 2 s, so that the gauge is visible when the connection
    // breaks.
    ownPlayer->StartFetter(CommonDefine::eWeaponType::PHOTONCANNON, 2);
    Run(0.5f);
    EXPECT_TRUE(helpButton->IsActive());
    EXPECT_TRUE(stunGauge->IsActive());
    home.connection->StartOutage();
    HitUntil(*enemy, *mate, EBattlePlayerState::Dead);
    // Waits until the teammate has died and returned. The client has missed both and still has the
    // old button.
    ASSERT_TRUE(Until([&] { return mate->state == EBattlePlayerState::Battle; }, 10));
    home.connection->EndOutage(GetParam());
    Run(1);
    EXPECT_FALSE(helpButton->IsActive()) << "the teammate has a new vehicle";
    EXPECT_FALSE(stunGauge->IsActive());
}

TEST_P(Outage, ShowsDeathsShieldsAndBoxEffectsThatBeganMeanwhile) {
    FillBoxes(ESupplyBoxEffectType::IncAttackPower);
    Fight(60);
    // The boxes must exist before the outage, so that only the breaking is missed and not their
    // arrival.
    ASSERT_TRUE(Until([&] { return Battle().FirstBoxID() > 0; }, 40));
    home.connection->StartOutage();
    Run(0.1f);
    BreakBox(*me);
    Battle().SetShieldUp(*enemy, true);
    HitUntil(*enemy, *mate, EBattlePlayerState::Dead);
    home.connection->EndOutage(GetParam());
    Run(1);
    // Three things that began in the outage, each of which the client must catch up on: the
    // enemy's shield, the teammate's death and the timer of the player's own effect.
    EXPECT_TRUE(PlayerOf(*enemy)->IsShield);
    EXPECT_TRUE(PlayerOf(*mate)->UiProfile()->IsDeath());
    EXPECT_TRUE(std::ranges::any_of(GameManager::Instance().PanelIngameUI()->buffs.m_itemTimers,
                                    [](const ItemTimer& timer) { return timer.go->IsActive(); }));
}

TEST_P(Outage, DoesNotStartTheMusicAgain) {
    // Starts the audio manager, so that there is music at all.
    AudioManager::Instance().Init();
    Fight(60);
    // Begins after the match has started, so the music's regular start isn't logged. What the log
    // holds afterwards comes from the outage.
    const SoundLog sounds(*home.world);
    LoseConnection(5);
    EXPECT_TRUE(std::ranges::none_of(sounds.sounds, &SoundLog::Sound::IsMusic));
}

TEST_P(Outage, ClearsStunsRopesAndBombsThatEndMeanwhile) {
    Fight(90);
    // Exchanges the enemy's first weapon, because Hit always attacks with that one. The health is
    // refilled so that the victims survive both rounds.
    const auto hitWith = [&](int32_t weapon, Fighter& victim) {
        *enemy->EquipIn(EEquipSlot::Weapon1) =
            Practice::BattleEquips({{weapon, EEquipType::Weapon, EEquipSlot::Weapon1, 1, 1}})[0];
        victim.hp = victim.maxHP;
        Hit(*enemy, victim);
    };
    // Adds up ropes, bombs and one for visible stars, so a stun, a harpoon and a bomb make three.
    // The stars may be missing or hidden, and both count as zero.
    const auto countSigns = [&] {
        const Ref<Object> stars = Utility::FindChildByName(PlayerOf(*mate)->Character->Host(), "StunStar");
        return home.world->All<HarpoonChain>().size() + home.world->All<Weaken>().size() + (stars && stars->IsActive());
    };
    // After 1 s the effects are still running and must end normally; after 9 s they have ended
    // unseen, and their signs must go too.
    for (const float seconds : {1.0f, 9.0f}) {
        SCOPED_TRACE(seconds);
        hitWith(CHAIN_GRENADE, *mate);
        hitWith(HARPOON, *me);
        hitWith(WEAKENGUN, *me);
        Run(0.2f);
        EXPECT_EQ(countSigns(), 3u);
        LoseConnection(seconds);
        EXPECT_TRUE(Until([&] { return countSigns() == 0; }, 9));
    }
}

TEST_P(Outage, LeavesOnlySupplyBoxesThatCanBeBroken) {
    home.Configure("SupplyBoxRegenCount", "3");
    Fight(130);
    // Compares the visible boxes with the server's. IDs rise, so one below the server's first ID
    // belongs to an earlier set: with a first ID of 4, a visible box 2 is a leftover. The number
    // must match as well, which reveals missing boxes and broken ones.
    const auto areShownBoxesReal = [&] {
        size_t boxCount = 0;
        for (const Ref<SupplyBox>& box : GameManager::Instance().GetSupplyBoxes()) {
            if (!box->_activeSelf()) continue;
            if (box->ID < Battle().FirstBoxID()) return false;
            ++boxCount;
        }
        return boxCount == Battle().BoxCount();
    };
    // The ASSERT leaves only the lambda. If the boxes never come, the test goes on and the checks
    // below fail too.
    const auto waitForBoxes = [&] { ASSERT_TRUE(Until([&] { return Battle().BoxCount() == 3; }, 40)); };
    waitForBoxes();
    Run(5);
    LoseConnection(16);  // the boxes disappear
    EXPECT_TRUE(Until(areShownBoxesReal, 4));
    waitForBoxes();
    Run(5);
    EXPECT_TRUE(areShownBoxesReal()) << "the next boxes must appear";
    home.connection->StartOutage();
    Run(0.1f);
    // Breaks one box unseen, so the client must remove exactly this one on its return.
    BreakBox(*mate);
    home.connection->EndOutage(GetParam());
    EXPECT_TRUE(Until(areShownBoxesReal, 4)) << "the broken box must disappear";
    home.connection->StartOutage();
    // The old set disappears and a new one arrives within the same outage. One of the new boxes is
    // broken too, so the client has to drop three, add two and leave out the third.
    ASSERT_TRUE(Until([&] { return Battle().BoxCount() == 0; }, 16));
    waitForBoxes();
    BreakBox(*mate);
    home.connection->EndOutage(GetParam());
    EXPECT_TRUE(Until(areShownBoxesReal, 8)) << "only two boxes are left of the new ones";
}

TEST_P(Outage, OffersOnlyHelpThatHeals) {
    Fight(60);
    HitUntil(*enemy, *mate, EBattlePlayerState::Escape);
    const PanelIngameProfile::ButtonHelp& button = PanelIngameProfile::Instance().btnHelps[0];
    // Sets the teammate's health to 1, holds the button for the full time and reports whether the
    // health has risen.
    const auto help = [&] {
        mate->hp = 1;
        home.touch.Hold(button.button);
        Run(3.5f);
        home.touch.Release();
        return mate->hp > 1;
    };
    EXPECT_TRUE(help());
    LoseConnection(1);
    // Two outcomes are right: the button has gone, or it is shown and really heals. What must not
    // happen is a visible button without effect.
    EXPECT_TRUE(!button.root->IsActive() || help());
}

// Without a death screen, the view counts as bright. A screen that is fading in counts only from a
// tint of more than 0.4.
static bool IsViewDark() {
    const Ref<PanelDeath> screen = PrefabManager::Shown<PanelDeath>();
    return screen && screen->spriteScreen->tint.a > 0.4f;
}

TEST_P(Outage, ShowsOwnDeathOnlyUntilTheRespawn) {
    Fight(60);
    const Ref<Object> escapeNotice = PanelIngameNotify::Instance().m_objEscape;
    home.connection->StartOutage();
    Run(0.1f);
    HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    home.connection->EndOutage(GetParam());
    // The death happened in the outage but isn't over yet, so it must still be shown.
    EXPECT_TRUE(Until(IsViewDark, 3));
    ASSERT_TRUE(Until([&] { return !ownPlayer->IsDeath; }, 10));
    home.connection->StartOutage();
    HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    // This time death and respawn both fall into the outage. The client must show neither of them
    // afterwards.
    ASSERT_TRUE(Until([&] { return me->state == EBattlePlayerState::Battle; }, 10));
    home.connection->EndOutage(GetParam());
    Run(1.5f);
    EXPECT_FALSE(IsViewDark());
    EXPECT_FALSE(escapeNotice->IsActive());
}

TEST_P(Outage, DoesNotRepeatEscapesAndKills) {
    Fight(60);
    const Ref<Object> escapeNotice = PanelIngameNotify::Instance().m_objEscape;
    HitUntil(*enemy, *me, EBattlePlayerState::Escape);
    // The notice must have gone by itself first. Only then does its appearance after the outage
    // mean a repetition.
    ASSERT_TRUE(Until([&] { return !escapeNotice->IsActive(); }, 5));
    home.touch.Touch({568, 300});  // aims, so that the server knows how long the player was there
    Run(0.5f);
    home.touch.Release();
    HitUntil(*enemy, *mate, EBattlePlayerState::Dead);
    Run(0.5f);
    home.connection->StartOutage();
    Run(0.5f);
    home.connection->EndOutage(GetParam());
    // Until serves as a watch here: it polls for a second, and true would mean that the notice has
    // come back.
    EXPECT_FALSE(Until([&] { return escapeNotice->IsActive(); }, 1));
    EXPECT_TRUE(ownPlayer->IsRunning);
    // The teammate's death was counted before the outage. The state sent on the return must not
    // add it again.
    EXPECT_EQ(GameManager::Instance().EnemyTotalKill(), 1);
}

TEST_P(Outage, DoesNotRepeatTheAnnouncementOfSuddenDeath) {
    // Nobody is killed, so the match is level at the end and goes into sudden death.
    Fight(16);
    const Ref<ClipPlayer> banner = PanelIngameNotify::Instance().m_suddenDeathFinish;
    ASSERT_TRUE(Until([&] { return banner->Host()->IsActive(); }, 20));
    // Lets the banner finish before the outage, so that a second appearance can be told from the
    // first.
    ASSERT_TRUE(Until([&] { return !banner->Host()->IsActive(); }, 5));
    Run(3);
    home.connection->StartOutage();
    Run(0.5f);
    home.connection->EndOutage(GetParam());
    EXPECT_FALSE(Until([&] { return banner->Host()->IsActive(); }, 1));
    // The lasting sign of sudden death must still be there, although the banner isn't repeated.
    EXPECT_TRUE(GameManager::Instance().PanelIngameUI()->counters.m_suddenDeath->IsActive());
}

TEST_P(Outage, DoesNotDarkenTheViewOfALivingPlayer) {
    Fight(60);
    home.connection->StartOutage();
    Run(1);
    home.connection->EndOutage(GetParam());
    // Watches for 3 s, as long as the death screen is given elsewhere to appear.
    EXPECT_FALSE(Until(IsViewDark, 3));
}

TEST_F(Battles, StartTheMusicOnceAfterADeathWithSuperPower) {
    AudioManager::Instance().Init();
    FillBoxes(ESupplyBoxEffectType::SuperPower);
    Fight(120);
    GetSuperPower();
    Run(2);
    // Begins when the power is already active, so only the music that starts after it is logged.
    const SoundLog sounds(*home.world);
    HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    // Long enough for both the end of the power and the respawn. Each of them could start the
    // music, but it may begin only once.
    Run(10);
    EXPECT_EQ(std::ranges::count_if(sounds.sounds, &SoundLog::Sound::IsMusic), 1);
}

// The player holds the help button until the result.
TEST_F(Battles, FinishEndsTheSoundOfHelping) {
    Fight(16);
    HitUntil(*me, *enemy, EBattlePlayerState::Dead);  // otherwise, sudden death follows
    // Looks through the sources in the whole world for the healing clip, since it doesn't matter
    // which of them plays it.
    const auto isHelpHeard = [&] {
        return std::ranges::any_of(home.world->All<AudioSource>(), [](const Ref<AudioSource>& source) {
            return std::ranges::count(source->PlayingSounds(), GameManager::Instance().effects.m_audioHeal,
                                      &AudioSource::PlayingSound::clip) > 0;
        });
    };
    // Starts late on purpose: holding takes about 3 s to complete, so the match ends in the middle
    // of the help.
    ASSERT_TRUE(Until([&] { return (Battle().EndTime() - home.now).TotalSeconds() < 3; }, 20));
    HitUntil(*enemy, *mate, EBattlePlayerState::Escape);
    Run(1);
    ASSERT_TRUE(home.touch.Hold(PanelIngameProfile::Instance().btnHelps[0].button));
    Run(0.5f);
    EXPECT_TRUE(isHelpHeard());
    ASSERT_TRUE(Until([] { return GameManager::Instance().IsFinish(); }, 5));
    Run(0.2f);
    // The finger is still down, so the silence comes from the finish and not from the release.
    EXPECT_FALSE(isHelpHeard());
    home.touch.Release();
}

// The losers' vehicles explode after the finish.
TEST_F(Battles, DarkenTheViewWhileTheOwnVehicleIsDestroyed) {
    Fight(16);
    // This death decides the match for the enemies, and it shows in passing that a normal death
    // darkens the view.
    HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    EXPECT_TRUE(Until(IsViewDark, 3));
    ASSERT_TRUE(Until([&] { return me->state == EBattlePlayerState::Battle; }, 10));
    Run(1.5f);
    // The view must be bright again before the finish, or the last check would see the darkness of
    // the first death.
    EXPECT_FALSE(IsViewDark());
    ASSERT_TRUE(Until([] { return GameManager::Instance().IsFinish(); }, 20));
    EXPECT_TRUE(Until(IsViewDark, 8)) << "the enemies have won";
}

}  // namespace
