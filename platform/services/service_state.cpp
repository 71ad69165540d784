/*
 * Simulates the answers of outside services and keeps the data they save between runs. A call to
 * AnswerLater picks its outcome from a script, or from the defaults if there is none, and queues
 * the answer by due time. Run later takes out the answers that are due and calls them, so none
 * arrives inside the call that asked for it. StartProgram uses none of this state and launches
 * desktop programs.
 */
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

static Path StateFile() { return DataFolders::Get().saved / "services.json"; }

// A file that can't be read leaves savedData at its defaults without a message, as on a first
// start. The error is logged when there is content that doesn't parse.
ServiceState::ServiceState() {
    const auto content = Files::Read(StateFile());
    if (content && !VariableOf(savedData).Set(TryReadJson(ToText(*content))))
        Log(ELog::Error, "The saved service data is damaged");
}

bool ServiceState::Save() {
    const bool isSaved = Files::ReplacePrivate(StateFile(), AsBytes(WriteJson(VariableOf(savedData).Get())));
    if (!isSaved) Log(ELog::Warning, "Service data could not be saved and will be lost on exit");
    return isSaved;
}

// Asking for an operation creates its script if it has none. From then on NextOutcome uses that
// script instead of DefaultOutcome, even if the caller changes nothing in it.
OutcomeScript& LocalServices::On(std::string_view operation) {
    for (OutcomeScript& script : scripts)
        if (script.operation == operation) return script;
    return scripts.emplace_back(OutcomeScript{std::string(operation)});
}

OutcomeScript* ServiceState::FindScript(std::string_view operation) {
    for (OutcomeScript& script : localServices.scripts)
        if (script.operation == operation) return &script;
    return nullptr;
}

// Returns the outcome of an operation that has no script.
static Outcome DefaultOutcome(std::string_view operation) {
    for (const auto failingOperation :
         {"store.Initialise", "store.Buy", "adverts.Show", "gameServices.SignIn", "notifications.Token"})
        if (failingOperation == operation) return Outcome::Failed;
    for (const auto cancelledOperation : {"social.Login", "social.RefreshToken", "social.Show", "handset.PickDate"})
        if (cancelledOperation == operation) return Outcome::Cancelled;
    return Outcome::Success;
}

Outcome ServiceState::NextOutcome(std::string_view operation) {
    OutcomeScript* script = FindScript(operation);
    if (!script) return DefaultOutcome(operation);
    // With `next` = {Failed, Success} and `otherwise` = Cancelled, three calls give Failed,
    // Success and Cancelled, and later calls stay Cancelled.
    if (script->next.empty()) return script->otherwise;
    const Outcome outcome = script->next.front();
    script->next.erase(script->next.begin());
    return outcome;
}

void ServiceState::AnswerLater(std::string_view operation, std::function<void(Outcome)> answer) {
    const OutcomeScript* script = FindScript(operation);
    const std::chrono::duration<float> delay{script ? script->delaySeconds : 0};
    const Outcome outcome = NextOutcome(operation);
    const Clock::time_point time = Clock::now() + std::chrono::duration_cast<Clock::duration>(delay);
    // upper_bound inserts behind entries of equal time, so answers due together keep the order of
    // their calls.
    m_delayedAnswers.insert(std::ranges::upper_bound(m_delayedAnswers, time, {}, &DelayedAnswer::time),
                            {time, [answer = std::move(answer), outcome] { answer(outcome); }});
}

static bool IsInstalled(const std::string& program) {
    const char* path = std::getenv("PATH");
    const std::vector<std::string> folders = Split(path ? path : "", ":");
    return std::ranges::any_of(
        folders, [&](const std::string& folder) { return !access((Path(folder) / program).c_str(), X_OK); });
}

// `setsid -f` detaches the program. It succeeds even if the program doesn't exist, so IsInstalled checks that first.
bool ServiceState::StartProgram(std::vector<std::string> command) {
    // The command must not be empty. This test has to come before the insertion below, which makes
    // `setsid` the first element.
    if (!IsInstalled(command.front())) return false;
    command.insert(command.begin(), {"setsid", "-f"});
    std::vector<char*> arguments;
    // These pointers lead into the strings of `command`, which must stay unchanged until the
    // program has been spawned.
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t child = 0;
    int exitStatus = 0;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return false;
    return waitpid(child, &exitStatus, 0) == child && exitStatus == 0;
}

void ServiceState::Run() {
    updateNotifications();
    const auto dueEnd = std::ranges::upper_bound(m_delayedAnswers, Clock::now(), {}, &DelayedAnswer::time);
    // Due answers leave the queue before the first one is called, because a handler that calls
    // AnswerLater would invalidate iterators into it.
    const std::vector<DelayedAnswer> dueAnswers(std::make_move_iterator(m_delayedAnswers.begin()),
                                                std::make_move_iterator(dueEnd));
    m_delayedAnswers.erase(m_delayedAnswers.begin(), dueEnd);
    for (const DelayedAnswer& entry : dueAnswers) LogExceptions(entry.answer);  // handlers may add to m_delayedAnswers
}
