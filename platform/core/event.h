// Callback: a member function or lambda that expires with its owner. Event: an ordered list of callbacks.
// Handlers may omit the event's arguments. Store a handler that outlives the current call as a Callback, never as a
// std::function that captures `this`. Component::Listen unsubscribes when hidden or disabled.
#pragma once
#include <bit>
#include <functional>
#include <memory>
#include <vector>

#include "core/flag.h"
#include "core/ref.h"

using AnyOperation = void (Tracked::*)();
struct ConfiguredCall;
void LogCaughtException() noexcept;  // declared in core/log.h

// The part of Callback that does not depend on the argument types, compiled once.
class AnyCallback {
public:
    using NoArguments = Flag<struct NoArgumentsTag>;
    static constexpr NoArguments NO_ARGUMENTS = true;
    AnyCallback() = default;
    AnyCallback(Tracked* owner, NoArguments hasNoArguments, AnyOperation operation)
        : m_owner(owner), m_hasNoArguments(hasNoArguments), m_operation(operation) {}
    AnyCallback(Tracked* owner, NoArguments hasNoArguments, std::shared_ptr<void> function);
    AnyCallback(const AnyCallback&);
    AnyCallback(AnyCallback&&) noexcept;
    AnyCallback& operator=(AnyCallback) noexcept;
    ~AnyCallback();
    explicit operator bool() const;  // false when empty or expired
    bool operator==(const AnyCallback& other) const;
    // Makes the callback expire when the lease ends. The owner must outlive the lease.
    void ExpireWith(Lease& lease) { m_owner = lease.RefTo(m_owner.Target()); }

protected:
    friend class AnyEvent;
    void CallWithoutArguments() const;
    Ref<Tracked> m_owner;
    bool m_isUnowned = false;  // has no owner, so it never expires
    bool m_hasNoArguments = false;
    AnyOperation m_operation = nullptr;
    std::shared_ptr<void> m_function;
    std::shared_ptr<ConfiguredCall> m_configuredCall;
};

class AnyEvent {
public:
    AnyEvent();
    AnyEvent(const AnyEvent&);
    AnyEvent(AnyEvent&&) noexcept;
    AnyEvent& operator=(AnyEvent) noexcept;
    ~AnyEvent();
    void Clear();
    explicit operator bool() const;  // has a subscriber that hasn't expired

    void AddConfiguredCall(std::shared_ptr<ConfiguredCall> call);
    std::vector<std::shared_ptr<ConfiguredCall>> ConfiguredCalls() const;
    void ClearConfiguredCalls();

protected:
    struct List;
    class Dispatch {  // iterates over the callbacks that exist when it starts
    public:
        explicit Dispatch(std::shared_ptr<List> list);
        ~Dispatch();
        Dispatch(const Dispatch&) = delete;
        const AnyCallback* Next();

    private:
        const std::shared_ptr<List> m_list;  // may outlive the event
        size_t m_nextIndex = 0, m_end;
    };
    void AddCallback(AnyCallback callback);
    void RemoveCallback(const AnyCallback& callback);
    std::shared_ptr<List> m_list;
};

template <class... Args>
class Callback : public AnyCallback {
    static constexpr NoArguments neverHasArguments = sizeof...(Args) == 0;

public:
    using Function = std::function<void(Args...)>;
    Callback() = default;
    template <class T, class B>
    requires std::is_base_of_v<B, T> Callback(T* owner, void (B::*operation)(Args...))
        : AnyCallback(owner, neverHasArguments, EraseType<T>(operation)) {}
    template <class T, class B>
    requires(std::is_base_of_v<B, T> && !neverHasArguments) Callback(T* owner, void (B::*operation)())
        : AnyCallback(owner, NO_ARGUMENTS, EraseType<T>(operation)) {}
    Callback(Tracked* owner, Function function)  // a callback with a null owner never expires
        : AnyCallback(owner, neverHasArguments, ToShared(std::move(function))) {}
    template <class F>
    requires(!std::is_convertible_v<F, Function> && std::is_invocable_v<F&>) Callback(Tracked* owner, F function)
        : AnyCallback(owner, NO_ARGUMENTS, ToShared(std::function<void()>(std::move(function)))) {}

    // UBSan reports a wrong vptr if the member function belongs to the owner's second base class.
    __attribute__((no_sanitize("vptr"))) void operator()(Args... args) const {
        if (!*this) return;
        if (m_hasNoArguments)
            CallWithoutArguments();
        else if (const auto function = m_function)  // a copy: the call may replace this callback
            (*static_cast<Function*>(function.get()))(args...);
        else
            (m_owner.Target()->*std::bit_cast<void (Tracked::*)(Args...)>(m_operation))(args...);
    }

private:
    template <class F>
    static std::shared_ptr<void> ToShared(F function) {
        return function ? std::make_shared<F>(std::move(function)) : nullptr;
    }
    template <class T, class B, class... A>
    static AnyOperation EraseType(void (B::*operation)(A...)) {
        return std::bit_cast<AnyOperation>(
            static_cast<void (Tracked::*)(A...)>(static_cast<void (T::*)(A...)>(operation)));
    }
};

template <class... Args>
class Event : public AnyEvent {
public:
    using Handler = Callback<Args...>;
    void Add(Handler handler) { AddCallback(std::move(handler)); }
    // Removes the latest match. To remove a lambda, pass the Callback that was added.
    void Remove(const Handler& handler) { RemoveCallback(handler); }
    void Set(Handler handler) {  // replaces all handlers, including calls configured in templates
        Clear();
        AddCallback(std::move(handler));
    }
    template <class T, class F>
    void Add(T owner, F handler) {
        AddCallback(Handler(owner, std::move(handler)));
    }
    template <class T, class B, class... A>
    void Remove(T* owner, void (B::*operation)(A...)) {
        RemoveCallback(Handler(owner, operation));
    }
    template <class T, class F>
    void Set(T owner, F handler) {
        Set(Handler(owner, std::move(handler)));
    }

    // Handlers may change or destroy the event, or each other's owners. A handler that is removed before its turn isn't
    // called, and a new one is first called by the next dispatch. Exceptions are logged; the other handlers still run.
    void operator()(Args... args) const {
        if (!m_list) return;
        Dispatch dispatch(m_list);
        while (const auto* handler = static_cast<const Handler*>(dispatch.Next())) try {
                (*handler)(args...);
            } catch (...) {
                LogCaughtException();
            }
    }
};

// Holds at most one subscription, until End(). For code that waits for a single answer.
class SingleSubscription {
public:
    template <class... Args, class T, class F>
    void Listen(Event<Args...>& event, T* owner, F handler) {
        End();
        Callback<Args...> callback(owner, std::move(handler));
        callback.ExpireWith(m_lease);
        event.Add(std::move(callback));
    }
    void End() { m_lease.End(); }

private:
    Lease m_lease;
};
