#include "services/services.h"

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"
#include "io/start_option.h"
#include "services/service_state.h"

namespace {
struct Local {
    ServiceState state;  // first, because it must outlive the services
    Services services;
};
struct State {
    std::shared_ptr<Local> local;
    Services::DatePicker picker;
    bool hasDesktop = false;
};
State& All() {
    static State& state = *new State;  // never destroyed, because screens unsubscribe while the program ends
    return state;
}

void CreateStandIns() {
    static const bool s_isRunning = [] {
        MainThreadQueue::OnRun([] {
            if (const std::shared_ptr<Local> local = All().local)
                local->state.Run();  // handlers may replace it in All()
        });
        return true;
    }();
    (void)s_isRunning;
    const auto local = std::make_shared<Local>();
    local->services.store = MakeLocalStore(local->state);
    local->services.social = MakeLocalSocialNetwork(local->state);
    local->services.adverts = MakeLocalAdverts(local->state);
    local->services.attribution = MakeLocalAttribution(local->state);
    local->services.gameServices = MakeLocalGameServices(local->state);
    local->services.notifications = MakeLocalNotifications(local->state, All().hasDesktop);
    local->services.handset = MakeLocalHandset(local->state, All().picker, All().hasDesktop);
    All().local = local;
}

void ReadRecord(const Path& file) {
    const auto content = Files::Read(file);
    if (!content) throw DataError("There is no service record at " + file.string());
    if (!VariableOf(All().local->state.record).Set(ReadJson(ToText(*content))))
        throw DataError("The service record " + file.string() + " is ill-formed");
}
}  // namespace

Services& Services::Get() {
    if (!All().local) {
        CreateStandIns();
        if (const auto file = StartOption("services"); file && !file->empty())
            LogExceptions([&] { ReadRecord(*file); });
    }
    return All().local->services;
}

LocalServices& Services::UseLocal() {
    CreateStandIns();
    return All().local->state.record;
}

void Services::SetDatePicker(DatePicker picker) { All().picker = std::move(picker); }
void Services::UseDesktop() { All().hasDesktop = true; }
void Services::RunHidden() {
    if (const std::shared_ptr<Local> local = All().local) local->state.onRun();
}
