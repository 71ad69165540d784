// Copies trees of objects with all that their components describe.
#pragma once
#include "world/object.h"

struct Copier {
    std::vector<std::pair<const Component*, Component*>> parts;
    std::vector<const Object*> objects;

    Object* Add(const Object& from, Object* parent = nullptr);  // the tree and its components, still without values
    void Fill();  // after the last Add: references find their counterparts
    static Component* Counterpart(const Component& one) { return one.m_copy; }  // before Fill
    void Tell();                                                                // that fields were written

private:
    void Value(const Type& type, void* to, const void* from);
    void Reference(const Type& type, AnyRef& to, const AnyRef& from);
};
