// The player's equipment, marks for new items, and the names, icons and colours of items.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/maths.h"
#include "core/singleton.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"

class QueltoAssetEnum;

class EquipmentManager : public Singleton<EquipmentManager> {
public:
    // -- owned items. Single items are copies: get them again after a change.
    const std::vector<CEquipInfo>& GetListMyEquipment() const { return m_listMyEquipment; }
    // Returns the items that the latest notification has added. The first notification after Clear adds none.
    const std::vector<CEquipInfo>& GetListNewEquipment() const { return m_listNewEquipment; }
    std::optional<CEquipInfo> GetMyEquipment(int32_t id) const;
    std::optional<CEquipInfo> GetMyEquipment(EEquipSlot slot) const;  // the item equipped in this slot
    std::optional<CEquipInfo> GetNewEquipment(int32_t id) const;
    std::vector<CBattleEquipInfo> GetListMyBattleEquipInfos() const;
    int32_t PossibleLvUpCount(EEquipType type = EEquipType::None) const;  // None counts all types
    bool isThrowOrConsumableCount(int32_t id) const;                      // true if a thrown or consumable item ran out

    Event<CommonDefine::eNotifyEquipInfoType> OnNotifyEquipInfoEvent;
    bool IsOnNotifyEquipInfo() const { return m_isOnNotifyEquipInfo; }
    bool IsThrowingEquipLimitedCount = false;  // true: don't show the notice that the thrown weapon has run out

    // -- marks for items that the player has not looked at yet; saved on the device
    bool IsNewEquip(int32_t id) const;
    void SetNewEquip(int32_t id);  // marks an owned item as seen
    int32_t NewEquipCount() const;
    void ClearNewEquip();                          // all owned items count as new again
    int32_t NewEquipCount(EEquipSlot slot) const;  // counts only items for this slot
    bool isPanelEquipSeletedNewMark(EEquipSlot slot) const { return NewEquipCount(slot) > 0; }

    // -- from the network
    void OnNotifyEquipInfo(const std::vector<CEquipInfo>& equips) { Add(equips); }
    void Add(const std::vector<CEquipInfo>& equips);
    void Clear();
    void MarkOwnedItemsSeen();  // marks all owned items as seen, once, if the account was linked on another device

    // -- names and icons
    static std::string GetGrade(int32_t grade);                    // returns a term
    static std::string GetEquipName(int32_t id, EEquipType type);  // translated
    static std::string GetEquipName(int32_t id);                   // returns a term
    static int32_t GetEquipGrade(int32_t id);                      // -1 for unknown items
    static std::string GetEquipDistance(int32_t id, EEquipType type);
    static std::string GetAssetIconName(QueltoAssetEnum assetKind, const std::string& assetName);
    static QueltoAssetEnum GetAssetEnum(int32_t id);
    static std::string GetAssetID(int32_t id);

    // -- colours
    static const Color EquipNameColor[4];   // one per grade, from Normal
    static const Color EquipGradeColor[2];  // Rare, Epic
    static const Color EquipCategoryColor, EquipHaveTextureColor, EquipNotHaveTextureColor, EquipHaveNameColor,
        EquipHaveNameEffecColor, EquipNotHaveNameColor, EquipNotHaveNameEffecColor, EquipNotHaveBGEffecColor,
        EquipNotArenaColor, EquipedBGColor, EquipCategoryBuyNow, EquipSeletedBuyNow, EquipSeletedConsumableCount;
    static const Color EquipPossibilityLevelUpBG[2];  // top, bottom

private:
    void OnFirstItemList();

    bool m_isOnNotifyEquipInfo = false;
    std::vector<CEquipInfo> m_listMyEquipment, m_listNewEquipment;
};
