#include "game/lobby/economy/shop/ui_outgame_shop_tap.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameShopTap, MonoBehaviourObject)

void UIOutgameShopTap::OnWake() {
    for (size_t i = 0; i < BtnTap.size(); ++i)
        Clicked(BtnTap[i].ButtonObject).Set(this, [this, i] {
            ButtonOn(BtnTap[i].Type);
            onSelect(BtnTap[i].Type);
        });
    Clicked(BtnRefresh).Set(this, [this] { onByeRefresh(); });
}

void UIOutgameShopTap::Init(const std::vector<const NORQ::ReferenceTable::CRefShopSection*>& sections) {
    for (size_t i = 0; i < BtnTap.size(); ++i) {
        Show(BtnTap[i].ButtonObject, i < sections.size());
        if (i >= sections.size()) continue;
        BtnTap[i].Type = EShopType(sections[i]->ShopType);
        for (const auto& label : {BtnTap[i].labelOnName, BtnTap[i].labelOffName})
            label->SetTerm(sections[i]->SectionName);
    }
}

void UIOutgameShopTap::ButtonOn(EShopType type) {
    for (const Button& tab : BtnTap) {
        Show(tab.OnObject, tab.Type == type);
        Show(tab.OffObject, tab.Type != type);
    }
}

void UIOutgameShopTap::OnFrame() {
    if (!labelTime) return;
    const TimeSpan timeLeft = QueltoNetwork::GetRemainTime(ShopManager::Instance().ChangeEquipTime());
    labelTime->SetText(timeLeft.TotalSeconds() <= 0
                           ? "00:00:00"
                           : Format("{0:00}:{1:00}:{2:00}", timeLeft.Hours(), timeLeft.Minutes(), timeLeft.Seconds()));
}
