// One player with his weapons in front of the lens and somebody to shoot at, with no arena around them.
//
//     ShootingRange range;
//     Ref<CrossBow> bow = range.Take<CrossBow>("crossbow");
//     range.Hold(1);
//     range.Release();
#pragma once
#include "assets/bundle.h"
#include "audio/audio.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/weapons/projectile.h"
#include "game/weapons/weapon.h"
#include "game/weapons/weapon_system.h"
#include "io/files.h"
#include "physics/physics.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "world/template.h"

// The built content is the first base, so it is ready before the world is made and goes after it.
class ShootingRange : public BuiltContent, public LobbyWorld {
public:
    ShootingRange() {
        Physics::Attach(*world);
        Render::Attach(*world);
        Audio::Attach(*world);
        LogIn();
        lens = Object::Create("lens");
        lens->Add<Camera>();
        const Ref<Object> battle = Object::Create("battle");
        game = battle->Add<GameManager>();
        // The parts of the battle are connected by hand here, with one object carrying all of
        // them.
        game->hands.m_weaponSystem = system = battle->Add<WeaponSystem>();
        game->hands.m_arm = battle->Add<Arm>();
        // The axe needs some transform to hang on; the battle's own object serves for it.
        game->hands.m_arm->m_dummyAxeTrans = battle;
        me = Object::Create("me")->Add<NetworkPlayer>();
        me->ID = 7;
        game->Player = me;
        // One step with everything connected, before the first weapon is taken.
        Step();
    }

    ~ShootingRange() {  // what they hold of the built-in set ends with it
        for (const Ref<Bundle>& one : bundles) one->Close(Loaded::Destroy);
    }

    // A weapon from its bundle, into a slot. The first one is taken up.
    template <class T>
    Ref<T> Take(const std::string& name, CommonDefine::eCombatType slot = CommonDefine::eCombatType::WEAPON_1) {
        // The name has to be a WeaponAssetID of the weapon table, because the row is used without
        // a check.
        const auto* row = FindRow(name);
        // The bundle is kept in the list, so it stays open for as long as the range exists.
        const Ref<Template> model = bundles.emplace_back(OpenBundle(name))->template Load<Template>(name);
        const Ref<T> weapon = model->root->Copy(lens)->template Get<T>();
        // Switched off before Init, so the weapon isn't active until it is taken up.
        weapon->SetActive(false);
        weapon->Init(row, DataManager::GetRefWeaponLVup(row->ID, 1), slot, row->UsingLimit);
        // The projectile is looked up in the weapon's own bundle. If there is no name or no such
        // asset, the weapon keeps the projectile it came with.
        if (!weapon->m_strProjectile.empty())
            if (const Ref<Template> shot = bundles.back()->template Load<Template>(weapon->m_strProjectile))
                weapon->m_orgProjectile = shot->root->template Get<Projectile>();
        system->SetWeapon(slot, weapon);
        // With empty hands the weapon is taken up and gets a second to be ready. Later weapons
        // just fill their slot, and the test has to change to them.
        if (!system->CurrWeapon()) {
            system->ChangeWeapon(slot, true, true);
            Run(1);
        }
        return weapon;
    }
    // Adds an entry of level 1 in slot 1 to the player's equipment; earlier entries remain.
    void Equip(int32_t id, std::vector<CEquipStatInfo> stats) {
        me->EquipInfos.push_back({.Slot = EEquipSlot(1), .ID = id, .Level = 1, .Stats = std::move(stats)});
    }

    // Works like a finger that stays down: every step updates the pull and starts a new one
    // whenever the weapon is idle, so a weapon that returns to idle is pulled again. With 0
    // seconds nothing happens.
    void Hold(float seconds) {
        for (const double end = GameTime().now + seconds; GameTime().now < end;) {
            game->m_weapon->UpdatePull();
            if (game->m_weapon->state() == Weapon::State::IDLE) game->m_weapon->OnPull();
            Step();
        }
    }
    // Fires if the weapon is waiting for the shot. A release from IDLE or PULL comes too early and
    // cancels, and in other states nothing is done.
    void Release() {
        const Weapon::State state = game->m_weapon->state();
        if (state == Weapon::State::SHOOTWAIT)
            game->m_weapon->OnShoot();
        else if (state == Weapon::State::IDLE || state == Weapon::State::PULL)
            game->m_weapon->Cancel();
    }

    Ref<Object> lens;
    Ref<GameManager> game;
    Ref<WeaponSystem> system;
    Ref<NetworkPlayer> me;

private:
    // Searches the table from the start and returns the first match, or null if there is none.
    static const CRefWeapon* FindRow(const std::string& asset) {
        for (const CRefWeapon& row : DataManager::DicRefWeapon())
            if (row.WeaponAssetID == asset) return &row;
        return nullptr;
    }
    // For "crossbow" this reads Android/crossbow.bundle, which has to exist. The hash is computed
    // from the bytes just read, so it fits the content without a separate list.
    static Ref<Bundle> OpenBundle(const std::string& name) {
        const Bytes content = *Files::Read(Folder() / "Android" / (name + ".bundle"));
        return Bundle::Open(BundleFile(content), Hash128::Of(content));
    }
    std::vector<Ref<Bundle>> bundles;
};
