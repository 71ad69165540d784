/*
 * Runs a participant once its parts are being built: identity, equipment, poses, seat and
 * visibility. Ready starts the wait for the design's parts, after which RefreshParts gathers their
 * renderers and prepares them for fading; parts that arrive later call it again. Alpha is the
 * wanted opacity and m_shownAlpha the one applied. Between Play and Stop, OnFrame brings the
 * second in line with the first, except for the local player and in the tutorial.
 */
#include "game/battle/player/network_player.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/design_info.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/geometry.h"
#include "render/effects.h"

COMPONENT(NetworkPlayer, DamageCombo)
COMPONENT(NetworkPlayerAi, Component)

using CommonDefine::Team;
using Animation = CharacterObject::EAnimation;
using VehicleKind = VehicleParts::VehicleType;

static constexpr int32_t NO_INTRO_VEHICLE = 5000003;  // has no room for the rider's first intro clip

// -- identity and equipment

void NetworkPlayer::SetEquipmentID(int32_t index, int32_t id) {
    if (index >= 0 && size_t(index) < m_equipIds.size()) m_equipIds[size_t(index)] = id;
}

void NetworkPlayer::UpdateEquipInfo(const Equips& equips) {
    // The first list is kept. A later Init passes its own list to InitHealth but picks the weapon
    // from the one stored here.
    if (EquipInfos.empty()) EquipInfos = equips;
}

void NetworkPlayer::Init(const Equips& equips) {
    UpdateEquipInfo(equips);
    if (Character) Character->SetAnimation(Animation::Idle);
    InitHealth(equips);
    HelpList.clear();
    SetDurationTime(CommonDefine::COMBO_DURATIONTIME);
    SetDamageMultiply(CommonDefine::COMBO_MULTIPLY);
    if (const CBattleEquipInfo* firstWeapon = QueltoNetworkExtension::Get(EquipInfos, EEquipSlot::Weapon1))
        ChangeWeapon(firstWeapon->ID);
    IsPossibleFire = true;
    IsShield = false;
    if (m_weaponShield) m_weaponShield->Refresh();
}

void NetworkPlayer::SetID(int64_t id, const std::string& facebookID, const std::string& facebookName, int32_t teamSlot,
                          bool isTutorial) {
    ID = id;
    m_facebookID = facebookID;
    Name = facebookName.empty() ? std::to_string(id) : facebookName;
    // Until the lookup answers, the ID serves as the name, so player 42 is called "42". Success
    // notifies the listeners once and then drops them; a failure keeps both the number and the
    // listeners.
    if (facebookName.empty() && !facebookID.empty())
        FacebookManager::Instance().GetUserName(facebookID, {this, [this](bool isSuccess, const std::string& name) {
                                                                 if (!isSuccess) return;
                                                                 Name = name;
                                                                 onFacebookName(Name);
                                                                 onFacebookName.Clear();
                                                             }});
    TeamSlot = teamSlot;
    // Only parts that already exist get the ID from this call.
    if (Vehicle) Vehicle->ID = id;
    if (Character) Character->SetID(id);
    m_isTutorial = isTutorial;
}

bool NetworkPlayer::IsMy() const { return ID == AccountManager::Instance().PID(); }

int32_t NetworkPlayer::GetDurability(EEquipSlot slot) const {
    return QueltoNetworkExtension::GetDurability(EquipInfos, slot);
}

CBattleEquipInfo* NetworkPlayer::FindEquip(int32_t id) {
    const auto found = std::ranges::find(EquipInfos, id, &CBattleEquipInfo::ID);
    // Points into EquipInfos, so don't hold on to it across changes to that list.
    return found == EquipInfos.end() ? nullptr : &*found;
}
const CBattleEquipInfo* NetworkPlayer::FindEquip(int32_t id) const {
    return const_cast<NetworkPlayer*>(this)->FindEquip(id);
}

// Without a vehicle the kind is Car and the tire counts as broken, so callers needn't check for
// one.
VehicleKind NetworkPlayer::VcType() const { return Vehicle ? Vehicle->m_vehicleParts.VcType : VehicleKind::Car; }
bool NetworkPlayer::IsBreakTire() const {
    return !Vehicle || Vehicle->m_vehicleParts.State != VehicleParts::BreakState::None;
}

Ref<UIIngameProfile> NetworkPlayer::UiProfile() const {
    if (!m_profile || m_profile->ID != ID)  // the ID may have changed since the badge was saved
        if (const Ref<PanelIngameProfile> profiles = PlayerScene::ProfilePanel()) m_profile = profiles->GetProfile(ID);
    return m_profile;
}

// -- poses

void NetworkPlayer::GameIntro() {
    if (!Character) return;
    Character->SetScreenDirection();
    if (VcType() == VehicleKind::Car) {
        if (Vehicle && Vehicle->AssetID() == NO_INTRO_VEHICLE) Character->RemoveIntroClip("intro");
        Character->SetAnimation(Animation::Intro);
        Character->SetAnimationNext(Animation::Idle);
    } else {
        Character->SetAnimation(Animation::Idle);
    }
    Character->Host()->SetLocalRotation({1, 0, 0, 0});
    LeftSeat();
}

void NetworkPlayer::Ready() {
    // Comes before the check for a rider, so that the wait for the parts begins even without one.
    PrepareParts();
    if (!Character) return;
    if (!IsRunning) Character->SetAnimation(Animation::ShootIdle);
    if (IsMy()) {
        Character->HeadObject = CameraManager::Instance().CamTrans();
        Character->ActiveAllCollider(false);
        if (Vehicle) {
            Vehicle->ActiveAllCollider(false);
            Vehicle->ActiveAllParticles(false);
            Vehicle->SetPos(Utility::Y(Vehicle->_position(), Vehicle->GetHeight()));
            Vehicle->SetBillboard(false);
        }
    }
    TakeSeat();
}

void NetworkPlayer::Play() {
    m_appliesAlpha = !GameManager::Instance().IsTutorial;
    // Applied without comparing, because FollowAlpha acts only on a difference and would do
    // nothing if Alpha already equalled the last shown value.
    if (m_appliesAlpha && !IsMy()) UpdateAlpha();
    if (Vehicle) Vehicle->DriveOn();
    TakeSeat();
}

void NetworkPlayer::Stop() {
    m_appliesAlpha = false;
    if (Vehicle) Vehicle->StopMove();
}

// When a late client begins the fight, some players may already be on foot.
void NetworkPlayer::TakeSeat() {
    if (!Vehicle || !Character || IsRunning) return;
    Vehicle->SetSeat(Team, Character->Host());
    if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(Vehicle->AreaID))
        Character->SetTarget(CharacterObject::DIRECTION, lane->DirectionOriginal());
}

void NetworkPlayer::LeftSeat() {
    // The team only selects the seat here. The player's own team is unchanged, and TakeSeat goes
    // back to the seat that belongs to it.
    if (Vehicle && Character) Vehicle->SetSeat(Team::ENEMY, Character->Host());
}
void NetworkPlayer::RightSeat() {
    if (Vehicle && Character) Vehicle->SetSeat(Team::USER, Character->Host());
}

// -- each frame

void NetworkPlayer::OnStart() {
    // Checks the team, since the ID may not be set yet.
    if (Team != Team::USER) return;
    // Looked up by name, so nothing is added if no such type is registered.
    if (const Type* tutorialShield = Type::Find("TutorialShield")) Host()->Add(*tutorialShield);
}

void NetworkPlayer::OnFrame() {
    StepFireStream();
    StepTaunt();
    FollowAlpha();
    StepStatus();
    UpdateBadge();
    StepHammerHits();
}

void NetworkPlayer::UpdateBadge() {
    if (Team != Team::TEAM) return;
    const Ref<UIIngameProfile> badge = UiProfile();
    // The exchange stores the new state and compares the old one, so the badge is told only of
    // changes. It stands first in the condition, so the state is stored even without a badge.
    if (std::exchange(m_lastStun, IsStun()) != IsStun() && badge) badge->ShowStun(IsStun());
    if (std::exchange(m_lastRunning, IsRunning) != IsRunning && badge) badge->ShowEscape(IsRunning);
}

// -- visibility

void NetworkPlayer::ActiveAllRenderer(bool on) {
    // Remembered for RefreshParts, which hides parts that arrive while the player is invisible.
    m_isVisible = on;
    if (Character) Character->ActiveAllRenderer(on);
    // An exploded vehicle stays hidden when the player is shown again.
    if (Vehicle) Vehicle->ActiveAllRenderer(on && !Vehicle->IsExplosion);
    ActiveRenderer_Equip(on);
}

void NetworkPlayer::ActiveRenderer_Equip(bool on) {
    // The call can come before the parts are complete, as when CoSetAlphaShader hides the local
    // player at once.
    if (m_equipsRenderers.empty()) GatherRenderers();
    Utility::SetEnabled(m_equipsRenderers, on);
    for (const Ref<Weapon>& weapon : m_weaponList)
        if (weapon) weapon->ActiveGoldenEffect(on);
}

static void AddRenderers(const Ref<Object>& object, std::vector<Ref<Renderer>>& renderers) {
    // Skips a particle system together with everything below it.
    if (object->Get<ParticleSystem>()) return;
    if (const Ref<Renderer> renderer = object->Get<Renderer>()) renderers.push_back(renderer);
    for (int i = 0; i < object->Count(); ++i) AddRenderers(object->Child(i), renderers);
}

void NetworkPlayer::FadeStuckProjectiles() {  // hides those that can't fade
    std::vector<Ref<Renderer>> parts;
    // Searched for on each call, since the gathered lists don't include projectiles.
    for (const Ref<Projectile>& projectile : Host()->AllBelow<Projectile>()) AddRenderers(projectile->Host(), parts);
    for (const Ref<Renderer>& renderer : parts) {
        const bool canFade =
            !renderer->materials.empty() && renderer->materials[0] && renderer->materials[0]->Has("_Alpha");
        // At 0.5 a material with "_Alpha" is drawn half transparent, while one without it is
        // hidden until the value is back at 1.
        renderer->SetEnabled(canFade ? m_shownAlpha > 0 : m_shownAlpha >= 1);
        if (canFade) renderer->Overrides().Set("_Alpha", m_shownAlpha);
    }
}

void NetworkPlayer::UpdateAlpha() {
    m_shownAlpha = Alpha;
    ApplyAlpha();
}

void NetworkPlayer::FollowAlpha() {
    if (m_appliesAlpha && !IsMy() && m_shownAlpha != Alpha) UpdateAlpha();
}

// True if the player's vehicle was wrecked and is gone.
static bool HasLostVehicle(const NetworkPlayer& player) {
    const Ref<VehicleObject>& vehicle = player.Vehicle;
    if (!vehicle) return false;
    const Ref<Object>& shieldPlace = vehicle->UnShieldPosition;  // hidden with the wreck
    if (shieldPlace && !shieldPlace->IsActiveSelf()) return player.IsRunning || player.IsDeath;
    return player.IsRunning && !vehicle->CallDeathGround();
}

void NetworkPlayer::ApplyAlpha() {
    if (Character) Character->SetAlpha(m_shownAlpha);
    const bool hasLostVehicle = HasLostVehicle(*this);
    for (const Ref<Renderer>& renderer : m_objectAlphaRenderers) {
        if (!renderer) continue;
        // A lost vehicle stays hidden however high the value rises. Equipment that isn't below the
        // vehicle still follows it.
        renderer->SetEnabled(m_shownAlpha > 0 && !(hasLostVehicle && renderer->Host()->Above<VehicleObject>()));
        // Full opacity removes the override instead of setting it to 1. At 0 the renderer is off
        // and needs none.
        if (m_shownAlpha >= 1)
            renderer->Overrides().Clear();
        else if (m_shownAlpha > 0)
            renderer->Overrides().Set("_Alpha", m_shownAlpha);
    }
    if (Vehicle) Vehicle->FadeEffects();
    FadeStuckProjectiles();
}

void NetworkPlayer::PrepareParts() {
    // A repeated call restarts the wait instead of adding a second one, and has no effect once the
    // parts are loaded.
    if (!m_arePartsLoaded && _activeSelf()) Restart("CoSetAlphaShader", CoSetAlphaShader());
}

Routine NetworkPlayer::CoSetAlphaShader() {
    if (IsMy()) ActiveAllRenderer(false);  // at once, since loading may take long
    while (m_designInfo && !m_designInfo->IsCompleted()) co_await NextFrame();
    // Has to be set before the call below, which otherwise returns at once. A player without a
    // design gets here without waiting.
    m_arePartsLoaded = true;
    RefreshParts();
}

// Starts afresh each time, so it can be called after every late arrival. Calls made before the
// parts are complete are ignored, since CoSetAlphaShader makes one at the end.
void NetworkPlayer::RefreshParts() {
    if (!m_arePartsLoaded) return;
    GatherRenderers();
    // Done on every call, because a late shield hangs on the vehicle and brings its own colliders.
    if (Team != Team::ENEMY && Vehicle)
        for (const Ref<Collider>& collider : Vehicle->Host()->AllBelow<Collider>()) collider->SetEnabled(false);
    // Only teammates get materials that can fade. All others keep the shared ones, which are drawn in one batch.
    if (Team == Team::TEAM) {
        const Ref<Equipment> pieces[] = {m_equipHelmet, m_equipArmor};
        for (const Ref<Equipment>& equipment : pieces)
            if (equipment) equipment->Respawn();  // ends a hit's flash, or OwnMaterial would copy the flash's material
        for (const Ref<Renderer>& renderer : m_equipsRenderers) {
            const Ref<Material> ownMaterial =
                renderer && !renderer->materials.empty() ? renderer->OwnMaterial() : Ref<Material>();
            if (!ownMaterial) continue;
            ownMaterial->shader = "Transparent/ObjectAlpah";
            ownMaterial->values.Set("_Color", Color{});
            ownMaterial->values.Set("_MinDistance", 15.f);  // a weapon right at the camera would fill the picture
        }
        // Comes after the changes above, so that the materials saved are the ones that can fade.
        for (const Ref<Equipment>& equipment : pieces)
            if (equipment) equipment->SaveMaterials();
    }
    // Newly arrived renderers don't have the current opacity yet. At 1 there is nothing to apply.
    if (m_shownAlpha < 1) ApplyAlpha();
    // Has to come last, because ApplyAlpha switches renderers on.
    if (!m_isVisible) ActiveAllRenderer(false);
}

void NetworkPlayer::GatherRenderers() {
    // Emptied first, so that renderers of replaced pieces drop out. The shield needs no step of
    // its own, since CreateShield enters it in m_weaponList.
    m_equipsRenderers.clear();
    for (const Ref<Weapon>& weapon : m_weaponList)
        if (weapon) AddRenderers(weapon->Host(), m_equipsRenderers);
    for (const Ref<Object>& piece : {m_equipArmor ? m_equipArmor->skinMeshObject : Ref<Object>(),
                                     m_equipHelmet ? Ref<Object>(m_equipHelmet->Host()) : Ref<Object>()})
        if (const Ref<Renderer> renderer = piece ? piece->Get<Renderer>() : Ref<Renderer>())
            m_equipsRenderers.push_back(renderer);
    // The vehicle's renderers go only into the list for fading, so ActiveRenderer_Equip leaves
    // them alone. The equipment's list must be complete before it is appended.
    m_objectAlphaRenderers = Vehicle ? Vehicle->allRendererList : std::vector<Ref<Renderer>>();
    m_objectAlphaRenderers.insert(m_objectAlphaRenderers.end(), m_equipsRenderers.begin(), m_equipsRenderers.end());
}
