// Tests Render::Draw, with which the interface draws rectangles and models.
#include <memory>

#include "screen.h"

// Hands draw lists to `Render::Draw` and checks single pixels of the result. A list is drawn by
// the following `world.Step`, so each change needs a new call and a step before `Screenshot` can
// show it. The fixture claims `frontCamera` for draw lists and builds a white square from -1 to 1,
// which `SquareCall` wraps in a call. In the picture of 64 by 48 pixels this square fills the full
// height and the columns 8 to 56; y counts from the bottom.
class DrawLists : public Pictures {
protected:
    DrawLists() {
        frontCamera = AddCamera();
        frontCamera->isOrthographic = true;
        Render::ClaimForDrawLists(frontCamera->Host());
        // Each corner also serves as texture coordinate: (1, 0) belongs to the position (1, -1),
        // at the lower right.
        for (Vector2 corner : {Vector2(0, 0), {1, 0}, {1, 1}, {0, 1}})
            buffer->vertices.push_back({corner * 2.f - 1.f, corner, {255, 255, 255, 255}});
    }
    DrawCall SquareCall() {
        DrawCall call;
        call.quads = {&*buffer, 0, 1};
        return call;
    }
    Ref<Camera> frontCamera;  // shows heights from -1 to 1
    std::unique_ptr<QuadBuffer> buffer = std::make_unique<QuadBuffer>();
};

static Ref<Texture> FourColorTexture() {  // upper row: red, black, green; lower row: blue, black, white
    auto texture = std::make_unique<Texture>(3, 2);
    // Rows are given from the bottom up, so the first 12 bytes are the lower row.
    texture->Write(0, 0, 3, 2, Bytes{0,   0, 255, 255, 0, 0, 0, 255, 255, 255, 255, 255,  //
                                     255, 0, 0,   255, 0, 0, 0, 255, 0,   255, 0,   255});
    return Own(std::move(texture));
}

TEST_F(DrawLists, ShowTexturesUprightAndNotMirrored) {
    DrawCall call = SquareCall();
    call.texture = FourColorTexture();
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    Screenshot screenshot;
    // Each of the three texels is 16 columns wide, beginning at column 8. The points lie near the
    // outer edges, away from the neighbouring colours.
    EXPECT_EQ(screenshot.At(10, 44), RED);
    EXPECT_EQ(screenshot.At(54, 44), GREEN);
    EXPECT_EQ(screenshot.At(10, 3), BLUE);
    EXPECT_EQ(screenshot.At(54, 3), WHITE);
    EXPECT_EQ(screenshot.At(2, 24), BLACK);
}

TEST_F(DrawLists, TransformAlsoAppliesToTheClippingRegion) {
    DrawCall call = SquareCall();
    call.matrix = glm::scale(Matrix4(1), Vector3(0.5f));
    call.window = {0, -1, 1, 2};
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    Screenshot screenshot;
    // A unit is 24 pixels, so the halved square covers the columns 20 to 44. The window from x 0
    // to 1 is halved as well and leaves 32 to 44.
    EXPECT_EQ(screenshot.At(38, 24), WHITE);
    EXPECT_EQ(screenshot.At(26, 24), BLACK);
    EXPECT_EQ(screenshot.At(50, 24), BLACK);

    call.softness = {1, 0};
    call.alpha = 0.5f;
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    // Column 38 is 6 pixels from the window's edge, or 0.5 units before scaling. A softness of 1
    // halves the brightness there and alpha halves it again: 255 * 0.5 * 0.5 is about 64.
    EXPECT_NEAR(Screenshot().At(38, 24)[0], 64, 12);
}

TEST_F(DrawLists, FadeParticles) {
    Ref<ParticleSystem> glow = Object::Create("glow")->Add<ParticleSystem>();
    glow->materials = {MakeMaterial("Add", {1, 1, 1, 1})};
    glow->rate = 0;
    glow->bursts = {{0, 1}};
    glow->speed = {0, 0};
    glow->size = {4, 4};
    glow->lifetime = {9, 9};
    DrawCall call;
    call.renderers = {glow};
    // The white particle is added to black, so red directly shows the alpha of the call: 255, then
    // about 128. The lifetime of 9 s keeps the same particle for both frames.
    for (const float alpha : {1.f, 0.5f}) {
        call.alpha = alpha;
        Render::Draw(frontCamera, {call});
        world.Step(0.02f);
        EXPECT_NEAR(Screenshot().At(32, 24)[0], 255 * alpha, 2);
    }
}

TEST_F(DrawLists, UploadChangedVertices) {
    Render::Draw(frontCamera, {SquareCall()});
    world.Step(0.02f);
    for (QuadVertex& vertex : buffer->vertices) vertex.tint = {255, 0, 0, 255};
    Render::Draw(frontCamera, {SquareCall()});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), WHITE);  // `MarkChanged` hasn't been called
    // Names the four vertices of the square, which are then uploaded with the next draw.
    buffer->MarkChanged(0, 4);
    Render::Draw(frontCamera, {SquareCall()});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
}

TEST_F(DrawLists, DrawIntoTexturesBeforeShowingThem) {
    auto picture = Own(std::make_unique<Texture>(21, 17));
    Ref<Object> stage = Object::Create("stage");
    stage->SetLocalScale(Vector3(0.003f));  // about the scale of objects in the interface
    Render::ClaimForDrawLists(stage);
    Ref<Camera> camera = AddCamera();
    camera->Host()->SetParent(stage, Keep::Local);
    camera->background = {0, 0, 0, 0};
    Ref<MeshRenderer> model = AddPlate({2, 2, 0}, MakeMaterial("Add", {0, 1, 0, 1}));
    model->Host()->SetParent(stage, Keep::Local);

    DrawCall innerCall;
    innerCall.renderers = {model};
    innerCall.matrix = stage->Matrix();
    // Both lists wait for the same step, in which the picture must be filled before the square
    // samples it.
    Render::Draw(camera, {innerCall}, picture);
    DrawCall call = SquareCall();
    call.texture = picture;
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    Screenshot screenshot;
    // The plate is at the upper right in the inner picture and must be there in the outer one,
    // too. The opposite point would be green if the texture were turned over.
    EXPECT_GT(screenshot.At(40, 32)[1], 200);
    EXPECT_EQ(screenshot.At(24, 16), BLACK);
}

TEST_F(DrawLists, ModelsForTheInterfaceAreHiddenFromWorldCameras) {
    Ref<Camera> camera = AddCamera();
    Ref<MeshRenderer> car = AddPlate({0, 0, 0}, MakeMaterial("Add", {1, 0, 0, 1}));
    Ref<Object> stage = Object::Create("stage");
    Render::ClaimForDrawLists(stage);
    // `frontCamera` is older, but a claimed camera doesn't become the main one.
    EXPECT_TRUE(Camera::Main() == camera);
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
    // The claim also covers objects that are put below the stage later, and it ends when they
    // leave it.
    car->Host()->SetParent(stage);
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), BLACK);
    car->Host()->SetParent({});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
}

TEST_F(DrawLists, ModelsForTheInterfaceAreLitByTheirOwnSun) {
    auto addSun = [](Ref<Object> parent, Color color) {
        Ref<Sun> sun = Object::Create("sun", parent)->Add<Sun>();
        sun->color = color;
        // Without ambient light a white plate takes the colour of its sun alone.
        sun->ambient = {0, 0, 0, 1};
    };
    AddCamera();
    Ref<Object> stage = Object::Create("stage");
    Render::ClaimForDrawLists(stage);
    addSun(stage, {1, 0, 0, 1});
    addSun({}, {0, 0, 1, 1});
    Ref<MeshRenderer> innerPlate = AddPlate({0, 0, 0}, MakeMaterial("Solid", {1, 1, 1, 1}));
    innerPlate->Host()->SetParent(stage);
    AddPlate({2, 0, 0}, MakeMaterial("Solid", {1, 1, 1, 1}));
    DrawCall call;
    call.renderers = {innerPlate};
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);

    stage->Below<Sun>()->color.g = NAN;  // ignored: the sun keeps its last finite colour
    Render::Draw(frontCamera, {call});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);

    Render::Draw(frontCamera, {});  // draws nothing in front of the world
    world.Step(0.02f);
    // The second plate isn't below the stage, so the blue sun lights it. It becomes visible once
    // the front camera has an empty list.
    EXPECT_EQ(Screenshot().At(40, 24), BLUE);
}

TEST_F(DrawLists, AllocateNoMemoryInLaterFrames) {
    AddCamera();
    for (int i = 0; i < 20; ++i) AddPlate({i * 0.2f - 2, 0, 0}, MakeMaterial("Solid", {1, 1, 1, 1}));
    Ref<ParticleSystem> dust = Object::Create("dust")->Add<ParticleSystem>();
    dust->materials = {MakeMaterial("Add", {1, 1, 1, 1})};
    // Made once, since building the list in each frame would allocate memory.
    const DrawList list{SquareCall(), SquareCall()};
    auto drawFrame = [&] {
        Render::Draw(frontCamera, list);
        world.Step(0.02f);
    };
    // Gives buffers and particles 1.4 s to reach their full size before allocations are counted.
    for (int i = 0; i < 70; ++i) drawFrame();
    // The `std::function` is built before `CountAllocations` reads the counter, so it doesn't
    // count itself.
    EXPECT_EQ(CountAllocations([&] { drawFrame(); }), 0);
}
