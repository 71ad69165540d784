/*
 * Builds models from short texts and checks the meshes and the template that come out. BuildModel
 * supplies a small palette and calls MakeModel; in its result the first resource is a mesh and the
 * last is the template, and the tests rely on that order. Shapes are checked by their volume, the
 * other features by vertex counts, sizes, colors or the template's text. The last test goes one
 * step further and turns a model into faces and then into a picture.
 */
#include "tools/builder/model.h"

#include <gtest/gtest.h>

#include "tests/platform/scratch.h"
#include "tools/builder/disk.h"
#include "tools/builder/view.h"
#include "world/mesh.h"

using namespace Content;

// The source path matters for models with like or details: those tests put the other models into a
// folder of their own and pass a source in that folder. Otherwise the path just appears in error
// messages.
static Resources BuildModel(std::string_view text, const Path& source = "thing.model") {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "palette.json";
    WriteIfChanged(file, AsBytes(R"({"ink":"#000000","gold":"#FF0000","goldD":"#800000","paperL":"#FFFFFF"})"));
    const Palette palette(file);
    return MakeModel({"thing", "model", source}, text, palette);
}

// Returns the enclosed volume. It is only right if the surface is closed and all faces point outward.
static float Volume(const Mesh& mesh) {
    float volume = 0;
    for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
        const Vector3 &a = mesh.vertices[i], &b = mesh.vertices[i + 1], &c = mesh.vertices[i + 2];
        // Adds the signed volume of the tetrahedron between the origin and the triangle. Parts
        // outside the shape cancel out, so a box at (5, 5, 5) still gives 24. Vertices are read
        // without going through the indices, which needs a mesh with three vertices of its own per
        // triangle.
        volume += dot(a, cross(b, c)) / 6;
    }
    return volume;
}

struct ShapeCase {
    const char* line;
    float volume;
};
class ShapeSurface : public testing::TestWithParam<ShapeCase> {};
TEST_P(ShapeSurface, IsClosedAndFacesOutward) {
    const Resources model = BuildModel(std::string("- thing\n  ") + GetParam().line);
    const auto mesh = Mesh::Read(model[0].content);
    EXPECT_NEAR(Volume(*mesh), GetParam().volume, 0.02f * GetParam().volume) << GetParam().line;
    for (std::size_t i = 0; i < mesh->triangles.size(); i += 3) {
        // The winding gives the true direction of the face, and the stored normal must point to
        // the same side. Otherwise a face could be visible but lit from behind.
        const Vector3 faceNormal =
            cross(mesh->vertices[i + 1] - mesh->vertices[i], mesh->vertices[i + 2] - mesh->vertices[i]);
        EXPECT_GT(dot(faceNormal, mesh->normals[i]), 0) << GetParam().line;
    }
}
// The volumes follow from geometry: a mirrored box counts twice, 2 * 24 = 48, and a wedge is half
// its box. A cylinder has 2 * pi = 6.283, and a taper to a point leaves a third of it, 2.094.
// Round shapes are built from flat sides and come out slightly smaller, which the tolerance of 2%
// allows for. If mirroring did not also reverse the winding, the two boxes would cancel to 0.
INSTANTIATE_TEST_SUITE_P(
    Shapes, ShapeSurface,
    testing::Values(ShapeCase{"Box size=(2, 3, 4) position=(5, 5, 5)", 24},
                    ShapeCase{"Box size=(2, 3, 4) angles=(10, 20, 30) mirror=x position=(9, 0, 0)", 48},
                    ShapeCase{"Wedge size=(2, 3, 4)", 12}, ShapeCase{"Cylinder radius=1 width=2 sides=64", 6.283f},
                    ShapeCase{"Cylinder radius=1 width=2 sides=64 taper=(0, 1)", 2.094f},
                    ShapeCase{"Ball radius=1 sides=48", 4.189f},
                    ShapeCase{"Lathe outline=[(1, 0), (1, 2)] sides=64", 6.283f},
                    // an L-shaped outline with clockwise points
                    ShapeCase{"Extrude outline=[(0,0),(0,2),(1,2),(1,1),(2,1),(2,0)] width=3", 9},
                    ShapeCase{"Extrude outline=[(0,0),(4,0),(4,4),(0,4)] width=4 bevel=0.2", 63.1f}));

TEST(Model, AddsCollidersToBreakableParts) {
    const Resources model = BuildModel(
        "- thing shader=Vehicle\n"
        "  - \"car tire front\" layer=Enemies\n"
        "    Cylinder radius=2 width=1 sides=8\n"
        "  - \"car tire back\"\n"
        "    Cylinder radius=2 width=2 sides=8 position=(0, 0, 4) mirror=z\n"
        "  - \"car engine\"\n"
        "    Box size=(1, 2, 3)\n"
        "  - \"car hood\"\n"
        "    Box\n"
        "    AudioSource volume=0.5\n");
    // The part's name decides the collider: a sphere for tires, a box for the engine, the mesh
    // itself for the hood. With 8 sides, a radius of 2 reaches 2 * cos(22.5 degrees) = 1.848 along
    // the axes. The back tire is placed at z = 4 plus half its width, 5, and its sphere is set
    // back by its own radius. Components written in the source stay in front of the added ones.
    const std::string text = ToText(model.back().content);
    EXPECT_EQ(text,
              "- thing\n"
              "  - \"car tire front\" layer=Enemies\n"
              "    MeshRenderer mesh=<thing/car tire front> materials=[<Material/Vehicle>]\n"
              "    SphereCollider center=(0, 0, 0) radius=1.848\n"
              "  - \"car tire back\" position=(0, 0, 5)\n"
              "    MeshRenderer mesh=<thing/car tire back> materials=[<Material/Vehicle>]\n"
              "    SphereCollider center=(0, 0, -1.8478) radius=1.848\n"
              "  - \"car engine\"\n"
              "    MeshRenderer mesh=<thing/car engine> materials=[<Material/Vehicle>]\n"
              "    BoxCollider center=(0, 0, 0) size=(1, 2, 3)\n"
              "  - \"car hood\"\n"
              "    AudioSource volume=0.5\n"
              "    MeshRenderer mesh=<thing/car hood> materials=[<Material/Vehicle>]\n"
              "    MeshCollider mesh=<thing/car hood>\n");
}

TEST(Model, MergesShapesIntoASkin) {
    const Resources model = BuildModel(
        "- thing skin=true\n"
        "  - \"Bip 1\" position=(0, 2, 0)\n"
        "    Box\n"
        "    - Head position=(0, 3, 0) angles=(0, 90, 0)\n"
        "      Box size=(1, 1, 4)\n");
    const auto mesh = Mesh::Read(model[0].content);
    // Both shapes end up in one mesh, with the vertices of the first bone at the front and those
    // of Head at the back.
    ASSERT_EQ(mesh->bindPoses.size(), 2u);
    EXPECT_EQ(mesh->bonesAndWeights.front()[0], 0);
    EXPECT_EQ(mesh->bonesAndWeights.back()[0], 1);
    EXPECT_NEAR(mesh->Box().size.x, 4, 1e-4f);  // the head's length, along x because it is rotated
    // Head lies at 2 + 3 = 5 in the model's space, and its bind pose must take that point to the
    // bone's own origin.
    const Vector4 headPosition = mesh->bindPoses[1] * Vector4(0, 5, 0, 1);
    EXPECT_NEAR(length(Vector3(headPosition)), 0, 1e-4f);
    EXPECT_NE(ToText(model.back().content).find("rootBone=\"Bip 1\" bones=[\"Bip 1\", \"Bip 1\"/Head]"),
              std::string::npos);
}

// Riders' equipment needs this: when a rider puts it on, its bones are removed, but the skin stays.
TEST(Model, SkinCanBeASiblingOfItsBones) {
    const Resources model = BuildModel("- thing skin=cloth\n  - Bone\n    Box\n");
    const std::string text = ToText(model.back().content);
    EXPECT_NE(text.find("- cloth\n    SkinnedRenderer mesh=<thing> rootBone=/Bone bones=[/Bone]"), text.npos) << text;
    // A box has 6 sides of 2 triangles, so the skin must also be found when it is not above its
    // bones.
    EXPECT_EQ(FacesOf("thing", {&model}).size(), 12u);
}

TEST(Model, CanBeBasedOnAnotherModel) {
    const TemporaryDataFolder scratch;
    WriteIfChanged(scratch.folder / "first.model",
                   AsBytes("- first\n  - part position=(0, 2, 0)\n    Box color=#FF0000\n"));
    // The factor applies to positions as well as shapes: 2 becomes 1, and the box of size 1
    // becomes 0.5. The swap reaches the colors of the base model too.
    const Resources model =
        BuildModel("- thing like=<first> factor=0.5 swap=[#FF0000, #00FF00]\n", scratch.folder / "thing.model");
    EXPECT_NE(ToText(model.back().content).find("- part position=(0, 1, 0)"), std::string::npos);
    const auto mesh = Mesh::Read(model[0].content);
    EXPECT_NEAR(mesh->Box().size.x, 0.5f, 1e-5f);
    EXPECT_EQ(mesh->colors[0].r, 0);
}

TEST(Model, CombinesABaseModelWithDetailsAndItsOwnShapes) {
    const TemporaryDataFolder scratch;
    WriteIfChanged(scratch.folder / "bow.model", AsBytes("- bow\n  - limb\n    Box size=(1, 1, 1) color=#FF0000\n"));
    WriteIfChanged(scratch.folder / "bowOwn.model", AsBytes("- bowOwn like=<bow> factor=3\n  - limb\n"
                                                            "    Box size=(1, 4, 1) color=#FF0000\n"));
    const Resources model = BuildModel(
        "- thing like=<bow> details=<bowOwn> swap=[#FF0000, #00FF00]\n  - limb\n    Box size=(6, 1, 1) color=#0000FF\n",
        scratch.folder / "thing.model");
    const auto mesh = Mesh::Read(model[0].content);
    // There is one box of 36 vertices from each of the three models. As details, bowOwn adds its
    // own shapes without its base or its factor; otherwise bow would appear twice, and the height
    // would be 12 instead of 4.
    EXPECT_EQ(mesh->vertices.size(), 3u * 36);
    EXPECT_EQ(mesh->Box().size, Vector3(6, 4, 1));
    EXPECT_EQ(mesh->colors.back().r, 0);
}

TEST(Model, ColorsFadeTowardsTheTopOrTheCenterOfFlatShapes) {
    for (const char* line : {"Box size=(2, 4, 2)", "Lathe outline=[(9, 0), (5, 0)] isOpen=true"}) {
        const Resources model =
            BuildModel(std::string("- thing\n  ") + line + " color=#000000 fade=#FF0000 isShaded=false");
        const auto mesh = Mesh::Read(model[0].content);
        for (std::size_t i = 0; i < mesh->vertices.size(); ++i) {
            const Vector3 vertex = mesh->vertices[i];
            // The box reaches from y = -2 to 2, so its upper vertices have the fade color. The
            // ring has no height and fades towards its inner edge, where the radius is 5 instead
            // of 9. Red runs from 0 to 1 here, so the flag itself is the expected value.
            const bool isFaded = mesh->Box().size.y > 0 ? vertex.y > 0 : length(vertex) < 6;
            EXPECT_NEAR(mesh->colors[i].r, isFaded, 1e-5f) << line;
        }
    }
}

TEST(Model, RandomSpacingIsTheSameForShapesWithEqualSettings) {  // in a crowd, heads must stay above their bodies
    const auto makeCrowd = [](const char* position) {
        const std::string line = "Extrude outline=[(0,0),(1,0),(1,1)] width=0 around=50 uneven=0.8 position=";
        return Mesh::Read(BuildModel("- thing\n  " + line + position + " colors=[#FF0000, #00FF00]")[0].content);
    };
    const auto lowCrowd = makeCrowd("(0, 0, 90)"), highCrowd = makeCrowd("(0, 5, 90)");
    ASSERT_EQ(lowCrowd->vertices.size(), 150u);  // 50 triangles: an Extrude with width=0 has no back
    std::set<int> spacings, redValues;
    for (std::size_t i = 0; i < 150; i += 3) {
        // The crowds differ by 5 in height alone, so equal random spacing leaves matching vertices
        // exactly 5 apart. Seeding by position would also shift them sideways.
        EXPECT_NEAR(distance(lowCrowd->vertices[i], highCrowd->vertices[i]), 5, 1e-3f);
        // The remainder leads from the last triangle back to the first, which closes the circle.
        spacings.insert(int(distance(lowCrowd->vertices[i], lowCrowd->vertices[(i + 3) % 150])));
        redValues.insert(int(lowCrowd->colors[i].r));
    }
    EXPECT_GT(spacings.size(), 5u);
    EXPECT_EQ(redValues.size(), 2u);
}

TEST(Model, ReportsTheLineOfAnError) {
    for (const char* text :
         {"\n- thing swap=[#FF0000 #00FF00]", "\n- thing view=(0, 90)", "- thing\n  Box siize=(1, 1, 1)",
          "- thing\n  Cylinder sides=2", "- thing\n  Extrude outline=[(0,0),(1,1),(1,0),(0,1)]",
          "- thing factor=2\n  - part position=(0, up, 0)", "- thing skin=true\n  - part angles=(0, up, 0)\n    Box"}) {
        try {
            BuildModel(text);
            ADD_FAILURE() << text;
        } catch (const SourceError& error) {
            EXPECT_NE(std::string(error.what()).find("thing.model:2: "), std::string::npos) << error.what();
        }
    }
}

TEST(ModelPicture, DrawsTheNearerFaceAndAnOutline) {
    const Resources model = BuildModel(
        "- thing\n"
        "  - near position=(0, 0, 3)\n"
        "    Box color=#00FF00 isShaded=false\n"
        "  - far\n"
        "    Box size=(3, 3, 1) color=#0000FF isShaded=false\n");
    const Solid solid = FacesOf("thing", {&model});
    EXPECT_EQ(solid.size(), 24u);
    // The view is turned by 180 degrees so that the small green box is in front; from the other
    // side the larger blue one would hide it.
    const Picture picture = DrawView(solid, {{0, 180, 0}, 40, 40, 5, 2, {1, 0, 0, 1}});
    // The samples go from the middle of the row to its edge: near box, far box, red outline, and
    // empty background with an alpha of 0.
    EXPECT_EQ(picture.At(20, 20)[1], 255);
    EXPECT_EQ(picture.At(8, 20)[2], 255);
    EXPECT_EQ(picture.At(4, 20)[0], 255);
    EXPECT_EQ(picture.At(1, 20)[3], 0);
}
