/*
 * Checks the geometry helpers: what a camera can see, how large a group of objects is, how a disk
 * is built, and how previews and curves are drawn. The fixture offers a camera at the origin, an
 * empty group and a shared disk mesh, and AddDisk places copies of that disk in the group. The
 * last test uses another fixture and really renders, reading pixels back to show that preview and
 * curve reach the screen.
 */
#include "game/foundation/utility_shapes.h"

#include <gtest/gtest.h>

#include "tests/platform/render/screen.h"

using namespace Utility;

namespace {
class Shapes : public testing::Test {
protected:
    // Each disk becomes a child of group, so the group's bounds and preview include it. They all
    // share one mesh.
    Ref<MeshRenderer> AddDisk(Vector3 at) {
        const Ref<MeshRenderer> disk = Object::Create("disk", group)->Add<MeshRenderer>();
        disk->mesh = mesh;
        disk->Host()->SetPosition(at);
        return disk;
    }
    World world;
    const Ref<Camera> camera = Object::Create("camera")->Add<Camera>();  // looks along z
    const Ref<Object> group = Object::Create("group");
    const Ref<Mesh> mesh = Own(MakeMeshDisk(1, 1, 4));
};

TEST_F(Shapes, AreInvisibleOutsideTheCamerasView) {
    // A square view makes the horizontal limit equal to the vertical one, whatever the screen
    // size.
    camera->aspect = 1;
    Vector3 at;
    EXPECT_FALSE(Get3DPostoWorldPoint2(camera, {0, 0, 10}, at));
    // View positions run from 0 to 1, so a point straight ahead lands at 0.5.
    EXPECT_NEAR(at.x, 0.5f, 1e-4f);
    EXPECT_TRUE(Get3DPostoWorldPoint2(camera, {0, 0, -10}, at));  // true: invisible, because it is behind the camera
    EXPECT_TRUE(Get3DPostoWorldPoint2(camera, {20, 0, 10}, at));

    // With 30 degrees above the axis the view reaches 10 * tan(30°) = 5.77 up at this depth. A
    // shape centred 0.9 above that edge still reaches into view, but one 2.1 above it does not.
    const float halfViewHeight = 10 * std::tan(glm::radians(30.f));  // ten units ahead
    EXPECT_TRUE(Inside(camera, {0, halfViewHeight + 0.9f, 10}, 2));
    EXPECT_FALSE(Inside(camera, {0, halfViewHeight + 2.1f, 10}, 2));
    EXPECT_TRUE(Inside(camera, Ref<Renderer>(AddDisk({0, 0, 10}))));
    EXPECT_FALSE(Inside(camera, Ref<Renderer>(AddDisk({0, 0, -10}))));
}

TEST_F(Shapes, BoundsOfAGroupIncludeHiddenObjects) {
    EXPECT_EQ(MakeBounds(std::vector<Ref<Renderer>>()).size, Vector3());
    bool hasBounds = false;
    Bounds bounds;
    // Without renderers there is nothing to measure, so the result is false.
    EXPECT_FALSE(GetBoundWithChildren(group, bounds, hasBounds));
    AddDisk({10, 0, 0});
    AddDisk({20, 0, 0})->Host()->SetActive(false);
    for (const Bounds& box : {MakeBounds(group), GetBounds(group), MakeBounds(std::vector{group})}) {
        // Disks of radius 1 at x 10 and 20 span 9 to 21: the centre is 15 and the size 12. Leaving
        // out the hidden one would give 10 and 2.
        EXPECT_NEAR(box.center.x, 15, 1e-4f);
        EXPECT_NEAR(box.size.x, 12, 1e-4f);
    }
}

TEST_F(Shapes, TrianglesOfADiskShareNoVertices) {
    // 24 indexes make 8 triangles, and 24 vertices give each triangle three corners of its own.
    EXPECT_EQ(mesh->vertices.size(), 24u);
    EXPECT_EQ(mesh->triangles.size(), 24u);
    EXPECT_EQ(mesh->uv, std::vector<Vector2>(24));
    EXPECT_EQ(mesh->vertices[0], mesh->vertices[1]);  // both vertices are in the middle
    // The last vertex lies on the rim, at the radius given as the first argument.
    EXPECT_NEAR(length(MakeMeshDisk(3, 2, 30)->vertices.back()), 3, 1e-4f);
}

TEST_F(Shapes, DrawingModelPreviewsAndCurvesLeavesNoHelperObjects) {
    AddDisk({0, 0, 5});
    // Counted before drawing, since the preview and the curve both may add objects to the world.
    const size_t oldRootCount = world.Roots().size();
    const Ref<Texture> preview = GetCustomAssetPreview(group);
    Bezier3 curve;
    curve.Set({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
    OnDrawGizmos(curve, {0, 1, 0});
    const Ref<LineRenderer> lineRenderer = world.Find<LineRenderer>();
    ASSERT_TRUE(lineRenderer);
    EXPECT_EQ(lineRenderer->points.size(), 60u);
    // The curve starts at the origin and the offset raises it by 1.
    EXPECT_EQ(lineRenderer->points[0], Vector3(0, 1, 0));
    // The curve's line lives for one frame. After this step only the original roots remain, yet
    // the preview texture can still be used.
    world.Step(0.02f);
    EXPECT_EQ(world.Roots().size(), oldRootCount);
    EXPECT_EQ(preview->Width(), 64);
}

TEST_F(RenderTest, ModelPreviewsAndCurvesAreVisible) {
    Screen::Set(256, 192);
    // The value may be a color or a texture, hence auto; the name must be the one the shader
    // reads.
    const auto setMaterial = [](const Ref<Renderer>& renderer, auto value, const char* name) {
        const auto material = Own(std::make_unique<Material>());
        material->shader = "Solid";
        material->values.Set(name, value);
        renderer->materials = {material};
    };
    const Ref<MeshRenderer> model = Object::Create("model")->Add<MeshRenderer>();
    // Far from the camera added below, so red pixels can come only from the preview on the plate.
    model->Host()->SetPosition({500, 0, 0});
    model->mesh = Own(MakeMeshDisk(2, 1, 30));
    setMaterial(model, Color{1, 0, 0, 1}, "_Color");
    const Ref<Texture> preview = GetCustomAssetPreview(model->Host());

    AddCamera({0, 0, -1.8f});
    const Ref<MeshRenderer> previewPlate = Object::Create("plate")->Add<MeshRenderer>();
    previewPlate->mesh = MakePlateMesh();
    setMaterial(previewPlate, preview, "_MainTex");
    world.Step(0.02f);
    Bezier3 curve;
    // The small negative z puts the curve just in front of the plate, on the camera's side.
    curve.Set({-1, -0.9f, -0.01f}, {0, 1, -0.01f}, {1, -0.9f, -0.01f});
    // Drawn right before the step whose frame is captured, because the line lasts for one frame
    // only.
    OnDrawGizmos(curve, {});
    world.Step(0.02f);
    const Screenshot screenshot;
    // Halfway along the curve y is 0.25 * -0.9 + 0.5 * 1 + 0.25 * -0.9 = 0.05, which is a few
    // pixels from the middle row 96.
    EXPECT_EQ(screenshot.At(128, 101), WHITE);  // the curve's top
    const PixelColor disk = screenshot.At(150, 60), background = screenshot.At(50, 180);
    EXPECT_GT(disk[0], disk[1] + 30);
    // The preview's background is grey: red equals green, and it is brighter than 50.
    EXPECT_EQ(background[0], background[1]);
    EXPECT_GT(background[0], 50);
}
}  // namespace
