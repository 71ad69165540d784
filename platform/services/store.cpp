/*
 * Simulates a store in which a product can be owned once until it is consumed. Each request is
 * logged and queued in ServiceState, and its answer arrives as an event. The owned purchases are
 * the saved ones in savedData: Buy adds to them, Consume removes from them and QueryInventory
 * reports them, so they last across restarts.
 */
#include <algorithm>

#include "io/cipher.h"
#include "io/json.h"
#include "services/service_state.h"

namespace {
// REFUSED_CODE stands for two cases in BuyFailed: a Failed outcome and a purchase that could not
// be saved.
constexpr int CANCELLED_CODE = -1005, OWNED_CODE = 7, REFUSED_CODE = 6;

// Eight random bytes give 16 hexadecimal digits after the prefix.
std::string CreateOrderId() {
    std::uint8_t randomBytes[8];
    FillRandom(randomBytes);
    return "practice-" + ToHex(randomBytes);
}

class LocalStore : public Store {
public:
    LocalStore(ServiceState& state, const Services::PriceList& prices) : m_state(state), m_prices(prices) {}
    bool IsLocal() const override { return true; }

    void Initialise(const std::string& publicKey) override {
        m_state.LogCall("store.Initialise");
        // The lambda keeps whether there is a key, not the key itself. StoreSupported needs both a
        // key and Success, and without a script the outcome is Failed, so by default the store
        // reports that it isn't supported.
        m_state.AnswerLater("store.Initialise", [this, hasKey = !publicKey.empty()](Outcome outcome) {
            if (outcome == Outcome::Success && hasKey) return StoreSupported();
            StoreNotSupported(hasKey ? "This machine has no store" : "The build has no store key");
        });
    }
    void QueryInventory(const std::vector<std::string>& productIds) override {
        m_state.LogCall("store.QueryInventory");
        m_state.AnswerLater("store.QueryInventory", [this, productIds](Outcome outcome) {
            if (outcome != Outcome::Success) return InventoryFailed("The store does not answer");
            std::vector<Product> products;
            // Any requested id becomes a product with its id as the title. The price list is asked
            // when the answer is due, and the test is needed because calling an empty
            // std::function throws.
            for (const std::string& id : productIds) products.push_back({id, m_prices ? m_prices(id) : "", id, ""});
            // Passes all owned purchases, including those whose product wasn't requested.
            InventoryRead(m_state.savedData.purchases, products);
        });
    }
    void Buy(const std::string& productId, const std::string& payload) override {
        m_state.LogCall("store.Buy", productId);
        m_state.AnswerLater("store.Buy", [this, productId, payload](Outcome outcome) {
            if (outcome == Outcome::Cancelled) return BuyFailed("The player cancelled", CANCELLED_CODE);
            if (outcome == Outcome::Failed) return BuyFailed("The store refuses", REFUSED_CODE);
            // Ownership is checked when the answer is due, not in the call. If Buy is called twice
            // in a row for one product and both outcomes are Success, the first gives Bought and
            // the second OWNED_CODE.
            if (Find(productId) != OwnedPurchases().end())
                return BuyFailed("This product is owned already", OWNED_CODE);
            AddPurchase(productId, payload);
        });
    }
    void Consume(const std::string& productId) override {
        m_state.LogCall("store.Consume", productId);
        m_state.AnswerLater("store.Consume", [this, productId](Outcome outcome) {
            const auto found = Find(productId);
            if (outcome != Outcome::Success) return ConsumeFailed("The store refuses");
            if (found == OwnedPurchases().end()) return ConsumeFailed("This product is not owned");
            // Moved out before the erase, which ends the element's life, because the event still
            // needs the purchase. The removal comes before the event, so handlers of Consumed find
            // the product no longer owned.
            const Purchase purchase = std::move(*found);
            OwnedPurchases().erase(found);
            m_state.Save();
            Consumed(purchase);
        });
    }

private:
    void AddPurchase(const std::string& productId, const std::string& payload) {
        const std::string orderId = CreateOrderId();
        const Value data(Value::Record{{"orderId", orderId},
                                       {"productId", productId},
                                       {"purchaseTime", DateTime::UtcNow().UnixSeconds() * 1000},
                                       {"developerPayload", payload}});
        const Purchase purchase{productId, WriteJson(data), "practice", orderId, payload};
        // Save writes the whole of savedData, so the purchase has to be in the list first. Nothing
        // is added between this and pop_back, which therefore removes this same purchase.
        OwnedPurchases().push_back(purchase);
        if (m_state.Save()) return Bought(purchase);
        OwnedPurchases().pop_back();  // a purchase that can't be saved fails
        BuyFailed("The store refuses", REFUSED_CODE);
    }
    std::vector<Purchase>& OwnedPurchases() { return m_state.savedData.purchases; }
    // The iterator is valid until the list next changes, so look it up again after any push or
    // erase.
    std::vector<Purchase>::iterator Find(const std::string& id) {
        return std::find_if(OwnedPurchases().begin(), OwnedPurchases().end(),
                            [&](const Purchase& one) { return one.productId == id; });
    }
    ServiceState& m_state;
    const Services::PriceList& m_prices;  // a reference, since it may be set later
};
}  // namespace

std::unique_ptr<Store> MakeLocalStore(ServiceState& state, const Services::PriceList& prices) {
    return std::make_unique<LocalStore>(state, prices);
}
