// Tests what the interface draws, in which order, and that only changed widgets are painted again.
#include <algorithm>

#include "interface_world.h"
#include "render/effects.h"
#include "ui/inner.h"

// Builds small widget trees through the InterfaceWorld fixture, runs frames with Step, and then
// reads the world's draw list and the counters of Interface::Stats. A change to a widget or layer
// reaches the list during Step, so each test changes something, steps, and looks again. The
// helpers turn a draw call and a rectangle number into vertices, because the rectangles of a call
// lie in a buffer from an offset of their own. Tests that index into the list often assert its
// size first, so that a wrong count ends the test before a bad access.
class Drawing : public InterfaceWorld {
protected:
    const DrawList& DrawCalls() { return InterfaceState::Of(world).list; }
    // A rectangle takes four vertices in a row, and quad counts from the start of the call, not of
    // the buffer: with first = 3, quad 1 begins at vertex 16. The caller keeps quad below
    // quads.count, as nothing is checked here.
    const QuadVertex& FirstVertex(const DrawCall& call, int quad) {
        return call.quads.buffer->vertices[size_t(call.quads.first + quad) * 4];
    }
    int Alpha(const DrawCall& call, int quad = 0) { return FirstVertex(call, quad).tint[3]; }
};

// Adds up the signed area of each rectangle with the shoelace formula and drops the sign at the
// end, so the result doesn't depend on the winding as long as all rectangles share it. Collapsed
// rectangles add 0, which lets hidden parts stay in the buffer.
static float CoveredArea(const DrawCall& call) {
    float area = 0;
    for (int i = 0; i < call.quads.count; ++i) {
        const QuadVertex* vertices = &call.quads.buffer->vertices[size_t(call.quads.first + i) * 4];
        for (int k = 0; k < 4; ++k) {
            Vector2 a = vertices[k].position, b = vertices[(k + 1) % 4].position;
            // For the corners (0, 0), (100, 0), (100, 100), (0, 100) the four edges add 0, 5000,
            // 5000 and 0, which makes 10000.
            area += (a.x * b.y - a.y * b.x) / 2;
        }
    }
    return std::abs(area);
}

TEST_F(Drawing, SortsWidgetsByOrderThenByTree) {
    // c is a child of a, so its place adds up to 1 + 3 = 4, and it shows as the digit 4 until it
    // changes its parent.
    auto a = AddSprite("a", {1, 0}), b = AddSprite("b", {2, 0}), c = AddSprite("c", {3, 0}, a->Host());
    Step();
    // Each sprite is 100 wide and centred, so its first vertex lies 50 left of its place. Adding
    // 50 gives back the place as one digit per rectangle, in the order of drawing.
    auto positionsInDrawOrder = [&] {
        std::string out;
        for (int i = 0; i < DrawCalls()[0].quads.count; ++i)
            out += std::to_string(int(FirstVertex(DrawCalls()[0], i).position.x + 50));
        return out;
    };
    EXPECT_EQ(positionsInDrawOrder(), "142");  // parents before children, siblings in order
    // A lower order goes before the tree order, so b now comes ahead of a and of a's child.
    b->SetOrder(-1);
    Step();
    EXPECT_EQ(positionsInDrawOrder(), "214");
    // With equal orders again the tree decides, and b is now the first sibling. The string stays
    // the same but for another reason.
    b->SetOrder(0);
    b->Host()->SetIndex(0);
    Step();
    EXPECT_EQ(positionsInDrawOrder(), "214");
    // Keep::Local leaves the local place at 3 while the parent's offset of 1 is gone, so the digit
    // changes from 4 to 3. As the last child of the root, c is also drawn last.
    c->Host()->SetParent(rootObject, Keep::Local);
    Step();
    EXPECT_EQ(positionsInDrawOrder(), "213");
}

TEST_F(Drawing, UsesOnlyTheFirstOfTwoLayersOnAnObject) {
    auto icon = AddSprite("icon");
    Ref<DrawLayer> first = icon->Host()->Add<DrawLayer>(), second = icon->Host()->Add<DrawLayer>();
    Step();
    EXPECT_EQ(icon->Layer(), first);
    EXPECT_EQ(DrawCalls().size(), 1u);
    first->SetEnabled(false);
    Step();
    EXPECT_EQ(icon->Layer(), second);
    EXPECT_EQ(DrawCalls().size(), 1u);
    // Now one layer is disabled and the other destroyed, yet the icon must still appear in a
    // single call.
    second->Destroy();
    Step();
    EXPECT_EQ(DrawCalls().size(), 1u);
}

TEST_F(Drawing, RewritesOnlyWidgetsThatChanged) {
    AddSprite("icon");
    auto clock = AddLabel("clock", "0:59");
    // Several frames let the first build settle. The zero counts expected afterwards hold because
    // the counters don't add up over all frames since the start.
    Step(6);
    EXPECT_EQ(Interface::Stats().layersRebuilt, 0);
    EXPECT_EQ(Interface::Stats().widgetsPainted, 0);
    EXPECT_EQ(Interface::Stats().drawCallsSent, 2);
    // The new text has as many characters as the old one, so it fits in the room the label already
    // has, and its layer need not be rebuilt.
    clock->SetText("0:58");
    Step();
    EXPECT_EQ(Interface::Stats().layersRebuilt, 0);
    EXPECT_EQ(Interface::Stats().widgetsPainted, 1);
    clock->SetText("10:00 and more");  // needs more room in the buffer
    Step();
    EXPECT_EQ(Interface::Stats().layersRebuilt, 1);
}

TEST_F(Drawing, ClampsEachAlphaBeforeMultiplying) {
    auto parent = AddSprite("parent"), child = AddSprite("child", {}, parent->Host());
    // The child's 1.8 counts as 1, so its vertices get 0.5 * 255 = 127.5, rounded to 128. Clamping
    // after the multiplication would give 0.9 * 255, about 230. The field itself keeps the 1.8
    // that was set.
    parent->SetAlpha(0.5f);
    child->SetAlpha(1.8f);
    Step();
    EXPECT_EQ(child->tint.a, 1.8f);
    // Rectangle 1 is the child, since the parent is drawn before it.
    EXPECT_EQ(Alpha(DrawCalls()[0], 1), 128);
    parent->SetAlpha(-1);
    Step();
    EXPECT_EQ(Alpha(DrawCalls()[0], 1), 0);
    parent->SetAlpha(1);
    parent->SetEnabled(false);  // hides only this widget, not its children
    Step();
    ASSERT_EQ(DrawCalls()[0].quads.count, 1);
    EXPECT_EQ(Alpha(DrawCalls()[0]), 255);
}

TEST_F(Drawing, SortsLayersByDepthAndFadesThemWithTheirParents) {
    auto upperLayer = Add<DrawLayer>("high"), lowerLayer = Add<DrawLayer>("low");
    // Depths compare across the whole interface and not within a parent: the order is low (1),
    // high (2), inner (3), although inner is a child of high.
    upperLayer->SetDepth(2);
    lowerLayer->SetDepth(1);
    AddSprite("a", {}, upperLayer->Host());
    AddSprite("b", {5, 0}, lowerLayer->Host());
    auto innerLayer = Add<DrawLayer>("inner", {}, upperLayer->Host());
    innerLayer->SetDepth(3);
    AddSprite("c", {9, 0}, innerLayer->Host());
    // The fade of a layer arrives in the alpha of the draw call, and the inner layer inherits it:
    // 0.5 * 1 = 0.5.
    upperLayer->SetAlpha(0.5f);
    Step();
    ASSERT_EQ(DrawCalls().size(), 3u);
    // The sprite of the low layer is at 5, so its left edge is at 5 - 50 = -45, which tells it
    // from the others.
    EXPECT_EQ(FirstVertex(DrawCalls()[0], 0).position.x, -45);
    EXPECT_EQ(DrawCalls()[1].alpha, 0.5f);
    EXPECT_EQ(DrawCalls()[2].alpha, 0.5f);
    // A new depth moves the finished draw call to another place in the list without rebuilding a
    // layer.
    lowerLayer->SetDepth(7);
    Step();
    EXPECT_EQ(FirstVertex(DrawCalls()[2], 0).position.x, -45);
    EXPECT_EQ(Interface::Stats().layersRebuilt, 0);
    // An invisible layer yields no draw call, and neither does the layer inside it, so the low
    // layer is all that remains.
    upperLayer->SetAlpha(0);
    Step();
    EXPECT_EQ(DrawCalls().size(), 1u);
}

TEST_F(Drawing, ClipsAnInnerLayerToTheRegionsOfBothLayers) {
    auto parent = Add<DrawLayer>("outer", {10, 0}), child = Add<DrawLayer>("inner", {30, 0}, parent->Host());
    parent->SetClips(true);
    parent->SetRegion({0, 0, 100, 100});
    child->SetClips(true);
    child->SetRegion({0, 10, 200, 20});
    // The outer layer has no widgets of its own and so adds no call. The sprite is wide enough to
    // reach past both regions.
    AddSprite("a", {}, child->Host())->SetWidth(1000);
    Step();
    ASSERT_EQ(DrawCalls().size(), 1u);
    // The window is given in the inner layer's coordinates. There the outer region spans -30 to 70
    // across and 0 to 100 in height, and the inner one 0 to 200 and 10 to 30. They share 0 to 70
    // and 10 to 30.
    Rect window = DrawCalls()[0].window;
    EXPECT_NEAR(window.x, 0, 0.01f);
    EXPECT_NEAR(window.width, 70, 0.01f);
    EXPECT_NEAR(window.y, 10, 0.01f);
    EXPECT_NEAR(window.height, 20, 0.01f);
    // Seen from the inner layer, the outer region now spans -500 to -400, which misses 0 to 200.
    // The sprite still reaches there, so it is the empty window that removes the call.
    child->Host()->SetLocalPosition({500, 0, 0});  // outside the outer layer's region
    Step();
    EXPECT_TRUE(DrawCalls().empty());
}

TEST_F(Drawing, MovesAWidgetToItsNewLayerAtOnce) {
    auto lowerLayer = Add<DrawLayer>("below"), upperLayer = Add<DrawLayer>("above");
    upperLayer->SetDepth(5);
    auto icon = AddSprite("icon", {}, lowerLayer->Host());
    AddSprite("other", {}, upperLayer->Host());
    Step();
    ASSERT_EQ(DrawCalls().size(), 2u);
    // One Step must both take the icon out of the old layer, whose call disappears as it is now
    // empty, and add it to the new one.
    icon->Host()->SetParent(upperLayer->Host());
    Step();
    ASSERT_EQ(DrawCalls().size(), 1u);
    EXPECT_EQ(DrawCalls()[0].quads.count, 2);
    EXPECT_EQ(icon->Layer(), upperLayer);
    icon->Host()->Destroy();
    Step();
    EXPECT_EQ(DrawCalls()[0].quads.count, 1);
}

TEST_F(Drawing, KeepsTheNumberOfRectanglesWhileAGaugeFills) {
    auto gauge = AddSprite("gauge");
    for (Fill fill : {Fill::Right, Fill::Up, Fill::Clockwise}) {
        gauge->SetFill(fill);
        gauge->SetAmount(1);
        // A change of the fill may alter the number of rectangles, so the count to compare with is
        // taken after this frame, separately for each fill.
        Step();
        int count = DrawCalls()[0].quads.count;
        // The amounts outside 0 to 1 test the limits. NaN is not less or greater than anything, so
        // a plain clamp would let it through to the vertices.
        for (float amount : {-1.f, 0.f, 0.3f, 2.f, std::nanf("")}) {
            gauge->SetAmount(amount);
            Step();
            EXPECT_EQ(Interface::Stats().layersRebuilt, 0);
            EXPECT_EQ(DrawCalls()[0].quads.count, count);
        }
    }
}

TEST_F(Drawing, ShowsTheGivenShareOfAFilledSprite) {
    auto gauge = AddSprite("gauge");  // 100 by 100
    for (Fill fill : {Fill::Right, Fill::Left, Fill::Up, Fill::Down, Fill::Clockwise, Fill::Anticlockwise}) {
        gauge->SetFill(fill);
        for (float amount : {0.f, 0.25f, 0.5f, 1.f}) {
            gauge->SetAmount(amount);
            Step();
            // A quarter of 100 by 100 must cover 2500, whichever side the fill starts from. The
            // tolerance of 1 leaves room for rounding in the slanted edges of the round fills.
            EXPECT_NEAR(CoveredArea(DrawCalls()[0]), amount * 10000, 1) << int(fill) << " " << amount;
        }
    }
}

TEST_F(Drawing, DrawsNothingForMissingPictures) {
    auto sprite = AddSprite("sprite");
    auto picture = Add<Picture>("picture");
    auto texture = std::make_unique<Texture>(30, 20);  // owned by the test, which destroys it below
    picture->SetTexture(texture.get());
    picture->TakeNativeSize();
    EXPECT_EQ(picture->width, 30);
    Step();
    EXPECT_EQ(DrawCalls().size(), 2u);
    // An unknown name leaves the draw call in place with rectangles of no area, so the test
    // measures the area and not the size of the list.
    sprite->SetSprite("no such sprite");
    Step();
    EXPECT_EQ(CoveredArea(DrawCalls()[0]), 0);
    sprite->SetSprite("plate");
    Step();
    // The plate has a border on all four sides, which cuts it into 3 by 3 rectangles.
    EXPECT_EQ(DrawCalls()[0].quads.count, 9);
    // The picture still refers to the texture when it is destroyed, and must drop its draw call in
    // the next frame.
    texture = {};
    Step();
    EXPECT_EQ(DrawCalls().size(), 1u);
}

TEST_F(Drawing, TakesASpritesTextureAndSizeFromItsAtlas) {
    auto sprite = AddSprite("icon");
    Step();
    Ref<Atlas> other = Object::CreateTemplate("atlas")->Add<Atlas>();
    Ref<Texture> texture = Own<Texture>(std::make_unique<Texture>(8, 8));
    other->texture = texture;
    // The sprite has the same name as in the shared atlas, so the widget finds it again after the
    // switch and must take the new coordinates and size. The empty last field is the border.
    other->sprites = {{"icon", {0.25f, 0.5f, 0.5f, 0.5f}, {4, 6}, {}}};
    sprite->SetAtlas(other);
    Step();
    EXPECT_EQ(DrawCalls()[0].texture, texture);
    EXPECT_EQ(FirstVertex(DrawCalls()[0], 0).uv, Vector2(0.25f, 0.5f));
    sprite->TakeNativeSize();
    EXPECT_EQ(Vector2(sprite->width, sprite->height), Vector2(4, 6));
    // The atlas was made as a template and not under the root, so the test removes it itself.
    other->Host()->Destroy();
}

TEST_F(Drawing, KeepsTheCornerSizeOfStretchedSprites) {
    auto stretchedSprite = AddSprite("plate");
    stretchedSprite->SetSprite("plate");
    Step();
    const DrawCall& call = DrawCalls()[0];
    // Rectangles run row by row, three to a row. With borders of 8 a width of 100 splits into 8,
    // 84 and 8, and rectangle 3 starts the second row, 8 away from the first.
    EXPECT_EQ(FirstVertex(call, 1).position.x - FirstVertex(call, 0).position.x, 8);
    EXPECT_EQ(FirstVertex(call, 2).position.x - FirstVertex(call, 1).position.x, 84);
    EXPECT_EQ(FirstVertex(call, 3).position.y - FirstVertex(call, 0).position.y, 8);
}

TEST_F(Drawing, PutsParticlesBetweenWidgets) {
    AddSprite("below");
    // The slot stands between the two sprites in the tree. It splits what could be one call into
    // two, with the effect's call in the middle.
    auto slot = Add<RenderSlot>("slot");
    auto effect = Add<ParticleSystem>("effect", {}, slot->Host());
    AddSprite("above");
    Step();
    ASSERT_EQ(DrawCalls().size(), 3u);
    EXPECT_EQ(DrawCalls()[1].renderers.size(), 1u);
    effect->Host()->SetLocalPosition({5, 5, 0});
    Step();
    EXPECT_EQ(Interface::Stats().layersRebuilt, 0);  // although the effect moved
    // This effect has no slot around it. It still gets a call, which follows the others.
    auto lateEffect = Add<ParticleSystem>("late", {}, rootObject);
    Step();
    ASSERT_EQ(DrawCalls().size(), 4u);
    EXPECT_EQ(DrawCalls()[3].renderers[0].Target(), lateEffect.Target());
    lateEffect->Host()->Destroy();
    effect->Host()->Destroy();
    Step();
    // No call may keep an entry for a destroyed effect.
    for (const DrawCall& call : DrawCalls()) EXPECT_TRUE(call.renderers.empty());
}

TEST_F(Drawing, DrawsAMovedEffectOnlyInItsNewLayer) {
    auto a = Add<DrawLayer>("a")->Host(), b = Add<DrawLayer>("b")->Host();
    AddSprite("first", {}, a), AddSprite("second", {}, b);
    Ref<Object> effectObject = Object::Create("effect", a);
    // The layer is built once before the effect exists, so the later Add must be noticed by a
    // layer that has already settled.
    Step();
    Ref<Renderer> effect = effectObject->Add<ParticleSystem>();  // added to an object that is already in layer `a`
    // Counts over all draw calls, so an entry left behind in the old layer shows as 2 and a lost
    // effect as 0.
    auto countEffectCalls = [&] {
        int count = 0;
        for (const DrawCall& call : DrawCalls())
            count += int(std::count(call.renderers.begin(), call.renderers.end(), effect));
        return count;
    };
    Step();
    EXPECT_EQ(countEffectCalls(), 1);
    effect->Host()->SetParent(b);
    Step();
    EXPECT_EQ(countEffectCalls(), 1);
    effect->Host()->SetParent({});  // into the world, outside the interface
    Step();
    EXPECT_EQ(countEffectCalls(), 0);
    effect->Host()->SetParent(a);
    Step();
    EXPECT_EQ(countEffectCalls(), 1);
    // The stage is under the root, but what stands on it must stay out of the interface's draw
    // list.
    Ref<Object> stage = Add<Stage>("stage")->Host();
    effect->Host()->SetParent(stage);
    Step();
    EXPECT_EQ(countEffectCalls(), 0);
}
