// Creates both teams from the server's list, and the local player's first-person weapons.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/common_define.h"
#include "world/object.h"
#include "world/routine.h"

class GameManager;
class Texture;
class VehicleMoveArea;
class Weapon;
struct DesignInfo;
namespace NORQ::ReferenceTable {
struct CRefShield;
struct CRefShieldLVup;
struct CRefWeapon;
struct CRefWeaponLVup;
}  // namespace NORQ::ReferenceTable

// Works on the `GameManager` that it belongs to, reached through `Me()`. `CreateTeam` and
// `CreateEnemy` are routines that can run side by side over many frames. They place a player once
// the vehicle is there and leave teammates and enemies without a vehicle to `JoinLater`, so the
// end of a routine doesn't mean that everybody is in the battle.
class TeamCreation : public ConcernOf<GameManager, TeamCreation> {
public:
    using ForLesson = Flag<struct ForLessonTag>;
    static constexpr ForLesson FOR_LESSON = true, FOR_MATCH = false;
    // `weapons`: item ids by slot, for battles without a server; if too few, all players get the starting items.
    Routine CreateTeam(Async isAsync, std::vector<int32_t> weapons = {});
    Routine CreateEnemy(Async isAsync, ForLesson isTutorial, std::vector<int32_t> weapons = {});
    // `pid` and `count` are used only when the server's list is empty: the records then get the
    // ids `pid`, `pid` + 1 and so on.
    std::vector<CJoinedBattlePlayerInfo> GetJoinedBPInfos(ETeam team, int64_t pid, int count,
                                                          const std::vector<int32_t>& weapons) const;
    static int32_t GeteEquipID(const std::vector<CBattleEquipInfo>& equips, EEquipSlot slot);  // -1 for an empty slot

    // The local player's first-person weapons. They are added as their models load.
    void CreateWeaponForPlayer(const CJoinedBattlePlayerInfo& data, EEquipSlot slot, int index, Async isAsync,
                               std::array<int32_t, 3>& forcedIDs, std::array<int32_t, 3>& forcedLevels);
    void CreateForceWeaponForPlayer(CommonDefine::eCombatType slot, int32_t weaponID, int32_t level, Async isAsync);
    Ref<Weapon> SetWeapon(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefWeapon* row,
                          const NORQ::ReferenceTable::CRefWeaponLVup* level, const Ref<Object>& model,
                          int remainingUses);
    // Destroys the shield that the slot held before, so it must not be called while that shield is
    // raised. `SetShieldWhenLowered` waits for this.
    Ref<Weapon> SetShield(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefShield* row,
                          const NORQ::ReferenceTable::CRefShieldLVup* level, const Ref<Object>& model);
    void WeaponRespawn(int index);
    // `index` must be 0, 1 or 2, for the first weapon, the second and the throw weapon.
    bool IsWeaponLoaded(int index) const { return is_weaponList[size_t(index)]; }
    void GetFacebookName(NetworkPlayer& player, const std::string& facebookID, const std::string& facebookName);

protected:
    // Put on each loaded weapon and on the shield when its model arrives, so it must be set by
    // then.
    Ref<Texture> m_armTexture;
    Ref<Object> m_characterObject;  // template of all riders

private:
    std::shared_ptr<DesignInfo> Design(const Ref<Object>& playerObject, CommonDefine::Team team,
                                       const std::vector<CBattleEquipInfo>& equips) const;
    void InitFromRecord(NetworkPlayer& player, const CJoinedBattlePlayerInfo& record, ForLesson isTutorial);
    void AddToBattle(NetworkPlayer& player);
    // Takes everything by value, because it goes on running after the caller's loop and its
    // records are gone.
    Routine JoinLater(Ref<NetworkPlayer> player, std::shared_ptr<DesignInfo> design, CJoinedBattlePlayerInfo record,
                      int index);
    void PlaceAtIntro(NetworkPlayer& player, int index, const Ref<VehicleMoveArea>& introLane);
    void PlaceInOwnLane(NetworkPlayer& player, int index);
    // Called for the player in seat 0 alone. It only starts the loads and doesn't wait for them.
    void CreateOwnWeapons(const CJoinedBattlePlayerInfo& record, Async isAsync);
    void LoadShield(const CBattleEquipInfo& item, Async isAsync);
    Routine SetShieldWhenLowered(const NORQ::ReferenceTable::CRefShield* row,
                                 const NORQ::ReferenceTable::CRefShieldLVup* level, Ref<Object> model);
    void LoadWeapon(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefWeapon& row,
                    const NORQ::ReferenceTable::CRefWeaponLVup& level, int remainingUses, Async isAsync, int index);

    std::array<bool, 3> is_weaponList{};  // true once the weapon has loaded
};
