// Copies trees of objects, with the described fields of their components.
#pragma once
#include "world/object.h"

struct Copier {
    std::vector<std::pair<const Component*, Component*>> parts;
    std::vector<const Object*> originals;

    Object* Add(const Object& from, Object* parent = nullptr);  // copies objects and components, without fields
    void CopyFields();  // call after the last Add; references between copied objects refer to the copies
    static Component* Counterpart(const Component& part) { return part.m_copy; }  // null after CopyFields
    void NotifyChanged();

private:
    void CopyValue(const Type& type, void* to, const void* from);
    void CopyReference(const Type& type, AnyRef& to, const AnyRef& from);
};
