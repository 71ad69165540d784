/*
 * Simulates a game service with sign-in and achievements. Requests are logged at once, while their
 * effects happen when the scripted answer arrives: SignIn then sets the flag that Achievements and
 * Report check. Accepted progress goes into the saved data of the shared ServiceState, from which
 * Achievements and ShowAchievements take their lists.
 */
#include <algorithm>

#include "core/text.h"
#include "services/service_state.h"

namespace {
class LocalGameServices : public GameServices {
public:
    LocalGameServices(ServiceState& state, const Services::AchievementScreen& screen)
        : m_state(state), m_screen(screen) {}

    bool IsSignedIn() const override { return m_isSignedIn; }
    Pending<bool> SignIn() override {
        m_state.LogCall("gameServices.SignIn");
        // The lambda both stores and returns the result of the comparison, so a later sign-in that
        // fails or is cancelled also ends an earlier successful one.
        return m_state.PendingAnswer<bool>(
            "gameServices.SignIn", [this](Outcome outcome) { return m_isSignedIn = outcome == Outcome::Success; });
    }
    Pending<std::vector<AchievementState>> Achievements() override {
        m_state.LogCall("gameServices.Achievements");
        return m_state.PendingAnswer<std::vector<AchievementState>>(
            "gameServices.Achievements", [this](Outcome outcome) {
                // Checked when the answer arrives, so a sign-in that was still pending at the time
                // of the call counts if it is answered first. Otherwise the list is empty, which
                // looks the same as having no achievements.
                return m_isSignedIn && outcome == Outcome::Success ? m_state.savedData.achievements
                                                                   : std::vector<AchievementState>();
            });
    }
    Pending<bool> Report(const std::string& id, double percent) override {
        m_state.LogCall("gameServices.Report", id, Format("{0:0.##}", percent));
        // The id and percentage are captured by value, because the caller's string may be gone
        // when the answer arrives.
        return m_state.PendingAnswer<bool>("gameServices.Report", [this, id, percent](Outcome outcome) {
            const bool isAccepted = m_isSignedIn && outcome == Outcome::Success;
            if (isAccepted) SaveProgress(id, percent);
            return isAccepted;
        });
    }
    void ShowAchievements() override {
        m_state.LogCall("gameServices.ShowAchievements");
        // Opens after the answers to earlier reports, so that it includes their progress.
        m_state.AnswerLater("gameServices.ShowAchievements", [this](Outcome outcome) {
            // The screen is an optional function, so without one the call has no visible effect.
            if (m_screen && outcome == Outcome::Success) m_screen(m_state.savedData.achievements);
        });
    }

private:
    void SaveProgress(const std::string& id, double percent) {
        auto& states = m_state.savedData.achievements;
        const auto found =
            std::find_if(states.begin(), states.end(), [&](const AchievementState& state) { return state.id == id; });
        AchievementState& state = found == states.end() ? states.emplace_back(AchievementState{id}) : *found;
        // If 40 is stored and 25 is reported, 40 stays. A report of 100 sets completed, and a
        // lower one afterwards can't clear it, since the flag follows from the stored maximum.
        state.percent = std::max(state.percent, percent);  // progress never decreases
        state.completed = state.percent >= 100;
        m_state.Save();
    }
    ServiceState& m_state;
    const Services::AchievementScreen& m_screen;  // a reference, since it may be set later
    bool m_isSignedIn = false;
};
}  // namespace

std::unique_ptr<GameServices> MakeLocalGameServices(ServiceState& state, const Services::AchievementScreen& screen) {
    return std::make_unique<LocalGameServices>(state, screen);
}
