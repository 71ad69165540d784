#include "game/vehicle/vehicle_object.h"

#include <optional>

#include "game/content/asset_io_util.h"
#include "game/foundation/utility_objects.h"
#include "world/clip.h"

COMPONENT(VehicleObject, MonoBehaviourObject)
SCRIPT_DATA(VehicleObject)

void VehicleObject::SetSeat(CommonDefine::Team team, const Ref<Object>& rider) {
    const size_t seat = team == CommonDefine::Team::ENEMY ? 0 : 1;
    if (!rider || seat >= Seats.size() || !Seats[seat]) return;
    rider->SetParent(Seats[seat], Keep::Local);
    Utility::Reset(rider);
}

void VehicleObject::PlayOutgameIdle() {
    if (!Motion) return;
    Motion->Stop();
    Motion->Play("idle");
}

void VehicleObject::RepositionOutgame(std::function<void(VehicleObject&)> then) {
    Start("RepositionOutgame", [=, this]() -> Routine {
        co_await EndOfFrame();
        std::optional<Bounds> all;
        for (const Ref<Renderer>& part : DamageRenderer) {
            if (!part) continue;
            if (!all) all = part->WorldBounds();
            all->Include(part->WorldBounds());
        }
        const Vector3 at = _localPosition();
        if (all) _localPosition({std::abs(all->center.x), at.y, at.z});
        if (then) then(*this);
    });
}

void VehicleObject::MaterialOptimize() {
    const Ref<Material> shared = m_vehicleParts.Mtrl;
    if (!shared) return;
    const Ref<Material> own = shared->Copy();
    for (const Ref<Renderer>& part : allRendererList)
        if (part)
            for (Ref<Material>& material : part->materials)
                if (material == shared) material = own;
}
