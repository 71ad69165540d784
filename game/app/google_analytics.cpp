/*
 * Turns events, purchases, page views and timings into requests for a tracking image and sends
 * them one after another in the background. OnWake takes over the settings and registers the
 * instance, without which the static shortcuts do nothing. SetUpSession prepares the parameters
 * that all hits share; NewHit copies them, and each Add puts in its own and queues the hit. Add
 * doesn't send by itself: Dispatch has to follow, unless its routine is already at work on the
 * queue.
 */
#include "game/app/google_analytics.h"

#include <stdexcept>

#include "core/random.h"
#include "core/text.h"
#include "device/device_facts.h"
#include "game/content/client_version.h"
#include "io/http.h"
#include "io/preferences.h"
#include "io/settings.h"
#include "world/object.h"
#include "world/screen.h"
#include "world/world.h"

COMPONENT(GoogleAnalytics, Component)

struct AnalyticsSettings {
    std::string host, propertyId;  // without a host nothing is sent
    FIELDS(host, propertyId)
};

static int64_t EpochSeconds() { return DateTime::LocalNow().UnixSeconds(); }  // local time, not UTC

// -- conversion to text

GALevel::GALevel() : _page_name(World::Current().SceneName()) {}

std::string GALevel::ToText() const {
    if (_page_name.empty()) throw std::invalid_argument("GALevel: Please Specify a Level Name");
    return EscapeQuery(_page_name);
}

// Category "a", action "b" and label "c" give 5(a*b*c), and with the value 7 they give
// 5(a*b*c)(7). As -1 stands for no value, it can't be sent as one.
std::string GAEvent::ToText() const {
    if (_category.empty() || _action.empty()) throw std::invalid_argument("GAEvent: needs a category and an action");
    std::string text = "5(" + EscapeQuery(_category) + "*" + EscapeQuery(_action);
    if (!_opt_label.empty()) text += "*" + EscapeQuery(_opt_label);
    if (_opt_value != -1) text += ")(" + std::to_string(_opt_value);
    return text + ")";
}

void GAUserTimer::Start() { _startTime = EpochSeconds(); }
void GAUserTimer::Stop() { _stopTime = EpochSeconds(); }

// Zero marks a time that wasn't taken, so both Start and Stop must have run. The clock counts
// whole seconds: from 100 to 103 gives 3000 milliseconds, and a shorter span than a second may
// give 0.
int64_t GAUserTimer::ElapsedTime() const {
    if (_startTime == 0 || _stopTime == 0)
        throw std::invalid_argument("To get the elapsed time please specify the start and end time");
    return (_stopTime - _startTime) * 1000;
}

// With the variable "load", the category "ui", 3000 milliseconds and the label "x", the text is
// 14(90!load*ui*3000*x)(90!3000).
std::string GAUserTimer::ToText() const {
    const std::string elapsedText = std::to_string(ElapsedTime());
    std::string text = "14(90!" + EscapeQuery(_variable) + "*" + EscapeQuery(_category) + "*" + elapsedText;
    if (!_label.empty()) text += "*" + EscapeQuery(_label);
    return text + ")(90!" + elapsedText + ")";
}

std::string GoogleTrackTypeToString(GoogleTrackType type) {
    if (type == GoogleTrackType::GAEvent || type == GoogleTrackType::GATiming) return "event";
    return type == GoogleTrackType::GAPurchaseItem ? "item" : "page";
}

// -- shortcuts for callers without an instance

void GoogleAnalytics::SendEvent(const std::vector<std::string>& texts) {
    // The texts are category, action and an optional label. Another number of texts is ignored
    // silently, whereas an empty category or action makes Add throw.
    if (!instance || texts.size() < 2 || texts.size() > 3) return;
    instance->Add(GAEvent{{}, texts[0], texts[1], texts.size() == 3 ? texts[2] : ""});
    instance->Dispatch();
}

void GoogleAnalytics::SendEvent(const std::string& category, const std::string& action, const std::string& label,
                                int32_t value) {
    if (!instance) return;
    instance->Add(GAEvent{{}, category, action, label, value});
    instance->Dispatch();
}

void GoogleAnalytics::SendEventPurchase(const std::string& productID, int32_t cost) {
    if (!instance) return;
    instance->Add(GAPurchaseItem{productID, productID, "", double(cost)});
    instance->Dispatch();
}

// -- the session

void GoogleAnalytics::OnWake() {
    const AnalyticsSettings settings = Settings::Find<AnalyticsSettings>("analytics");
    m_host = settings.host;
    propertyID = settings.propertyId;
    instance = this;
    Host()->SurviveSceneChange();
}

void GoogleAnalytics::OnStart() {
    SetUpSession();
    SendEvent({"Launch", NameOf(ClientVersion::CurrServer), ClientVersion::BuildVersionDetailString()});
}

void GoogleAnalytics::SetUpSession() {
    // Filled parameters mean that the session is already set up. NewHit calls this for each hit,
    // and without the test each hit would count as a new session.
    if (!sessionRequestParams.empty()) return;
    sessions = Preferences::GetInt("gaNumSessions") + 1;
    Preferences::Set("gaNumSessions", sessions);
    currentSessionStartTime = std::to_string(EpochSeconds());
    firstSessionStartTime = Preferences::GetText("gaFirstSessionStartTime");
    if (firstSessionStartTime.empty()) {
        firstSessionStartTime = currentSessionStartTime;
        Preferences::Set("gaFirstSessionStartTime", firstSessionStartTime);
    }
    // The stored start must be read before the next line overwrites it. If sessions start at 100,
    // 200 and 300, the third has 100 as its first, 200 as its last and 300 as its current start.
    // In the very first session all three are equal.
    lastSessionStartTime = Preferences::GetText("gaLastSessionStartTime", firstSessionStartTime);
    Preferences::Set("gaLastSessionStartTime", currentSessionStartTime);

    const DeviceFacts device = DeviceFacts::Get();
    sessionRequestParams = {{"utmac", propertyID},
                            {"utmhn", device.kind},
                            {"utmfl", EscapeQuery(device.applicationVersion)},  // the engine has the game's version
                            {"utmsc", "24-bit"},
                            {"utmsr", Format("{0}x{1}", Screen::Width(), Screen::Height())},
                            {"utmwv", "4.9.1"},
                            {"utmul", "en-us"},
                            {"utmcs", "ISO-8859-1"},
                            {"utmcn", "1"}};
}

std::string GoogleAnalytics::DeviceID() { return DeviceFacts::Get().id; }

// Goes through the UTF-16 code units from the last to the first. Texts of fewer than three units
// get a random number instead, a new one at each call.
int32_t GoogleAnalytics::Hash(std::string_view text) {
    const std::u16string codeUnits = ToUtf16(text);
    if (codeUnits.size() < 3) return Random::Int(10000000, 99999999);
    uint32_t hash = 0;
    for (size_t i = codeUnits.size(); i-- > 0;) {
        const uint32_t codeUnit = codeUnits[i];
        // For "abc", the unit c (99) gives 99 + 99 * 16384 = 1622115. Then b gives 1622115 * 64 +
        // 98 + 98 * 16384 = 105421090. The mask keeps the sum below 1.35 billion, so it fits into
        // int32_t without turning negative.
        hash = ((hash << 6) & 0x0FFFFFFF) + codeUnit + (codeUnit << 14);
        // Folds bits 21 to 27 back into the lowest bits, as the next shift would push most of them
        // out. In the example they are 50, which changes 105421090 to 105421072.
        if (const uint32_t highBits = hash & 0x0FE00000) hash ^= highBits >> 21;
    }
    return int32_t(hash);
}

std::string GoogleAnalytics::CookieText() const {
    // Computed once for both cookies, so that they agree even if the hash is a random number.
    const int32_t domainHash = Hash(defaultURL);
    // The separators are already percent-encoded, %3d for the equals sign and %3b for the
    // semicolon, because NewHit doesn't escape the result again.
    return Format("__utma%3d{0}.{1}.{2}.{3}.{4}.{5}%3b%2b", domainHash, Hash(DeviceID()), firstSessionStartTime,
                  lastSessionStartTime, currentSessionStartTime, sessions) +
           Format("__utmz%3d{0}.{1}.{2}.1.utmcsr%3d(direct)%7cutmccn%3d(direct)%7cutmcmd%3d(none)%3b", domainHash,
                  currentSessionStartTime, sessions);
}

// -- sending hits

GoogleAnalytics::Parameters GoogleAnalytics::NewHit(const std::optional<GALevel>& level) {
    // Lets hits be added before OnStart. OnWake must have run by then, because the property ID is
    // copied into the shared parameters only once.
    SetUpSession();
    Parameters hit = sessionRequestParams;
    hit["utmdt"] = EscapeQuery(World::Current().SceneName());
    hit["utmp"] = level ? level->ToText() : hit["utmdt"];
    // A new number for each hit, so that equal hits have different addresses and a cache doesn't
    // answer them.
    hit["utmn"] = std::to_string(Random::Int(1000000000, 2000000000));
    hit["utmcc"] = CookieText();
    return hit;
}

void GoogleAnalytics::Add(const GAEvent& event) {
    Parameters hit = NewHit(event._level);
    hit["utmt"] = "event";
    // If the event is ill-formed, this throws before anything is queued.
    hit["utme"] = event.ToText();
    if (event._opt_noninteraction) hit["utmni"] = "1";
    requestQueue.push_back(std::move(hit));
}

void GoogleAnalytics::Add(const GAPurchaseItem& item) {
    Parameters hit = NewHit({});
    hit["utmt"] = "item";
    hit["utmtid"] = EscapeQuery("(not set)");
    hit["utmipc"] = EscapeQuery(item._sku);
    hit["utmipn"] = EscapeQuery(item._productName);
    hit["utmipr"] = Format("{0}", item._price);
    hit["utmiqt"] = std::to_string(item._quantity);
    if (!item._category.empty()) hit["utmiva"] = EscapeQuery(item._category);
    requestQueue.push_back(std::move(hit));
}

void GoogleAnalytics::Add(const GALevel& level) { requestQueue.push_back(NewHit(level)); }

void GoogleAnalytics::Add(const GAUserTimer& timer) {
    Parameters hit = NewHit(timer._level);
    hit["utmt"] = "event";
    hit["utme"] = timer.ToText();
    requestQueue.push_back(std::move(hit));
}

void GoogleAnalytics::Dispatch() {
    if (!requestQueue.empty() && !dispatchInProgress) Start(DelayedDispatch());
}

Routine GoogleAnalytics::DelayedDispatch() {
    // Set before the first wait, so that a Dispatch in the meantime starts no second routine. Hits
    // that are added during a wait are still sent, because the loop tests the queue again after
    // each answer.
    dispatchInProgress = true;
    co_await EndOfFrame();
    while (!requestQueue.empty()) {
        std::string address = m_host + "/__utm.gif";
        char separator = '?';
        for (const auto& [key, value] : requestQueue.front()) {
            // Values are appended as they are, so whoever fills the parameters has to escape them.
            address.append(1, separator).append(key).append("=").append(value);
            separator = '&';
        }
        // Only possible after the loop, whose key and value refer into the front element. The hit
        // is gone before it is sent, so a failed request isn't repeated.
        requestQueue.pop_front();
        // Without a host the queue is still emptied, so it can't grow without end.
        if (m_host.empty()) continue;
        HttpRequest request;
        request.address = std::move(address);
        request.timeoutSeconds = 30;
        Pending<HttpResponse> answer = Http::Start(std::move(request));
        // Holds back the next hit until this one is answered, so at most one request is under way.
        co_await answer;
    }
    // No wait lies between the last test of the queue and this line, so no hit can slip in
    // unnoticed and be left behind.
    dispatchInProgress = false;
}
