// Tests positions and colours in pictures of the world, draw calls, unloading of textures, and picture files.
#include <png.h>
#include <turbojpeg.h>

#include <set>

#include "core/log.h"
#include "core/preparing.h"
#include "render/picture_file.h"
#include "screen.h"
#include "world/template.h"

// Renders small scenes and compares single pixels, whole pictures or the renderer's counts with
// what is expected. A test places plates before a camera, lets `world.Step` draw a frame and reads
// it with `Screenshot`; a later change shows only after another step. In these pictures (32, 24)
// is the centre and y counts from the bottom. With the default camera a unit at z 0 takes about 4
// pixels, so a plate at x 2 is found at column 40. The tests of picture files at the end work
// without a world: they encode pixels with libpng or TurboJPEG and compare what is decoded.
TEST_F(Pictures, ShowXToTheRightAndYUpwards) {
    AddCamera();
    AddPlate({2, 0, 0}, MakeMaterial("Solid", {1, 0, 0, 1}));
    AddPlate({0, 2, 0}, MakeMaterial("Solid", {0, 1, 0, 1}));
    Ref<MeshRenderer> turnedPlate = AddPlate({-2, 0, 0}, MakeMaterial("Solid", {0, 0, 1, 1}));
    turnedPlate->Host()->SetAngles({0, 180, 0});
    AddPlate({0, -2, 0}, MakeMaterial("Add", {0, 0, 1, 1}))->Host()->SetAngles({0, 180, 0});
    world.Step(0.02f);
    Screenshot screenshot;
    EXPECT_EQ(screenshot.At(32 + 8, 24)[1], 0);
    EXPECT_GT(screenshot.At(32 + 8, 24)[0], 100);
    EXPECT_GT(screenshot.At(32, 24 + 8)[1], 100);
    EXPECT_EQ(screenshot.At(32 - 8, 24), BLACK);  // the back of a plate isn't drawn
    EXPECT_GT(screenshot.At(32, 24 - 8)[2], 200) << "additive shaders must draw both sides";
}

TEST_F(Pictures, ShowTheFrontOfMirroredObjects) {
    AddCamera();
    // A negative scale reverses the order of a triangle's corners, so culling has to be reversed
    // with it or the front would vanish. The red plate adds its colour to the green one behind it,
    // so a single pixel tells whether both are drawn.
    AddPlate({0, 0, 0}, MakeMaterial("Add", {1, 0, 0, 1}))->Host()->SetLocalScale({-1, 1, 1});
    AddPlate({0, 0, 1}, MakeMaterial("Solid", {0, 1, 0, 1}))->Host()->SetLocalScale({-1, 1, 1});
    world.Step(0.02f);
    EXPECT_GT(Screenshot().At(32, 24)[0], 200);
    EXPECT_GT(Screenshot().At(32, 24)[1], 100);
}

TEST_F(Pictures, ShowRibbonsOnBothSidesOfTheirPath) {
    const Ref<Camera> camera = AddCamera();
    camera->isOrthographic = true;
    camera->orthographicSize = 6;  // 4 pixels per unit
    const Ref<LineRenderer> lineRenderer = Object::Create("line")->Add<LineRenderer>();
    lineRenderer->points = {{-7, 3, 0}, {7, 3, 0}};
    lineRenderer->startWidth = lineRenderer->endWidth = 2;
    const Ref<TrailRenderer> trail = Object::Create("trail")->Add<TrailRenderer>();
    trail->startWidth = 4;
    trail->seconds = 1;
    trail->startColor = trail->endColor = {1, 1, 1, 1};
    for (const Ref<Renderer>& ribbon : {Ref<Renderer>(lineRenderer), Ref<Renderer>(trail)})
        ribbon->materials = {MakeMaterial("Add", {1, 0, 0, 1})};
    // Eleven steps of 1.4 units lead from x -7 to 7.
    for (int step = 0; step <= 10; ++step) {  // moves the trail to the right in one second
        trail->Host()->SetPosition({-7 + 1.4f * float(step), -3, 0});
        world.Step(0.1f);
    }
    const Screenshot screenshot;
    // Counts the reddish pixels of column `x` from row `from` up to, but not including, row `to`.
    const auto widthAt = [&](int x, int from, int to) {
        int count = 0;
        for (int y = from; y < to; ++y) count += screenshot.At(x, y)[0] > 100;
        return count;
    };
    for (const int middleY : {36, 12}) {  // y of the line and of the trail, in pixels
        // The halves below and above the path must be equally wide. A ribbon that is built on one
        // side of its path would fail here.
        EXPECT_NEAR(widthAt(52, middleY - 12, middleY), widthAt(52, middleY, middleY + 12), 1);
        // The line is 2 units wide, which is 8 pixels. Column 52 is x 5, or 12 of the 14 units
        // from the trail's end, where its width has grown to 4 * 12 / 14 units, about 14 pixels.
        EXPECT_NEAR(widthAt(52, middleY - 12, middleY + 12), middleY == 36 ? 8 : 14, 2);
    }
    EXPECT_NEAR(widthAt(8, 0, 24), 2, 2) << "the trail must be narrow at its end";
}

TEST_F(Pictures, ShareMaterialsUntilARendererAsksForItsOwn) {
    AddCamera();
    Ref<Material> material = MakeMaterial("Add", {0, 1, 0, 1});
    Ref<MeshRenderer> leftPlate = AddPlate({-2, 0, 0}, material), rightPlate = AddPlate({2, 0, 0}, material);
    // Gives the right plate a copy, so that the left one stays green.
    rightPlate->OwnMaterial()->values.Set("_Color", Color{1, 0, 0, 1});
    // Asking again must return the same copy, not make another one.
    EXPECT_TRUE(rightPlate->OwnMaterial() == rightPlate->materials[0]);
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(24, 24), GREEN);
    EXPECT_EQ(Screenshot().At(40, 24), RED);

    leftPlate->Overrides().Set("_Color", Color{0, 0, 1, 1});
    // Values for a single material must not hide those set for the whole renderer: the plate still
    // turns blue.
    leftPlate->Overrides(0).Set("_TintColor", Color{1, 1, 1, 1});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(24, 24), BLUE);
    // The overrides were never written into the shared material, so its green returns.
    leftPlate->Overrides() = {};
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(24, 24), GREEN);
}

TEST_F(Pictures, DrawTheShapesOfAModelInOneCall) {
    AddCamera();
    Template model;
    model.root = Object::Create("model");
    const Ref<Material> material = MakeMaterial("Add", {1, 0, 0, 1});
    std::vector<Ref<Object>> parts;
    // The plates appear at the columns 16, 32 and 48; the last one is centred on the right edge of
    // the picture.
    for (const float x : {-4.f, 0.f, 4.f, 8.f}) {
        // Each plate gets a mesh of its own, so a single draw call can't come from a shared mesh.
        plateMesh = MakePlateMesh();
        const Ref<MeshRenderer> plate = AddPlate({x, 0, 0}, material);
        plate->Host()->SetParent(model.root);
        plate->materials[0]->queue = 2000;
        parts.emplace_back(plate->Host());
    }
    Preparing::Prepare(model);
    int lateMeshes = 0;
    // Set after `Prepare`, so that it counts only the meshes that are uploaded too late, while
    // drawing.
    Preparing::Listener = [&](EPreparedResource kind, std::string_view) {
        lateMeshes += kind == EPreparedResource::Mesh;
    };
    world.Step(0.02f);
    EXPECT_EQ(Render::Counts().drawCalls, 1);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
    EXPECT_EQ(Screenshot().At(48, 24), RED);
    // Hiding or moving a part must neither split the draw call nor leave the part at its old
    // place. The third part moves from column 48, row 24 up to row 32.
    parts[1]->SetActive(false);
    parts[2]->SetPosition({4, 2, 0});
    world.Step(0.02f);
    EXPECT_EQ(Render::Counts().drawCalls, 1);
    EXPECT_EQ(Screenshot().At(32, 24), BLACK);
    EXPECT_EQ(Screenshot().At(48, 24), BLACK);
    EXPECT_EQ(Screenshot().At(48, 32), RED);
    EXPECT_EQ(Screenshot().At(16, 24), RED);
    EXPECT_EQ(lateMeshes, 0) << "meshes must be uploaded when the model is loaded";
    for (const Ref<Object>& part : parts) part->Get<MeshRenderer>()->Overrides().Set("_Color", Color{0, 1, 0, 1});
    world.Step(0.02f);
    EXPECT_EQ(Render::Counts().drawCalls, 1) << "equal tints must share a draw call";
    EXPECT_EQ(Screenshot().At(16, 24), GREEN);
    // A tint that differs from the others must reach only its own part. The number of draw calls
    // isn't checked here, as it may rise.
    parts[0]->Get<MeshRenderer>()->Overrides().Set("_Color", Color{1, 0, 0, 1});
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(16, 24), RED);
    EXPECT_EQ(Screenshot().At(48, 32), GREEN);
    // The listener refers to a local variable and outlives the test unless it is removed.
    Preparing::Listener = {};
}

TEST_F(Pictures, SortObjectsByMaterialQueueBeforeDistance) {
    AddCamera();
    Ref<MeshRenderer> nearPlate = AddPlate({0, 0, 0}, MakeMaterial("Blend", {0, 1, 0, 1}));
    Ref<MeshRenderer> farPlate = AddPlate({0, 0, 1}, MakeMaterial("Blend", {1, 0, 0, 1}));
    world.Step(0.02f);
    // Within a queue the farther object is drawn first, so the nearer one covers it.
    EXPECT_EQ(Screenshot().At(32, 24), GREEN);
    // A higher queue draws the far plate last, on top of the near one.
    farPlate->OwnMaterial()->queue = 3001;
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
    // -1 must not be sorted as a number below 1000: the far plate is still drawn after the near
    // one and covers it.
    farPlate->materials[0]->queue = -1;
    nearPlate->materials[0]->queue = 1000;
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
}

TEST_F(Pictures, ShowWhatIsBehindATranslucentObject) {
    AddCamera();
    // Queue 2000 draws the red plate before the front one, which can then blend with it.
    AddPlate({0, 0, 1}, MakeMaterial("Add", {1, 0, 0, 1}))->materials[0]->queue = 2000;
    const Ref<MeshRenderer> frontPlate = AddPlate({0, 0, 0}, MakeMaterial("Transparent/ObjectAlpah", {0, 1, 0, 1}));
    const auto redAfterStep = [&] {
        world.Step(0.02f);
        return Screenshot().At(32, 24)[0];
    };
    // With full alpha the front plate hides the red completely.
    EXPECT_EQ(redAfterStep(), 0);
    frontPlate->materials[0]->values.Set("_Color", Color{0, 1, 0, 0.5f});
    EXPECT_GT(redAfterStep(), 50);
    // Restores the full alpha of the colour, so that `_Alpha` alone has to make the plate
    // translucent.
    frontPlate->materials[0]->values.Set("_Color", Color{0, 1, 0, 1});
    frontPlate->materials[0]->values.Set("_Alpha", 0.5f);
    EXPECT_GT(redAfterStep(), 50);
}

TEST_F(Pictures, WavesAndSuperPowerMoveEvenAfterWeeks) {
    AddCamera({0, 0, -100});
    const Ref<MeshRenderer> plate = AddPlate({}, {});
    plate->Host()->SetLocalScale({60, 60, 60});
    plate->Host()->SetAngles({45, 0, 0});
    const struct {
        const char *shader, *property;
        bool moves;
    } cases[] = {{"Water", "_Alpha", true},
                 {"Vehicle", "_SuperPower", true},
                 {"Vehicle", "_Damage", false},
                 {"Rider", "_Alpha", false}};
    // 3e6 s are almost five weeks. A float of that size has steps of 0.25 s, so a shader that got
    // this time as a plain float would stand still for several frames of 0.05 s.
    for (const double startTime : {1., 3e6})
        for (const auto& test : cases) {
            plate->materials = {MakeMaterial(test.shader, {0.5f, 0.5f, 0.5f, 1})};
            plate->materials[0]->values.Set(test.property, 1.f);
            world.clock.now = startTime;
            // Equal pictures fall together in the set, so its size is the number of different
            // frames: at least 9 of 10 for a moving shader, exactly 1 for a still one.
            std::set<Bytes> pictures;
            for (int frame = 0; frame < 10; ++frame) {
                world.Step(0.05f);
                pictures.insert(Render::TakePicture());
            }
            if (test.moves)
                EXPECT_GT(pictures.size(), 8u) << test.shader << " at " << startTime;
            else
                EXPECT_EQ(pictures.size(), 1u) << test.shader << " at " << startTime;
        }
}

TEST_F(Pictures, MoveSkinsWithTheirBones) {
    AddCamera();
    auto mesh = std::make_unique<Mesh>(*MakePlateMesh());  // its right half follows the second bone
    for (Vector3 vertex : mesh->vertices) {
        std::uint8_t boneIndex = vertex.x > 0;
        // Four bone indices are followed by their four weights. A weight of 255 for the first bone
        // binds the vertex to it entirely.
        mesh->bonesAndWeights.push_back({boneIndex, 0, 0, 0, 255, 0, 0, 0});
    }
    // One matrix per bone. With identity matrices a bone at the origin leaves its vertices where
    // the mesh has them.
    mesh->bindPoses = {Matrix4(1), Matrix4(1)};
    Ref<Object> root = Object::Create("root"), arm = Object::Create("arm"), otherBone = Object::Create("other");
    Ref<SkinnedRenderer> skin = root->Add<SkinnedRenderer>();
    skin->mesh = Own(std::move(mesh));
    skin->bones = {root, arm};
    skin->materials = {MakeMaterial("Add", {1, 1, 1, 1})};
    arm->SetPosition({2, 0, 0});
    world.Step(0.02f);
    // The right edge has moved 2 units, or 8 pixels, while the left half stays with the root. This
    // stretches the plate over column 42.
    EXPECT_EQ(Screenshot().At(42, 24), WHITE);
    EXPECT_EQ(Screenshot().At(20, 24), BLACK);

    otherBone->SetPosition({-4, 0, 0});  // shows the plate's back, which the shader "Add" draws, too
    // The list of bones may change between frames. Afterwards the skin no longer needs `arm`,
    // which can be destroyed.
    skin->bones[1] = otherBone;
    arm->Destroy();
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(42, 24), BLACK);
    EXPECT_EQ(Screenshot().At(20, 24), WHITE);
    otherBone->Destroy();  // the root replaces a destroyed bone
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(20, 24), BLACK);
    EXPECT_EQ(Screenshot().At(32, 24), WHITE);
}

TEST_F(Pictures, ShowUnknownShadersInMagentaAndReportThemOnce) {
    std::vector<std::string> reports;
    OnLog.Add(nullptr, [&](const LogEntry& entry) { reports.push_back(entry.text); });
    AddCamera();
    AddPlate({-2, 0, 0}, MakeMaterial("Nonsense", {1, 1, 1, 1}));
    AddPlate({2, 0, 0}, MakeMaterial("Solid", {1, NAN, 1, 1}));
    // A plate without a material and one without a mesh must not disturb the others.
    AddPlate({0, 0, 0}, {});
    AddPlate({0, 0, 0}, MakeMaterial("Solid", {}))->mesh = {};
    world.Step(0.02f);
    // A second frame shows that reports aren't repeated.
    world.Step(0.02f);
    OnLog.Clear();
    EXPECT_EQ(Screenshot().At(24, 24), (PixelColor{255, 0, 255}));
    static bool s_isReported;  // the reports are made once per process
    // `std::exchange` gives false in the first run and true when the test is repeated in the same
    // process, where no new reports are expected.
    EXPECT_EQ(reports.size(), std::exchange(s_isReported, true) ? 0u : 2u);
    EXPECT_THROW(Texture::Decode(Bytes{1, 2, 3}), DataError);
}

// Multiplies the camera's picture by the colour of its material. Red and blue stay as they are and
// only green gets darker, so a green of 153 proves that the effect has run.
class HalfGreen : public ImageEffect {
public:
    Ref<Material> material = MakeMaterial("Solid", {1, 0.6f, 1, 1});  // 0.6 is 153/255
    Ref<Material> UpdateMaterial() override { return material; }
};
COMPONENT(HalfGreen, ImageEffect)

TEST_F(Pictures, AreNotFlippedByImageEffects) {
    AddCamera()->Host()->Add<HalfGreen>();
    AddPlate({2, 2, 0}, MakeMaterial("Add", {0, 1, 0, 1}));
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(40, 32), (PixelColor{0, 153, 0}));
    // The same column in the lower half would be green if the effect turned the picture upside
    // down.
    EXPECT_EQ(Screenshot().At(40, 16), BLACK);
}

TEST_F(Pictures, ShowAPlaceholderForAMissingMesh) {
    AddCamera({0, 0, -2});
    Ref<MeshRenderer> box = AddPlate({0, 0, 0}, MakeMaterial("Solid", {}));
    box->mesh = Placeholder(TypeOf<Mesh>()).As<Mesh>();
    box->materials[0]->values.Set("_MainTex", Placeholder(TypeOf<Texture>()).As<Texture>());
    for (int i = 0; i < 6; ++i) {  // turns each side to the camera: all must face outward
        // The first four turns go round the y axis at 0, 90, 180 and 270 degrees. For 4 and 5 the
        // formula gives -90 and 90 degrees about x, which shows the top and the bottom.
        box->Host()->SetAngles(i < 4 ? Vector3(0, i * 90, 0) : Vector3(i * 180 - 810, 0, 0));
        world.Step(0.02f);
        PixelColor middleColour = Screenshot().At(30, 24);
        EXPECT_EQ(middleColour[1], 0) << i;
        // Adds up three points of the side, so one of them may be dark. A side that faces inward
        // would be culled and leave all three black.
        EXPECT_GT(middleColour[0] + Screenshot().At(34, 24)[0] + Screenshot().At(30, 20)[0], 100) << i;
    }
}

TEST_F(Pictures, LimitTheSizeOfParticlesCloseToTheCamera) {
    AddCamera();
    const Ref<ParticleSystem> smoke = Object::Create("smoke")->Add<ParticleSystem>();
    smoke->materials = {MakeMaterial("Blend", {1, 0, 0, 1})};
    smoke->rate = 0;
    smoke->bursts = {{}};
    smoke->speed = {0, 0};
    // Without a limit, a particle of 500 units would fill the picture up to its corners.
    smoke->size = {500, 500};
    smoke->angle = {0, 0};
    world.Step(0.02f);
    world.Step(0.02f);
    EXPECT_EQ(Screenshot().At(32, 24), RED);
    EXPECT_EQ(Screenshot().At(1, 1), BLACK);
}

TEST_F(Pictures, LookTheSameAfterTheGraphicsContextWasLost) {
    AddCamera();
    Bytes pixels;
    for (int i = 0; i < 64; ++i) pixels.insert(pixels.end(), {0, 255, 0});
    const Ref<Texture> decodedTexture = Own(Texture::Decode(WritePng(8, 8, pixels)));
    AddPlate({-3, 0, 0}, MakeMaterial("Add", {1, 1, 1, 1}, decodedTexture));
    Template model;
    model.root = Object::Create("model");
    const Ref<Material> redMaterial = MakeMaterial("Solid", {1, 0, 0, 1});
    for (const float x : {0.f, 3.f, 5.f}) {  // merged into one batch
        // Separate meshes, so that there is something to merge and to build again for the new
        // context.
        plateMesh = MakePlateMesh();
        AddPlate({x, 0, 0}, redMaterial)->Host()->SetParent(model.root);
    }
    Preparing::Prepare(model);
    const auto drawAndReadColours = [&] {
        world.Step(0.02f);
        const Screenshot screenshot;
        // The textured plate, two parts of the batch, and a point of the background.
        return std::array{screenshot.At(20, 24), screenshot.At(32, 24), screenshot.At(44, 24), screenshot.At(32, 40)};
    };
    const auto oldColours = drawAndReadColours();
    EXPECT_EQ(oldColours[0], GREEN);
    EXPECT_GT(oldColours[1][0], 100);
    const RenderCounts countsBefore = Render::Counts();
    // This destroys the old context with its textures, buffers and shaders. `Render::Open` has to
    // follow before the next frame, which must get everything from data kept in memory.
    ASSERT_TRUE(OpenContext());
    Render::Open();
    EXPECT_EQ(drawAndReadColours(), oldColours);
    // The merged parts must still share their draw call in the new context.
    EXPECT_EQ(Render::Counts().drawCalls, countsBefore.drawCalls);
    EXPECT_LE(Render::Counts().textures, countsBefore.textures);  // unused textures aren't uploaded to the new context

    // Four bytes of 255 for each of the 8 * 8 pixels: writing must work for a texture that was
    // uploaded again, too.
    decodedTexture->Write(0, 0, 8, 8, Bytes(8 * 8 * 4, 255));
    EXPECT_EQ(drawAndReadColours()[0], WHITE);
}

TEST_F(Pictures, UnloadUnusedTexturesUntilTheyAreShown) {
    AddCamera();
    Bytes pixels;
    for (int i = 0; i < 64; ++i) pixels.insert(pixels.end(), {0, 0, 255});
    const Ref<Texture> decodedTexture = Own(Texture::Decode(WritePng(8, 8, pixels)));
    decodedTexture->UnloadAfter(10);
    const Ref<MeshRenderer> texturedPlate = AddPlate({0, 0, 0}, MakeMaterial("Add", {1, 1, 1, 1}, decodedTexture));
    const auto runAndCountTextures = [&] {
        // 15 frames exceed the limit of 10, although they last only 0.3 s.
        for (int i = 0; i < 15; ++i) world.Step(0.02f);
        return Render::Counts().textures;
    };
    // The plate is visible all the time, so its texture stays loaded beyond the limit.
    const int textureCount = runAndCountTextures();
    texturedPlate->SetEnabled(false);
    EXPECT_EQ(runAndCountTextures(), textureCount - 1);
    texturedPlate->SetEnabled(true);
    EXPECT_EQ(runAndCountTextures(), textureCount);
    // The count alone wouldn't show whether the pixels came back, too.
    EXPECT_EQ(Screenshot().At(32, 24), BLUE);
}

TEST_F(Pictures, LookTheSameWhetherUploadedAheadOrWhenDrawn) {
    AddCamera();
    Bytes pixels;  // many rows, which are uploaded in several steps; the upper half is red, the lower one blue
    constexpr int WIDTH = 1000, HEIGHT = 1000;
    for (int i = 0; i < WIDTH * HEIGHT; ++i) {
        // Rows begin at the bottom, so the first half of the pixels is the lower, blue one.
        const bool isLow = i < WIDTH * HEIGHT / 2;
        pixels.insert(pixels.end(), {std::uint8_t(isLow ? 0 : 255), 0, std::uint8_t(isLow ? 255 : 0)});
    }
    const Bytes png = WritePng(WIDTH, HEIGHT, pixels);
    // Without a frame in between, the draw has to do the whole upload. After one frame it may have
    // to finish what was begun, and after 200 everything is done.
    for (const int framesAhead : {0, 1, 200}) {
        SCOPED_TRACE(framesAhead);
        // Applies only while the asset is read, so it is reset before the frames are drawn.
        Preparing::isAhead = true;
        const Ref<Texture> texture = OwnAsset(ReadAsset(*FindReader("texture"), "picture", png)).As<Texture>();
        Preparing::isAhead = false;
        for (int i = 0; i < framesAhead; ++i) world.Step(0.02f);
        EXPECT_EQ(texture->inner->IsUploaded(), framesAhead > 0);
        if (framesAhead == 200) {
            EXPECT_FALSE(texture->inner->PrepareStep()) << "nothing must be left to do";
        }
        const Ref<MeshRenderer> plate = AddPlate({0, 0, 0}, MakeMaterial("Add", {1, 1, 1, 1}, texture));
        world.Step(0.02f);
        // Rows 26 and 21 lie close to the middle on either side, so they show rows that were
        // uploaded to the wrong place.
        EXPECT_EQ(Screenshot().At(32, 26), RED);
        EXPECT_EQ(Screenshot().At(32, 21), BLUE);
        // Removes the plate from the picture before the next round adds its own.
        plate->Host()->Destroy();
        world.Step(0.02f);
    }
}

TEST(PictureFiles, GiveTheSamePixelsWhenReadInRows) {
    constexpr int WIDTH = 9, HEIGHT = 7;
    for (const int format :
         std::initializer_list<int>{PNG_FORMAT_RGB, PNG_FORMAT_RGBA, PNG_FORMAT_GRAY, PNG_FORMAT_GA}) {
        SCOPED_TRACE(format);
        png_image png{};
        png.version = PNG_IMAGE_VERSION;
        png.width = WIDTH;
        png.height = HEIGHT;
        png.format = png_uint_32(format);
        Bytes pixels(PNG_IMAGE_SIZE(png)), file(PNG_IMAGE_PNG_SIZE_MAX(png));
        // Neighbouring bytes differ by 37 modulo 256, and a value returns only after 256 bytes, so
        // mixed-up rows or channels are noticed.
        for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = std::uint8_t(i * 37);
        png_alloc_size_t size = file.size();
        ASSERT_TRUE(png_image_write_to_memory(&png, file.data(), &size, false, pixels.data(), 0, nullptr));
        file.resize(size);
        const Pixels picture = ReadPicture(file);
        Bytes rgba;
        PictureReader reader(file);
        EXPECT_EQ(reader.Width(), WIDTH);
        EXPECT_EQ(reader.RowsLeft(), HEIGHT);
        while (reader.RowsLeft()) {
            const Bytes rows = reader.ReadRows(3);
            // The pieces come from the top of the picture downwards, while the rows within a piece
            // are ordered from the bottom, like those of `ReadPicture`. Each piece is therefore
            // put in front. Seven rows arrive as 3, 3 and 1.
            rgba.insert(rgba.begin(), rows.begin(), rows.end());
        }
        EXPECT_EQ(rgba, picture.rgba);
        const auto readTruncated = [&] {
            // Half a file may still have a complete header, so the error is allowed to come as
            // late as the reading of the rows.
            PictureReader truncatedReader(ByteView(file).first(size / 2));
            (void)truncatedReader.ReadRows(HEIGHT);
        };
        EXPECT_THROW(readTruncated(), DataError);
    }
}

TEST(PictureFiles, AreDecodedOrRejectedWhenTruncated) {
    Bytes rgb;  // red at the left, blue at the right; the upper half is lighter
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x) {
            const auto brightness = std::uint8_t(y < 8 ? 100 : 200);
            rgb.insert(rgb.end(), {x < 8 ? brightness : std::uint8_t(0), 0, x < 8 ? std::uint8_t(0) : brightness});
        }
    const Bytes png = WritePng(16, 16, rgb);
    // The encoder may not enlarge this buffer (`TJFLAG_NOREALLOC`). It is ample for 768 bytes of
    // pixels.
    Bytes jpeg(20000);
    unsigned char* output = jpeg.data();
    unsigned long size = jpeg.size();
    tjhandle encoder = tjInitCompress();
    // Full colour resolution and quality 100 keep the sharp edge between red and blue within the
    // tolerance of 6 below. `TJFLAG_BOTTOMUP` matches the order of the rows in `rgb`.
    ASSERT_EQ(tjCompress2(encoder, rgb.data(), 16, 0, 16, TJPF_RGB, &output, &size, TJSAMP_444, 100,
                          TJFLAG_NOREALLOC | TJFLAG_BOTTOMUP),
              0);
    tjDestroy(encoder);
    jpeg.resize(size);
    for (const Bytes& file : {png, jpeg}) {
        const Pixels image = ReadPicture(file);
        ASSERT_EQ(image.rgba.size(), size_t(16 * 16 * 4));
        for (size_t i = 0; i < 16 * 16; ++i) {
            for (size_t byte = 0; byte < 3; ++byte) ASSERT_NEAR(image.rgba[i * 4 + byte], rgb[i * 3 + byte], 6) << i;
            // Neither file has an alpha channel, so the pixels must come out opaque.
            ASSERT_EQ(image.rgba[i * 4 + 3], 255);
        }
        // Tries each shorter length, beginning with an empty file. An exception of another type
        // than `DataError` would fail the test.
        for (size_t end = 0; end < file.size(); ++end) {  // an incomplete file is rejected or decoded in part
            try {
                (void)ReadPicture(ByteView(file).first(end));
            } catch (const DataError&) {
            }
        }
    }
    EXPECT_THROW((void)ReadPicture(Bytes(100, 7)), DataError);
    // The signature and the header of a PNG take 33 bytes, so the size is still readable here and
    // the loss shows only afterwards.
    EXPECT_THROW((void)ReadPicture(ByteView(png).first(60)), DataError);
    Bytes hugePicture = png;
    // The width is stored in the bytes 16 to 19, highest first. This turns 16, or 0x0010, into
    // 0x7F10, which is 32,528.
    hugePicture[18] = 0x7F;  // changes the width in the PNG header to more than 32,000 pixels
    EXPECT_THROW((void)ReadPicture(hugePicture), DataError);
}
