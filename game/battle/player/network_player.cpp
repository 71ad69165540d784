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
using Kind = VehicleParts::VehicleType;

static constexpr int32_t NO_INTRO_VEHICLE = 5000003;  // has no room for the rider's first intro clip
static constexpr float FADE_SECONDS = 0.1f;           // from hidden to fully visible

// -- who he is

void NetworkPlayer::SetEquipmentID(int32_t index, int32_t id) {
    if (index >= 0 && size_t(index) < m_equipIds.size()) m_equipIds[size_t(index)] = id;
}

void NetworkPlayer::UpdateEquipInfo(const Equips& equips) {
    if (EquipInfos.empty()) EquipInfos = equips;
}

void NetworkPlayer::Init(const Equips& equips) {
    UpdateEquipInfo(equips);
    if (Character) Character->SetAnimation(Animation::Idle);
    InitHealth(equips);
    HelpList.clear();
    SetDurationTime(CommonDefine::COMBO_DURATIONTIME);
    SetDamageMultiply(CommonDefine::COMBO_MULTIPLY);
    if (const CBattleEquipInfo* first = QueltoNetworkExtension::Get(EquipInfos, EEquipSlot::Weapon1))
        ChangeWeapon(first->ID);
    IsPossibleFire = true;
    IsShield = false;
    if (m_weaponShield) m_weaponShield->Refresh();
}

void NetworkPlayer::SetID(int64_t id, const std::string& facebookID, const std::string& facebookName, int32_t teamSlot,
                          bool isTutorial) {
    ID = id;
    m_facebookID = facebookID;
    Name = facebookName.empty() ? std::to_string(id) : facebookName;
    if (facebookName.empty() && !facebookID.empty())
        FacebookManager::Instance().GetUserName(facebookID, {this, [this](bool isSuccess, const std::string& name) {
                                                                 if (!isSuccess) return;
                                                                 Name = name;
                                                                 onFacebookName(Name);
                                                                 onFacebookName.Clear();
                                                             }});
    TeamSlot = teamSlot;
    if (Vehicle) Vehicle->ID = id;
    if (Character) Character->ID = id;
    m_isTutorial = isTutorial;
}

bool NetworkPlayer::IsMy() const { return ID == AccountManager::Instance().PID(); }

int32_t NetworkPlayer::GetDurability(EEquipSlot slot) const {
    return QueltoNetworkExtension::GetDurability(EquipInfos, slot);
}

CBattleEquipInfo* NetworkPlayer::FindEquip(int32_t id) {
    const auto at = std::ranges::find(EquipInfos, id, &CBattleEquipInfo::ID);
    return at == EquipInfos.end() ? nullptr : &*at;
}
const CBattleEquipInfo* NetworkPlayer::FindEquip(int32_t id) const {
    return const_cast<NetworkPlayer*>(this)->FindEquip(id);
}

Kind NetworkPlayer::VcType() const { return Vehicle ? Vehicle->m_vehicleParts.VcType : Kind::Car; }
bool NetworkPlayer::IsBreakTire() const {
    return !Vehicle || Vehicle->m_vehicleParts.State != VehicleParts::BreakState::None;
}

Ref<UIIngameProfile> NetworkPlayer::UiProfile() const {
    if (!m_profile || m_profile->ID != ID)  // he is asked before he has his number, too
        if (const Ref<PanelIngameProfile> profiles = PlayerScene::Profiles()) m_profile = profiles->GetProfile(ID);
    return m_profile;
}

// -- poses

void NetworkPlayer::GameIntro() {
    if (Team == Team::TEAM) {  // while others load, mates also drive before the lens
        m_isFading = m_isReady = true;
        TakeParts();  // the rest joins him when it arrives
    }
    if (!Character) return;
    Character->SetScreenDirection();
    if (VcType() == Kind::Car) {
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
    if (_activeSelf()) Restart("CoSetAlphaShader", CoSetAlphaShader());
    if (!Character) return;
    Character->SetAnimation(Animation::ShootIdle);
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
    m_isFading = !GameManager::Instance().IsTutorial;
    if (m_isFading && !IsMy()) UpdateAlpha();
    if (Vehicle) Vehicle->DriveOn();
    TakeSeat();
}

void NetworkPlayer::Stop() {
    m_isFading = false;
    if (Vehicle) Vehicle->StopMove();
}

void NetworkPlayer::TakeSeat() {
    if (!Vehicle || !Character) return;
    Vehicle->SetSeat(Team, Character->Host());
    if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(Vehicle->AreaID))
        Character->SetTarget(CharacterObject::WAY, lane->DirectionOriginal());
}

void NetworkPlayer::LeftSeat() {
    if (Vehicle && Character) Vehicle->SetSeat(Team::ENEMY, Character->Host());
}
void NetworkPlayer::RightSeat() {
    if (Vehicle && Character) Vehicle->SetSeat(Team::USER, Character->Host());
}

// -- each frame

void NetworkPlayer::OnStart() {
    // His number comes later than his side. The hint stands above all of this, and is known by its name alone.
    if (Team != Team::USER) return;
    if (const Type* hint = Type::Find("TutorialShield")) Host()->Add(*hint);
}

void NetworkPlayer::OnFrame() {
    StepWeapons();
    UpdateLife();
    if (m_isFading && !IsMy()) {
        const float shown = m_shownAlpha;
        m_shownAlpha =
            std::min(Alpha, shown + WorldClock().delta / FADE_SECONDS);  // hides at once, reappears gradually
        if (m_shownAlpha != shown)
            ShowAlpha();
        else if (shown < 1)
            FadeHung();
    }
    StepStatus();
    ShowMarks();
    StepStack();
}

void NetworkPlayer::ShowMarks() {
    if (Team != Team::TEAM) return;
    const Ref<UIIngameProfile> badge = UiProfile();
    if (std::exchange(m_lastStun, IsStun()) != IsStun() && badge) badge->ShowStun(IsStun());
    if (std::exchange(m_lastRunning, IsRunning) != IsRunning && badge) badge->ShowEscape(IsRunning);
}

// -- what is seen of him

void NetworkPlayer::ActiveAllRenderer(bool on) {
    m_isSeen = on;
    if (Character) Character->ActiveAllRenderer(on);
    if (Vehicle) Vehicle->ActiveAllRenderer(on && !Vehicle->IsExplosion);
    ActiveRenderer_Equip(on);
}

void NetworkPlayer::ActiveRenderer_Equip(bool on) {
    if (m_equipsRenderers.empty()) GatherRenderers();  // he has not been ready yet
    Utility::SetEnabled(m_equipsRenderers, on);
    for (const Ref<Weapon>& one : m_weaponList)
        if (one) one->ActiveGoldenEffect(on);
}

static void AddModels(const Ref<Object>& from, std::vector<Ref<Renderer>>& to) {
    if (from->Get<ParticleSystem>()) return;
    if (const Ref<Renderer> one = from->Get<Renderer>()) to.push_back(one);
    for (int i = 0; i < from->Count(); ++i) AddModels(from->Child(i), to);
}

// Bombs and shots that stick in him come at any time. Their materials are shared: what can't be thinned is not seen.
void NetworkPlayer::FadeHung() {
    std::vector<Ref<Renderer>> hung;
    for (const Ref<Projectile>& one : Host()->AllBelow<Projectile>()) AddModels(one->Host(), hung);
    for (const Ref<Renderer>& one : hung) {
        const bool isThin = !one->materials.empty() && one->materials[0] && one->materials[0]->Has("_Alpha");
        one->SetEnabled(isThin ? m_shownAlpha > 0 : m_shownAlpha >= 1);
        if (isThin) one->Overrides().Set("_Alpha", m_shownAlpha);
    }
}

void NetworkPlayer::UpdateAlpha() {
    m_shownAlpha = Alpha;
    ShowAlpha();
}

// True once the wreck that a player has left is gone, also if the player dies afterwards.
static bool HasLostVehicle(const NetworkPlayer& player) {
    const Ref<VehicleObject>& vehicle = player.Vehicle;
    if (!vehicle || vehicle->CallDeathGround()) return false;
    const Ref<Object>& shieldPlace = vehicle->UnShieldPosition;  // goes with the wreck
    return player.IsRunning || (player.IsDeath && shieldPlace && !shieldPlace->IsActiveSelf());
}

void NetworkPlayer::ShowAlpha() {
    if (Character) Character->SetAlpha(m_shownAlpha);
    const bool hasLostVehicle = HasLostVehicle(*this);
    for (const Ref<Renderer>& one : m_objectAlphaRenderers) {
        if (!one) continue;
        one->SetEnabled(m_shownAlpha > 0 && !(hasLostVehicle && one->Host()->Above<VehicleObject>()));
        if (m_shownAlpha >= 1)
            one->Overrides().Clear();
        else if (m_shownAlpha > 0)
            one->Overrides().Set("_Alpha", m_shownAlpha);
    }
    FadeHung();
}

Routine NetworkPlayer::CoSetAlphaShader() {
    if (IsMy()) ActiveAllRenderer(false);  // at once: what he waits for may never come
    while (m_designInfo && !m_designInfo->IsCompleted()) co_await NextFrame();
    m_isReady = true;
    TakeParts();
}

void NetworkPlayer::TakeParts() {
    if (!m_isReady) return;
    GatherRenderers();
    if (Team != Team::ENEMY && Vehicle)
        for (const Ref<Collider>& one : Vehicle->Host()->AllBelow<Collider>()) one->SetEnabled(false);
    // Only team mates ever fade; everybody else keeps the material that all share, which is drawn in one go.
    if (Team == Team::TEAM) {
        const Ref<Equipment> worn[] = {m_equipHelmet, m_equipArmor};
        for (const Ref<Equipment>& one : worn)
            if (one) one->Respawn();  // a flash ends: its material isn't his own
        for (const Ref<Renderer>& one : m_equipsRenderers) {
            const Ref<Material> own = one && !one->materials.empty() ? one->OwnMaterial() : Ref<Material>();
            if (!own) continue;
            own->shader = "Transparent/ObjectAlpah";
            own->values.Set("_Color", Color{});
        }
        for (const Ref<Equipment>& one : worn)
            if (one) one->KeepMaterials();
        if (m_shownAlpha < 1) ShowAlpha();
    }
    if (!m_isSeen) ActiveAllRenderer(false);
}

void NetworkPlayer::GatherRenderers() {
    m_equipsRenderers.clear();
    for (const Ref<Weapon>& one : m_weaponList)
        if (one) AddModels(one->Host(), m_equipsRenderers);
    for (const Ref<Object>& worn : {m_equipArmor ? m_equipArmor->skinMeshObject : Ref<Object>(),
                                    m_equipHelmet ? Ref<Object>(m_equipHelmet->Host()) : Ref<Object>()})
        if (const Ref<Renderer> one = worn ? worn->Get<Renderer>() : Ref<Renderer>()) m_equipsRenderers.push_back(one);
    m_objectAlphaRenderers = Vehicle ? Vehicle->allRendererList : std::vector<Ref<Renderer>>();
    m_objectAlphaRenderers.insert(m_objectAlphaRenderers.end(), m_equipsRenderers.begin(), m_equipsRenderers.end());
}
