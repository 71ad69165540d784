// A participant's way through a match, from the server's record to his return after death.
#include "game/battle/weapons/thrown/weaken.h"
#include "player_world.h"

using CommonDefine::eCombatType;
using CommonDefine::eDamageParts;
using CommonDefine::Team;

TEST(Participant, IsBuiltFromTheServersRecord) {
    PlayerWorld battle;
    ASSERT_TRUE(battle.me && battle.enemy);
    const NetworkPlayer& one = *battle.enemy;
    EXPECT_EQ(one.Name, "Player 70003");
    EXPECT_EQ(one.Vehicle->Host()->name, "buggy");
    EXPECT_TRUE(one.Character->Host()->Above<VehicleObject>());
    ASSERT_TRUE(one.CurrWeapon());
    EXPECT_EQ(one.CurrWeapon()->ID(), 1000000);
    EXPECT_TRUE(one.CurrWeapon()->_activeInHierarchy());
    EXPECT_TRUE(one.CurrWeapon()->m_orgProjectile);
    EXPECT_FALSE(one.m_weaponSub->_activeInHierarchy());
    EXPECT_EQ(one.m_weaponSub->Host()->Parent()->name, "Dummy012");
    EXPECT_TRUE(one.IsHelmet());
    EXPECT_TRUE(one.IsArmor());
    EXPECT_EQ(one.m_equipHelmet->Host()->Parent()->name, "Dummy helm");
    EXPECT_TRUE(one.m_weaponShield->Host()->Above<VehicleObject>());
    EXPECT_GT(one.MaxHP(), 0);
    EXPECT_EQ(one.CharHP.HP, one.MaxHP());
    battle.LookAt(one, "participant");
}

// The box around the lens takes the hits of whoever can't see himself.
TEST(Participant, OnlyOthersHaveCollidersAndAreSeen) {
    PlayerWorld battle(ETeam::A, true);
    const auto colliders = [](const NetworkPlayer& one) {
        int on = 0;
        for (const Ref<Collider>& collider : one.Host()->AllBelow<Collider>(false)) on += collider->IsEnabled();
        return on;
    };
    EXPECT_EQ(colliders(*battle.me), 0);
    EXPECT_GT(colliders(*battle.enemy), 5);
    EXPECT_EQ(battle.me->Vehicle->Host()->Layer(), Layers::Find("Player"));
    EXPECT_EQ(battle.mate->Vehicle->Host()->Layer(), Layers::Find("TeamPlayer"));
    EXPECT_EQ(battle.enemy->Vehicle->allColliderList.at(0)->Host()->Layer(), Layers::Find("Enemies"));
    EXPECT_FALSE(battle.me->Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(battle.enemy->Character->allRendererList.at(0)->IsEnabled());
}

TEST(Participant, AHitIsReportedAndOnlyTheServerTakesHealth) {
    PlayerWorld battle;
    NetworkPlayer& victim = *battle.enemy;
    const int32_t whole = victim.CharHP.HP;
    victim.OnPacketDamage(battle.Hit(eDamageParts::CHAR_HEAD), true);
    const auto told = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].VictimPID, battle.ENEMY);
    EXPECT_EQ(told[0].HitEquipID, 2000000);  // his helmet
    EXPECT_EQ(told[0].PartsID, int32_t(eDamageParts::CHAR_HEAD));
    EXPECT_EQ(victim.CharHP.HP, whole);

    battle.TellState(victim, EBattlePlayerState::ReadyToStart, 900);
    battle.TellState(victim, EBattlePlayerState::Battle, 900);
    battle.TellState(victim, EBattlePlayerState::Battle, 450);
    EXPECT_EQ(victim.CharHP.HP, 450);
    EXPECT_FLOAT_EQ(victim.HpRate(), 0.5f);
}

TEST(Participant, WhoWearsNothingThereIsNotHit) {
    PlayerWorld battle;
    battle.enemy->EquipInfos.clear();
    battle.enemy->OnPacketDamage(battle.Hit(eDamageParts::CHAR_HEAD), true);
    EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
}

TEST(Participant, RunsDiesAndComesBack) {
    PlayerWorld battle;
    NetworkPlayer& one = *battle.enemy;
    const Ref<CharacterObject> rider = one.Character;
    battle.TellState(one, EBattlePlayerState::Battle);
    battle.TellState(one, EBattlePlayerState::Escape);
    EXPECT_TRUE(one.IsRunning);
    EXPECT_FALSE(rider->Host()->Above<VehicleObject>());
    EXPECT_FALSE(one.IsHelmet());
    EXPECT_TRUE(rider->HairObject->IsActive());
    battle.Run(0.6f);
    battle.LookAt(one, "escape");
    battle.Run(1.4f);
    battle.LookAt(one, "running");  // out of the seat, and on his feet
    EXPECT_TRUE(rider->IsRunning());
    EXPECT_TRUE(rider->LastAnim().starts_with("run")) << rider->LastAnim();

    battle.TellState(one, EBattlePlayerState::Dead, 0);
    EXPECT_TRUE(one.IsDeath);
    EXPECT_TRUE(rider->IsDead());
    battle.Run(0.9f);
    battle.LookAt(one, "dead");
    battle.Run(3.1f);
    EXPECT_FALSE(rider->Host()->IsActive());

    battle.TellState(one, EBattlePlayerState::Rebirth, 700);
    battle.Run(0.5f);
    EXPECT_FALSE(one.IsDeath || one.IsRunning || rider->IsDead());
    EXPECT_TRUE(one.Host()->IsActive() && rider->Host()->IsActive());
    EXPECT_TRUE(rider->Host()->Above<VehicleObject>());
    EXPECT_TRUE(one.IsHelmet() && one.IsArmor());
    EXPECT_FALSE(rider->HairObject->IsActive());
    EXPECT_EQ(one.MaxHP(), 700);
    EXPECT_TRUE(one.IsInvincibility());
    battle.Run(10);
    EXPECT_FALSE(one.IsInvincibility());
}

TEST(Participant, TheLocalPlayerComesBackBehindHisLens) {
    PlayerWorld battle;
    NetworkPlayer& me = *battle.me;
    battle.TellState(me, EBattlePlayerState::Battle);
    battle.TellState(me, EBattlePlayerState::Dead, 0);
    battle.Run(3);
    battle.TellState(me, EBattlePlayerState::Rebirth, 700);
    battle.Run(3);
    EXPECT_FALSE(me.IsDeath);
    EXPECT_FALSE(me.Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(me.Vehicle->Host()->IsActive());
}

TEST(Participant, ATauntEndsWithWhateverHisRiderDoesNext) {
    PlayerWorld battle;
    NetworkPlayer& one = *battle.enemy;
    const auto taunt = [&] {
        one.PlayCelemony();
        battle.Run(0.2f);
        EXPECT_EQ(one.State(), CommonDefine::eState::CELEMONY);
    };
    taunt();
    battle.Run(4);
    EXPECT_EQ(one.State(), CommonDefine::eState::IDLE);
    taunt();
    battle.TellState(one, EBattlePlayerState::Escape, 90);
    battle.Run(0.1f);
    EXPECT_EQ(one.State(), CommonDefine::eState::IDLE);
    battle.TellState(one, EBattlePlayerState::Dead, 0);
    one.ChangeState(CommonDefine::eState::IDLE);
    EXPECT_EQ(one.State(), CommonDefine::eState::DIED);
}

// What has happened once is not played again when the server repeats itself, nor after the end.
TEST(Participant, DiesOnce) {
    PlayerWorld battle;
    NetworkPlayer& one = *battle.enemy;
    battle.TellState(one, EBattlePlayerState::Dead, 0);
    battle.Run(4);
    one.NetDead();
    battle.Run(0.1f);
    EXPECT_FALSE(one.Character->Host()->IsActive());
    GameManager::Instance().EndPlay();  // nobody falls amid the finish
    battle.TellState(*battle.me, EBattlePlayerState::Escape, 10);
    battle.TellState(*battle.me, EBattlePlayerState::Dead, 0);
    EXPECT_FALSE(battle.me->IsRunning || battle.me->IsDeath);
}

TEST(Participant, WinnersCheer) {
    PlayerWorld battle(ETeam::A, true);
    battle.mate->GameFinish(true);
    battle.enemy->GameFinish(false);
    battle.Run(0.2f);
    EXPECT_TRUE(battle.mate->Character->LastAnim().starts_with("win")) << battle.mate->Character->LastAnim();
    EXPECT_EQ(battle.enemy->Character->LastAnim(), "stun");
    battle.Run(0.5f);
    battle.LookAt(*battle.mate, "winner");
    battle.LookAt(*battle.enemy, "loser");
}

// A mate before the lens is looked through, with all that he rides, wears and holds.
TEST(Participant, MatesFade) {
    PlayerWorld battle(ETeam::A, true);
    NetworkPlayer& mate = *battle.mate;
    const Ref<Renderer> held = mate.CurrWeapon()->Host()->Below<MeshRenderer>();
    const auto alpha = [](const Ref<Renderer>& one) {
        const ShaderValues::Entry* entry = one->Overrides().Find("_Alpha");
        return entry ? entry->value.x : 1;
    };
    mate.Alpha = 0.2f;
    mate.UpdateAlpha();
    for (const Ref<Renderer>& one : {held, mate.Character->allRendererList.at(0), mate.Vehicle->allRendererList.at(0)})
        EXPECT_FLOAT_EQ(alpha(one), 0.2f) << one->Host()->name;
    EXPECT_TRUE(held->materials.at(0)->Has("_Alpha"));
    EXPECT_FALSE(battle.enemy->CurrWeapon()->Host()->Below<MeshRenderer>()->materials.at(0)->Has("_Alpha"));
    battle.LookAt(mate, "faded");
    mate.AddWeaken({.FireWeaponID = int32_t(CommonDefine::eWeaponType::WEAKENGUN), .HitEquipID = 5000000});
    battle.Run(0.1f);
    const Ref<Renderer> bomb = mate.WeakenList.at(0)->mesh;
    EXPECT_FALSE(bomb->IsEnabled());
    mate.Alpha = 1;
    battle.Run(0.1f);
    EXPECT_EQ(alpha(held), 1);
    EXPECT_TRUE(bomb->IsEnabled());
}

// A slow device has the rest of the models amid the fight: they don't fill the own lens, and a mate's fade as he does.
TEST(Participant, WhatArrivesLateIsSeenAsItsBearerIs) {
    PlayerWorld battle(ETeam::A, true);
    CreateManager& factory = CreateManager::Instance();
    battle.mate->Alpha = 0.2f;
    battle.Run(0.1f);
    for (const Ref<NetworkPlayer>& one : {battle.me, battle.mate}) {
        const Ref<Helm> before = one->m_equipHelmet;
        const auto design = CreateManager::Design(one->Host());
        design->Helmet(2000001).Vest(3000012);
        battle.Finish(factory.Start(factory.CreateHelmet(design, one, true)));
        battle.Finish(factory.Start(factory.CreateArmor(design, one, true)));
        battle.Settle();
        battle.Run(0.1f);
        EXPECT_NE(one->m_equipHelmet, before);
    }
    const auto worn = [](const NetworkPlayer& one) {
        return std::array{one.m_equipHelmet->Host()->Below<Renderer>(),
                          one.m_equipArmor->skinMeshObject->Get<Renderer>()};
    };
    for (const Ref<Renderer>& one : worn(*battle.me)) EXPECT_FALSE(one->IsEnabled()) << one->Host()->name;
    for (const Ref<Renderer>& one : worn(*battle.mate))
        EXPECT_TRUE(one->Overrides().Find("_Alpha")) << one->Host()->name;
}

TEST(Participant, MatesFadeWhileOthersLoad) {
    PlayerWorld battle(ETeam::A, true);
    NetworkPlayer& mate = *battle.mate;
    mate.Stop();
    mate.GameIntro();
    mate.Alpha = 0.2f;
    battle.Run(0.2f);
    EXPECT_FLOAT_EQ(mate.Vehicle->allRendererList.at(0)->Overrides().GetFloat("_Alpha"), 0.2f);
}

TEST(Participant, MatesFadeAgainAfterSuperPower) {
    PlayerWorld battle(ETeam::A, true);
    const NetworkPlayer& mate = *battle.mate;
    const std::vector<Ref<Renderer>> parts{mate.Character->allRendererList.at(0),
                                           mate.CurrWeapon()->Host()->Below<MeshRenderer>()};
    const auto canFade = [](const Ref<Renderer>& one) { return one->materials.at(0)->Has("_Alpha"); };
    for (int round = 0; round < 2; ++round) {
        for (const bool on : {true, false}) {
            battle.Tell(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = mate.ID,
                                                         .EffectType = ESupplyBoxEffectType::SuperPower,
                                                         .ExpireTime = on ? battle.now : DateTime{}});
            battle.Run(0.1f);
            for (const Ref<Renderer>& one : parts) EXPECT_EQ(canFade(one), !on) << one->Host()->name << round;
        }
    }
}

// Kills, wrecks and effects in the order in which a bad day brings them: nobody stumbles over what is gone.
TEST(Participant, ABadDayPasses) {
    PlayerWorld battle(ETeam::A, true);
    const auto kill = [&](const NetworkPlayer& victim, const NetworkPlayer& killer) {
        battle.Tell(CPData_NotifyDamageInfo{.AttackerPID = killer.ID,
                                            .VictimPID = victim.ID,
                                            .VictimState = EBattlePlayerState::Dead,
                                            .WeaponID = 1000000,
                                            .AssistPIDs = {battle.MATE}});
        battle.TellState(victim, EBattlePlayerState::Dead, 0);
    };
    const auto effect = [&](EEffectType type, EEffectAction action, const NetworkPlayer& on) {
        battle.Tell(CPData_NotifyEffectEvent{.Action = action,
                                             .Type = type,
                                             .Value1 = 3,
                                             .Value2 = 500,
                                             .FirePID = battle.ENEMY,
                                             .FireWeaponID = 1000025,
                                             .FireWeaponLevel = 1,
                                             .HitPID = on.ID,
                                             .HitEquipID = 5000000});
    };
    battle.log.clear();
    for (const Ref<NetworkPlayer>& one : {battle.me, battle.mate, battle.enemy}) {
        battle.TellState(*one, EBattlePlayerState::Battle);
        for (const EEffectAction action : {EEffectAction::Invoke, EEffectAction::Release})
            for (int type = 1; type <= 24; ++type) {
                effect(EEffectType(type), action, *one);
                battle.Step();
            }
        one->EquipShield(true);
        battle.TellState(*one, EBattlePlayerState::Escape);
        battle.Run(0.3f);
        kill(*one, one == battle.enemy ? *battle.me : *battle.enemy);
        battle.Run(one == battle.me ? 6.f : 0.5f);
        battle.TellState(*one, EBattlePlayerState::Rebirth);
        battle.Run(0.5f);
        effect(EEffectType::MakeStun, EEffectAction::Invoke, *one);
        kill(*one, *battle.enemy);
        battle.TellState(*one, EBattlePlayerState::Rebirth);
        battle.Run(2);
        EXPECT_FALSE(one->IsDeath);
    }
    EXPECT_EQ(battle.game->GameKillCount, 1);
    for (const std::string& line : battle.log) ADD_FAILURE() << line;
}
