#include <cstdio>

#include "services/service_state.h"

namespace {
class LocalNotifications : public Notifications {
public:
    LocalNotifications(ServiceState& desk, const bool& hasDesktop) : m_desk(desk), m_hasDesktop(hasDesktop) {
        desk.everyRun = [this] {
            GiveToken();
            ReportDue();
        };
    }

    void Schedule(std::int64_t seconds, const std::string& title, const std::string& text, int id) override {
        m_desk.Note("notifications.Schedule", std::to_string(seconds), std::to_string(id));
        std::erase_if(Planned(), [&](const PlannedNotification& one) { return one.id == id; });
        Planned().push_back({id, title, text, DateTime::UtcNow() + Span::OfSeconds(double(seconds))});
        m_desk.Save();
    }
    void CancelAll() override {
        m_desk.Note("notifications.CancelAll");
        if (Planned().empty()) return;
        Planned().clear();
        m_desk.Save();
    }

private:
    std::vector<PlannedNotification>& Planned() { return m_desk.memory.notifications; }
    void GiveToken() {
        if (m_isTokenAsked || !TokenReceived) return;
        m_isTokenAsked = true;
        m_desk.Answer("notifications.Token", [this](Outcome outcome) {
            if (outcome == Outcome::Success) TokenReceived("practice");
        });
    }
    void ReportDue() {
        if (Planned().empty()) return;
        const auto isDue = [this, now = DateTime::UtcNow()](const PlannedNotification& one) {
            if (one.dueUtc > now) return false;
            m_desk.Note("notifications.Shown", one.title, one.text);
            if (!m_hasDesktop || !ServiceState::RunApart({"notify-send", "--", one.title, one.text}))
                std::printf("Notification: %s: %s\n", one.title.c_str(), one.text.c_str());
            return true;
        };
        if (std::erase_if(Planned(), isDue)) m_desk.Save();
    }
    ServiceState& m_desk;
    const bool& m_hasDesktop;  // may be told later
    bool m_isTokenAsked = false;
};
}  // namespace

std::unique_ptr<Notifications> MakeLocalNotifications(ServiceState& desk, const bool& hasDesktop) {
    return std::make_unique<LocalNotifications>(desk, hasDesktop);
}
