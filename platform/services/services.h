// Interfaces to services outside the game: store, social network, adverts, attribution, achievements, notifications and
// the handset.
//
// Events and answers arrive in MainThreadQueue::Run, never inside the call. A call with an answer gets exactly one.
// Dropping a Pending without a subscriber discards the answer, but doesn't undo the call.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/bytes.h"
#include "core/datetime.h"
#include "core/event.h"
#include "core/pending.h"
#include "core/type.h"

struct Purchase {
    std::string productId, data, signature, orderId, payload;  // `data` exactly as the store signed it
    FIELDS(productId, data, signature, orderId, payload)
};
struct Product {
    std::string id, price, title, description;
};
class Store {
public:
    virtual ~Store() = default;
    virtual bool IsLocal() const { return false; }              // true for the stand-in, which charges nothing
    virtual void Initialise(const std::string& publicKey) = 0;  // always raises StoreSupported or StoreNotSupported
    virtual void QueryInventory(const std::vector<std::string>& productIds) = 0;
    virtual void Buy(const std::string& productId, const std::string& payload) = 0;
    virtual void Consume(const std::string& productId) = 0;  // until this call, a purchase stays owned across restarts
    Event<> StoreSupported;
    Event<std::string> StoreNotSupported, InventoryFailed, ConsumeFailed;
    Event<std::vector<Purchase>, std::vector<Product>> InventoryRead;
    Event<Purchase> Bought, Consumed;
    Event<std::string, int> BuyFailed;  // -1005: the player cancelled; 7: already owned
};

struct SocialToken {
    std::string userId;
    DateTime expiresUtc;
    FIELDS(userId, expiresUtc)
};
struct SocialAnswer {
    std::string error;
    bool cancelled = false;
    std::string text;  // raw JSON
    Bytes picture;
};
enum class SocialDialog { Request, Feed, Pay };
class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    virtual Pending<bool> Initialise(const std::string& appId) = 0;
    virtual bool IsInitialised() const = 0;
    virtual void ActivateApp() = 0;                        // reports that the game has started
    virtual std::optional<SocialToken> Token() const = 0;  // empty if no user is logged in
    virtual Pending<SocialAnswer> Login(const std::vector<std::string>& permissions) = 0;
    virtual Pending<SocialAnswer> RefreshToken() = 0;
    virtual void Logout() = 0;
    virtual Pending<SocialAnswer> Get(const std::string& path) = 0;
    virtual Pending<SocialAnswer> Show(SocialDialog dialog, const Value& values) = 0;
    Event<bool> GameCovered;  // true when a dialog hides the game, false when it closes
};

class Adverts {  // rewarded videos; a reward may come before Closed or up to 1 s after
public:
    virtual ~Adverts() = default;
    virtual void CheckIntegration() = 0;  // only writes to the log
    virtual void Initialise(const std::string& key) = 0;
    virtual void TrackNetworkState(bool isOn) = 0;
    virtual void OnPause(bool isPaused) = 0;  // the game is paused or resumed
    virtual bool IsAvailable() const = 0;
    virtual void SetConsent(bool isGiven) = 0;
    virtual void SetSegment(const std::string& name) = 0;
    virtual void Show(const std::string& placement) = 0;
    Event<std::string> Rewarded, ShowFailed;  // Rewarded: the placement; ShowFailed: the reason
    Event<> Closed;
};

class Attribution {
public:
    virtual ~Attribution() = default;
    virtual void Start(const std::string& token) = 0;
    virtual bool IsEnabled() const = 0;
    virtual void Track(const std::string& event, std::optional<double> dollars, const std::string& productId) = 0;
};

struct AchievementState {
    std::string id;
    double percent = 0;
    bool completed = false;
    FIELDS(id, percent, completed)
};
class GameServices {
public:
    virtual ~GameServices() = default;
    virtual bool IsSignedIn() const = 0;
    virtual Pending<bool> SignIn() = 0;
    virtual Pending<std::vector<AchievementState>> Achievements() = 0;
    virtual Pending<bool> Report(const std::string& id, double percent) = 0;
    virtual void ShowAchievements() = 0;
};

class Notifications {
public:
    virtual ~Notifications() = default;
    virtual void Schedule(std::int64_t seconds, const std::string& title, const std::string& text, int id) = 0;
    virtual void CancelAll() = 0;                     // scheduled notifications only
    Event<std::string> TokenReceived;                 // token for push notifications
    Event<std::string, std::string> MessageReceived;  // a push notification's sender and id
};

class Handset {
public:
    virtual ~Handset() = default;
    virtual Pending<bool> AskPermission(const std::string& name, const std::string& reason, int reasonDurationMs) = 0;
    virtual void Vibrate(const std::vector<int>& offOnMs) = 0;  // off, on, off, on ...
    virtual bool IsInstalled(const std::string& app) = 0;
    virtual bool ShareText(const std::string& app, const std::string& subject, const std::string& text) = 0;
    // Opens web, mailto and store addresses. Returns false for others, or if the desktop lacks `xdg-open`.
    virtual bool OpenAddress(const std::string& address) = 0;
    virtual float BatteryPercent() = 0;
    virtual Pending<std::optional<DateTime>> PickDate() = 0;  // empty if cancelled
};

struct LocalServices;
struct Services {
    std::unique_ptr<Store> store;
    std::unique_ptr<SocialNetwork> social;
    std::unique_ptr<Adverts> adverts;
    std::unique_ptr<Attribution> attribution;
    std::unique_ptr<GameServices> gameServices;
    std::unique_ptr<Notifications> notifications;
    std::unique_ptr<Handset> handset;

    static Services& Get();
    static LocalServices& UseNewLocalServices();  // creates new stand-ins for a test; the result controls their answers

    using DatePicker = std::function<Pending<std::optional<DateTime>>()>;
    static void SetDatePicker(DatePicker picker);  // makes PickDate open the game's own month-and-year popup
    using AchievementScreen = std::function<void(const std::vector<AchievementState>&)>;
    static void SetAchievementScreen(AchievementScreen screen);  // makes ShowAchievements open the game's own notice
    using PriceList = std::function<std::string(const std::string& productId)>;
    static void SetPriceList(PriceList prices);  // gives the simulated store's products their price texts
    static void AllowDesktop();                  // lets the services open web pages and show desktop notifications
    static void RunWhileMinimised();             // call while the game is minimised; shows notifications that are due
};
