// What lands where on the picture, and in which colour.
#include "screen.h"

using Point = std::array<int, 3>;
static constexpr Point s_red{255, 0, 0}, s_green{0, 255, 0}, s_blue{0, 0, 255}, s_white{255, 255, 255}, s_black{};

static Ref<Texture> FourCorners() {  // red and green above, blue and white below; of odd width
    auto texture = std::make_unique<Texture>(3, 2);
    texture->Write(0, 0, 3, 2, Bytes{0,   0, 255, 255, 0, 0, 0, 255, 255, 255, 255, 255,  //
                                     255, 0, 0,   255, 0, 0, 0, 255, 0,   255, 0,   255});
    return Own(std::move(texture));
}

static Ref<Mesh> Plate() {  // seen from the front, one unit to each side
    auto mesh = std::make_unique<Mesh>();
    mesh->vertices = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    mesh->uv = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    mesh->triangles = {0, 2, 1, 0, 3, 2};
    mesh->RecalculateNormals();
    return Own(std::move(mesh));
}

static Ref<Material> Paint(std::string shader, Color color, Ref<Texture> texture = {}) {
    auto material = std::make_unique<Material>();
    material->shader = std::move(shader);
    material->values.Set("_Color", color);
    if (texture) material->values.Set("_MainTex", texture);
    return Own(std::move(material));
}

class Pictures : public OnScreen {
protected:
    Ref<MeshRenderer> AddPlate(Vector3 position, Ref<Material> material) {
        Ref<Object> object = Object::Create("plate");
        object->SetPosition(position);
        Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
        renderer->mesh = plate;
        renderer->materials = {std::move(material)};
        return renderer;
    }
    Ref<Mesh> plate = Plate();
};

TEST_F(Pictures, RectanglesAreUprightAndNothingIsMirrored) {
    Ref<Camera> camera = AddCamera();
    camera->isOrthographic = true;
    Render::Claim(camera->Host());
    auto buffer = std::make_unique<QuadBuffer>();
    for (Vector2 at : {Vector2(0, 0), {1, 0}, {1, 1}, {0, 1}})
        buffer->vertices.push_back({at * 2.f - 1.f, at, {255, 255, 255, 255}});
    DrawCall call;
    call.quads = {&*buffer, 0, 1};
    call.texture = FourCorners();
    Render::Draw(camera, {call});
    world.Step(0.02f);
    Seen seen;
    EXPECT_EQ(seen.At(10, 44), s_red);
    EXPECT_EQ(seen.At(54, 44), s_green);
    EXPECT_EQ(seen.At(10, 3), s_blue);
    EXPECT_EQ(seen.At(54, 3), s_white);
    EXPECT_EQ(seen.At(2, 24), s_black);
}

TEST_F(Pictures, TheWorldHasItsRightOnTheRight) {
    AddCamera();
    AddPlate({2, 0, 0}, Paint("Solid", {1, 0, 0, 1}));
    AddPlate({0, 2, 0}, Paint("Solid", {0, 1, 0, 1}));
    Ref<MeshRenderer> away = AddPlate({-2, 0, 0}, Paint("Solid", {0, 0, 1, 1}));
    away->Host()->SetAngles({0, 180, 0});
    world.Step(0.02f);
    Seen seen;
    EXPECT_EQ(seen.At(32 + 8, 24)[1], 0);
    EXPECT_GT(seen.At(32 + 8, 24)[0], 100);
    EXPECT_GT(seen.At(32, 24 + 8)[1], 100);
    EXPECT_EQ(seen.At(32 - 8, 24), s_black);  // its back
}
