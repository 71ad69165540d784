// What gives an object its behaviour. README.md shows a whole one.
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
    uint32_t Number() const { return m_number; }  // rises with each component that enters a scene
    void SetEnabled(bool on);
    void Destroy();
    virtual void Changed() {}  // a template, copy or clip has written fields; on copies before OnWake
    bool Receive(std::string_view operation, std::span<const Value> arguments) override;

    // Routines run to their first wait inside this call. Hiding the object ends them for good, and on a hidden one none
    // starts, not even After(…): the handle is false then. What must go on belongs to an object that stays shown.
    // See routine.h for what may stand in one.
    RoutineHandle Start(std::string_view name, Routine routine);
    RoutineHandle Start(Routine routine) { return Start({}, std::move(routine)); }
    // Ends the one of that name first: a slot for what must run only once.
    RoutineHandle Restart(std::string_view name, Routine routine) {
        Stop(name);
        return Start(name, std::move(routine));
    }
    // A lambda, uncalled: called outside, its captures would be gone after the first wait.
    template <class F>
    requires std::is_invocable_r_v<Routine, F&> RoutineHandle Start(F call) { return Start({}, Hold(std::move(call))); }
    template <class F>
    requires std::is_invocable_r_v<Routine, F&> RoutineHandle Start(std::string_view name, F call) {
        return Start(name, Hold(std::move(call)));
    }
    void Stop(std::string_view name);
    void StopAll();

    // Hears the event until this component is hidden or disabled, ahead of its OnDisable: a line in OnEnable needs none
    // that removes it. Who isn't enabled hears nothing, and that is reported. What a hidden one must hear, too, is
    // added to the event itself: event.Add(this, &Horn::Honk).
    template <class... Args, class B, class... A>
    void Listen(Event<Args...>& event, void (B::*operation)(A...)) {
        Callback<Args...> heard(static_cast<B*>(this), operation);
        if (EndWhenDisabled(heard)) event.Add(std::move(heard));
    }
    template <class... Args, class F>
    void Listen(Event<Args...>& event, F call) {
        Callback<Args...> heard(this, std::move(call));
        if (EndWhenDisabled(heard)) event.Add(std::move(heard));
    }

protected:
    // The hooks. Declaring one replaces the base's: call Base::OnEnable() to have both.
    // Nothing may depend on the order of components within one pass, which showing an object changes.
    //
    // Inside the call that shows or hides the object, parents first, each component through both before the next one.
    // So a component that Add puts on a shown object wakes before anybody can fill it in.
    virtual void OnWake() {}     // once, also while disabled
    virtual void OnEnable() {}   // each time that the object is shown and the component enabled
    virtual void OnDisable() {}  // when either ends. Its routines have ended if the object was hidden
    // In frames, while shown and enabled. World::Step has the whole order.
    virtual void OnStart() {}    // once, before its first frame
    virtual void OnPhysics() {}  // for each 0.02 s of game time: often none in a frame, sometimes several
    virtual void OnFrame() {}
    virtual void OnLate() {}     // after routines and clips
    virtual void OnDestroy() {}  // once, if it ever woke. References to it are false afterwards; memory lasts till the
                                 // frame ends, so code may destroy its own object and run on

private:
    friend class Object;
    friend class World;
    friend struct WorldInner;
    friend class RoutineHandle;
    friend struct Copier;
    friend struct FirstBase;
    template <class F>
    static Routine Hold(F call) {
        co_await call();
    }
    bool EndWhenDisabled(AnyCallback& call);  // false: it is disabled already
    void Refresh();                           // brings it to what its object and its flag ask for
    void TakeLeave();
    void End();
    void Unlink(RoutineRecord* ended);
    Object* m_host = nullptr;
    const Type* m_type = nullptr;
    RoutineRecord* m_routines = nullptr;      // the first of those that live
    mutable Component* m_copy = nullptr;      // its counterpart, while it is copied
    Lease m_listening;                        // until it is disabled
    int m_indices[5] = {-1, -1, -1, -1, -1};  // in the passes, and among all of its class
    uint32_t m_number = 0;                    // rises with each component made
    bool m_isEnabled = true, m_isWoken = false, m_isOn = false, m_isStarted = false;
    bool m_isLeaving = false, m_isOver = false, m_isDead = false;  // its last hooks have begun; are over; ended
};

struct FirstBase {  // fields are found by their distance from the component: no other base may stand before it
    template <class T>
    static constexpr bool IsComponent() {
#ifdef __clang__  // only reads the code, for tools, and can't say it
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
const Type* RegisterComponent(Type& type, const Type* base, const char* name, unsigned hooks, Component* (*make)(),
                              void (*fill)(Type&), const std::type_info& rtti);

template <class T, class Base, TypeName name, auto... hooks>
struct Registration {
    static constexpr Component* (*Make())() {
        if constexpr (std::is_abstract_v<T>)
            return nullptr;
        else
            return []() -> Component* { return new T; };
    }
    static void Fill(Type& type) {
        CopyBase(type);
        AddFields<T>(type);
        AddOperations<T>(type);
    }
    static constexpr unsigned Hooks() {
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
                                                                                  Hooks(), Make(), Fill, typeid(T));

std::vector<const Type*> HeirsOf(const Type& component);  // itself and all that derive from it, by name

// In the source file of each component: the class, and its nearest base that has such a line.
#define COMPONENT(T, Base)                                                                   \
    static_assert(std::is_base_of_v<Base, T> && std::is_base_of_v<Component, T>);            \
    static_assert(FirstBase::IsComponent<T>(), "a component must be the first base of " #T); \
    template struct Registration<T, Base, #T, &T::OnPhysics, &T::OnFrame, &T::OnLate>;
