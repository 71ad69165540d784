// Tests participants of a match: creation, hits, escape, death, respawn and fading near the camera.
#include <algorithm>
#include <array>

#include "core/flag.h"
#include "game/battle/effects/fade_between_anb.h"
#include "game/battle/player/create_manager.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/effect_break_car_part.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/utility_objects.h"
#include "game/net/protocol/battle_messages.h"
#include "render/effects.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "tests/game/models.h"
#include "world/template.h"

using CommonDefine::eCombatType;
using CommonDefine::eDamageParts;
using CommonDefine::Team;

// Returns a hit by the local player's crossbow, as its bolt reports it.
static CommonDefine::Damage CrossbowHit(const NetworkPlayer& victim, eDamageParts part) {
    // The shooter is the local player, whichever victim is passed. That allows hits on any
    // participant without firing a weapon and waiting for a bolt to arrive.
    CommonDefine::Damage hit;
    hit.id = GameManager::Instance().Player->ID;
    hit.serverWeaponID = CROSSBOW;
    hit.weaponType = CommonDefine::eWeaponType::CROSSBOW;
    hit.isSendProtocol = true;
    hit.damageParts = part;
    hit.effectPos = victim._position();
    return hit;
}

TEST(Participant, IsBuiltFromTheServersData) {
    BattleWorld battle;
    ASSERT_TRUE(battle.me && battle.enemy);
    const NetworkPlayer& player = *battle.enemy;
    EXPECT_EQ(player.Name, "Nitro Nina");
    EXPECT_EQ(player.Vehicle->Host()->name, "buggy");
    // A rider sits in a vehicle if the rider's object hangs somewhere below it. The tests for
    // escape and respawn use the same check.
    EXPECT_TRUE(player.Character->Host()->Above<VehicleObject>());
    ASSERT_TRUE(player.CurrWeapon());
    EXPECT_EQ(player.CurrWeapon()->ID(), CROSSBOW);
    EXPECT_TRUE(player.CurrWeapon()->_activeInHierarchy());
    EXPECT_TRUE(player.CurrWeapon()->m_orgProjectile);
    // The second weapon is loaded too, but stays switched off on its own holder until it is taken
    // up.
    EXPECT_FALSE(player.m_weaponSub->_activeInHierarchy());
    EXPECT_EQ(player.m_weaponSub->Host()->Parent()->name, "Dummy012");
    EXPECT_TRUE(player.IsHelmet());
    EXPECT_TRUE(player.IsArmor());
    EXPECT_EQ(player.m_equipHelmet->Host()->Parent()->name, "Dummy helm");
    EXPECT_TRUE(player.m_weaponShield->Host()->Above<VehicleObject>());
    EXPECT_GT(player.MaxHP(), 0);
    EXPECT_EQ(player.CharHP.HP, player.MaxHP());
    battle.TakePicture(player, "participant");
}

// Only the spring punch has a place of its own on bikes, also if the other weapon arrives while it is in use.
TEST(Participant, OnABikeHoldsEachWeaponInItsOwnWay) {
    BattleWorld battle({}, {.weapon = SPRING_PUNCH, .vehicle = CHOPPER});
    const NetworkPlayer& player = *battle.enemy;
    ASSERT_TRUE(player.m_weaponMain && player.m_weaponSub);
    // The main weapon is the spring punch and must be moved forward from its holder. The other one
    // must lie exactly at the origin of its parent, so none of that offset may be left on it.
    EXPECT_GT(player.m_weaponMain->_localPosition().z, 0.5f);
    EXPECT_EQ(player.m_weaponSub->_localPosition(), Vector3());
    battle.TakePicture(player, "spring-punch-on-bike");
}

// The local player needs no colliders, because the box around the camera receives the hits.
TEST(Participant, OnlyOtherPlayersHaveCollidersAndAreVisible) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const auto countColliders = [](const NetworkPlayer& player) {
        int count = 0;
        // Adding the bool counts only the colliders that are enabled; a disabled one may still
        // exist on the object.
        for (const Ref<Collider>& part : player.Host()->AllBelow<Collider>(ONLY_SHOWN)) count += part->IsEnabled();
        return count;
    };
    EXPECT_EQ(countColliders(*battle.me), 0);
    // More than five, because a hit must be able to tell the parts of an enemy apart.
    EXPECT_GT(countColliders(*battle.enemy), 5);
    // The three kinds of participants are kept on separate layers: the local player, teammates and
    // enemies.
    EXPECT_EQ(battle.me->Vehicle->Host()->Layer(), Layers::Find("Player"));
    EXPECT_EQ(mate.Vehicle->Host()->Layer(), Layers::Find("TeamPlayer"));
    EXPECT_EQ(battle.enemy->Vehicle->allColliderList.at(0)->Host()->Layer(), Layers::Find("Enemies"));
    EXPECT_FALSE(battle.me->Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(battle.enemy->Character->allRendererList.at(0)->IsEnabled());
}

TEST(Participant, HitIsReportedAndOnlyTheServerReducesHealth) {
    BattleWorld battle;
    NetworkPlayer& victim = *battle.enemy;
    const int32_t fullHealth = victim.CharHP.HP;
    victim.OnPacketDamage(CrossbowHit(*battle.enemy, eDamageParts::CHAR_HEAD));
    const auto hits = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].VictimPID, battle.enemy->ID);
    // The hit names the head, so the report must carry the ID of what the victim wears there.
    EXPECT_EQ(hits[0].HitEquipID, BUCKET_HELMET);  // the victim's helmet
    EXPECT_EQ(hits[0].PartsID, int32_t(eDamageParts::CHAR_HEAD));
    // The hit alone must not change the health; that happens only with the messages below.
    EXPECT_EQ(victim.CharHP.HP, fullHealth);

    // The first two messages make 900 the full health. The third then gives a rate of 450 / 900 =
    // 0.5.
    battle.DeliverHP(victim, 900, EBattlePlayerState::ReadyToStart);
    battle.DeliverHP(victim, 900, EBattlePlayerState::Battle);
    battle.DeliverHP(victim, 450, EBattlePlayerState::Battle);
    EXPECT_EQ(victim.CharHP.HP, 450);
    EXPECT_FLOAT_EQ(victim.HpRate(), 0.5f);
}

// The effects of hits on the armour appear at its position.
TEST(Participant, ArmourIsAtTheRidersChest) {
    BattleWorld battle;
    const NetworkPlayer& player = *battle.enemy;
    // Checks the armour in the seat and on foot, since it must follow the rider and not stay with
    // the vehicle.
    for (const EBattlePlayerState state : {EBattlePlayerState::Battle, EBattlePlayerState::Escape}) {
        battle.DeliverHP(player, 500, state);
        battle.Run(2);
        EXPECT_LT(distance(player.m_equipArmor->GetPosition(), player.Character->BodyObject->Position()), 1);
    }
}

TEST(Participant, ReportsNoHitOnMissingEquipment) {
    BattleWorld battle;
    // The helmet model is still worn, but the data about it is gone. Without an ID to name, the
    // hit must not be reported at all.
    battle.enemy->EquipInfos.clear();
    battle.enemy->OnPacketDamage(CrossbowHit(*battle.enemy, eDamageParts::CHAR_HEAD));
    EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
}

TEST(Participant, FleesOnFootDiesAndRespawns) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    // The same rider object is followed through escape, death and respawn, so the last checks also
    // prove that it is used again and not replaced.
    const Ref<CharacterObject> rider = player.Character;
    battle.DeliverHP(player, 500, EBattlePlayerState::Battle);
    battle.DeliverHP(player, 500, EBattlePlayerState::Escape);
    EXPECT_TRUE(player.IsRunning);
    EXPECT_FALSE(rider->Host()->Above<VehicleObject>());
    // The helmet is lost with the vehicle and the hair below it appears. The respawn must reverse
    // both.
    EXPECT_FALSE(player.IsHelmet());
    EXPECT_TRUE(rider->HairObject->IsActive());
    battle.Run(0.6f);
    battle.TakePicture(player, "escape");
    battle.Run(1.4f);
    battle.TakePicture(player, "running");  // out of the seat and on foot
    EXPECT_TRUE(rider->IsRunning());
    // Compares only the beginning of the name, so any of the running animations will do.
    EXPECT_TRUE(rider->LastAnim().starts_with("run")) << rider->LastAnim();

    battle.DeliverHP(player, 0, EBattlePlayerState::Dead);
    EXPECT_TRUE(player.IsDeath);
    EXPECT_TRUE(rider->IsDead());
    battle.Run(0.9f);
    battle.TakePicture(player, "dead");
    battle.Run(3.1f);
    // Four seconds after the death, 0.9 + 3.1, the body must have disappeared.
    EXPECT_FALSE(rider->Host()->IsActive());

    battle.DeliverHP(player, 700, EBattlePlayerState::Rebirth);
    battle.Run(0.5f);
    EXPECT_FALSE(player.IsDeath || player.IsRunning || rider->IsDead());
    EXPECT_TRUE(player.Host()->IsActive() && rider->Host()->IsActive());
    EXPECT_TRUE(rider->Host()->Above<VehicleObject>());
    EXPECT_TRUE(player.IsHelmet() && player.IsArmor());
    EXPECT_FALSE(rider->HairObject->IsActive());
    // The health that comes with the rebirth becomes the new maximum, here 700 instead of 500.
    EXPECT_EQ(player.MaxHP(), 700);
    // Half a second after the rebirth the player is still protected; ten seconds later the
    // protection must have run out.
    EXPECT_TRUE(player.IsInvincibility());
    battle.Run(10);
    EXPECT_FALSE(player.IsInvincibility());
}

TEST(Participant, LocalPlayerStaysInvisibleAfterARespawn) {
    BattleWorld battle;
    NetworkPlayer& me = *battle.me;
    battle.DeliverHP(me, 500, EBattlePlayerState::Battle);
    battle.DeliverHP(me, 0, EBattlePlayerState::Dead);
    battle.Run(3);
    battle.DeliverHP(me, 700, EBattlePlayerState::Rebirth);
    battle.Run(3);
    EXPECT_FALSE(me.IsDeath);
    // A respawn switches the objects on again. The rider's renderers must stay off all the same,
    // while the vehicle has to be active.
    EXPECT_FALSE(me.Character->allRendererList.at(0)->IsEnabled());
    EXPECT_TRUE(me.Vehicle->Host()->IsActive());
}

TEST(Participant, TauntEndsByItselfOrWhenThePlayerFlees) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    // Starts a taunt and checks that it has begun. Otherwise the IDLE state expected afterwards
    // could be the one from before.
    const auto taunt = [&] {
        player.PlayCelemony();
        battle.Run(0.2f);
        EXPECT_EQ(player.State(), CommonDefine::eState::CELEMONY);
    };
    taunt();
    battle.Run(4);
    EXPECT_EQ(player.State(), CommonDefine::eState::IDLE);
    taunt();
    battle.DeliverHP(player, 90, EBattlePlayerState::Escape);
    battle.Run(0.1f);
    EXPECT_EQ(player.State(), CommonDefine::eState::IDLE);
    battle.DeliverHP(player, 0, EBattlePlayerState::Dead);
    // Death is final until a rebirth, so this request must be refused.
    player.ChangeState(CommonDefine::eState::IDLE);
    EXPECT_EQ(player.State(), CommonDefine::eState::DIED);
}

// Explosions come from a pool: the next one must not show the coins of the last one.
TEST(Participant, OnlyTheLocalPlayersExplosionShowsCoins) {
    BattleWorld battle;
    // The order matters: the third player explodes after the local player and would show coins
    // that were left switched on. All three exist before the first explosion, because the list is
    // built before the loop runs.
    for (const Ref<NetworkPlayer>& player : {battle.enemy, battle.me, Ref(&battle.AddPlayer(ETeam::B))}) {
        battle.DeliverHP(*player, 500, EBattlePlayerState::Battle);
        battle.DeliverHP(*player, 500, EBattlePlayerState::Escape);
        const Ref<EffectExpolsionCar> blast = battle.world->Find<EffectExpolsionCar>();
        ASSERT_TRUE(blast);
        EXPECT_EQ(blast->Host()->Find("coin")->IsActive(), player->IsMy());
        battle.Run(6);
        // The explosion must be gone before the next round, or Find could return the old one.
        EXPECT_FALSE(battle.world->Find<EffectExpolsionCar>());
    }
}

TEST(Participant, IgnoresRepeatedDeathsAndDeathsAfterTheMatch) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    battle.DeliverHP(player, 0, EBattlePlayerState::Dead);
    battle.Run(4);
    // The body has already disappeared, and a second death must not bring it back.
    player.NetDead();
    battle.Run(0.1f);
    EXPECT_FALSE(player.Character->Host()->IsActive());
    GameManager::Instance().EndMatchAtOnce();  // the match is over
    // Once the match has ended, neither the escape nor the death may have an effect.
    battle.DeliverHP(*battle.me, 10, EBattlePlayerState::Escape);
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    EXPECT_FALSE(battle.me->IsRunning || battle.me->IsDeath);
}

TEST(Participant, WinnersCheer) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    constexpr bool isWin = true;
    mate.GameFinish(isWin);
    // The loser gets the opposite flag and must play exactly "stun", while the winner may play any
    // animation that starts with "win".
    battle.enemy->GameFinish(!isWin);
    battle.Run(0.2f);
    EXPECT_TRUE(mate.Character->LastAnim().starts_with("win")) << mate.Character->LastAnim();
    EXPECT_EQ(battle.enemy->Character->LastAnim(), "stun");
    battle.Run(0.5f);
    battle.TakePicture(mate, "winner");
    battle.TakePicture(*battle.enemy, "loser");
}

// Attackers should see that their shots won't hurt.
TEST(Participant, IsSurroundedByBubbleWhileProtected) {
    BattleWorld battle;
    NetworkPlayer& enemy = *battle.enemy;
    // Accepts either of the two bubble effects. It must be active and its particles must be
    // playing, because the object may stay below the vehicle after the protection ends.
    const auto hasBubble = [&] {
        return std::ranges::any_of(std::array{"Regen_Shield", "unbeatable_Short"}, [&](const char* name) {
            const Ref<Object> bubble = Utility::FindChildByName(enemy.Vehicle->Host(), name);
            return bubble && bubble->IsActive() && bubble->Get<ParticleSystem>()->IsPlaying();
        });
    };
    enemy.SetInvincibility(true, NetworkPlayer::FROM_REBIRTH);
    // Looks 0.2 seconds before the end of the protection and, after another 0.4, 0.2 seconds
    // behind it.
    battle.Run(CommonDefine::INVINCIBILITY_TIME - 0.2f);
    EXPECT_TRUE(hasBubble());
    battle.Run(0.4f);
    EXPECT_FALSE(hasBubble());

    // Protects the enemy again and proves that the bubble is there. Each of the three ways to end
    // it early, by call, death or the end of the match, therefore starts from a visible bubble.
    const auto protectByBox = [&] {
        enemy.SetInvincibility(true, NetworkPlayer::FROM_BOX);
        battle.Run(4.8f);
        EXPECT_TRUE(hasBubble());
    };
    protectByBox();
    enemy.SetInvincibility(false, NetworkPlayer::FROM_BOX);
    // No time passes before this check or the two like it below, so the bubble must vanish at once
    // and not fade out.
    EXPECT_FALSE(hasBubble());
    protectByBox();
    battle.DeliverHP(enemy, 0, EBattlePlayerState::Dead);
    EXPECT_FALSE(hasBubble());
    // The enemy has to be alive again before a box can protect it once more.
    battle.DeliverHP(enemy, 600, EBattlePlayerState::Rebirth);
    protectByBox();
    enemy.GameFinish(false);
    EXPECT_FALSE(hasBubble());
}

// A teammate in front of the camera becomes translucent, together with vehicle, equipment and weapon.
TEST(Participant, TeammatesFadeWithVehicleAndWeapon) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    mate.Host()->Get<FadeBetweenAnB>()->Destroy();  // it would change the alpha
    const Ref<Renderer> heldModel = mate.CurrWeapon()->Host()->Below<MeshRenderer>();
    // A renderer without an override for the alpha counts as opaque, so the value is 1 then.
    const auto alpha = [](const Ref<Renderer>& renderer) {
        const ShaderValues::Entry* entry = renderer->Overrides().Find("_Alpha");
        return entry ? entry->value.x : 1;
    };
    mate.Alpha = 0.2f;
    // Called directly because no time passes here. Further below, Run makes the new alpha take
    // effect.
    mate.UpdateAlpha();
    for (const Ref<Renderer>& renderer :
         {heldModel, mate.Character->allRendererList.at(0), mate.Vehicle->allRendererList.at(0)})
        EXPECT_FLOAT_EQ(alpha(renderer), 0.2f) << renderer->Host()->name;
    // The override works only if the material knows the value. The teammate's weapon needs such a
    // material; the enemy's must not have it, since enemies don't fade.
    EXPECT_TRUE(heldModel->materials.at(0)->Has("_Alpha"));
    EXPECT_FALSE(battle.enemy->CurrWeapon()->Host()->Below<MeshRenderer>()->materials.at(0)->Has("_Alpha"));
    battle.TakePicture(mate, "faded");
    mate.AddWeaken({.FireWeaponID = int32_t(CommonDefine::eWeaponType::WEAKENGUN), .HitEquipID = BUGGY});
    battle.Run(0.1f);
    const Ref<Renderer> bomb = mate.WeakenList.at(0)->mesh;
    // The bomb stuck to the teammate is not made translucent but hidden, and it must return when
    // the teammate is opaque again.
    EXPECT_FALSE(bomb->IsEnabled());
    mate.Alpha = 1;
    battle.Run(0.1f);
    EXPECT_EQ(alpha(heldModel), 1);
    EXPECT_TRUE(bomb->IsEnabled());
}

// On a slow device some models arrive during the fight. Those of the local player must stay invisible, and those of a
// teammate must be as translucent as the teammate.
TEST(Participant, EquipmentThatLoadsLateIsAsTransparentAsItsPlayer) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    CreateManager& factory = CreateManager::Instance();
    mate.Host()->Get<FadeBetweenAnB>()->Destroy();  // it would change the alpha
    // The alpha is set before the new models exist, so they have to take it over when they arrive.
    mate.Alpha = 0.2f;
    battle.Run(0.1f);
    for (const Ref<NetworkPlayer>& player : {battle.me, Ref(&mate)}) {
        const Ref<Helm> oldHelmet = player->m_equipHelmet;
        const auto design = CreateManager::Design(player->Host());
        design->Helmet(VIKING_HELMET).Vest(TYRE_ARMOUR);
        // Both creations run side by side, as on loading, and the test goes on only when both have
        // ended.
        const RoutineHandle helmetCreation = factory.Start(factory.CreateHelmet(design, player, ASYNC)),
                            armourCreation = factory.Start(factory.CreateArmor(design, player, ASYNC));
        ASSERT_TRUE(UntilWithModels(
            battle, [&] { return !helmetCreation.IsRunning() && !armourCreation.IsRunning(); }, 10));
        battle.Run(0.2f);
        // Makes sure that the new helmet is in place; the checks below would otherwise look at the
        // old one.
        EXPECT_NE(player->m_equipHelmet, oldHelmet);
    }
    const auto equipmentOf = [](const NetworkPlayer& player) {
        return std::array{player.m_equipHelmet->Host()->Below<Renderer>(),
                          player.m_equipArmor->skinMeshObject->Get<Renderer>()};
    };
    for (const Ref<Renderer>& renderer : equipmentOf(*battle.me))
        EXPECT_FALSE(renderer->IsEnabled()) << renderer->Host()->name;
    // An override must exist at all; an opaque model would have none.
    for (const Ref<Renderer>& renderer : equipmentOf(mate))
        EXPECT_TRUE(renderer->Overrides().Find("_Alpha")) << renderer->Host()->name;
}

TEST(Participant, TakesUpTheWeaponInUseWhenItsModelArrives) {
    BattleWorld battle;
    NetworkPlayer& enemy = *battle.enemy;
    CreateManager& factory = CreateManager::Instance();
    const auto design = CreateManager::Design(enemy.Host());
    for (const int slot : {0, 1}) {
        // Stores the ID before the weapon is destroyed, as the design needs it to create the same
        // weapon again. The exchange empties the slot first, so the list doesn't keep a destroyed
        // object.
        design->weaponList[size_t(slot)] = enemy.m_weaponList.at(size_t(slot))->ID();
        std::exchange(enemy.m_weaponList.at(size_t(slot)), {})->Host()->Destroy();
    }
    const int32_t weaponInUse = design->weaponList[1];
    // The change arrives while neither model exists. There is nothing to hold yet, but the choice
    // must be remembered.
    battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = enemy.ID, .WeaponID = weaponInUse});
    EXPECT_FALSE(enemy.CurrWeapon());
    // The weapon in use, slot 1, arrives first. The one for slot 0 comes later and must not push
    // it out of the hands, so the same checks follow both arrivals.
    for (const int slot : {1, 0}) {
        const RoutineHandle creation = factory.Start(factory.CreateWeapon(design, &enemy, slot, ASYNC));
        ASSERT_TRUE(UntilWithModels(
            battle, [&] { return !creation.IsRunning(); }, 10));
        ASSERT_TRUE(enemy.CurrWeapon());
        EXPECT_EQ(enemy.CurrWeapon()->ID(), weaponInUse);
        EXPECT_TRUE(enemy.CurrWeapon()->Host()->IsActive());
    }
    // The weapon that is not in use must be hidden as soon as it has arrived.
    EXPECT_FALSE(enemy.m_weaponList.at(0)->Host()->IsActive());
}

// The intro shows the team, so its teammates must be opaque, even those in front of the camera.
TEST(Participant, TeammatesOnlyFadeDuringTheFight) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    mate.Host()->Get<FadeBetweenAnB>()->Destroy();  // it would change the alpha
    const Ref<Renderer> body = mate.Vehicle->allRendererList.at(0);
    // Takes the teammate out of the fight, which a new battle world has already begun, and into
    // the intro.
    mate.Stop();
    mate.GameIntro();
    mate.Alpha = 0.2f;
    battle.Run(0.2f);
    // The alpha is already 0.2 but must not reach the model yet. After Play the same value has to
    // be applied without being set again.
    EXPECT_FALSE(body->Overrides().Find("_Alpha"));
    mate.Play();
    battle.Run(0.2f);
    EXPECT_FLOAT_EQ(body->Overrides().GetFloat("_Alpha"), 0.2f);
}

TEST(Participant, TeammatesCanFadeDuringAndAfterSuperPower) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const std::vector<Ref<Renderer>> parts{mate.Character->allRendererList.at(0),
                                           mate.CurrWeapon()->Host()->Below<MeshRenderer>()};
    // The second round checks that the materials survive a complete change there and back, and
    // that the power can be given again.
    for (int round = 0; round < 2; ++round) {
        for (const bool hasSuperPower : {true, false}) {
            // In this message a set time switches the power on and a default DateTime ends it.
            battle.Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = mate.ID,
                                                            .EffectType = ESupplyBoxEffectType::SuperPower,
                                                            .ExpireTime = hasSuperPower ? battle.now : DateTime{}});
            battle.Run(0.1f);
            for (const Ref<Renderer>& renderer : parts) {
                SCOPED_TRACE(renderer->Host()->name);
                const Material& material = *renderer->materials.at(0);
                // Both the glowing material and the normal one must know the alpha, or the
                // teammate would stop fading when they are exchanged.
                EXPECT_TRUE(material.Has("_Alpha"));
                EXPECT_EQ(material.shader == "NORQ/WeaponTransparentAdd", hasSuperPower);
            }
        }
    }
}

TEST(Participant, EffectsAndDeathsInUnusualOrderCauseNoErrors) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    // Sends the damage first and the health after it, as two messages. The teammate is named as
    // the assistant in every death, even in the teammate's own, which is one of the unusual cases.
    const auto kill = [&](const NetworkPlayer& victim, const NetworkPlayer& killer) {
        battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = killer.ID,
                                               .VictimPID = victim.ID,
                                               .VictimState = EBattlePlayerState::Dead,
                                               .WeaponID = CROSSBOW,
                                               .AssistPIDs = {mate.ID}});
        battle.DeliverHP(victim, 0, EBattlePlayerState::Dead);
    };
    // The effect comes from the enemy whoever is hit, so in the last round the enemy hits itself.
    const auto effect = [&](EEffectType type, EEffectAction action, const NetworkPlayer& victim) {
        battle.Deliver(CPData_NotifyEffectEvent{.Action = action,
                                                .Type = type,
                                                .Value1 = 3,
                                                .Value2 = 500,
                                                .FirePID = battle.enemy->ID,
                                                .FireWeaponID = MJOLLNIR,
                                                .FireWeaponLevel = 1,
                                                .HitPID = victim.ID,
                                                .HitEquipID = BUGGY});
    };
    // Drops what was logged while the battle was set up. Each line written from here on becomes a
    // failure at the end.
    battle.log.clear();
    for (const Ref<NetworkPlayer>& player : {battle.me, Ref(&mate), battle.enemy}) {
        battle.DeliverHP(*player, 500, EBattlePlayerState::Battle);
        // Starts all 24 types before it ends the first one, which makes 48 messages per player.
        // The effects thus pile up and are released while others are still active.
        for (const EEffectAction action : {EEffectAction::Invoke, EEffectAction::Release})
            for (int type = 1; type <= 24; ++type) {
                effect(EEffectType(type), action, *player);
                battle.Step();
            }
        // The shield is raised just before the escape, so the player loses the vehicle with the
        // shield still in use.
        player->EquipShield(true);
        battle.DeliverHP(*player, 500, EBattlePlayerState::Escape);
        battle.Run(0.3f);
        kill(*player, player == battle.enemy ? *battle.me : *battle.enemy);
        // The local player's death may run its full course. The others are reborn after half a
        // second, while the body is still there.
        battle.Run(player == battle.me ? 6.f : 0.5f);
        battle.DeliverHP(*player, 500, EBattlePlayerState::Rebirth);
        battle.Run(0.5f);
        // Stun, death and rebirth follow without any time between them, so each must cope with the
        // unfinished state of the one before.
        effect(EEffectType::MakeStun, EEffectAction::Invoke, *player);
        kill(*player, *battle.enemy);
        battle.DeliverHP(*player, 500, EBattlePlayerState::Rebirth);
        battle.Run(2);
        EXPECT_FALSE(player->IsDeath);
    }
    // Only the first death of the enemy is the local player's work. The enemy causes the other
    // five, including the second one of its own, and none of those may count.
    EXPECT_EQ(battle.Battle().GameKillCount, 1);
    for (const std::string& line : battle.log) ADD_FAILURE() << line;
}
