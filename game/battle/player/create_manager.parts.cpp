// Builds the parts of a participant. A placeholder may arrive before the real model, and the real model long after its
// routine has timed out. So everything that needs a model is done in the callback for its arrival.
#include "game/battle/player/create_manager.h"
#include "audio/audio.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/content/asset_loading.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/common_resources.h"
#include "game/foundation/utility_objects.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "world/template.h"

using CommonDefine::eCombatType;
using CommonDefine::eEquipmentType;
using CommonDefine::Team;

static constexpr int32_t FALLBACK_VEHICLE = 5000000;  // shown when the player's own doesn't load in time
static constexpr float FALLBACK_WAIT = 2;             // real seconds to wait for the fallback vehicle
// Added to the ordinary slot's number when a weapon has a replacement, so comparing a slot with
// this value tells the two kinds apart.
static constexpr int32_t FORCED_SLOT = int32_t(eCombatType::FORCE_EQUIP_1);  // for the weapon that replaces WEAPON_1

static void SetEquipmentID(NetworkPlayer& player, CommonDefine::eEquipmentType type, int32_t id) {
    player.SetEquipmentID(int32_t(type), id);
}

static Ref<Object> PlaceCopy(const Ref<Object>& model, const Ref<Object>& parent) {
    const Ref<Object> copy = model->Copy(parent);
    Utility::Reset(copy);
    return copy;
}

// Needs no loading, because the design already holds the rider's template. Call it before
// CreateVehicle: the vehicle's callback seats the rider only if Character is set by then. The flag
// is cleared even when the design has no rider, so that IsCompleted isn't held up.
void CreateManager::CreateCharacter(const DesignPtr& design, const Ref<NetworkPlayer>& player) {
    if (design->character) {
        const Ref<Object> rider = PlaceCopy(design->character, {});
        rider->SetActive(true);
        if (design->team == Team::ENEMY) Utility::PaintAsEnemy(rider);
        player->Character = rider->Get<CharacterObject>();
        if (player->Character) player->Character->Init(player);
        SetLayerMask(*design, rider);
    }
    design->is_character = false;
}

// -- the vehicle

static Ref<AudioSource> AddAudioSource(const Ref<Object>& parent, const char* name) {
    const Ref<Object> sourceObject = Object::Create(name, parent);
    Utility::Reset(sourceObject);
    return sourceObject->Add<AudioSource>();
}

// Tries the player's own model first and turns to the fallback only if no vehicle has been
// installed when that load returns. Both loads stay open, and whichever model arrives first is
// kept. The flag is cleared in any case, so a participant whose vehicle never arrives can still be
// completed.
Routine CreateManager::CreateVehicle(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load) {
    co_await LoadVehicle(design, player, design->vehicle, use_async_load);
    // Taken before the fallback starts to load, so the loading itself counts: if that takes 1.5
    // seconds, the loop below waits at most another 0.5.
    const double end = WorldClock().realNow + FALLBACK_WAIT;
    if (player && !player->Vehicle) co_await LoadVehicle(design, player, FALLBACK_VEHICLE, use_async_load);
    while (player && !player->Vehicle && WorldClock().realNow < end) co_await NextFrame();
    design->is_vehicle = false;
}

// `shownVehicleID` selects the model that is shown. The stats are those of the player's own vehicle.
Routine CreateManager::LoadVehicle(DesignPtr design, Ref<NetworkPlayer> player, int32_t shownVehicleID,
                                   Async use_async_load) {
    // An ID without a row ends the routine at once, and CreateVehicle goes on to the fallback.
    const CRefVehicle* const shownRow = DataManager::GetRefVehicle(shownVehicleID);
    const CRefVehicle* const equippedRow = DataManager::GetRefVehicle(design->vehicle);
    // For the fallback, shownRow supplies only the asset, while Init and the equipment ID still
    // get the player's own row. If the design's vehicle has no row, the shown vehicle's row serves
    // for both.
    const CRefVehicle* const row = equippedRow ? equippedRow : shownRow;
    const CRefVehicleLVup* const level = row ? DataManager::GetRefVehicleLVup(row->ID, 1) : nullptr;
    if (!shownRow || !level) co_return;
    const Utility::OnAssetLoaded onLoaded(this, [=, this](bool isDefault, Ref<Object> model, Ref<Object> parent) {
        if (isDefault || !player || player->Vehicle || !parent) return;  // ignores placeholders and a second vehicle
        const Ref<Object> copy = PlaceCopy(model, parent);
        copy->SetActive(true);
        const Ref<VehicleObject> vehicle = player->Vehicle = copy->Get<VehicleObject>();
        if (!vehicle) return;
        SetEquipmentID(*player, eEquipmentType::CAR, row->ID);
        vehicle->MaterialOptimize();
        if (design->team == Team::ENEMY) Utility::PaintAsEnemy(copy);
        vehicle->Init(*player, row, level);
        vehicle->SetManager(&GameManager::Instance(), &LandManager::Instance(), CameraManager::Instance().CamTrans());
        // Links the rider to the vehicle, which works only in this order of creation. Without a
        // rider the vehicle stays unlinked here, and NetworkPlayer::TakeSeat can still fill the
        // seat later.
        if (player->Character) {
            vehicle->SetSeat(design->team, player->Character->Host());
            vehicle->ShieldPosition = player->Character->Shield;
        }
        vehicle->SetDefaultObjects();
        // Both sources hang on the parent, beside the vehicle's copy and not below it.
        vehicle->AudioSourceMove = AddAudioSource(parent, "audio");
        vehicle->AudioSourceEngineRev = AddAudioSource(parent, "engineRevAudio");
        SetLayerMask(*design, copy);
    });
    co_await Utility::CoLoadAssetIngame(shownRow->VehicleAssetID, design->gobject, use_async_load, onLoaded);
}

// -- weapons

// Puts a weapon into the rider's hand. Its clips, sounds and projectiles come from the model, its stats from the rows.
Ref<Weapon> CreateManager::InstallWeapon(const BuildJob& job, const WeaponRows& rows, int32_t slot,
                                         const Ref<Object>& model) {
    // Returns null and leaves the player's slots untouched if the model has no Weapon component.
    // Otherwise the caller still has to enter the weapon in m_weaponMain, m_weaponSub or
    // m_weaponMelee.
    const Ref<Object> copy = model->Copy(job.design->gobject);
    const Ref<Weapon> weapon = copy->Get<Weapon>();
    if (!weapon) {
        // Nothing refers to the copy yet, so it would stay in the scene for good.
        copy->Destroy();
        return {};
    }
    weapon->Holder = job.player;
    weapon->SetEnabled(job.design->team != Team::USER);
    // Only the first weapon starts in view. Its replacement has a slot from FORCED_SLOT upwards
    // and so starts hidden too.
    copy->SetActive(slot == int32_t(eCombatType::WEAPON_1));
    if (const Ref<CharacterObject> rider = job.player->Character)
        slot == int32_t(eCombatType::WEAPON_3) ? rider->SetMeleeWeapon(copy) : rider->SetRangeWeapon(copy);
    weapon->Init(rows.weapon, rows.level, eCombatType(slot), 0);
    weapon->RemoveInRange();
    weapon->AttachWeapon();
    job.player->m_weaponList[size_t(slot)] = weapon;
    const bool isForcedWeapon = slot >= FORCED_SLOT;
    // The sum relies on the equipment types of the weapons following each other in the order of
    // the combat slots: slot 1 gives the type after WEAPON_1. Replacements share one type, so a
    // second one overwrites the first one's ID.
    SetEquipmentID(*job.player,
                   isForcedWeapon ? eEquipmentType::FORCE_EQUIP : eEquipmentType(int(eEquipmentType::WEAPON_1) + slot),
                   rows.weapon->ID);
    SetLayerMask(*job.design, copy);
    return weapon;
}

// Every slot other than the first two ends up at the melee weapon, so pass ordinary slots only;
// LoadWeapon checks this against FORCED_SLOT. The reference lets the caller replace the entry.
static Ref<Weapon>& WeaponInSlot(NetworkPlayer& player, int32_t slot) {
    if (slot == int32_t(eCombatType::WEAPON_1)) return player.m_weaponMain;
    return slot == int32_t(eCombatType::WEAPON_2) ? player.m_weaponSub : player.m_weaponMelee;
}

// Works in two stages, because the projectile's name is known only once the weapon's model is
// there. The model's callback installs the weapon and starts the second load, and the routine
// waits until that has delivered or the time is up.
Routine CreateManager::LoadWeapon(BuildJob job, WeaponRows rows, int32_t slot) {
    // Shared, because a callback may still run after this routine has timed out and its locals are
    // gone.
    const auto isWeaponComplete = std::make_shared<bool>(false);
    const Utility::OnAssetLoaded onLoaded(this, [=, this](bool isDefault, Ref<Object> model, Ref<Object>) {
        if (isDefault || !job.player) return;
        const Ref<Weapon> weapon = InstallWeapon(job, rows, slot, model);
        if (weapon && slot < FORCED_SLOT) {
            Ref<Weapon>& slotWeapon = WeaponInSlot(*job.player, slot);
            // A model that arrives again replaces the earlier weapon, which has to leave the
            // scene. Replacement weapons have no such entry and skip this.
            if (slotWeapon) slotWeapon->Host()->Destroy();
            slotWeapon = weapon;
        }
        if (weapon) job.player->OnWeaponLoaded(*weapon);
        // Does nothing while the participant is still being built. For a latecomer it gathers the
        // renderers again.
        job.player->RefreshParts();
        // Without a weapon or a projectile there is no second load, and the routine would wait out
        // its full time for nothing.
        if (!weapon || weapon->m_strProjectile.empty()) {
            *isWeaponComplete = true;
            return;
        }
        // Placeholders are accepted here, unlike for the weapon: the first arrival ends the wait,
        // and a later one overwrites the projectile.
        const Utility::OnAssetLoaded onProjectileLoaded(&*weapon, [=](bool, Ref<Object> projectile, Ref<Object>) {
            weapon->m_orgProjectile = projectile->Get<Projectile>();
            *isWeaponComplete = true;
        });
        // Joins the two names with a caret, so weapon "a" with projectile "b" asks for "a^b". It
        // is started as a routine of its own because a callback can't wait for it.
        Start(Utility::CoLoadAssetIngame(rows.weapon->WeaponAssetID + "^" + weapon->m_strProjectile, Host(),
                                         job.isAsync, onProjectileLoaded));
    });
    co_await Utility::CoLoadAssetIngame(CommonDefine::ThirdPersonModel(rows.weapon->WeaponAssetID), job.design->gobject,
                                        job.isAsync, onLoaded);
    // Counted from the end of the model's load, so the second stage gets the full time however
    // long the first one took.
    const double end = WorldClock().realNow + Utility::LONGEST_WAIT;
    while (!*isWeaponComplete && WorldClock().realNow < end) co_await NextFrame();
}

// Loads the weapon of one ordinary slot and then, if its level has a ChangeWeapon effect, the
// weapon that replaces it. The flag stays set until both are done, so IsCompleted covers the
// replacement too. A slot whose ID has no rows is finished at once.
Routine CreateManager::CreateWeapon(DesignPtr design, Ref<NetworkPlayer> player, int32_t combatType,
                                    Async use_async_load) {
    const int32_t id = design->weaponList[size_t(combatType)];
    const BuildJob job{design, player, use_async_load};
    const WeaponRows rows{DataManager::GetRefWeapon(id), DataManager::GetRefWeaponLVup(id, 1)};
    if (rows.weapon && rows.level) {
        co_await LoadWeapon(job, rows, combatType);
        // Value1 holds the replacement's weapon ID and Value2 its level, whereas the ordinary
        // weapon is looked up at level 1.
        if (const auto effect = CommonDefine::GetWeaponEffectValue(rows.level, EEffectType::ChangeWeapon)) {
            const WeaponRows forcedRows{DataManager::GetRefWeapon(effect->Value1),
                                        DataManager::GetRefWeaponLVup(effect->Value1, effect->Value2)};
            // The first weapon stays in its own slot. The replacement of slot 0 goes to
            // FORCED_SLOT, that of slot 1 to the slot after it.
            if (forcedRows.weapon && forcedRows.level) co_await LoadWeapon(job, forcedRows, combatType + FORCED_SLOT);
        }
        SetLayerMask(*design, design->gobject);  // also changes the shield's layer, which is restored below
        if (player->m_weaponShield) SetLayerMaskForShield(*design, player->m_weaponShield->Host());
    }
    design->is_weaponList[size_t(combatType)] = false;
}

// -- equipment; each piece may arrive twice, first as a placeholder

Routine CreateManager::CreateShield(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load) {
    constexpr size_t SHIELD_SLOT = size_t(eCombatType::SHIELD);
    const CRefShield* row = DataManager::GetRefShield(design->weaponList[SHIELD_SLOT]);
    const CRefShieldLVup* level = DataManager::GetRefShieldLVup(design->weaponList[SHIELD_SLOT], 1);
    if (row && level && player && player->Vehicle) {
        const Utility::OnAssetLoaded onLoaded(this, [=, this](bool, Ref<Object> model, Ref<Object> mount) {
            if (!player || !player->Vehicle) return;
            // Removes the placeholder or an earlier shield first, so that the mount never carries
            // two.
            if (player->m_weaponShield) player->m_weaponShield->Host()->Destroy();
            const Ref<Object> copy = PlaceCopy(model, mount);
            const Ref<Shield> shield = player->m_weaponShield = copy->Get<Shield>();
            if (!shield) return;
            copy->SetActive(true);
            shield->Holder = player;
            shield->Init(row, level);
            player->m_weaponList[SHIELD_SLOT] = shield;
            SetEquipmentID(*player, eEquipmentType::SHIELD, row->ID);
            player->Vehicle->Shield = copy;
            player->Vehicle->EquipShield(false);  // moves it to its place on the vehicle
            shield->Refresh();
            SetLayerMaskForShield(*design, copy);
            player->RefreshParts();
        });
        constexpr bool is3rd = true;
        co_await Utility::CoGetAssetIngame(CommonDefine::ThirdPersonModel(row->ShieldAssetID), QueltoAssetEnum::Shield,
                                           player->Vehicle->UnShieldPosition, use_async_load, onLoaded, is3rd);
    }
    design->is_weaponList[SHIELD_SLOT] = false;
}

// Needs the rider, whose HelmObject is the mount. Without one, or without a row, the helmet is
// skipped and counts as done.
Routine CreateManager::CreateHelmet(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load) {
    const CRefHelmet* row = DataManager::GetRefHelmet(design->helmet);
    if (row && player && player->Character) {
        const Utility::OnAssetLoaded onLoaded(this, [=, this](bool, Ref<Object> model, Ref<Object> mount) {
            if (!player) return;
            if (const Ref<Helm> oldHelmet = player->m_equipHelmet) {
                oldHelmet->SetActive(false);
                oldHelmet->ImmediateDestroy();
            }
            const Ref<Object> copy = PlaceCopy(model, mount);
            player->m_equipHelmet = copy->Get<Helm>();
            if (player->m_equipHelmet) player->m_equipHelmet->Equip(mount);
            SetEquipmentID(*player, eEquipmentType::HELMET, row->ID);
            copy->SetActive(true);
            SetLayerMask(*design, copy);
            // The old helmet's renderers went with it, so a player who is already complete has to
            // gather them again.
            player->RefreshParts();
        });
        co_await Utility::CoGetAssetIngame(row->HelmetAssetID, QueltoAssetEnum::Helmet, player->Character->HelmObject,
                                           use_async_load, onLoaded);
    }
    design->is_helmet = false;
}

// Unlike the helmet, armor is given the whole rider: the copy is made without a parent, and Equip
// joins it to the rider.
Routine CreateManager::CreateArmor(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load) {
    const CRefArmor* row = DataManager::GetRefArmor(design->vest);
    if (row && player && player->Character) {
        const Utility::OnAssetLoaded onLoaded(this, [=, this](bool, Ref<Object> model, Ref<Object> rider) {
            if (!player || !rider) return;
            const Ref<Armor> oldArmor = player->m_equipArmor;
            const Ref<Object> copy = model->Copy();
            const Ref<Armor> armor = player->m_equipArmor = copy->Get<Armor>();
            if (!armor) return copy->Destroy();
            armor->Equip(rider);
            SetEquipmentID(*player, eEquipmentType::ARMOR, row->ID);
            // The old piece goes only after the new one has been equipped.
            if (oldArmor) oldArmor->ImmediateDestroy();
            SetLayerMask(*design, copy);
            // The mesh gets its layer separately, which covers it even where it doesn't lie below
            // the copy.
            SetLayerMask(*design, armor->skinMeshObject);
            player->RefreshParts();
        });
        co_await Utility::CoGetAssetIngame(row->ArmorAssetID, QueltoAssetEnum::Armor, player->Character->Host(),
                                           use_async_load, onLoaded);
    }
    design->is_vest = false;
}

// -- death view and sounds

void CreateManager::CreateDeathView(const DesignPtr& design, const Ref<NetworkPlayer>& player) {
    // The template is at hand without loading, so no flag in the design stands for this part.
    const Ref<Object> model = CommonDefine::GetResourceObject("DeathView");
    if (!model) return;
    const Ref<Object> copy = model->Copy(design->gobject);
    if (player->Character) player->Character->SetRangeWeapon(copy);
    Utility::Reset(copy);
    copy->SetActive(false);
    // Stored both here and in the DEATH_VIEW slot, so code that uses m_weaponThrow gets the death
    // view.
    const Ref<Weapon> deathView = player->m_weaponThrow = copy->Get<Weapon>();
    // Static, so that the addresses given to Init stay valid after this function returns.
    static const CRefWeapon emptyRow;
    static const CRefWeaponLVup emptyLevel;
    if (deathView) {
        deathView->Holder = player;
        deathView->Init(&emptyRow, &emptyLevel, eCombatType::DEATH_VIEW, 0);
    }
    player->m_weaponList[size_t(eCombatType::DEATH_VIEW)] = deathView;
    // It has no row in the reference data, hence -1, as for an empty slot in the design.
    SetEquipmentID(*player, eEquipmentType::DEATH_VIEW, -1);
    SetLayerMask(*design, copy);
}

// Call it after CreateCharacter: if there is no rider yet, Init gets the participant's own object
// instead of the rider's body.
void CreateManager::CreateSoundControl(const Ref<NetworkPlayer>& player) {
    const Ref<Object> model = FindTemplate(player->IsEnemy() ? "Prefab/EnemySoundControl" : "Prefab/TeamSoundControl");
    if (!model) return;
    const Ref<Object> copy = model->Copy(player->Host());
    copy->SetLocalPosition(Vector3(0));
    player->SoundControl = copy->Get<SoundControl>();
    if (player->SoundControl)
        player->SoundControl->Init(player->Character ? player->Character->BodyTrans() : Ref<Object>(player->Host()));
}
