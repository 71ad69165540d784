// Sends events to the analytics service in the background, one after the other. Failures are ignored.
#pragma once
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "world/component.h"

struct GALevel {  // a page view
    std::string _page_name;
    GALevel();  // for the current scene
    explicit GALevel(std::string name) : _page_name(std::move(name)) {}
    std::string ToText() const;  // each ToText may throw std::invalid_argument if values are missing
};
struct GAEvent {
    std::optional<GALevel> _level;
    std::string _category, _action, _opt_label;
    int32_t _opt_value = -1;  // -1 if not set
    bool _opt_noninteraction = false;
    std::string ToText() const;
};
struct GAPurchaseItem {
    std::string _sku, _productName, _category;
    double _price = 0;
    int32_t _quantity = 1;
};
struct GAUserTimer {
    std::optional<GALevel> _level;
    std::string _category, _variable, _label;
    int64_t _startTime = 0, _stopTime = 0;  // in seconds; 0 if not set
    void Start();
    void Stop();
    int64_t ElapsedTime() const;  // milliseconds
    std::string ToText() const;
};
enum class GoogleTrackType { GALevel, GAEvent, GAPurchaseItem, GATiming };
std::string GoogleTrackTypeToString(GoogleTrackType type);

class GoogleAnalytics : public Component {
public:
    std::string defaultURL;  // the game's domain; requests to the service contain its hash
    FIELDS(defaultURL)
    static inline Ref<GoogleAnalytics> instance;

    // These do nothing without an instance.
    static void SendEvent(const std::vector<std::string>& texts);  // category, action and an optional label
    static void SendEvent(const std::string& category, const std::string& action, const std::string& label,
                          int32_t value);
    static void SendEventPurchase(const std::string& productID, int32_t cost);

    void Add(const GAEvent& event);
    void Add(const GAPurchaseItem& item);
    void Add(const GALevel& level);
    void Add(const GAUserTimer& timer);
    void Dispatch();
    static std::string DeviceID();
    static int32_t Hash(std::string_view text);  // random for fewer than three characters

protected:
    void OnWake() override;
    void OnStart() override;

private:
    using Parameters = std::map<std::string, std::string>;
    void SetUpSession();
    Parameters NewHit(const std::optional<GALevel>& level);
    std::string CookieText() const;
    Routine DelayedDispatch();

    std::string m_host, propertyID;
    Parameters sessionRequestParams;
    std::deque<Parameters> requestQueue;
    std::string currentSessionStartTime, lastSessionStartTime, firstSessionStartTime;  // in seconds
    int32_t sessions = 0;  // number of sessions, including the current one
    bool dispatchInProgress = false;
};
