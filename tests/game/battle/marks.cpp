// Whatever the server puts on somebody is seen, and leaves nothing behind: neither when it ends, nor when he dies of
// it.
#include "core/flag.h"
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/net/protocol/battle_messages.h"
#include "game/screens/prefab_manager.h"
#include "render/effects.h"
#include "render/render.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "ui/widget.h"

namespace {

struct Struck : BattleWorld {
    using IsMine = Flag<struct IsMineTag>;
    static constexpr IsMine MINE = true;
    explicit Struck(IsMine isMine) : victim(isMine ? me : enemy), other(isMine ? enemy : me) {
        PanelIngameProfile& badges = PanelIngameProfile::Instance();
        badges.CreateTeam(), badges.CreateEnemy(), badges.EndIntro(), badges.Fight();
        Die();  // from his return on his bars stay as they are
    }
    void Effect(EEffectType type, EEffectAction action, int32_t weapon) {
        Deliver(CPData_NotifyEffectEvent{.ID = 77,
                                         .Action = action,
                                         .Type = type,
                                         .Value1 = 3,
                                         .FirePID = other->ID,
                                         .FireWeaponID = weapon,
                                         .FireWeaponLevel = 1,
                                         .HitPID = victim->ID,
                                         .HitEquipID = BUGGY,
                                         .HitY = 15});
    }
    void Box(ESupplyBoxEffectType type, bool on) {
        Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = victim->ID,
                                                 .ID = 1,
                                                 .EffectType = type,
                                                 .ExpireTime = on ? now + Span::OfSeconds(5) : DateTime{}});
    }
    void Die() {
        Deliver(CPData_NotifyDamageInfo{.AttackerPID = other->ID,
                                        .VictimPID = victim->ID,
                                        .VictimState = EBattlePlayerState::Dead,
                                        .WeaponID = CROSSBOW});
        DeliverHP(*victim, 0, EBattlePlayerState::Dead);
        Run(5);
        DeliverHP(*victim, 1000, EBattlePlayerState::Rebirth);
        Run(3);
        DeliverHP(*victim, 1000);
        Run(4);
        PanelIngameProfile::Instance().EnemyRegen(enemy->ID);  // his health would still be shown for a while
    }
    static bool IsDust(const Object& one) {  // it comes and goes with the ground
        for (const Object* at = &one; at; at = at->Owner())
            if (Lower(at->name).find("dust") != std::string::npos) return true;
        return false;
    }
    // What is drawn and heard on him and before the lens, and what the display says.
    std::string Look() const {
        std::multiset<std::string> seen;
        for (const Ref<Object>& place : {Ref<Object>(victim->Host()), CameraManager::Instance().CamTrans(),
                                         PrefabManager::Instance().m_tfParent}) {
            for (const Ref<Renderer>& one : place->AllBelow<Renderer>(ONLY_SHOWN))
                if (one->IsEnabled() && !IsDust(*one->Host()) && !one->Host()->Get<ParticleSystem>())
                    seen.insert("renderer " + one->Host()->name);
            for (const Ref<ParticleSystem>& one : place->AllBelow<ParticleSystem>(ONLY_SHOWN))
                if (one->IsPlaying() && !IsDust(*one->Host())) seen.insert("particles " + one->Host()->name);
            for (const Ref<Widget>& one : place->AllBelow<Widget>(ONLY_SHOWN))
                if (one->DrawnAlpha() > 0) seen.insert("widget " + one->Host()->name);
        }
        for (const Ref<AudioSource>& one : world->All<AudioSource>(HIDDEN_TOO))
            if (one->isLooping && one->IsPlaying()) seen.insert("loop " + one->Host()->name);
        std::string all;
        for (const std::string& one : seen) all += one + "\n";
        return all;
    }
    Ref<NetworkPlayer> victim, other;
};

using Hidden = Flag<struct HiddenTag>;
constexpr Hidden HIDDEN = true;
struct Mark {
    const char* name;
    std::function<void(Struck&, bool)> put;
    bool isHidden = false;  // before the own lens it would hide the target
};
Mark Effect(const char* name, EEffectType type, int32_t weapon, Hidden isHidden = false) {
    const auto put = [=](Struck& w, bool on) {
        w.Effect(type, on ? EEffectAction::Invoke : EEffectAction::Release, weapon);
    };
    return {name, put, isHidden};
}
Mark Box(const char* name, ESupplyBoxEffectType type) {
    return {name, [=](Struck& w, bool on) { w.Box(type, on); }};
}
const Mark MARKS[] = {
    Effect("pull", EEffectType::InPull, HARPOON),
    Effect("flame", EEffectType::MakeFlame, CHAIN_GRENADE, HIDDEN),
    Effect("stun", EEffectType::MakeStun, CHAIN_GRENADE),
    Effect("shock", EEffectType::MakeElectricShock, MJOLLNIR),
    Effect("bomb", EEffectType::EquipBomb, WEAKENGUN),
    Box("super power", ESupplyBoxEffectType::SuperPower),
    Box("invincible", ESupplyBoxEffectType::Invincible),
    {"shield",
     [](Struck& w, bool on) {
         if (w.victim == w.enemy)
             return w.Deliver(CPData_NotifyActivateShieldInfo{.PID = w.enemy->ID, .IsActivated = on});
         const Ref<Object> button = w.Battle().PanelIngameUI()->buttons.m_shieldObject->Host();
         if (on)
             w.touch.Hold(button);
         else
             w.touch.Release();
     }},
};

TEST(Marks, ComeAndGo) {
    for (const Mark& one : MARKS)
        for (const bool isMine : {true, false})
            for (const bool isDeadly : {true, false}) {
                SCOPED_TRACE(std::string(one.name) + (isMine ? " on me" : " on the enemy") +
                             (isDeadly ? ", dead" : ""));
                Struck world(isMine);
                const std::string before = world.Look();
                one.put(world, true);
                world.Run(0.5f);
                if (!one.isHidden || !isMine) {
                    EXPECT_NE(world.Look(), before) << "nothing is seen";
                }
                if (isDeadly)
                    world.Die();
                else
                    one.put(world, false), world.Run(15);
                EXPECT_EQ(world.Look(), before);
            }
}

// The winners stand there as if nothing had been on them.
TEST(Marks, GoWithTheMatch) {
    for (const bool isMine : {true, false}) {
        const auto lookAtTheEnd = [&](const Mark* mark) {
            Struck world(isMine);
            if (mark) mark->put(world, true);
            world.Run(0.5f);
            const ETeam winner = isMine ? ETeam::A : ETeam::B;
            world.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = winner});
            world.Deliver(
                CPData_NotifyEndBattleFieldInfo{.WinningTeam = winner, .ResultInfo = CBattlePlayerResultInfo{}});
            world.Run(4);  // sooner than any of them would go by itself
            return world.Look();
        };
        const std::string unmarked = lookAtTheEnd(nullptr);
        for (const Mark& one : MARKS) {
            SCOPED_TRACE(std::string(one.name) + (isMine ? " on me" : " on the enemy"));
            EXPECT_EQ(lookAtTheEnd(&one), unmarked);
        }
    }
}

// The weapon that he held when it came glows with him, also when he takes it up once more; afterwards none does.
TEST(Marks, WhoeverHadSuperPowerNoLongerGlows) {
    Struck world(!Struck::MINE);
    const auto isGlowingWith = [&](EEquipSlot slot) {
        const int32_t weapon = BattleView::ItemOf(*world.enemy, slot)->ID;
        world.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = world.enemy->ID, .WeaponID = weapon});
        world.Run(0.5f);
        EXPECT_EQ(world.enemy->CurrWeapon()->ID(), weapon);
        return world.enemy->CurrWeapon()->GetCutOffValue() < 1;
    };
    for (int box = 0; box < 2; ++box) {
        EXPECT_FALSE(isGlowingWith(EEquipSlot::Weapon1));
        world.Box(ESupplyBoxEffectType::SuperPower, true);
        isGlowingWith(EEquipSlot::Weapon2);
        EXPECT_TRUE(isGlowingWith(EEquipSlot::Weapon1));
        world.Box(ESupplyBoxEffectType::SuperPower, false);
        EXPECT_FALSE(isGlowingWith(EEquipSlot::Weapon2));
    }
}

TEST(Marks, FlamesRiseFromTheVehicleAndColourItsRider) {
    Struck world(!Struck::MINE);
    const auto tell = [&](EEffectAction action, float seconds) {
        world.Effect(EEffectType::MakeFlame, action, CHAIN_GRENADE);
        world.Run(seconds);
    };
    const auto isBurning = [&] {
        const bool isRising = world.Look().find("particles spray") != std::string::npos;
        const Ref<Renderer>& rider = world.victim->Character->charShaderControl->renderer;
        EXPECT_EQ(rider->Overrides().Find("_SubTex") != nullptr, isRising);
        return isRising;
    };
    tell(EEffectAction::Invoke, 0.5f);
    EXPECT_TRUE(isBurning());
    tell(EEffectAction::Release, 0.1f);
    tell(EEffectAction::Invoke, 4);  // before the last flames are out
    EXPECT_TRUE(isBurning());
    tell(EEffectAction::Release, 4);
    EXPECT_FALSE(isBurning());
}

TEST(Marks, ExplosionPutsOutFlames) {
    Struck world(!Struck::MINE);
    world.Effect(EEffectType::MakeFlame, EEffectAction::Invoke, CHAIN_GRENADE);
    world.Run(0.5f);
    EXPECT_NE(world.Look().find("particles spray"), std::string::npos);
    world.Effect(EEffectType::Explosion, EEffectAction::Invoke, CHAIN_GRENADE);
    world.Run(4);
    EXPECT_EQ(world.Look().find("particles spray"), std::string::npos);
}

TEST(Marks, DirtIsWashedOffAtOnce) {
    for (const bool isMine : {true, false}) {
        Struck world(isMine);
        const auto isDirty = [&] {
            world.Run(0.5f);
            const bool isVehicle = world.victim->Vehicle->GetCutOffValue() < 1;
            const Ref<Renderer>& rider = world.victim->Character->charShaderControl->renderer;
            EXPECT_EQ(rider->Overrides().Find("_SubTex") != nullptr, isVehicle) << isMine;
            return isVehicle;
        };
        world.victim->Vehicle->HitTomatoEffect();
        world.victim->Character->ActiveDebuff(CommonDefine::eDebuff::TOMATO);
        EXPECT_TRUE(isDirty()) << isMine;
        world.Effect(EEffectType::ClearAbnormal, EEffectAction::Invoke, CAR_WASH);
        EXPECT_FALSE(isDirty()) << isMine;
    }
}

// While his models come he has no number yet, and neither has the own badge.
TEST(Marks, WhoeverIsAskedEarlyStillFindsHisOwnBadge) {
    Struck world(Struck::MINE);
    NetworkPlayer& mate = world.AddPlayer(ETeam::A);
    const Ref<UIIngameProfile> own = PanelIngameProfile::Instance().userProfile;
    const int64_t mine = std::exchange(own->ID, 0), his = std::exchange(mate.ID, 0);
    EXPECT_TRUE(mate.UiProfile());
    own->ID = mine, mate.ID = his;
    EXPECT_TRUE(mate.UiProfile() != own);
    world.DeliverHP(mate, 0, EBattlePlayerState::Dead);
    EXPECT_FALSE(own->IsDeath());
}

}  // namespace
