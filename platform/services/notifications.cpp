#include "core/log.h"
#include "services/desk.h"

namespace {
class LocalNotifications : public Notifications {
public:
    explicit LocalNotifications(Desk& desk) : m_desk(desk) {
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
        const auto isDue = [now = DateTime::UtcNow()](const PlannedNotification& one) {
            if (one.dueUtc > now) return false;
            Log(ELog::Debug, "Notification: " + one.title + ": " + one.text);
            return true;
        };
        if (std::erase_if(Planned(), isDue)) m_desk.Save();
    }
    Desk& m_desk;
    bool m_isTokenAsked = false;
};
}  // namespace

std::unique_ptr<Notifications> MakeLocalNotifications(Desk& desk) { return std::make_unique<LocalNotifications>(desk); }
