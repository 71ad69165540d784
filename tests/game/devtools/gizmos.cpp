/*
 * Checks what gizmo components draw by reading the bounds of the mesh renderers during a frame.
 * The fixture's DeveloperScene loads no scene, so the single renderer expected while drawing is
 * the gizmo's. The last test loads a scene and checks a point on a curve instead.
 */
#include "game/devtools/gizmos.h"

#include "tests/game/devtools/developer_scene.h"

namespace {
class Gizmos : public testing::Test {
protected:
    void ExpectDrawn(Vector3 center, Vector3 size) {  // expects one drawn object with these bounds
        std::vector<Bounds> drawnBounds;
        Tracked listener;
        // The handler refers to the local drawnBounds and must not run after this call. Its
        // listener is declared after drawnBounds, so it is destroyed first.
        scene.world->OnDraw.Add(&listener, [&](float) {
            for (const Ref<MeshRenderer>& renderer : scene.world->All<MeshRenderer>())
                drawnBounds.push_back(renderer->WorldBounds());
        });
        scene.Step();
        ASSERT_EQ(drawnBounds.size(), 1u);
        for (int axis = 0; axis < 3; ++axis) {
            EXPECT_NEAR(drawnBounds[0].center[axis], center[axis], 0.1f) << axis;
            EXPECT_NEAR(drawnBounds[0].size[axis], size[axis], 0.1f) << axis;
        }
    }
    DeveloperScene scene;
    Ref<Object> object = Object::Create("object");
};
}  // namespace

TEST_F(Gizmos, ShowColliders) {
    object->SetPosition({10, 0, 0});
    object->SetLocalScale({1, 2, 3});
    const auto sphere = object->Add<SphereCollider>();
    const auto gizmo = object->Add<ColliderGizmos>();
    ExpectDrawn({10, 0, 0}, {3, 3, 3});  // spheres use the largest scale
    sphere->Destroy();
    object->Add<BoxCollider>()->center = {0, 1, 0};
    // The collider's center is scaled with the object: y is 1 * 2 = 2.
    ExpectDrawn({10, 2, 0}, {1, 2, 3});
    gizmo->isLine = false;
    ExpectDrawn({10, 2, 0}, {1, 2, 3});
}

TEST_F(Gizmos, ShowACamerasView) {
    const auto camera = Object::Create("camera", object)->Add<Camera>();
    // The gizmo sits on the parent and shows the view of its child's camera, even a disabled one.
    camera->SetEnabled(false);
    camera->fieldOfView = 90;
    camera->aspect = 2;
    camera->nearClip = 1;
    camera->farClip = 5;
    object->Add<FrustumGizmos>();
    // The size is that of the far plane: height 2 * 5 * tan(45°) = 10, width 10 * 2 = 20, and
    // depth 5 - 1 = 4.
    ExpectDrawn({0, 0, 4}, {20, 10, 4});
    camera->isOrthographic = true;
    camera->orthographicSize = 3;
    // The orthographic size is half the height: 2 * 3 = 6, and the width is 6 * 2 = 12.
    ExpectDrawn({0, 0, 4}, {12, 6, 4});
}

TEST_F(Gizmos, KeepTheirSizeWhenTheObjectIsScaled) {
    object->SetPosition({0, 5, 0});
    object->SetLocalScale({7, 7, 7});
    object->Add<GizmoCube>()->size = 2;
    // If the scale applied, the edges would be 2 * 7 = 14 long.
    ExpectDrawn({0, 5, 0}, {2, 2, 2});
}

TEST(GizmoScene, CurveFollowsItsPoints) {
    DeveloperScene scene("test_gizmos");
    const auto curve = scene.Find<CurveGizmo>();
    curve->endPoint->SetPosition({4, 0, 0});
    curve->Host()->SetPosition({2, 6, 0});
    scene.Step();
    // A quadratic curve from the origin, with the host as its control point, has this middle: 0.5
    // * (2, 6) + 0.25 * (4, 0) = (2, 3).
    EXPECT_EQ(curve->bezier3.GetVec3(0.5f), Vector3(2, 3, 0));
    EXPECT_TRUE(scene.log.empty());
}
