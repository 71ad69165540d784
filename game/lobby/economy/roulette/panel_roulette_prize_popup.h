// Lists all prizes of a wheel, in rows of seven.
#pragma once
#include <vector>

#include "game/lobby/economy/roulette/prizes.h"
#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

class UISpinPrizeContents : public MonoBehaviourObject {
public:
    Maybe<Label> labelName, labelNum;
    Ref<Picture> icon;
    Maybe<Sprite> BG;
    Ref<Object> objLegend;
    Color colorName, colorNum;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spEffectGrade;
    FIELDS(labelName, labelNum, icon, BG, objLegend, colorName, colorNum, objEffectGradeEpic, spEffectGrade)

    void Init(EItemType itemType, int32_t itemID, int32_t itemValue, Color color);  // type None for an empty cell
};

class PanelRoulettePrizePopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose;
    Maybe<Label> labelTitle;
    Ref<UISpinPrizeContents> Contents;
    Ref<Grid> uiGrid;
    Color colorType_1, colorType_2;  // rows alternate between them
    Ref<ScrollView> m_uiScrollview;
    Ref<Object> objspringPanel;
    FIELDS(BtnClose, labelTitle, Contents, uiGrid, colorType_1, colorType_2, m_uiScrollview, objspringPanel)

    void SetType(FreeWheel isFree) { m_isFree = isFree; }  // call it before the popup opens
    void OnIn(bool isFirstCall) override;

private:
    bool m_isFree = false;
    std::vector<Ref<UISpinPrizeContents>> m_listContents;
};
