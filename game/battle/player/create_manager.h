// Builds participants from their designs: rider and vehicle first, since the other parts are attached to them, then the
// rest in any order. `DesignInfo::IsCompleted` is true once all parts have loaded or timed out.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/battle/player/design_info.h"
#include "game/foundation/mono_singleton.h"
#include "game/rules/common_define.h"

class NetworkPlayer;
class Weapon;
namespace NORQ::ReferenceTable {
struct CRefWeapon;
struct CRefWeaponLVup;
}  // namespace NORQ::ReferenceTable

class CreateManager : public MonoSingleton<CreateManager> {
public:
    using DesignPtr = std::shared_ptr<DesignInfo>;
    std::vector<std::string> layerName;  // by CommonDefine::Team; not used for enemies
    FIELDS(layerName)

    static DesignPtr Design(const Ref<Object>& playerObject);
    static Ref<NetworkPlayer> GetPlayer(const DesignInfo& design);

    using Shown = Flag<struct ShownTag>;
    static constexpr Shown SHOWN = true;
    Routine Create(DesignPtr design, Shown isShow, Async use_async_load);  // doesn't wait for weapons and equipment
    Ref<NetworkPlayer> CreatePlayer(const DesignPtr& design);
    void CreateCharacter(const DesignPtr& design, const Ref<NetworkPlayer>& player);
    Routine CreateVehicle(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateWeapon(DesignPtr design, Ref<NetworkPlayer> player, int32_t combatType, Async use_async_load);
    Routine CreateShield(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateHelmet(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateArmor(DesignPtr design, Ref<NetworkPlayer> player, Async use_async_load);
    void CreateDeathView(const DesignPtr& design, const Ref<NetworkPlayer>& player);
    void CreateSoundControl(const Ref<NetworkPlayer>& player);

    void SetLayerMask(const DesignInfo& design, const Ref<Object>& part) const;
    void SetLayerMaskForShield(const DesignInfo& design, const Ref<Object>& shield) const;

private:
    struct BuildJob {
        DesignPtr design;
        Ref<NetworkPlayer> player;
        bool isAsync = false;
    };
    struct WeaponRows {
        const NORQ::ReferenceTable::CRefWeapon* weapon = nullptr;
        const NORQ::ReferenceTable::CRefWeaponLVup* level = nullptr;
    };
    Routine LoadVehicle(DesignPtr design, Ref<NetworkPlayer> player, int32_t shownVehicleID, Async use_async_load);
    Routine LoadWeapon(BuildJob job, WeaponRows rows, int32_t slot);
    Ref<Weapon> InstallWeapon(const BuildJob& job, const WeaponRows& rows, int32_t slot, const Ref<Object>& model);
};

namespace CreateManagerExtension {
// Ends a chain of setters: stores the design in `output`.
inline DesignInfo& Settings(DesignInfo& design, std::shared_ptr<DesignInfo>& output) {
    output = design.shared_from_this();
    return design;
}
}  // namespace CreateManagerExtension
