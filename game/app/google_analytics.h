// Tells the analytics service what happens, one hit after the other. Nobody waits for it, and nobody minds a failure.
#pragma once
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "world/component.h"

struct GALevel {  // a page
    std::string _page_name;
    GALevel();  // the current scene
    explicit GALevel(std::string name) : _page_name(std::move(name)) {}
    std::string ToText() const;  // throws std::invalid_argument without a name, as the next two do for what they need
};
struct GAEvent {
    std::optional<GALevel> _level;
    std::string _category, _action, _opt_label;
    int32_t _opt_value = -1;  // none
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
    int64_t _startTime = 0, _stopTime = 0;  // epoch seconds; 0: not set
    void Start();
    void Stop();
    int64_t ElapsedTime() const;  // milliseconds
    std::string ToText() const;
};
enum class GoogleTrackType { GALevel, GAEvent, GAPurchaseItem, GATiming };
std::string GoogleTrackTypeToString(GoogleTrackType type);

class GoogleAnalytics : public Component {
public:
    std::string defaultURL;  // the domain whose hash marks the visitor
    FIELDS(defaultURL)
    static inline Ref<GoogleAnalytics> instance;

    // Nothing happens while there is no instance.
    static void SendEvent(const std::vector<std::string>& texts);  // category, action and perhaps a label
    static void SendEvent(const std::string& category, const std::string& action, const std::string& label,
                          int32_t value);
    static void SendEventPurchase(const std::string& productID, int32_t cost);

    void Add(const GAEvent& event);
    void Add(const GAPurchaseItem& item);
    void Add(const GALevel& level);
    void Add(const GAUserTimer& timer);
    void Dispatch();
    static std::string DeviceID();
    static int32_t Hash(std::string_view text);  // random for less than three characters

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
    std::string currentSessionStartTime, lastSessionStartTime, firstSessionStartTime;  // epoch seconds
    int32_t sessions = 0;                                                              // this one included
    bool dispatchInProgress = false;
};
