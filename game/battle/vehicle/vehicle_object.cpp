/*
 * Moves a vehicle over the ground, turns it to the camera and keeps other players informed of its
 * position. m_currPos is the position that everything works on: the local movement or the last
 * known server position changes x and z, the ground sets the height, and OnFrame then writes the
 * result to m_trans. Init or SetTestPlay must provide m_trans before a frame has any effect. Lane
 * limits, seats, lobby display and materials are handled by separate calls outside this path.
 */
#include "game/battle/vehicle/vehicle_object.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "core/flag.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/area_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_shader_control.h"
#include "game/foundation/utility_objects.h"
#include "game/foundation/utility_shapes.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"
#include "world/clip.h"

COMPONENT(VehicleObject, BaseObject)
FOR_BUNDLES(VehicleObject)

// -- setup

void VehicleObject::OnAwake() {
    Ref<Body> body = Host()->Below<Body>();
    if (!body) {
        const Ref<Object> bodyObject = Object::Create("Rigidbody", Host());
        body = bodyObject->Add<Body>();
    }
    // OnFrame sets the position itself, so physics must neither push the vehicle nor let it fall.
    body->isKinematic = true;
    body->useGravity = false;
    if (!Motion) Motion = Host()->Below<ClipPlayer>();
}

void VehicleObject::Init(NetworkPlayer& player, const CRefVehicle* row, const CRefVehicleLVup* level) {
    Player = &player;
    m_refVehicle = row;
    m_refVehicleLVup = level;
    m_isLive = true;
    // The vehicle moves the player's object, not its own. The rotation found here is the base to
    // which TurnToCamera adds its angles.
    m_trans = player.Host();
    m_rotation = m_trans->Rotation();
    m_newPos = m_trans->Position();
    if (row && level) {
        PlayMovement();
        SetInterval();
    }
    m_width = Utility::MakeBounds(DamageRenderer).size.x;
    m_vehicleParts.LoadSounds(*this);
}

void VehicleObject::SetManager(Ref<GameManager> battle, Ref<LandManager> land, Ref<Object> camera) {
    m_gameManager = std::move(battle);
    m_landManager = std::move(land);
    m_camTrans = std::move(camera);
}

void VehicleObject::SetMoveLogic(const std::string& lane, int id) {
    AreaName = lane;
    AreaID = id;
    SetMoveLogicInfo(id);
}
void VehicleObject::SetMoveLogicInfo(int id) {
    const Ref<VehicleMoveArea> lane = m_landManager ? m_landManager->GetMoveArea(id) : Ref<VehicleMoveArea>();
    // Nothing is set without a land manager, a lane and a level row, so SetManager and Init have
    // to come first.
    if (!lane || !m_refVehicleLVup) return;
    // Milliseconds to seconds: 1500 becomes 1.5.
    lane->movingCycle = float(m_refVehicleLVup->MovingCycle) * 0.001f;
    // The same value serves both axes, and it is half the box's size: 10 gives a box of 20 by 20.
    lane->range = Vector2(float(m_refVehicleLVup->MovingArea));
}

void VehicleObject::SetTestPlay(const Ref<Object>& root) {
    m_isLive = true;
    m_trans = root;
    m_currPos = root->Position();
    PlayMovement();
    SetBillboard(true);
    PlayIdle();
    root->SetLocalAngles({0, 180, 0});
}

void VehicleObject::Play(Vector3 at) {
    if (IsExplosion) return;
    ClearMapMaterial();
    PlayIdle();
    SetPos(at);
    // Must follow SetPos, because the ground is searched at the new x and z. AT_ONCE writes the
    // height to the object now instead of in the next frame.
    UpdateHeight(AT_ONCE);
    SetBillboard(!Player || !Player->IsMy());
    PlayEngineSound();
}

void VehicleObject::OnDestroy() {
    StopEngineSound();
    m_vehicleParts.CancelSounds();
}

// -- each frame

void VehicleObject::OnFrame() {
    if (!m_isMovementEnabled || !m_trans) return;
    if (m_isLive) {
        // Saved before any movement, because SendPosition compares both positions to see whether
        // the vehicle has moved.
        m_lastPos = m_currPos;
        if (!IsRemoteSynced()) UpdateMovement();
        if (IsSync && IsLocal()) SendPosition();
        if (IsRemoteSynced()) FollowServerPosition();
        // Comes after the movement, so that the height belongs to the new x and z. A vehicle that
        // isn't live skips all this but still turns to the camera.
        UpdateHeight();
        m_trans->SetPosition(m_currPos);
    }
    TurnToCamera();
    UpdateMapMaterial();
}
void VehicleObject::TutorialMeleeMovement() { OnFrame(); }

bool VehicleObject::IsLocal() const { return Player && Player->IsMy(); }
Ref<VehicleMoveArea> VehicleObject::Lane() const {
    return m_landManager ? m_landManager->GetMoveArea(AreaID) : Ref<VehicleMoveArea>();
}

void VehicleObject::UpdateMovement() {
    // The callback of a finished move runs inside this call, so a follow-up move may already be
    // set when m_onMovement is called.
    m_moveLerp.Update(1, m_currPos);
    m_onMovement(WorldClock().delta);
    if (m_gameManager) m_gameManager->UpdateVehicles(*this);
}

// The report timer also runs while the vehicle stands still, but then nothing is sent. The first report of a mode waits
// until the vehicle moves. Otherwise, a vehicle that keeps evading hits would not be reported at all.
void VehicleObject::SendPosition() {
    // Height is left out, since it only follows the ground.
    const bool hasMoved = length(Utility::Y(m_currPos - m_lastPos, 0)) > 0;
    if (m_isReportDue && !hasMoved) return;
    m_isReportDue = false;
    // Sends once per full interval and keeps the rest: at an interval of 0.1, a timer of 0.25
    // gives two reports and leaves 0.05. The interval must be above 0, or the loop would not end.
    for (m_sendTimer += WorldClock().delta; m_sendTimer >= m_sendInterval; m_sendTimer -= m_sendInterval)
        if (hasMoved)
            QueltoNetwork::Instance().MoveReq(Utility::ConvertNetPos(m_currPos, Player->RealTeam == ETeam::B));
}

void VehicleObject::FollowServerPosition() {
    // Only x and z follow the server. The height is found locally by UpdateHeight.
    const Vector3 to = Utility::Y(m_newPos, m_currPos.y);
    // Later frames correct an overshoot, but from 2 on, each frame would move the vehicle farther away from `to`.
    constexpr float MAX_SHARE = 1.5f;
    // Covers a share of the remaining way: a frame of 0.02 seconds at an interval of 0.1 closes a
    // fifth of it, so the vehicle slows down as it gets near.
    m_currPos += (to - m_currPos) * std::min(WorldClock().delta / m_sendInterval, MAX_SHARE);
}

void VehicleObject::TurnToCamera() {
    if (m_camTrans && m_billboard == EBillboard::Upright) {
        const Vector3 to = Utility::Y(m_camTrans->Position() - m_trans->Position(), 0);
        // A camera straight above or below gives no horizontal direction, so the previous angles
        // stay.
        if (dot(to, to) > 0) m_billboardEuler = ToAngles(LookRotation(to));
    } else if (m_camTrans && m_billboard == EBillboard::All) {
        const Quaternion camera = m_camTrans->Rotation();
        // Faces against the camera's view direction and shares its up direction, so the result
        // depends on the camera's rotation but not on its position.
        m_billboardEuler = ToAngles(LookRotation(camera * Vector3(0, 0, -1), camera * Vector3(0, 1, 0)));
    }
    // In mode None, neither branch above changes the angles, so the last ones still apply.
    m_trans->SetRotation(m_rotation * AxisAngle({0, 1, 0}, 180) * FromAngles(m_billboardEuler));
}

void VehicleObject::SetBillboard(bool aroundVertical, AllAxes aroundAllAxes) {
    // Without a camera the mode doesn't change, so SetManager has to be called before this.
    if (!m_camTrans) return;
    m_billboard = aroundAllAxes ? EBillboard::All : aroundVertical ? EBillboard::Upright : EBillboard::None;
}

void VehicleObject::SetPos(Vector3 at) {
    // Both positions are set, or a vehicle that follows the server would glide back to its old
    // target.
    m_currPos = m_newPos = at;
    m_wayBackSeconds.reset();
    if (m_trans) m_trans->SetPosition(at);
}

// -- the ground

void VehicleObject::UpdateHeight(AtOnce immediate) {
    constexpr float searchHeight = 1000;  // where the search for the ground starts
    if (m_landManager) {
        // Searching from high above also finds ground that is higher than the vehicle, as on a
        // slope.
        const std::optional<LandManager::Ground> ground = m_landManager->RayHitPos(Utility::Y(m_currPos, searchHeight));
        m_transMapMaterial = ground ? ground->object : Ref<Object>();
        // Where no ground is found, the last height and normal stay in use.
        if (ground) {
            m_currPos = Utility::Y_Add(ground->point, offsetY);
            m_landNormal = ground->normal;
        }
    }
    if (immediate && m_trans) m_trans->SetPosition(m_currPos);
}

float VehicleObject::GetHeight() const {
    if (!m_landManager) return m_currPos.y;
    const std::optional<LandManager::Ground> ground = m_landManager->RayHitPos(m_currPos);
    // Unlike UpdateHeight, this searches from the vehicle's current height and changes nothing.
    // Where no ground is found, the ground counts as 0.
    return (ground ? ground->point.y : 0) + offsetY;
}

void VehicleObject::UpdateMapMaterial() {
    if (!m_transMapMaterial) return;
    using enum CommonDefine::eMapMaterialDustEffect;
    static constexpr std::pair<std::string_view, eGround> groundsByTag[] = {{CommonDefine::tag_BG_Sand, SAND},
                                                                            {CommonDefine::tag_BG_Water, WATER},
                                                                            {CommonDefine::tag_BG_Snow, SNOW},
                                                                            {CommonDefine::tag_BG_Grass, GRASS},
                                                                            {CommonDefine::tag_BG_Asphalt, ASPHALT}};
    // A tag that isn't in the table leaves the ground kind as it was.
    for (const auto& [tag, kind] : groundsByTag)
        if (m_transMapMaterial->tag == tag) return SetMapMaterial(kind);
}

// -- limits of the lane

Vector3 VehicleObject::ClampDistance(Vector3 to) const {
    // Comparing absolute depths works for both teams. Only the far edge limits the place; the near
    // edge and the sides don't.
    if (const Ref<VehicleMoveArea> lane = Lane())
        if (std::abs(to.z) > std::abs(lane->far.y)) to.z = lane->far.y;
    return to;
}
Vector3 VehicleObject::ClampMaxDistance(Vector3 to) const {
    const Ref<VehicleMoveArea> lane = Lane();
    if (!lane) return to;
    float z = 0, near = 0, far = 0;
    // Uses the lane as it is with 120 seconds left, whatever the time is now, so this limit
    // doesn't move along with the lane. The far edge is relative to z, hence the sum below.
    lane->GetZ(120, z, near, far);
    if (std::abs(to.z) > std::abs(z + far)) to.z = z + far;
    return to;
}
float VehicleObject::CalcMoveTime(Vector3 to, float speed) const {
    // Measured on the ground, without height: 3 across and 4 in depth at speed 2 take 5 / 2 = 2.5
    // seconds. Without speed the place is never reached, which infinity expresses.
    return speed > 0 ? length(Utility::Y(to - m_currPos, 0)) / speed : std::numeric_limits<float>::infinity();
}

bool VehicleObject::OverlapsWith(const VehicleObject& other) const {
    // A vehicle without a box overlaps with nothing.
    return AreaBox && other.AreaBox && AreaBox->Intersection(*other.AreaBox);
}

// -- asset ID and seats

int32_t VehicleObject::AssetID() const { return m_refVehicle ? m_refVehicle->ID : 0; }

void VehicleObject::SetSeat(CommonDefine::Team team, const Ref<Object>& rider) {
    SetSeat(team == CommonDefine::Team::ENEMY ? 0 : 1, rider);
}
void VehicleObject::SetSeat(int seat, const Ref<Object>& rider) {
    // A missing rider, a number out of range or an empty seat entry is ignored, and the rider
    // keeps its parent.
    if (!rider || seat < 0 || size_t(seat) >= Seats.size() || !Seats[size_t(seat)]) return;
    rider->SetParent(Seats[size_t(seat)], Keep::Local);
    Utility::Reset(rider);
}

// -- display in the lobby

void VehicleObject::PlayOutgameIdle() {
    if (!Motion) return;
    Motion->Stop();
    Motion->Play("idle");
}

void VehicleObject::RepositionOutgame(std::function<void(VehicleObject&)> then) {
    // The callback is captured by copy, because the coroutine goes on after this method has
    // returned. It is called even if there are no renderers to measure.
    Start("RepositionOutgame", [=, this]() -> Routine {
        co_await EndOfFrame();
        const Vector3 at = _localPosition();
        if (!DamageRenderer.empty())
            _localPosition({std::abs(Utility::MakeBounds(DamageRenderer).center.x), at.y, at.z});
        if (then) then(*this);
    });
}

void VehicleObject::MaterialOptimize() {
    const Ref<Material> sharedMaterial = m_vehicleParts.Mtrl;
    if (!sharedMaterial) return;
    // One copy serves all parts of this vehicle, so they still share a material, while changes to
    // it don't reach other users of the original. Slots with a different material are left alone.
    const Ref<Material> ownMaterial = sharedMaterial->Copy();
    for (const Ref<Renderer>& part : allRendererList)
        if (part)
            for (Ref<Material>& material : part->materials)
                if (material == sharedMaterial) material = ownMaterial;
}
