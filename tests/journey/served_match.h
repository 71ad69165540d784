// Plays matches from the home screen until the player is back there. Tests can also change a match on the server.
#pragma once
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "tests/game/look.h"
#include "tests/journey/match_world.h"

class ServedMatch : public testing::Test {
protected:
    ServedMatch() { account.privacy = {}; }  // so that the game doesn't ask for consent

    bool Until(const std::function<bool()>& isDone, float seconds) { return home.Until(isDone, seconds); }
    void Run(float seconds) { home.Run(seconds); }

    // Keeps the start button free: no free chest covers it, nor the lesson that follows the first victory.
    void KeepStartButtonFree() {
        account.freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);
        account.Record(101).WinCnt = 1;
    }
    void OpenLobby() {
        AccountManager::Instance().ResourceServerURI = home.servers.lobby.addresses.lobby;
        ASSERT_TRUE(home.GoHome());
        CloseGreetings();
    }
    // Closes popups until none follows.
    void CloseGreetings() {
        const auto isHomeBlocked = [] {
            return UIPopupPanelManager::CurrentMainPopupPanel() || UIPopupPanelManager::IsActiveInputDefence();
        };
        for (int closedPopups = 0; closedPopups < 60 && Until(isHomeBlocked, 3); ++closedPopups) {
            home.touch.PressKey(Key::Escape);
            Run(1.5f);
        }
    }
    // Starts a match with this button of the home screen, and waits until the fight begins.
    void StartMatch(const Ref<Object>& button) {
        const bool isTapped = home.touch.Tap(button);
        if (!isTapped) Look(*home.world, "start-is-covered");
        ASSERT_TRUE(isTapped);
        ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
        ASSERT_TRUE(Until([] { return Phase() == CommonDefine::ePhase::GAME; }, 60));
    }
    void LeaveResultScreen() {
        const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
        ASSERT_TRUE(Until([&] { return result->IsActive(); }, 120));
        Run(5);
        ASSERT_TRUE(home.touch.Tap(result->BtnMenu));
        ASSERT_TRUE(Until([&] { return home.world->SceneName() == "main"; }, 30)) << home.world->SceneName();
        EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelBattle>()); }, 5));
    }
    static bool HasLaterDamage(int32_t weapon) {  // true if it causes fire, repeated damage or a time bomb
        using enum EEffectType;
        return std::ranges::any_of(std::array{MakeFlame, DotDamage, EquipBomb}, [&](EEffectType type) {
            return CommonDefine::GetWeaponEffectValue(weapon, 1, type).has_value();
        });
    }
    static void FillBoxes(ESupplyBoxEffectType type) {  // lets all supply boxes contain this effect
        for (const CRefSupplyBoxEffect& row : DataManager::DicRefSupplyBoxEffect()) {
            auto& changedRow = MutableRow(row);
            changedRow.ScoreHighProb = changedRow.ScoreEqualProb = changedRow.ScoreLowProb =
                ESupplyBoxEffectType(row.EffectID) == type;
        }
    }
    void BreakBox(Practice::Fighter& fighter) {
        for (int hit = 0; hit < 3; ++hit)
            Battle().Hit(fighter, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = Battle().FirstBoxID()});
    }
    Practice::Battle& Battle() { return *home.servers.battles.Find(home.servers.roomID); }
    static CommonDefine::ePhase Phase() {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return phases ? phases->Phase : CommonDefine::ePhase::INTRO;
    }

    UndrawnMatch home;
    Practice::Account& account = home.Account();
};
