// Callbacks that know their owner, and events that keep them in order.
// A subscriber is an operation of its owner, or a lambda with one, and ends with the owner; either may leave out the
// arguments. What outlives a call is kept as a Callback, never as a bare function that holds `this`.
// A component that wants to hear only while it is shown uses Component::Listen.
#pragma once
#include <bit>
#include <functional>
#include <memory>
#include <vector>

#include "core/flag.h"
#include "core/ref.h"

using AnyOperation = void (Tracked::*)();
struct Sending;
void LogCaught() noexcept;  // of core/log.h

// All that does not depend on the arguments, compiled once.
class AnyCallback {
public:
    using Bare = Flag<struct BareTag>;
    static constexpr Bare BARE = true;
    AnyCallback() = default;
    AnyCallback(Tracked* owner, Bare isBare, AnyOperation operation)
        : m_owner(owner), m_isBare(isBare), m_operation(operation) {}
    AnyCallback(Tracked* owner, Bare isBare, std::shared_ptr<void> function);
    AnyCallback(const AnyCallback&);
    AnyCallback(AnyCallback&&) noexcept;
    AnyCallback& operator=(AnyCallback) noexcept;
    ~AnyCallback();
    explicit operator bool() const;  // a call would reach somebody
    bool operator==(const AnyCallback& other) const;
    void EndWith(Lease& lease) { m_owner = lease.To(m_owner.Target()); }  // before its owner does

protected:
    friend class AnyEvent;
    void CallBare() const;
    Ref<Tracked> m_owner;
    bool m_isFree = false;  // has no owner who could end
    bool m_isBare = false;  // is called without arguments
    AnyOperation m_operation = nullptr;
    std::shared_ptr<void> m_function;
    std::shared_ptr<Sending> m_sending;
};

class AnyEvent {
public:
    AnyEvent();
    AnyEvent(const AnyEvent&);
    AnyEvent(AnyEvent&&) noexcept;
    AnyEvent& operator=(AnyEvent) noexcept;
    ~AnyEvent();
    void Clear();
    explicit operator bool() const;  // has a living subscriber

    void AddSending(std::shared_ptr<Sending> one);
    std::vector<std::shared_ptr<Sending>> Sendings() const;
    void ClearSendings();

protected:
    struct List;
    class Raise {  // walks along those who are there when it begins
    public:
        explicit Raise(std::shared_ptr<List> list);
        ~Raise();
        Raise(const Raise&) = delete;
        const AnyCallback* Next();

    private:
        const std::shared_ptr<List> m_list;  // outlives the event
        size_t m_at = 0, m_end;
    };
    void AddOne(AnyCallback one);
    void RemoveOne(const AnyCallback& one);
    std::shared_ptr<List> m_list;
};

template <class... Args>
class Callback : public AnyCallback {
    static constexpr Bare isAlwaysBare = sizeof...(Args) == 0;

public:
    using Function = std::function<void(Args...)>;
    Callback() = default;
    template <class T, class B>
    requires std::is_base_of_v<B, T> Callback(T* owner, void (B::*operation)(Args...))
        : AnyCallback(owner, isAlwaysBare, Plain<T>(operation)) {}
    template <class T, class B>
    requires(std::is_base_of_v<B, T> && !isAlwaysBare) Callback(T* owner, void (B::*operation)())
        : AnyCallback(owner, BARE, Plain<T>(operation)) {}
    Callback(Tracked* owner, Function function)  // an owner of nullptr never ends
        : AnyCallback(owner, isAlwaysBare, Kept(std::move(function))) {}
    template <class F>
    requires(!std::is_convertible_v<F, Function> && std::is_invocable_v<F&>) Callback(Tracked* owner, F function)
        : AnyCallback(owner, BARE, Kept(std::function<void()>(std::move(function)))) {}

    // The operation may come from the owner's second base, which the sanitizer takes for a wrong object.
    __attribute__((no_sanitize("vptr"))) void operator()(Args... args) const {
        if (!*this) return;
        if (m_isBare)
            CallBare();
        else if (const auto function = m_function)  // it may replace this callback
            (*static_cast<Function*>(function.get()))(args...);
        else
            (m_owner.Target()->*std::bit_cast<void (Tracked::*)(Args...)>(m_operation))(args...);
    }

private:
    template <class F>
    static std::shared_ptr<void> Kept(F function) {
        return function ? std::make_shared<F>(std::move(function)) : nullptr;
    }
    template <class T, class B, class... A>
    static AnyOperation Plain(void (B::*operation)(A...)) {
        return std::bit_cast<AnyOperation>(
            static_cast<void (Tracked::*)(A...)>(static_cast<void (T::*)(A...)>(operation)));
    }
};

template <class... Args>
class Event : public AnyEvent {
public:
    using One = Callback<Args...>;
    void Add(One one) { AddOne(std::move(one)); }
    void Remove(const One& one) { RemoveOne(one); }  // the one added last. A lambda only by the Callback that was added
    void Set(One only) {                             // replaces all, also what a layout has filled in
        Clear();
        AddOne(std::move(only));
    }
    template <class T, class F>
    void Add(T owner, F heard) {
        AddOne(One(owner, std::move(heard)));
    }
    template <class T, class B, class... A>
    void Remove(T* owner, void (B::*operation)(A...)) {
        RemoveOne(One(owner, operation));
    }
    template <class T, class F>
    void Set(T owner, F only) {
        Set(One(owner, std::move(only)));
    }

    // Handlers may change or destroy the event, close its screen, destroy each other. Who is removed before its turn is
    // not called, who is added waits for the next time. One that throws is reported, and the next ones hear all the
    // same.
    void operator()(Args... args) const {
        if (!m_list) return;
        Raise raise(m_list);
        while (const auto* heard = static_cast<const One*>(raise.Next())) try {
                (*heard)(args...);
            } catch (...) {
                LogCaught();
            }
    }
};

// Hears one event at a time and until it is told to end: for an answer that is awaited.
class Ear {
public:
    template <class... Args, class T, class F>
    void Listen(Event<Args...>& event, T* owner, F heard) {
        End();
        Callback<Args...> one(owner, std::move(heard));
        one.EndWith(m_lease);
        event.Add(std::move(one));
    }
    void End() { m_lease.End(); }

private:
    Lease m_lease;
};
