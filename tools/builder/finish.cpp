/*
 * Completes the text of clips, templates and scenes in a bundle with values that can be derived
 * from other resources. Run first merges clips with the clips they are based on, then expands clip
 * folders in templates and scenes, and last adds fields to vehicle and character components. The
 * order matters: a character's fields are computed from the finished clips and from the expanded
 * clip list. Names are looked up in the bundle first, then in the other resources, which are only
 * read.
 */
#include "tools/builder/finish.h"

#include <algorithm>

#include "core/text.h"
#include "tools/builder/tree.h"
#include "world/notation.h"

namespace Content {

namespace {
// Keeps a reference to the bundle and pointers to both collections, so it must not outlive them.
// Resources are changed in place; none are added or removed, which keeps the loops over the bundle
// valid.
class BundleFinisher {
public:
    BundleFinisher(Resources& bundle, const Resources* otherResources) : m_bundle(bundle), m_searchPath{&bundle} {
        if (otherResources) m_searchPath.push_back(otherResources);
    }

    void Run() {
        for (BundleResource& resource : m_bundle)
            if (resource.kind == "clip") AddBaseFrame(resource);
        for (BundleResource& resource : m_bundle) {
            if (resource.kind != "template" && resource.kind != "scene") continue;
            std::string text = ToText(resource.content);
            if (text.find("/*>") != text.npos) text = ExpandClipFolders(text);
            // The search is only a quick filter, as the word may stand anywhere; Complete checks
            // whether the root really has the component. Each step works on the text that the
            // previous one left.
            for (const char* component : {"VehicleObject", "CharacterObject"})
                if (text.find(component) != text.npos) text = Complete(resource.name, text, component);
            SetText(resource, text);
        }
    }

private:
    static void SetText(BundleResource& to, const std::string& text) { to.content = Bytes(text.begin(), text.end()); }

    std::string ExpandClipFolders(std::string text) const {
        for (std::size_t end; (end = text.find("/*>")) != text.npos;) {
            const std::size_t start = text.rfind('<', end);
            const std::string folder = text.substr(start + 1, end - start);
            std::string list;
            for (const Resources* bundle : m_searchPath)
                for (const BundleResource& resource : *bundle)
                    if (resource.kind == "clip" && resource.name.starts_with(folder))
                        list += (list.empty() ? "<" : ", <") + resource.name + ">";
            text.replace(start, end + 3 - start, list);
        }
        return text;
    }

    // -- clips
    static std::string FirstKey(const std::string& curve) {  // "smooth[0: (1, 2, 3), 1: ...]" becomes "[0: (1, 2, 3)]"
        const std::size_t start = curve.find('['), colon = curve.find(':');
        // Without a bracket or colon there are no keys, so the value is kept as it is.
        if (start == curve.npos || colon == curve.npos) return curve;
        int depth = 0;
        std::size_t end = colon;
        while (++end < curve.size()) {
            const char c = curve[end];
            // Commas inside parentheses belong to the value; only one outside ends the key.
            if (depth == 0 && (c == ',' || c == ']')) break;
            depth += (c == '(') - (c == ')');
        }
        // The key moves to time 0, whatever its time was: "step[5: 1, 9: 0]" becomes "step[0: 1]".
        // Prefixes other than "step" are dropped.
        const bool isStepped = curve.starts_with("step");
        return (isStepped ? "step[0" : "[0") + curve.substr(colon, end - colon) + "]";
    }

    // Fields that the clip sets itself win. The others get only the first key of the base, so they
    // hold still during the clip.
    static void AddMissingFields(std::vector<TreeField>& to, const std::vector<TreeField>& from) {
        for (const TreeField& field : from) {
            const bool isKnown = std::any_of(to.begin(), to.end(),
                                             [&](const TreeField& existing) { return existing.name == field.name; });
            if (!isKnown) to.push_back({field.name, FirstKey(field.value)});
        }
    }

    void AddBaseFrame(BundleResource& clip, int depth = 0) {
        const std::string text = ToText(clip.content);
        // Most of the work can be skipped for clips without a base; they also end the recursion.
        if (text.find("base=") == text.npos) return;
        TreeNode clipTree;
        clipTree.children = ReadTree(clip.name + ".clip", text, &clipTree.fields);
        const std::string baseName = clipTree.TakeField("base");
        // The shortest usable name has one character between the angle brackets.
        if (baseName.size() < 3) return;
        // The depth grows only while one base leads to another, so ten steps are taken as a
        // circle, which would otherwise recurse without end.
        if (depth > 9) throw SourceError(clip.name + ".clip", "is based on itself");
        // The base is finished first, so that it already contains what it takes from its own base.
        // Only bases in this bundle are completed here; one from the other resources is used as it
        // is.
        for (BundleResource& resource : m_bundle)
            if (resource.kind == "clip" && "<" + resource.name + ">" == baseName) AddBaseFrame(resource, depth + 1);
        const std::string baseText = FindText(m_searchPath, baseName.substr(1, baseName.size() - 2), "clip");
        if (baseText.empty()) throw SourceError(clip.name + ".clip", "there is no clip " + baseName);
        std::vector<TreeField> ignoredFields;
        for (const TreeNode& node : ReadTree(baseName, baseText, &ignoredFields)) {
            TreeNode* target = clipTree.Child(node.name);
            if (!target) {
                // Adding a child can move the others in memory, so `target` is taken afterwards.
                clipTree.children.push_back({node.name});
                target = &clipTree.children.back();
            }
            AddMissingFields(target->fields, node.fields);
        }
        std::string out;
        for (const TreeField& field : clipTree.fields) out += (out.empty() ? "" : " ") + field.name + "=" + field.value;
        out += out.empty() ? "" : "\n";
        for (const TreeNode& node : clipTree.children) out += WriteTree(node);
        SetText(clip, out);
    }

    // -- vehicles and riders
    struct NodePath {
        std::string path;
        // Points into the tree given to ListNodes, which must live longer than the list.
        const TreeNode* node;
    };
    // Lists parents before their children. A root with a child A that has a child B gives ".", "A"
    // and "A/B", with each name passed through Quote. The root's path is passed on empty, so that
    // the paths below it don't start with a dot.
    static void ListNodes(const TreeNode& node, const std::string& path, std::vector<NodePath>& to) {
        to.push_back({path.empty() ? "." : path, &node});
        for (const TreeNode& child : node.children)
            ListNodes(child, path + (path.empty() ? "" : "/") + Quote(child.name), to);
    }

    static std::string Paths(const std::vector<NodePath>& nodes, const std::function<bool(const TreeNode&)>& isWanted) {
        std::string list;
        for (const NodePath& node : nodes)
            if (isWanted(*node.node)) list += (list.empty() ? "" : ", ") + node.path;
        return "[" + list + "]";
    }

    // Adds the missing fields to the component's line. Other lines keep their numbers, so that error messages stay
    // right.
    std::string Complete(const std::string& name, const std::string& text, const std::string& component) const {
        const std::vector<TreeNode> roots = ReadTree(name + ".template", text);
        // Only the first root counts; without the component on it, the text stays unchanged.
        if (roots.empty() || !roots[0].Part(component)) return text;
        const TemplateFinder findTemplate = [&](const std::string& file) {
            return FindText(m_searchPath, file, "template");
        };
        // The paths are collected from the expanded tree, so that nodes from other templates are
        // included. The component's own fields and its line come from the unexpanded root, because
        // the text to be changed is the unexpanded one.
        const TreeNode expandedRoot = Expand(roots[0], findTemplate);
        std::vector<NodePath> nodes;
        ListNodes(expandedRoot, "", nodes);
        std::vector<TreeField> fields;
        fields.push_back({"allRendererList", Paths(nodes, [](const TreeNode& node) {
                              return node.Part("MeshRenderer") || node.Part("SkinnedRenderer");
                          })});
        fields.push_back({"allColliderList", Paths(nodes, HasCollider)});
        if (component == "VehicleObject")
            AddVehicleFields(nodes, fields);
        else
            AddRiderFields(expandedRoot, fields);
        const TreePart& part = *roots[0].Part(component);
        std::string newFields;
        for (const TreeField& field : fields) {
            // A value written in the source takes precedence over the derived one.
            const bool isSet = std::any_of(part.fields.begin(), part.fields.end(),
                                           [&](const TreeField& existing) { return existing.name == field.name; });
            if (!isSet) newFields += " " + field.name + "=" + field.value;
        }
        std::size_t line = 0;
        for (int i = 1; i < part.line; ++i) line = text.find('\n', line) + 1;
        std::string result = text;
        result.insert(text.find(component, line) + component.size(), newFields);
        // Stands at the end so that no existing line moves.
        if (component == "VehicleObject") result += "  - AreaBox\n    AreaObject\n";
        return result;
    }

    static bool HasCollider(const TreeNode& node) {
        return node.Part("BoxCollider") || node.Part("SphereCollider") || node.Part("MeshCollider");
    }

    static std::string BreakageSound(std::string_view part) {  // returns the name of the breaking part's sound
        if (part == "WindShield") return "SE_BREAK_GLASS";
        return part == "Muffler" || part == "Door" || part == "Rocker" ? "SE_BREAK_SMALL" : "SE_BREAK_METAL";
    }

    static void AddVehicleFields(const std::vector<NodePath>& nodes, std::vector<TreeField>& to) {
        // In the order of eDamageParts.
        static constexpr std::pair<const char*, const char*> PARTS[] = {
            {"Body", "car body"},          {"TireFront", "car tire front"},
            {"TireBack", "car tire back"}, {"Engine", "car engine"},
            {"Roof", "car roof"},          {"Door", "car door"},
            {"Muffler", "car muffler"},    {"Fender", "car fender"},
            {"Back", "car back"},          {"Hood", "car hood"},
            {"Trunk", "car trunk"},        {"WindShield", "car wind shield"},
            {"Rocker", "car rocker"}};
        // Needs the exact name and a MeshRenderer; the first match in tree order wins. "none"
        // marks a missing part and is compared below.
        const auto pathOfPart = [&](std::string_view name) -> std::string {
            for (const NodePath& node : nodes)
                if (node.node->name == name && node.node->Part("MeshRenderer")) return node.path;
            return "none";
        };
        const std::string body = pathOfPart(PARTS[0].second);
        std::string renderers;
        for (const auto& [field, object] : PARTS) {
            const std::string path = pathOfPart(object), part = std::string("m_vehicleParts.") + field;
            if (path != "none") {
                to.push_back({part + ".Mesh", path});
                to.push_back({part + ".Sound", BreakageSound(field)});
            }
            // This compares pointers, which are equal only for the first entry. The body is left
            // out here because it is added at the end: twelve parts and the body make 13 entries.
            // If only the roof exists, it has the fourth place and the body all others.
            if (object != PARTS[0].second) renderers += (path == "none" ? body : path) + ", ";
        }
        // The whole list flashes when the vehicle is hit, so it ends with the body. A part that breaks off gets the
        // material at its place in the list, so the body also stands in for missing parts.
        to.push_back({"DamageRenderer", "[" + renderers + body + "]"});
        to.push_back({"m_vehicleParts.Mtrl", "<Material/Vehicle>"});
        // Unlike pathOfPart, this accepts a part of the name and any node. It returns an empty
        // string if nothing matches, and the field is then left out.
        const auto pathOf = [&](std::string_view fragment) {
            for (const NodePath& node : nodes)
                if (node.node->name.find(fragment) != std::string::npos) return node.path;
            return std::string();
        };
        const auto addField = [&](const char* field, const std::string& path) {
            if (!path.empty()) to.push_back({field, path});
        };
        addField("UnShieldPosition", pathOf("Dummy_shield"));
        addField("TireFront", pathOf("Dummy_tire_front"));
        addField("TireBack", pathOf("Dummy_tire_rear"));
        const std::string seat = pathOf("Dummy_cha"), enemySeat = pathOf("Dummy_enemy");
        // The list has two entries; without an enemy seat, the first seat is used twice.
        if (!seat.empty()) to.push_back({"Seats", "[" + seat + ", " + (enemySeat.empty() ? seat : enemySeat) + "]"});
    }

    // The upper body's rotation in the clip's first frame. Aiming is added to it.
    Quaternion SpineRotation(const std::string& clip) const {
        std::vector<TreeField> ignoredFields;
        TreeNode clipTree;
        clipTree.children = ReadTree(clip + ".clip", FindText(m_searchPath, clip, "clip"), &ignoredFields);
        Quaternion rotation(1, 0, 0, 0);
        // The bones are multiplied in this order, and changing it would change the result. A bone
        // without an `angles` curve adds no rotation.
        for (const char* bone : {"Bip002", "Bip002 Pelvis", "Bip002 Waist"}) {
            const TreeNode* node = clipTree.Child(bone);
            const std::string* curve = node ? node->Field("angles") : nullptr;
            if (!curve) continue;
            const std::string key = FirstKey(*curve);
            const std::size_t start = key.find('(');
            Vector3 angles;
            // Cuts the value out of the key: "[0: (10, 0, 5)]" gives "(10, 0, 5)", with the
            // parentheses that the vector's notation has.
            Notation(std::string_view(key).substr(start, key.rfind(')') + 1 - start))
                .Read({&TypeOf<Vector3>(), &angles}, {});
            rotation = rotation * FromAngles(angles);
        }
        return rotation;
    }

    // Uses the first ClipPlayer with a `clips` field and then returns; without one, no fields are
    // added. The two lists run in parallel: the rotation at a position belongs to the animation
    // name at the same position.
    void AddRiderFields(const TreeNode& root, std::vector<TreeField>& to) const {
        std::vector<NodePath> nodes;
        ListNodes(root, "", nodes);
        for (const NodePath& path : nodes) {
            const TreePart* player = path.node->Part("ClipPlayer");
            if (!player) continue;
            for (const TreeField& field : player->fields) {
                if (field.name != "clips") continue;
                std::string names, rotations;
                for (const std::string& piece : Split(field.value, "<")) {
                    const std::size_t end = piece.find('>');
                    // Skips text that isn't a clip reference, such as what comes before the first
                    // "<".
                    if (end == piece.npos) continue;
                    const std::string clip = piece.substr(0, end);
                    const Quaternion rotation = SpineRotation(clip);
                    // Keeps what follows the last slash: "Hero/Run" becomes "Run". Without a
                    // slash, npos + 1 is 0 and the whole name stays.
                    names += (names.empty() ? "" : ", ") + Quote(clip.substr(clip.rfind('/') + 1));
                    rotations += (rotations.empty() ? "" : ", ") +
                                 Format("{{quat=({0:0.#####}, {1:0.#####}, {2:0.#####}, {3:0.#####})}}", rotation.x,
                                        rotation.y, rotation.z, rotation.w);
                }
                to.push_back({"allAnimationList", "[" + names + "]"});
                to.push_back({"allQuaternionList", "[" + rotations + "]"});
                return;
            }
        }
    }

    Resources& m_bundle;
    SearchPath m_searchPath;  // finds resources in the bundle, then outside it
};
}  // namespace

// `otherResources` may be null; names are then looked up in the bundle alone.
void Finish(Resources& bundle, const Resources* otherResources) { BundleFinisher(bundle, otherResources).Run(); }

}  // namespace Content
