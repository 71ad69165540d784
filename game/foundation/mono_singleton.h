// The single scene component of a manager class: found in the loaded scenes, or made on first use.
#pragma once
#include "world/component.h"
#include "world/object.h"
#include "world/world.h"

Ref<Component> FindSingle(const Type& type);    // active ones first, hidden ones too
Ref<Component> CreateSingle(const Type& type);  // on an object named "_" and the type

template <class T>
class MonoSingleton : public Component {
public:
    static T& Instance() {
        if (!s_instance) s_instance = FindSingle(TypeOf<T>()).template As<T>();
        if (!s_instance) {
            Ref<T> made = CreateSingle(TypeOf<T>()).template As<T>();
            s_instance = made;
        }
        return *s_instance;
    }
    static Ref<T> Instance_noneCreate() {
        if (!s_instance && World::Exists()) s_instance = World::Current().Find<T>();
        return s_instance;
    }
    static void Reset() { s_instance = {}; }

protected:
    // Called once, for the instance that wins. A manager that declares its own OnWake replaces this check as well.
    virtual void OnAwake() {}
    void OnWake() override {
        if (!s_instance) s_instance = static_cast<T*>(this);
        if (s_instance == Ref<T>(static_cast<T*>(this)))
            OnAwake();
        else
            Host()->Destroy();
    }

private:
    inline static Ref<T> s_instance;
};

// A component that is the instance while it lives; never made by itself.
template <class T>
class VolatileMonoSingleton : public Component {
public:
    static Ref<T> Instance_noneCreate() { return s_instance; }

protected:
    virtual void OnAwaken() {}
    virtual void OnDestroyed() {}
    void OnWake() override {
        s_instance = static_cast<T*>(this);
        World::Current().OnQuit.Add(this, [this] { m_isQuit = true; });
        OnAwaken();
    }
    void OnDestroy() override {
        s_instance = {};
        if (!m_isQuit) OnDestroyed();
    }

private:
    inline static Ref<T> s_instance;
    bool m_isQuit = false;
};
