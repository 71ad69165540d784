/*
 * Turns clicks into calls to InAppManager and writes the outcome into a text list. Answers come
 * back through events rather than return values, so the panel also reports work that other
 * components start, such as the consuming of earlier purchases.
 */
#include "game/devtools/panel_test_purchase.h"

#include "ui/controls.h"
#include "ui/label.h"

COMPONENT(PanelTestPurchase, UIPopupPanel)

void PanelTestPurchase::OnWake() {
    InAppManager::OnCheckInventoryCompleteEvent.Add(this, &PanelTestPurchase::OnInventory);
    InAppManager::OnPurchaseCompleteEvent.Add(this, &PanelTestPurchase::OnPurchase);
    InAppManager::OnConsumeCompleteEvent.Add(this, &PanelTestPurchase::OnConsume);
    // Stops at the end of the shorter list, so a button without a product gets neither a text nor
    // a handler here.
    for (size_t i = 0; i < btnBuy.size() && i < products.size(); ++i) {
        btnBuy[i]->Below<Label>()->SetText(products[i]);
        // Each handler keeps its own copy of the ID, while the inventory button reads the list
        // when it is clicked.
        Clicked(btnBuy[i]).Add(
            {this, [product = products[i]](Ref<Object>) { InAppManager::Instance().PurchaseItem(product, "test"); }});
    }
    Clicked(btnInventory).Add({this, [this](Ref<Object>) { InAppManager::Instance().Init(products); }});
}

bool PanelTestPurchase::IsConfirmationOn() const { return serverConfirmation->IsOn(); }

void PanelTestPurchase::AddLine(const std::string& line) {
    report->Add(EscapeText(line));
    report->ScrollTo(report->LineCount());
}

void PanelTestPurchase::OnInventory(bool isSuccess) {
    if (!isSuccess) return AddLine("The store doesn't answer");
    const auto& ownedProducts = InAppManager::Instance().GetPurchasedList();
    if (ownedProducts.empty()) AddLine("All purchases are consumed");
    for (const InAppManager::PurchasedProductInfo& product : ownedProducts)
        AddLine("Not consumed yet: " + product.productID);
}

void PanelTestPurchase::OnPurchase(bool isSuccess, const InAppManager::PurchasedProductInfo* product,
                                   const std::string& error, bool, int) {
    // Only a successful purchase has its product read, so a failure may pass null.
    AddLine(isSuccess ? "Bought: " + product->productID : error);
}

void PanelTestPurchase::OnConsume(const std::string& productID) {
    AddLine(productID.empty() ? "Could not be consumed" : "Consumed: " + productID);
}
