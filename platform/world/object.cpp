#include "world/object.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "world/inner.h"

// -- the dead
static auto& s_dead = *new std::vector<Tracked*>;  // outlives the templates that end with the program
void Bury(Tracked* dead) { s_dead.push_back(dead); }
void FreeDead() {
    while (!s_dead.empty()) {  // a destructor may destroy more
        std::vector<Tracked*> now;
        now.swap(s_dead);
        for (Tracked* one : now) delete one;
    }
}

// -- the tree
Object::~Object() {
    if (m_isDead) return;  // buried one by one
    for (Component* one : m_components) delete one;
    for (Object* one : m_children) delete one;
}

Object* Object::Top(const Ref<Object>& parent) {
    if (parent) return &*parent;
    if (parent.m_block) ThrowEmptyReference(typeid(Object));  // it was meant to stand below what is gone
    auto* world = WorldInner::Get();
    return world ? world->current : nullptr;
}

Ref<Object> Object::Create(std::string name, Ref<Object> parent) {
    Object* above = Top(parent);
    auto* one = new Object;
    Ref<Object> made = one;
    one->name = std::move(name);
    one->Attach(above);
    one->Settle();
    return made;
}

Ref<Object> Object::CreateTemplate(std::string name, Ref<Object> parent) {
    auto* one = new Object;
    one->name = std::move(name);
    if (parent) one->Attach(&*parent);
    return one;
}

void Object::Attach(Object* parent) {
    m_parent = parent;
    if (parent) {
        m_index = int(parent->m_children.size());
        parent->m_children.push_back(this);
    }
    if (WorldInner* world = parent ? parent->m_world : nullptr; world != m_world) EnterWorld(world);
    if (m_world) ++m_world->treeCount;
    Moved();
}

void Object::Detach() {
    if (!m_parent) return;
    auto& all = m_parent->m_children;
    if (all.back() == this) {
        all.pop_back();
    } else {
        all.erase(std::find(all.begin(), all.end(), this));
        m_parent->m_isOrderOld = true;
    }
    m_parent = nullptr;
}

void Object::EnterWorld(WorldInner* world) {
    for (Component* one : m_components) {
        if (m_world) m_world->Forget(one);
        if (world) world->Register(one);
    }
    m_world = world;
    for (Object* one : m_children) one->EnterWorld(world);
}

void Object::Mark() {
    if (!m_world) return;
    ++m_world->changeCount;
    if (m_changed == m_world->layout || m_isScene) return;
    m_changed = m_world->layout;
    m_world->changes.emplace_back(this);
}

void Object::SetParent(Ref<Object> parent, Keep placement) {
    if (m_isDead) return;
    Object* to = Top(parent);
    for (Object* above = to; above; above = above->m_parent)
        if (above == this) throw std::logic_error("The object " + name + " cannot stand below itself");
    Vector3 position = Position(), scale = WorldScale();
    Quaternion rotation = Rotation();
    Detach();
    Attach(to);
    if (placement == Keep::World) {
        SetPosition(position);
        SetRotation(rotation);
        if (Object* above = Above()) {
            Vector3 around = above->WorldScale();
            for (int i = 0; i < 3; ++i) scale[i] = around[i] != 0 ? scale[i] / around[i] : m_scale[i];
        }
        SetLocalScale(scale);
    } else if (placement == Keep::Nothing) {
        m_position = {};
        m_rotation = {1, 0, 0, 0};
        m_scale = {1, 1, 1};
        Moved();
    }
    Settle();
}

Ref<Object> Object::Child(int index) const {
    return index < 0 || index >= Count() ? nullptr : m_children[size_t(index)];
}

int Object::Index() const {
    if (m_parent && m_parent->m_isOrderOld) {
        for (int i = 0; i < m_parent->Count(); ++i) m_parent->m_children[size_t(i)]->m_index = i;
        m_parent->m_isOrderOld = false;
    }
    return m_index;
}

void Object::SetIndex(int index) {
    if (!m_parent) return;
    auto& all = m_parent->m_children;
    index = std::clamp(index, 0, int(all.size()) - 1);
    int from = Index();
    if (index == from) return;
    auto at = all.begin();
    if (index > from)
        std::rotate(at + from, at + from + 1, at + index + 1);
    else
        std::rotate(at + index, at + from, at + from + 1);
    m_parent->m_isOrderOld = true;
    Mark();
}

bool Object::IsBefore(const Object& other) const {
    auto depth = [](const Object* one) {
        int n = 0;
        for (; one->m_parent; one = one->m_parent) ++n;
        return n;
    };
    const Object *a = this, *b = &other;
    int mine = depth(a), its = depth(b);
    bool isShallower = mine < its;
    for (; mine > its; --mine) a = a->m_parent;
    for (; its > mine; --its) b = b->m_parent;
    if (a == b) return isShallower;
    while (a->m_parent != b->m_parent) a = a->m_parent, b = b->m_parent;
    if (a->m_parent) return a->Index() < b->Index();
    if (!a->m_world) return false;
    for (auto& scene : a->m_world->scenes)
        if (scene.second == a || scene.second == b) return scene.second == a;
    return false;
}

// -- activity
void Object::SetActive(bool on) {
    if (m_isActiveSelf == on) return;
    m_isActiveSelf = on;
    Mark();
    Settle();
}

void Object::Gather(std::vector<Component*>& to) {
    bool on = m_isActiveSelf && m_world && !m_isEnding && (!m_parent || m_parent->m_isActive);
    if (on == m_isActive) return;
    m_isActive = on;
    to.insert(to.end(), m_components.begin(), m_components.end());
    for (Object* one : m_children) one->Gather(to);
}

void Object::Settle() {
    // Hooks may call this again: each call works on its own end of one list. What they destroy stays in memory.
    static std::vector<Component*> s_all;
    size_t from = s_all.size();
    Gather(s_all);
    size_t to = s_all.size();
    if (from == to) return;
    if (!m_isActive)
        for (size_t i = from; i < to; ++i) s_all[i]->StopAll();
    for (size_t i = from; i < to; ++i) s_all[i]->Refresh();
    s_all.resize(from);
}

// -- the end
// Hooks may move others in and out meanwhile: who comes is told, too; who leaves in time is saved.
void Object::TellTheEnd() {
    auto isBelow = [this](const Object* one) {
        while (one && one != this) one = one->m_parent;
        return one;
    };
    std::vector<Component*> told, waiting;
    auto gather = [&](auto& again, const Object* one) -> void {
        std::copy_if(one->m_components.begin(), one->m_components.end(), std::back_inserter(waiting),
                     [](const Component* part) { return !part->m_isOver; });
        for (const Object* child : one->m_children) again(again, child);
    };
    for (bool isCalm = false; !isCalm;) {
        isCalm = true;
        waiting.clear();
        if (!m_isDead) gather(gather, this);
        for (Component* part : waiting)
            if (!part->m_isOver && isBelow(part->m_host)) {
                isCalm = false;
                told.push_back(part);
                part->TakeLeave();
            }
        for (size_t i = 0; isCalm && i < told.size(); ++i)  // once all have heard
            if (Object* host = told[i]->m_host; !told[i]->m_isDead && !host->m_isEnding && !isBelow(host)) {
                isCalm = false;
                host->Destroy();  // it left too late
            }
    }
}

void Object::Destroy() {
    if (m_isEnding || m_isDead) return;
    m_isEnding = true;
    Settle();
    TellTheEnd();
    if (m_isDead) return;  // with something above it, which a hook destroyed
    Matrix();
    Vector3 position = Position(), scale = WorldScale();
    Quaternion rotation = Rotation();
    Mark();
    Detach();
    m_position = position;  // it keeps its place for code that still runs
    m_rotation = rotation;
    m_scale = scale;
    End();
    if (!World::Exists()) FreeDead();
}

void Object::End() {
    m_isDead = true;
    m_isActive = false;
    for (Component* one : m_components) one->End();
    for (Object* one : m_children) one->End();
    Forget();
    Bury(this);
}

void Object::DestroyAfter(float seconds) {
    auto* world = m_world ? m_world : WorldInner::Get();
    if (world) world->due.emplace_back(WorldClock().now + seconds - 1e-5, this);
}

void Object::SurviveSceneChange() {
    auto* world = m_world ? m_world : WorldInner::Get();
    if (!world || m_isDead || m_parent == world->scenes[0].second) return;
    SetParent(world->scenes[0].second);
}

// -- components
Ref<Component> Object::Add(const Type& type) {
    if (m_isDead) return {};
    if (!type.make) {
        Log(ELog::Error, "This class cannot be added, or has no COMPONENT line: " + type.name);
        return {};
    }
    Component* one = type.make();
    Ref<Component> made = one;
    one->m_host = this;
    one->m_type = &type.Ready();
    m_components.push_back(one);
    if (m_world) m_world->Register(one);
    Mark();
    if (m_isActive) one->Refresh();
    return made;
}

std::vector<Ref<Component>> Object::Components() const { return {m_components.begin(), m_components.end()}; }

Component* Object::First(const Type& type) const {
    for (Component* one : m_components)
        if (one->m_type->Is(type)) return one;
    if (type.name.empty()) ReportUnknown(type);
    return nullptr;
}

Component* Object::FirstAbove(const Type& type) const {
    for (const Object* at = this; at; at = at->m_parent)
        if (Component* one = at->First(type)) return one;
    return nullptr;
}

Component* Object::FirstBelow(const Type& type, bool hidden) const {
    if (!hidden && !m_isActive) return nullptr;
    if (Component* one = First(type)) return one;
    for (const Object* child : m_children)
        if (Component* one = child->FirstBelow(type, hidden)) return one;
    return nullptr;
}

void Object::VisitBelow(const Type& type, bool hidden, const std::function<void(Component*)>& visit) const {
    if (!hidden && !m_isActive) return;
    for (Component* one : m_components)
        if (one->m_type->Is(type)) visit(one);
    for (const Object* child : m_children) child->VisitBelow(type, hidden, visit);
}

Ref<Object> Object::Find(std::string_view wanted) const {
    static thread_local std::vector<const Object*> s_queue;
    s_queue.assign(1, this);
    for (size_t i = 0; i < s_queue.size(); ++i)
        for (Object* child : s_queue[i]->m_children) {
            if (child->name == wanted) return child;
            if (!child->m_children.empty()) s_queue.push_back(child);
        }
    return {};
}

bool Object::Receive(std::string_view operation, std::span<const Value> arguments) {
    bool isCalled = false;
    auto all = m_components;
    for (Component* one : all)
        if (!one->m_isDead) isCalled |= one->Receive(operation, arguments);
    return isCalled;
}

bool Object::ReceiveUp(std::string_view operation, std::span<const Value> arguments) {
    std::vector<Object*> all;
    for (Object* at = this; at; at = at->Above()) all.push_back(at);
    bool isCalled = false;
    for (Object* one : all)
        if (!one->m_isDead) isCalled |= one->Receive(operation, arguments);
    return isCalled;
}

// -- layers
int Object::Layer() const {
    for (const Object* at = this; at; at = at->m_parent)
        if (at->m_layer >= 0) return at->m_layer;
    return 0;
}

void Object::SetLayer(int layer) {
    if (layer < -1 || layer > 31) return Log(ELog::Error, "There is no layer " + std::to_string(layer));
    if (layer != m_layer) {
        m_layer = layer;
        if (m_world) ++m_world->treeCount;
        Mark();
    }
}

void Object::SetLayers(int layer) {
    SetLayer(layer);
    for (Object* one : m_children) one->SetLayers(-1);
}

int FindLayer(std::string_view name) {
    if (auto number = Parse<int>(name)) return *number >= 0 && *number < 32 ? *number : -1;
    static Ref<TextAsset> s_source;
    static std::map<std::string, int, std::less<>> s_numbers;
    if (!s_source) {
        s_numbers.clear();
        s_source = Load<TextAsset>("layers");
        for (const auto& words : WordLines(s_source ? s_source->text : ""))
            if (auto number = Parse<int>(words[0]); number && words.size() > 1) s_numbers.emplace(words[1], *number);
    }
    auto at = s_numbers.find(name);
    return at == s_numbers.end() ? -1 : at->second;
}
