/*
 * Builds the shop's chest cells, opens a popup with the purchase details when one is tapped, and
 * lights a glow for high grades. Init turns the products into pairs of chest and product for the
 * player's highest unlocked arena, and each pair fills one cell.
 */
#include "game/lobby/economy/shop/ui_outgame_shop_chest.h"

#include "core/text.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameShopChestItem, MonoBehaviourObject)
COMPONENT(UIOutgameShopChest, UIOutgameShopSection)

static constexpr int32_t FIRST_GLOWING_GRADE = 5;

void UIOutgameShopChest::Init() {
    // One product can yield several cells: if its ItemID leads to three chest IDs, three pairs
    // share the same product.
    std::vector<std::pair<int32_t, const ShopManager::Product*>> chests;
    for (const ShopManager::Product* product : ShopManager::Instance().GetProductList(EShopType::Chest))
        for (const int32_t id :
             DataManager::GetArenaChestIDList(product->ItemID, AccountManager::Instance().MaxUnlockArenaID))
            chests.emplace_back(id, product);
    FillCells(chests.size(),
              [&](UIOutgameShopChestItem& cell, size_t i) { cell.Init(chests[i].first, *chests[i].second); });
}

void UIOutgameShopChestItem::Init(int32_t chestID, const ShopManager::Product& product) {
    m_productID = product.ID;
    // The lambda copies the values it needs, so a later tap doesn't depend on the product
    // reference.
    Clicked(btnBuy).Set(this, [=, cost = product.Cost, bonusRate = product.BonusRate, id = product.ID] {
        OpenPopup<PanelBoxPopup>([&](PanelBoxPopup& popup) {
            popup.SetInfo(chestID, cost, id, bonusRate, EChestType::Shop, PanelBoxPopup::Type::SHOP);
        });
    });
    const CRefChestInfo* chest = DataManager::GetRefChestInfo(chestID);
    if (!chest) return;
    if (const CRefArena* arena = DataManager::GetRefArena(AccountManager::Instance().MaxUnlockArenaID))
        labelArena->SetTerm("Arena", arena->ArenaNumber);
    labelName->SetTerm(chest->ChestName);
    ShowChest(textureIconTop, textureIconBottom, chestID);
    labelTotalCount->SetText(Format("x{0:0}", chest->TotalAmount));
    ShowPrice(spritePriceIcon, labelCost, product.CostType, product.Cost);
    Show(objBonusRate, product.BonusRate > 0);
    labelBonusRate->SetTerm("EquipmentBonusText", Format("{0:n0}", product.BonusRate));
    ShowGradeGlow(chest->ChestGrade);
}

void UIOutgameShopChestItem::ShowGradeGlow(int32_t grade) {
    // A cell can be filled again with another chest, so the glow of the previous grade has to go
    // first.
    for (const Ref<Object>& effect : objEffectList) Show(effect, false);
    // Leaving here for low grades keeps the subtraction below from going negative, which size_t
    // would turn into a huge index. An empty list has no back() to fall back on.
    if (grade < FIRST_GLOWING_GRADE || objEffectList.empty()) return;
    const size_t index = size_t(grade - FIRST_GLOWING_GRADE);
    // Grade 5 uses the first effect and grade 6 the second. With only two effects, grade 8 gives
    // index 3 and falls back to the last one, as does an empty entry.
    Show(index < objEffectList.size() && objEffectList[index] ? objEffectList[index] : objEffectList.back());
}
