// A cell of the inventory: either a slot with its equipped item or, in a category's grid, an item that fits into the
// slot, owned or not.
#pragma once
#include <optional>

#include "core/event.h"
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/kit/items.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "ui/controls.h"

class UIOutgameEquipSlot : public MonoBehaviourObject {
public:
    struct SlotEquipInfo {
        Maybe<Label> labelCategory, labelLevel, labelAmount, labelName;
        Maybe<Label> labelArenaNum;  // replaces the gauge: "Arena 3", "x5" or "Buy now!"
        Maybe<Label> labelCount;
        Maybe<Picture> spEquipIcon;
        Maybe<Slider> gauge;
        Maybe<Sprite> gaugeBack;
        Ref<Object> objEffectGradeEpic;
        Maybe<Sprite> spEffectGrade;
        Ref<Object> objEffectGradeLegend;
        Maybe<Widget> widgetEffectGradeLegend;
        Ref<Object> objEffectUpgrade;
        Maybe<Sprite> spLevelBack;
        Ref<Object> objSelect;
        Ref<ClipPlayer> aniSelect;
        Maybe<Sprite> sprBG;
        Ref<ClipPlayer> aniBG;
        Ref<Object> objNew, objLock, objLvUpBadge;
        Maybe<Label> labelLvUpBadge, labelNewBadge;  // numbers of upgradable and new items for the slot
        Ref<Object> objEmpty;
        FIELDS(labelCategory, labelLevel, labelAmount, labelName, labelArenaNum, labelCount, spEquipIcon, gauge,
               gaugeBack, objEffectGradeEpic, spEffectGrade, objEffectGradeLegend, widgetEffectGradeLegend,
               objEffectUpgrade, spLevelBack, objSelect, aniSelect, sprBG, aniBG, objNew, objLock, objLvUpBadge,
               labelLvUpBadge, labelNewBadge, objEmpty)
    };
    EEquipSlot SlotType{};  // the slot that this cell shows, or that its item fits into
    Ref<Object> BtnSlot;
    SlotEquipInfo UISlotEquipInfo;
    FIELDS(SlotType, BtnSlot, UISlotEquipInfo)

    Callback<> OnClickTutorial;  // called on a tap, ends the tutorial's hint
    int32_t AppearanceStage = 0;

    using IsRefresh = Flag<struct IsRefreshTag>;
    using OnChosen = Callback<EEquipSlot, IsRefresh>;
    using CategorySlot = Flag<struct CategorySlotTag>;
    static constexpr CategorySlot CATEGORY_SLOT = true, EQUIPPED_SLOT = false;
    void Init(std::optional<CEquipInfo> item, OnChosen onChosen, CategorySlot isCategorySlot);  // null: empty slot
    void ChangeEquip(std::optional<CEquipInfo> item);
    void SetSelectActive(bool isSelected);  // true also hides the badges
    void SetObjNewActive(bool isActive);
    void SetObjLvUpActive(bool isActive);  // the badge stays hidden if no item can be levelled up
    void SetBtnSlotActive(bool isActive);
    int32_t GetEquipID() const { return m_equipInfo ? m_equipInfo->ID : -1; }
    CommonDefine::eEquipLevelViewType ViewType() const { return m_eEquipLevelViewType; }

private:
    using LevelView = CommonDefine::eEquipLevelViewType;
    void SetUI();
    void DrawEmptySlot();
    LevelView LevelViewOf(const ItemLook& look) const;
    void SetRefUI(const ItemLook& look);
    void SetRefLvUI(const LevelUpCost& level);
    void DrawIcon(bool isBright);
    void DrawName(const ItemLook& look, bool isBright);
    void DrawBackground(const ItemLook& look, bool isBright);
    void WriteStatusText();
    enum class Caption { Nothing, Level, StatusText };
    void ShowCaption(Caption caption);

    void OnClickFuction();
    void ChooseSlot();
    void OpenItem();
    template <class Card>
    void OpenCard();
    void MarkAsSeen();
    bool OpensComparison() const;

    CommonDefine::eEquipLevelViewType m_eEquipLevelViewType{};
    OnChosen m_acBtnCallBack;
    std::optional<CEquipInfo> m_equipInfo;
    bool m_isCategorySlot = false, m_isThrowOrConsumable = false;
    int32_t m_iconItemID = 0;  // item whose picture was last requested
};
