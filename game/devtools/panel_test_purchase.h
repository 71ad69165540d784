// For developers: buys products at the local store, and tells what it answers.
#pragma once
#include <string>
#include <vector>

#include "game/managers/state/in_app_manager.h"
#include "game/screens/ui_popup_panel.h"

class TextList;
class Toggle;

class PanelTestPurchase : public UIPopupPanel {
public:
    std::vector<std::string> products;  // as the store names them, one for each button
    std::vector<Ref<Object>> btnBuy;
    Ref<Object> btnInventory;        // asks what is paid and not used up yet
    Ref<Toggle> serverConfirmation;  // on: a purchase counts as confirmed at once
    Ref<TextList> report;
    FIELDS(products, btnBuy, btnInventory, serverConfirmation, report)

    bool IsServerConfirmation() const;

protected:
    void OnWake() override;

private:
    void Tell(const std::string& line);
    void OnInventory(bool isSuccess);
    void OnPurchase(bool isSuccess, const InAppManager::PurchasedProductInfo* product, const std::string& error,
                    bool isCanceled, int code);
    void OnConsume(const std::string& productID);
};
