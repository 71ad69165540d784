/*
 * Fills a scrolling grid with the prizes of one wheel. OnIn copies the prizes, sorts them by
 * AllPrizeSortID and pads the last row with blank entries. Each cell then draws its own prize in
 * Init.
 */
#include "game/lobby/economy/roulette/panel_roulette_prize_popup.h"

#include <algorithm>

#include "game/kit/items.h"
#include "game/kit/rows.h"
#include "game/lobby/economy/roulette/prizes.h"
#include "game/net/protocol/extension_method.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(UISpinPrizeContents, MonoBehaviourObject)
COMPONENT(PanelRoulettePrizePopup, UIPopupPanel)

static constexpr size_t CELLS_PER_ROW = 7;

void UISpinPrizeContents::Init(EItemType itemType, int32_t itemID, int32_t itemValue, Color color) {
    const bool isBlank = itemType == EItemType::None;
    // Other item types leave the cell as it was.
    if (!isBlank && !IsMoney(itemType) && itemType != EItemType::Equip) return;
    const RewardLook prize = LookOfPrize(itemType, itemID);
    WriteName(labelName, prize, colorName);
    labelNum->SetText(isBlank ? "" : Format("{0:n0}", itemValue));
    TintLabel(labelNum, prize, colorNum);
    ShowGlow({objEffectGradeEpic, objLegend, spEffectGrade, {}}, prize.grade);
    BG->SetTint(color);
    Show(icon, !isBlank);
    if (!isBlank) ShowImage(icon, prize.image, prize.imageKind);
}

void PanelRoulettePrizePopup::OnIn(bool) {
    Clicked(BtnClose).Set(this, [this] { Out(); });
    labelTitle->SetTerm(m_isFree ? "RoulettePrizeFree" : "RoulettePrizePremium");
    // A copy, because PrizesOf returns the shared list, whose order the wheel relies on.
    std::vector<CRefRouletteRewardGroup> prizes = PrizesOf(m_isFree);
    std::ranges::stable_sort(prizes, {}, &CRefRouletteRewardGroup::AllPrizeSortID);
    // Rounds up to full rows: 10 prizes give (10 + 6) / 7 * 7 = 14 cells. The added entries have
    // type None and are drawn blank.
    prizes.resize((prizes.size() + CELLS_PER_ROW - 1) / CELLS_PER_ROW * CELLS_PER_ROW);
    // Cells 0 to 6 get the first colour, cells 7 to 13 the second, and so on.
    FillRows(m_listContents, Contents, uiGrid, prizes.size(), [&](UISpinPrizeContents& cell, size_t i) {
        cell.Init(EItemType(prizes[i].ItemType), prizes[i].ItemID, prizes[i].ItemValue,
                  i / CELLS_PER_ROW % 2 == 0 ? colorType_1 : colorType_2);
    });
    Restart("List", OpenList(uiGrid, m_uiScrollview, objspringPanel, {0, 120, 0}));
}
