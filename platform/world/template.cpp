/*
 * Builds trees of objects from the text of templates and scenes, and checks or prints such trees.
 * TemplateBuilder::Read works in passes: lines create objects and components and queue their
 * settings, then the settings are applied, then references left open are bound to objects with
 * matching names. This order lets a setting or field refer to an object that a later line creates.
 * Included templates are copied in, while s_openFiles lists the files being read, to detect loops.
 * An error in a line is logged and kept as a finding, and reading goes on.
 */
#include "world/template.h"

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "core/bundle_rules.h"
#include "core/log.h"
#include "core/text.h"
#include "world/copy.h"
#include "world/notation.h"

TemplateBase::~TemplateBase() {
    for (Ref<Object>& root : roots)
        if (root) root->Destroy();
}

namespace {
struct OpenFile;
std::vector<OpenFile*> s_openFiles;  // files that are being read: a template and those that it includes
struct OpenFile {
    std::string name;
    bool isLoop = false;
    // Constructor and destructor push and pop, so an OpenFile must be a local variable: the last
    // one opened has to be the first one closed.
    explicit OpenFile(std::string file) : name(std::move(file)) { s_openFiles.push_back(this); }
    ~OpenFile() { s_openFiles.pop_back(); }
};

struct Subject {  // the object or component that a line describes
    Object* object = nullptr;
    Component* part = nullptr;
    bool isNew = false;  // created empty by this line, so most lines below it add children instead of changing them
};
struct Setting {
    Subject owner;
    std::string name;
    // A view, not a copy: the text it points into must stay until ApplySetting has run.
    std::string_view value;
    int line;
};

// A named component type is looked up with First. Otherwise the object itself is tried before its
// components, and the first that the cast accepts wins. The result is null if none fits.
Ref<Tracked> FindTarget(const Type& reference, const Ref<Object>& object) {  // the object, or its matching component
    if (!object || !reference.cast || reference.refersToObject) return object;
    if (reference.refersToComponent && !reference.item->name.empty()) return object->First(*reference.item);
    if (reference.cast(&*object)) return object;
    for (const Ref<Component>& part : object->Components())
        if (reference.cast(&*part)) return part;
    return {};
}

class Descendants {  // finds objects below another by name: the nearest level first, then file order
public:
    // Make one only when the tree below the object is complete: the index that Find builds is not
    // updated when objects are added, renamed or destroyed.
    explicit Descendants(Object* from) : m_ancestor(from) {}
    Object* Find(std::string_view name) {
        // The first three searches walk the tree, as an index would hardly pay off for them. The
        // fourth builds the index, and later ones use it.
        if (++m_searchCount < 4) return Search(name);
        if (m_objectsByName.empty()) Search({});
        auto at = m_objectsByName.find(name);
        return at == m_objectsByName.end() ? nullptr : at->second;
    }
    Object* Ancestor() const { return m_ancestor; }

private:
    Object* Search(std::string_view name) {  // with an empty name, fills m_objectsByName instead
        std::vector<Object*> queue{m_ancestor};
        for (size_t i = 0; i < queue.size(); ++i)
            for (Object* child : queue[i]->Children()) {
                // emplace keeps the first entry of a name, so the index gives the same object as a
                // walk would: the nearest level, then file order. The keys are views of the
                // objects' own names.
                if (name.empty())
                    m_objectsByName.emplace(child->name, child);
                else if (child->name == name)
                    return child;
                // Appending while the loop runs makes this a search by levels: all children of one
                // level are looked at before those of the next. The loop uses an index because the
                // vector may move when it grows.
                queue.push_back(child);
            }
        return nullptr;
    }
    Object* m_ancestor;
    int m_searchCount = 0;
    std::unordered_map<std::string_view, Object*> m_objectsByName;
};

class TemplateBuilder {
public:
    TemplateBuilder(TemplateBase& out, bool isScene) : m_out(out), m_isScene(isScene) {}

    void Read(std::string_view text) {
        OpenFile openFile(m_isScene ? "" : m_out.name);
        auto lines = ReadLines(text);
        // Closes lines that are indented as far as this one or further. With open lines at 0, 2
        // and 4, a line at 2 closes the last two, and the line at 0 becomes its parent.
        for (const NotationLine& line : lines) try {
                while (!m_openLines.empty() && m_openLines.back().indent >= line.indent) m_openLines.pop_back();
                m_openLines.push_back({line.indent, {}});  // if this line has an error, lines nested in it are skipped
                m_openLines.back().subjects = ReadLine(line);
            } catch (const ParseError& error) {
                AddError(line.number, error.what());
            }
        // Runs after all lines, so that a path may lead to an object further down in the file.
        for (const Setting& setting : m_settings) try {
                ApplySetting(setting);
            } catch (const ParseError& error) {
                AddError(setting.line, setting.name + ": " + error.what());
            }
        // Must come before binding: components of replaced objects are gone then, and the tests
        // for null below skip them.
        m_replacedObjects->Destroy();
        Object* lastObject = nullptr;
        for (auto& [part, line] : m_out.componentLines) {  // reuses m_descendants for components of the same object
            if (!part) continue;
            // Descendants of the previous object would give wrong matches, so a new host needs a
            // new search. Lines of one object usually follow each other and share it.
            if (part->Host() != lastObject) m_descendants.emplace(Descendants(lastObject = part->Host()));
            BindFields(*part);
        }
        // Copied components were bound when their own template was read. They are bound again only
        // where this file added something on or below their object, because a new child may match
        // one of their fields.
        for (const Ref<Component>& part : m_includedParts)
            if (part && m_alteredObjects.contains(part->Host())) {
                m_descendants.emplace(Descendants(part->Host()));
                BindFields(*part);
            }
        // Set by FindIncluded, perhaps while a nested file was being read. Without its roots this
        // template counts as missing for the files that include it.
        if (openFile.isLoop) {
            AddError(1, "this template includes itself");
            for (Ref<Object>& root : m_out.roots)
                if (root) root->Destroy();
            m_out.roots.clear();
        }
    }

private:
    struct OpenLine {
        int indent;
        std::vector<Subject> subjects;
    };

    void AddError(int line, std::string text) {
        std::string file = m_out.name + (m_isScene ? ".scene" : ".template");
        // The log comes first, because the next line moves both strings away.
        Log(ELog::Error, file + ":" + std::to_string(line) + ": " + text);
        m_out.findings.push_back({true, std::move(file), line, std::move(text)});
    }

    // -- creating objects and components
    std::vector<Subject> ReadLine(const NotationLine& line) {
        static const std::vector<Subject> s_noSubjects;
        // Read has already pushed this line, so its parent is the last but one.
        const auto& parents = m_openLines.size() > 1 ? m_openLines[m_openLines.size() - 2].subjects : s_noSubjects;
        bool isTopLevel = m_openLines.size() == 1;
        if (!isTopLevel && parents.empty()) return {};  // the parent line has an error or, like "row[0]", no objects
        Notation text(line.text);
        std::vector<Subject> subjects;
        if (line.isObject) {
            text.Expect('-');
            // At the top level one empty Subject stands in for the parent: ReadObject makes
            // objects per parent, and would make none for an empty list.
            subjects = ReadObject(text, isTopLevel ? std::vector<Subject>{{}} : parents);
        } else if (isTopLevel) {
            throw ParseError{"this line needs an object above it"};
        } else if (line.hasOnlyFields) {
            // Fields without a component name belong to what the parent line describes, and so do
            // lines nested below them.
            subjects = parents;
        } else {
            std::string name = text.ReadName();
            const Type* type = Type::Find(name);
            if (!type) throw ParseError{"there is no component " + name};
            if (BundleRulesScope::IsActive() && !IsForBundles(*type))
                throw ParseError{"bundles may not create " + name};
            // A parent line such as "- row[3]" has three subjects, so each row gets the component.
            for (const Subject& owner : parents)
                subjects.push_back({owner.object, FindOrAddPart(owner, *type, line.number)});
        }
        while (text.Peek()) {
            std::string name = text.ReadName();
            text.Expect('=');
            std::string_view value = text.SkipValue();
            // One setting per subject: two fields on a line that describes three rows are queued
            // as six settings.
            for (const Subject& owner : subjects) m_settings.push_back({owner, name, value, line.number});
        }
        return subjects;
    }

    Component* FindOrAddPart(const Subject& owner, const Type& type, int line) {
        // In a new object, two lines with the same component add two of them. In an object that
        // was there before or was copied, the line changes the first component of this type.
        Component* part = owner.isNew ? nullptr : owner.object->First(type);
        if (!part) {
            if (!type.make) throw ParseError{type.name + " is abstract: use a derived class"};
            part = &*owner.object->Add(type);
            MarkAltered(owner.object);
        }
        // Noted for components that existed before as well: Read binds the fields of the
        // components in this list, and CheckTemplate takes line numbers from it.
        m_out.componentLines.emplace_back(part, line);
        return part;
    }

    void MarkAltered(Object* object) {
        // Walks up to the top, but stops at an object that is marked already, since its ancestors
        // were marked along with it. Adding to Window/panel marks panel and Window; adding to
        // panel again stops at once.
        for (; object && m_alteredObjects.insert(object).second; object = object->ParentPointer()) {
        }
    }

    struct ObjectLine {  // a line such as "- name[3] <Kit/Button>"
        std::vector<std::string> path;
        std::optional<int> rowCount;
        const TemplateBase* source = nullptr;
    };

    std::vector<Subject> ReadObject(Notation& text, const std::vector<Subject>& parents) {
        ObjectLine objectLine;
        if (text.Peek() != '<') objectLine.path = text.ReadPath();
        if (text.CurrentChar() == '[') objectLine.rowCount = ReadRowCount(text);
        if (text.Peek() == '<') {
            const std::string_view name = text.ReadAssetName();
            objectLine.source = FindIncluded(name);
            if (!objectLine.source) throw ParseError{"there is no template <" + std::string(name) + ">"};
            // A line such as "- <Kit/Button>" has no name of its own and takes that of the
            // template's root.
            if (objectLine.path.empty()) objectLine.path = {objectLine.source->roots[0]->name};
        }
        std::vector<Subject> subjects;
        for (const Subject& owner : parents) {
            // More than one step means that the line looks up an object instead of creating one.
            if (objectLine.path.size() > 1) {
                subjects.push_back(FindByPath(objectLine, owner));
                continue;
            }
            if (!objectLine.rowCount) subjects.push_back(FindOrCreate(objectLine, owner, objectLine.path[0]));
            // "- row[3]" describes row0, row1 and row2, and "- row[0]" describes nothing, so lines
            // nested below it are skipped without an error.
            for (int row = 0; row < objectLine.rowCount.value_or(0); ++row)
                subjects.push_back(FindOrCreate(objectLine, owner, objectLine.path[0] + std::to_string(row)));
        }
        return subjects;
    }

    static int ReadRowCount(Notation& text) {
        text.Expect('[');
        const auto count = Value(text.ReadAny()).As<int>();
        text.Expect(']');
        // Accepts 0 to 10000. A value that is not a whole number ends here too, as an empty
        // result.
        if (!count || *count < 0 || *count > 10000) throw ParseError{"the number of rows is missing"};
        return *count;
    }

    // Finds the object of a line with a path, such as "- Window/button". It must exist already.
    static Subject FindByPath(const ObjectLine& objectLine, const Subject& owner) {
        // At the top level there is no owner to search from, so a path there is an error.
        const Ref<Object> found = owner.object ? FollowPath(owner.object, objectLine.path) : Ref<Object>();
        if (!found) throw ParseError{"there is no object at this path"};
        if (objectLine.source) throw ParseError{"a path cannot create an object"};
        return {&*found};
    }

    // Without a source, an existing child is returned as it is. With one, a copy of the source
    // takes its place. If there is no such child, either an empty object or a copy is added.
    Subject FindOrCreate(const ObjectLine& objectLine, const Subject& owner, std::string name) {
        const Ref<Object> existingChild = FindExistingChild(owner, name);
        if (existingChild && !objectLine.source) return {&*existingChild};
        Object* newObject = objectLine.source ? CopyOf(*objectLine.source) : &*Object::CreateTemplate("");
        newObject->name = std::move(name);
        Insert(newObject, owner.object, existingChild);
        if (objectLine.rowCount) m_rowObjects.insert(newObject);
        // A copy does not count as new, since it arrives with children and components that the
        // lines below may change.
        return {newObject, nullptr, !objectLine.source};
    }

    // Returns the existing child that a line changes or replaces, or null if it adds one. In a new object, only rows
    // made by a line such as "- row[3]" can be changed.
    Ref<Object> FindExistingChild(const Subject& owner, const std::string& name) const {
        // Two lines "- label" in a new object therefore make two children, while "- row1" after "-
        // row[3]" changes the second row.
        if (owner.object)
            for (Object* child : owner.object->Children())
                if (child->name == name && (!owner.isNew || m_rowObjects.contains(child))) return child;
        return {};
    }

    void Insert(Object* object, Object* parent, const Ref<Object>& replacedObject) {
        if (parent) {
            object->SetParent(parent, Keep::Local);
            if (replacedObject) {  // replaces it at the same place
                // The index is read before the old object leaves its parent. Among the children a,
                // b and c, replacing b gives 1, and the new object moves there once b is gone.
                int index = replacedObject->Index();
                replacedObject->SetParent(m_replacedObjects);
                object->SetIndex(index);
            }
            MarkAltered(parent);
        } else {
            if (!m_isScene && !m_out.roots.empty()) {
                // Hands the surplus object to m_replacedObjects, which is destroyed after the
                // settings; otherwise nothing would own it once the error is thrown.
                object->SetParent(m_replacedObjects);
                throw ParseError{"a template can only have a single object at the top"};
            }
            m_out.roots.emplace_back(object);
        }
    }

    static const TemplateBase* FindIncluded(std::string_view name) {
        bool isLoop = false;
        // Marks the matching file and those opened after it, which together form the loop. If X
        // includes A, A includes B, and B asks for A, then A and B are marked but X is not.
        for (OpenFile* file : s_openFiles)
            if (isLoop |= file->name == name) file->isLoop = true;
        if (isLoop) return nullptr;
        Ref<Template> found = FindAsset(TypeOf<Template>(), name).As<Template>();
        // Null also for a template without a root, so callers may use roots[0] of the result.
        return found && found->root ? &*found : nullptr;
    }

    Object* CopyOf(const TemplateBase& source) {
        Copier copier;
        Object* copy = copier.Add(*source.roots[0]);
        // What the source file assigned explicitly stays assigned in the copy. Otherwise binding
        // by name could overwrite it here, and CheckTemplate could report a reference that was
        // left empty on purpose.
        for (const AssignedField& field : source.assignedFields)
            if (field.part)
                if (Component* part = Copier::Counterpart(*field.part)) MarkFieldAssigned(part, field.path);
        copier.CopyFields();
        for (auto& [from, to] : copier.parts) m_includedParts.emplace_back(to);
        return copy;
    }

    // -- setting fields
    static Ref<Object> FollowPath(Ref<Object> at, std::span<const std::string> path) {
        // A step "." stays at the same object. Once a name is not found, the remaining steps are
        // passed over and the result is null.
        for (const std::string& name : path)
            if (at && name != ".") at = at->Find(name);
        return at;
    }

    Ref<Object> Locate(Object* from, std::span<const std::string> path) const {
        // A path with a first step counts from the object that has the setting. If the first step
        // is empty, it counts from the top of the tree.
        if (!path[0].empty()) return FollowPath(from, path);
        Object* top = from;
        while (top->ParentPointer()) top = top->ParentPointer();
        if (path.size() == 2 && path[1].empty()) return top;
        path = path.subspan(1);
        if (Ref<Object> found = FollowPath(top, path)) return found;
        // From the top, the steps Window and button first mean an object Window below the top
        // object. If there is none, each root is tried: in a root called Window the first step is
        // dropped and button is searched there, in others both steps are followed.
        for (const Ref<Object>& root : m_out.roots) {  // the path may begin with a top object's name
            if (Ref<Object> found = root->name == path[0] ? FollowPath(root, path.subspan(1)) : FollowPath(root, path))
                return found;
        }
        return {};
    }

    // The functions keep a reference to the setting and a pointer to the builder, so the finder
    // must not outlive either.
    Notation::Finder FinderFor(const Setting& setting) {
        Notation::Finder finder;
        finder.path = [this, &setting](const Type& type, const std::vector<std::string>& path) {
            return FindTarget(type, Locate(setting.owner.object, path));
        };
        finder.asset = [this, &setting](const Type& type, std::string_view name) -> Ref<Tracked> {
            if (type.refersToObject || type.refersToComponent ||
                type.item == &s_type<Tracked>) {  // Tracked: an event's target
                // Tested before FindIncluded, which would mark the files as a loop and so cost
                // them all their objects. Here only this setting fails.
                for (OpenFile* file : s_openFiles)
                    if (file->name == name) throw ParseError{"<" + std::string(name) + "> refers back to this file"};
                const TemplateBase* found = FindIncluded(name);
                // Refers to the object in the loaded template itself. No copy is made, unlike for
                // a line that includes it.
                return found ? FindTarget(type, found->roots[0]) : Ref<Tracked>();
            }
            std::string reason = "there is no <" + std::string(name) + "> of the right type";
            try {
                if (Ref<Asset> found = FindAsset(*type.item, name)) return found;
            } catch (const DataError& error) {
                reason = "<" + std::string(name) + "> is damaged: " + error.what();
            }
            // With a placeholder the field still gets a usable asset, and the error is reported
            // here. Without one the error is thrown, and Read reports it.
            Ref<Asset> placeholder = Placeholder(*type.item);
            if (!placeholder) throw ParseError{reason};
            AddError(setting.line, setting.name + ": " + reason);
            return placeholder;
        };
        finder.onNone = [this, &setting](const Variable& reference) {  // keeps the reference from being bound by name
            // The address of the field identifies it: BindReference meets the same address when it
            // comes to this field.
            if (setting.owner.part) m_noneReferences.insert(reference.data);
        };
        return finder;
    }

    template <class T>
    static T ReadAs(const Setting& setting, const Notation::Finder& finder) {
        T value{};
        Notation(setting.value).Read(VariableOf(value), finder);
        return value;
    }

    void ApplySetting(const Setting& setting) {
        if (!setting.owner.object) return;
        Object& object = *setting.owner.object;
        Notation::Finder finder = FinderFor(setting);
        if (Component* part = setting.owner.part) {
            // Comes before the search for fields, so a component's own field called "enabled"
            // could not be set by a template.
            if (setting.name == "enabled") return part->SetEnabled(ReadAs<bool>(setting, finder));
            Variable field = VariableOf(*part).Find(setting.name);
            if (!field) throw ParseError{"there is no such field"};
            // Marked before the value is read: if reading fails, the field is not bound by name to
            // something the line did not ask for.
            if (HasReferences(field.type->Ready())) MarkFieldAssigned(part, setting.name);
            Notation text(setting.value);
            text.Read(field, finder);
            // Catches values that are valid at first but go on, which would otherwise be cut off
            // silently.
            if (text.Peek()) throw ParseError{"unexpected text after the value"};
        } else if (setting.name == "active") {
            object.SetActive(ReadAs<bool>(setting, finder));
        } else if (setting.name == "tag") {
            object.tag = ReadAs<std::string>(setting, finder);
        } else if (setting.name == "position") {
            object.SetLocalPosition(ReadAs<Vector3>(setting, finder));
        } else if (setting.name == "angles") {
            object.SetLocalAngles(ReadAs<Vector3>(setting, finder));
        } else if (setting.name == "scale") {
            object.SetLocalScale(ReadAs<Vector3>(setting, finder));
        } else if (setting.name == "layer") {
            std::string name = ReadAs<std::string>(setting, finder);
            int layer = LayerNumber(name);
            if (layer < 0) throw ParseError{"there is no layer " + name};
            object.SetLayer(layer);
        } else {
            throw ParseError{"objects have no such field"};
        }
    }

    // -- binding references by name
    static std::string Key(const Component* part, std::string_view path) {
        // The bytes of the pointer come first and have a fixed length, so two different pairs of
        // component and path cannot give the same key.
        std::string key(reinterpret_cast<const char*>(&part), sizeof part);
        return key += path;
    }
    void MarkFieldAssigned(Component* part, const std::string& path) {
        // A repeated assignment adds nothing, so m_out.assignedFields has one entry per field of
        // this builder's components.
        if (m_assignedFields.insert(Key(part, path)).second) m_out.assignedFields.push_back({part, path});
    }
    bool IsFieldAssigned(const Component* part, std::string_view path) const {
        // The first test saves building a key in files that assign no references.
        return !m_assignedFields.empty() && m_assignedFields.contains(Key(part, path));
    }

    // Needs m_descendants to be set to the component's host, which Read does before each call or
    // group of calls.
    void BindFields(Component& part) {
        Variable component = VariableOf(part);
        for (const Field& field : component.type->fields) {
            if (!HasReferences(field.type->Ready())) continue;
            const Variable member{field.type, static_cast<char*>(component.data) + field.offset};
            Bind({member, part, field.name, field.name}, *m_descendants);
        }
    }

    struct Slot {  // a field that can be bound to the object of the same name, or to a component on it
        Variable field;
        Component& part;
        std::string name, path;  // the path starts at the component
        // True for fields inside records and lists. These are not bound if they already refer to something.
        bool IsNested() const { return path != name; }
        // For a list "row" of records with a field "label", entry 2 has the name row2 and the path
        // row.2, and its field has the name label and the path row.2.label. CheckTemplate builds
        // its paths in the same way, so the two must change together.
        Slot Member(const Variable& member, const std::string& memberName, const std::string& pathStep) const {
            return {member, part, memberName, path + "." + pathStep};
        }
    };

    void Bind(const Slot& slot, Descendants& candidates) {
        switch (slot.field.type->Ready().kind) {
            case ETypeKind::Reference: return BindReference(slot, candidates);
            case ETypeKind::Record: return BindRecord(slot, candidates);
            case ETypeKind::List: return BindList(slot, candidates);
            default: return;
        }
    }

    void BindReference(const Slot& slot, Descendants& candidates) {
        const Type& type = *slot.field.type;
        if (!type.refersToObject && !type.refersToComponent) return;
        auto& reference = *static_cast<AnyRef*>(slot.field.data);
        // A plain field is bound even if it refers to something already, for example in a copied
        // component, so that an object added by this file can take over. Nested ones are left
        // alone once set, unless BindList cleared them.
        if (IsFieldAssigned(&slot.part, slot.path) || (slot.IsNested() && reference)) return;
        // Counts as assigned from here on, so CheckTemplate does not report the empty reference.
        if (m_noneReferences.contains(slot.field.data)) return MarkFieldAssigned(&slot.part, slot.path);
        // Without a match the reference keeps its value.
        if (Object* found = candidates.Find(slot.name))
            if (Ref<Tracked> target = FindTarget(type, found)) reference = target;
    }

    void BindRecord(const Slot& slot, Descendants& candidates) {
        const Type& type = *slot.field.type;
        if (!HasReferences(type)) return;
        Object* recordObject = candidates.Find(slot.name);
        // If an object has the record's name, the fields are searched below that object alone:
        // "title" in a record "window" is then the title below window. Otherwise they are searched
        // among the same candidates as the record.
        Descendants descendants(recordObject ? recordObject : candidates.Ancestor());
        for (const Field& field : type.fields)
            Bind(slot.Member({field.type, static_cast<char*>(slot.field.data) + field.offset}, field.name, field.name),
                 recordObject ? descendants : candidates);
    }

    void BindList(const Slot& slot, Descendants& candidates) {
        const Type &type = *slot.field.type, &item = type.item->Ready();
        const bool isReference = item.refersToObject || item.refersToComponent;
        const bool isSet =
            IsFieldAssigned(&slot.part, slot.path) || (slot.IsNested() && type.count(slot.field.data) > 0);
        // A list of references that is set already stays as it is. A list of records goes on even
        // then, because its entries may have open references; just its length is kept.
        if (isReference ? isSet : !HasReferences(item)) return;
        if (!isSet) {
            size_t count = 0;
            while (candidates.Find(slot.name + std::to_string(count))) ++count;
            if (count > type.count(slot.field.data)) type.resize(slot.field.data, count);
        }
        for (size_t i = 0; i < type.count(slot.field.data); ++i) {
            const std::string number = std::to_string(i);
            const Variable entry{type.item, type.at(slot.field.data, i)};
            // Entries are nested slots, which BindReference skips when they refer to something.
            // Clearing them lets a copied list be bound anew; an entry without a match ends up
            // empty.
            if (isReference) *static_cast<AnyRef*>(entry.data) = {};
            Bind(slot.Member(entry, slot.name + number, number), candidates);
        }
    }

    // Looks at the type, not at values, so an empty list of records may count. References to
    // assets do not, since they are not bound by name.
    static bool HasReferences(const Type& type) {
        if (type.kind == ETypeKind::Reference) return type.refersToObject || type.refersToComponent;
        if (type.kind == ETypeKind::List) return HasReferences(type.item->Ready());
        if (type.kind != ETypeKind::Record) return false;
        for (const Field& field : type.fields)
            if (HasReferences(field.type->Ready())) return true;
        return false;
    }

    TemplateBase& m_out;
    bool m_isScene;
    // The chain from a top line down to the current one, with indents that increase strictly.
    std::vector<OpenLine> m_openLines;
    std::vector<Setting> m_settings;
    Ref<Object> m_replacedObjects = Object::CreateTemplate("dropped");  // replaced objects, kept until the file is read
    std::vector<Ref<Component>> m_includedParts;                        // components copied from other templates
    std::unordered_set<Object*> m_alteredObjects;  // objects on or below which the file added something
    std::unordered_set<Object*> m_rowObjects;
    std::unordered_set<std::string> m_assignedFields;
    std::unordered_set<const void*> m_noneReferences;
    // Belongs to the host of the components being bound, and is replaced when the host changes.
    std::optional<Descendants> m_descendants;
};

template <class T>
std::unique_ptr<T> ReadFile(std::string name, std::string_view text) {
    auto out = std::make_unique<T>();
    // The name must be set before Read, which uses it for error messages and for detecting loops.
    out->name = std::move(name);
    TemplateBuilder(*out, std::is_same_v<T, Scene>).Read(text);
    return out;
}

// The value is of no use in itself: initializing it adds both readers when the program starts.
[[maybe_unused]] const bool s_areReadersAdded = [] {
    AddReader("template", TypeOf<Template>(),
              [](ByteView content) { return ReadTemplate(std::string(LoadingAssetName()), ToText(content)); });
    AddReader("scene", TypeOf<Scene>(),
              [](ByteView content) { return ReadScene(std::string(LoadingAssetName()), ToText(content)); });
    return true;
}();
}  // namespace

std::unique_ptr<Template> ReadTemplate(std::string name, std::string_view text) {
    auto out = ReadFile<Template>(std::move(name), text);
    // Without roots, as after a loop, root stays null, and FindIncluded treats the template as
    // missing.
    if (!out->roots.empty()) out->root = out->roots[0];
    return out;
}
std::unique_ptr<Scene> ReadScene(std::string name, std::string_view text) {
    return ReadFile<Scene>(std::move(name), text);
}
Ref<Object> FindTemplate(std::string_view name) {
    Ref<Template> found = Load<Template>(name);
    return found ? found->root : Ref<Object>();
}

// -- checking templates
std::vector<Finding> CheckTemplate(std::string_view name) {
    Ref<Template> found = Load<Template>(name);
    if (!found) return {{true, std::string(name) + ".template", 0, "there is no such template"}};
    return CheckTemplate(*found);
}

// Starts with the errors found while reading and adds references that are still empty. The visit
// goes down into records and lists and extends the path by field names and entry numbers.
std::vector<Finding> CheckTemplate(const TemplateBase& templateOrScene) {
    std::vector<Finding> out = templateOrScene.findings;
    auto visit = [&](auto& self, const Ref<Component>& part, const Variable& field, const std::string& path) -> void {
        const Type& type = field.type->Ready();
        // An assigned reference is accepted even when empty, as the file asked for that. Records
        // and lists are still searched, since assigning the whole does not fill each reference
        // inside.
        for (const AssignedField& entry : templateOrScene.assignedFields)
            if (entry.part == part && entry.path == path && type.kind != ETypeKind::Record &&
                type.kind != ETypeKind::List)
                return;
        if (type.kind == ETypeKind::Reference && (type.refersToObject || type.refersToComponent)) {
            if (*static_cast<AnyRef*>(field.data)) return;
            int line = 0;  // 0 if the template has no line for the component
            for (auto& [component, number] : templateOrScene.componentLines)
                if (component == part) line = number;
            const Type& ownerClass = TypeOf(*part);
            // An empty reference of such a type is still listed, but not as an error.
            const bool isOptional = type.name.starts_with("Maybe<");
            out.push_back({!isOptional, templateOrScene.name, line,
                           part->Host()->name + ": nothing is bound to " + ownerClass.name + "." + path, &ownerClass,
                           path});
        } else if (type.kind == ETypeKind::Record) {
            for (const Field& inner : type.fields)
                self(self, part, {inner.type, static_cast<char*>(field.data) + inner.offset}, path + "." + inner.name);
        } else if (type.kind == ETypeKind::List) {
            for (size_t i = 0; i < type.count(field.data); ++i)
                self(self, part, {type.item, type.at(field.data, i)}, path + "." + std::to_string(i));
        }
    };
    for (const Ref<Object>& root : templateOrScene.roots)
        for (const Ref<Component>& part : root->AllBelow<Component>()) {
            Variable component = VariableOf(*part);
            for (const Field& field : component.type->fields)
                visit(visit, part, {field.type, static_cast<char*>(component.data) + field.offset}, field.name);
        }
    return out;
}

// Writes one line per object, two spaces deeper per level, such as "- panel (hidden): Image,
// Button (off)".
std::string TreeText(const Object& root) {
    std::string out;
    auto visit = [&](auto& self, const Object& object, int depth) -> void {
        out.append(size_t(depth) * 2, ' ').append("- ").append(object.name);
        if (!object.IsActiveSelf()) out += " (hidden)";
        const char* separator = ": ";
        for (const Ref<Component>& part : object.Components()) {
            // The exchange returns ": " for the first component and ", " for those after it, so an
            // object without components gets no colon.
            out.append(std::exchange(separator, ", ")).append(TypeOf(*part).name);
            if (!part->IsEnabled()) out += " (off)";
        }
        out += '\n';
        for (const Object* child : object.Children()) self(self, *child, depth + 1);
    };
    visit(visit, root, 0);
    return out;
}
