// Base class of components, which give objects their behaviour. The README.md of the project shows a complete one.
#pragma once
#include <string_view>
#include "core/type.h"
#include "world/routine.h"
class Object;
class World;
struct WorldInner;

class Component : public Tracked {
public:
    Object* Host() const { return m_host; }
    const Type* Class() const { return m_type; }  // null for a component made without an object
    bool IsEnabled() const { return m_isEnabled; }
    uint32_t Number() const { return m_number; }  // increases with each component that enters the world
    void SetEnabled(bool on);
    void Destroy();
    virtual void Changed() {}  // called after Copy(), a clip or a setter has written fields; in copies, before OnWake
    bool Receive(std::string_view operation, std::span<const Value> arguments) override;

    // Runs the routine up to its first wait before returning. Hiding the object ends its routines for good. While the
    // object is hidden, no routine starts, not even After(…), and the returned handle is false. If a routine must
    // continue, start it on an object that stays shown. routine.h says what routines may contain.
    RoutineHandle Start(std::string_view name, Routine routine);
    RoutineHandle Start(Routine routine) { return Start({}, std::move(routine)); }
    // Stops the routine of that name first, so that only one runs at a time.
    RoutineHandle Restart(std::string_view name, Routine routine) {
        Stop(name);
        return Start(name, std::move(routine));
    }
    // Pass a lambda without calling it: otherwise its captures are destroyed after the first wait.
    template <class F>
    requires std::is_invocable_r_v<Routine, F&> RoutineHandle Start(F call) { return Start({}, Wrap(std::move(call))); }
    template <class F>
    requires std::is_invocable_r_v<Routine, F&> RoutineHandle Start(std::string_view name, F call) {
        return Start(name, Wrap(std::move(call)));
    }
    void Stop(std::string_view name);
    void StopAll();

    // Subscribes to an event. Call it in OnEnable: the subscription ends by itself just before OnDisable. If the
    // component is hidden or disabled, this only logs a warning. To receive events while hidden, add the handler to
    // the event itself: event.Add(this, &Horn::Honk).
    template <class... Args, class B, class... A>
    void Listen(Event<Args...>& event, void (B::*operation)(A...)) {
        Callback<Args...> callback(static_cast<B*>(this), operation);
        if (EndWhenDisabled(callback)) event.Add(std::move(callback));
    }
    template <class... Args, class F>
    void Listen(Event<Args...>& event, F call) {
        Callback<Args...> callback(this, std::move(call));
        if (EndWhenDisabled(callback)) event.Add(std::move(callback));
    }

protected:
    // Hooks. Overriding one replaces the base class's hook: call Base::OnEnable() to have both.
    // Never depend on the order of components within a pass, which changes when objects are shown.
    //
    // Called inside the call that shows or hides the object, parents first. Each component gets both OnWake and
    // OnEnable before the next one. So a component added to a shown object wakes before the caller can set its fields.
    virtual void OnWake() {}     // called once, even while disabled
    virtual void OnEnable() {}   // called each time that the object is shown and the component enabled
    virtual void OnDisable() {}  // called when hidden or disabled; if hidden, its routines have already ended
    // The next four are called during frames, while shown and enabled. World::Step lists the complete order.
    virtual void OnStart() {}    // called once, before its first OnPhysics or OnFrame
    virtual void OnPhysics() {}  // called for each Clock::step of game time: not in every frame, or several times
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}  // called after routines and clips
    virtual void OnDestroy() {}    // called once if OnWake was. Afterwards, references to the component test false. It
                                   // stays in memory until the frame ends, so code may destroy its own object

private:
    friend class Object;
    friend class World;
    friend struct WorldInner;
    friend class RoutineHandle;
    friend struct Copier;
    friend struct FirstBase;
    template <class F>
    static Routine Wrap(F call) {
        co_await call();
    }
    bool EndWhenDisabled(AnyCallback& callback);  // returns false if the component is already hidden or disabled
    void Refresh();                               // calls the hooks after a change of activity
    void RunLastHooks();
    void End();
    void Unlink(RoutineRecord* endedRoutine);
    Object* m_host = nullptr;
    const Type* m_type = nullptr;
    RoutineRecord* m_routines = nullptr;      // the first routine, linked by `next`
    mutable Component* m_copy = nullptr;      // its copy, while the object is copied
    Lease m_subscriptions;                    // ends the subscriptions made by Listen
    int m_indices[5] = {-1, -1, -1, -1, -1};  // positions in the world's lists of components
    uint32_t m_number = 0;                    // see Number()
    bool m_isEnabled = true, m_isWoken = false, m_isShownAndEnabled = false, m_isStarted = false;
    bool m_isLeaving = false, m_hasRunLastHooks = false, m_isDead = false;  // set in this order when it is destroyed
};

struct FirstBase {  // checks that Component is the first base class, because fields are found by offsets from it
    template <class T>
    static constexpr bool IsComponent() {
#ifdef __clang__  // only for tools such as clangd: clang can't evaluate the comparison below
        return true;
#else
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
        return offsetof(T, Component::m_type) == offsetof(Component, m_type);
#pragma GCC diagnostic pop
#endif
    }
};

template <size_t N>
struct TypeName {
    char text[N]{};
    constexpr TypeName(const char (&t)[N]) {
        for (size_t i = 0; i < N; ++i) text[i] = t[i];
    }
};
const Type* RegisterComponent(Type& type, const Type* baseClass, const char* name, unsigned hooks, Component* (*make)(),
                              void (*fill)(Type&), const std::type_info& rtti);

template <class T, class Base, TypeName name, auto... hooks>
struct Registration {
    static constexpr Component* (*Make())() {
        if constexpr (std::is_abstract_v<T>)
            return nullptr;
        else
            return []() -> Component* { return new T; };
    }
    static void Fill(Type& description) {
        CopyBaseMembers(description);
        AddFields<T>(description);
        AddOperations<T>(description);
    }
    static constexpr unsigned HookBits() {
        unsigned bits = 0, bit = 1;
        ((bits |= std::is_same_v<decltype(hooks), void (Component::*const)()> ||
                          std::is_same_v<decltype(hooks), void (Component::*)()>
                      ? 0
                      : bit,
          bit <<= 1),
         ...);
        return bits;
    }
    static const Type* const type;
};
template <class T, class Base, TypeName name, auto... hooks>
const Type* const Registration<T, Base, name, hooks...>::type = RegisterComponent(s_type<T>, &s_type<Base>, name.text,
                                                                                  HookBits(), Make(), Fill, typeid(T));

std::vector<const Type*> DerivedClasses(const Type& component);  // the class and those derived from it, sorted by name

// Registers a component, in its source file. `Base` is its nearest base class with such a line, or Component.
#define COMPONENT(T, Base)                                                                   \
    static_assert(std::is_base_of_v<Base, T> && std::is_base_of_v<Component, T>);            \
    static_assert(FirstBase::IsComponent<T>(), "a component must be the first base of " #T); \
    template struct Registration<T, Base, #T, &T::OnPhysics, &T::OnFrame, &T::OnLateFrame>;
