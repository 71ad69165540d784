// A world that is drawn without a window, and screenshots of it.
#pragma once
#include <gtest/gtest.h>

#include "context.h"
#include "render/card.h"
#include "render/effects.h"
#include "world/world.h"

int CountAllocations(const std::function<void()>& call);

class Screenshot {  // the last frame
public:
    // Takes the picture at the moment of construction, so create it before the next frame is
    // drawn. Without a picture, At() returns black for each position.
    Screenshot() {
        const Bytes picture = Render::TakePicture();
        if (!picture.empty()) m_texture = Texture::Decode(picture, false);
    }
    std::array<int, 3> At(int x, int y) const {  // x and y begin at the bottom left
        if (!m_texture) return {};
        // A pixel has four bytes, of which the alpha is dropped. In a picture 64 pixels wide, (3,
        // 2) begins at byte (2 * 64 + 3) * 4 = 524. The position isn't checked against the
        // picture's size.
        const std::uint8_t* pixel = &m_texture->inner->pixels[size_t(y * m_texture->Width() + x) * 4];
        return {pixel[0], pixel[1], pixel[2]};
    }

private:
    std::unique_ptr<Texture> m_texture;
};

class RenderTest : public testing::Test {
protected:
    RenderTest() {
        EXPECT_TRUE(EnsureContext());
        Screen::Set(64, 48);
        Render::Attach(world);
    }
    // The screen size is global, so it is set back for the tests that follow.
    ~RenderTest() override { Screen::Set(1136, 640); }
    Ref<Camera> AddCamera(Vector3 position = {0, 0, -10}) {
        Ref<Object> object = Object::Create("camera");
        object->SetPosition(position);
        Ref<Camera> camera = object->Add<Camera>();
        camera->nearClip = 0.1f;
        return camera;
    }
    World world;
};

using PixelColor = std::array<int, 3>;
constexpr PixelColor RED{255, 0, 0}, GREEN{0, 255, 0}, BLUE{0, 0, 255}, WHITE{255, 255, 255}, BLACK{};

inline Ref<Mesh> MakePlateMesh() {  // faces the camera, and extends one unit to each side
    auto mesh = std::make_unique<Mesh>();
    mesh->vertices = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    mesh->uv = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // Both triangles run clockwise when x points right and y up. This order decides the direction
    // of the normals calculated next.
    mesh->triangles = {0, 2, 1, 0, 3, 2};
    mesh->RecalculateNormals();
    return Own(std::move(mesh));
}

inline Ref<Material> MakeMaterial(std::string shader, Color color, Ref<Texture> texture = {}) {
    auto material = std::make_unique<Material>();
    material->shader = std::move(shader);
    material->values.Set("_Color", color);
    if (texture) material->values.Set("_MainTex", texture);
    return Own(std::move(material));
}

class Pictures : public RenderTest {
protected:
    // Uses the plateMesh of this moment. Plates share it until a test assigns another one, which
    // leaves the existing plates as they are.
    Ref<MeshRenderer> AddPlate(Vector3 position, Ref<Material> material) {
        Ref<Object> object = Object::Create("plate");
        object->SetPosition(position);
        Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
        renderer->mesh = plateMesh;
        renderer->materials = {std::move(material)};
        return renderer;
    }
    Ref<Mesh> plateMesh = MakePlateMesh();
};
