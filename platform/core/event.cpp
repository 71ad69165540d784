#include "core/event.h"

#include "core/type.h"

// -- one callback
AnyCallback::AnyCallback(Tracked* owner, std::shared_ptr<void> function)
    : m_owner(owner), m_isFree(!owner), m_function(std::move(function)) {}
AnyCallback::AnyCallback(const AnyCallback&) = default;
AnyCallback::AnyCallback(AnyCallback&&) noexcept = default;
AnyCallback::~AnyCallback() = default;

AnyCallback& AnyCallback::operator=(AnyCallback other) noexcept {
    std::swap(m_owner.m_block, other.m_owner.m_block);
    std::swap(m_isFree, other.m_isFree);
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
    return m_owner == other.m_owner && m_operation == other.m_operation && m_function == other.m_function &&
           m_sending == other.m_sending;
}

void Send(const Sending& one) {
    const Ref<Tracked> target = one.target;
    const Value argument = one.argument;  // the receiver may drop the event, and with it this entry
    if (target) target->Receive(one.call, {&argument, size_t(argument ? 1 : 0)});
}

// -- the subscribers of an event
AnyEvent::AnyEvent() = default;
AnyEvent::AnyEvent(const AnyEvent&) = default;
AnyEvent& AnyEvent::operator=(const AnyEvent&) = default;
AnyEvent::~AnyEvent() = default;

void AnyEvent::Clear() { m_list.reset(); }

AnyEvent::operator bool() const {
    return m_list && std::any_of(m_list->begin(), m_list->end(), [](const AnyCallback& one) { return bool(one); });
}

void AnyEvent::AddOne(AnyCallback one) {
    List& list = Own();
    if (list.size() == list.capacity()) std::erase_if(list, [](const AnyCallback& old) { return !old; });
    list.push_back(std::move(one));
}

void AnyEvent::RemoveOne(const AnyCallback& one) {
    if (!m_list) return;
    List& list = Own();
    const auto last = std::find(list.rbegin(), list.rend(), one);
    if (last != list.rend()) list.erase(std::next(last).base());
}

AnyEvent::List& AnyEvent::Own() {
    if (!m_list)
        m_list = std::make_shared<List>();
    else if (m_list.use_count() > 1) {
        auto fresh = std::make_shared<List>();
        fresh->reserve(m_list->size() + 1);
        std::copy_if(m_list->begin(), m_list->end(), std::back_inserter(*fresh),
                     [](const AnyCallback& one) { return bool(one); });
        m_list = std::move(fresh);
    }
    return *m_list;
}

void AnyEvent::AddSending(std::shared_ptr<Sending> one) {
    AnyCallback entry;
    entry.m_sending = std::move(one);
    AddOne(std::move(entry));
}

std::vector<std::shared_ptr<Sending>> AnyEvent::Sendings() const {
    std::vector<std::shared_ptr<Sending>> out;
    if (m_list)
        for (const AnyCallback& one : *m_list)
            if (one.m_sending) out.push_back(one.m_sending);
    return out;
}

void AnyEvent::ClearSendings() {
    if (m_list) std::erase_if(Own(), [](const AnyCallback& one) { return bool(one.m_sending); });
}
