#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/log.h"
#include "core/text.h"
#include "io/http.h"
#include "services/desk.h"

namespace {
bool IsSafe(const std::string& address) {
    const auto isOdd = [](unsigned char one) { return one <= 32 || one == 127; };
    if (std::any_of(address.begin(), address.end(), isOdd)) return false;
    if (Lower(address.substr(0, 7)) == "mailto:") return true;
    const auto web = Address::Parse(address);
    return web && (web->scheme == "http" || web->scheme == "https");
}

// As one argument, never through a shell. `setsid -f` leaves the browser on its own and returns at once.
bool OpenInBrowser(std::string address) {
    std::string program = "setsid", fork = "-f", opener = "xdg-open";
    char* arguments[] = {program.data(), fork.data(), opener.data(), address.data(), nullptr};
    pid_t child = 0;
    int result = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
    return waitpid(child, &result, 0) == child && result == 0;
}

class LocalHandset : public Handset {
public:
    LocalHandset(Desk& desk, const Services::DatePicker& picker, const bool& hasBrowser)
        : m_desk(desk), m_picker(picker), m_hasBrowser(hasBrowser) {}

    Pending<bool> AskPermission(const std::string& name, const std::string&, int) override {
        m_desk.Note("handset.AskPermission", name);
        return m_desk.Ask<bool>("handset.AskPermission", [](Outcome outcome) { return outcome == Outcome::Success; });
    }
    void Vibrate(const std::vector<int>& offOnMs) override {
        std::string call = "handset.Vibrate";
        for (const int one : offOnMs) call += " " + std::to_string(one);
        m_desk.Note(std::move(call));
    }
    bool IsInstalled(const std::string& app) override {
        m_desk.Note("handset.IsInstalled", app);
        return false;
    }
    bool ShareText(const std::string& app, const std::string& subject, const std::string& text) override {
        m_desk.Note("handset.ShareText", app, subject, text);
        return app.empty();
    }
    bool OpenAddress(const std::string& address) override {
        m_desk.Note("handset.OpenAddress", address);
        if (!IsSafe(address)) return false;
        if (m_hasBrowser && !OpenInBrowser(address)) Log(ELog::Warning, "No browser opens on this machine");
        return true;
    }
    float BatteryPercent() override { return 100; }
    Pending<std::optional<DateTime>> PickDate() override {
        m_desk.Note("handset.PickDate");
        if (m_picker) return m_picker();
        return m_desk.Ask<std::optional<DateTime>>("handset.PickDate", [this](Outcome outcome) {
            return outcome == Outcome::Success ? m_desk.record.date : std::nullopt;
        });
    }

private:
    Desk& m_desk;
    const Services::DatePicker& m_picker;  // may be given later
    const bool& m_hasBrowser;
};
}  // namespace

std::unique_ptr<Handset> MakeLocalHandset(Desk& desk, const Services::DatePicker& picker, const bool& hasBrowser) {
    return std::make_unique<LocalHandset>(desk, picker, hasBrowser);
}
