/*
 * These components work independently of each other and share no state. The bike reacts to a call
 * from outside, the billboard turns in each late frame and the weight is applied in each physics
 * step. The vehicle options copy their ranges into a table once, and then answer lookups by key or
 * draw random values from them.
 */
#include "game/battle/vehicle/body_behaviours.h"

#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/geometry.h"
#include "world/clip.h"

COMPONENT(AutoBike, MonoBehaviourObject)
COMPONENT(BillboardVehicle, Component)
COMPONENT(Mass, Component)
COMPONENT(VehicleOption, Component)
COMPONENT(VehicleObjectPack, Component)
COMPONENT(PropManager, Component)

// -- tyres

void AutoBike::HitTire(Ref<Object> tire) {
    // Both tyres must still be active, so after the first loss further hits change nothing and the
    // bike keeps its last tyre.
    if (!m_frontTire || !m_backTire || !m_frontTire->IsActive() || !m_backTire->IsActive()) return;
    const bool isFront = tire == m_frontTire;
    if (!isFront && tire != m_backTire) return;
    const Vector3 at = tire->Position();
    CreateTireParticle(at);
    // The idle clip is named after the tyre that is left: losing the front one plays
    // "broken_front", then "idle_back". The callback captures the clip player rather than this
    // component, and checks it, because it runs later.
    Utility::PlayCallback(m_carAnimation, isFront ? "broken_front" : "broken_back", [player = m_carAnimation, isFront] {
        if (player) player->Play(isFront ? "idle_back" : "idle_front");
    });
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectBreakParts(at);
    tire->SetActive(false);
    Utility::SetActive(isFront ? m_frontEffects : m_backEffects, false);
}
void AutoBike::CreateTireParticle(Vector3 pos) {
    if (m_tireParticle) m_tireParticle->Copy(pos, {1, 0, 0, 0})->DestroyAfter(1);
}

// -- other behaviours

void BillboardVehicle::OnLateFrame() {
    const Ref<CameraManager> cameraManager = CameraManager::Instance_noneCreate();
    const Ref<Object> camera = cameraManager ? cameraManager->CamTrans() : Ref<Object>();
    if (!camera) return;
    if (is_test) {
        Host()->SetAngles(Utility::Y(Host()->Angles(), camera->Angles().y + rotRevAngle));
        return;
    }
    // Lowering the target by the pivot's height keeps the tilt relative to the pivot. With a pivot
    // 2 units above the vehicle and a camera at height 5, the vehicle looks at height 3.
    const float pivotHeight = pivot ? pivot->Position().y - Host()->Position().y : 0;
    Host()->LookAt(Utility::Y_Add(camera->Position(), -pivotHeight));
}

void Mass::OnPhysics() {
    if (!m_rigidbody) return;
    const float timeStep = WorldClock().step;
    m_rigidbody->AddForce(Physics::gravity * m_massMuliplyValue * timeStep);
    m_rigidbody->AddForce(Vector3(-1, 0, 0) * m_sideMultiplyValue * timeStep);
}

void VehicleOption::Initialize() {
    // The exchange returns the old flag, so only the first call fills the table. Changes to the
    // fields after that call do not reach Get.
    if (std::exchange(m_isInitialized, true)) return;
    m_dictOptions = {{"MoveTime", m_moveTime}, {"DodgeMoveTime", m_dodgeMoveTime}};
}
Vector2 VehicleOption::Get(std::string_view key) {
    // Needed for callers that ask before this component's OnWake has run.
    Initialize();
    const auto found = m_dictOptions.find(key);
    return found == m_dictOptions.end() ? Vector2() : found->second;
}
float VehicleOption::GetValue(std::string_view key) {
    // An unknown key gives the range (0, 0), and so a value of 0.
    const Vector2 range = Get(key);
    return Random::Float(range.x, range.y);
}
// A draw of 0.3 becomes 30, so a percentage of 40 dodges and one of 20 does not. The strict
// comparison makes 0 mean no dodge at all, even for a draw of 0.
bool VehicleOption::IsDodge() const { return m_dodgePercent > Random::Float(0, 1) * 100; }
