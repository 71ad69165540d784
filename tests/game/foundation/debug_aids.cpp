#include <gtest/gtest.h>

#include "game/foundation/debug_tree.h"
#include "game/foundation/fps_viewer.h"
#include "ui/interface.h"
#include "world/world.h"

TEST(FPSViewer, ColoursTheFrameRate) {
    const struct {
        float frameSeconds;
        int32_t decimals;
        const char* text;
        Color color;
    } cases[] = {{1 / 32.f, 1, "32.0", {0, 1, 0, 1}},
                 {1 / 16.f, -1, "16", {1, 0, 0, 1}},
                 {1 / 8.f, 12, "8.0000000000", {1, 0.92f, 0.016f, 1}}};
    for (const auto& test : cases) {
        World world;
        Interface::Attach(world);
        const Ref<FPSViewer> viewer = Object::Create("viewer")->Add<FPSViewer>();
        viewer->nbDecimal = test.decimals;
        for (float elapsed = 0; elapsed < 1; elapsed += test.frameSeconds) world.Step(test.frameSeconds);
        EXPECT_EQ(viewer->ShownText(), test.text);
        EXPECT_EQ(viewer->ShownColor(), test.color);
    }
}

TEST(DebugTree, SkipsObjectsWithoutBipInTheirName) {
    World world;
    const Ref<Object> root = Object::Create("root"), a = Object::Create("A", root), p = Object::Create("Bip P", a),
                      b = Object::Create("B", p), q = Object::Create("Bip Q", b);
    const Ref<DebugTree> tree = root->Add<DebugTree>();
    const auto rootNode = tree->DebugTreeInfo;
    ASSERT_TRUE(rootNode);
    EXPECT_EQ(rootNode->root, root);
    ASSERT_EQ(rootNode->childCount(), 1);
    EXPECT_EQ(rootNode->children[0]->root, p);
    ASSERT_EQ(rootNode->children[0]->childCount(), 1);
    EXPECT_EQ(rootNode->children[0]->children[0]->root, q);
    EXPECT_EQ(rootNode->children[0]->children[0]->childCount(), 0);
}
