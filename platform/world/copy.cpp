/*
 * Copies a tree of objects in two passes, so that references within the tree lead to the copies.
 * Add builds the bare objects and components and leaves in each original's `m_copy` a pointer to
 * its copy. CopyFields then copies values by their type descriptions, redirects references through
 * `m_copy` and clears these marks. Object::Copy runs both, attaches the result and calls Changed
 * on the new components; CopyTemplate makes no such calls.
 */
#include "world/copy.h"

#include <cstring>

#include "core/configured_call.h"
#include "core/log.h"
#include "world/inner.h"

Object* Copier::Add(const Object& from, Object* parent) {
    auto* to = new Object;
    to->name = from.name;
    to->tag = from.tag;
    to->m_isActiveSelf = from.m_isActiveSelf;
    to->m_layer = from.m_layer;
    to->m_position = from.m_position;
    to->m_rotation = from.m_rotation;
    to->m_scale = from.m_scale;
    to->m_components.reserve(from.m_components.size());
    to->m_children.reserve(from.m_children.size());
    if (parent) to->Attach(parent);
    from.m_copy = to;
    originals.push_back(&from);
    for (const Component* part : from.m_components) {
        Component* copy = part->m_type->make();
        copy->m_host = to;
        copy->m_type = part->m_type;
        copy->m_isEnabled = part->m_isEnabled;
        to->m_components.push_back(copy);
        part->m_copy = copy;
        parts.emplace_back(part, copy);
    }
    for (const Object* child : from.m_children) Add(*child, to);
    return to;
}

void Copier::CopyFields() {
    for (auto& [from, to] : parts) {
        const Type& type = from->m_type->Ready();
        for (const Field& field : type.fields)
            CopyValue(*field.type, reinterpret_cast<char*>(to) + field.offset,
                      reinterpret_cast<const char*>(from) + field.offset);
    }
    // The marks are cleared only after the last field, as a component may refer to one that comes
    // earlier or later in the list. A mark left behind would draw the references of a later copy
    // to this one.
    for (auto& [from, to] : parts) from->m_copy = nullptr;
    for (const Object* from : originals) from->m_copy = nullptr;
}

void Copier::NotifyChanged() {
    // An earlier Changed can kill a later component of the list, so this is tested right before
    // each call.
    for (auto& [from, to] : parts)
        if (Component* part = to; !part->m_isDead) LogExceptions([&] { part->Changed(); });
}

// A target outside the copied tree has no `m_copy`, so the copy refers to the same target as the
// original. The dynamic casts serve types whose flags name neither an object nor a component.
void Copier::CopyReference(const Type& type, AnyRef& to, const AnyRef& from) {
    const Tracked* copy = nullptr;
    if (Tracked* target = from.Target()) {
        if (type.refersToObject)
            copy = static_cast<Object*>(target)->m_copy;
        else if (type.refersToComponent)
            copy = static_cast<Component*>(target)->m_copy;
        else if (auto* object = dynamic_cast<Object*>(target))
            copy = object->m_copy;
        else if (auto* part = dynamic_cast<Component*>(target))
            copy = part->m_copy;
    }
    to = copy ? AnyRef(copy->GetBlock()) : from;
}

void Copier::CopyValue(const Type& unfilled, void* to, const void* from) {
    const Type& type = unfilled.Ready();
    void* source = const_cast<void*>(from);  // `type.at` takes no const pointer
    switch (type.kind) {
        case ETypeKind::Reference:
            return CopyReference(type, *static_cast<AnyRef*>(to), *static_cast<const AnyRef*>(from));
        case ETypeKind::Text: *static_cast<std::string*>(to) = *static_cast<const std::string*>(from); return;
        case ETypeKind::Value: *static_cast<::Value*>(to) = *static_cast<const ::Value*>(from); return;
        case ETypeKind::Event:
            for (auto& call : static_cast<const AnyEvent*>(from)->ConfiguredCalls()) {
                // Each call is duplicated, because redirecting the target of a shared one would
                // change the original too.
                auto copy = std::make_shared<ConfiguredCall>(*call);
                CopyReference(type, copy->target, call->target);
                static_cast<AnyEvent*>(to)->AddConfiguredCall(std::move(copy));
            }
            return;
        case ETypeKind::List:
        case ETypeKind::Optional: {
            size_t count = type.count(from);
            // Emptying a growable list first gives it new items. Events inside old items would
            // keep their calls, as calls are added and not replaced.
            type.resize(to, 0);
            type.resize(to, count);
            for (size_t i = 0; i < count; ++i) CopyValue(*type.item, type.at(to, i), type.at(source, i));
            return;
        }
        case ETypeKind::Record:
            for (const Field& field : type.fields)
                CopyValue(*field.type, static_cast<char*>(to) + field.offset,
                          static_cast<const char*>(from) + field.offset);
            return;
        default: std::memcpy(to, from, type.size);
    }
}

// -- copying objects
Ref<Object> Object::CopyTemplate(Ref<Object> parent) const {
    Copier copier;
    Ref<Object> copy = copier.Add(*this);
    copier.CopyFields();
    if (parent) copy->Attach(&*parent);
    return copy;
}

Ref<Object> Object::Copy(Ref<Object> parent) const {
    Object* newParent = ParentOrScene(parent);
    Copier copier;
    Ref<Object> copy = copier.Add(*this);
    copier.CopyFields();
    copy->Attach(newParent);
    copier.NotifyChanged();
    // Changed can destroy the new object, so the reference is tested again.
    if (copy) copy->UpdateActivity();
    return copy;
}

Ref<Object> Object::Copy(Vector3 position, Quaternion rotation, Ref<Object> parent) const {
    Object* newParent = ParentOrScene(parent);
    Copier copier;
    Ref<Object> copy = copier.Add(*this);
    copier.CopyFields();
    copy->Attach(newParent);
    // Set after Attach, when the parent is known, and before Changed, so that components see the
    // final place.
    copy->SetPosition(position);
    copy->SetRotation(rotation);
    copier.NotifyChanged();
    if (copy) copy->UpdateActivity();
    return copy;
}
