/*
 * Keeps what the services remember in a JSON file and answers their operations from scripts.
 * Answer chooses an outcome at once but queues the callback with its due time, and Run later calls
 * those that are due. Callers therefore never get an answer from inside their own request.
 */
#include "services/desk.h"

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"

static Path MemoryFile() { return Places::Get().saved / "services.json"; }

Desk::Desk() {
    // A file that can't be read leaves the memory at its initial state without a message; content
    // that doesn't fit is logged.
    const auto content = Files::Read(MemoryFile());
    if (content && !VariableOf(memory).Set(TryReadJson(ToText(*content))))
        Log(ELog::Error, "What the services kept is damaged");
}

void Desk::Save() {
    if (!Files::ReplacePrivate(MemoryFile(), AsBytes(WriteJson(VariableOf(memory).Get()))))
        Log(ELog::Warning, "What the services keep ends with the program");
}

Script& LocalServices::On(std::string_view operation) {
    for (Script& one : scripts)
        if (one.operation == operation) return one;
    // Adding an element may move the others, so references from earlier calls may not be used
    // after this.
    return scripts.emplace_back(Script{std::string(operation)});
}

Script* Desk::Find(std::string_view operation) {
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

void Desk::Answer(std::string_view operation, std::function<void(Outcome)> answer) {
    Outcome outcome = Unscripted(operation);
    std::chrono::duration<float> delay{0};
    if (Script* script = Find(operation)) {
        outcome = script->otherwise;
        delay = std::chrono::duration<float>(script->delaySeconds);
        // With next = {Cancelled, Success} and otherwise = Failed, the first call gets Cancelled,
        // the second Success and later ones Failed.
        if (!script->next.empty()) {
            outcome = script->next.front();
            script->next.erase(script->next.begin());
        }
    }
    m_due.push_back({Clock::now() + std::chrono::duration_cast<Clock::duration>(delay),
                     [answer = std::move(answer), outcome] { answer(outcome); }});
}

void Desk::Run() {
    everyRun();
    // The time is taken after everyRun, so an undelayed answer that it queues is due in this same
    // run.
    const auto isDue = [now = Clock::now()](const Due& one) { return one.time <= now; };
    const auto later = std::stable_partition(m_due.begin(), m_due.end(), isDue);
    // The due entries leave the queue before any is called, because a callback may add to m_due
    // and invalidate its iterators. What it adds waits for the next Run, even without a delay. The
    // stable partition keeps the order of the requests.
    const std::vector<Due> due(std::make_move_iterator(m_due.begin()), std::make_move_iterator(later));
    m_due.erase(m_due.begin(), later);
    for (const Due& one : due) Guard(one.answer);  // these may ask again
}
