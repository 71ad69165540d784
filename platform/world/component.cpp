/*
 * Keeps the registry of component classes and takes each component from waking to deletion.
 * RegisterComponent fills the registry, which is then searched by name, by C++ type or by base
 * class. Refresh compares the wanted state with the current one and calls hooks only for a
 * difference; SetEnabled and RunLastHooks both go through it. Destroy runs the last hooks, then
 * End cuts the links to the world and queues the component for deletion. Hooks may call back into
 * these methods, so the state flags are set before the hooks run.
 */
#include "world/component.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>
#include <typeindex>

#include "core/log.h"
#include "core/text.h"
#include "world/inner.h"

// -- component classes
static std::map<std::string, Type*, std::less<>>& TypesByName() {
    // Created at the first call, because COMPONENT lines register during static initialisation,
    // whose order across source files isn't fixed.
    static std::map<std::string, Type*, std::less<>> types;
    return types;
}
static std::unordered_map<std::type_index, const Type*>& TypesByRtti() {
    static std::unordered_map<std::type_index, const Type*> classes;
    return classes;
}

// Stores `fill` without running it, because the base class, whose members it copies, may not be
// registered yet.
const Type* RegisterComponent(Type& type, const Type* baseClass, const char* name, unsigned hooks, Component* (*make)(),
                              void (*fill)(Type&), const std::type_info& rtti) {
    std::string_view shortName = name;
    // `game::Horn` is registered as `Horn`, so two classes of that name in different namespaces
    // clash and end the program.
    if (size_t colon = shortName.rfind(':'); colon != shortName.npos) shortName.remove_prefix(colon + 1);
    type.name = shortName;
    type.baseClass = baseClass;
    type.kind = ETypeKind::Record;
    type.hooks = hooks;
    type.make = make;
    type.fill = fill;
    if (!TypesByName().emplace(type.name, &type).second) {
        std::fprintf(stderr, "Two components are called %s\n", name);
        std::abort();
    }
    TypesByRtti()[rtti] = &type;
    return &type;
}

const Type* Type::Find(std::string_view component) {
    auto at = TypesByName().find(component);
    return at == TypesByName().end() ? nullptr : &at->second->Ready();
}

std::vector<const Type*> DerivedClasses(const Type& component) {
    std::vector<const Type*> classes;
    for (auto& [name, type] : TypesByName())
        if (type->Is(component)) classes.push_back(&type->Ready());
    return classes;
}

const Type& TypeOf(const Component& component) {
    if (component.Class()) return component.Class()->Ready();
    // A component without m_type is found by its actual class, which typeid gives even through a
    // reference to the base.
    auto at = TypesByRtti().find(typeid(component));
    if (at == TypesByRtti().end())
        throw std::logic_error(std::string("no COMPONENT line for ") + typeid(component).name());
    return at->second->Ready();
}

Variable VariableOf(Component& component) { return {&TypeOf(component), static_cast<void*>(&component)}; }

// Component itself has no COMPONENT line that would set its name.
[[maybe_unused]] static const bool s_isNamed = (s_type<Component>.name = "Component", true);
void ReportUnregistered(const Type& type) {
    static std::set<const Type*> s_reportedTypes;
    if (type.name.empty() && s_reportedTypes.insert(&type).second)
        LogExceptions(
            [] { throw std::logic_error("Nothing is found when searching for a class without a COMPONENT line"); });
}

const std::vector<WorldInner::Class*>& WorldInner::Family(const Type& type) {
    ReportUnregistered(type);
    // The list is built at the first search for a type and then kept. It includes derived classes,
    // so `classes` must keep its elements in place for the stored pointers.
    auto [at, isNew] = families.try_emplace(&type);
    if (isNew)
        for (auto& [name, other] : TypesByName())
            if (other->Is(type)) at->second.push_back(&classes[other]);
    return at->second;
}

// -- life cycle
bool Component::EndWhenDisabled(AnyCallback& callback) {
    if (m_isShownAndEnabled)
        callback.ExpireWith(m_subscriptions);
    else
        Log(ELog::Warning, Format("{0} on {1} will not receive the event: Listen was called while hidden or disabled",
                                  TypeOf(*this).name, m_host ? m_host->name : "no object"));
    return m_isShownAndEnabled;
}

void Component::SetEnabled(bool on) {
    m_isEnabled = on;
    Refresh();
}

// Calls the hooks after a change of activity. A hook may change it again, which calls Refresh recursively.
void Component::Refresh() {
    if (m_hasRunLastHooks || !m_host) return;
    if (m_host->m_isActive && !m_isWoken && !m_isLeaving) {
        // Set before the hook, so that a nested Refresh can't wake the component twice.
        m_isWoken = true;
        LogExceptions([&] { OnWake(); });
        if (m_hasRunLastHooks) return;
    }
    // Worked out after OnWake, which may have hidden or disabled the component. If a nested call
    // has already made the change, the states match and nothing more happens.
    bool isShownAndEnabled = m_host->m_isActive && m_isEnabled && !m_isLeaving;
    if (isShownAndEnabled == m_isShownAndEnabled) return;
    m_isShownAndEnabled = isShownAndEnabled;
    if (!isShownAndEnabled) m_subscriptions.End();
    if (WorldInner* world = m_host->m_world) {
        if (isShownAndEnabled)
            world->EnterPasses(this);
        else
            world->LeavePasses(this);
    }
    LogExceptions([&] {
        if (isShownAndEnabled)
            OnEnable();
        else
            OnDisable();
    });
}

// Runs the hooks that are still due, before the component is destroyed alone or with its object.
void Component::RunLastHooks() {
    if (m_hasRunLastHooks) return;
    StopAll();
    // Makes Refresh treat the component as hidden, so OnDisable runs if it was enabled, and one
    // that never woke doesn't wake now.
    m_isLeaving = true;
    Refresh();
    // OnDisable may have called Destroy, which then ran the remaining steps, including OnDestroy.
    if (m_hasRunLastHooks) return;
    m_hasRunLastHooks = true;
    if (m_isWoken) LogExceptions([&] { OnDestroy(); });
}

void Component::Destroy() {
    if (m_hasRunLastHooks || !m_host) return;
    RunLastHooks();
    // True if OnDisable called Destroy, which then finished the work. Going on would queue the
    // component for deletion twice.
    if (m_isDead) return;
    std::erase(m_host->m_components, this);
    End();
    // Without a world, no end of a frame comes to free the memory. The component may be gone after
    // this call.
    if (!World::Exists()) DeleteDeadObjects();
}

// Needs a host. Stops the routines again, since OnDisable can start new ones after RunLastHooks
// has stopped the others. The flag set first keeps Start from adding more.
void Component::End() {
    m_hasRunLastHooks = m_isDead = true;
    StopAll();
    if (m_host->m_world) m_host->m_world->Unregister(this);
    Forget();
    DeleteLater(this);
}

// Returns false if the class has no such operation or the arguments don't fit.
bool Component::Receive(std::string_view operation, std::span<const Value> arguments) {
    const Type& type = m_type ? m_type->Ready() : TypeOf(*this);
    const auto found = std::ranges::find(type.operations, operation, &Operation::name);
    if (found == type.operations.end()) return false;
    bool isCalled = true;  // stays true if the operation throws
    LogExceptions([&] { isCalled = found->call(this, found->operation, arguments); });
    if (!isCalled) Log(ELog::Warning, "The arguments do not fit " + type.name + "::" + found->name);
    return isCalled;
}

// -- routines
static uint64_t HashName(std::string_view name) { return name.empty() ? 0 : std::hash<std::string_view>()(name) | 1; }

RoutineHandle Component::Start(std::string_view name, Routine routine) {
    if (!m_host || !m_host->m_isActive || m_hasRunLastHooks || !routine.m_handle) return {};
    RoutineHandle handle(routine.Release());
    RoutineRecord* record = handle.m_record;
    // The hash is 0 without a name and odd otherwise, so the two never match. Stop with an empty
    // name therefore ends the unnamed routines.
    record->name = HashName(name);
    record->isRunning = true;
    record->owner = this;
    RoutineRecord** end = &m_routines;
    while (*end) end = &(*end)->next;
    *end = record;
    m_host->m_world->routines.push_back(handle);
    // Runs only after the routine is linked, because this first step may call StopAll, which must
    // find this routine too.
    handle.Step();
    return handle;
}

void Component::Stop(std::string_view name) {
    if (!m_routines) return;
    std::vector<RoutineHandle> found;  // found first, because stopping one may start or stop others
    for (RoutineRecord* routine = m_routines; routine; routine = routine->next)
        if (routine->name == HashName(name)) found.emplace_back(routine);
    for (RoutineHandle& routine : found) routine.Stop();
}

void Component::StopAll() {
    if (!m_routines) return;
    std::vector<RoutineHandle> routines;
    for (RoutineRecord* routine = m_routines; routine; routine = routine->next) routines.emplace_back(routine);
    for (RoutineHandle& routine : routines) routine.Stop();
}

void Component::Unlink(RoutineRecord* endedRoutine) {
    // `at` points to the link, not to the record, so removing the first routine needs no special
    // case. A routine that isn't in the list changes nothing.
    for (RoutineRecord** at = &m_routines; *at; at = &(*at)->next)
        if (*at == endedRoutine) {
            *at = endedRoutine->next;
            return;
        }
}
