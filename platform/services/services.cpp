#include "services/services.h"

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"
#include "io/start_option.h"
#include "services/service_state.h"

namespace {
struct StandIns {
    ServiceState state;  // first, because it must outlive the services
    Services services;
};
struct State {
    std::shared_ptr<StandIns> standIns;
    Services::DatePicker datePicker;
    Services::AchievementScreen achievementScreen;
    Services::PriceList prices;
    bool mayUseDesktop = false;
};
// The object is never deleted, so destructors that run at exit can still reach it, and references
// to its members stay valid.
State& All() {
    static State& state = *new State;
    return state;
}

void CreateStandIns() {
    // The static initialiser registers the handler once, however many sets are created. The
    // handler looks up the current set at each run, so a new set needs no registration of its own.
    static const bool s_hasRunHandler = [] {
        MainThreadQueue::OnRun([] {
            if (const std::shared_ptr<StandIns> standIns = All().standIns)  // a copy, since handlers may replace it
                standIns->state.Run();
        });
        return true;
    }();
    (void)s_hasRunHandler;
    const auto standIns = std::make_shared<StandIns>();
    standIns->services.store = MakeLocalStore(standIns->state, All().prices);
    standIns->services.social = MakeLocalSocialNetwork(standIns->state);
    standIns->services.adverts = MakeLocalAdverts(standIns->state);
    standIns->services.attribution = MakeLocalAttribution(standIns->state);
    standIns->services.gameServices = MakeLocalGameServices(standIns->state, All().achievementScreen);
    standIns->services.notifications = MakeLocalNotifications(standIns->state, All().mayUseDesktop);
    standIns->services.handset = MakeLocalHandset(standIns->state, All().datePicker, All().mayUseDesktop);
    // Assigned last, so the old set stays current while the new one is built. References that Get
    // returned earlier belong to the old set and must not be used after this.
    All().standIns = standIns;
}

void ReadLocalServices(const Path& file) {
    const auto content = Files::Read(file);
    if (!content) throw DataError("There is no service record at " + file.string());
    if (!VariableOf(All().standIns->state.localServices).Set(ReadJson(ToText(*content))))
        throw DataError("The service record " + file.string() + " is ill-formed");
}
}  // namespace

Services& Services::Get() {
    // The start option is read just when Get itself creates the set. After UseNewLocalServices a
    // set exists already, so a test isn't affected by the option.
    if (!All().standIns) {
        CreateStandIns();
        if (const auto file = StartOption("services"); file && !file->empty())
            LogExceptions([&] { ReadLocalServices(*file); });
    }
    return All().standIns->services;
}

LocalServices& Services::UseNewLocalServices() {
    CreateStandIns();
    return All().standIns->state.localServices;
}

void Services::SetDatePicker(DatePicker picker) { All().datePicker = std::move(picker); }
void Services::SetAchievementScreen(AchievementScreen screen) { All().achievementScreen = std::move(screen); }
void Services::SetPriceList(PriceList prices) { All().prices = std::move(prices); }
void Services::AllowDesktop() { All().mayUseDesktop = true; }
void Services::RunWhileMinimised() {
    // Delayed answers keep waiting here, since this doesn't call ServiceState::Run. Without a set
    // it does nothing and creates none.
    if (const std::shared_ptr<StandIns> standIns = All().standIns) standIns->state.updateNotifications();
}
