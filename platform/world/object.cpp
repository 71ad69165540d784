/*
 * Keeps the scene tree consistent: who is whose parent, which world a subtree belongs to, what is
 * active, and when objects die. Moves go through Detach and Attach, which register components with
 * the world and mark the object as changed. UpdateActivity then works out which components are
 * shown or hidden and runs their hooks, so it comes last in each operation. Destroy hides the
 * subtree, runs its last hooks, detaches it and marks it dead, but the memory stays until
 * DeleteDeadObjects empties a shared list. The rest searches the tree for components, names and
 * layers, or passes operations to components.
 */
#include "world/object.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "world/inner.h"

// -- delayed deletion
static auto& s_deadObjects = *new std::vector<Tracked*>;  // not destroyed at exit, when templates may still add objects
void DeleteLater(Tracked* object) { s_deadObjects.push_back(object); }
void DeleteDeadObjects() {
    while (!s_deadObjects.empty()) {  // a destructor may destroy more objects
        std::vector<Tracked*> batch;
        // The list is swapped out first, since a destructor that calls DeleteLater would otherwise
        // grow the vector being iterated.
        batch.swap(s_deadObjects);
        for (Tracked* object : batch) delete object;
    }
}

// -- parents and children
Object::~Object() {
    if (m_isDead) return;  // End() has put its components and children into s_deadObjects, too
    // Reached only by objects that never went through End(); such an object still owns its subtree
    // and deletes it directly.
    for (Component* part : m_components) delete part;
    for (Object* child : m_children) delete child;
}

Object* Object::ParentOrScene(const Ref<Object>& parent) {
    if (parent) return &*parent;
    // A reference that is empty but still has a block once pointed to something, which tells a
    // destroyed parent from one that was never given.
    if (parent.m_block) ThrowEmptyReference(typeid(Object));  // the parent was destroyed
    auto* world = WorldInner::Get();
    return world ? world->currentScene : nullptr;
}

Ref<Object> Object::Create(std::string name, Ref<Object> parent) {
    Object* newParent = ParentOrScene(parent);
    auto* object = new Object;
    Ref<Object> ref = object;
    object->name = std::move(name);
    object->Attach(newParent);
    // The new object has no components, so this runs no hooks. It sets m_isActive, which Add()
    // checks to decide whether a new component is refreshed at once.
    object->UpdateActivity();
    return ref;
}

// Unlike Create, it doesn't fall back to the current scene: without a parent the object has no
// world, and its activity is not calculated.
Ref<Object> Object::CreateTemplate(std::string name, Ref<Object> parent) {
    auto* object = new Object;
    object->name = std::move(name);
    if (parent) object->Attach(&*parent);
    return object;
}

// Appends the object as the last child. The object must not be in another parent's list, because
// m_parent is overwritten without a look at the old one; SetParent calls Detach first.
void Object::Attach(Object* parent) {
    m_parent = parent;
    if (parent) {
        m_index = int(parent->m_children.size());
        parent->m_children.push_back(this);
    }
    if (WorldInner* world = parent ? parent->m_world : nullptr; world != m_world) EnterWorld(world);
    if (m_world) ++m_world->treeChangeCount;
    // Must follow EnterWorld, because MarkChanged does nothing while m_world is null.
    MarkMoved();
}

// Leaves m_world as it is, so that attaching within the same world doesn't register the components
// again. Removing the last child keeps the other indices right; removing B from A, B, C leaves C
// with index 2 until Index() renumbers it to 1.
void Object::Detach() {
    if (!m_parent) return;
    auto& siblings = m_parent->m_children;
    if (siblings.back() == this) {
        siblings.pop_back();
    } else {
        siblings.erase(std::find(siblings.begin(), siblings.end(), this));
        m_parent->m_isOrderOld = true;
    }
    m_parent = nullptr;
}

// Moves the components of the whole subtree from the old world's register to the new one's. A null
// world only unregisters them.
void Object::EnterWorld(WorldInner* world) {
    for (Component* part : m_components) {
        if (m_world) m_world->Unregister(part);
        if (world) world->Register(part);
    }
    m_world = world;
    for (Object* child : m_children) child->EnterWorld(world);
}

// Counts every change, but lists an object only once per layout: m_changedAtLayout remembers the
// layout for which it was listed. Scene roots are counted but not listed.
void Object::MarkChanged() {
    if (!m_world) return;
    ++m_world->changeCount;
    if (m_changedAtLayout == m_world->layoutCount || m_isScene) return;
    m_changedAtLayout = m_world->layoutCount;
    m_world->changes.emplace_back(this);
}

void Object::SetParent(Ref<Object> parent, Keep keptPlacement) {
    if (m_isDead) return;
    Object* newParent = ParentOrScene(parent);
    // Checked before anything is modified, so a throw leaves the tree as it was.
    for (Object* ancestor = newParent; ancestor; ancestor = ancestor->m_parent)
        if (ancestor == this) throw std::logic_error("The object " + name + " cannot be moved below itself");
    // Read before Detach, because these values depend on the old parent.
    Vector3 position = Position(), scale = WorldScale();
    Quaternion rotation = Rotation();
    Detach();
    Attach(newParent);
    // With Keep::Local neither branch runs: the local values stay, and Attach has already marked
    // the object as moved.
    if (keptPlacement == Keep::World) {
        SetPosition(position);
        SetRotation(rotation);
        if (Object* owner = ParentOrNull()) {
            Vector3 parentScale = owner->WorldScale();
            // Divides the parent's scale out: a world scale of 6 below a parent with 2 gives a
            // local 3. On an axis where the parent has 0, no local value could restore the size,
            // so the old one stays.
            for (int i = 0; i < 3; ++i) scale[i] = parentScale[i] != 0 ? scale[i] / parentScale[i] : m_scale[i];
        }
        SetLocalScale(scale);
    } else if (keptPlacement == Keep::Nothing) {
        m_position = {};
        m_rotation = {1, 0, 0, 0};
        m_scale = {1, 1, 1};
        MarkMoved();
    }
    // Comes last so that hooks see the final parent and placement.
    UpdateActivity();
}

Ref<Object> Object::Child(int index) const {
    return index < 0 || index >= Count() ? nullptr : m_children[size_t(index)];
}

// Renumbers all siblings in one pass if the order has changed since the last call, so a series of
// moves costs nothing until an index is needed.
int Object::Index() const {
    if (m_parent && m_parent->m_isOrderOld) {
        for (int i = 0; i < m_parent->Count(); ++i) m_parent->m_children[size_t(i)]->m_index = i;
        m_parent->m_isOrderOld = false;
    }
    return m_index;
}

void Object::SetIndex(int index) {
    if (!m_parent) return;
    auto& siblings = m_parent->m_children;
    index = std::clamp(index, 0, int(siblings.size()) - 1);
    int from = Index();
    if (index == from) return;
    // Rotating shifts only the children between the two places. Moving A from 0 to 2 in A, B, C, D
    // gives B, C, A, D; moving D from 3 to 1 gives A, D, B, C.
    auto at = siblings.begin();
    if (index > from)
        std::rotate(at + from, at + from + 1, at + index + 1);
    else
        std::rotate(at + index, at + from, at + from + 1);
    m_parent->m_isOrderOld = true;
    MarkChanged();
}

// Lifts the deeper object to the depth of the other, then climbs with both until they are
// siblings, whose indices decide.
bool Object::IsBefore(const Object& other) const {
    auto depthOf = [](const Object* object) {
        int n = 0;
        for (; object->m_parent; object = object->m_parent) ++n;
        return n;
    };
    const Object *a = this, *b = &other;
    int depthA = depthOf(a), depthB = depthOf(b);
    bool isShallower = depthA < depthB;
    for (; depthA > depthB; --depthA) a = a->m_parent;
    for (; depthB > depthA; --depthB) b = b->m_parent;
    // One object is above the other, or they are the same. The higher one comes first; an object
    // is not before itself.
    if (a == b) return isShallower;
    while (a->m_parent != b->m_parent) a = a->m_parent, b = b->m_parent;
    if (a->m_parent) return a->Index() < b->Index();
    // Both are now roots without a common parent, so the order of the world's scenes decides.
    if (!a->m_world) return false;
    for (auto& scene : a->m_world->scenes)
        if (scene.second == a || scene.second == b) return scene.second == a;
    return false;
}

// -- showing and hiding
void Object::SetActive(bool on) {
    if (m_isActiveSelf == on) return;
    m_isActiveSelf = on;
    MarkChanged();
    // Only the object's own flag has changed. Below a hidden parent the resulting activity stays
    // false, and no hooks run.
    UpdateActivity();
}

void Object::CollectChangedComponents(std::vector<Component*>& to) {
    bool isActive = m_isActiveSelf && m_world && !m_isEnding && (!m_parent || m_parent->m_isActive);
    // Activity below depends on this object's, so if it stays the same the subtree can be skipped.
    // For the same reason m_isActive must be set before the children are visited.
    if (isActive == m_isActive) return;
    m_isActive = isActive;
    to.insert(to.end(), m_components.begin(), m_components.end());
    for (Object* child : m_children) child->CollectChangedComponents(to);
}

void Object::UpdateActivity() {
    // Hooks may call this function again, so each call uses its own range of this list. Destroyed components stay in
    // memory until the frame ends, so the pointers remain valid.
    static std::vector<Component*> s_changedComponents;
    size_t from = s_changedComponents.size();
    CollectChangedComponents(s_changedComponents);
    size_t to = s_changedComponents.size();
    if (from == to) return;
    // This object's state stands for the whole range, as nothing below a hidden object is active.
    // All components are stopped before the first Refresh, so no hook meets one that is still
    // waiting to be stopped.
    if (!m_isActive)
        for (size_t i = from; i < to; ++i) s_changedComponents[i]->StopAll();
    // Uses indices, not iterators, because a nested call may grow the vector and move its storage.
    for (size_t i = from; i < to; ++i) s_changedComponents[i]->Refresh();
    s_changedComponents.resize(from);
}

// -- destruction
// Objects that hooks move into this one are destroyed, too. Those moved out stay if their last hooks haven't run yet.
void Object::RunAllLastHooks() {
    auto isBelow = [this](const Object* object) {
        while (object && object != this) object = object->m_parent;
        return object;
    };
    std::vector<Component*> notifiedComponents, waitingComponents;
    auto addWaitingComponents = [&](auto& recurse, const Object* object) -> void {
        std::copy_if(object->m_components.begin(), object->m_components.end(), std::back_inserter(waitingComponents),
                     [](const Component* part) { return !part->m_hasRunLastHooks; });
        for (const Object* child : object->m_children) recurse(recurse, child);
    };
    // Repeats until a pass finds nothing to do, since each hook may add, move or destroy objects.
    for (bool isStable = false; !isStable;) {
        isStable = true;
        waitingComponents.clear();
        if (!m_isDead) addWaitingComponents(addWaitingComponents, this);
        // The list is a snapshot: an earlier hook may have moved a later component out or already
        // caused its last hooks to run, so both are checked again just before the call.
        for (Component* part : waitingComponents)
            if (!part->m_hasRunLastHooks && isBelow(part->m_host)) {
                isStable = false;
                notifiedComponents.push_back(part);
                part->RunLastHooks();
            }
        for (size_t i = 0; isStable && i < notifiedComponents.size(); ++i)  // isStable: no last hook is left to run
            if (Object* host = notifiedComponents[i]->m_host;
                !notifiedComponents[i]->m_isDead && !host->m_isEnding && !isBelow(host)) {
                isStable = false;
                host->Destroy();  // it was moved out after its last hooks
            }
    }
}

void Object::Destroy() {
    if (m_isEnding || m_isDead) return;
    // Set before UpdateActivity, which thereby treats the object as inactive, and it turns a
    // repeated Destroy from a hook into a no-op.
    m_isEnding = true;
    UpdateActivity();
    RunAllLastHooks();
    if (m_isDead) return;  // a hook destroyed an object above it
    // Fills the cached matrix while the parent is still known. The fields below are written
    // without marking it as old, so it stays valid after Detach.
    Matrix();
    Vector3 position = Position(), scale = WorldScale();
    Quaternion rotation = Rotation();
    MarkChanged();
    Detach();
    m_position = position;  // keeps its world placement for code that still uses it
    m_rotation = rotation;
    m_scale = scale;
    End();
    // Without a world the object is freed right here, so no member may be used after this line.
    if (!World::Exists()) DeleteDeadObjects();
}

// Marks the whole subtree dead and queues each object separately, which is why the destructor of a
// dead object leaves its children alone.
void Object::End() {
    m_isDead = true;
    m_isActive = false;
    for (Component* part : m_components) part->End();
    for (Object* child : m_children) child->End();
    Forget();
    DeleteLater(this);
}

void Object::DestroyAfter(float seconds) {
    auto* world = m_world ? m_world : WorldInner::Get();
    // The small deduction makes a delay of 0 due already. Without a world the request is dropped.
    if (world) world->timedDestructions.emplace_back(WorldClock().now + seconds - 1e-5, this);
}

void Object::SurviveSceneChange() {
    auto* world = m_world ? m_world : WorldInner::Get();
    if (!world || m_isDead || m_parent == world->scenes[0].second) return;
    // The root of the first scene holds the survivors. The object leaves its old parent but keeps
    // its world placement.
    SetParent(world->scenes[0].second);
}

// -- components
Ref<Component> Object::Add(const Type& type) {
    if (m_isDead) return {};
    if (!type.make) {
        Log(ELog::Error, "This class cannot be added, or has no COMPONENT line: " + type.name);
        return {};
    }
    Component* part = type.make();
    Ref<Component> ref = part;
    // Host and type must be set before the component is listed, as First() and the other searches
    // read m_type without a check.
    part->m_host = this;
    part->m_type = &type.Ready();
    m_components.push_back(part);
    if (m_world) m_world->Register(part);
    MarkChanged();
    // In a hidden object the component waits for the UpdateActivity that shows it.
    if (m_isActive) part->Refresh();
    return ref;
}

std::vector<Ref<Component>> Object::Components() const { return {m_components.begin(), m_components.end()}; }

Component* Object::First(const Type& type) const {
    for (Component* part : m_components)
        if (part->m_type->Is(type)) return part;
    // An empty name marks an unregistered type; checking only after a miss keeps successful
    // searches fast.
    if (type.name.empty()) ReportUnregistered(type);
    return nullptr;
}

// The search starts with the object itself, as does FirstBelow.
Component* Object::FirstAbove(const Type& type) const {
    for (const Object* at = this; at; at = at->m_parent)
        if (Component* part = at->First(type)) return part;
    return nullptr;
}

Component* Object::FirstBelow(const Type& type, bool hiddenToo) const {
    if (!hiddenToo && !m_isActive) return nullptr;
    if (Component* part = First(type)) return part;
    for (const Object* child : m_children)
        if (Component* part = child->FirstBelow(type, hiddenToo)) return part;
    return nullptr;
}

// Walks the live lists, so `visit` must not add or remove components or children.
void Object::VisitBelow(const Type& type, bool hiddenToo, const std::function<void(Component*)>& visit) const {
    if (!hiddenToo && !m_isActive) return;
    for (Component* part : m_components)
        if (part->m_type->Is(type)) visit(part);
    for (const Object* child : m_children) child->VisitBelow(type, hiddenToo, visit);
}

// Searches level by level, using a queue that keeps its memory between calls. The object itself is
// not tested, and children without children are not queued.
Ref<Object> Object::Find(std::string_view wantedName) const {
    static thread_local std::vector<const Object*> s_queue;
    s_queue.assign(1, this);
    for (size_t i = 0; i < s_queue.size(); ++i)
        for (Object* child : s_queue[i]->m_children) {
            if (child->name == wantedName) return child;
            if (!child->m_children.empty()) s_queue.push_back(child);
        }
    return {};
}

bool Object::Receive(std::string_view operation, std::span<const Value> arguments) {
    bool isCalled = false;
    // A copy, because an operation may add components to the list while it is being walked.
    auto parts = m_components;
    for (Component* part : parts)
        if (!part->m_isDead) isCalled |= part->Receive(operation, arguments);
    return isCalled;
}

bool Object::ReceiveUp(std::string_view operation, std::span<const Value> arguments) {
    // The path is collected first, so an operation that moves an object doesn't change who is
    // called. The call doesn't stop at the first object that responds.
    std::vector<Object*> objects;
    for (Object* at = this; at; at = at->ParentOrNull()) objects.push_back(at);
    bool isCalled = false;
    for (Object* object : objects)
        if (!object->m_isDead) isCalled |= object->Receive(operation, arguments);
    return isCalled;
}

// -- layers
int Object::Layer() const {
    for (const Object* at = this; at; at = at->m_parent)
        if (at->m_layer >= 0) return at->m_layer;
    return 0;
}

void Object::SetLayer(int layer) {
    // -1 is valid and means that the layer is inherited.
    if (layer < -1 || layer > 31) return Log(ELog::Error, "There is no layer " + std::to_string(layer));
    if (layer != m_layer) {
        m_layer = layer;
        if (m_world) ++m_world->treeChangeCount;
        MarkChanged();
    }
}

void Object::SetLayerOfTree(int layer) {
    SetLayer(layer);
    // Passes -1 down, so the whole subtree follows this object's layer, even after later changes.
    for (Object* child : m_children) child->SetLayerOfTree(-1);
}

int LayerNumber(std::string_view name) {
    if (auto number = Parse<int>(name)) return *number >= 0 && *number < 32 ? *number : -1;
    static Ref<TextAsset> s_layersText;
    static std::map<std::string, int, std::less<>> s_layers;
    // The table is read on first use, and again whenever the reference is empty.
    if (!s_layersText) {
        s_layers.clear();
        s_layersText = Load<TextAsset>("layers");
        // A line such as "8 water" maps water to 8. If a name occurs twice, the first line wins.
        for (const auto& words : WordsPerLine(s_layersText ? s_layersText->text : ""))
            if (auto number = Parse<int>(words[0]); number && words.size() > 1) s_layers.emplace(words[1], *number);
    }
    auto at = s_layers.find(name);
    return at == s_layers.end() ? -1 : at->second;
}
