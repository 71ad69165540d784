// The game's access to the reference tables.
//
// Functions that find nothing return null, 0, or an empty text or list. Pointers to rows and lists stay valid until the
// program ends.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/datetime.h"
#include "core/flag.h"
#include "core/singleton.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "game/refdata/reference_manager.h"
#include "game/refdata/settings.h"

namespace Quelto::Shared {
enum class EEffectType : int32_t;
}
namespace NORQ::ReferenceTable {

class DataManager : public Singleton<DataManager> {
public:
    // Reads the package once per login. Logs an error and returns false if it is missing or damaged. Some tables may
    // already be replaced in that case; the next call tries again.
    using PackageReader = std::function<std::optional<Bytes>()>;
    [[nodiscard]] bool Load(const PackageReader& readPackage);
    void Clear() { m_isLoaded = false; }  // the tables stay until the next load replaces them
    bool IsLoaded() const { return m_isLoaded; }

    // -- whole tables, in the order of their files
#define TABLE_(property, table) \
    static const auto& property() { return Store().GetRef##table##s(); }
    TABLE_(DicRefBattleArea, BattleArea)
    TABLE_(DicRefEquipInfo, EquipInfo)
    TABLE_(DicRefCommonconfig, Commonconfig)
    TABLE_(DicRefWeapon, Weapon)
    TABLE_(DicRefWeaponLVup, WeaponLVup)
    TABLE_(DicRefHelmet, Helmet)
    TABLE_(DicRefHelmetLVup, HelmetLVup)
    TABLE_(DicRefArmor, Armor)
    TABLE_(DicRefArmorLVup, ArmorLVup)
    TABLE_(DicRefShield, Shield)
    TABLE_(DicRefShieldLVup, ShieldLVup)
    TABLE_(DicRefVehicle, Vehicle)
    TABLE_(DicRefVehicleLVup, VehicleLVup)
    TABLE_(DicRefArena, Arena)
    TABLE_(DicRefShopSection, ShopSection)
    TABLE_(DicRefShopProduct, ShopProduct)
    TABLE_(DicRefShopProduct_new, ShopProduct_new)
    TABLE_(DicRefShopPackage, ShopPackage)
    TABLE_(DicRefEquipCuration, EquipCuration)
    TABLE_(DicRefChestRewardIDInfo, ChestRewardIDInfo)
    TABLE_(DicRefChestInfo, ChestInfo)
    TABLE_(DicRefSupplyBoxEffect, SupplyBoxEffect)
    TABLE_(DicRefFireworkPieceData, FireworkPieceData)
    TABLE_(DicRefDailyMissionInfo, DailyMissionInfo)
    TABLE_(DicRefGoldRushReward, GoldRushReward)
    TABLE_(DicRefLeagueDivisionReward, LeagueDivisionReward)
    TABLE_(DicRefLeagueDivision, LeagueDivision)
    TABLE_(DicRefAIProfile, AIProfile)
    TABLE_(DicRefCountry, Country)
    TABLE_(DicRefUnlockOffer, UnlockOffer)
    TABLE_(DicRefVideoAds, VideoAds)
    TABLE_(DictRefGameTips, GameTip)
    TABLE_(DicRefPushInfo, PushInfo)
    TABLE_(DicRefRoulette, Roulette)
    TABLE_(GetRefAccountDefault, Accountdefault)
#undef TABLE_

    // -- settings: a value that isn't a number throws DataError with its key
    static const CRefCommonconfig* GetRefCommonconfig(std::string_view key);
    static std::string GetRefCommonconfigValue(TextSetting key);
    static int32_t GetRefCommonconfigValueToInt(IntSetting key);
    static float GetRefCommonconfigValueToFloat(FloatSetting key);

    // -- equipment
    static const CRefWeapon* GetRefWeapon(int32_t id) { return Store().FindRefWeapon(id); }
    static const CRefWeapon* GetRefWeapon(CommonDefine::eWeaponType type) { return GetRefWeapon(int32_t(type)); }
    static const CRefHelmet* GetRefHelmet(int32_t id) { return Store().FindRefHelmet(id); }
    static const CRefArmor* GetRefArmor(int32_t id) { return Store().FindRefArmor(id); }
    static const CRefShield* GetRefShield(int32_t id) { return Store().FindRefShield(id); }
    static const CRefVehicle* GetRefVehicle(int32_t id) { return Store().FindRefVehicle(id); }
    static const CRefEquipInfo* GetRefEquipInfo(int32_t key) { return Store().FindRefEquipInfo(key); }

    static const CRefWeaponLVup* GetRefWeaponLVup(int32_t id, int32_t level);
    static const CRefHelmetLVup* GetRefHelmetLVup(int32_t id, int32_t level);
    static const CRefArmorLVup* GetRefArmorLVup(int32_t id, int32_t level);
    static const CRefShieldLVup* GetRefShieldLVup(int32_t id, int32_t level);
    static const CRefVehicleLVup* GetRefVehicleLVup(int32_t id, int32_t level);
    static int32_t GetRefWeaponLVupMaxLevel(int32_t id);
    static int32_t GetRefHelmetLVupMaxLevel(int32_t id);
    static int32_t GetRefArmorLVupMaxLevel(int32_t id);
    static int32_t GetRefShieldLVupMaxLevel(int32_t id);
    static int32_t GetRefVehicleLVupMaxLevel(int32_t id);

    static bool HasEffectType(int32_t id, int32_t level, EEffectType effectType);
    static int32_t GetWeaponCount();                              // number of weapons that are not thrown or consumed
    static int32_t RefDataListSort(EEquipType type, int32_t id);  // an item's position in the inventory
    static int32_t IDToType(int32_t id);                          // a CommonDefine::eIDType; 0 for no item
    static std::vector<int32_t> GetAppearanceIDList(int32_t stage);
    // Returns the price of the next purchase of a daily offer. `buyCount` is 1 for the first purchase.
    static const CRefEquipCuration* GetRefEquipCuration(int32_t type, int32_t grade, int32_t buyCount);
    static int32_t GetRefEquipCurationMaxCount(int32_t type, int32_t grade);  // highest TryCount of any grade

    // -- arenas, chests, progression
    static const CRefArena* GetRefArena(int32_t id) { return Store().FindRefArena(id); }
    static const std::vector<CRefBattleArea>* GetRefBattleArea(int32_t arena) {
        return Store().FindRefBattleArea(arena);
    }
    static const CRefAIProfile* GetRefAIProfile(int32_t pid) { return Store().FindRefAIProfile(pid); }
    static const CRefSupplyBoxEffect* GetRefSupplyBoxEffect(int32_t id) { return Store().FindRefSupplyBoxEffect(id); }
    static const std::vector<CRefFireworkPieceData>* GetRefFireworkPieceData(int32_t id) {
        return Store().FindRefFireworkPieceData(id);
    }
    static const CRefChestInfo* GetRefChestInfo(int32_t id) { return Store().FindRefChestInfo(id); }
    static const CRefRoulette* GetRefRoulette(int32_t id) { return Store().FindRefRoulette(id); }
    static const std::vector<CRefGoldProb>* GetRefGoldProb(int32_t id) { return Store().FindRefGoldProb(id); }
    static const CRefDailyMissionInfo* GetRefDailyMissionInfo(int32_t id) {
        return Store().FindRefDailyMissionInfo(id);
    }
    static const CRefLeagueDivision* GetRefLeagueDivision(int32_t id) { return Store().FindRefLeagueDivision(id); }
    static const std::vector<CRefLeagueDivisionReward>* GetRefLeagueDivisionRewardList(int32_t id) {
        return Store().FindRefLeagueDivisionReward(id);
    }
    static const std::vector<CRefRouletteRewardGroup>* GetRefRouletteRewardGroup(int32_t id);  // sorted as on the wheel
    static std::vector<const CRefChestInfo*> GetRefChestInfoList(int32_t id, int32_t arenaID);  // ignores the arena
    static std::vector<int32_t> GetArenaChestIDList(int32_t id, int32_t arenaID);               // `id` is a reward id
    static int32_t GetRefChestRewardIDToChestID(int32_t id);              // the chest in the first row of `id`
    static const CRefGoldRushReward* GetRefGoldRushReward(int32_t rank);  // the last row for ranks outside all brackets
    static const CRefLeagueDivisionReward* GetRefLeagueDivisionReward(int32_t id, int32_t rank);
    static const CRefLeagueDivisionReward* GetRefLeagueDivisionReward(int32_t id, int32_t start, int32_t end);
    static std::vector<const CRefTrophyCollect*> GetListTrophyCollect();  // sorted as on the trophy road

    // -- shop, offers, notices
    static const CRefShopSection* GetRefShopSection(int32_t key) { return Store().FindRefShopSection(key); }
    static const CRefShopProduct_new* GetRefShopProduct(int32_t key) { return Store().FindRefShopProduct_new(key); }
    static const CRefShopPackage* GetRefShopPackage(int32_t key) { return Store().FindRefShopPackage(key); }
    static const CRefUnlockOffer* GetRefUnlockOffer(int32_t arenaID) { return Store().FindRefUnlockOffer(arenaID); }
    static const std::vector<CRefVideoAds>* GetListRefVideoAds(int32_t arena_id) {
        return Store().FindRefVideoAds(arena_id);
    }
    static std::vector<const CRefShopSection*> GetRefShopSectionList(int32_t shopType);
    static std::vector<const CRefShopProduct_new*> GetRefShopProduct(EShopType type);  // ordered by section
    static std::vector<int32_t> GetRefShopProductItemID(EShopType type);
    static const CRefShopProduct_new* GetRefShopProduct(std::string_view productID);  // by its ID in the store
    static int32_t GetProductID(std::string_view productID);
    static std::vector<std::string> GetProductIDList();  // the store's identifiers of all products sold for money
    static const CRefUnlockOffer* GetRefUnlockOfferData(int32_t productID);
    static const CRefVideoAds* GetRefVideoAds(int32_t arena_id, int32_t reward_id);
    // `bundleVersion` is the fourth part of the program's version.
    static std::vector<const CRefLoginPopUp*> GetRefLoginPopups(int32_t bundleVersion, DateTime serverTime);
    using Policy = Flag<struct PolicyTag>;
    static constexpr Policy PRIVACY_POLICY = true, PRIVACY_NOTICE = false;
    static std::string GetRefGDPRUrl(std::string_view country_code, Policy PP);
    static const CRefCountry* GetCountry(std::string_view key);  // a two-letter code in upper or lower case
    static std::string GetGameTip(int32_t key);

private:
    static CReferenceManager& Store() { return CReferenceManager::Instance(); }
    bool m_isLoaded = false;
};

// Short for DataManager::GetRefCommonconfigValueToInt.
inline int32_t ConfigValue(IntSetting key) { return DataManager::GetRefCommonconfigValueToInt(key); }

}  // namespace NORQ::ReferenceTable
