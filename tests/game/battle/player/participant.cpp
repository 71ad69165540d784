// A participant's way through a match, from the server's record to his return after death.
#include "core/flag.h"
#include "game/battle/player/create_manager.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/effect_break_car_part.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "tests/game/models.h"
#include "world/template.h"

using CommonDefine::eCombatType;
using CommonDefine::eDamageParts;
using CommonDefine::Team;

// One hit of the local player's crossbow, as its bolt reports it.
static CommonDefine::Damage CrossbowHit(const NetworkPlayer& victim, eDamageParts part) {
    CommonDefine::Damage hit;
    hit.id = GameManager::Instance().Player->ID;
    hit.serverWeaponID = CROSSBOW;
    hit.weaponType = CommonDefine::eWeaponType::CROSSBOW;
    hit.isSendProtocol = true;
    hit.damageParts = part;
    hit.effectPos = victim._position();
    return hit;
}

TEST(Participant, IsBuiltFromTheServersRecord) {
    BattleWorld battle;
    ASSERT_TRUE(battle.me && battle.enemy);
    const NetworkPlayer& one = *battle.enemy;
    EXPECT_EQ(one.Name, "Nitro Nina");
    EXPECT_EQ(one.Vehicle->Host()->name, "buggy");
    EXPECT_TRUE(one.Character->Host()->Above<VehicleObject>());
    ASSERT_TRUE(one.CurrWeapon());
    EXPECT_EQ(one.CurrWeapon()->ID(), CROSSBOW);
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
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const auto colliders = [](const NetworkPlayer& one) {
        int on = 0;
        for (const Ref<Collider>& collider : one.Host()->AllBelow<Collider>(ONLY_SHOWN)) on += collider->IsEnabled();
        return on;
    };
    EXPECT_EQ(colliders(*battle.me), 0);
    EXPECT_GT(colliders(*battle.enemy), 5);
    EXPECT_EQ(battle.me->Vehicle->Host()->Layer(), Layers::Find("Player"));
    EXPECT_EQ(mate.Vehicle->Host()->Layer(), Layers::Find("TeamPlayer"));
    EXPECT_EQ(battle.enemy->Vehicle->allColliderList.at(0)->Host()->Layer(), Layers::Find("Enemies"));
    EXPECT_FALSE(battle.me->Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(battle.enemy->Character->allRendererList.at(0)->IsEnabled());
}

TEST(Participant, AHitIsReportedAndOnlyTheServerTakesHealth) {
    BattleWorld battle;
    NetworkPlayer& victim = *battle.enemy;
    const int32_t whole = victim.CharHP.HP;
    victim.OnPacketDamage(CrossbowHit(*battle.enemy, eDamageParts::CHAR_HEAD));
    const auto told = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].VictimPID, battle.enemy->ID);
    EXPECT_EQ(told[0].HitEquipID, BUCKET);  // his helmet
    EXPECT_EQ(told[0].PartsID, int32_t(eDamageParts::CHAR_HEAD));
    EXPECT_EQ(victim.CharHP.HP, whole);

    battle.DeliverHP(victim, 900, EBattlePlayerState::ReadyToStart);
    battle.DeliverHP(victim, 900, EBattlePlayerState::Battle);
    battle.DeliverHP(victim, 450, EBattlePlayerState::Battle);
    EXPECT_EQ(victim.CharHP.HP, 450);
    EXPECT_FLOAT_EQ(victim.HpRate(), 0.5f);
}

TEST(Participant, WhoWearsNothingThereIsNotHit) {
    BattleWorld battle;
    battle.enemy->EquipInfos.clear();
    battle.enemy->OnPacketDamage(CrossbowHit(*battle.enemy, eDamageParts::CHAR_HEAD));
    EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
}

TEST(Participant, RunsDiesAndComesBack) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    const Ref<CharacterObject> rider = one.Character;
    battle.DeliverHP(one, 500, EBattlePlayerState::Battle);
    battle.DeliverHP(one, 500, EBattlePlayerState::Escape);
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

    battle.DeliverHP(one, 0, EBattlePlayerState::Dead);
    EXPECT_TRUE(one.IsDeath);
    EXPECT_TRUE(rider->IsDead());
    battle.Run(0.9f);
    battle.LookAt(one, "dead");
    battle.Run(3.1f);
    EXPECT_FALSE(rider->Host()->IsActive());

    battle.DeliverHP(one, 700, EBattlePlayerState::Rebirth);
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
    BattleWorld battle;
    NetworkPlayer& me = *battle.me;
    battle.DeliverHP(me, 500, EBattlePlayerState::Battle);
    battle.DeliverHP(me, 0, EBattlePlayerState::Dead);
    battle.Run(3);
    battle.DeliverHP(me, 700, EBattlePlayerState::Rebirth);
    battle.Run(3);
    EXPECT_FALSE(me.IsDeath);
    EXPECT_FALSE(me.Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(me.Vehicle->Host()->IsActive());
}

TEST(Participant, ATauntEndsWithWhateverHisRiderDoesNext) {
    BattleWorld battle;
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
    battle.DeliverHP(one, 90, EBattlePlayerState::Escape);
    battle.Run(0.1f);
    EXPECT_EQ(one.State(), CommonDefine::eState::IDLE);
    battle.DeliverHP(one, 0, EBattlePlayerState::Dead);
    one.ChangeState(CommonDefine::eState::IDLE);
    EXPECT_EQ(one.State(), CommonDefine::eState::DIED);
}

// The explosion is lent again and again: the next one must not throw the coins of the last.
TEST(Participant, OnlyTheOwnWreckThrowsCoins) {
    BattleWorld battle;
    for (const Ref<NetworkPlayer>& one : {battle.enemy, battle.me, Ref(&battle.AddPlayer(ETeam::B))}) {
        battle.DeliverHP(*one, 500, EBattlePlayerState::Battle);
        battle.DeliverHP(*one, 500, EBattlePlayerState::Escape);
        const Ref<EffectExpolsionCar> blast = battle.world->Find<EffectExpolsionCar>();
        ASSERT_TRUE(blast);
        EXPECT_EQ(blast->Host()->Find("coin")->IsActive(), one->IsMy());
        battle.Run(6);
        EXPECT_FALSE(battle.world->Find<EffectExpolsionCar>());
    }
}

// What has happened once is not played again when the server repeats itself, nor after the end.
TEST(Participant, DiesOnce) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    battle.DeliverHP(one, 0, EBattlePlayerState::Dead);
    battle.Run(4);
    one.NetDead();
    battle.Run(0.1f);
    EXPECT_FALSE(one.Character->Host()->IsActive());
    GameManager::Instance().EndPlay();  // nobody falls amid the finish
    battle.DeliverHP(*battle.me, 10, EBattlePlayerState::Escape);
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    EXPECT_FALSE(battle.me->IsRunning || battle.me->IsDeath);
}

TEST(Participant, WinnersCheer) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    constexpr bool isWin = true;
    mate.GameFinish(isWin);
    battle.enemy->GameFinish(!isWin);
    battle.Run(0.2f);
    EXPECT_TRUE(mate.Character->LastAnim().starts_with("win")) << mate.Character->LastAnim();
    EXPECT_EQ(battle.enemy->Character->LastAnim(), "stun");
    battle.Run(0.5f);
    battle.LookAt(mate, "winner");
    battle.LookAt(*battle.enemy, "loser");
}

// A mate before the lens is looked through, with all that he rides, wears and holds.
TEST(Participant, MatesFade) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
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
    mate.AddWeaken({.FireWeaponID = int32_t(CommonDefine::eWeaponType::WEAKENGUN), .HitEquipID = BUGGY});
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
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    CreateManager& factory = CreateManager::Instance();
    mate.Alpha = 0.2f;
    battle.Run(0.1f);
    for (const Ref<NetworkPlayer>& one : {battle.me, Ref(&mate)}) {
        const Ref<Helm> before = one->m_equipHelmet;
        const auto design = CreateManager::Design(one->Host());
        design->Helmet(VIKING).Vest(TYRES);
        const RoutineHandle helmet = factory.Start(factory.CreateHelmet(design, one, ASYNC)),
                            armour = factory.Start(factory.CreateArmor(design, one, ASYNC));
        ASSERT_TRUE(UntilWithModels(
            battle, [&] { return !helmet.IsRunning() && !armour.IsRunning(); }, 10));
        battle.Run(0.2f);
        EXPECT_NE(one->m_equipHelmet, before);
    }
    const auto worn = [](const NetworkPlayer& one) {
        return std::array{one.m_equipHelmet->Host()->Below<Renderer>(),
                          one.m_equipArmor->skinMeshObject->Get<Renderer>()};
    };
    for (const Ref<Renderer>& one : worn(*battle.me)) EXPECT_FALSE(one->IsEnabled()) << one->Host()->name;
    for (const Ref<Renderer>& one : worn(mate)) EXPECT_TRUE(one->Overrides().Find("_Alpha")) << one->Host()->name;
}

// Nor do they wait for their own weapons.
TEST(Participant, MatesFadeWhileOthersLoad) {
    BattleWorld battle;
    CreateManager& factory = CreateManager::Instance();
    const auto design = CreateManager::Design(Object::Create("Mate"));
    design->Team(Team::TEAM).Vehicle(BUGGY).Character(FindTemplate("Prefab/Character01"));
    const RoutineHandle building = factory.Start(factory.Create(design, CreateManager::SHOWN, ASYNC));
    ASSERT_TRUE(UntilWithModels(
        battle, [&] { return !building.IsRunning(); }, 10));
    design->is_weaponList[0] = true;  // is still on its way
    NetworkPlayer& mate = *CreateManager::GetPlayer(*design);
    mate.GameIntro();
    mate.Alpha = 0.2f;
    battle.Run(0.2f);
    const Ref<Renderer> body = mate.Vehicle->allRendererList.at(0);
    EXPECT_FLOAT_EQ(body->Overrides().GetFloat("_Alpha"), 0.2f);
    EXPECT_TRUE(body->materials.at(0)->Has("_Alpha"));
}

TEST(Participant, MatesFadeAgainAfterSuperPower) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const std::vector<Ref<Renderer>> parts{mate.Character->allRendererList.at(0),
                                           mate.CurrWeapon()->Host()->Below<MeshRenderer>()};
    const auto canFade = [](const Ref<Renderer>& one) { return one->materials.at(0)->Has("_Alpha"); };
    for (int round = 0; round < 2; ++round) {
        for (const bool on : {true, false}) {
            battle.Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = mate.ID,
                                                            .EffectType = ESupplyBoxEffectType::SuperPower,
                                                            .ExpireTime = on ? battle.now : DateTime{}});
            battle.Run(0.1f);
            for (const Ref<Renderer>& one : parts) EXPECT_EQ(canFade(one), !on) << one->Host()->name << round;
        }
    }
}

// Kills, wrecks and effects in the order in which a bad day brings them: nobody stumbles over what is gone.
TEST(Participant, ABadDayPasses) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const auto kill = [&](const NetworkPlayer& victim, const NetworkPlayer& killer) {
        battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = killer.ID,
                                               .VictimPID = victim.ID,
                                               .VictimState = EBattlePlayerState::Dead,
                                               .WeaponID = CROSSBOW,
                                               .AssistPIDs = {mate.ID}});
        battle.DeliverHP(victim, 0, EBattlePlayerState::Dead);
    };
    const auto effect = [&](EEffectType type, EEffectAction action, const NetworkPlayer& on) {
        battle.Deliver(CPData_NotifyEffectEvent{.Action = action,
                                                .Type = type,
                                                .Value1 = 3,
                                                .Value2 = 500,
                                                .FirePID = battle.enemy->ID,
                                                .FireWeaponID = MJOLLNIR,
                                                .FireWeaponLevel = 1,
                                                .HitPID = on.ID,
                                                .HitEquipID = BUGGY});
    };
    battle.log.clear();
    for (const Ref<NetworkPlayer>& one : {battle.me, Ref(&mate), battle.enemy}) {
        battle.DeliverHP(*one, 500, EBattlePlayerState::Battle);
        for (const EEffectAction action : {EEffectAction::Invoke, EEffectAction::Release})
            for (int type = 1; type <= 24; ++type) {
                effect(EEffectType(type), action, *one);
                battle.Step();
            }
        one->EquipShield(true);
        battle.DeliverHP(*one, 500, EBattlePlayerState::Escape);
        battle.Run(0.3f);
        kill(*one, one == battle.enemy ? *battle.me : *battle.enemy);
        battle.Run(one == battle.me ? 6.f : 0.5f);
        battle.DeliverHP(*one, 500, EBattlePlayerState::Rebirth);
        battle.Run(0.5f);
        effect(EEffectType::MakeStun, EEffectAction::Invoke, *one);
        kill(*one, *battle.enemy);
        battle.DeliverHP(*one, 500, EBattlePlayerState::Rebirth);
        battle.Run(2);
        EXPECT_FALSE(one->IsDeath);
    }
    EXPECT_EQ(battle.Battle().GameKillCount, 1);
    for (const std::string& line : battle.log) ADD_FAILURE() << line;
}
