// Builds both teams from the server's list, and the own weapons.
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

class TeamCreation : public ConcernOf<GameManager, TeamCreation> {
public:
    using ForLesson = Flag<struct ForLessonTag>;
    static constexpr ForLesson FOR_LESSON = true, FOR_MATCH = false;
    // `weapons`: items by slot, for battles without a server; too few give everybody the starting items.
    Routine CreateTeam(Async isAsync, std::vector<int32_t> weapons = {});
    Routine CreateEnemy(Async isAsync, ForLesson isTutorial, std::vector<int32_t> weapons = {});
    std::vector<CJoinedBattlePlayerInfo> GetJoinedBPInfos(ETeam side, int64_t pid, int count,
                                                          const std::vector<int32_t>& weapons) const;
    static int32_t GeteEquipID(const std::vector<CBattleEquipInfo>& equips, EEquipSlot slot);  // -1: none

    // The own weapons, in front of the lens. They come when their models have.
    void CreateWeaponForPlayer(const CJoinedBattlePlayerInfo& data, EEquipSlot slot, int index, Async isAsync,
                               std::array<int32_t, 3>& forcedIDs, std::array<int32_t, 3>& forcedLevels);
    void CreateForceWeaponForPlayer(CommonDefine::eCombatType slot, int32_t weaponID, int32_t level, Async isAsync);
    Ref<Weapon> SetWeapon(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefWeapon* row,
                          const NORQ::ReferenceTable::CRefWeaponLVup* level, const Ref<Object>& model, int uses);
    Ref<Weapon> SetShield(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefShield* row,
                          const NORQ::ReferenceTable::CRefShieldLVup* level, const Ref<Object>& model);
    void WeaponRespawn(int index);
    bool HasWeapon(int index) const { return is_weaponList[size_t(index)]; }  // it has arrived
    void GetFacebookName(NetworkPlayer& one, const std::string& facebookID, const std::string& facebookName);

protected:
    Ref<Texture> m_armTexture;
    Ref<Object> m_characterObject;  // the rider of everybody

private:
    std::shared_ptr<DesignInfo> Design(const Ref<Object>& object, CommonDefine::Team side,
                                       const std::vector<CBattleEquipInfo>& equips) const;
    void Introduce(NetworkPlayer& one, const CJoinedBattlePlayerInfo& record, ForLesson isTutorial);
    void Enter(NetworkPlayer& one);
    Routine JoinLater(Ref<NetworkPlayer> one, std::shared_ptr<DesignInfo> design, CJoinedBattlePlayerInfo record,
                      int index);
    void PlaceAtIntro(NetworkPlayer& one, int index, const Ref<VehicleMoveArea>& intro);
    void PlaceEnemy(NetworkPlayer& one, int index);
    void CreateOwnWeapons(const CJoinedBattlePlayerInfo& record, Async isAsync);
    void LoadShield(const CBattleEquipInfo& item, Async isAsync);
    void LoadWeapon(CommonDefine::eCombatType slot, const NORQ::ReferenceTable::CRefWeapon& row,
                    const NORQ::ReferenceTable::CRefWeaponLVup& level, int uses, Async isAsync, int index);

    std::array<bool, 3> is_weaponList{};
};
