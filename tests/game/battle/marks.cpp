// Most effects that the server puts on a player must be visible. All must disappear completely, when they end and when
// the player dies.
#include "core/flag.h"
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/net/protocol/battle_messages.h"
#include "game/screens/prefab_manager.h"
#include "render/effects.h"
#include "render/render.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "ui/widget.h"

namespace {

// A battle in which one player bears the effects and the other causes them. Tests compare
// Appearance() before and after an effect, so whatever else changes the look has to be settled
// first, which is why the constructor already runs a death and a return.
struct EffectWorld : BattleWorld {
    using IsOnMe = Flag<struct IsOnMeTag>;
    static constexpr IsOnMe ON_ME = true;
    explicit EffectWorld(IsOnMe isOnMe) : victim(isOnMe ? me : enemy), attacker(isOnMe ? enemy : me) {
        PanelIngameProfile& badges = PanelIngameProfile::Instance();
        badges.CreateTeam(), badges.CreateEnemy(), badges.EndIntro(), badges.Fight();
        Die();  // once before all comparisons, since the first respawn changes the health bars for good
    }
    // Invoke and Release must carry the same ID to mean the same effect; the default serves tests
    // with one effect at a time, and others pass their own IDs.
    void DeliverEffect(EEffectType type, EEffectAction action, int32_t weapon, int32_t id = 77) {
        Deliver(CPData_NotifyEffectEvent{.ID = id,
                                         .Action = action,
                                         .Type = type,
                                         .Value1 = 3,
                                         .FirePID = attacker->ID,
                                         .FireWeaponID = weapon,
                                         .FireWeaponLevel = 1,
                                         .HitPID = victim->ID,
                                         .HitEquipID = BUGGY,
                                         .HitY = 15});
    }
    // Switching on lets the effect expire 5 s from now. Switching off sends the same box with a
    // default DateTime in place of a time to come.
    void Box(ESupplyBoxEffectType type, bool isOn) {
        Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = victim->ID,
                                                 .ID = 1,
                                                 .EffectType = type,
                                                 .ExpireTime = isOn ? now + TimeSpan::OfSeconds(5) : DateTime{}});
    }
    // The pauses of 5, 3 and 4 s let the death, the return and the last health change play out, so
    // that Appearance() sees a settled scene 12 s later.
    void Die() {
        Deliver(CPData_NotifyDamageInfo{.AttackerPID = attacker->ID,
                                        .VictimPID = victim->ID,
                                        .VictimState = EBattlePlayerState::Dead,
                                        .WeaponID = CROSSBOW});
        DeliverHP(*victim, 0, EBattlePlayerState::Dead);
        Run(5);
        DeliverHP(*victim, 1000, EBattlePlayerState::Rebirth);
        Run(3);
        DeliverHP(*victim, 1000);
        Run(4);
        PanelIngameProfile::Instance().EnemyRegen(enemy->ID);  // hides the enemy's health bar at once
    }
    static bool IsDust(const Object& object) {  // such objects are ignored, since they depend on the ground
        // Checks the parents too, so parts of a dust effect are left out whatever their own names
        // are. Lower makes the search ignore case.
        for (const Object* at = &object; at; at = at->ParentPointer())
            if (Lower(at->name).find("dust") != std::string::npos) return true;
        return false;
    }
    // Describes how a renderer is coloured: its shaders, its tint and its textures by name. A mark
    // can change just these while the same renderers stay visible.
    static std::string ShadingOf(const Renderer& renderer) {
        std::string shadingText;
        const auto addTextures = [&](const ShaderValues* values) {
            const ShaderValues::Entry* tint = values ? values->Find("_Color") : nullptr;
            if (tint && tint->value != Vector4(1)) shadingText += " tinted";
            const ShaderValues::Entry* cutoff = values ? values->Find("_Cutoff") : nullptr;
            // values may be null where nothing is overridden. A cutoff of 0.4 lists the textures,
            // one of 1 or more skips them, and without a cutoff they are listed.
            if (!values || (cutoff && cutoff->value.x >= 1)) return;  // the effect's texture is invisible
            for (const ShaderValues::Entry& entry : values->entries)
                if (entry.hasTexture && entry.texture) shadingText += " " + entry.texture->name;
        };
        for (const Ref<Material>& material : renderer.materials)
            if (material) shadingText += " " + material->shader, addTextures(&material->values);
        addTextures(renderer.FindOverrides(-1));
        return shadingText;
    }
    // Lists what the victim, the camera and the display show, and all looping sounds.
    std::string Appearance() const {
        // A multiset sorts the entries, so the order in which objects are visited doesn't matter,
        // and it keeps duplicates, so a second copy of a mark still changes the text.
        std::multiset<std::string> visibleParts;
        for (const Ref<Object>& root : {Ref<Object>(victim->Host()), CameraManager::Instance().CamTrans(),
                                        PrefabManager::Instance().m_tfParent}) {
            // A particle system's renderer is left out here, because being enabled says nothing
            // about playing; the next loop lists the system if it plays.
            for (const Ref<Renderer>& renderer : root->AllBelow<Renderer>(ONLY_SHOWN))
                if (renderer->IsEnabled() && !IsDust(*renderer->Host()) && !renderer->Host()->Get<ParticleSystem>())
                    visibleParts.insert("renderer " + renderer->Host()->name + ShadingOf(*renderer));
            for (const Ref<ParticleSystem>& system : root->AllBelow<ParticleSystem>(ONLY_SHOWN))
                if (system->IsPlaying() && !IsDust(*system->Host()))
                    visibleParts.insert("particles " + system->Host()->name);
            for (const Ref<Widget>& widget : root->AllBelow<Widget>(ONLY_SHOWN))
                if (widget->DrawnAlpha() > 0) visibleParts.insert("widget " + widget->Host()->name);
        }
        // Loops are searched in the whole world and on hidden objects as well, because one that
        // goes on after its effect is a trace too.
        for (const Ref<AudioSource>& source : world->All<AudioSource>(HIDDEN_TOO))
            if (source->isLooping && source->IsPlaying()) visibleParts.insert("loop " + source->Host()->name);
        std::string text;
        for (const std::string& entry : visibleParts) text += entry + "\n";
        return text;
    }
    Ref<NetworkPlayer> victim, attacker;
};

using Hidden = Flag<struct HiddenTag>;
constexpr Hidden HIDDEN = true;
struct EffectCase {
    const char* name;
    std::function<void(EffectWorld&, bool)> toggle;
    bool isHidden = false;  // not shown to the local player, because it would hide the target
};
// The lambda captures by copy, because the case is kept in a table long after the arguments are
// gone.
EffectCase Effect(const char* name, EEffectType type, int32_t weapon, Hidden isHidden = false) {
    const auto toggle = [=](EffectWorld& w, bool isOn) {
        w.DeliverEffect(type, isOn ? EEffectAction::Invoke : EEffectAction::Release, weapon);
    };
    return {name, toggle, isHidden};
}
EffectCase Box(const char* name, ESupplyBoxEffectType type) {
    return {name, [=](EffectWorld& w, bool isOn) { w.Box(type, isOn); }};
}
const EffectCase EFFECT_CASES[] = {
    Effect("pull", EEffectType::InPull, HARPOON),
    Effect("flame", EEffectType::MakeFlame, CHAIN_GRENADE, HIDDEN),
    Effect("stun", EEffectType::MakeStun, CHAIN_GRENADE),
    Effect("shock", EEffectType::MakeElectricShock, MJOLLNIR),
    Effect("bomb", EEffectType::EquipBomb, WEAKENGUN),
    Box("super power", ESupplyBoxEffectType::SuperPower),
    Box("invincible", ESupplyBoxEffectType::Invincible),
    {"shield",
     [](EffectWorld& w, bool isOn) {
         // The server announces the enemy's shield, whereas the local player's rises while a
         // finger holds the button, so the two need different input.
         if (w.victim == w.enemy)
             return w.Deliver(CPData_NotifyActivateShieldInfo{.PID = w.enemy->ID, .IsActivated = isOn});
         const Ref<Object> button = w.Battle().PanelIngameUI()->buttons.m_shieldObject->Host();
         if (isOn)
             w.touch.Hold(button);
         else
             w.touch.Release();
     }},
};

TEST(StatusEffects, AreVisibleAndLeaveNoTraceAtTheirEnd) {
    // Eight effects on two players with two ends make 32 battles. Each gets its own world, so
    // nothing left by one case can alter the next.
    for (const EffectCase& effect : EFFECT_CASES)
        for (const bool isOnMe : {true, false})
            for (const bool isDeadly : {true, false}) {
                SCOPED_TRACE(std::string(effect.name) + (isOnMe ? " on me" : " on the enemy") +
                             (isDeadly ? ", dead" : ""));
                EffectWorld world(isOnMe);
                const std::string oldLook = world.Appearance();
                effect.toggle(world, true);
                world.Run(0.5f);
                // Of the cases in the table, the flame is the one that the local player doesn't
                // see on itself; its removal is still checked below.
                if (!effect.isHidden || !isOnMe) {
                    EXPECT_NE(world.Appearance(), oldLook) << "the mark must be visible";
                }
                // Before a death no Release is sent, so the death itself must clear the effect.
                // Otherwise 15 s let slow marks fade out.
                if (isDeadly)
                    world.Die();
                else
                    effect.toggle(world, false), world.Run(15);
                EXPECT_EQ(world.Appearance(), oldLook);
            }
}

// The winners must look the same whether or not they had an effect.
TEST(StatusEffects, DisappearWhenTheMatchEnds) {
    for (const bool isOnMe : {true, false}) {
        // Plays the same ending with or without an effect. Passing null gives the look to compare
        // with, taken anew for each side since the winning team changes with the victim.
        const auto finalLook = [&](const EffectCase* effect) {
            EffectWorld world(isOnMe);
            if (effect) effect->toggle(world, true);
            world.Run(0.5f);
            const ETeam winner = isOnMe ? ETeam::A : ETeam::B;
            world.Deliver(CPData_NotifyActivateShieldInfo{.PID = world.victim->ID, .IsActivated = false});
            world.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = winner});
            world.Deliver(
                CPData_NotifyEndBattleFieldInfo{.WinningTeam = winner, .ResultInfo = CBattlePlayerResultInfo{}});
            world.Run(4);  // less than the 5 s of a supply box's effect
            return world.Appearance();
        };
        const std::string lookWithoutEffect = finalLook(nullptr);
        for (const EffectCase& effect : EFFECT_CASES) {
            SCOPED_TRACE(std::string(effect.name) + (isOnMe ? " on me" : " on the enemy"));
            EXPECT_EQ(finalLook(&effect), lookWithoutEffect);
        }
    }
}

TEST(StatusEffects, HarpoonRopeDoesNotCrossItsVictimsView) {
    EffectWorld world(EffectWorld::ON_ME);
    world.DeliverEffect(EEffectType::InPull, EEffectAction::Invoke, HARPOON);
    world.Run(0.5f);
    const Ref<HarpoonChain> rope = world.world->Find<HarpoonChain>();
    ASSERT_TRUE(rope);
    // In the camera's own space a y below -5 means that the rope's first point is more than 5
    // under the eye.
    EXPECT_LT(CameraManager::Instance().CamTrans()->ToLocal(rope->m_harpoonLine->points.at(0)).y, -5);
}

// Super power makes the held weapon glow, even if the player changes weapons meanwhile. When it ends, none glows.
TEST(StatusEffects, WeaponsStopGlowingAfterSuperPower) {
    EffectWorld world(!EffectWorld::ON_ME);
    // Switches the enemy to a slot and tells whether the new weapon glows. A cutoff below 1 draws
    // the glow, and 1 hides it.
    const auto glowsAfterChangeTo = [&](EEquipSlot slot) {
        const int32_t weapon = BattleView::ItemOf(*world.enemy, slot)->ID;
        world.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = world.enemy->ID, .WeaponID = weapon});
        world.Run(0.5f);
        EXPECT_EQ(world.enemy->CurrWeapon()->ID(), weapon);
        return world.enemy->CurrWeapon()->GetCutOffValue() < 1;
    };
    std::string normalLook;
    // The second round repeats the first with weapons that have already glowed: Weapon1 must look
    // as it did before the first box, although it was put away and taken out during the effect.
    for (int box = 0; box < 2; ++box) {
        EXPECT_FALSE(glowsAfterChangeTo(EEquipSlot::Weapon1));
        if (box == 0) normalLook = world.Appearance();
        EXPECT_EQ(world.Appearance(), normalLook);
        world.Box(ESupplyBoxEffectType::SuperPower, true);
        glowsAfterChangeTo(EEquipSlot::Weapon2);
        EXPECT_TRUE(glowsAfterChangeTo(EEquipSlot::Weapon1));
        world.Box(ESupplyBoxEffectType::SuperPower, false);
        EXPECT_FALSE(glowsAfterChangeTo(EEquipSlot::Weapon2));
    }
}

TEST(StatusEffects, RaisedShieldGlowsDuringSuperPower) {
    EffectWorld world(EffectWorld::ON_ME);
    world.touch.Hold(world.Battle().PanelIngameUI()->buttons.m_shieldObject->Host());
    world.Run(0.5f);
    // Holding the button must have put the shield into the hand, or the checks below would look at
    // another weapon.
    ASSERT_EQ(world.Battle().m_weapon->CombatType(), CommonDefine::eCombatType::SHIELD);
    for (const bool hasSuperPower : {true, false}) {
        world.Box(ESupplyBoxEffectType::SuperPower, hasSuperPower);
        world.Run(0.1f);
        EXPECT_EQ(world.Battle().m_weapon->GetCutOffValue() < 1, hasSuperPower);
    }
}

TEST(StatusEffects, FlamesRiseFromTheVehicleAndColourItsRider) {
    EffectWorld world(!EffectWorld::ON_ME);
    const auto send = [&](EEffectAction action, float seconds) {
        world.DeliverEffect(EEffectType::MakeFlame, action, CHAIN_GRENADE);
        world.Run(seconds);
    };
    // Looks for the flames and for the texture on the rider, and fails if one is there without the
    // other.
    const auto isBurning = [&] {
        const bool hasFlames = world.Appearance().find("particles spray") != std::string::npos;
        const Ref<Renderer>& rider = world.victim->Character->charShaderControl->renderer;
        EXPECT_EQ(rider->Overrides().Find("_SubTex") != nullptr, hasFlames);
        return hasFlames;
    };
    send(EEffectAction::Invoke, 0.5f);
    EXPECT_TRUE(isBurning());
    // The second flame starts 0.1 s after the first ends and must outlive whatever still clears up
    // the first, so it is checked 4 s later.
    send(EEffectAction::Release, 0.1f);
    send(EEffectAction::Invoke, 4);  // before the last flames are out
    EXPECT_TRUE(isBurning());
    send(EEffectAction::Release, 4);
    EXPECT_FALSE(isBurning());
}

TEST(StatusEffects, ExplosionPutsOutFlames) {
    EffectWorld world(!EffectWorld::ON_ME);
    world.DeliverEffect(EEffectType::MakeFlame, EEffectAction::Invoke, CHAIN_GRENADE);
    world.Run(0.5f);
    EXPECT_NE(world.Appearance().find("particles spray"), std::string::npos);
    // No Release follows, so the explosion alone must end the flames; 4 s let the last particles
    // die.
    world.DeliverEffect(EEffectType::Explosion, EEffectAction::Invoke, CHAIN_GRENADE);
    world.Run(4);
    EXPECT_EQ(world.Appearance().find("particles spray"), std::string::npos);
}

TEST(StatusEffects, GaugeShowsTheNextTimeBombToExplode) {
    EffectWorld world(EffectWorld::ON_ME);
    const Ref<UIIngameProfile> badge = world.me->UiProfile();
    // Bombs placed 1 s apart have different times left, so the gauge's value tells which bomb it
    // shows.
    for (const int id : {1, 2, 3}) {
        world.DeliverEffect(EEffectType::EquipBomb, EEffectAction::Invoke, WEAKENGUN, id);
        world.Run(1);
    }
    // This is a copy, because a release may change WeakenList while the loop still needs all three
    // bombs at their old positions: ID 1 is bombs[0].
    const std::vector<Ref<Weaken>> bombs = world.me->WeakenList;
    ASSERT_EQ(bombs.size(), 3u);
    for (const int id : {1, 2, 3}) {
        EXPECT_TRUE(badge->TimeBombObject->IsActive()) << id;
        EXPECT_NEAR(badge->TimeBombBar->value, bombs[size_t(id) - 1]->TimeRange(), 0.02f) << id;
        world.DeliverEffect(EEffectType::EquipBomb, EEffectAction::Release, WEAKENGUN, id);
        world.Run(0.5f);
    }
    EXPECT_FALSE(badge->TimeBombObject->IsActive());
}

// The local player's head is the camera, in front of which the bomb would explode during the finish.
TEST(StatusEffects, TimeBombOnThePlayersHelmetEndsWithTheMatch) {
    EffectWorld world(EffectWorld::ON_ME);
    world.me->AddWeaken({.FireWeaponID = WEAKENGUN, .HitEquipID = BUCKET_HELMET});
    world.me->GameFinish(true);
    world.Run(0.1f);
    EXPECT_FALSE(world.world->Find<Weaken>());
}

TEST(StatusEffects, CarWashRemovesDirtAtOnce) {
    for (const bool isOnMe : {true, false}) {
        EffectWorld world(isOnMe);
        // The vehicle's cutoff and the rider's texture must agree, so cleaning just one of them
        // fails as well.
        const auto isDirty = [&] {
            world.Run(0.5f);
            const bool isVehicleDirty = world.victim->Vehicle->GetCutOffValue() < 1;
            const Ref<Renderer>& rider = world.victim->Character->charShaderControl->renderer;
            EXPECT_EQ(rider->Overrides().Find("_SubTex") != nullptr, isVehicleDirty) << isOnMe;
            return isVehicleDirty;
        };
        // Vehicle and rider are dirtied by separate calls, but the one car wash event must clean
        // both.
        world.victim->Vehicle->HitTomatoEffect();
        world.victim->Character->ActiveDebuff(CommonDefine::eDebuff::TOMATO);
        EXPECT_TRUE(isDirty()) << isOnMe;
        world.DeliverEffect(EEffectType::ClearAbnormal, EEffectAction::Invoke, CAR_WASH);
        EXPECT_FALSE(isDirty()) << isOnMe;
    }
}

// While models load, the teammate and the local player's badge both have the ID 0. They must not stay connected.
TEST(PlayerBadges, TeammateWhoLoadsLateDoesNotUseThePlayersBadge) {
    EffectWorld world(EffectWorld::ON_ME);
    NetworkPlayer& mate = world.AddPlayer(ETeam::A);
    const Ref<UIIngameProfile> ownBadge = PanelIngameProfile::Instance().userProfile;
    // Both IDs are set to 0 before the badge is looked up, which is when the mix-up can happen;
    // the old IDs are kept for the restoration below.
    const int64_t ownID = std::exchange(ownBadge->ID, 0), mateID = std::exchange(mate.ID, 0);
    EXPECT_TRUE(mate.UiProfile());
    ownBadge->ID = ownID, mate.ID = mateID;
    EXPECT_TRUE(mate.UiProfile() != ownBadge);
    // A teammate still tied to the local player's badge would mark that badge as dead here.
    world.DeliverHP(mate, 0, EBattlePlayerState::Dead);
    EXPECT_FALSE(ownBadge->IsDeath());
}

}  // namespace
