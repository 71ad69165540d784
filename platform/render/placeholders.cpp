// Magenta placeholders for missing textures, materials and meshes.
#include "render/picture_file.h"
#include "render/render.h"

// Registers a function that creates the placeholder at its first use.
template <class T, class F>
static void RegisterPlaceholder(F make) {
    // The static belongs to one combination of T and F. It is allocated and never freed, so the
    // placeholder stays valid until the program ends.
    SetPlaceholder(TypeOf<T>(), [make]() -> Ref<Asset> {
        static auto& asset = *new Ref<Asset>(OwnAsset(make()));
        return asset;
    });
}

static std::unique_ptr<Texture> MakeChequerTexture() {
    Bytes pixels;
    for (int i = 0; i < 64; ++i) {
        // Compares the parity of column and row. Pixel 9 is in column 1 of row 1: (9 ^ 1) & 1 is
        // 0, so it is magenta. Pixel 8 gives 1 and is black.
        auto brightness = std::uint8_t((i ^ i >> 3) & 1 ? 0 : 255);
        pixels.insert(pixels.end(), {brightness, 0, brightness});
    }
    return Texture::Decode(WritePng(8, 8, pixels));
}

static std::unique_ptr<Mesh> MakeBox() {
    auto mesh = std::make_unique<Mesh>();
    for (int side = 0; side < 6; ++side) {
        Vector3 normal(0), tangent(0);
        // Sides 0 and 1 face along x, 2 and 3 along y, 4 and 5 along z. The bitangent comes from
        // the cross product, so the corners run counter-clockwise seen from outside on both sides
        // of an axis.
        normal[side / 2] = side % 2 ? 1 : -1;
        tangent[(side / 2 + 1) % 3] = 1;
        Vector3 bitangent = cross(normal, tangent);
        auto first = std::uint32_t(mesh->vertices.size());
        for (Vector3 corner : {-tangent - bitangent, tangent - bitangent, tangent + bitangent, -tangent + bitangent})
            mesh->vertices.push_back((normal + corner) * 0.5f);
        mesh->triangles.insert(mesh->triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    mesh->colors.assign(mesh->vertices.size(), Color{1, 0, 1, 1});
    mesh->RecalculateNormals();
    return mesh;
}

// Runs while statics are initialised. It only registers the functions, so no picture or mesh is
// made yet.
[[maybe_unused]] static const bool s_areRegistered = [] {
    RegisterPlaceholder<Texture>(MakeChequerTexture);
    RegisterPlaceholder<Mesh>(MakeBox);
    RegisterPlaceholder<Material>([] { return std::make_unique<Material>(); });  // has no shader, which gives magenta
    return true;
}();
