// A participant of a match: the local player, a teammate or an enemy. The object stays until the scene ends, also while
// the player is dead. The local player's object also updates display and camera. The others follow the server's
// notifications.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "game/battle/player/damage_combo.h"
#include "game/battle/player/player_health.h"
#include "game/battle/player/player_life.h"
#include "game/battle/player/player_status.h"
#include "game/battle/player/player_weapons.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "render/render.h"

class Armor;
class CharacterObject;
struct DesignInfo;
class Helm;
class SoundControl;
class UIIngameProfile;

class NetworkPlayer : public DamageCombo,
                      public PlayerHealth,
                      public PlayerWeapons,
                      public PlayerStatus,
                      public PlayerLife {
public:
    using Component::Stop;  // otherwise hidden by Stop() below
    using Equips = std::vector<CBattleEquipInfo>;

    ETeam RealTeam{};                                     // A or B, as on the server
    CommonDefine::Team Team = CommonDefine::Team::TOTAL;  // relative to the local player
    std::string Name;
    Equips EquipInfos;
    Ref<VehicleObject> Vehicle;
    Ref<CharacterObject> Character;
    Ref<Helm> m_equipHelmet;
    Ref<Armor> m_equipArmor;
    Ref<::SoundControl> SoundControl;
    Ref<NetworkPlayer> RushTarget;
    float Alpha = 1;  // wanted opacity
    Event<std::string> onFacebookName;
    Callback<int64_t /*victim*/> actionHitDamageForTutorial;  // called at each hit; if set, the shown damage is fixed

    // -- setup
    void SetDesignInfo(std::shared_ptr<DesignInfo> info) { m_designInfo = std::move(info); }
    void SetEquipmentID(int32_t index, int32_t id);
    void Init(const Equips& equips);  // also called at each rebirth, then with the current EquipInfos
    void UpdateEquipInfo(const Equips& equips);
    void SetID(int64_t id, const std::string& facebookID, const std::string& facebookName, int32_t teamSlot,
               bool isTutorial);
    void SetRoomMaster(bool isMaster) { m_isRoomMaster = isMaster; }

    void GameIntro(), Ready(), Play(), Stop();
    void LeftSeat(), RightSeat();
    void OnPacket(const UnitControl& packet, AtOnce immediate);

    void ActiveAllRenderer(bool on);
    void ActiveRenderer_Equip(bool on);
    void ShowObject() { ActiveAllRenderer(true); }
    void HideObject() { ActiveAllRenderer(false); }
    void UpdateAlpha();
    void FollowAlpha();  // calls UpdateAlpha if `Alpha` has changed, but only during the fight
    float ShownAlpha() const { return m_shownAlpha; }  // drawn opacity
    void FadeStuckProjectiles();
    void PrepareParts();  // calls RefreshParts when the parts have loaded; does nothing if called again after that
    void RefreshParts();  // applies visibility and opacity to all parts; called again when one arrives late

    int32_t GetDurability(EEquipSlot slot) const;
    const CBattleEquipInfo* FindEquip(int32_t id) const;  // null if not equipped
    CBattleEquipInfo* FindEquip(int32_t id);
    bool IsMy() const;
    bool IsNetworkUser() const { return !IsMy(); }
    bool IsEnemy() const { return Team == CommonDefine::Team::ENEMY; }
    bool IsRoomMaster() const { return m_isRoomMaster; }
    bool IsMelee() const { return bool(RushTarget); }
    bool IsBreakTire() const;
    VehicleParts::VehicleType VcType() const;
    Ref<UIIngameProfile> UiProfile() const;  // null before the badge exists

protected:
    void MakeMappedMethods() override;
    void OnStart() override;
    void OnFrame() override;

private:
    void TakeSeat();
    void UpdateBadge();
    Routine CoSetAlphaShader();
    void GatherRenderers();
    void ApplyAlpha();

    std::shared_ptr<DesignInfo> m_designInfo;
    std::array<int32_t, 9> m_equipIds{};                                   // by eEquipmentType
    std::vector<Ref<Renderer>> m_objectAlphaRenderers, m_equipsRenderers;  // vehicle and equipment; equipment only
    mutable Ref<UIIngameProfile> m_profile;
    float m_shownAlpha = 1;                          // drawn opacity
    bool m_appliesAlpha = false;                     // the drawn opacity follows `Alpha`
    bool m_lastRunning = false, m_lastStun = false;  // states that a teammate's badge shows
    bool m_arePartsLoaded = false, m_isVisible = true;
    bool m_isRoomMaster = false, m_isTutorial = false;
    std::string m_facebookID;
};

class NetworkPlayerAi : public Component {};  // Not used yet.
