// A player's records and equipment. The local player's profile also shows the progress in collecting items.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

namespace Quelto::Protocol {
struct CPData_InterlockFacebookAck;
}

class UIProfileBattleItem : public MonoBehaviourObject {  // a statistic, such as "Victories"
public:
    Maybe<Label> labelCategory, labelValue;
    FIELDS(labelCategory, labelValue)
    void Init(const std::string& term, int64_t value);
    // isPercent only adds the sign. The value must already be scaled, so 35 stands for 35%.
    void Init(const std::string& term, float value, bool isPercent);
};

class UIProfileAchieveItem : public MonoBehaviourObject {  // a progress bar, such as "Helmets: 3 of 20"
public:
    Maybe<Label> labelCategory, labelPercent;
    Maybe<Slider> sliderBar;
    Maybe<Label> labelCount;
    FIELDS(labelCategory, labelPercent, sliderBar, labelCount)
    void Init(const std::string& term, int32_t count, int32_t maxCount);
};

class PanelProfilePopup : public UIPopupPanel {
public:
    // The widgets of one equipment slot. EffectGrade appears for grades above Normal and
    // EffectLegend for Legend only.
    struct EquipData {
        Maybe<Picture> Image;
        Maybe<Label> Level;
        Maybe<Sprite> LevelBG, Background;
        Maybe<Sprite> EffectGrade;
        Ref<Object> EffectLegend;
        FIELDS(Image, Level, LevelBG, Background, EffectGrade, EffectLegend)
    };
    // btnConfirm and btnFacebookConfirm do the same. The second one takes the first one's place
    // while the local player can still link an account.
    Ref<Object> btnClose, btnConfirm, btnFacebookLogin, btnFacebookConfirm, btnEquipView, objOnEquipView,
        objOffEquipView, objDefender;
    Ref<Picture> textureProfile, textureFlag;
    Maybe<Label> labelName, labelPID, labelTrophy;
    // ShowEquipment ties each of these cells to a slot. A further slot needs a cell here and an
    // entry in that table.
    EquipData vehicleData, helmetData, armorData, shieldData, weaponData_1, weaponData_2, throwData, consumableData;
    Ref<Object> equipHide;  // covers another player's equipment if that player hides it
    Ref<ScrollView> scroll;
    Ref<Grid> table, gridBattle, gridAchieve;
    // Hidden in OnWake and used only as the pattern for the rows in m_battleList;
    // achieveOriginaleObject does the same for m_achieveList.
    Ref<UIProfileBattleItem> battleOriginaleObject;
    Ref<UIProfileAchieveItem> achieveOriginaleObject;
    // objAchieve holds the progress section and is shown on the own profile only. objspringPanel
    // is moved back to its rest position by each Refresh.
    Ref<Object> objAchieve, objspringPanel;
    Ref<Picture> textureFacebookReward;
    Ref<Object> objAchievementButton;
    Maybe<Sprite> spriteOtherServiceIcon, spriteServiceIcon;
    FIELDS(btnClose, btnConfirm, btnFacebookLogin, btnFacebookConfirm, btnEquipView, objOnEquipView, objOffEquipView,
           objDefender, textureProfile, textureFlag, labelName, labelPID, labelTrophy, vehicleData, helmetData,
           armorData, shieldData, weaponData_1, weaponData_2, throwData, consumableData, equipHide, scroll, table,
           gridBattle, gridAchieve, battleOriginaleObject, achieveOriginaleObject, objAchieve, objspringPanel,
           textureFacebookReward, objAchievementButton, spriteOtherServiceIcon, spriteServiceIcon)

    void Init(const CAnotherPlayerProfileInfo& info);  // call it before the popup opens
    // Can be called repeatedly, and does nothing until Init has stored a record with a player ID.
    void Refresh();
    // Changes the switch and its widgets only; SetDisableViewEquip is what saves the choice.
    void SetEquipHide(bool isHidden);
    void SetDisableViewEquip();  // saves on the server whether other players may see the equipment
    void InterlockFacebookCallback();
    void OnIn(bool) override { Refresh(); }

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    bool IsOwnProfile() const;
    void ShowPlayer();
    void WriteName();
    void ShowEquipment();
    void SetEquipData(EquipData& cell, const CEquipInfo& item);
    void ShowRecords();
    void ShowProgress();
    void ShowServiceIcon();

    // The popup's own copy. On the own profile, Refresh replaces its social id with the current
    // one.
    CAnotherPlayerProfileInfo m_info;
    // On the own profile this is the switch's position, perhaps not saved yet. On another player's
    // it tells whether the record came without equipment.
    bool m_isEquipHide = false;
    std::vector<Ref<UIProfileBattleItem>> m_battleList;
    std::vector<Ref<UIProfileAchieveItem>> m_achieveList;
};
