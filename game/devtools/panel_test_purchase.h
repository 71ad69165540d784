// For developers: buys products at the store, and shows its answers.
#pragma once
#include <string>
#include <vector>

#include "game/managers/state/in_app_manager.h"
#include "game/screens/ui_popup_panel.h"

class TextList;
class Toggle;

class PanelTestPurchase : public UIPopupPanel {
public:
    std::vector<std::string> products;  // ids in the store, one for each button
    std::vector<Ref<Object>> btnBuy;
    Ref<Object> btnInventory;        // lists purchases that haven't been consumed; TempInAppRestore consumes them
    Ref<Toggle> serverConfirmation;  // if on, TempInAppServer consumes new purchases at once
    Ref<TextList> report;
    FIELDS(products, btnBuy, btnInventory, serverConfirmation, report)

    bool IsConfirmationOn() const;

protected:
    void OnWake() override;

private:
    void AddLine(const std::string& line);
    void OnInventory(bool isSuccess);
    void OnPurchase(bool isSuccess, const InAppManager::PurchasedProductInfo* product, const std::string& error,
                    bool isCanceled, int code);
    void OnConsume(const std::string& productID);
};
