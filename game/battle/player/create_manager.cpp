/*
 * Builds a participant from a DesignInfo, which all steps share and which carries the object and
 * the team. Create makes or reuses the player, marks the wanted parts, builds the character and
 * waits for the vehicle. Weapons, shield, helmet and armor then load in routines of their own. The
 * layer methods put finished parts into the layers of their team and switch off the local player's
 * colliders.
 */
#include "game/battle/player/create_manager.h"

#include "core/flag.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/utility_objects.h"

COMPONENT(CreateManager, Component)

using CommonDefine::eCombatType;
using CommonDefine::Team;

static constexpr float PARTICIPANT_SCALE = 2;

std::shared_ptr<DesignInfo> CreateManager::Design(const Ref<Object>& playerObject) {
    return std::make_shared<DesignInfo>(playerObject);
}

// Gives an empty Ref if the design has no object yet, so CreatePlayer can use it to test for an
// existing player.
Ref<NetworkPlayer> CreateManager::GetPlayer(const DesignInfo& design) {
    return design.gobject ? design.gobject->Get<NetworkPlayer>() : Ref<NetworkPlayer>();
}

Routine CreateManager::Create(DesignPtr design, Shown isShow, Async use_async_load) {
    const Ref<NetworkPlayer> player = CreatePlayer(design);
    design->gobject->SetActive(isShow);
    design->is_vehicle = design->is_character = design->is_helmet = design->is_vest = true;
    constexpr int32_t WEAPON_SLOTS[] = {int32_t(eCombatType::WEAPON_1), int32_t(eCombatType::WEAPON_2),
                                        int32_t(eCombatType::WEAPON_3)};
    // The list is indexed by eCombatType, so weapons and shield share it.
    for (const int32_t slot : WEAPON_SLOTS) design->is_weaponList[size_t(slot)] = true;
    design->is_weaponList[size_t(eCombatType::SHIELD)] = true;

    CreateCharacter(design, player);
    // Only the vehicle is awaited. The routines started below may still be loading when Create
    // ends, so a caller can't rely on the weapons being there.
    co_await CreateVehicle(design, player, use_async_load);
    for (const int32_t slot : WEAPON_SLOTS) Start(CreateWeapon(design, player, slot, use_async_load));
    Start(CreateShield(design, player, use_async_load));
    Start(CreateHelmet(design, player, use_async_load));
    Start(CreateArmor(design, player, use_async_load));
    CreateDeathView(design, player);
    CreateSoundControl(player);
}

Ref<NetworkPlayer> CreateManager::CreatePlayer(const DesignPtr& design) {
    if (!design->gobject) design->gobject = Object::Create("OtherPlayer");
    // A reused player keeps its rotation, scale, team and earlier design. Only a new one gets them
    // from the lines below.
    if (const Ref<NetworkPlayer> existingPlayer = GetPlayer(*design)) return existingPlayer;
    const Ref<NetworkPlayer> player = design->gobject->Add<NetworkPlayer>();
    design->gobject->SetRotation(AxisAngle({0, 1, 0}, 180));
    design->gobject->SetLocalScale(Vector3(PARTICIPANT_SCALE));
    player->Team = design->team;
    player->SetDesignInfo(design);
    return player;
}

// -- layers

void CreateManager::SetLayerMask(const DesignInfo& design, const Ref<Object>& part) const {
    // Enemy parts keep the layers they have. The size check comes before the lookup, so a team
    // value without an entry in layerName, such as 2 in a list of two, is skipped too.
    if (design.team == Team::ENEMY || !part || size_t(design.team) >= layerName.size()) return;
    part->SetLayerOfTree(Layers::Find(layerName[size_t(design.team)]));
    if (design.team != Team::USER) return;
    // The box around the camera (PlayerCollider) takes the hits instead.
    Utility::SetEnabled(part->AllBelow<Collider>(ONLY_SHOWN), false);
}

void CreateManager::SetLayerMaskForShield(const DesignInfo& design, const Ref<Object>& shield) const {
    if (!shield) return;
    // Unlike other parts, an enemy's shield gets a layer as well, so this method has no early
    // return for enemies.
    shield->SetLayerOfTree(Layers::Find(design.team == Team::ENEMY ? "ShieldEnemy" : "Shield"));
    // Teammates' shields keep their colliders; only the local player's are switched off.
    if (design.team != Team::USER) return;
    Utility::SetEnabled(shield->AllBelow<Collider>(ONLY_SHOWN), false);
}
