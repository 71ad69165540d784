/*
 * Checks two debugging aids: a display of the frame rate, and a tree that picks objects by name.
 * The display is driven by world steps of a set length, which makes its text, colour and position
 * predictable. The tree is read right after its component is added.
 */
#include <gtest/gtest.h>

#include "device/input.h"
#include "game/foundation/debug_tree.h"
#include "game/foundation/fps_viewer.h"
#include "ui/interface.h"
#include "world/screen.h"
#include "world/world.h"

TEST(FPSViewer, ColoursTheFrameRate) {
    // The frame times are powers of two, so their sums and the rates of 32, 16 and 8 are exact.
    // The number of decimals is kept between 0 and 10: -1 shows none and 12 shows ten.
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
        // Runs for exactly one second, which is 32, 16 or 8 steps.
        for (float elapsed = 0; elapsed < 1; elapsed += test.frameSeconds) world.Step(test.frameSeconds);
        EXPECT_EQ(viewer->ShownText(), test.text);
        EXPECT_EQ(viewer->ShownColor(), test.color);
    }
}

TEST(FPSViewer, FollowsADragIfAllowed) {
    World world;
    Interface::Attach(world);
    const Ref<FPSViewer> viewer = Object::Create("viewer")->Add<FPSViewer>();
    const auto drag = [&](float fromX, float toX) {
        const float y = float(Screen::Height()) - 55;  // near the window's lower edge
        const InputEvent events[] = {{.What = InputEvent::Kind::Down, .FingerID = 1, .Position = {fromX, y}},
                                     {.What = InputEvent::Kind::Move, .FingerID = 1, .Position = {toX, y - 20}},
                                     {.What = InputEvent::Kind::Up, .FingerID = 1, .Position = {toX, y - 20}}};
        // Each event gets a frame of its own, so that press, move and release are seen one after
        // the other.
        for (const InputEvent& event : events) {
            Input::Feed(event);
            world.Step(0.02f);
        }
    };
    drag(20, 120);
    EXPECT_EQ(viewer->startRect.x, 110);
    EXPECT_EQ(viewer->startRect.y, 30);
    viewer->allowDrag = false;
    // Starts where the last drag ended, on the moved viewer, so that it stays put because of
    // allowDrag and not because the finger missed it.
    drag(120, 20);
    EXPECT_EQ(viewer->startRect.x, 110);
}

TEST(DebugTree, SkipsObjectsWithoutBipInTheirName) {
    World world;
    // The chain is root, A, Bip P, B, Bip Q. A and B are left out, and the objects below them move
    // up to the nearest listed ancestor. The root is listed even without "Bip" in its name.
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
