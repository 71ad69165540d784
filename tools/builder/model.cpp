/*
 * Turns the text of a model into resources: meshes, a template with the tree of objects and, if
 * given, the camera view. Build first merges the models named by `like` and `details` into one
 * tree and takes out the fields meant for the builder. It then replaces the shapes of the objects
 * by renderers, with one mesh per object or a single skinned mesh for the whole tree, and finally
 * writes the tree. Colour swaps, scale factor and material are kept in members that the conversion
 * of shapes reads, so they must be set before it.
 */
#include "tools/builder/model.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "core/text.h"
#include "tools/builder/disk.h"
#include "tools/builder/shape.h"
#include "tools/builder/tree.h"

namespace Content {

namespace {
// Good for one call of Build: the swaps pile up in a member and the resources are moved out at the
// end.
class ModelBuilder {
public:
    ModelBuilder(const Source& source, const Palette& palette) : m_source(source), m_palette(palette) {}
    Resources Build(std::string_view text) {
        std::vector<TreeNode> roots = ReadTree(m_source.file, text);
        if (roots.size() != 1) throw SourceError(m_source.file, "a model has one root object");
        TreeNode& root = roots[0];
        // The model's fields win over those of its base. The details come after that and win over
        // both; a base's `details` is inherited unless the model names its own.
        if (const std::string baseName = root.TakeField("like"); !baseName.empty()) ExtendBase(root, baseName);
        if (const std::string detailsName = root.TakeField("details"); !detailsName.empty())
            AddDetails(root, detailsName);
        // Read after merging, so a base's factor is inherited but not multiplied: with 2 in the
        // base and 3 in the model, the factor is 3.
        m_scaleFactor = TakeValue(root, "factor", 1.f);
        TakeColorSwap(root);
        if (m_scaleFactor != 1) Scale(root);
        if (const std::string* view = root.Field("view")) {
            m_resources.push_back({m_source.name, "view", Bytes(view->begin(), view->end())});
            TakeValue(root, "view", Vector3());  // reports errors
        }
        const std::string shader = root.TakeField("shader");
        m_material = "<Material/" + (shader.empty() ? "Solid" : shader) + ">";
        if (const std::string skin = root.TakeField("skin"); !skin.empty())
            MakeSkin(root, skin);
        else
            MakeMeshes(root, "");
        const std::string layout = WriteTree(root);
        m_resources.push_back({m_source.name, "template", Bytes(layout.begin(), layout.end())});
        return std::move(m_resources);
    }

private:
    TreeNode ReadModel(const std::string& name) const {
        const Path file = m_source.file.parent_path() / (name.substr(1, name.size() - 2) + ".model");
        std::vector<TreeNode> roots = ReadTree(file, m_palette.ReplaceColorNames(ReadText(file), file));
        if (roots.size() != 1) throw SourceError(file, "a model has one root object");
        return std::move(roots[0]);
    }

    // Adds `from` to `to`. In objects that both have, fields are replaced and shapes are added.
    static void Extend(TreeNode& to, TreeNode from) {
        // Shapes of objects that both have move over first, so that Merge no longer meets them.
        // Objects that `to` lacks keep their shapes and come over with Merge.
        AddShapes(to, from);
        Merge(to, std::move(from));
    }
    static void AddShapes(TreeNode& to, TreeNode& from) {
        const auto firstShape = std::stable_partition(from.parts.begin(), from.parts.end(),
                                                      [](const TreePart& part) { return !IsShape(part.type); });
        std::move(firstShape, from.parts.end(), std::back_inserter(to.parts));
        from.parts.erase(firstShape, from.parts.end());
        for (TreeNode& child : from.children)
            if (TreeNode* same = to.Child(child.name)) AddShapes(*same, child);
    }

    void AddDetails(TreeNode& root, const std::string& name) {
        TreeNode details = ReadModel(name);
        // These would otherwise replace the fields of the model or, like `like`, which Build has
        // already taken, end up in the template.
        for (const char* field : {"like", "factor", "swap"}) details.TakeField(field);
        if (const std::string next = details.TakeField("details"); !next.empty()) AddDetails(root, next);
        Extend(root, std::move(details));
    }

    void ExtendBase(TreeNode& root, const std::string& baseName) {
        TreeNode baseModel = ReadModel(baseName);
        if (const std::string nextBase = baseModel.TakeField("like"); !nextBase.empty())
            ExtendBase(baseModel, nextBase);
        // Must come before Extend, where the model's `swap` would replace that of the base. Bases
        // deeper down have added their lists by now, so the order runs from the deepest base to
        // the model.
        TakeColorSwap(baseModel);
        baseModel.name = root.name;
        baseModel.line = root.line;
        Extend(baseModel, std::move(root));
        root = std::move(baseModel);
    }

    void TakeColorSwap(TreeNode& root) { m_swaps.push_back(TakeValue(root, "swap", std::vector<Color>())); }

    template <class T>
    T TakeValue(TreeNode& node, const char* field, T value) const {
        const std::string text = node.TakeField(field);
        try {
            if (!text.empty()) Notation(text).Read({&TypeOf<T>(), &value}, {});
        } catch (const ParseError& error) {
            throw SourceError(m_source.file, node.line, std::string(field) + ": " + error.what());
        }
        return value;
    }

    Color SwapColor(Color color) const {
        // Each list changes a colour at most once, and the next list sees the result. With red,
        // blue, blue, green in the base and blue, white in the model, red becomes blue and then
        // white, not green. A last colour without a partner is ignored.
        for (const std::vector<Color>& pairs : m_swaps)
            for (std::size_t i = 0; i + 1 < pairs.size(); i += 2)
                if (pairs[i] == color) {
                    color = pairs[i + 1];
                    break;
                }
        return color;
    }

    template <class F>
    auto AtLineOf(const TreeNode& node, F&& read) const {  // adds file and line to errors
        try {
            return read();
        } catch (const ParseError& error) {
            throw SourceError(m_source.file, node.line, error.what());
        }
    }

    void Scale(TreeNode& node) {  // scales the positions
        for (TreeField& field : node.fields) {
            if (field.name != "position") continue;
            Vector3 position;
            AtLineOf(node, [&] { Notation(field.value).Read({&TypeOf<Vector3>(), &position}, {}); });
            // Vertices get the factor in MakeSolid, so positions suffice here: a factor of 0.5
            // turns (2, 0, 4) into (1, 0, 2).
            field.value = AsText(position * m_scaleFactor);
        }
        for (TreeNode& child : node.children) Scale(child);
    }

    Solid TakeShapes(TreeNode& node) {
        Solid shapes;
        for (const TreePart& part : node.parts) {
            if (!IsShape(part.type)) continue;
            const Solid solid = MakeSolid(part);
            shapes.insert(shapes.end(), solid.begin(), solid.end());
        }
        std::erase_if(node.parts, [](const TreePart& part) { return IsShape(part.type); });
        return shapes;
    }

    Solid MakeSolid(const TreePart& part) const {
        try {
            ShapeLine line;
            for (const TreeField& field : part.fields) {
                const Variable value = VariableOf(line).Find(field.name);
                if (!value) throw ParseError{part.type + " has no " + field.name};
                Notation(field.value).Read(value, {});
            }
            // Swaps apply after reading, and so also to default colours that the shape does not
            // set.
            for (Color* color : {&line.color, &line.fade}) *color = SwapColor(*color);
            for (Color& color : line.colors) color = SwapColor(color);
            // Shapes are made in the units of the source and then scaled. The factor is the same
            // for all axes, so normals stay as they are.
            Solid solid = MakeShape(part.type, line, m_palette);
            for (Face& face : solid)
                for (Vector3& vertex : face.vertices) vertex *= m_scaleFactor;
            return solid;
        } catch (const ParseError& error) {
            throw SourceError(m_source.file, part.line, error.what());
        }
    }

    // Texture coordinates for paint, oil and the like on vehicles and riders: each face is projected onto the nearest
    // side of a box.
    static void AddTextureCoordinates(Mesh& mesh) {
        constexpr float width = 12;  // width of the texture, in units
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
            const Vector3 at = mesh.vertices[i] / width, normal = abs(mesh.normals[i]);
            // On a tie the side loses: a normal of (0.7, 0.7, 0) counts as top, one with three
            // equal parts as front. A vertex at 18 gets the coordinate 1.5.
            const bool isSide = normal.x > normal.y && normal.x > normal.z, isTop = !isSide && normal.y > normal.z;
            mesh.uv.push_back(isSide ? Vector2(at.z, at.y) : isTop ? Vector2(at.x, at.z) : Vector2(at.x, at.y));
        }
    }

    std::string AddMesh(Mesh& mesh, const std::string& path) {
        if (m_material != "<Material/Solid>") AddTextureCoordinates(mesh);
        // Siblings of the same name have the same path, so the second mesh gets one "'" at its end
        // and the third gets two.
        std::string name = m_source.name + path;
        while (!m_meshNames.insert(name).second) name += "'";
        m_resources.push_back({name, "mesh", mesh.Write()});
        return "<" + name + ">";
    }

    // Two wheels on an axle have a single collider. It is at the wheel on the side that a vehicle turns to its
    // opponents: in the middle, the body would cover it. The object's origin is on the same wheel, because hits are
    // shown there.
    void MoveOriginToNearWheel(TreeNode& node, Mesh& mesh) const {
        const Bounds box = mesh.Box();
        if (box.size.z <= box.size.y) return;  // a single wheel
        // If the box reaches from -5 to 5 along the axle, the offset is 5: the object moves there
        // and its vertices then reach from -10 to 0, so the wheels stay in place.
        const Vector3 offset(0, 0, box.center.z + box.size.z / 2);
        const Vector3 position = TakeValue(node, "position", Vector3()) + offset;
        node.fields.push_back({"position", AsText(position)});
        for (Vector3& vertex : mesh.vertices) vertex -= offset;
        mesh.Changed();
    }

    void MakeMeshes(TreeNode& node, const std::string& path) {
        const Solid solid = TakeShapes(node);
        if (!solid.empty()) {
            Mesh mesh;
            Append(mesh, solid);
            // Has to happen before the mesh is written and before the collider is made from its
            // box.
            if (node.name.starts_with("car tire")) MoveOriginToNearWheel(node, mesh);
            const std::string name = AddMesh(mesh, path);
            node.parts.push_back({"MeshRenderer", {{"mesh", name}, {"materials", "[" + m_material + "]"}}});
            if (node.name.starts_with("car ")) node.parts.push_back(MakeCollider(node.name, name, mesh.Box()));
        }
        for (TreeNode& child : node.children) MakeMeshes(child, path + "/" + child.name);
    }

    static std::string AsText(Vector3 v) { return Format("({0:0.####}, {1:0.####}, {2:0.####})", v.x, v.y, v.z); }

    static TreePart MakeCollider(const std::string& name, const std::string& mesh, const Bounds& box) {
        if (name.starts_with("car tire")) {
            // The sphere sits at the +z end. For z from -10 to 0 and a height of 4, the radius is
            // 2 and the offset 3, so the centre is at -2 and the sphere ends at 0. A single wheel
            // gets offset 0.
            const float radius = box.size.y / 2, offset = std::max(box.size.z / 2 - radius, 0.0f);
            return {"SphereCollider",
                    {{"center", AsText(box.center + Vector3(0, 0, offset))}, {"radius", Format("{0:0.###}", radius)}}};
        }
        if (name == "car engine") return {"BoxCollider", {{"center", AsText(box.center)}, {"size", AsText(box.size)}}};
        return {"MeshCollider", {{"mesh", mesh}}};
    }

    void MakeSkin(TreeNode& root, const std::string& skin) {
        const bool isSkinOnRoot = skin == "true";
        Mesh mesh;
        std::vector<std::string> bones;
        // Paths of bones start without a slash if the renderer is on the root, as in arm/hand, and
        // with one if it is on a child, as in /arm/hand.
        AddBone(mesh, bones, root, Matrix4(1), isSkinOnRoot ? "" : "/");
        if (bones.empty()) throw SourceError(m_source.file, "has no shapes");
        const std::string name = AddMesh(mesh, "");
        std::string list;
        for (const std::string& bone : bones) list += (list.empty() ? "" : ", ") + bone;
        TreePart part{"SkinnedRenderer",
                      {{"mesh", name},
                       {"rootBone", bones[0]},
                       {"bones", "[" + list + "]"},
                       {"materials", "[" + m_material + "]"}}};
        if (isSkinOnRoot)
            root.parts.push_back(std::move(part));
        else
            root.children.insert(root.children.begin(), TreeNode{skin, "", {}, {std::move(part)}, {}, 0});
    }

    static bool HasShapes(const TreeNode& node) {  // an object without shapes in or below it isn't a bone
        return std::any_of(node.parts.begin(), node.parts.end(),
                           [](const TreePart& one) { return IsShape(one.type); }) ||
               std::any_of(node.children.begin(), node.children.end(), HasShapes);
    }

    // The root object is a bone only if it has shapes itself.
    void AddBone(Mesh& mesh, std::vector<std::string>& bones, TreeNode& node, const Matrix4& placement,
                 const std::string& path) {
        Solid solid = TakeShapes(node);
        if (mesh.bindPoses.size() == 256)
            throw SourceError(m_source.file, node.line, "a skin can have at most 256 bones");
        // Moves the faces into the space of the root, which the bones share. The 1 lets positions
        // shift with the placement, the 0 makes normals ignore the shift.
        for (Face& face : solid) {
            for (Vector3& vertex : face.vertices) vertex = Vector3(placement * Vector4(vertex, 1));
            face.normal = Vector3(placement * Vector4(face.normal, 0));
        }
        const bool isRoot = path.empty() || path == "/";
        if (!isRoot || !solid.empty()) {
            // The number of the new bone is the count so far, so Append must come before the push.
            // `bindPoses` and `bones` grow together, because a bone has the same index in both.
            Append(mesh, solid, int(mesh.bindPoses.size()));
            mesh.bindPoses.push_back(inverse(placement));
            bones.push_back(path.empty() ? "." : path);
        }
        for (TreeNode& child : node.children)
            if (HasShapes(child))
                AddBone(mesh, bones, child, placement * AtLineOf(child, [&] { return child.Placement(); }),
                        path + (isRoot ? "" : "/") + Quote(child.name));
    }

    const Source& m_source;
    const Palette& m_palette;
    std::string m_material;
    float m_scaleFactor = 1;
    std::vector<std::vector<Color>> m_swaps;  // pairs of old and new colour, a list per model; base models come first
    Resources m_resources;
    std::set<std::string> m_meshNames;
};
}  // namespace

// Colour names in `text` are not replaced here, unlike in the models that ReadModel loads.
Resources MakeModel(const Source& source, std::string_view text, const Palette& palette) {
    return ModelBuilder(source, palette).Build(text);
}

}  // namespace Content
