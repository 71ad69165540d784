#include <algorithm>

#include "core/text.h"
#include "services/service_state.h"

namespace {
class LocalGameServices : public GameServices {
public:
    explicit LocalGameServices(ServiceState& desk) : m_desk(desk) {}

    bool IsSignedIn() const override { return m_isSignedIn; }
    Pending<bool> SignIn() override {
        m_desk.Note("gameServices.SignIn");
        return m_desk.Ask<bool>("gameServices.SignIn",
                                [this](Outcome outcome) { return m_isSignedIn = outcome == Outcome::Success; });
    }
    Pending<std::vector<AchievementState>> Achievements() override {
        m_desk.Note("gameServices.Achievements");
        return m_desk.Ask<std::vector<AchievementState>>("gameServices.Achievements", [this](Outcome outcome) {
            return m_isSignedIn && outcome == Outcome::Success ? m_desk.memory.achievements
                                                               : std::vector<AchievementState>();
        });
    }
    Pending<bool> Report(const std::string& id, double percent) override {
        m_desk.Note("gameServices.Report", id, Format("{0:0.##}", percent));
        return m_desk.Ask<bool>("gameServices.Report", [this, id, percent](Outcome outcome) {
            const bool isTaken = m_isSignedIn && outcome == Outcome::Success;
            if (isTaken) Keep(id, percent);
            return isTaken;
        });
    }
    void ShowAchievements() override { m_desk.Note("gameServices.ShowAchievements"); }

private:
    void Keep(const std::string& id, double percent) {
        auto& all = m_desk.memory.achievements;
        const auto found =
            std::find_if(all.begin(), all.end(), [&](const AchievementState& one) { return one.id == id; });
        AchievementState& state = found == all.end() ? all.emplace_back(AchievementState{id}) : *found;
        state.percent = std::max(state.percent, percent);  // progress is never taken back
        state.completed = state.percent >= 100;
        m_desk.Save();
    }
    ServiceState& m_desk;
    bool m_isSignedIn = false;
};
}  // namespace

std::unique_ptr<GameServices> MakeLocalGameServices(ServiceState& desk) {
    return std::make_unique<LocalGameServices>(desk);
}
