#include "game/lobby/economy/shop/ui_outgame_shop_section.h"

#include "core/text.h"
#include "game/kit/money.h"

COMPONENT(UIOutgameShopSection, MonoBehaviourObject)

void UIOutgameShopSection::OnWake() {
    for (int i = 0; grid && i < grid->Host()->Count(); ++i) Show(grid->Host()->Child(i), false);
    Show(originalObject, false);
}

void UIOutgameShopSection::LayOutCells(size_t count) {
    grid->SetCellsPerLine(std::max((int(count) + lines - 1) / lines, 1));
    grid->Reposition();
}

void ShowPrice(const Maybe<Sprite>& icon, const Maybe<Label>& label, int32_t costType, int64_t cost) {
    const auto type = ECostType(costType);
    if (type != ECostType::Gold && type != ECostType::Cash && type != ECostType::Money) return;
    const Price price = type == ECostType::Money ? Price{"", Format("￦{0:N0}", cost)} : PriceOf(costType, cost);
    icon->SetSprite(price.icon);
    label->SetText(price.text);
}
