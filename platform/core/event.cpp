/*
 * Keeps ordered lists of handlers, which may change or destroy the event while it is running them.
 * The event shares its list with each running Dispatch, so the list outlives an event that a
 * handler destroys. While the list counts a running dispatch, a removed entry is only blanked, so
 * that indices stay valid; otherwise it is erased. Next() skips blank and expired entries and
 * hands the others to the call operator in the header.
 */
#include "core/event.h"

#include <algorithm>

#include "core/configured_call.h"

// -- callbacks
AnyCallback::AnyCallback(Tracked* owner, NoArguments hasNoArguments, std::shared_ptr<void> function)
    : m_owner(owner), m_isUnowned(!owner), m_hasNoArguments(hasNoArguments), m_function(std::move(function)) {}
AnyCallback::AnyCallback(const AnyCallback&) = default;
AnyCallback::AnyCallback(AnyCallback&&) noexcept = default;
AnyCallback::~AnyCallback() = default;

AnyCallback& AnyCallback::operator=(AnyCallback other) noexcept {
    std::swap(m_owner.m_block, other.m_owner.m_block);
    std::swap(m_isUnowned, other.m_isUnowned);
    std::swap(m_hasNoArguments, other.m_hasNoArguments);
    std::swap(m_operation, other.m_operation);
    m_function.swap(other.m_function);
    m_configuredCall.swap(other.m_configuredCall);
    return *this;
}

// A configured call depends on its target alone, as it has no owner. A member function with a null
// owner counts as empty: only the constructor that takes a function sets m_isUnowned.
AnyCallback::operator bool() const {
    if (m_configuredCall) return bool(m_configuredCall->target);
    return (m_operation || m_function) && (m_isUnowned || m_owner);
}

bool AnyCallback::operator==(const AnyCallback& other) const {
    return m_owner.Target() == other.m_owner.Target() && m_operation == other.m_operation &&
           m_function == other.m_function && m_configuredCall == other.m_configuredCall;
}

// Takes a copy of the pointer: the target may destroy the event that holds the call.
static void Invoke(const std::shared_ptr<ConfiguredCall> call) {
    const Value argument = call->argument;
    call->target->Receive(call->call, {&argument, size_t(argument ? 1 : 0)});
}

// Needs a callback that tests true, because neither the target nor the owner is checked here. The
// local copy of the function keeps it alive if the handler removes itself.
__attribute__((no_sanitize("vptr"))) void AnyCallback::CallWithoutArguments() const {
    if (m_configuredCall)
        Invoke(m_configuredCall);
    else if (const auto function = m_function)
        (*static_cast<std::function<void()>*>(function.get()))();
    else
        (m_owner.Target()->*m_operation)();
}

// -- the subscribers of an event
struct AnyEvent::List {
    std::vector<AnyCallback> entries;  // expired entries are only erased when the vector would grow
    int runningDispatches = 0;         // while it isn't 0, entries keep their indices

    // The entry is blanked, and erased if possible, before droppedCallback is destroyed at the
    // end, so a destructor that changes the event can't make `index` stale.
    void Drop(size_t index) {
        const AnyCallback droppedCallback = std::exchange(entries[index], {});  // its destructor may change this event
        if (!runningDispatches) entries.erase(entries.begin() + long(index));
    }
};

AnyEvent::AnyEvent() = default;
AnyEvent::AnyEvent(AnyEvent&&) noexcept = default;
AnyEvent::~AnyEvent() = default;

AnyEvent::AnyEvent(const AnyEvent& other) {
    if (!other) return;
    m_list = std::make_shared<List>();
    std::ranges::copy_if(other.m_list->entries, std::back_inserter(m_list->entries), &AnyCallback::operator bool);
}

AnyEvent& AnyEvent::operator=(AnyEvent other) noexcept {
    Clear();
    m_list.swap(other.m_list);
    return *this;
}

// m_list is emptied first, so that a handler added by a destructor goes into a new list. A running
// dispatch still holds the old list, and blanking its entries keeps it from calling the rest.
void AnyEvent::Clear() {
    const std::shared_ptr<List> oldList = std::exchange(m_list, nullptr);
    if (oldList && oldList->runningDispatches)
        for (size_t i = 0; i < oldList->entries.size(); ++i) oldList->entries[i] = {};
}

AnyEvent::operator bool() const { return m_list && std::ranges::any_of(m_list->entries, &AnyCallback::operator bool); }

void AnyEvent::AddCallback(AnyCallback callback) {
    if (!m_list) m_list = std::make_shared<List>();
    auto& entries = m_list->entries;
    // Expired entries are swept only when the vector is full. With 4 entries in a capacity of 4,
    // one of them expired, the sweep leaves 3 and the new one fits without a reallocation.
    if (entries.size() == entries.capacity() && !m_list->runningDispatches)
        std::erase_if(entries, [](const AnyCallback& entry) { return !entry; });
    entries.push_back(std::move(callback));
}

void AnyEvent::RemoveCallback(const AnyCallback& callback) {
    if (!m_list) return;
    const auto& entries = m_list->entries;
    const auto found = std::find(entries.rbegin(), entries.rend(), callback);
    // The distance to rend() counts from the front: for the last of 3 entries it is 3, which gives
    // index 2.
    if (found != entries.rend()) m_list->Drop(size_t(entries.rend() - found) - 1);
}

void AnyEvent::AddConfiguredCall(std::shared_ptr<ConfiguredCall> call) {
    AnyCallback entry;
    entry.m_hasNoArguments = true;
    entry.m_configuredCall = std::move(call);
    AddCallback(std::move(entry));
}

std::vector<std::shared_ptr<ConfiguredCall>> AnyEvent::ConfiguredCalls() const {
    std::vector<std::shared_ptr<ConfiguredCall>> out;
    if (m_list)
        for (const AnyCallback& callback : m_list->entries)
            if (callback.m_configuredCall) out.push_back(callback.m_configuredCall);
    return out;
}

void AnyEvent::ClearConfiguredCalls() {
    if (!m_list) return;
    // Goes backwards, because erasing an entry moves the later ones down.
    for (size_t i = m_list->entries.size(); i-- > 0;)
        if (m_list->entries[i].m_configuredCall) m_list->Drop(i);
}

// -- dispatch
AnyEvent::Dispatch::Dispatch(std::shared_ptr<List> list) : m_list(std::move(list)), m_end(m_list->entries.size()) {
    ++m_list->runningDispatches;
}
AnyEvent::Dispatch::~Dispatch() { --m_list->runningDispatches; }

const AnyCallback* AnyEvent::Dispatch::Next() {
    while (m_nextIndex < m_end) {
        const AnyCallback& callback = m_list->entries[m_nextIndex++];
        if (callback) return &callback;
    }
    return nullptr;
}
