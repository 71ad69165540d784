// Records what the player sees and hears after a victory that unlocks an arena: the result, and the lobby's rewards.
#include "core/random.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/phase_manager.h"
#include "game/refdata/data_manager.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby/seen/lobby_log.h"

namespace {

// Stages a victory in the server's own data and logs what the real screens make of it. WinMatch
// starts a match from the home screen, weakens two opponents, lets the player hit them and waits
// for the result panel. ReturnToLobby needs that panel for its first tap and then watches the
// lobby. The final comparison with the recording relies on fixed account values and a fixed random
// seed.
void PrepareAccount(Practice::Account& account) {
    ShopManager::PrevArenaID(account.offerArena);  // marks this arena's offer as shown
    account.privacy = {};
    account.gold = 12000;
    account.cash = 3400;
    account.Record(101) = {.ArenaID = 101, .Trophy = 75, .PlayCnt = 20, .WinCnt = 11, .LoseCnt = 9, .KillCnt = 30};
    account.freeChests = {.count = 0, .nextCharge = DateTime::SteadyNow() + TimeSpan::OfSeconds(5000)};
    account.killChest = {.chances = 1, .kills = 4, .nextRefresh = DateTime::SteadyNow() + TimeSpan::OfSeconds(30000)};
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 5;
}

void WinMatch(LobbyLog& log) {
    ASSERT_TRUE(log.touch.Tap(log.screen->BtnStartKill));
    const auto isFighting = [] {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return phases && phases->Phase == CommonDefine::ePhase::GAME;
    };
    ASSERT_TRUE(log.Until(isFighting, 90));
    Practice::Battle& battle = *log.servers.battles.Find(log.servers.roomID);
    Practice::Fighter& me = *battle.Find(log.Account().PID);
    me.deaths = 1;  // all numbers differ, to reveal mix-ups
    me.helps = 4;
    for (const auto& fighter : battle.fighters) {
        fighter->patternID = 0;  // keeps the bots from attacking
        // Comes after the pattern is cleared, so that teammates and spared opponents don't attack
        // either. Once the player has two kills, the other opponents stay alive.
        if (fighter->team == me.team || me.kills == 2) continue;
        // One hit point and no protection let a single hit kill, so both must be set before Hit.
        fighter->hp = 1;
        fighter->protectedUntil = {};
        battle.Hit(me, {.WeaponID = me.EquipIn(EEquipSlot::Weapon1)->ID,
                        .HitTarget = EHitTarget::Player,
                        .VictimPID = fighter->PID,
                        .HitEquipID = fighter->EquipIn(EEquipSlot::Vehicle)->ID});
    }
    // The capture copies the old function before the new one replaces it, so the wrapper can still
    // call it. Seeding here, just before saving, keeps random numbers drawn during the match from
    // changing the rewards.
    battle.SaveResult = [save = battle.SaveResult](const std::function<void()>& credit) {
        Random::Seed(7);  // chooses the rewards
        return save(credit);
    };
    ASSERT_TRUE(log.Until([] { return bool(PrefabManager::Shown<PanelIngameResult>()); }, 90));
    log.Run(5);
    log.CountTimeFromNow();
}

void ReturnToLobby(LobbyLog& log) {
    ASSERT_TRUE(log.touch.Tap(PrefabManager::Get<PanelIngameResult>()->BtnMenu));
    ASSERT_TRUE(log.Until([&] { return log.world->SceneName() == "main"; }, 30));
    log.CountTimeFromNow();
    log.Watch(12);
}

TEST(Promotion, LooksAndSoundsAsRecorded) {
    LobbyLog log;
    log.LogIn(PrepareAccount, false);
    log.Do("win a match", [&] { WinMatch(log); });
    // A failed ASSERT in WinMatch leaves only that function. This stops the test before
    // ReturnToLobby looks for a result panel that may not be there.
    ASSERT_FALSE(HasFatalFailure());
    log.Do("return to the lobby", [&] { ReturnToLobby(log); });
    while (UIPopupPanelManager::CurrentMainPopupPanel()) log.Do("back");
    log.Compare("promotion");
}

}  // namespace
