/*
 * Writes template text for a component by walking its reflected fields: a reference or record
 * becomes a named child object, and a list becomes a numbered row of them. Drafting a field
 * recurses through records and referenced components, with a depth limit to end cycles. Objects of
 * the top level are spread over a grid, whose cell count must be known before the first one is
 * placed. On top of this, a second function fills a target folder with drafts for popup classes
 * that have no layout in the sources, and clears out what it did not write.
 */
#include "tools/checker/skeleton.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <set>

#include "core/text.h"
#include "tools/builder/disk.h"
#include "world/component.h"

using namespace Content;

static constexpr int MAX_DEPTH = 4;  // limits how deep the draft follows references

namespace {
class LayoutDrafter {
public:
    LayoutDrafter(const Type& component, const std::vector<RequiredName>& requiredNames)
        : m_type(component.Ready()), m_requiredNames(requiredNames) {}

    std::string Write() {
        const bool usesDefaultClips =
            IsPopup() && Clips().empty();  // popups without clips of their own use the default ones
        const std::string clips = usesDefaultClips ? "<Clips/PopupIn>, <Clips/PopupOut>" : Clips();
        // The root starts inactive. Layers drafted for fields get 12 or 1, one more than the
        // root's depth.
        std::string text = "- " + m_type.name + " active=false\n  DrawLayer depth=" + (IsPopup() ? "11" : "0") + "\n";
        if (!clips.empty()) text += "  ClipPlayer clips=[" + clips + "] playOnShow=false\n";
        text += "  " + m_type.name + (usesDefaultClips ? " inAnimationName=PopupIn outAnimationName=PopupOut\n" : "\n");
        if (IsPopup()) text += "  - dim <Kit/Dim>\n  - window <Kit/Window>\n";
        // A default instance shows how long the component's lists are from the start. It is null
        // for a type that can't be made, and list lengths then rest on the required names or on 1.
        const std::unique_ptr<Component> sample(m_type.make ? m_type.make() : nullptr);
        const std::vector<Field> fields = OwnFields();
        // Must precede the drafting, as NextPosition divides the space by this count.
        m_cellCount = CountCells(fields, sample.get());
        for (const Field& field : fields)
            text += DraftField(field.name, *field.type, Data(field, sample.get()), m_type.name, 1, 0);
        return text;
    }

private:
    bool IsPopup() const { return m_type.name.ends_with("Popup"); }

    // Joins the clips required by this class: the names Open and Close give "<Clips/Open>,
    // <Clips/Close>". An empty result means that none are required.
    std::string Clips() const {
        std::string list;
        for (const RequiredName& name : m_requiredNames)
            if (name.kind == "clip" && name.owner == m_type.name)
                list += (list.empty() ? "<Clips/" : ", <Clips/") + name.name + ">";
        return list;
    }

    // Returns the fields without those of UIPopupPanel.
    std::vector<Field> OwnFields() const {
        std::vector<Field> fields = m_type.fields;
        // Inherited fields stand at the front of the list, so cutting off as many as the base has
        // leaves the rest: with 5 in the base and 8 in total, the last 3 remain.
        if (const Type* panelType = Type::Find("UIPopupPanel"))
            if (m_type.Is(*panelType))
                fields.erase(fields.begin(), fields.begin() + std::ptrdiff_t(panelType->fields.size()));
        return fields;
    }

    static void* Data(const Field& field, Component* sample) {
        return sample ? static_cast<char*>(VariableOf(*sample).data) + field.offset : nullptr;
    }

    // A required name decides first: a mark of "5" gives 5, one that is no number gives 1.
    // Otherwise the sample's length counts, but at least 1, so that an empty list still gets an
    // example item. CountCells and DraftField both ask here and so agree on the length.
    int ListLength(const std::string& owner, const std::string& field, const Type& type, void* data) const {
        for (const RequiredName& name : m_requiredNames)
            if (name.kind == "list" && name.owner == owner && name.name == field)
                return Parse<int>(name.mark).value_or(1);
        const std::size_t count = data ? type.count(data) : 0;
        return std::max(int(count), 1);
    }

    int CountCells(const std::vector<Field>& fields, Component* sample) const {
        int count = 0;
        for (const Field& field : fields) {
            const Type& type = field.type->Ready();
            // Fields without object references are counted too, although DraftField skips them, so
            // some cells can stay empty.
            if (type.kind == ETypeKind::Reference || type.kind == ETypeKind::Record) ++count;
            if (type.kind == ETypeKind::List) count += ListLength(m_type.name, field.name, type, Data(field, sample));
        }
        // With a count of 0, NextPosition would get 0 columns and divide by it.
        return std::max(count, 1);
    }

    // Fills an area of 1080 by 560 around the origin, row by row from the top left. With 12 cells
    // there are 4 columns and 3 rows of 270 by 187, and the sixth cell lies at (-135, 0). With 60
    // cells there are 8 columns of 135, so objects are scaled by 135 / 184 = 0.73. Each call uses
    // up a cell.
    std::string NextPosition() {  // the next grid cell's position and, if it is small, a scale
        const int columns = int(std::ceil(std::sqrt(float(m_cellCount) * 0.9f))),
                  rows = (m_cellCount + columns - 1) / columns;
        const float width = 1080.f / float(columns), height = 560.f / float(rows);
        const int i = m_nextCell++;
        const float zoom = std::min({1.f, width / 184, height / 70});
        const float x = (float(i % columns) + 0.5f) * width - 540,
                    y = 280 - (std::floor(float(i / columns)) + 0.5f) * height;
        const std::string positionText = Format(" position=({0:0}, {1:0}, 0)", x, y);
        return zoom < 1 ? positionText + Format(" scale=({0:0.##}, {0:0.##}, 1)", zoom) : positionText;
    }

    // Looks through lists and records for a reference to an object or component. Fields of plain
    // values have nothing to bind and are left out of the draft.
    static bool HasReferences(const Type& type) {
        const Type& resolved = type.Ready();
        if (resolved.kind == ETypeKind::Reference) return resolved.refersToObject || resolved.refersToComponent;
        if (resolved.kind == ETypeKind::List) return HasReferences(*resolved.item);
        return resolved.kind == ETypeKind::Record &&
               std::any_of(resolved.fields.begin(), resolved.fields.end(),
                           [](const Field& one) { return HasReferences(*one.type); });
    }

    std::string DraftField(const std::string& name, const Type& declaredType, void* data, const std::string& owner,
                           int depth, int referenceDepth) {
        const Type& type = declaredType.Ready();
        // The depth limit ends drafts of types that refer back to themselves. Depths 0 to 4 are
        // drafted; a field at depth 5 yields nothing.
        if (!HasReferences(type) || referenceDepth > MAX_DEPTH) return {};
        const std::string indent(std::size_t(depth) * 2, ' ');
        if (type.kind == ETypeKind::List) {
            std::string text;
            // The list gets no object of its own: a list "stars" of length 3 becomes the siblings
            // stars0, stars1 and stars2. Items are drafted from their type alone, hence no data.
            for (int i = 0; i < ListLength(owner, name, type, data); ++i)
                text += DraftField(name + std::to_string(i), *type.item, nullptr, owner, depth, referenceDepth);
            return text;
        }
        // Inner objects take no cell and get no position of their own; they stay with their
        // parent.
        const std::string objectLine = indent + "- " + name, positionText = referenceDepth == 0 ? NextPosition() : "";
        if (type.kind == ETypeKind::Record)
            return objectLine + positionText + "\n" + DraftInnerFields(type, depth, referenceDepth);
        return type.refersToObject
                   ? objectLine + DraftObject(name, indent, positionText)
                   : objectLine + DraftComponent(type.item->Ready(), name, positionText, depth, referenceDepth);
    }

    std::string DraftInnerFields(const Type& type, int depth, int referenceDepth) {
        std::string text;
        // The owner changes to the inner type, so required list lengths are looked up under that
        // type's name. Without data, other lists get one item.
        for (const Field& field : type.fields)
            text += DraftField(field.name, *field.type, nullptr, type.name, depth + 1, referenceDepth + 1);
        return text;
    }

    static std::string Caption(const std::string& name) { return name.starts_with("m_") ? name.substr(2) : name; }

    static std::string DraftObject(const std::string& name, const std::string& indent,
                                   const std::string& positionText) {
        // A plain object reference doesn't tell what the object should hold, so the field's name
        // decides. The order matters: "closeBtn" matches both tests and must become a close
        // button.
        const std::string lowerName = Lower(name);
        const auto contains = [&](const char* word) { return lowerName.find(word) != lowerName.npos; };
        if (contains("close")) return " <Kit/Close>" + positionText + "\n";
        if (contains("btn") || contains("button"))
            return " <Kit/ButtonGrey>" + positionText + "\n" + indent + "  - label\n" + indent + "    Label text=\"" +
                   Caption(name) + "\" size=20\n";
        return positionText + "\n";
    }

    std::string DraftComponent(const Type& part, const std::string& name, const std::string& positionText, int depth,
                               int referenceDepth) {
        // The indent is that of the object's contents, one level below its "- name" line. A kit
        // template is named on that first line, before the position; components follow on lines of
        // their own.
        const std::string indent(std::size_t(depth) * 2 + 2, ' '), line = positionText + "\n" + indent;
        if (part.name == "Label")
            return " <Kit/Text>" + line + "Label text=\"" + Caption(name) + "\" size=20 width=176 height=56\n";
        if (part.name == "Sprite") return line + "Sprite sprite=Box width=60 height=40\n";
        if (part.name == "Picture" || part.name == "Widget") return line + part.name + " width=60 height=60\n";
        if (part.name == "Slider") return " <Kit/Gauge>" + positionText + "\n";
        if (part.name == "Toggle") return " <Kit/Tick>" + positionText + "\n";
        if (part.name == "Button") return " <Kit/ButtonGrey>" + positionText + "\n";
        if (part.name == "DrawLayer") return line + "DrawLayer depth=" + (IsPopup() ? "12" : "1") + "\n";
        if (part.name == "ClipPlayer") {
            // These are the clips of the drafted class, even if the field belongs to an inner
            // type.
            const std::string clips = Clips();
            return line + "ClipPlayer playOnShow=false" + (clips.empty() ? "" : " clips=[" + clips + "]") + "\n";
        }
        const Type* scrollViewType = Type::Find("ScrollView");
        // Writes the field's own type, so that a reference to a class derived from ScrollView can
        // bind as well.
        if (scrollViewType && part.Is(*scrollViewType))
            return line + "DrawLayer depth=" + (IsPopup() ? "12" : "1") + " clips=true region=(-90, -60, 180, 120)\n" +
                   indent + part.name + "\n" + indent + "- grid\n" + indent + "  Grid cellHeight=60 cellsPerLine=1\n";
        // DerivedClasses includes the class itself, so fewer than 2 means that nothing derives
        // from it. If it can't be made either, the object stays empty.
        if (part.name.empty() || part.name == "Component" || (!part.make && DerivedClasses(part).size() < 2))
            return positionText + "\n";
        // An abstract class is replaced by the first derived class that can be made, which the
        // reference accepts too.
        const Type& concreteType = part.make ? part : *FirstConcrete(part);
        return line + concreteType.name + "\n" + DraftInnerFields(concreteType, depth, referenceDepth);
    }

    static const Type* FirstConcrete(const Type& part) {
        for (const Type* type : DerivedClasses(part))
            if (type->make) return type;
        return &part;
    }

    const Type& m_type;
    const std::vector<RequiredName>& m_requiredNames;
    // The cell index runs on through the whole draft, so a second Write on the same drafter would
    // start beyond the grid.
    int m_cellCount = 1, m_nextCell = 0;
};
}  // namespace

std::string DraftLayout(const Type& component, const std::vector<RequiredName>& requiredNames) {
    return LayoutDrafter(component, requiredNames).Write();
}

int DraftMissingLayouts(const Path& sources, const Path& target, const std::vector<RequiredName>& requiredNames) {
    // Looks at the whole folder before the first write, because the end of this function deletes
    // files there. The folder must match exactly: a file in builtin/UI/old is refused too.
    for (const Path& file : FilesBelow(target)) {
        const Path name = file.lexically_relative(target), folder = name.parent_path();
        if (folder != "builtin/UI" && folder != "builtin/Clips")
            throw SourceError(target, "is not a folder of drafted layouts, because it contains " + name.string());
    }
    std::set<Path> writtenFiles;
    const auto writeDraft = [&](const Path& file, const std::string& text) {
        WriteIfChanged(target / file, AsBytes(text));
        // Files are recorded even if their text was already up to date; otherwise the cleanup
        // would delete them.
        writtenFiles.insert((target / file).lexically_normal());
    };
    int count = 0;
    if (const Type* baseType = Type::Find("UIPopupPanel"))
        for (const Type* panel : DerivedClasses(*baseType)) {
            // DerivedClasses also returns the base, which is no screen itself. Classes that can't
            // be made are skipped.
            if (panel == baseType || !panel->make) continue;
            const Path file = Path("UI") / (panel->name + ".template"), layout = "builtin" / file;
            if (std::filesystem::exists(sources / layout) || std::filesystem::exists(sources / "devtools" / file))
                continue;
            writeDraft(layout, DraftLayout(*panel, requiredNames));
            const bool isBaseClass = DerivedClasses(*panel).size() > 1;
            // A class with derived classes gets a draft and is counted, but without the request to
            // write a layout.
            if (!isBaseClass)
                std::cerr << panel->name << " has no layout. The game shows a draft until you write assets/builtin/UI/"
                          << panel->name << ".template\n";
            ++count;
            for (const RequiredName& name : requiredNames) {
                // Placeholder clips are written for classes whose layout is drafted here, and just
                // where the sources lack the clip. The mark "~" makes the clip loop.
                const Path clip = Path("builtin/Clips") / (name.name + ".clip");
                if (name.kind != "clip" || name.owner != panel->name || std::filesystem::exists(sources / clip))
                    continue;
                writeDraft(clip, std::string(name.mark == "~" ? "isLooping=true\n" : "") +
                                     "- . scale=smooth[0: (0.8, 0.8, 1), 0.15: (1.08, 1.08, 1), 0.3: (1, 1, 1)]\n");
            }
        }
    // This also removes old drafts: once a layout exists in the sources, its class is skipped
    // above and its earlier draft is missing from the set.
    for (const Path& file : FilesBelow(target))
        if (!writtenFiles.contains(file.lexically_normal())) std::filesystem::remove(file);
    return count;
}
