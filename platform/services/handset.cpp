#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/http.h"
#include "services/service_state.h"

namespace {
bool IsSafe(const std::string& address) {
    const auto isOdd = [](unsigned char one) { return one <= 32 || one == 127; };
    if (std::any_of(address.begin(), address.end(), isOdd)) return false;
    for (const char* own : {"mailto:", "market://", "itms-apps://"})
        if (Lower(address).starts_with(own)) return true;
    const auto web = Address::Parse(address);
    return web && (web->scheme == "http" || web->scheme == "https");
}

class LocalHandset : public Handset {
public:
    LocalHandset(ServiceState& desk, const Services::DatePicker& picker, const bool& hasDesktop)
        : m_desk(desk), m_picker(picker), m_hasDesktop(hasDesktop) {}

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
        if (!m_hasDesktop) return m_desk.Decide("handset.OpenAddress") == Outcome::Success;
        if (ServiceState::RunApart({"xdg-open", address})) return true;
        Log(ELog::Warning, "Nothing on this machine opens " + address);
        return false;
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
    ServiceState& m_desk;
    const Services::DatePicker& m_picker;  // may be given later
    const bool& m_hasDesktop;
};
}  // namespace

std::unique_ptr<Handset> MakeLocalHandset(ServiceState& desk, const Services::DatePicker& picker,
                                          const bool& hasDesktop) {
    return std::make_unique<LocalHandset>(desk, picker, hasDesktop);
}
