#include "core/text.h"
#include "services/service_state.h"

namespace {
class LocalAdverts : public Adverts {
public:
    explicit LocalAdverts(ServiceState& desk) : m_desk(desk) {}

    void Initialise(const std::string& key) override {
        m_desk.Note("adverts.Initialise");
        m_hasKey = !key.empty();
    }
    bool IsAvailable() const override {
        const Script* script = m_desk.Find("adverts.Show");
        return m_hasKey && script && (!script->next.empty() || script->otherwise != Outcome::Failed);
    }
    void SetConsent(bool given) override { m_desk.Note("adverts.SetConsent", given ? "1" : "0"); }
    void SetSegment(const std::string& name) override { m_desk.Note("adverts.SetSegment", name); }
    void Show(const std::string& placement) override {
        m_desk.Note("adverts.Show", placement);
        m_desk.Answer("adverts.Show", [this, placement](Outcome outcome) {
            if (outcome == Outcome::Failed) return ShowFailed("There is no video");
            if (outcome == Outcome::Success) Rewarded(placement);
            Closed();
        });
    }

private:
    ServiceState& m_desk;
    bool m_hasKey = false;
};

class LocalAttribution : public Attribution {
public:
    explicit LocalAttribution(ServiceState& desk) : m_desk(desk) {}

    void Start(const std::string& token) override {
        m_desk.Note("attribution.Start");
        m_hasToken = !token.empty();
    }
    bool IsEnabled() const override { return m_hasToken; }
    void Track(const std::string& event, std::optional<double> dollars, const std::string& productId) override {
        std::string call = "attribution.Track " + event;
        if (dollars) call += Format(" {0:0.00}", *dollars);
        if (!productId.empty()) call += " " + productId;
        m_desk.Note(std::move(call));
    }

private:
    ServiceState& m_desk;
    bool m_hasToken = false;
};
}  // namespace

std::unique_ptr<Adverts> MakeLocalAdverts(ServiceState& desk) { return std::make_unique<LocalAdverts>(desk); }
std::unique_ptr<Attribution> MakeLocalAttribution(ServiceState& desk) {
    return std::make_unique<LocalAttribution>(desk);
}
