/*
 * Simulates the functions of a phone on a desktop machine. Calls are logged in the shared
 * ServiceState, and permission and date requests get their outcomes from scripts. OpenAddress can
 * start a real program, but only if the desktop may be used and IsSafeAddress accepts the address.
 * PickDate prefers the picker supplied by the program over the script.
 */
#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/http.h"
#include "services/service_state.h"

namespace {
bool IsSafeAddress(const std::string& address) {
    // The parameter is unsigned so that bytes of UTF-8 text pass: 0xC3 is 195 here, but as a
    // signed char it would be -61 and count as a control character.
    const auto isBlankOrControl = [](unsigned char letter) { return letter <= 32 || letter == 127; };
    if (std::any_of(address.begin(), address.end(), isBlankOrControl)) return false;
    // These schemes are matched by their prefix in any letter case and accepted without parsing
    // the rest. Other addresses have to parse as http or https, so a file: address is refused.
    for (const char* scheme : {"mailto:", "market://", "itms-apps://"})
        if (Lower(address).starts_with(scheme)) return true;
    const auto webAddress = Address::Parse(address);
    return webAddress && (webAddress->scheme == "http" || webAddress->scheme == "https");
}

class LocalHandset : public Handset {
public:
    LocalHandset(ServiceState& state, const Services::DatePicker& picker, const bool& mayUseDesktop)
        : m_state(state), m_datePicker(picker), m_mayUseDesktop(mayUseDesktop) {}

    Pending<bool> AskPermission(const std::string& name, const std::string&, int) override {
        m_state.LogCall("handset.AskPermission", name);
        return m_state.PendingAnswer<bool>("handset.AskPermission",
                                           [](Outcome outcome) { return outcome == Outcome::Success; });
    }
    void Vibrate(const std::vector<int>& offOnMs) override {
        std::string call = "handset.Vibrate";
        for (const int duration : offOnMs) call += " " + std::to_string(duration);
        m_state.LogCall(std::move(call));
    }
    bool IsInstalled(const std::string& app) override {
        m_state.LogCall("handset.IsInstalled", app);
        return false;
    }
    bool ShareText(const std::string& app, const std::string& subject, const std::string& text) override {
        m_state.LogCall("handset.ShareText", app, subject, text);
        // An empty name means that no particular app is asked for. A named app is refused, in line
        // with IsInstalled, which reports none.
        return app.empty();
    }
    bool OpenAddress(const std::string& address) override {
        m_state.LogCall("handset.OpenAddress", address);
        if (!IsSafeAddress(address)) return false;
        // The result is needed at once, so this takes the outcome directly instead of waiting for
        // a pending answer. A refused address returns earlier and uses up no scripted outcome.
        if (!m_mayUseDesktop) return m_state.NextOutcome("handset.OpenAddress") == Outcome::Success;
        if (ServiceState::StartProgram({"xdg-open", address})) return true;
        Log(ELog::Warning, "No program on this machine can open " + address);
        return false;
    }
    float BatteryPercent() override { return 100; }
    Pending<std::optional<DateTime>> PickDate() override {
        m_state.LogCall("handset.PickDate");
        if (m_datePicker) return m_datePicker();
        return m_state.PendingAnswer<std::optional<DateTime>>("handset.PickDate", [this](Outcome outcome) {
            // The date is read when the answer arrives. It is itself optional, so even a success
            // can yield no date.
            return outcome == Outcome::Success ? m_state.localServices.date : std::nullopt;
        });
    }

private:
    ServiceState& m_state;
    const Services::DatePicker& m_datePicker;  // a reference, since it may be set later
    const bool& m_mayUseDesktop;
};
}  // namespace

std::unique_ptr<Handset> MakeLocalHandset(ServiceState& state, const Services::DatePicker& picker,
                                          const bool& mayUseDesktop) {
    return std::make_unique<LocalHandset>(state, picker, mayUseDesktop);
}
