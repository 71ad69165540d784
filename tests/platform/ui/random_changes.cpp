// After any changes in the tree, updated layers must look like layers drawn from scratch.
#include "core/flag.h"
#include "core/random.h"
#include "interface_world.h"
#include "ui/inner.h"

// Random edits are made to a tree of widgets and layers, a frame is drawn, and its quads are
// captured. Then every layer and widget is drawn anew from the same tree, and both captures must
// be equal. A difference means that some edit did not reach the layer that shows it. The full
// redraw also ends each round, so the next round's edits start from a complete picture.
class RandomChanges : public InterfaceWorld {
protected:
    using ShownQuad = std::tuple<float, float, float, int, float, const Texture*>;
    using ShownQuads = std::vector<ShownQuad>;
    // Reduces each visible quad to comparable numbers, in drawing order, so a wrong order fails as
    // well. Places are rounded to thousandths, as both ways of drawing may differ by tiny float
    // errors.
    ShownQuads CaptureQuads() {
        ShownQuads out;
        for (const DrawCall& call : InterfaceState::Of(world).list)
            for (int i = 0; i < call.quads.count; ++i) {
                const QuadVertex* vertices = &call.quads.buffer->vertices[size_t(call.quads.first + i) * 4];
                if (vertices[0].position == vertices[2].position) continue;  // unused room in the buffer
                // Applies the matrix of the draw call, because the vertices alone don't tell where
                // the quad ends up.
                Vector2 place(call.matrix * Vector4(vertices[0].position, 0, 1));
                out.emplace_back(std::round(place.x * 1000), std::round(place.y * 1000), call.alpha,
                                 vertices[0].tint[3], vertices[0].uv.x, &*call.texture);
            }
        return out;
    }
    // Includes hidden layers and widgets, so nothing kept from earlier updates can get into the
    // picture that serves as the reference.
    ShownQuads DrawFromScratch() {
        for (const Ref<DrawLayer>& layer : world.All<DrawLayer>(HIDDEN_TOO)) LayerDrawing::Of(*layer).RequestRebuild();
        for (const Ref<Widget>& widget : world.All<Widget>(HIDDEN_TOO)) widget->Changed();
        Step();
        return CaptureQuads();
    }
    RandomChanges() {
        otherAtlas->texture = texture;
        // The two sprites begin at 0.25 and 0.75 in the texture, so the captured `uv.x` tells them
        // apart.
        otherAtlas->sprites = {{"icon", {0.25f, 0, 0.5f, 1}, {4, 4}, {}}, {"plate", {0.75f, 0, 0.25f, 1}, {4, 4}, {}}};
    }
    ~RandomChanges() override { otherAtlas->Host()->Destroy(); }
    Ref<Texture> texture = Own<Texture>(std::make_unique<Texture>(8, 8));
    Ref<Atlas> otherAtlas = Object::CreateTemplate("atlas")->Add<Atlas>();
    // Hidden widgets can be chosen too; otherwise an object once hidden could never be shown
    // again.
    Ref<Object> RandomObject() {
        auto widgets = world.All<Widget>(HIDDEN_TOO);
        if (widgets.empty()) return AddSprite("first", {}, rootObject)->Host();
        return widgets[size_t(Random::Int(0, int(widgets.size())))]->Host();
    }
    void Change(const Ref<Object>& object) {
        Ref<Widget> widget = object->Get<Widget>();
        // The upper bound is excluded, so the numbers run from 0 to 12, and 12 falls to the
        // default case.
        switch (Random::Int(0, 13)) {
            case 0: return object->SetActive(!object->IsActiveSelf());
            case 1: return object->SetIndex(Random::Int(0, 5));
            case 2: return object->SetLocalPosition({Random::Int(-90, 90), Random::Int(-90, 90), 0});
            case 3: return object->SetLocalScale(Vector3(Random::Float(0.5f, 2)));
            case 4: {
                Ref<Object> newParent = RandomObject();
                // An object must not become a child of itself or of something below it, as that
                // would cut a ring off the tree.
                return IsSameOrAbove(*object, *newParent) ? void() : object->SetParent(newParent, Keep::Local);
            }
            // Copies the object with its whole subtree in two of three cases, next to the
            // original.
            case 5: return void(Random::Int(0, 3) ? object->Copy(object->Parent()).m_block : nullptr);
            case 6: return widget ? widget->SetAlpha(Random::Float(0, 1.5f)) : void();
            case 7: return widget ? widget->SetOrder(Random::Int(-2, 3)) : void();
            case 8: return widget ? widget->SetEnabled(!widget->IsEnabled()) : void();
            case 9:
                if (Ref<DrawLayer> layer = object->Get<DrawLayer>()) return layer->SetEnabled(!layer->IsEnabled());
                return object->Add<DrawLayer>()->SetDepth(Random::Int(0, 4));
            case 10:
            case 11: {
                auto* sprite = dynamic_cast<Sprite*>(widget.Target());
                if (!sprite) return;
                sprite->fill = Random::Int(0, 3) ? Fill::None : Fill::Clockwise;
                sprite->sprite = std::array{"icon", "plate", "", "plate"}[size_t(Random::Int(0, 4))];
                sprite->atlas = Random::Int(0, 2) ? Ref<Atlas>() : otherAtlas;
                // The fields above were written directly, so the widget has to be told that it
                // changed.
                return sprite->Changed();
            }
            // Destroys only while there are more than 60 components, which keeps enough objects
            // for the following rounds.
            default: return world.All<Component>(HIDDEN_TOO).size() > 60 ? object->Destroy() : void();
        }
    }
};

TEST_F(RandomChanges, GiveTheSamePictureAsDrawingFromScratch) {
    // A fixed seed repeats the same edits in every run, so a failing round can be reproduced.
    Random::Seed(7);
    for (int i = 0; i < 30; ++i) AddSprite("sprite", {i * 7, i * 3}, i < 5 ? rootObject : RandomObject());
    for (int round = 0; round < 400; ++round) {
        AddSprite("more", {round % 50, 5}, rootObject);
        // One to three edits fall into the same frame, so combinations such as moving and then
        // hiding an object are covered.
        for (int i = Random::Int(1, 4); i > 0; --i) Change(RandomObject());
        Step();
        // Must come before the drawing from scratch, which replaces the contents of the draw list.
        ShownQuads updatedQuads = CaptureQuads();
        ASSERT_EQ(updatedQuads, DrawFromScratch()) << "in round " << round;
    }
}
