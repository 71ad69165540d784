// Passes the store's events to the InAppManager on the same object.
#pragma once
#include <string>
#include <vector>

#include "world/component.h"

struct Product;
struct Purchase;

class InAppListener : public Component {
protected:
    void OnEnable() override;

private:
    void OnStoreSupported();
    void OnInventoryFailed();
    void OnInventoryRead(std::vector<Purchase> purchases, std::vector<Product> products);
    void OnBought(Purchase purchase);
    void OnBuyFailed(std::string error, int code);
    void OnConsumed(Purchase purchase);
    void OnConsumeFailed();
};
