// Somebody who takes part in a battle, the local player included. The object stays until the scene ends.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "game/battle/player/damage_combo.h"
#include "game/battle/player/player_health.h"
#include "game/battle/player/player_life.h"
#include "game/battle/player/player_status.h"
#include "game/battle/player/player_weapons.h"
#include "game/vehicle/vehicle_object.h"

class Armor;
class CharacterObject;
class Helm;
class SoundControl;
class UIIngameProfile;
struct DesignInfo;

class NetworkPlayer : public DamageCombo,
                      public PlayerHealth,
                      public PlayerWeapons,
                      public PlayerStatus,
                      public PlayerLife {
public:
    using Component::Stop;  // beside the participant's own

    ETeam RealTeam{};           // the server's side
    CommonDefine::Team Team{};  // as the local player sees it
    CommonDefine::eState State{};
    std::string Name;
    std::vector<CBattleEquipInfo> EquipInfos;
    Ref<VehicleObject> Vehicle;
    Ref<CharacterObject> Character;
    Ref<Helm> m_equipHelmet;
    Ref<Armor> m_equipArmor;
    Ref<::SoundControl> SoundControl;
    Ref<NetworkPlayer> RushTarget;
    float Alpha = 1;  // the wanted opacity
    Event<std::string> onFacebookName;
    Callback<int64_t> actionHitDamageForTutorial;

    void SetDesignInfo(std::shared_ptr<DesignInfo> info);
    void Init(std::vector<CBattleEquipInfo> equips);
    void SetID(int64_t id, const std::string& socialID, const std::string& firstName, int32_t teamSlot,
               bool isTutorial);
    void SetEquipmentID(int index, int32_t id);
    void OnPacket(const UnitControl& one, bool immediate);
    void GameIntro();
    void Ready();
    void Play();
    void Stop();
    void ActiveAllRenderer(bool on);

    bool IsMy() const { return Team == CommonDefine::Team::USER; }
    bool IsMelee() const { return bool(RushTarget); }
    bool IsBreakTire() const;  // also without a vehicle
    VehicleParts::VehicleType VcType() const;
    Ref<UIIngameProfile> UiProfile() const;  // none before the display stands

protected:
    void OnAwake() override;
    void OnFrame() override;
};
