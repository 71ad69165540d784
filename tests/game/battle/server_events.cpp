/*
 * These tests deliver server messages to a running battle and check what becomes of the players
 * and the display. The tests on the ServerMessages fixture use the small arena and look mostly at
 * health, state and protection; the others use a full battle, because they need characters,
 * weapons or badges that are drawn. Messages change the state when they are delivered, but
 * animations, marks and removed objects need time, so such tests run the world before they look.
 * Order matters, since the meaning of a message can depend on the state and health left by the one
 * before.
 */
#include "core/flag.h"
#include "game/battle/display/kill_log.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/weapons/cross_bow.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/battle/arena_world.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "ui/widget.h"
#include "world/clip.h"

namespace {

// The arena starts with one enemy, player 11, at a distance of 200. DeliverState takes the same
// path as a message from the server, so the tests never set health or state directly.
class ServerMessages : public testing::Test {
protected:
    ServerMessages() { enemy = &arena.Add(11, Team::ENEMY, {0, 0, 200}); }
    void DeliverState(int64_t pid, EBattlePlayerState state, int32_t hp) {
        CPData_NotifyBattlePlayerStateInfo message;
        message.BattlePlayerStateInfo = {.PlayerPID = pid, .State = state, .HP = hp};
        arena.Deliver(message);
    }
    ArenaWorld arena;
    Ref<NetworkPlayer> enemy;
};

TEST_F(ServerMessages, UpdateThePlayersHealthAndState) {
    DeliverState(11, EBattlePlayerState::ReadyToStart, 800);
    DeliverState(11, EBattlePlayerState::Battle, 500);
    EXPECT_EQ(enemy->CharHP.HP, 500);
    DeliverState(11, EBattlePlayerState::Dead, 0);
    EXPECT_TRUE(enemy->IsDeath);
    DeliverState(11, EBattlePlayerState::Rebirth, 800);
    EXPECT_FALSE(enemy->IsDeath);
    EXPECT_TRUE(enemy->IsInvincibility());
    DeliverState(11, EBattlePlayerState::Battle, 800);  // the server sends this when the spawn protection ends
    EXPECT_FALSE(enemy->IsInvincibility());
    EXPECT_EQ(enemy->CharHP.HP, 800);
}

TEST_F(ServerMessages, AboutHealingDoNotEndSpawnProtection) {
    DeliverState(11, EBattlePlayerState::Dead, 0);
    DeliverState(11, EBattlePlayerState::Rebirth, 600);
    // The health tells the two meanings of a Battle message apart. Going from 600 to 700 is
    // healing and leaves the protection alone; the second message repeats 700, so it marks the end
    // of the spawn protection.
    DeliverState(11, EBattlePlayerState::Battle, 700);
    EXPECT_TRUE(enemy->IsInvincibility());
    // Protection is kept separately for each source. The repeated Battle message ends the one from
    // the spawn while the box still protects; that nothing is left after the box is switched off
    // proves it.
    enemy->SetInvincibility(true, NetworkPlayer::FROM_BOX);
    DeliverState(11, EBattlePlayerState::Battle, 700);
    EXPECT_TRUE(enemy->IsInvincibility());  // still protected by the supply box
    enemy->SetInvincibility(false, NetworkPlayer::FROM_BOX);
    EXPECT_FALSE(enemy->IsInvincibility());
}

TEST(Hits, MakeOnlyTheLocalPlayersVictimsFlinch) {
    BattleWorld battle;
    const NetworkPlayer &mate = battle.AddPlayer(ETeam::A), &enemy = *battle.enemy;
    // A hit can show on the rider or on the vehicle, so either animation counts.
    const auto flinches = [](const NetworkPlayer& victim) {
        return victim.Character->LastAnim().starts_with("hit") || victim.Vehicle->MotionOrigin->IsPlaying("hit_car");
    };
    // A damage message alone must not cause a flinch, not even one that names the local player as
    // the attacker. The flinch belongs to the moment when the player's own arrow strikes, as the
    // shot below shows.
    for (const int64_t attackerPID : {mate.ID, battle.me->ID}) {
        battle.Deliver(CPData_NotifyDamageInfo{
            .AttackerPID = attackerPID,
            .VictimPID = enemy.ID,
            .VictimState = EBattlePlayerState::Battle,
            .WeaponID = CROSSBOW,
            .HitEquipID = QueltoNetworkExtension::Get(enemy.EquipInfos, EEquipSlot::Armor)->ID});
        battle.Run(0.05f);
        EXPECT_FALSE(flinches(enemy));
    }
    battle.PlaceEnemy(100);
    battle.ShootAt(enemy.Character->BodyObject->Position());
    bool hasFlinched = false;
    // The animation is short and the arrow's flight time is not known, so the test looks every
    // 0.05 s for one second and remembers whether it ever saw a flinch.
    for (int step = 0; step < 20; ++step) {
        battle.Run(0.05f);
        hasFlinched |= flinches(enemy);
    }
    EXPECT_TRUE(hasFlinched);
}

TEST(Hits, ShowThePlayerWhichPartWasHit) {
    BattleWorld battle;
    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    badges.CreateTeam(), badges.EndIntro(), badges.Fight();
    const Ref<Object> root = PrefabManager::Instance().m_tfParent;
    // The result has one place per name, "x" if something below an object of that name can be
    // seen: "xx-" means the headshot sign and the head mark without the body mark.
    const auto visibleMarks = [&] {
        std::string marks;
        for (const char* name : {"m_objectHeadshot", "m_animHitHead", "m_animHitChar"})
            marks += std::ranges::any_of(root->AllBelow<Widget>(ONLY_SHOWN),
                                         [&](const Ref<Widget>& widget) {
                                             // The search climbs from the widget towards the root
                                             // until the name matches. It ends with null if no
                                             // parent has that name, and then the widget does not
                                             // count.
                                             const Object* at = widget->Host();
                                             while (at && at->name != name) at = at->ParentPointer();
                                             // Marks fade out while their objects may still be
                                             // active, so a widget counts only if it is drawn with
                                             // some opacity.
                                             return at && widget->DrawnAlpha() > 0;
                                         })
                         ? "x"
                         : "-";
        return marks;
    };
    for (const auto& [slot, marks] :
         {std::pair(EEquipSlot::Helmet, "xx-"), {EEquipSlot::Armor, "--x"}, {EEquipSlot::Vehicle, "---"}}) {
        // The pause lets the marks of the previous hit fade. Without it, the helmet's marks could
        // still be visible when the armour is checked.
        battle.Run(3);
        battle.Deliver(
            CPData_NotifyDamageInfo{.AttackerPID = battle.enemy->ID,
                                    .VictimPID = battle.me->ID,
                                    .VictimState = EBattlePlayerState::Battle,
                                    .WeaponID = CROSSBOW,
                                    .HitEquipID = QueltoNetworkExtension::Get(battle.me->EquipInfos, slot)->ID});
        battle.Run(0.2f);
        EXPECT_EQ(visibleMarks(), marks) << NameOf(slot);
    }
}

TEST_F(ServerMessages, ReduceHealthOfPlayersOnFoot) {
    DeliverState(11, EBattlePlayerState::Battle, 500);
    // The first value is a large drop from the 500 in the vehicle, the second a further loss on
    // foot. Both must be taken over as sent.
    for (const int32_t hp : {150, 90}) {
        DeliverState(11, EBattlePlayerState::Escape, hp);
        EXPECT_EQ(enemy->CharHP.HP, hp);
    }
}

TEST(PlayersOnFoot, ShowTheirHealthInsteadOfTheirShield) {
    BattleWorld battle;
    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    badges.CreateEnemy(), badges.Fight();
    battle.Deliver(CPData_NotifyActivateShieldInfo{.PID = battle.enemy->ID, .IsActivated = true});
    // Eight small losses over 2 s keep the health bar busy. The shield is still active all this
    // time, so an update of the bar could bring the shield's colour back.
    for (int32_t hp = 60; hp > 52; --hp) {  // a burning player
        battle.DeliverHP(*battle.enemy, hp, EBattlePlayerState::Escape);
        battle.Run(0.25f);
    }
    EXPECT_LE(battle.enemy->UiProfile()->m_shieldHpBar->foreground->tint.a, 0);
}

TEST_F(ServerMessages, RemoveStuckArrowsAtDeath) {
    // One arrow is stuck in the other, so removing the outer one takes the inner one with it. The
    // removal must cope with an arrow that has already gone with its parent.
    const Ref<Object> arrow = Object::Create("arrow", enemy->Host()), innerArrow = Object::Create("arrow", arrow);
    for (const Ref<Object>& object : {arrow, innerArrow}) object->Add<Arrow>();
    DeliverState(11, EBattlePlayerState::Dead, 0);
    arena.Step();
    EXPECT_FALSE(arrow);
    EXPECT_TRUE(enemy->IsDeath);
    // The arrows are removed while the death is handled, so this checks that the rest of the
    // message was still carried out.
    EXPECT_EQ(enemy->NetState, EBattlePlayerState::Dead);
}

TEST_F(ServerMessages, AddKillsToTheLog) {
    const Ref<PanelIngame> display = arena.battle.PanelIngameUI();
    // The panel has to be open, because count includes only log items that are shown.
    UIPopupPanelManager::Play(display);
    arena.Run(0.1f);
    arena.Deliver(CPData_NotifyDamageInfo{.AttackerPID = 7, .VictimPID = 11, .VictimState = EBattlePlayerState::Dead});
    const auto count = [&] { return display->hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN).size(); };
    EXPECT_EQ(count(), 1u);
    arena.Deliver(CPData_NotifyDestroySupplyBox{.AttackerPID = 11, .BoxID = 51});
    EXPECT_EQ(count(), 2u) << "destroyed boxes must be listed, too";
}

// Each message names a player who does not exist, in one or more of its fields. The calls must
// return without an error, and the two checks make sure that no known player was hit in place of
// the missing one.
TEST_F(ServerMessages, AreIgnoredForUnknownPlayers) {
    DeliverState(99, EBattlePlayerState::Dead, 0);
    arena.Deliver(CPData_NotifyDamageInfo{.AttackerPID = 98, .VictimPID = 99, .VictimState = EBattlePlayerState::Dead});
    arena.Deliver(CPData_NotifyMoveInfo4BS{.PlayerPID = 99});
    arena.Deliver(CPData_NotifyFireInfo4BS{.PlayerPID = 99});
    arena.Deliver(CPData_NotifyDestroySupplyBox{.AttackerPID = 99});
    EXPECT_FALSE(enemy->IsDeath);
    EXPECT_FALSE(arena.me->IsDeath);
}

}  // namespace
