// A shape's corners and triangles: plain data that physics and drawing both read.
#pragma once
#include <array>
#include <memory>
#include <vector>

#include "core/asset.h"
#include "core/maths.h"

// Resource kind "mesh": "MESH0001", then each list in declared order: a 32-bit count and the raw values, little-endian.
class Mesh : public Asset {
public:
    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uv;
    std::vector<Color> colors;                         // empty: white
    std::vector<std::uint32_t> triangles;              // clockwise from the front
    std::vector<std::array<std::uint8_t, 8>> weights;  // four bones, then their shares of 255; empty: no skin
    std::vector<Matrix4> bindPoses;                    // one for each bone

    void RecalculateNormals();
    void Changed(int firstVertex = 0, int count = -1);  // after every edit; -1: everything

    Bounds Box() const;                       // of the vertices; kept until the next change
    int version = 0;                          // rises with every change, for those who keep a copy
    int changedFirst = 0, changedCount = -1;  // what the latest change touched

    static std::unique_ptr<Mesh> Read(ByteView content);  // throws DataError
    Bytes Write() const;

    mutable std::shared_ptr<struct MeshOnCard> onCard;  // platform/render's copy

private:
    mutable Bounds m_box;
    mutable int m_boxVersion = -1;
};
