#include <algorithm>

#include "io/cipher.h"
#include "io/json.h"
#include "services/service_state.h"

namespace {
constexpr int CANCELLED = -1005, OWNED = 7, REFUSED = 6;

std::string NewOrder() {
    std::uint8_t random[8];
    FillRandom(random);
    return "practice-" + ToHex(random);
}

class LocalStore : public Store {
public:
    explicit LocalStore(ServiceState& desk) : m_desk(desk) {}
    bool IsLocal() const override { return true; }

    void Initialise(const std::string& publicKey) override {
        m_desk.Note("store.Initialise");
        m_desk.Answer("store.Initialise", [this, hasKey = !publicKey.empty()](Outcome outcome) {
            if (outcome == Outcome::Success && hasKey) return Supported();
            NotSupported(hasKey ? "This machine has no store" : "The build has no store key");
        });
    }
    void QueryInventory(const std::vector<std::string>& productIds) override {
        m_desk.Note("store.QueryInventory");
        m_desk.Answer("store.QueryInventory", [this, productIds](Outcome outcome) {
            if (outcome != Outcome::Success) return InventoryFailed("The store does not answer");
            std::vector<Product> products;
            for (const std::string& id : productIds) products.push_back({id, "", id, ""});
            InventoryRead(m_desk.memory.purchases, products);
        });
    }
    void Buy(const std::string& productId, const std::string& payload) override {
        m_desk.Note("store.Buy", productId);
        m_desk.Answer("store.Buy", [this, productId, payload](Outcome outcome) {
            if (outcome == Outcome::Cancelled) return BuyFailed("The player cancelled", CANCELLED);
            if (outcome == Outcome::Failed) return BuyFailed("The store refuses", REFUSED);
            if (Find(productId) != Owned().end()) return BuyFailed("This product is owned already", OWNED);
            Own(productId, payload);
        });
    }
    void Consume(const std::string& productId) override {
        m_desk.Note("store.Consume", productId);
        m_desk.Answer("store.Consume", [this, productId](Outcome outcome) {
            const auto found = Find(productId);
            if (outcome != Outcome::Success) return ConsumeFailed("The store refuses");
            if (found == Owned().end()) return ConsumeFailed("This product is not owned");
            const Purchase purchase = std::move(*found);
            Owned().erase(found);
            m_desk.Save();
            Consumed(purchase);
        });
    }

private:
    void Own(const std::string& productId, const std::string& payload) {
        const std::string order = NewOrder();
        const Value data(Value::Record{{"orderId", order},
                                       {"productId", productId},
                                       {"purchaseTime", DateTime::UtcNow().UnixSeconds() * 1000},
                                       {"developerPayload", payload}});
        const Purchase purchase{productId, WriteJson(data), "practice", order, payload};
        Owned().push_back(purchase);
        if (m_desk.Save()) return Bought(purchase);
        Owned().pop_back();  // nobody pays for what could be forgotten
        BuyFailed("The store refuses", REFUSED);
    }
    std::vector<Purchase>& Owned() { return m_desk.memory.purchases; }
    std::vector<Purchase>::iterator Find(const std::string& id) {
        return std::find_if(Owned().begin(), Owned().end(), [&](const Purchase& one) { return one.productId == id; });
    }
    ServiceState& m_desk;
};
}  // namespace

std::unique_ptr<Store> MakeLocalStore(ServiceState& desk) { return std::make_unique<LocalStore>(desk); }
