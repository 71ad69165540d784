#include "services/service_state.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>

#include "core/log.h"
#include "core/text.h"
#include "io/files.h"
#include "io/json.h"

static Path MemoryFile() { return Places::Get().saved / "services.json"; }

ServiceState::ServiceState() {
    const auto content = Files::Read(MemoryFile());
    if (content && !VariableOf(memory).Set(TryReadJson(ToText(*content))))
        Log(ELog::Error, "What the services kept is damaged");
}

bool ServiceState::Save() {
    const bool isKept = Files::ReplacePrivate(MemoryFile(), AsBytes(WriteJson(VariableOf(memory).Get())));
    if (!isKept) Log(ELog::Warning, "What the services keep ends with the program");
    return isKept;
}

Script& LocalServices::On(std::string_view operation) {
    for (Script& one : scripts)
        if (one.operation == operation) return one;
    return scripts.emplace_back(Script{std::string(operation)});
}

Script* ServiceState::Find(std::string_view operation) {
    for (Script& one : record.scripts)
        if (one.operation == operation) return &one;
    return nullptr;
}

// Without a script a service behaves as on a machine that does not have it.
static Outcome Unscripted(std::string_view operation) {
    for (const auto one :
         {"store.Initialise", "store.Buy", "adverts.Show", "gameServices.SignIn", "notifications.Token"})
        if (one == operation) return Outcome::Failed;
    for (const auto one : {"social.Login", "social.RefreshToken", "social.Show", "handset.PickDate"})
        if (one == operation) return Outcome::Cancelled;
    return Outcome::Success;
}

Outcome ServiceState::Decide(std::string_view operation) {
    Script* script = Find(operation);
    if (!script) return Unscripted(operation);
    if (script->next.empty()) return script->otherwise;
    const Outcome outcome = script->next.front();
    script->next.erase(script->next.begin());
    return outcome;
}

void ServiceState::Answer(std::string_view operation, std::function<void(Outcome)> answer) {
    const Script* script = Find(operation);
    const std::chrono::duration<float> delay{script ? script->delaySeconds : 0};
    const Outcome outcome = Decide(operation);
    m_due.push_back({Clock::now() + std::chrono::duration_cast<Clock::duration>(delay),
                     [answer = std::move(answer), outcome] { answer(outcome); }});
}

static bool IsInstalled(const std::string& program) {
    const char* path = std::getenv("PATH");
    const std::vector<std::string> folders = Split(path ? path : "", ":");
    return std::ranges::any_of(folders,
                               [&](const std::string& one) { return !access((Path(one) / program).c_str(), X_OK); });
}

// `setsid -f` leaves the program on its own and returns at once, whether there is one or not.
bool ServiceState::RunApart(std::vector<std::string> words) {
    if (!IsInstalled(words.front())) return false;
    words.insert(words.begin(), {"setsid", "-f"});
    std::vector<char*> arguments;
    for (std::string& one : words) arguments.push_back(one.data());
    arguments.push_back(nullptr);
    pid_t child = 0;
    int result = 0;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return false;
    return waitpid(child, &result, 0) == child && result == 0;
}

void ServiceState::Run() {
    everyRun();
    const auto isDue = [now = Clock::now()](const Due& one) { return one.time <= now; };
    const auto later = std::stable_partition(m_due.begin(), m_due.end(), isDue);
    const std::vector<Due> due(std::make_move_iterator(m_due.begin()), std::make_move_iterator(later));
    m_due.erase(m_due.begin(), later);
    for (const Due& one : due) LogExceptions(one.answer);  // these may ask again
}
