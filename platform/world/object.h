// A node of the scene tree: has a name, a placement and components.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "world/component.h"

struct WorldInner;
enum class Keep { World, Local, Nothing };

class Object : public Tracked {
public:
    std::string name, tag;
    // An empty parent means the top of the current scene. A destroyed one throws EmptyReference.
    static Ref<Object> Create(std::string name, Ref<Object> parent = {});
    static Ref<Object> CreateTemplate(std::string name, Ref<Object> parent = {});  // belongs to no scene
    Ref<Object> Copy(Ref<Object> parent = {}) const;                               // keeps the source's local placement
    Ref<Object> Copy(Vector3 position, Quaternion rotation, Ref<Object> parent = {}) const;  // in world coordinates
    Ref<Object> CopyTemplate(Ref<Object> parent = {}) const;  // stays outside every scene
    void Destroy();
    void DestroyAfter(float seconds);  // game time; 0: at the end of this frame
    void SurviveSceneChange();         // includes all objects below and their routines

    bool IsActiveSelf() const { return m_isActiveSelf; }
    bool IsActive() const { return m_isActive; }  // true if it and all above it are active, in a running scene
    // Runs the hooks of the components that it shows or hides, before it returns. Hiding ends their routines for good
    // and stops clips, but fields, operations and Event::Add still work.
    void SetActive(bool on);
    int Layer() const;  // its own layer, or its parent's, or 0
    void SetLayer(int layer);
    void SetLayerOfTree(int layer);                        // sets it, and makes all objects below inherit it
    Ref<Object> Parent() const { return ParentOrNull(); }  // null at the top of a scene
    void SetParent(Ref<Object> parent, Keep keptPlacement = Keep::World);
    int Count() const { return int(m_children.size()); }
    Ref<Object> Child(int index) const;
    int Index() const;
    void SetIndex(int index);

    Vector3 Position() const, Angles() const, Right() const, Up() const, Forward() const;
    Quaternion Rotation() const;
    Vector3 LocalPosition() const { return m_position; }
    Vector3 LocalAngles() const;
    Vector3 LocalScale() const { return m_scale; }
    Quaternion LocalRotation() const { return m_rotation; }
    void SetPosition(Vector3 v), SetAngles(Vector3 v), SetUp(Vector3 v), SetForward(Vector3 v);
    void SetRotation(Quaternion q);
    void SetLocalPosition(Vector3 v), SetLocalAngles(Vector3 v), SetLocalScale(Vector3 v);
    void SetLocalRotation(Quaternion q);
    const Matrix4& Matrix() const;
    Vector3 WorldScale() const, ToWorld(Vector3 localPoint) const, ToLocal(Vector3 worldPoint) const;
    void LookAt(Vector3 point, Vector3 up = {0, 1, 0});

    template <class T>
    Ref<T> Add() {
        return static_cast<T*>(static_cast<Component*>(Add(s_type<T>).Target()));
    }
    Ref<Component> Add(const Type& type);
    std::vector<Ref<Component>> Components() const;
    template <class T>
    Ref<T> Get() const {
        return static_cast<T*>(First(s_type<T>));
    }
    template <class T>
    Ref<T> Above() const {
        return static_cast<T*>(FirstAbove(s_type<T>));
    }
    template <class T>
    Ref<T> Below(bool hiddenToo = true) const {
        return static_cast<T*>(FirstBelow(s_type<T>, hiddenToo));
    }
    template <class T>
    std::vector<Ref<T>> AllBelow(bool hiddenToo = true) const {
        std::vector<Ref<T>> out;
        VisitBelow(s_type<T>, hiddenToo, [&](Component* component) { out.push_back(static_cast<T*>(component)); });
        return out;
    }
    Component* First(const Type& type) const;
    Component* FirstAbove(const Type& type) const;
    Component* FirstBelow(const Type& type, bool hiddenToo) const;
    void VisitBelow(const Type& type, bool hiddenToo, const std::function<void(Component*)>& visit) const;
    // Searches the objects below, the nearest level first, then in tree order. Fields are bound in the same way.
    Ref<Object> Find(std::string_view name) const;

    // These return plain pointers, which are faster than references in loops over many objects.
    Object* ParentPointer() const { return ParentOrNull(); }
    const std::vector<Object*>& Children() const { return m_children; }
    const std::vector<Component*>& Parts() const { return m_components; }
    WorldInner* OwnWorld() const { return m_world; }  // null outside every scene
    bool IsBefore(const Object& other) const;         // compares in tree order, parents before their children

    // Calls the operation on every component of the object that lists it. Returns true if any was called.
    bool Receive(std::string_view operation, std::span<const Value> arguments) override;
    bool ReceiveUp(std::string_view operation, std::span<const Value> arguments);
    template <class... A>
    bool Send(std::string_view operation, const A&... arguments) {
        const Value values[sizeof...(A) + 1] = {Value(arguments)...};
        return Receive(operation, {values, sizeof...(A)});
    }
    template <class... A>
    bool SendUp(std::string_view operation, const A&... arguments) {
        const Value values[sizeof...(A) + 1] = {Value(arguments)...};
        return ReceiveUp(operation, {values, sizeof...(A)});
    }

private:
    friend class Component;
    friend class World;
    friend struct WorldInner;
    friend struct Copier;
    Object() = default;
    ~Object() override;
    Object* ParentOrNull() const { return m_parent && !m_parent->m_isScene ? m_parent : nullptr; }
    void Attach(Object* parent);
    void Detach();
    void UpdateActivity();  // updates this object and all below, then calls their hooks
    void CollectChangedComponents(std::vector<Component*>& to);  // collects components whose activity changes
    void EnterWorld(WorldInner* world);
    void MarkChanged();       // adds it to World::Changes
    void InvalidateMatrix();  // marks its matrix as old, and those of all objects below
    void MarkMoved() { InvalidateMatrix(), MarkChanged(); }
    void RunAllLastHooks();
    void End();
    static Object* ParentOrScene(const Ref<Object>& parent);  // the parent, or the current scene

    Object* m_parent = nullptr;  // for objects at the top, the scene's root object, though Parent() returns null
    std::vector<Object*> m_children;
    std::vector<Component*> m_components;
    WorldInner* m_world = nullptr;     // null outside of scenes
    mutable Object* m_copy = nullptr;  // the object's copy; only set while copying
    uint64_t m_changedAtLayout = 0;    // value of WorldInner::layoutCount when it was added to the list of changes
    bool m_isActiveSelf = true, m_isActive = false, m_isScene = false;
    bool m_isEnding = false, m_isDead = false;
    mutable bool m_isMatrixOld = true, m_isOrderOld = false;  // m_isOrderOld: the children's m_index is out of date
    mutable int m_index = 0;
    int m_layer = -1;
    Vector3 m_position, m_scale{1, 1, 1};
    Quaternion m_rotation{1, 0, 0, 0};
    mutable Matrix4 m_matrix{1};
};

// Returns the number of the layer with this name in assets/builtin/layers.txt, or -1. Also accepts a number as text.
int LayerNumber(std::string_view name);
