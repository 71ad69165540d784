// The local player with weapons, and enemies made of boxes: a battle without models of participants.
//
//     ShootingRange range;
//     const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
//     const Ref<Weapon> bow = range.Equip("crossbow");
//     range.AimAt(enemy->_position() + Vector3(0, 17, 0));  // aims at the rider
//     range.Hold(1), range.Release(), range.Run(1);
//     EXPECT_EQ(range.Take<CPData_NotifyHitInfo>().size(), 1u);
#pragma once
#include "assets/bundle.h"
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/rider/arm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "io/files.h"
#include "physics/physics.h"
#include "tests/game/battle/bare_participant.h"
#include "tests/game/built_content.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "tests/game/look.h"
#include "ui/interface.h"
#include "world/template.h"

using NORQ::ReferenceTable::CRefWeapon, NORQ::ReferenceTable::DataManager;

// The constructor builds the arena, the local player, the ground and the light. Tests then add
// enemies and weapons, turn the camera, and play the touch with Hold and Release. These two act on
// game->m_weapon, whatever is in the hand at that moment, so a weapon has to be equipped first.
// BuiltContent is the first base, so it is constructed before the world and destroyed after it.
class ShootingRange : public BuiltContent, public LobbyWorld {
public:
    ShootingRange() {
        Interface::Attach(*world);
        LogIn();
        Connect(EServerType::Battle);
        FindTemplate("Battle/Arena")->Copy();
        Step();
        // The lookup must come before the first Join, which registers its player with game.
        game = world->Find<GameManager>();
        weaponSystem = game->hands.m_weaponSystem;
        camera = CameraManager::Instance().CamTrans();
        me = Join("me", 7, CommonDefine::Team::USER, {});
        me->Vehicle = me->Host()->Add<VehicleObject>();
        game->Player = me;
        const Ref<Object> ground = Object::Create("ground");
        ground->SetLayer(LayerNumber("Background"));
        // Shots.RaiseDustFromTheGround waits for an effect named after this tag, Hit_BG_Sand.
        ground->tag = "BG_Sand";
        ground->Add<BoxCollider>()->size = {4000, 2, 4000};
        const Ref<Object> sun = Object::Create("sun");
        sun->SetAngles({50, -30, 0});
        sun->Add<Sun>();
        Step();
    }
    ~ShootingRange() {  // closes the bundles before the built-in assets to which they refer are destroyed
        for (const Ref<Bundle>& bundle : bundles) bundle->Close(LoadedResources::Destroy);
    }

    // Adds an enemy: a vehicle made of one box, with a rider made of two.
    Ref<NetworkPlayer> AddEnemy(Vector3 at, int64_t id = 9) {
        // Ids tell victims apart in hit messages. The local player has 7 and an enemy 9 by
        // default, so a second enemy needs an id of its own.
        const Ref<NetworkPlayer> enemy = Join("enemy" + std::to_string(id), id, CommonDefine::Team::ENEMY, at);
        // The three boxes are stacked without gaps: the vehicle spans heights 1 to 11, the rider's
        // body 11 to 23 and the head 23 to 31. Tests rely on this when they aim 17 above the
        // position for the rider, or 8 for the vehicle.
        AddPart(enemy, "car body", "Enemies", {0, 6, 0}, {16, 10, 36});
        AddPart(enemy, "body", "EnemyPlayer", {0, 17, 0}, {8, 12, 8});
        AddPart(enemy, "head", "EnemyPlayerHead", {0, 27, 0}, {8, 8, 8});
        Step();
        return enemy;
    }

    // Loads a weapon from its bundle into a slot. The first one is also taken into the hand.
    Ref<Weapon> Equip(const std::string& name, CommonDefine::eCombatType slot = CommonDefine::eCombatType::WEAPON_1) {
        const Ref<Weapon> weapon = LoadWeapon(name, name, game->hands.m_arm->m_dummyWeapons, slot);
        weapon->SetActive(false);
        weaponSystem->SetWeapon(slot, weapon);
        // With a weapon already in the hand, the new one stays hidden in its slot until a test
        // calls ChangeWeapon. Otherwise a second passes here for the change, so a test's own
        // timing starts with the weapon ready.
        if (!weaponSystem->CurrWeapon()) {
            weaponSystem->ChangeWeapon(slot, AT_ONCE, WeaponSystem::MUTE);
            Run(1);
        }
        return weapon;
    }
    Ref<Shield> AddShield() {
        const Ref<Shield> shield =
            FindTemplate("Prefab/Equip/Shield00")->Copy(game->hands.m_arm->m_dummyWeapons)->Get<Shield>();
        shield->SetActive(false);
        // This is the same shield and level that Join lists in the player's equipment.
        shield->Init(DataManager::GetRefShield(LID_SHIELD), DataManager::GetRefShieldLVup(LID_SHIELD, 1));
        weaponSystem->SetWeapon(CommonDefine::eCombatType::SHIELD, shield);
        return shield;
    }
    // Gives a weapon to another player.
    Ref<Weapon> GiveWeapon(const Ref<NetworkPlayer>& player, const std::string& name) {
        // A bundle holds two templates: one under its own name for the local player's hand, and
        // one with the suffix 3rd for the hands of others.
        const Ref<Weapon> weapon = LoadWeapon(name, name + "3rd", player->Host(), CommonDefine::eCombatType::WEAPON_1);
        weapon->_localPosition({0, 18, 0});
        weapon->Holder = player;
        // The weapon must be in the list before ChangeWeapon, which gets just its id.
        player->m_weaponList[0] = weapon;
        player->ChangeWeapon(weapon->ID());
        return weapon;
    }
    void AddStats(int32_t id, std::vector<CEquipStatInfo> stats) {
        // This appends, so a second call with the same id leaves two entries.
        me->EquipInfos.push_back(
            {.Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .ID = id, .Level = 1, .Stats = std::move(stats)});
    }

    // Turns the camera once; it doesn't follow a target that moves later.
    void AimAt(Vector3 point) { camera->LookAt(point); }
    void Hold(float seconds) {
        // Plays a finger that stays on the screen. The state is checked in each step, so a weapon
        // that becomes idle again during the hold is pulled again. Nothing is released at the end,
        // and with 0 seconds the loop doesn't run.
        for (const double end = WorldClock().now + seconds; WorldClock().now < end; Step()) {
            game->m_weapon->UpdatePull();
            if (game->m_weapon->state() == Weapon::State::IDLE) game->m_weapon->OnPull();
        }
    }
    void Release() {
        // A weapon that is ready fires, and one pulled too briefly is cancelled without a shot. In
        // other states, such as RELOAD, lifting the finger does nothing.
        const Weapon::State state = game->m_weapon->state();
        if (state == Weapon::State::SHOOTWAIT)
            game->m_weapon->OnShoot();
        else if (state == Weapon::State::IDLE || state == Weapon::State::PULL)
            game->m_weapon->Cancel();
    }

    Ref<Object> camera;
    Ref<GameManager> game;
    Ref<WeaponSystem> weaponSystem;
    Ref<NetworkPlayer> me;

private:
    Ref<NetworkPlayer> Join(const std::string& name, int64_t id, CommonDefine::Team team, Vector3 at) {
        const Ref<NetworkPlayer> player = CreateBareParticipant(id, name, team, at);
        player->Init({{.Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .ID = BUGGY, .Level = 1},
                      {.Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .ID = BUCKET_HELMET, .Level = 1},
                      {.Type = EEquipType::Armor, .Slot = EEquipSlot::Armor, .ID = VEST, .Level = 1},
                      {.Type = EEquipType::Shield, .Slot = EEquipSlot::Shield, .ID = LID_SHIELD, .Level = 1}});
        game->AddPlayer(*player);
        return player;
    }
    static void AddPart(const Ref<NetworkPlayer>& player, const std::string& name, std::string_view layer, Vector3 at,
                        Vector3 size) {
        const Ref<Object> part = Object::Create(name, player->Host());
        part->SetLayer(LayerNumber(layer));
        part->SetLocalPosition(at);
        part->Add<BoxCollider>()->size = size;
        const Ref<Object> model = FindTemplate("Battle/crateModel")->Copy(part);  // for pictures that tests save
        // A size of 16 gives scale 1, so the car body of 16 x 10 x 36 is drawn at 1 x 0.625 x
        // 2.25.
        model->SetLocalScale(size / 16.f);
    }
    Ref<Weapon> LoadWeapon(const std::string& bundleName, const std::string& name, const Ref<Object>& hand,
                           CommonDefine::eCombatType slot) {
        // The name must match the WeaponAssetID of a row, because the row is needed for Init
        // below. If several rows match, the last one counts.
        const CRefWeapon* row = nullptr;
        for (const CRefWeapon& weapon : DataManager::DicRefWeapon())
            if (weapon.WeaponAssetID == bundleName) row = &weapon;
        const Bytes content = *Files::Read(Folder() / "Android" / (bundleName + ".bundle"));
        // With its own hash, the bundle doesn't reuse resources of earlier tests, whose built-in assets are gone.
        Bytes changedContent = content;
        changedContent.push_back(0);
        // The extra byte changes just the hash; the bundle itself is opened from the original
        // content.
        const Ref<Bundle> bundle = bundles.emplace_back(Bundle::Open(BundleFile(content), Hash128::Of(changedContent)));
        const Ref<Weapon> weapon = bundle->Load<Template>(name)->root->Copy(hand)->Get<Weapon>();
        weapon->Init(row, DataManager::GetRefWeaponLVup(row->ID, 1), slot, row->UsingLimit);
        // The projectile comes from the same bundle as its weapon. Weapons that name none keep
        // what their template has.
        if (!weapon->m_strProjectile.empty())
            weapon->m_orgProjectile = bundle->Load<Template>(weapon->m_strProjectile)->root->Get<Projectile>();
        return weapon;
    }
    // Keeps the bundles open while their weapons are in use, until the destructor closes them.
    std::vector<Ref<Bundle>> bundles;
};
