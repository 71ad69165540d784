// Shows weapons of a new arena, one after the other. Then the popup can be closed.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefWeapon;
}

class UIArenaUnlockRewardContents : public MonoBehaviourObject {
public:
    Maybe<Label> labelName;
    Ref<Picture> icon;
    Ref<Sprite> BG;
    Ref<Object> objLegend;
    Color colorName;  // for grades below Legend
    Ref<Object> objEffectGradeEpic;
    Maybe<Sprite> spEffectGrade;
    Maybe<Widget> uiWidget;  // fades the cell in
    Ref<ClipPlayer> aniEffect;
    FIELDS(labelName, icon, BG, objLegend, colorName, objEffectGradeEpic, spEffectGrade, uiWidget, aniEffect)

    void Init(const NORQ::ReferenceTable::CRefWeapon* refWeapon);
    void PlaySlotEffect(float delay);
};

class PanelUnlockBonusPopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose, objGrayClose;
    Ref<UIArenaUnlockRewardContents> Contents;  // the cell that the others are copied from
    Ref<Grid> uiGrid;
    Ref<ScrollView> m_uiScrollview;
    float m_delayValue = 0.1f;  // seconds from one cell's appearance to the next
    FIELDS(BtnClose, objGrayClose, Contents, uiGrid, m_uiScrollview, m_delayValue)

    // Returns the highest unlocked arena's normal and rare weapons that have levels.
    static std::vector<const NORQ::ReferenceTable::CRefWeapon*> NewWeapons();
    void SetCallBack(FollowUp onClose) { m_callBack = std::move(onClose); }
    void OnIn(bool isFirstCall) override;
    void OnOut() override { m_callBack(); }
    void OnBackButton() override;

private:
    Routine RevealCells();

    FollowUp m_callBack;
    bool m_isEffect = false;  // all cells have appeared
    std::vector<Ref<UIArenaUnlockRewardContents>> m_listContents;
};
