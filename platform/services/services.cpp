#include "services/services.h"

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"
#include "io/start_option.h"
#include "services/service_state.h"

namespace {
struct Local {
    ServiceState desk;  // ends after those who sit at it
    Services services;
};
struct State {
    std::shared_ptr<Local> local;
    Services::DatePicker picker;
    bool hasDesktop = false;
};
State& All() {
    static State& one = *new State;  // screens may still unsubscribe while the program ends
    return one;
}

void Begin() {
    static const bool s_isRunning = [] {
        MainThreadQueue::OnRun([] {
            if (const std::shared_ptr<Local> now = All().local) now->desk.Run();  // a handler may start fresh ones
        });
        return true;
    }();
    (void)s_isRunning;
    const auto local = std::make_shared<Local>();
    local->services.store = MakeLocalStore(local->desk);
    local->services.social = MakeLocalSocialNetwork(local->desk);
    local->services.adverts = MakeLocalAdverts(local->desk);
    local->services.attribution = MakeLocalAttribution(local->desk);
    local->services.gameServices = MakeLocalGameServices(local->desk);
    local->services.notifications = MakeLocalNotifications(local->desk, All().hasDesktop);
    local->services.handset = MakeLocalHandset(local->desk, All().picker, All().hasDesktop);
    All().local = local;
}

void ReadRecord(const Path& file) {
    const auto content = Files::Read(file);
    if (!content) throw DataError("There is no record of services at " + file.string());
    if (!VariableOf(All().local->desk.record).Set(ReadJson(ToText(*content))))
        throw DataError("The record of services " + file.string() + " is ill-formed");
}
}  // namespace

Services& Services::Get() {
    if (!All().local) {
        Begin();
        if (const auto file = StartOption("services"); file && !file->empty())
            LogExceptions([&] { ReadRecord(*file); });
    }
    return All().local->services;
}

LocalServices& Services::UseLocal() {
    Begin();
    return All().local->desk.record;
}

void Services::SetDatePicker(DatePicker picker) { All().picker = std::move(picker); }
void Services::UseDesktop() { All().hasDesktop = true; }
void Services::RunHidden() {
    if (const std::shared_ptr<Local> now = All().local) now->desk.everyRun();
}
