/*
 * Builds solids with flat sides from the fields of a ShapeLine and appends them to meshes.
 * MakeShape gets the plain form from MakeBaseShape, whose builders describe it as rings along z;
 * Loft joins the rings with sides and closes the ends with the triangles from Triangulate. Forms
 * that stand along y are turned by MakeUpright at the end. MakeShape then colors and places each
 * face, and only after that adds mirrored and circular copies, so these repeat finished faces.
 * Rings run counter-clockwise, because the order of the points decides which way a side faces.
 */
#include "tools/builder/shape.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <limits>
#include <set>

namespace Content {

using Ring = std::vector<Vector3>;  // counter-clockwise around the shape's axis

// These names must match the cases in MakeBaseShape, which throws for others.
bool IsShape(const std::string& name) {
    static const std::set<std::string> names = {"Box", "Wedge", "Ball", "Cylinder", "Extrude", "Lathe"};
    return names.contains(name);
}

// Shoelace formula: positive for counter-clockwise outlines, negative for clockwise ones. Extrude
// uses the sign to find the direction.
static float SignedArea(const std::vector<Vector2>& outline) {
    float doubleArea = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        doubleArea += a.x * b.y - a.y * b.x;
    }
    return doubleArea / 2;
}

// Positive if c lies to the left of the line from a to b, zero if the three are in line.
static float Cross(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// Triangulates a counter-clockwise outline by ear clipping. Returns indices of its points.
static std::vector<std::array<std::size_t, 3>> Triangulate(const std::vector<Vector2>& outline) {
    // The points not yet cut off, in outline order. Removing an ear erases one index and leaves
    // the outline itself unchanged.
    std::vector<std::size_t> indices(outline.size());
    for (std::size_t i = 0; i < indices.size(); ++i) indices[i] = i;
    std::vector<std::array<std::size_t, 3>> triangles;
    const auto isEar = [&](std::size_t a, std::size_t b, std::size_t c) {
        // An inward or straight corner is no ear.
        if (Cross(outline[a], outline[b], outline[c]) <= 0) return false;
        return std::none_of(indices.begin(), indices.end(), [&](std::size_t i) {
            const Vector2 p = outline[i];
            // Points on the triangle's border count as inside, so an ear that touches another
            // remaining point is refused.
            return i != a && i != b && i != c && Cross(outline[a], outline[b], p) >= 0 &&
                   Cross(outline[b], outline[c], p) >= 0 && Cross(outline[c], outline[a], p) >= 0;
        });
    };
    // Each pass cuts one ear and starts again, since a cut changes the neighbours of the remaining
    // corners. An outline of five points gives up to three triangles.
    while (indices.size() > 2) {
        const std::size_t count = indices.size();
        for (std::size_t i = 0; i < indices.size() && indices.size() == count; ++i) {
            const std::size_t a = indices[(i + count - 1) % count], b = indices[i], c = indices[(i + 1) % count];
            if (!isEar(a, b, c)) continue;
            triangles.push_back({a, b, c});
            indices.erase(indices.begin() + std::ptrdiff_t(i));
        }
        if (indices.size() < count) continue;
        // Three points that are no ear lie in a line and are dropped without a triangle. With more
        // points left, no ear means that the outline cannot be triangulated.
        if (count > 3) throw ParseError{"the outline crosses itself"};
        break;
    }
    return triangles;
}

namespace {
class Loft {  // connects rings along an axis, with optional end caps
public:
    // Vertices that coincide with the previous or the first one are left out, so a quad that meets
    // a tip becomes a triangle and one without any height disappears. The vertex order sets the
    // direction of the normal.
    void AddSide(std::initializer_list<Vector3> vertices) {  // adds a flat side with three or four vertices
        std::vector<Vector3> rim;
        for (const Vector3& vertex : vertices)
            if (rim.empty() || (distance(rim.back(), vertex) > 1e-5f && distance(rim.front(), vertex) > 1e-5f))
                rim.push_back(vertex);
        if (rim.size() < 3) return;
        Vector3 normal = cross(rim[1] - rim[0], rim[2] - rim[0]);
        // A quad may be slightly twisted. The sum weights the normals of its two halves by area,
        // and both triangles share the result, so the side looks flat.
        if (rim.size() == 4) normal += cross(rim[2] - rim[0], rim[3] - rim[0]);
        if (length(normal) < 1e-9f) return;
        normal = normalize(normal);
        // Colors stay empty here; MakeShape fills them in.
        for (std::size_t i = 1; i + 1 < rim.size(); ++i) solid.push_back({{rim[0], rim[i], rim[i + 1]}, normal, {}});
    }
    // Both rings need the same number of points, and point i of one belongs to point i of the
    // other. With counter-clockwise rings and the far one at the greater z, the sides face
    // outward.
    void ConnectRings(const Ring& nearRing, const Ring& farRing) {
        for (std::size_t i = 0; i < nearRing.size(); ++i) {
            const std::size_t next = (i + 1) % nearRing.size();
            AddSide({nearRing[i], nearRing[next], farRing[next], farRing[i]});
        }
    }
    enum class End { Near, Far };
    // `ring` is `outline` placed in space, with equal indices. The near cap reverses each triangle
    // so that it faces away from the far end.
    void AddCap(End end, const Ring& ring, const std::vector<Vector2>& outline) {
        for (const auto& [a, b, c] : Triangulate(outline)) {
            if (end == End::Far)
                AddSide({ring[a], ring[b], ring[c]});
            else
                AddSide({ring[c], ring[b], ring[a]});
        }
    }
    Solid solid;
};
}  // namespace

static Ring RingAt(const std::vector<Vector2>& outline, float z) {
    Ring ring;
    for (const Vector2& point : outline) ring.push_back({point, z});
    return ring;
}

static std::vector<Vector2> Circle(float radius, int sides) {
    std::vector<Vector2> outline;
    for (int i = 0; i < sides; ++i) {
        // The half step puts the middle of a side, not a corner, on the +x axis. With four sides
        // the corners are at 45, 135, 225 and 315 degrees, which gives a square parallel to the
        // axes. `radius` reaches to the corners.
        const float angle = (float(i) + 0.5f) / float(sides) * glm::two_pi<float>();
        outline.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return outline;
}

// Moves each edge inward by `distance`. The outline must be counter-clockwise, so that the left
// side of an edge is the inner one, and neighbouring points must differ, since an edge without
// length has no direction.
static std::vector<Vector2> Inset(const std::vector<Vector2>& outline, float distance) {
    std::vector<Vector2> innerOutline;
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 previousEdge = normalize(outline[i] - outline[(i + count - 1) % count]);
        const Vector2 nextEdge = normalize(outline[(i + 1) % count] - outline[i]);
        const Vector2 normalSum = Vector2(-previousEdge.y, previousEdge.x) + Vector2(-nextEdge.y, nextEdge.x);
        const float squaredLength =
            std::max(dot(normalSum, normalSum), 0.5f);  // limits the distance at sharp corners to 2.8 times the inset
        // Dividing by the squared length makes the distance to both edges right: at a square's
        // corner (0, 0) the normals (1, 0) and (0, 1) add up to (1, 1) with squared length 2, so
        // an inset of 0.1 moves the point to (0.1, 0.1).
        innerOutline.push_back(outline[i] + normalSum * (2 * distance / squaredLength));
    }
    return innerOutline;
}

static Solid Extrude(std::vector<Vector2> outline, float width, float bevel) {
    if (outline.size() < 3) throw ParseError{"an outline needs at least three points"};
    if (std::abs(SignedArea(outline)) < 1e-5f) throw ParseError{"the outline has no area"};
    // Loft and Triangulate need counter-clockwise points, so files may list them in either
    // direction.
    if (SignedArea(outline) < 0) std::reverse(outline.begin(), outline.end());
    Loft loft;
    const float halfWidth = width / 2;
    const std::vector<Vector2> endOutline = bevel > 0 ? Inset(outline, bevel) : outline;
    // The full outline ends one bevel before each end, so the bevel does not add to the width:
    // width 1 and bevel 0.1 give z from -0.4 to 0.4 here and the inset outline at -0.5 and 0.5.
    const Ring nearRing = RingAt(outline, bevel - halfWidth), farRing = RingAt(outline, halfWidth - bevel);
    loft.ConnectRings(nearRing, farRing);
    if (bevel > 0) {
        loft.ConnectRings(RingAt(endOutline, -halfWidth), nearRing);
        loft.ConnectRings(farRing, RingAt(endOutline, halfWidth));
    }
    loft.AddCap(Loft::End::Near, RingAt(endOutline, -halfWidth), endOutline);
    // Without width both caps would lie in the same plane, so only the near one is kept.
    if (width > 0) loft.AddCap(Loft::End::Far, RingAt(endOutline, halfWidth), endOutline);
    return loft.solid;
}

static Solid Cylinder(float radius, float farScale, float width, float bevel, int sides, bool isOpen) {
    Loft loft;
    struct Rim {
        float radius, z;
    };
    // A `farScale` of 0 makes a cone: the far ring shrinks to a point, its sides become triangles,
    // and it gets no cap.
    std::vector<Rim> rims = {{radius, -width / 2}, {radius * farScale, width / 2}};
    if (bevel > 0)
        rims = {{radius - bevel, -width / 2},
                {radius, bevel - width / 2},
                {radius * farScale, width / 2 - bevel},
                {radius * farScale - bevel, width / 2}};
    for (std::size_t i = 0; i + 1 < rims.size(); ++i)
        loft.ConnectRings(RingAt(Circle(rims[i].radius, sides), rims[i].z),
                          RingAt(Circle(rims[i + 1].radius, sides), rims[i + 1].z));
    const std::vector<Vector2> firstCircle = Circle(rims.front().radius, sides),
                               lastCircle = Circle(rims.back().radius, sides);
    if (rims.front().radius > 0 && !isOpen)
        loft.AddCap(Loft::End::Near, RingAt(firstCircle, rims.front().z), firstCircle);
    if (rims.back().radius > 0 && !isOpen) loft.AddCap(Loft::End::Far, RingAt(lastCircle, rims.back().z), lastCircle);
    return loft.solid;
}

// Turns a shape built along z to stand along y.
static Solid MakeUpright(Solid solid) {
    // Moves each axis to the next place, z to y, x to z and y to x. This is a rotation, so the
    // faces keep their winding; swapping just two axes would turn them inside out.
    const auto rotate = [](Vector3 v) { return Vector3(v.y, v.z, v.x); };
    for (Face& face : solid) {
        for (Vector3& vertex : face.vertices) vertex = rotate(vertex);
        face.normal = rotate(face.normal);
    }
    return solid;
}

// A point's x is the radius and its y the height. Sides face away from the axis where the outline
// rises and toward it where it falls, so a cup's outline goes up outside and down inside.
static Solid Lathe(const std::vector<Vector2>& outline, int sides, bool isOpen = false) {
    if (outline.size() < 2) throw ParseError{"an outline needs at least two points"};
    Loft loft;
    for (std::size_t i = 0; i + 1 < outline.size(); ++i)
        loft.ConnectRings(RingAt(Circle(outline[i].x, sides), outline[i].y),
                          RingAt(Circle(outline[i + 1].x, sides), outline[i + 1].y));
    const std::vector<Vector2> bottom = Circle(outline.front().x, sides), top = Circle(outline.back().x, sides);
    if (outline.front().x > 0 && !isOpen) loft.AddCap(Loft::End::Near, RingAt(bottom, outline.front().y), bottom);
    if (outline.back().x > 0 && !isOpen) loft.AddCap(Loft::End::Far, RingAt(top, outline.back().y), top);
    return MakeUpright(loft.solid);
}

static Solid Ball(float radius, int sides) {
    std::vector<Vector2> outline;
    const int rows = std::max(sides / 2, 2);
    for (int i = 0; i <= rows; ++i) {
        const float angle = glm::pi<float>() * (float(i) / float(rows) - 0.5f);
        // The poles get radius 0 directly, because the rounded cosine is not exactly 0 and could
        // leave a tiny ring with a cap. With 8 sides there are 4 rows, at -90, -45, 0, 45 and 90
        // degrees.
        outline.push_back({i == 0 || i == rows ? 0 : radius * std::cos(angle), radius * std::sin(angle)});
    }
    return Lathe(outline, sides);
}

static Solid Box(Vector3 size, Vector2 taper) {
    Loft loft;
    const Vector2 halfSize(size.z / 2, size.x / 2);  // built along z, see MakeUpright
    const std::vector<Vector2> bottom = {
        {-halfSize.x, -halfSize.y}, {halfSize.x, -halfSize.y}, {halfSize.x, halfSize.y}, {-halfSize.x, halfSize.y}};
    std::vector<Vector2> top;
    // Built x becomes z and built y becomes x, so the factors of `taper`, given as x and z, are
    // swapped here just as the sizes are above.
    for (const Vector2& point : bottom) top.push_back({point.x * taper.y, point.y * taper.x});
    const Ring nearRing = RingAt(bottom, -size.y / 2), farRing = RingAt(top, size.y / 2);
    loft.ConnectRings(nearRing, farRing);
    // A box without height keeps only its upper face. If a taper factor is 0, the top is an edge
    // or a point and needs no cap.
    if (size.y > 0) loft.AddCap(Loft::End::Near, nearRing, bottom);
    if (taper.x > 0 && taper.y > 0) loft.AddCap(Loft::End::Far, farRing, top);
    return MakeUpright(loft.solid);
}

static Solid MakeBaseShape(const std::string& name, const ShapeLine& line) {
    if (name == "Box") return Box(line.size, line.taper);
    if (name == "Wedge") {  // slopes down toward -x, like a vehicle's hood
        const Vector2 halfSize(line.size.x / 2, line.size.y / 2);
        return Extrude({{-halfSize.x, -halfSize.y}, {halfSize.x, -halfSize.y}, {halfSize.x, halfSize.y}}, line.size.z,
                       line.bevel);
    }
    if (name == "Ball") return Ball(line.radius, line.sides);
    if (name == "Cylinder") return Cylinder(line.radius, line.taper.x, line.width, line.bevel, line.sides, line.isOpen);
    if (name == "Extrude") return Extrude(line.outline, line.width, line.bevel);
    if (name == "Lathe") return Lathe(line.outline, line.sides, line.isOpen);
    throw ParseError{name + " is not a shape"};
}

static void AddMirrorImage(Solid& solid, int axis) {
    // The count is taken first because the loop appends to the same solid.
    const std::size_t count = solid.size();
    for (std::size_t i = 0; i < count; ++i) {
        Face face = solid[i];
        for (Vector3& vertex : face.vertices) vertex[axis] = -vertex[axis];
        // Mirroring reverses the winding, so two corners change places, and their colors go with
        // them.
        std::swap(face.vertices[1], face.vertices[2]);
        std::swap(face.colors[1], face.colors[2]);
        face.normal[axis] = -face.normal[axis];
        solid.push_back(face);
    }
}

// Returns a random number from 0 to 1, the same for equal arguments. So the copies of two shapes with the same `around`
// and `uneven` are placed at the same angles.
static float FixedRandom(int index, int count) {
    std::uint32_t hash = std::uint32_t(index) * 2654435761u + std::uint32_t(count) * 2246822519u;
    hash = (hash ^ hash >> 15) * 3266489917u;
    // The 24 bits left fit a float exactly, so the result stays below 1 and can choose an array
    // index.
    return float((hash ^ hash >> 13) >> 8) / float(1 << 24);
}

static void ArrangeInCircle(Solid& solid, const ShapeLine& line) {
    const Solid original = std::exchange(solid, {});
    for (int k = 0; k < line.around; ++k) {
        // With `uneven` 0.5 a copy moves by at most a quarter of the spacing: for four copies, up
        // to 22.5 degrees either way from 0, 90, 180 and 270.
        const float offset = line.uneven * (FixedRandom(k, line.around) - 0.5f);
        const Quaternion rotation = AxisAngle({0, 1, 0}, 360 * (float(k) + offset) / float(line.around));
        for (Face face : original) {
            for (Vector3& vertex : face.vertices) vertex = rotation * vertex;
            face.normal = rotation * face.normal;
            // The other count gives a number separate from the one for the angle. A value of 0.5
            // with three colors gives index 1. Because this runs only for `around` above 1,
            // `colors` has no effect on a single shape.
            if (!line.colors.empty())
                face.colors.fill(line.colors[std::size_t(FixedRandom(k, line.around + 1) * float(line.colors.size()))]);
            solid.push_back(face);
        }
    }
}

// Returns a function for a vertex's relative height in its shape, 0 to 1. For shapes without height it is the
// distance from the edge.
static std::function<float(Vector3)> RelativeHeight(const Solid& solid) {
    Vector2 low(std::numeric_limits<float>::max()), high(-low);
    // The distance from the y axis is negated so that in a flat shape the middle is the high end.
    const auto measure = [](Vector3 vertex) { return Vector2(vertex.y, -length(Vector2(vertex.x, vertex.z))); };
    for (const Face& face : solid)
        for (const Vector3& vertex : face.vertices) {
            low = min(low, measure(vertex));
            high = max(high, measure(vertex));
        }
    const int axis = high.x > low.x ? 0 : 1;
    return [=](Vector3 vertex) { return (measure(vertex)[axis] - low[axis]) / (high[axis] - low[axis]); };
}

Solid MakeShape(const std::string& name, const ShapeLine& line, const Palette& palette) {
    if (line.sides < 3) throw ParseError{"a shape needs at least three sides"};
    const Quaternion rotation = FromAngles(line.angles);
    const Color color[] = {line.color, palette.Darken(line.color)};
    const Color fade[] = {line.fade, palette.Darken(line.fade)};
    Solid solid = MakeBaseShape(name, line);
    // Must be measured before the loop below, which moves the vertices.
    const auto heightOf = RelativeHeight(solid);
    for (Face& face : solid) {
        // Dividing by the scale keeps normals perpendicular to stretched sides; multiplying would
        // tilt them the wrong way.
        face.normal = normalize(rotation * (face.normal / line.scale));
        // Judged after the rotation but before the copies are made, so mirrored and circular
        // copies keep the shading of the original.
        const bool isDark = line.isShaded && (face.normal.y < -0.3f || face.normal.x > 0.6f);
        for (std::size_t i = 0; i < 3; ++i) {
            Vector3& vertex = face.vertices[i];
            // A negative alpha in `fade` means that there is none. The height is taken before the
            // next line overwrites the vertex.
            face.colors[i] = line.fade.a < 0 ? color[isDark] : Lerp(color[isDark], fade[isDark], heightOf(vertex));
            vertex = rotation * (vertex * line.scale) + line.position;
        }
    }
    // The position is already applied, so the mirror plane goes through the object's origin: a
    // shape at x = 2 gets its image at x = -2. The circle comes next and repeats both.
    if (line.mirror != EMirror::none) AddMirrorImage(solid, int(line.mirror) - 1);
    if (line.around > 1) ArrangeInCircle(solid, line);
    if (!line.isShaded)
        for (Face& face : solid)
            face.normal *= 1e-9f;  // keeps the direction, but is too short for the lighting to have an effect
    return solid;
}

// Corners are not shared between faces, because each needs its face's own normal for hard edges. A
// mesh must get either a bone in each call or none at all, so that the bone entries stay in step
// with the vertices.
void Append(Mesh& mesh, const Solid& solid, int bone) {
    for (const Face& face : solid)
        for (std::size_t i = 0; i < 3; ++i) {
            mesh.triangles.push_back(std::uint32_t(mesh.vertices.size()));
            mesh.vertices.push_back(face.vertices[i]);
            mesh.normals.push_back(face.normal);
            mesh.colors.push_back(face.colors[i]);
            if (bone >= 0) mesh.bonesAndWeights.push_back({std::uint8_t(bone), 0, 0, 0, 255, 0, 0, 0});
        }
}

}  // namespace Content
