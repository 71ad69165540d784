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
    using Design_ = std::shared_ptr<DesignInfo>;
    std::vector<std::string> layerName;  // by CommonDefine::Team; enemies keep the layers of their models
    FIELDS(layerName)

    static Design_ Design(const Ref<Object>& object);
    static Ref<NetworkPlayer> GetPlayer(const DesignInfo& design);

    using Shown = Flag<struct ShownTag>;
    static constexpr Shown SHOWN = true;
    Routine Create(Design_ design, Shown isShow, Async use_async_load);  // doesn't wait for weapons and equipment
    Ref<NetworkPlayer> CreatePlayer(const Design_& design);
    void CreateCharacter(const Design_& design, const Ref<NetworkPlayer>& player);
    Routine CreateVehicle(Design_ design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateWeapon(Design_ design, Ref<NetworkPlayer> player, int32_t combatType, Async use_async_load);
    Routine CreateShield(Design_ design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateHelmet(Design_ design, Ref<NetworkPlayer> player, Async use_async_load);
    Routine CreateArmor(Design_ design, Ref<NetworkPlayer> player, Async use_async_load);
    void CreateDeathView(const Design_& design, const Ref<NetworkPlayer>& player);
    void CreateSoundControl(const Ref<NetworkPlayer>& player);

    void SetLayerMask(const DesignInfo& design, const Ref<Object>& part) const;
    void SetLayerMaskForShield(const DesignInfo& design, const Ref<Object>& shield) const;

private:
    struct Build {
        Design_ design;
        Ref<NetworkPlayer> player;
        bool isAsync = false;
    };
    struct Rows {
        const NORQ::ReferenceTable::CRefWeapon* weapon = nullptr;
        const NORQ::ReferenceTable::CRefWeaponLVup* level = nullptr;
    };
    Routine LoadVehicle(Design_ design, Ref<NetworkPlayer> player, int32_t modelID, Async use_async_load);
    Routine LoadWeapon(Build build, Rows rows, int32_t slot);
    Ref<Weapon> InstallWeapon(const Build& build, const Rows& rows, int32_t slot, const Ref<Object>& model);
};

namespace CreateManagerExtension {
// Ends a chain of setters: stores the design in `output`.
inline DesignInfo& Settings(DesignInfo& design, std::shared_ptr<DesignInfo>& output) {
    output = design.shared_from_this();
    return design;
}
}  // namespace CreateManagerExtension
