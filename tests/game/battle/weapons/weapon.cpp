// The cycle of the local player's weapon: draw, shoot, reload.
#include "core/flag.h"
#include "core/text.h"
#include "game/battle/weapons/cross_bow.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/presentation/sound/background_audio_mixer_data.h"
#include "tests/game/battle/weapons/shooting_range.h"
#include "tests/game/items.h"

using CommonDefine::eCombatType;
using State = Weapon::State;

TEST(Weapon, ReloadsWhenItsMagazineIsEmpty) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("crossbow");
    const int magazine = bow->UsingMagazine();
    for (int shot = 1; shot <= magazine; ++shot) {
        range.Hold(0.5f);
        ASSERT_EQ(bow->state(), State::SHOOTWAIT);
        range.Release();
        EXPECT_EQ(bow->state(), State::SHOOT);
        EXPECT_EQ(bow->UsingMagazine(), magazine - shot);
        range.Run(1.1f);
        EXPECT_EQ(bow->state(), State::SHOOT) << "the next shot must wait for 1.2 s";
        range.Run(0.2f);
    }
    EXPECT_EQ(bow->state(), State::RELOAD);
    range.Run(1.3f);
    EXPECT_EQ(bow->state(), State::IDLE);
    EXPECT_EQ(bow->UsingMagazine(), magazine);
}

// These two reload for the length of their clip, while cards, bots and server use the table.
TEST(Weapon, ReloadsAsLongAsItsTableSays) {
    for (const char* name : {"weakengun", "chain_grenade"}) {
        ShootingRange range;
        const Ref<Weapon> weapon = range.Equip(name);
        EXPECT_NEAR(weapon->GetAnimLength(State::RELOAD), float(weapon->Row()->ReloadCooltime) * 0.001f, 0.01f)
            << name << "/reload.clip must last ReloadCooltime";
    }
}

TEST(Weapon, ShootsNothingWhenReleasedTooSoon) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("crossbow");
    range.Hold(0.1f);
    ASSERT_EQ(bow->state(), State::PULL);
    range.Release();
    range.Run(1);
    EXPECT_EQ(bow->state(), State::IDLE);
    EXPECT_FALSE(World::Current().Find<Arrow>());
}

TEST(Weapon, ShootingDelayComesFromItsStats) {
    for (const auto& [stat, seconds] : {std::pair(600, 0.6f), {2400, 2.4f}, {0, 0.f}}) {
        ShootingRange range;
        range.AddStats(CROSSBOW, {{EEquipStat::ShootingDelay, stat}});
        const Ref<Weapon> bow = range.Equip("crossbow");
        range.Hold(4);
        range.Release();
        if (seconds > 0) {
            range.Run(seconds - 0.1f);
            EXPECT_EQ(bow->state(), State::SHOOT) << stat;
        }
        range.Run(0.2f);
        EXPECT_EQ(bow->state(), State::IDLE) << stat;
    }
}

TEST(Weapon, CannotBeUsedWhileItIsBlocked) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("crossbow");
    EXPECT_TRUE(bow->IsPossible());
    range.me->IsRunning = true;
    EXPECT_TRUE(bow->IsPossible()) << "the crossbow must be usable on foot, too";
    bow->NotUse(true);
    EXPECT_FALSE(bow->IsPossible());
    range.weaponSystem->ClearNotUsing(eCombatType::WEAPON_1);
    EXPECT_TRUE(bow->IsPossible());
}

TEST(Weapon, ZoomEndsAfterAShot) {
    for (const char* name : {"crossbow", "rocket_launcher", "firework", "weakengun", "flame_thrower", "minigun"}) {
        ShootingRange range;
        const Ref<Camera> camera = range.camera->Get<Camera>();
        const float normalAngle = camera->fieldOfView;
        const Ref<Weapon> weapon = range.Equip(name);
        range.Hold(2);
        EXPECT_FLOAT_EQ(camera->fieldOfView, float(weapon->Row()->ZoomFactor)) << name;
        range.Release(), range.Run(1);
        EXPECT_FLOAT_EQ(camera->fieldOfView, normalAngle) << name;
    }
}

TEST(Weapon, ScopeZoomsOutGradually) {
    ShootingRange range;
    range.Equip("rifle");
    range.Hold(2), range.Release(), range.Run(0.6f);
    const float angle = range.camera->Get<Camera>()->fieldOfView;
    EXPECT_TRUE(angle > 20 && angle < 35) << angle << " must be between 12° and 40° in the middle of the zoom";
    range.Run(0.2f);
    EXPECT_FLOAT_EQ(range.camera->Get<Camera>()->fieldOfView, 40);
}

TEST(Weapon, ReloadSoundIsAsFastAsTheReload) {
    const auto speedOfSound = [](int reloadMilliseconds) {
        ShootingRange range;
        const auto mix = FindTemplate("Prefab/ArenaMix")->Copy()->Get<BackgroundAudioMixerData>();
        AudioMixerManager::Instance().SetMixerData(mix);
        range.AddStats(CROSSBOW, {{EEquipStat::ReloadCooltime, reloadMilliseconds}});
        range.Equip("crossbow")->OnReload();
        return mix->WeaponMixerGroup()->pitch;
    };
    const float normalSpeed = speedOfSound(1200);
    EXPECT_NEAR(normalSpeed, 1, 0.1f);
    EXPECT_FLOAT_EQ(speedOfSound(600), 2 * normalSpeed);
}

static std::string DescribeParts(const Object& parent) {  // positions and sizes of all parts, in 1/100
    std::string text;
    for (const Object* part : parent.Children()) {
        const Vector3 at = part->LocalPosition() * 100.f, size = part->LocalScale() * 100.f;
        text += Format("{0} {1:n0} {2:n0} {3:n0}, {4:n0} {5:n0} {6:n0}\n", part->name, at.x, at.y, at.z, size.x, size.y,
                       size.z);
        text += DescribeParts(*part);
    }
    return text;
}

// Animations move parts of a weapon. The parts must be in place again even if the weapon is put away meanwhile.
TEST(Weapon, PartsAreBackInPlaceAfterAnInterruptedAnimation) {
    const auto shoot = [](ShootingRange& range) { range.Hold(1), range.Release(), range.Run(0.1f); };
    const auto swing = [](ShootingRange& range) { range.Hold(0.15f); };
    const auto reload = [](ShootingRange& range) { range.game->m_weapon->OnReload(), range.Run(0.3f); };
    const std::pair<const char*, std::function<void(ShootingRange&)>> cases[] = {
        {"crossbow", shoot}, {"spring_punch", shoot}, {"grenade", shoot},         {"mjollnir", shoot},
        {"axe", swing},      {"revolver", reload},    {"rocket_launcher", reload}};
    for (const auto& [name, startAnimation] : cases) {
        ShootingRange range;
        const Ref<Weapon> weapon = range.Equip(name);
        range.Equip("minigun", eCombatType::WEAPON_2);
        const std::string oldParts = DescribeParts(*weapon->Host());
        startAnimation(range);
        EXPECT_NE(DescribeParts(*weapon->Host()), oldParts) << name;
        range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_2, AT_ONCE, !WeaponSystem::MUTE);
        range.Run(0.5f);
        range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_1, AT_ONCE, !WeaponSystem::MUTE);
        range.Run(4);  // some weapons still reload
        EXPECT_EQ(DescribeParts(*weapon->Host()), oldParts) << name;
    }
}

// -- slots

TEST(WeaponSystem, ShowsOneWeaponAtATime) {
    ShootingRange range;
    const Ref<Weapon> crossbow = range.Equip("crossbow"), bow = range.Equip("bow", eCombatType::WEAPON_3);
    EXPECT_FALSE(range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_1, !AT_ONCE, !WeaponSystem::MUTE))
        << "a weapon that is already held must not be selected again";
    EXPECT_FALSE(range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_2, !AT_ONCE, !WeaponSystem::MUTE))
        << "an empty slot must be refused";
    EXPECT_FALSE(range.weaponSystem->ChangeWeapon(eCombatType::CONSUMABLE, AT_ONCE, !WeaponSystem::MUTE))
        << "a slot that doesn't exist must be refused";
    EXPECT_TRUE(crossbow->_activeSelf());
    EXPECT_TRUE(range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_3, !AT_ONCE, !WeaponSystem::MUTE));
    EXPECT_FALSE(crossbow->_activeSelf());
    EXPECT_EQ(range.game->m_weapon, bow);
    bow->NotUse(true);
    crossbow->NotUse(true);
    EXPECT_FALSE(range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_1, !AT_ONCE, !WeaponSystem::MUTE))
        << "a weapon that can't be used must be refused";
    EXPECT_TRUE(range.weaponSystem->ChangeWeapon(eCombatType::WEAPON_1, AT_ONCE, !WeaponSystem::MUTE))
        << "AT_ONCE must skip this check";
}
