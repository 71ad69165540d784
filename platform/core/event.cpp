#include "core/event.h"

#include <algorithm>

#include "core/configured_call.h"

// -- callbacks
AnyCallback::AnyCallback(Tracked* owner, Bare isBare, std::shared_ptr<void> function)
    : m_owner(owner), m_isUnowned(!owner), m_isBare(isBare), m_function(std::move(function)) {}
AnyCallback::AnyCallback(const AnyCallback&) = default;
AnyCallback::AnyCallback(AnyCallback&&) noexcept = default;
AnyCallback::~AnyCallback() = default;

AnyCallback& AnyCallback::operator=(AnyCallback other) noexcept {
    std::swap(m_owner.m_block, other.m_owner.m_block);
    std::swap(m_isUnowned, other.m_isUnowned);
    std::swap(m_isBare, other.m_isBare);
    std::swap(m_operation, other.m_operation);
    m_function.swap(other.m_function);
    m_configured.swap(other.m_configured);
    return *this;
}

AnyCallback::operator bool() const {
    if (m_configured) return bool(m_configured->target);
    return (m_operation || m_function) && (m_isUnowned || m_owner);
}

bool AnyCallback::operator==(const AnyCallback& other) const {
    return m_owner.Target() == other.m_owner.Target() && m_operation == other.m_operation &&
           m_function == other.m_function && m_configured == other.m_configured;
}

// Takes a copy of the pointer: the target may destroy the event that holds the call.
static void Invoke(const std::shared_ptr<ConfiguredCall> call) {
    const Value argument = call->argument;
    call->target->Receive(call->call, {&argument, size_t(argument ? 1 : 0)});
}

__attribute__((no_sanitize("vptr"))) void AnyCallback::CallBare() const {
    if (m_configured)
        Invoke(m_configured);
    else if (const auto function = m_function)
        (*static_cast<std::function<void()>*>(function.get()))();
    else
        (m_owner.Target()->*m_operation)();
}

// -- the subscribers of an event
struct AnyEvent::List {
    std::vector<AnyCallback> all;  // expired entries are only erased when the vector would grow
    int dispatches = 0;            // number of running dispatches; meanwhile, entries keep their indices

    void Drop(size_t index) {
        const AnyCallback dropped = std::exchange(all[index], {});  // its destructor may change this event
        if (!dispatches) all.erase(all.begin() + long(index));
    }
};

AnyEvent::AnyEvent() = default;
AnyEvent::AnyEvent(AnyEvent&&) noexcept = default;
AnyEvent::~AnyEvent() = default;

AnyEvent::AnyEvent(const AnyEvent& other) {
    if (!other) return;
    m_list = std::make_shared<List>();
    std::ranges::copy_if(other.m_list->all, std::back_inserter(m_list->all), &AnyCallback::operator bool);
}

AnyEvent& AnyEvent::operator=(AnyEvent other) noexcept {
    Clear();
    m_list.swap(other.m_list);
    return *this;
}

void AnyEvent::Clear() {
    const std::shared_ptr<List> old = std::exchange(m_list, nullptr);
    if (old && old->dispatches)
        for (size_t i = 0; i < old->all.size(); ++i) old->all[i] = {};
}

AnyEvent::operator bool() const { return m_list && std::ranges::any_of(m_list->all, &AnyCallback::operator bool); }

void AnyEvent::AddCallback(AnyCallback callback) {
    if (!m_list) m_list = std::make_shared<List>();
    auto& all = m_list->all;
    if (all.size() == all.capacity() && !m_list->dispatches)
        std::erase_if(all, [](const AnyCallback& old) { return !old; });
    all.push_back(std::move(callback));
}

void AnyEvent::RemoveCallback(const AnyCallback& callback) {
    if (!m_list) return;
    const auto& all = m_list->all;
    const auto last = std::find(all.rbegin(), all.rend(), callback);
    if (last != all.rend()) m_list->Drop(size_t(all.rend() - last) - 1);
}

void AnyEvent::AddConfiguredCall(std::shared_ptr<ConfiguredCall> call) {
    AnyCallback entry;
    entry.m_isBare = true;
    entry.m_configured = std::move(call);
    AddCallback(std::move(entry));
}

std::vector<std::shared_ptr<ConfiguredCall>> AnyEvent::ConfiguredCalls() const {
    std::vector<std::shared_ptr<ConfiguredCall>> out;
    if (m_list)
        for (const AnyCallback& callback : m_list->all)
            if (callback.m_configured) out.push_back(callback.m_configured);
    return out;
}

void AnyEvent::ClearConfiguredCalls() {
    if (!m_list) return;
    for (size_t i = m_list->all.size(); i-- > 0;)
        if (m_list->all[i].m_configured) m_list->Drop(i);
}

// -- dispatch
AnyEvent::Dispatch::Dispatch(std::shared_ptr<List> list) : m_list(std::move(list)), m_end(m_list->all.size()) {
    ++m_list->dispatches;
}
AnyEvent::Dispatch::~Dispatch() { --m_list->dispatches; }

const AnyCallback* AnyEvent::Dispatch::Next() {
    while (m_at < m_end) {
        const AnyCallback& callback = m_list->all[m_at++];
        if (callback) return &callback;
    }
    return nullptr;
}
