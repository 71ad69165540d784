/*
 * Seats riders on a vehicle and prepares it for display outside a battle: it plays the idle clip,
 * shifts the model by its measured bounds and gives it a material of its own. These steps work on
 * the seats, clip player and renderers held in the object's fields, and pass over empty ones.
 * RepositionOutgame finishes later than its call, so whatever depends on the new position belongs
 * in its callback.
 */
#include "game/vehicle/vehicle_object.h"

#include <optional>

#include "game/content/asset_io_util.h"
#include "game/foundation/utility_objects.h"
#include "world/clip.h"

COMPONENT(VehicleObject, BaseObject)
SCRIPT_DATA(VehicleObject)

void VehicleObject::SetSeat(CommonDefine::Team team, const Ref<Object>& rider) {
    // Enemies take seat 0 and any other team seat 1. A vehicle with a single seat therefore seats
    // only an enemy; for the others 1 >= 1 ends the call.
    const size_t seat = team == CommonDefine::Team::ENEMY ? 0 : 1;
    if (!rider || seat >= Seats.size() || !Seats[seat]) return;
    rider->SetParent(Seats[seat], Keep::Local);
    // The reset follows the change of parent, so that it acts on the rider as a child of the seat.
    Utility::Reset(rider);
}

void VehicleObject::PlayOutgameIdle() {
    if (!Motion) return;
    Motion->Stop();
    Motion->Play("idle");
}

void VehicleObject::RepositionOutgame(std::function<void(VehicleObject&)> then) {
    // The callback is captured by value, since the routine still needs it after RepositionOutgame
    // has returned.
    Start("RepositionOutgame", [=, this]() -> Routine {
        co_await EndOfFrame();
        std::optional<Bounds> all;
        for (const Ref<Renderer>& part : DamageRenderer) {
            if (!part) continue;
            // The first renderer found starts the box. Starting from a box at the origin would
            // draw the origin in: parts from x 4 to 6 would span 0 to 6, with the centre at 3 and
            // not 5.
            if (!all) all = part->WorldBounds();
            all->Include(part->WorldBounds());
        }
        const Vector3 at = _localPosition();
        // Only x changes, and it takes the size of the centre without its sign: a centre at -0.4
        // gives 0.4. With no renderer the position stays as it is.
        if (all) _localPosition({std::abs(all->center.x), at.y, at.z});
        // Runs even when no renderer was found, so a caller that waits for it is still told.
        if (then) then(*this);
    });
}

void VehicleObject::MaterialOptimize() {
    const Ref<Material> shared = m_vehicleParts.Mtrl;
    if (!shared) return;
    // One copy serves the whole vehicle, so its parts go on sharing a material, while changes to
    // it do not reach other vehicles that use the original.
    const Ref<Material> own = shared->Copy();
    for (const Ref<Renderer>& part : allRendererList)
        if (part)
            for (Ref<Material>& material : part->materials)
                if (material == shared) material = own;
}

void VehicleObject::Init(NetworkPlayer&, const NORQ::ReferenceTable::CRefVehicle*,
                         const NORQ::ReferenceTable::CRefVehicleLVup*) {}
void VehicleObject::SetManager(Ref<GameManager>, Ref<LandManager>, Ref<Object>) {}
void VehicleObject::SetDefaultObjects() {}
void VehicleObject::SetMoveLogic(const std::string&, int) {}
void VehicleObject::SetPos(Vector3) {}
void VehicleObject::SetBillboard(bool, bool) {}
void VehicleObject::Play(Vector3) {}
void VehicleObject::StopMove() {}
void VehicleObject::ClearMoveLevel() {}
void VehicleObject::Reset() {}
void VehicleObject::PlayMove(float) {}
void VehicleObject::PlayMoveAiming() {}
void VehicleObject::PlayFixed() {}
void VehicleObject::PlayMoveShield(int, Vector3) {}
void VehicleObject::PlayMoveTo(float, Vector3, bool, std::function<void()>) {}
void VehicleObject::PlayMoveDodge(Vector3, float) {}
void VehicleObject::PlayMoveHitDeodge(std::function<void()>) {}
void VehicleObject::PlayMoveNet(Vector3, float, int16_t) {}
void VehicleObject::PlayMoveDragging(Ref<NetworkPlayer>, float, std::function<void()>) {}
void VehicleObject::PlayMoveRush(Ref<NetworkPlayer>) {}
void VehicleObject::PlayMoveKnockback(Vector3, float, float, float, std::function<void()>) {}
float VehicleObject::PlayMoveImmediateAvoid(float, float, int16_t) { return {}; }
void VehicleObject::BreakParts(CommonDefine::eDamageParts) {}
void VehicleObject::PlayIdle() {}
void VehicleObject::PlayDamage() {}
void VehicleObject::PlayHitMotion() {}
void VehicleObject::PlayDying() {}
void VehicleObject::PlayDeathVehicle(bool) {}
void VehicleObject::PlayDeathEffect() {}
void VehicleObject::EffectExplosion(bool, bool) {}
void VehicleObject::PlayRegenEffect(bool) {}
void VehicleObject::EquipShield(bool) {}
bool VehicleObject::IsParts(const Ref<Object>&) const { return {}; }
Ref<Collider> VehicleObject::FindCollider(const std::string&) const { return {}; }
float VehicleObject::RushSpeed() const { return {}; }
float VehicleObject::CalcMoveTime(Vector3, float) const { return {}; }
CommonDefine::eMapMaterialDustEffect VehicleObject::CurMaterialDustEffect() const { return {}; }
void VehicleObject::OnAwake() {}
