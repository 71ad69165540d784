// Touches random objects, whose handlers destroy, move or add others. Nothing may crash.
#include "core/flag.h"
#include "core/random.h"
#include "interface_world.h"

// Random input is fed to a tree whose own handlers change it while the input is still being
// handled. A touched object may destroy itself, its touch area or the scroll view above it, or add
// new objects, which get the same handlers. The rounds themselves check no result, since getting
// through them is the test. At the end the tree is emptied, and a single new sprite must be drawn
// normally.
class RandomTouches : public InterfaceWorld {
protected:
    // Falls back to the root when no widget is left, so callers always get an object to use as a
    // parent or target.
    Ref<Object> RandomObject() {
        auto widgets = world.All<Widget>(HIDDEN_TOO);
        return widgets.empty() ? rootObject : widgets[size_t(Random::Int(0, int(widgets.size())))]->Host();
    }
    // The object itself is passed as the handlers' owner, though a handler may pick that very
    // object and destroy it while it is running.
    void ChangeObjectsOnTouch(const Ref<Object>& object) {
        Clicked(object).Add(&*object, [this](Ref<Object>) { ChangeRandomObject(); });
        Pressed(object).Add(&*object, [this](Ref<Object>, bool) { ChangeRandomObject(); });
        Dragged(object).Add(&*object, [this](Ref<Object>, Vector2) { ChangeRandomObject(); });
    }
    // Gives the new sprite one kind of behavior and hangs it below a random object, so lists,
    // grids and scroll views end up nested in each other.
    void AddRandomObject() {
        Ref<Object> object =
            AddSprite("more", {Random::Int(-500, 500), Random::Int(-300, 300)}, RandomObject())->Host();
        switch (Random::Int(0, 9)) {
            case 0: object->Add<Button>()->SetPressedScale(0.9f); break;
            case 1: object->Add<Toggle>()->SetGroup(rootObject); break;
            case 2: object->Add<TextInput>()->SetLabel(AddLabel("text", "x", object)); break;
            case 3: object->Add<TextList>()->SetLabel(AddLabel("text", "x", object)); break;
            case 4: object->Add<Grid>()->SetCellHeight(40); break;
            case 5: object->Add<CenterOnChild>(); break;
            case 6: object->Add<RecyclingList>()->SetMaxIndex(20); break;
            case 7:
                object->Add<DrawLayer>()->SetClips(true);
                object->Add<ScrollView>()->OnDragStarted.Add(&*object, [this] { ChangeRandomObject(); });
                break;
            // The target may be any widget, even one below this object, and it may be destroyed
            // later while the anchors still refer to it.
            default: object->Add<Anchors>()->left = {RandomObject(), 0, 5};
        }
        ChangeObjectsOnTouch(object);
    }
    void ChangeRandomObject() {
        Ref<Object> object = RandomObject();
        // The root holds everything else and must survive until the checks at the end.
        if (object == rootObject) return;
        // Numbers from 9 to 13 do nothing, so more than a third of the calls leave the tree alone.
        switch (Random::Int(0, 14)) {
            case 0: return object->Destroy();
            case 1: return object->SetActive(!object->IsActiveSelf());
            case 2:
                if (Ref<TouchArea> area = object->Get<TouchArea>()) area->Destroy();
                return;
            case 3:
                if (Ref<ScrollView> view = object->Above<ScrollView>()) view->Destroy();
                return;
            case 4: return void(TweenTo(object, 0.1f, {5, 5, 0}));
            case 5: return void(SpringTo(object, {9, 9, 0}, 10));
            case 6:
                if (Ref<CenterOnChild> centering = object->Above<CenterOnChild>()) centering->CenterOn(object);
                return;
            case 7:
                if (Ref<ScrollView> view = object->Above<ScrollView>()) view->SetEnabled(!view->IsEnabled());
                return;
            case 8: return AddRandomObject();
            default: return;
        }
    }
};

TEST_F(RandomTouches, KeepTheScreenUsableWhileHandlersChangeIt) {
    Random::Seed(3);
    using Kind = InputEvent::Kind;
    for (int round = 0; round < 3000; ++round) {
        // Adds at most one object per round, which makes up for what the handlers destroy.
        if (world.All<Widget>(HIDDEN_TOO).size() < 30) AddRandomObject();
        for (int i = Random::Int(0, 4); i > 0; --i) {
            Vector2 place(Random::Int(0, 1136), Random::Int(0, 640));
            // Kinds are drawn without regard to order, so a finger may be lifted that never went
            // down, or go down twice.
            Kind kind = std::array{Kind::Down,  Kind::Move, Kind::Move,    Kind::Up,   Kind::Cancel,
                                   Kind::Wheel, Kind::Text, Kind::KeyDown, Kind::KeyUp}[size_t(Random::Int(0, 9))];
            Key key = std::array{Key::Escape, Key::Left, Key::Backspace, Key::Return}[size_t(Random::Int(0, 4))];
            // For the wheel, `place` holds the amount of turning, here from -2 to 2, and not a
            // position.
            if (kind == Kind::Wheel) place = {0, Random::Int(-2, 3)};
            // Pointer numbers run from -1 to 2, so several touches can overlap. The text is a
            // character of two bytes in UTF-8.
            Input::Feed({kind, Random::Int(-1, 3), place, key, "ä"});
        }
        Step();
    }
    while (!rootObject->Children().empty()) rootObject->Child(0)->Destroy();
    // A few frames without input let the remaining effects of the destroyed objects run out.
    Step(3);
    EXPECT_TRUE(AddSprite("last")->Host()->IsActive());
    Step();
    // One sprite needs one draw call; more would mean that something of the destroyed objects is
    // still drawn.
    EXPECT_EQ(Interface::Stats().drawCallsSent, 1);
}
