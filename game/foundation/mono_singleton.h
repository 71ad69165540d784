// Base of manager components with a single instance, which is found in the loaded scenes or created on first use.
#pragma once
#include "world/component.h"
#include "world/object.h"
#include "world/world.h"

Ref<Component> FindSingleton(const Type& type);    // prefers active objects to hidden ones
Ref<Component> CreateSingleton(const Type& type);  // on a new object, named after the type: "_AssetManager"

template <class T>
class MonoSingleton : public Component {
public:
    static T& Instance() {
        if (!s_instance) s_instance = FindSingleton(TypeOf<T>()).template As<T>();
        if (!s_instance) {
            Ref<T> newInstance = CreateSingleton(TypeOf<T>()).template As<T>();
            s_instance = newInstance;
        }
        return *s_instance;
    }
    static Ref<T> Instance_noneCreate() {
        if (!s_instance && World::Exists()) s_instance = World::Current().Find<T>();
        return s_instance;
    }
    static void Reset() { s_instance = {}; }

protected:
    // Called only for the first instance. Others are destroyed with their objects, unless the class overrides OnWake.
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

// The instance is the T that woke last, or null once any T was destroyed. It is never created on demand.
template <class T>
class VolatileMonoSingleton : public Component {
public:
    static Ref<T> Instance_noneCreate() { return s_instance; }

protected:
    virtual void OnAwaken() {}
    virtual void OnDestroyed() {}
    void OnWake() override {
        s_instance = static_cast<T*>(this);
        World::Current().OnQuit.Add(this, [this] { m_isQuitting = true; });
        OnAwaken();
    }
    void OnDestroy() override {
        s_instance = {};
        if (!m_isQuitting) OnDestroyed();
    }

private:
    inline static Ref<T> s_instance;
    bool m_isQuitting = false;
};
