#include "core/event.h"
#include "core/type.h"
AnyCallback::AnyCallback(Tracked* owner, std::shared_ptr<void> function)
    : m_owner(owner), m_isFree(!owner), m_function(std::move(function)) {}
AnyCallback::AnyCallback(const AnyCallback&) = default;
AnyCallback::AnyCallback(AnyCallback&&) noexcept = default;
AnyCallback& AnyCallback::operator=(AnyCallback o) noexcept {
    std::swap(m_owner.m_block, o.m_owner.m_block);
    std::swap(m_isFree, o.m_isFree);
    std::swap(m_operation, o.m_operation);
    m_function.swap(o.m_function);
    m_sending.swap(o.m_sending);
    return *this;
}
AnyCallback::~AnyCallback() = default;
bool AnyCallback::operator==(const AnyCallback& o) const {
    return m_owner == o.m_owner && m_operation == o.m_operation && m_function == o.m_function &&
           m_sending == o.m_sending;
}
AnyEvent::AnyEvent() = default;
AnyEvent::AnyEvent(const AnyEvent&) = default;
AnyEvent& AnyEvent::operator=(const AnyEvent&) = default;
AnyEvent::~AnyEvent() = default;
void AnyEvent::Clear() { m_list.reset(); }
AnyEvent::operator bool() const {
    if (m_list)
        for (auto& one : *m_list)
            if (one) return true;
    return false;
}
void AnyEvent::AddOne(AnyCallback one) { Own().push_back(std::move(one)); }
void AnyEvent::RemoveOne(const AnyCallback& one) {
    if (!m_list) return;
    auto& list = Own();
    for (size_t i = list.size(); i-- > 0;)
        if (list[i] == one) {
            list.erase(list.begin() + long(i));
            return;
        }
}
AnyEvent::List& AnyEvent::Own() {
    if (!m_list)
        m_list = std::make_shared<List>();
    else if (m_list.use_count() > 1) {
        auto fresh = std::make_shared<List>();
        for (auto& one : *m_list)
            if (one) fresh->push_back(one);
        m_list = fresh;
    }
    return *m_list;
}
void AnyEvent::AddSending(std::shared_ptr<Sending> one) {
    AnyCallback c;
    c.m_isFree = true;
    c.m_sending = std::move(one);
    AddOne(std::move(c));
}
std::vector<std::shared_ptr<Sending>> AnyEvent::Sendings() const {
    std::vector<std::shared_ptr<Sending>> out;
    if (m_list)
        for (auto& c : *m_list)
            if (c.m_sending) out.push_back(c.m_sending);
    return out;
}
void Send(const Sending& one) {
    if (Ref<Tracked> t = one.target)
        t->Receive(one.call, one.argument ? std::span(&one.argument, 1) : std::span<const Value>());
}
