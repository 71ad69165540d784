/*
 * Renders models to small pictures without a graphics device. LoadModel expands a template into a
 * tree, ApplyClip optionally writes a pose into its fields, and FaceCollector turns the tree into
 * coloured triangles. DrawView rotates and scales these to fit a canvas with several samples per
 * pixel, fills them with a depth test, and ShrinkToPicture averages the samples and adds the
 * outline. DrawFourSides and DrawAllClips arrange several such views in a grid.
 */
#include "tools/builder/view.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/text.h"
#include "world/clip.h"
#include "world/clip_track.h"
#include "world/notation.h"

namespace Content {

static constexpr int SAMPLES = 4;  // a pixel is the average of SAMPLES * SAMPLES samples

// Writes the vector as text because TreeNode::Placement parses the fields again. Removing the old
// field first ensures that there is only one of this name.
static void SetField(TreeNode& node, const std::string& name, const float* v) {
    node.TakeField(name);
    node.fields.push_back({name, Format("({0:0.#####}, {1:0.#####}, {2:0.#####})", v[0], v[1], v[2])});
}

// Follows each child down to its last level before it tries the next, unlike
// TreeNode::FindNearest, which goes level by level.
static TreeNode* FindBelow(TreeNode& node, const std::string& name) {
    for (TreeNode& child : node.children) {
        if (child.name == name) return &child;
        if (TreeNode* found = FindBelow(child, name)) return found;
    }
    return nullptr;
}

static void ApplyClip(TreeNode& model, const Clip& clip, float time) {
    for (const ClipTrack& track : clip.tracks) {
        TreeNode* node = &model;
        // Each name is searched below the object found for the name before it. An empty path means
        // the model itself, and a name that isn't found drops the track.
        for (const std::string& name : track.path)
            if (node) node = FindBelow(*node, name);
        const auto kind = track.target.kind;
        // Position, angles and scale have three values each, so tracks of another width can't be
        // one of them.
        if (!node || track.width != 3) continue;
        float values[4] = {};
        track.ValuesAt(time, values);
        if (kind == ClipTarget::Position) SetField(*node, "position", values);
        if (kind == ClipTarget::Angles) SetField(*node, "angles", values);
        if (kind == ClipTarget::Scale) SetField(*node, "scale", values);
    }
}

static TreeNode* FindClipPlayer(TreeNode& node) {  // the first object with a ClipPlayer
    if (node.Part("ClipPlayer")) return &node;
    for (TreeNode& child : node.children)
        if (TreeNode* found = FindClipPlayer(child)) return found;
    return nullptr;
}

// The node must have a ClipPlayer, as those returned by FindClipPlayer do. The names are cut out
// between angle brackets: "[<run>, <idle>]" gives "run" and "idle", while the piece before the
// first bracket has no '>' and is dropped.
static std::vector<std::string> ClipsOf(const TreeNode& player) {
    std::vector<std::string> names;
    for (const TreeField& field : player.Part("ClipPlayer")->fields)
        if (field.name == "clips")
            for (const std::string& piece : Split(field.value, "<"))
                if (piece.find('>') != piece.npos) names.push_back(piece.substr(0, piece.find('>')));
    return names;
}

namespace {
// Walks the tree from the root, multiplies the placements on the way down, and appends the
// triangles of each mesh to `solid` in the coordinates of the matrix passed to the first Add.
class FaceCollector {
public:
    explicit FaceCollector(const SearchPath& path) : m_path(path) {}
    void Add(const TreeNode& node, const Matrix4& parentPlacement, const TreeNode* parent = nullptr) {
        const std::string* active = node.Field("active");
        // Returns before the children are visited, so an inactive object hides everything below
        // it.
        if (active && *active == "false") return;
        const Matrix4 placement = parentPlacement * node.Placement();
        if (const TreePart* part = node.Part("MeshRenderer")) AddMesh(*part, {placement});
        if (const TreePart* part = node.Part("SkinnedRenderer"))
            AddMesh(*part, BonesOf(*part, node, placement, parent, parentPlacement));
        for (const TreeNode& child : node.children) Add(child, placement, &node);
    }
    Solid solid;

private:
    // Returns one matrix for each entry of the part's "bones" list, in the same order, because the
    // mesh refers to bones by index. Each entry is a path of direct children that starts at the
    // node.
    static std::vector<Matrix4> BonesOf(const TreePart& part, const TreeNode& node, const Matrix4& placement,
                                        const TreeNode* parent, const Matrix4& parentPlacement) {
        std::vector<Matrix4> bones;
        for (const TreeField& field : part.fields) {
            if (field.name != "bones") continue;
            Notation list(field.value);
            list.ReadEntries('[', ']', [&] {
                bones.push_back(placement);
                const TreeNode* boneNode = &node;
                for (const std::string& name : list.ReadPath()) {
                    if (name.empty() && parent) {  // paths such as "/Bone" begin at the parent
                        boneNode = parent;
                        bones.back() = parentPlacement;
                        continue;
                    }
                    const auto next = std::find_if(boneNode->children.begin(), boneNode->children.end(),
                                                   [&](const TreeNode& one) { return one.name == name; });
                    // The entry stays at the last object that was found. Dropping it would shift
                    // the indices of all bones after it.
                    if (next == boneNode->children.end()) break;
                    boneNode = &*next;
                    bones.back() = bones.back() * boneNode->Placement();
                }
            });
        }
        return bones;
    }
    void AddMesh(const TreePart& part, std::vector<Matrix4> bones) {
        for (const TreeField& field : part.fields) {
            // The name sits between two delimiters, as in "<body>", so a value shorter than three
            // characters contains none.
            if (field.name != "mesh" || field.value.size() < 3) continue;
            const BundleResource* found = FindResource(m_path, field.value.substr(1, field.value.size() - 2), "mesh");
            if (!found) continue;
            const auto mesh = Mesh::Read(found->content);
            // A bind pose takes a vertex from the mesh to the space of its bone, and the bone's
            // matrix takes it on to its place in the posed model.
            for (std::size_t i = 0; i < std::min(bones.size(), mesh->bindPoses.size()); ++i)
                bones[i] = bones[i] * mesh->bindPoses[i];
            for (std::size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
                Face face;
                for (std::size_t k = 0; k < 3; ++k) {
                    const std::size_t vertex = mesh->triangles[i + k];
                    // Each vertex follows only its first bone, without blending. A mesh without
                    // weights uses matrix 0, and an index beyond the list makes at() throw.
                    const std::size_t bone = mesh->bonesAndWeights.empty() ? 0 : mesh->bonesAndWeights[vertex][0];
                    face.vertices[k] = Vector3(bones.at(bone) * Vector4(mesh->vertices[vertex], 1));
                }
                // Computed from the vertices after they were moved, so the normal fits the pose.
                // Its direction depends on the order of the vertices, and DrawView uses it to skip
                // faces that point away.
                face.normal =
                    Normalized(cross(face.vertices[1] - face.vertices[0], face.vertices[2] - face.vertices[0]));
                // The whole face gets the colour of its first vertex.
                face.colors.fill(mesh->colors.empty() ? Color{} : mesh->colors[mesh->triangles[i]]);
                solid.push_back(face);
            }
        }
    }
    const SearchPath& m_path;
};
}  // namespace

// Starts from an empty node that only includes the model, so Expand does all the loading. Dropping
// the root's "position" and "active" puts the model at the origin and shows it even if its
// template is switched off.
static TreeNode LoadModel(const std::string& model, const SearchPath& path) {
    TreeNode root;
    root.include = model;
    root = Expand(std::move(root), [&](const std::string& name) { return FindText(path, name, "template"); });
    std::erase_if(root.fields, [](const TreeField& one) { return one.name == "position" || one.name == "active"; });
    return root;
}

Solid FacesOf(const std::string& model, const SearchPath& path, const Pose& pose) {
    TreeNode root = LoadModel(model, path);
    TreeNode* player = pose.clip.empty() ? nullptr : FindClipPlayer(root);
    // Without a clip name, a player or the clip itself, the model keeps the pose of its template.
    // The clip must be applied before the collector runs, because the collector reads the
    // placements from the changed fields.
    if (const BundleResource* clip = player ? FindResource(path, pose.clip, "clip") : nullptr)
        ApplyClip(*player, *ReadClip(pose.clip, ToText(clip->content)), pose.time);
    FaceCollector collector(path);
    collector.Add(root, Matrix4(1));
    return std::move(collector.solid);
}

namespace {
// A grid of samples with a depth and a colour each. The largest float as depth marks a sample that
// no triangle has covered.
struct Canvas {
    int width, height;
    std::vector<float> depth;
    std::vector<Color> colors;
    Canvas(int w, int h)
        : width(w), height(h), depth(std::size_t(w * h), std::numeric_limits<float>::max()), colors(depth.size()) {}
    bool IsCovered(std::size_t i) const { return depth[i] < std::numeric_limits<float>::max(); }

    void FillTriangle(const std::array<Vector3, 3>& p, Color color) {
        // The sign depends on the direction in which the vertices run. The weights below are
        // divided by the same value, so the sign cancels out and both directions are filled.
        const float doubleArea = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[1].y - p[0].y) * (p[2].x - p[0].x);
        // A triangle seen edge-on covers no area, and dividing by almost zero would give useless
        // weights.
        if (std::abs(doubleArea) < 1e-6f) return;
        const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x});
        const auto [low, high] = std::minmax({p[0].y, p[1].y, p[2].y});
        for (int y = std::max(0, int(low)); y <= std::min(height - 1, int(high)); ++y)
            for (int x = std::max(0, int(left)); x <= std::min(width - 1, int(right)); ++x) {
                const Vector2 at(float(x) + 0.5f, float(y) + 0.5f);
                float weights[3];
                // Each weight is the share of the area opposite its vertex, and the three add up
                // to 1. For (0,0), (4,0), (0,4), the doubled area is 16, and the sample centre
                // (0.5, 0.5) gets 12/16, 2/16 and 2/16. A negative weight means that the sample
                // lies outside.
                for (int i = 0; i < 3; ++i) {
                    const Vector3 &a = p[std::size_t(i + 1) % 3], &b = p[std::size_t(i + 2) % 3];
                    weights[i] = ((b.x - a.x) * (at.y - a.y) - (b.y - a.y) * (at.x - a.x)) / doubleArea;
                }
                if (weights[0] < 0 || weights[1] < 0 || weights[2] < 0) continue;
                const float z = weights[0] * p[0].z + weights[1] * p[1].z + weights[2] * p[2].z;
                const std::size_t pixel = std::size_t(y * width + x);
                // The smaller z is nearer to the camera. At equal depth the triangle drawn first
                // stays.
                if (z >= depth[pixel]) continue;
                depth[pixel] = z;
                colors[pixel] = color;
            }
    }
};
}  // namespace

// Returns each pixel's squared distance to the nearest pixel of the model. Beyond `reach` it is only a lower limit.
static std::vector<float> SquaredDistances(const Canvas& canvas, int reach) {
    const int width = canvas.width, height = canvas.height;
    // One step more than `reach` stands for "too far", so its square always fails the outline test
    // in ShrinkToPicture.
    const float squaredFarDistance = float(reach + 1) * float(reach + 1);
    std::vector<float> squaredColumnDistances(canvas.depth.size(), squaredFarDistance),
        distances(canvas.depth.size(), squaredFarDistance);
    // First finds the distance within each column, with one pass down and one up, as the nearest
    // covered sample may lie on either side.
    for (int x = 0; x < width; ++x)
        for (int direction : {1, -1}) {
            int pixelDistance = reach + 1;
            for (int k = 0; k < height; ++k) {
                const std::size_t i = std::size_t((direction > 0 ? k : height - 1 - k) * width + x);
                pixelDistance = canvas.IsCovered(i) ? 0 : std::min(pixelDistance + 1, reach + 1);
                squaredColumnDistances[i] = std::min(squaredColumnDistances[i], float(pixelDistance * pixelDistance));
            }
        }
    // Then combines the columns by Pythagoras. A covered sample 4 rows and 3 columns away
    // contributes 16 from its column plus 9, which makes 25.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int k = std::max(0, x - reach); k <= std::min(width - 1, x + reach); ++k) {
                float& distance = distances[std::size_t(y * width + x)];
                distance =
                    std::min(distance, squaredColumnDistances[std::size_t(y * width + k)] + float((x - k) * (x - k)));
            }
    return distances;
}

static Picture ShrinkToPicture(const Canvas& canvas, const ViewOptions& options) {
    // Converts the outline from picture pixels to samples: a width of 2 becomes 8.
    const int reach = int(options.outline * SAMPLES);
    const std::vector<float> distance = reach ? SquaredDistances(canvas, reach) : std::vector<float>();
    Picture picture(options.width, options.height);
    for (int y = 0; y < options.height; ++y)
        for (int x = 0; x < options.width; ++x) {
            float r = 0, g = 0, b = 0, count = 0;
            for (int k = 0; k < SAMPLES * SAMPLES; ++k) {
                // Splits k into a row and a column within the pixel's block: k = 6 is row 1,
                // column 2.
                const std::size_t i =
                    std::size_t((y * SAMPLES + k / SAMPLES) * canvas.width + x * SAMPLES + k % SAMPLES);
                // `distance` is empty if there is no outline, so `reach` must be tested before the
                // access.
                const bool isOutline = !canvas.IsCovered(i) && reach && distance[i] <= float(reach * reach);
                if (!canvas.IsCovered(i) && !isOutline) continue;
                const Color color = isOutline ? options.outlineColor : canvas.colors[i];
                r += color.r;
                g += color.g;
                b += color.b;
                ++count;
            }
            const auto toByte = [](float v) { return std::uint8_t(std::clamp(v * 255 + 0.5f, 0.f, 255.f)); };
            std::uint8_t* pixel = picture.At(x, y);
            // Leaves the pixel as the new picture has it, and avoids a division by zero below.
            if (count == 0) continue;
            // The colour is averaged over the counted samples only, but the opacity over all of
            // them. With 4 of 16 samples, the pixel keeps its full colour and gets an opacity of
            // 64, so the edges don't darken.
            pixel[0] = toByte(r / count);
            pixel[1] = toByte(g / count);
            pixel[2] = toByte(b / count);
            pixel[3] = toByte(count / (SAMPLES * SAMPLES));
        }
    return picture;
}

static Color LitColor(const Face& face) {  // applies light from above
    static const Vector3 toSun = normalize(Vector3(0.45f, 0.75f, 0.5f));
    // Ranges from 0.62 for faces turned away from the light to 1.12 for those facing it. Results
    // above 1 are cut off in toByte.
    const float light = 0.62f + 0.5f * std::max(0.f, dot(face.normal, toSun));
    const Color color = face.colors[0];
    return {color.r * light, color.g * light, color.b * light, 1};
}

Picture DrawView(const Solid& solid, const ViewOptions& options) {
    Canvas canvas(options.width * SAMPLES, options.height * SAMPLES);
    // Turns the model by the inverse of the camera's angles, so the camera can stay fixed and look
    // along the z axis.
    const Quaternion rotation = inverse(FromAngles(options.angles));
    Vector3 minCorner(std::numeric_limits<float>::max()), maxCorner(-minCorner);
    std::vector<std::array<Vector3, 3>> triangles;
    for (const Face& face : solid) {
        triangles.push_back({rotation * face.vertices[0], rotation * face.vertices[1], rotation * face.vertices[2]});
        for (const Vector3& vertex : triangles.back()) {
            minCorner = min(minCorner, vertex);
            maxCorner = max(maxCorner, vertex);
        }
    }
    // The corners still have their extreme start values here, so no zoom could be derived from
    // them.
    if (solid.empty()) return ShrinkToPicture(canvas, options);
    if (options.frame.size.y > 0) {
        // A given frame replaces the measured bounds, so different poses are drawn at the same
        // scale. abs is needed because the rotation can make parts of the size negative.
        const Vector3 center = rotation * options.frame.center, halfSize = abs(rotation * options.frame.size) / 2.f;
        minCorner = center - halfSize;
        maxCorner = center + halfSize;
    }
    // The lower limit keeps the zoom finite for a model that is flat in one direction.
    const Vector3 size = max(maxCorner - minCorner, Vector3(1e-3f)), middle = (minCorner + maxCorner) / 2.f;
    const float margins = 2 * options.margin;
    // The smaller ratio wins, so that both directions fit. For a picture of 64 x 64 with a margin
    // of 4 and a model of 2 x 4, the ratios are 28 and 14, which gives 56 samples per unit.
    const float zoom =
        SAMPLES * std::min((float(options.width) - margins) / size.x, (float(options.height) - margins) / size.y);
    for (std::size_t i = 0; i < solid.size(); ++i) {
        if ((rotation * solid[i].normal).z > 0.01f) continue;  // faces away from the camera
        for (Vector3& vertex : triangles[i]) {
            vertex.x = (vertex.x - middle.x) * zoom + float(canvas.width) / 2;
            // Picture rows run downwards while y points up. z stays unscaled, because FillTriangle
            // only compares depths.
            vertex.y = float(canvas.height) / 2 - (vertex.y - middle.y) * zoom;
        }
        canvas.FillTriangle(triangles[i], options.isLit ? LitColor(solid[i]) : solid[i].colors[0]);
    }
    return ShrinkToPicture(canvas, options);
}

Picture DrawFourSides(const Solid& solid, int size) {
    Picture picture(2 * size, 2 * size);
    const Vector3 angles[] = {{0, 180, 0}, {0, 90, 0}, {89, 180, 0}, {25, 215, 0}};
    for (int i = 0; i < 4; ++i) {
        ViewOptions options{angles[i], size, size, float(size) / 16};
        options.isLit = true;
        picture.Place(DrawView(solid, options), i % 2 * size, i / 2 * size);
    }
    return picture;
}

Picture DrawAllClips(const std::string& model, const SearchPath& path, int size) {
    TreeNode root = LoadModel(model, path);
    TreeNode* player = FindClipPlayer(root);
    if (!player) throw DataError(model + " has no clips");
    const std::vector<std::string> clips = ClipsOf(*player);
    constexpr int MOMENTS = 6, COLUMNS = 2;
    // Rounds up, so 5 clips need 3 rows. Without clips there are 0 rows, but then the loop that
    // divides by `rows` doesn't run.
    const int rows = (int(clips.size()) + COLUMNS - 1) / COLUMNS;
    Picture grid(MOMENTS * COLUMNS * size, rows * size);
    for (int i = 0; i < int(clips.size()); ++i) {
        const BundleResource* clip = FindResource(path, clips[std::size_t(i)], "clip");
        // The place of a missing clip stays blank, and the others keep theirs.
        if (!clip) continue;
        const float length = ReadClip("", ToText(clip->content))->length;
        for (int k = 0; k < MOMENTS; ++k) {
            ViewOptions options{{10, 205, 0}, size, size};
            options.isLit = true;
            // The fixed frame keeps the model from changing its size or jumping between the
            // moments.
            options.frame = {{0, 4.5f, 0}, {9, 12, 9}};
            // The moments include both ends: a clip of length 2 is shown at 0, 0.4, 0.8, 1.2, 1.6
            // and 2.
            const Pose pose{clips[std::size_t(i)], length * float(k) / (MOMENTS - 1)};
            // FacesOf loads the model anew each time, so no pose leaks into the next. Clips fill
            // the left block from top to bottom, then the right one: with 3 rows, clip 4 lands in
            // block 1, row 1.
            grid.Place(DrawView(FacesOf(model, path, pose), options), (i / rows * MOMENTS + k) * size, i % rows * size);
        }
    }
    return grid;
}

}  // namespace Content
