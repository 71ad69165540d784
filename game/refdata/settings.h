// The settings that client and practice server read from RefCommonconfig, by type.
//
// A key is written as text, as in `DataManager::GetRefCommonconfigValueToInt("MaxKillCnt")`. A key that isn't in the
// list of its type doesn't compile. CheckTables verifies that the table contains all of them.
#pragma once
#include <algorithm>
#include <string_view>

namespace NORQ::ReferenceTable {

// The names are looked up in RefCommonconfig exactly as written here, so case, underscores and odd
// spellings must match the table's ConfigKey. For a new name, add a row whose value Parse<int32_t>
// can read, otherwise CheckSettings reports it. A name must stand in the list just once: with two
// entries, its use no longer compiles.
inline constexpr std::string_view INT_SETTINGS[] = {"AbnormalConditionInterval",
                                                    "DodgeGaugeMax",
                                                    "DodgeUIOnOff",
                                                    "SupplyBoxRegenCount",
                                                    "SupplyBoxRegenDistance",
                                                    "GameSceneNetworkPopupChk",
                                                    "WaitingAssignTeamSec",
                                                    "TutorialMode",
                                                    "BaseMode",
                                                    "ArenaUnlockGiftOnOff",
                                                    "FreeRouletteOnOff",
                                                    "FreeRouletteSessionCount",
                                                    "FreeRouletteDay",
                                                    "Review_Popup_OS",
                                                    "Review_Popup_Start_Session",
                                                    "Review_Popup_Start",
                                                    "Review_Popup_Continue",
                                                    "EquipmentCompareOnOff",
                                                    "ConsumableWeaponType1Cnt",
                                                    "ConsumableWeaponType2Cnt",
                                                    "DailyMissionMaxCount",
                                                    "DailyMissionRenewMaxCount",
                                                    "FreeChestRewardID",
                                                    "MaxFreeChestChanceCnt",
                                                    "KillChestRewardID",
                                                    "MaxKillCnt",
                                                    "GiftChestRewardID",
                                                    "UseUnlockOffer",
                                                    "EquipCurationMaxCnt",
                                                    "Chest_Time_Reduce_By_Ad_OnOff",
                                                    "Chest_Time_Reduce_By_Ad_Percent",
                                                    "Chest_Time_Reduce_By_Ad_Minimum",
                                                    "Chest_Time_Reduce_By_Ad_Maximum",
                                                    "TutorialChestRewardID",
                                                    "ClientNetTimeout",
                                                    "AssetProcessOnOff",
                                                    "FB_Token_Expire_RetryLogin",
                                                    "FB_CheckLoginTime",
                                                    "GiftBoxSize",
                                                    "GiftGoldAmount",
                                                    "GiftOpenInterval",
                                                    "Push_Start_Hour",
                                                    "Push_End_Hour"};
// CheckSettings reads these values with ParseFloat. Moving a name between this list and
// INT_SETTINGS changes which key type accepts it, so code that still uses the other type stops
// compiling.
inline constexpr std::string_view FLOAT_SETTINGS[] = {"BattleArea_NearX",
                                                      "BattleArea_FarX",
                                                      "BattleArea_NearY",
                                                      "BattleArea_FarY",
                                                      "HeadshotMultiplier",
                                                      "AttacererMultiplier",
                                                      "DefenceMultiplier",
                                                      "StunRecoveryTime",
                                                      "StunRecoveryMaxTime",
                                                      "TouchAndAimingTimeMax",
                                                      "EquipCurationNewEquipMultiple",
                                                      "LoginPopupDelay",
                                                      "RollingBannerAD"};
// A row and a set value are still required, but CheckSettings accepts any text.
inline constexpr std::string_view TEXT_SETTINGS[] = {  // the values may be empty
    "PackageImgUrl", "FB_FanPage", "FB_SendGiftTextKey", "InviteMessageKey", "Market_Address"};

// The lists are template arguments, so each choice of lists makes a type of its own, and a
// FloatSetting can't be passed where an IntSetting is expected. `const auto&` lets the arrays
// differ in length. As the class derives from std::string_view, a key can be handed directly to
// FindRefCommonconfig.
template <const auto&... NameLists>
class SettingKey : public std::string_view {
public:
    // Not explicit, so a literal converts by itself in a call. Being consteval, it runs while
    // compiling: a name that is known only at run time is rejected, and the characters the view
    // points to last as long as the program.
    consteval SettingKey(const char* name) : std::string_view(name) {
        // Adds up the matches in all lists. "MaxKillCnt" gives 1 as an IntSetting and compiles; as
        // a FloatSetting it gives 0, and the throw is reached. A throw can't be part of a constant
        // expression, so this ends in a compile error that shows the line with the message, not in
        // an exception at run time.
        if ((std::ranges::count(NameLists, std::string_view(name)) + ...) != 1)
            throw "no setting of this type has this name";
    }
};
using IntSetting = SettingKey<INT_SETTINGS>;
using FloatSetting = SettingKey<FLOAT_SETTINGS>;
using TextSetting = SettingKey<TEXT_SETTINGS>;

}  // namespace NORQ::ReferenceTable
