// Callbacks that know their owner, and events that keep them in order.
// A subscriber is an operation of its owner, or a lambda with one, and ends with the owner. What outlives a call is
// kept as a Callback, never as a bare function that holds `this`.
#pragma once
#include <bit>
#include <functional>
#include <memory>
#include <vector>

#include "core/ref.h"

using AnyOperation = void (Tracked::*)();
struct Sending;  // what a template has filled in: target, operation, argument
void Send(const Sending& one);
void LogCaught() noexcept;  // of core/log.h

// All that does not depend on the arguments, compiled once.
class AnyCallback {
public:
    AnyCallback() = default;
    AnyCallback(Tracked* owner, AnyOperation operation) : m_owner(owner), m_operation(operation) {}
    AnyCallback(Tracked* owner, std::shared_ptr<void> function);
    AnyCallback(const AnyCallback&);
    AnyCallback(AnyCallback&&) noexcept;
    AnyCallback& operator=(AnyCallback) noexcept;
    ~AnyCallback();
    explicit operator bool() const;  // a call would reach somebody
    bool operator==(const AnyCallback& other) const;

protected:
    friend class AnyEvent;
    Ref<Tracked> m_owner;
    bool m_isFree = false;  // has no owner who could end
    AnyOperation m_operation = nullptr;
    std::shared_ptr<void> m_function;
    std::shared_ptr<Sending> m_sending;
};

class AnyEvent {
public:
    AnyEvent();
    AnyEvent(const AnyEvent&);
    AnyEvent& operator=(const AnyEvent&);
    ~AnyEvent();
    void Clear();
    explicit operator bool() const;  // has a living subscriber

    void AddSending(std::shared_ptr<Sending> one);
    std::vector<std::shared_ptr<Sending>> Sendings() const;
    void ClearSendings();

protected:
    using List = std::vector<AnyCallback>;
    void AddOne(AnyCallback one);
    void RemoveOne(const AnyCallback& one);
    List& Own();
    std::shared_ptr<List> m_list;  // a raise shares it; a change meanwhile makes a new one
};

template <class... Args>
class Callback : public AnyCallback {
public:
    using Function = std::function<void(Args...)>;
    Callback() = default;
    template <class T, class B>
    requires std::is_base_of_v<B, T> Callback(T* owner, void (B::*operation)(Args...))
        : AnyCallback(owner, std::bit_cast<AnyOperation>(static_cast<void (Tracked::*)(Args...)>(
                                 static_cast<void (T::*)(Args...)>(operation)))) {}
    Callback(Tracked* owner, Function function)  // an owner of nullptr never ends
        : AnyCallback(owner, function ? std::make_shared<Function>(std::move(function)) : nullptr) {}
    // The operation may come from the owner's second base, which the sanitizer takes for a wrong object.
    [[gnu::no_sanitize("vptr")]] void operator()(Args... args) const {
        if (!*this) return;
        if (m_sending)
            Send(*m_sending);
        else if (const auto function = m_function)  // it may replace this callback
            (*static_cast<Function*>(function.get()))(args...);
        else
            (m_owner.Target()->*std::bit_cast<void (Tracked::*)(Args...)>(m_operation))(args...);
    }
};

template <class... Args>
class Event : public AnyEvent {
public:
    using One = Callback<Args...>;
    void Add(One one) { AddOne(std::move(one)); }
    void Remove(const One& one) { RemoveOne(one); }  // the one added last. A lambda only by the Callback that was added
    // Replaces all, also what a layout has filled in.
    void Set(One only) {
        Clear();
        AddOne(std::move(only));
    }
    template <class T, class B>
    requires std::is_base_of_v<B, T>
    void Add(T* owner, void (B::*op)(Args...)) { AddOne(One(owner, op)); }
    template <class T, class B>
    requires std::is_base_of_v<B, T>
    void Remove(T* owner, void (B::*op)(Args...)) { RemoveOne(One(owner, op)); }
    template <class T, class B>
    requires std::is_base_of_v<B, T>
    void Set(T* owner, void (B::*op)(Args...)) {
        Clear();
        AddOne(One(owner, op));
    }
    void Add(Tracked* owner, typename One::Function function) { AddOne(One(owner, std::move(function))); }
    void Set(Tracked* owner, typename One::Function function) {
        Clear();
        AddOne(One(owner, std::move(function)));
    }
    // Handlers may change or destroy the event, close its screen, destroy each other. One that throws is reported, and
    // the next ones hear all the same.
    void operator()(Args... args) const {
        const std::shared_ptr<List> list = m_list;
        if (!list) return;
        for (const AnyCallback& one : *list) try {
                static_cast<const One&>(one)(args...);
            } catch (...) {
                LogCaught();
            }
    }
};
