// A shape's vertices and triangles, used by physics and rendering.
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
    std::vector<Color> colors;                                 // empty: white
    std::vector<std::uint32_t> triangles;                      // clockwise from the front
    std::vector<std::array<std::uint8_t, 8>> bonesAndWeights;  // four bones, then four weights in 1/255; empty: no skin
    std::vector<Matrix4> bindPoses;                            // one per bone

    void RecalculateNormals();
    void Changed() { ++version; }  // call it after every change

    Bounds Box() const;  // bounds of the vertices; cached until the next change
    int version = 0;     // increases with every change, so that copies can be updated

    static std::unique_ptr<Mesh> Read(ByteView content);  // throws DataError
    Bytes Write() const;

    mutable std::shared_ptr<struct GpuMesh> gpuMesh;  // the graphics card's copy, managed by platform/render

private:
    mutable Bounds m_box;
    mutable int m_boxVersion = -1;
};
