// The loading screen before a fight, and the result after it.
#include "core/flag.h"
#include "core/pending.h"
#include "display_world.h"
#include "game/battle/display/ingame_result_equipment_viewer.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/rider/character_object.h"
#include "game/managers/state/account_manager.h"
#include "render/render.h"
#include "tests/game/items.h"

using CommonDefine::Team;

TEST(LoadingScreen, LeavesTheFirstRowEmptyForATeamOfTwo) {
    DisplayWorld world;
    const Ref<PanelIngameIntro> intro = world.Open<PanelIngameIntro>();
    // The two teammates must take rows 1 and 2, and row 0 stays hidden even after a third name is
    // set.
    intro->SetMyTeamIndex(2);
    intro->SetPlayer(intro->MY_TEAM, 1, "Nugget");
    intro->SetPlayer(intro->MY_TEAM, 2, "Dora");
    intro->SetPlayer(intro->MY_TEAM, 3, "One too many");
    intro->SetPlayer(!intro->MY_TEAM, 4, "Ruth");
    EXPECT_FALSE(intro->BlueTeams[0]->IsActive());
    EXPECT_TRUE(intro->BlueTeams[1]->IsActive() && intro->BlueTeams[2]->IsActive() && intro->RedTeams[0]->IsActive());
    const auto gauge = [](const Ref<Object>& row) { return row->Find("Guage")->Get<Slider>(); };
    // Only player 2 reports the end of loading, so Dora's gauge must be full while Ruth's still
    // follows the clock: after 5 of 16 seconds it is at about 0.31.
    intro->LoadingComplete(2);
    world.Run(5);
    EXPECT_FLOAT_EQ(gauge(intro->BlueTeams[2])->value, 1);
    EXPECT_NEAR(gauge(intro->RedTeams[0])->value, 5 / 16.f, 0.1f);
    world.touch.PressKey(Key::Escape);
    // Together with the first 5 seconds this makes 21, more than the 16 that the gauge needs, so
    // it must stop at 1. The panel must also have ignored the Escape key.
    world.Run(16);
    EXPECT_TRUE(intro->IsActive());
    EXPECT_FLOAT_EQ(gauge(intro->RedTeams[0])->value, 1) << "the gauge must fill by itself";
}

TEST(LoadingScreen, GaugeBlinksIfAPlayerIsLate) {
    DisplayWorld world;
    const Ref<PanelIngameIntro> intro = world.Open<PanelIngameIntro>();
    // Looks for one frame in which the green part of the gauge's colour drops below 0.9. It steps
    // the world itself, up to 30 frames, so each call also moves the loading time forward.
    const auto isBlinking = [&] {
        for (int frame = 0; frame < 30; ++frame) {
            world.Step();
            if (intro->RedTeams[0]->Find("Guage")->Get<Slider>()->foreground->tint.g < 0.9f) return true;
        }
        return false;
    };
    world.Run(15);
    // Ruth is set only after 15 seconds, but the panel's own time counts: no blinking yet, then
    // blinking after 6 more seconds.
    intro->SetPlayer(!intro->MY_TEAM, 4, "Ruth");
    EXPECT_FALSE(isBlinking());
    world.Run(6);
    EXPECT_TRUE(isBlinking());
}

class ResultWorld : public DisplayWorld {
public:
    // The player is put in team B before the result is set, so of the two scores 12 is the own
    // team's and 5 the enemy's, whichever side won. The popup is returned open, but its animations
    // still need time, so the tests run the world before they read it.
    Ref<PanelIngameResult> Show(const CBattlePlayerResultInfo& info, bool isWin = true) {
        me->RealTeam = ETeam::B;
        const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
        result->SetResultInfo(isWin, info, {{ETeam::A, 5}, {ETeam::B, 12}});
        UIPopupPanelManager::PlayPopup(result, SILENTLY);
        return result;
    }
};

TEST(Result, ShowsScoreAndRewards) {
    ResultWorld world;
    AccountManager::Instance().MatchMode = EMatchMode::CrownMode;
    // This count differs from the 8 crowns in the message on purpose. The star player's label must
    // show 7 from the battle's list, and the player's own label 8 from the message; equal numbers
    // would hide a mix-up.
    world.Battle().TeamKillDeathList[DisplayWorld::PID].Crown = 7;
    const Ref<PanelIngameResult> result = world.Show({.PlayerPID = DisplayWorld::PID,
                                                      .CrownCnt = 8,
                                                      .KillCnt = 4,
                                                      .DeadCnt = 1,
                                                      .HelpCnt = 2,
                                                      .RewardGold = 1860,
                                                      .RewardTrophy = -8,
                                                      .RewardChestID = 1,
                                                      .RewardChestSlot = 2,
                                                      .StarPlayerPID = DisplayWorld::PID});
    world.Run(4);
    // The texts also fix the number format: gold has a plus sign and a thousands separator, and a
    // loss of trophies keeps its minus sign.
    for (const auto& [field, text] : {std::pair("labelMyTeamCrownCount", "12"),
                                      {"labelEnemyTeamCrownCount", "5"},
                                      {"labelRewardGold", "+1,860"},
                                      {"labelRewardTrophy", "-8"},
                                      {"labelCrownCount", "8"},
                                      {"labelStarPlayerCrownCount", "7"},
                                      {"labelKill", "4"},
                                      {"labelDeath", "1"},
                                      {"labelHelp", "2"},
                                      {"labelPlayerID", "Nugget"},
                                      {"labelStarPlayerID", "Nugget"}})
        EXPECT_EQ(Read(FindByField(result, field)), text) << field;
    EXPECT_TRUE(result->objCrownBox->IsActive());
    EXPECT_TRUE(result->objStarPlayerBadge->IsActive());
    EXPECT_TRUE(result->objMyTeamCrownCountEffect->IsActive()) << "the winners' score must be highlighted";
    EXPECT_FALSE(result->objEnemyTeamCrownCountEffect->IsActive());
    // The chest has got slot 2, so there is nothing to offer. The slot number 255 in a later test
    // is what brings up this box.
    EXPECT_FALSE(result->objChestBoxFull->IsActive());
    Look(*world.world, "result");
}

// The ID 404 belongs to nobody in this battle, so there is no name or figure to show and the whole
// part must be hidden.
TEST(Result, ShowsNoStarPlayerWithAnUnknownID) {
    ResultWorld world;
    const Ref<PanelIngameResult> result = world.Show({.PlayerPID = DisplayWorld::PID, .StarPlayerPID = 404});
    world.Run(1);
    EXPECT_FALSE(result->objStarPlayer->IsActive());
}

TEST(Result, OffersToOpenTheChestIfNoSlotIsFree) {
    ResultWorld world;
    // The connection must exist before the tap, as the test then takes the request that the button
    // sends.
    world.Connect(EServerType::Battle);
    AccountManager::Instance().MatchMode = EMatchMode::KillMode;
    const Ref<PanelIngameResult> result = world.Show({.PlayerPID = DisplayWorld::PID,
                                                      .RewardChestID = 1,
                                                      .RewardChestSlot = 255,
                                                      .StarPlayerPID = DisplayWorld::PID},
                                                     false);
    world.Run(5);
    ASSERT_TRUE(result->objChestBoxFull->IsActive());
    EXPECT_FALSE(result->objCrownBox->IsActive()) << "the crown box must stay hidden in a match that counts kills";
    EXPECT_FALSE(FindByField(result, "sprStarPlayerCrownBG")->IsActive()) << "a star without crowns must show none";
    EXPECT_TRUE(world.touch.Tap(result->BtnChestBoxOpen));
    // One tap must send exactly one request.
    EXPECT_EQ(world.Take<CPData_OpenReserveWinChestReq>().size(), 1u);
    world.Deliver(CPData_OpenReserveWinChestAck{.ErrorCode = EErrorCode::NOT_ENOUGH_CASH});
    world.Run(0.5f);
    EXPECT_TRUE(result->BtnChestBoxOpen->IsActive()) << "the player must be able to try again after a refusal";
    // After the refusal, Escape comes before the second tap, which must reach the button again.
    // The chest is opened by the second answer alone, so the button disappears only there.
    world.touch.PressKey(Key::Escape);
    world.Run(0.5f);
    EXPECT_TRUE(world.touch.Tap(result->BtnChestBoxOpen));
    world.Deliver(CPData_OpenReserveWinChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 1}});
    EXPECT_FALSE(result->BtnChestBoxOpen->IsActive());
    EXPECT_FALSE(result->textureBoxTop->Host()->IsActive()) << "an opened chest must not look closed";
}

// Models load one after another. Without a vehicle, the rider would sit in the air.
TEST(Result, HidesTheStarPlayersFigureUntilItsVehicleIsLoaded) {
    ResultWorld world;
    AddDownloadableBundles(BuiltContent::Folder());
    const auto viewer = Object::Create("figure")->Add<IngameResultEquipmentViewer>();
    world.Step();
    viewer->Initialize({{.Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .ID = BUGGY, .Level = 1},
                        {.Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .ID = BUCKET_HELMET, .Level = 1}});
    // The rider may not exist yet, and may exist while hidden. Both count as invisible, so this
    // looks for a renderer that is really shown, not just for the object.
    const auto isRiderVisible = [&] {
        const Ref<CharacterObject> rider = viewer->Host()->Below<CharacterObject>();
        return rider && !rider->Host()->AllBelow<Renderer>(ONLY_SHOWN).empty();
    };
    int framesWithoutVehicle = 0;
    // Runs once per turn of the waiting loop and steps the world by zero seconds, so that loaded
    // models can be placed without the clock moving. It also returns true after a failure, which
    // ends the wait at once instead of repeating the same failure in each turn.
    const auto hasVehicle = [&] {
        world.world->Step(0);
        if (viewer->GetTrVehicle()) return true;
        EXPECT_FALSE(isRiderVisible()) << framesWithoutVehicle;
        ++framesWithoutVehicle;
        return HasFailure();
    };
    ASSERT_TRUE(MainThreadQueue::RunUntil(hasVehicle, 60));
    // If the vehicle were there at the first look, the check in the loop would never have run and
    // the test would prove nothing.
    EXPECT_GT(framesWithoutVehicle, 0);
    // The wait may also have ended because of a failure, so the vehicle is checked again before
    // the rider is expected to appear.
    ASSERT_TRUE(viewer->GetTrVehicle());
    world.Run(1);
    EXPECT_TRUE(isRiderVisible());
}
