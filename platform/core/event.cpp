#include "core/event.h"

#include <algorithm>

#include "core/sending.h"

// -- one callback
AnyCallback::AnyCallback(Tracked* owner, Bare isBare, std::shared_ptr<void> function)
    : m_owner(owner), m_isFree(!owner), m_isBare(isBare), m_function(std::move(function)) {}
AnyCallback::AnyCallback(const AnyCallback&) = default;
AnyCallback::AnyCallback(AnyCallback&&) noexcept = default;
AnyCallback::~AnyCallback() = default;

AnyCallback& AnyCallback::operator=(AnyCallback other) noexcept {
    std::swap(m_owner.m_block, other.m_owner.m_block);
    std::swap(m_isFree, other.m_isFree);
    std::swap(m_isBare, other.m_isBare);
    std::swap(m_operation, other.m_operation);
    m_function.swap(other.m_function);
    m_sending.swap(other.m_sending);
    return *this;
}

AnyCallback::operator bool() const {
    if (m_sending) return bool(m_sending->target);
    return (m_operation || m_function) && (m_isFree || m_owner);
}

bool AnyCallback::operator==(const AnyCallback& other) const {
    return m_owner.Target() == other.m_owner.Target() && m_operation == other.m_operation &&
           m_function == other.m_function && m_sending == other.m_sending;
}

// The receiver may drop the event, and with it this entry.
static void Send(const std::shared_ptr<Sending> one) {
    const Value argument = one->argument;
    one->target->Receive(one->call, {&argument, size_t(argument ? 1 : 0)});
}

__attribute__((no_sanitize("vptr"))) void AnyCallback::CallBare() const {
    if (m_sending)
        Send(m_sending);
    else if (const auto function = m_function)
        (*static_cast<std::function<void()>*>(function.get()))();
    else
        (m_owner.Target()->*m_operation)();
}

// -- the subscribers of an event
struct AnyEvent::List {
    std::vector<AnyCallback> all;  // ended ones stay until there is need for room, or the raises are over
    int raises = 0;                // that walk along it now: nobody may move up

    void Drop(size_t index) {
        const AnyCallback dropped = std::exchange(all[index], {});  // what it holds may change this event as it ends
        if (!raises) all.erase(all.begin() + long(index));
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
    if (old && old->raises)
        for (size_t i = 0; i < old->all.size(); ++i) old->all[i] = {};
}

AnyEvent::operator bool() const { return m_list && std::ranges::any_of(m_list->all, &AnyCallback::operator bool); }

void AnyEvent::AddOne(AnyCallback one) {
    if (!m_list) m_list = std::make_shared<List>();
    auto& all = m_list->all;
    if (all.size() == all.capacity() && !m_list->raises)
        std::erase_if(all, [](const AnyCallback& old) { return !old; });
    all.push_back(std::move(one));
}

void AnyEvent::RemoveOne(const AnyCallback& one) {
    if (!m_list) return;
    const auto& all = m_list->all;
    const auto last = std::find(all.rbegin(), all.rend(), one);
    if (last != all.rend()) m_list->Drop(size_t(all.rend() - last) - 1);
}

void AnyEvent::AddSending(std::shared_ptr<Sending> one) {
    AnyCallback entry;
    entry.m_isBare = true;
    entry.m_sending = std::move(one);
    AddOne(std::move(entry));
}

std::vector<std::shared_ptr<Sending>> AnyEvent::Sendings() const {
    std::vector<std::shared_ptr<Sending>> out;
    if (m_list)
        for (const AnyCallback& one : m_list->all)
            if (one.m_sending) out.push_back(one.m_sending);
    return out;
}

void AnyEvent::ClearSendings() {
    if (!m_list) return;
    for (size_t i = m_list->all.size(); i-- > 0;)
        if (m_list->all[i].m_sending) m_list->Drop(i);
}

// -- raising it
AnyEvent::Raise::Raise(std::shared_ptr<List> list) : m_list(std::move(list)), m_end(m_list->all.size()) {
    ++m_list->raises;
}
AnyEvent::Raise::~Raise() { --m_list->raises; }

const AnyCallback* AnyEvent::Raise::Next() {
    while (m_at < m_end) {
        const AnyCallback& one = m_list->all[m_at++];
        if (one) return &one;
    }
    return nullptr;
}
