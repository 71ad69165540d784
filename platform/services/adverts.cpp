/*
 * Stands in for an advert network and an attribution service by logging their calls in a shared
 * ServiceState. Initialise and Start remember just whether a key or token was given, which
 * IsAvailable and IsEnabled then use. Show hands its result to AnswerLater, and the outcome
 * decides which callbacks of Adverts follow.
 */
#include "core/text.h"
#include "services/service_state.h"

namespace {
class LocalAdverts : public Adverts {
public:
    explicit LocalAdverts(ServiceState& state) : m_state(state) {}

    void CheckIntegration() override { m_state.LogCall("adverts.CheckIntegration"); }
    void TrackNetworkState(bool isOn) override { m_state.LogCall("adverts.TrackNetworkState", isOn ? "1" : "0"); }
    void OnPause(bool isPaused) override { m_state.LogCall("adverts.OnPause", isPaused ? "1" : "0"); }
    void Initialise(const std::string& key) override {
        m_state.LogCall("adverts.Initialise");
        m_hasKey = !key.empty();
    }
    bool IsAvailable() const override {
        const OutcomeScript* script = m_state.FindScript("adverts.Show");
        // Outcomes still waiting in the script count as a video, even failures: with next =
        // {Failed} and otherwise = Failed this is true although Show will fail. Once next is
        // empty, it turns false.
        return m_hasKey && script && (!script->next.empty() || script->otherwise != Outcome::Failed);
    }
    void SetConsent(bool isGiven) override { m_state.LogCall("adverts.SetConsent", isGiven ? "1" : "0"); }
    void SetSegment(const std::string& name) override { m_state.LogCall("adverts.SetSegment", name); }
    void Show(const std::string& placement) override {
        m_state.LogCall("adverts.Show", placement);
        // Success calls Rewarded and then Closed, Cancelled calls Closed alone, and Failed calls
        // ShowFailed without Closed. The placement is copied, since the answer comes after Show
        // has returned.
        m_state.AnswerLater("adverts.Show", [this, placement](Outcome outcome) {
            if (outcome == Outcome::Failed) return ShowFailed("There is no video");
            if (outcome == Outcome::Success) Rewarded(placement);
            Closed();
        });
    }

private:
    ServiceState& m_state;
    bool m_hasKey = false;
};

class LocalAttribution : public Attribution {
public:
    explicit LocalAttribution(ServiceState& state) : m_state(state) {}

    void Start(const std::string& token) override {
        m_state.LogCall("attribution.Start");
        m_hasToken = !token.empty();
    }
    bool IsEnabled() const override { return m_hasToken; }
    void Track(const std::string& event, std::optional<double> dollars, const std::string& productId) override {
        std::string call = "attribution.Track " + event;
        // The optional tells a missing amount from zero: 0 dollars are logged as 0.00, while no
        // value adds nothing to the entry.
        if (dollars) call += Format(" {0:0.00}", *dollars);
        if (!productId.empty()) call += " " + productId;
        m_state.LogCall(std::move(call));
    }

private:
    ServiceState& m_state;
    bool m_hasToken = false;
};
}  // namespace

std::unique_ptr<Adverts> MakeLocalAdverts(ServiceState& state) { return std::make_unique<LocalAdverts>(state); }
std::unique_ptr<Attribution> MakeLocalAttribution(ServiceState& state) {
    return std::make_unique<LocalAttribution>(state);
}
