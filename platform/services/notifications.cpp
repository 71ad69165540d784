/*
 * Keeps scheduled notices in the saved data and shows them when they are due. The constructor puts
 * a callback into the shared ServiceState; each call of it first requests the token if necessary
 * and then shows the due notices. Schedule and CancelAll just change and save the list.
 */
#include <cstdio>

#include "services/service_state.h"

namespace {
class LocalNotifications : public Notifications {
public:
    LocalNotifications(ServiceState& state, const bool& mayUseDesktop)
        : m_state(state), m_mayUseDesktop(mayUseDesktop) {
        // The callback captures this object, so it must not be called after the object is
        // destroyed.
        state.updateNotifications = [this] {
            SendToken();
            ShowDueNotices();
        };
    }

    void Schedule(std::int64_t seconds, const std::string& title, const std::string& text, int id) override {
        m_state.LogCall("notifications.Schedule", std::to_string(seconds), std::to_string(id));
        // An id has at most one notice. Scheduling id 7 for 60 seconds and again 10 seconds later
        // leaves one, due 70 seconds after the first call.
        std::erase_if(ScheduledNotices(), [&](const ScheduledNotification& notice) { return notice.id == id; });
        ScheduledNotices().push_back({id, title, text, DateTime::UtcNow() + TimeSpan::OfSeconds(double(seconds))});
        m_state.Save();
    }
    void CancelAll() override {
        m_state.LogCall("notifications.CancelAll");
        if (ScheduledNotices().empty()) return;
        ScheduledNotices().clear();
        m_state.Save();
    }

private:
    std::vector<ScheduledNotification>& ScheduledNotices() { return m_state.savedData.notifications; }
    void SendToken() {
        // Waits until someone listens for the token, then asks once. The flag is set before the
        // answer is known, so a failure isn't retried.
        if (m_isTokenRequested || !TokenReceived) return;
        m_isTokenRequested = true;
        m_state.AnswerLater("notifications.Token", [this](Outcome outcome) {
            if (outcome == Outcome::Success) TokenReceived("practice");
        });
    }
    void ShowDueNotices() {
        if (ScheduledNotices().empty()) return;
        const auto showIfDue = [this, now = DateTime::UtcNow()](const ScheduledNotification& notice) {
            if (notice.dueUtc > now) return false;
            m_state.LogCall("notifications.Shown", notice.title, notice.text);
            // The "--" ends the options, so a title that starts with a dash is still taken as
            // text. The console serves as the fallback if the desktop is off or the program can't
            // start.
            if (!m_mayUseDesktop || !ServiceState::StartProgram({"notify-send", "--", notice.title, notice.text}))
                std::printf("Notification: %s: %s\n", notice.title.c_str(), notice.text.c_str());
            return true;
        };
        // The predicate also shows the notice. That works because erase_if calls it exactly once
        // per element, and returning true removes what was shown. The file is written only if
        // something was removed.
        if (std::erase_if(ScheduledNotices(), showIfDue)) m_state.Save();
    }
    ServiceState& m_state;
    const bool& m_mayUseDesktop;  // a reference, since it may be set later
    bool m_isTokenRequested = false;
};
}  // namespace

std::unique_ptr<Notifications> MakeLocalNotifications(ServiceState& state, const bool& mayUseDesktop) {
    return std::make_unique<LocalNotifications>(state, mayUseDesktop);
}
