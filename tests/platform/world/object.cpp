// Objects: the tree, placements, layers, searches.
#include "world/object.h"

#include <gtest/gtest.h>

#include "core/flag.h"
#include "files.h"
#include "world/world.h"

// Checks objects by building small trees, changing them and comparing the outcome. Mark and the
// derived Special serve as targets for searches by class, so that a search for the base must also
// return the derived one. Placements are compared with a small tolerance, since they pass through
// rotations and scales. Several tests run a table of cases on the same objects, where each case
// starts from what the previous one left, so reordering the cases changes the expected results.
class Mark : public Component {
public:
    int number = 0;
    FIELDS(number)
};
COMPONENT(Mark, Component)
class Special : public Mark {};
COMPONENT(Special, Mark)

namespace {
void ExpectNear(Vector3 a, Vector3 b, const char* what = "") {
    EXPECT_LT(length(a - b), 1e-4f) << what << ": " << testing::PrintToString(a);
}
// Opposite quaternions describe the same rotation, hence the absolute value. The dot product is
// the cosine of half the angle between the two, so the limit allows a difference of about half a
// degree.
bool IsSame(Quaternion a, Quaternion b) { return std::abs(dot(a, b)) > 0.99999f; }

struct Objects : testing::Test {
    World world;
    std::string JoinNames(const std::vector<Ref<Object>>& objects) {
        std::string out;
        for (const Ref<Object>& object : objects) out += object->name;
        return out;
    }
};
}  // namespace

TEST_F(Objects, CanKeepTheirWorldOrLocalPositionInANewParent) {
    auto wall = Object::Create("wall");
    wall->SetLocalScale({2, 3, 1});
    wall->SetLocalRotation(FromAngles({20, 30, 40}));
    wall->SetPosition({5, 0, 0});
    Vector3 position(1, 2, 3);
    Quaternion rotation = FromAngles({50, 60, 70});
    for (Keep keep : {Keep::World, Keep::Local, Keep::Nothing}) {
        auto arrow = Object::Create("arrow");
        arrow->SetPosition(position);
        arrow->SetRotation(rotation);
        arrow->SetLocalScale({1, 1, 2});
        arrow->SetParent(wall, keep);
        EXPECT_EQ(arrow->Parent(), wall);
        // Keeping the world placement means recomputing the local one under the turned and scaled
        // wall. SetParent without a second argument does the same, so the arrow is back at its
        // position after leaving the wall.
        if (keep == Keep::World) {
            ExpectNear(arrow->Position(), position);
            EXPECT_TRUE(IsSame(arrow->Rotation(), rotation));
            ExpectNear(arrow->WorldScale(), {1, 1, 2});
            arrow->SetParent({});
            ExpectNear(arrow->LocalPosition(), position);
        } else {
            // Keep::Local carries the numbers over unchanged, and Keep::Nothing resets them to
            // position 0 and scale 1.
            ExpectNear(arrow->LocalPosition(), keep == Keep::Local ? position : Vector3(0));
            ExpectNear(arrow->LocalScale(), keep == Keep::Local ? Vector3(1, 1, 2) : Vector3(1));
        }
    }
}

// An object whose parent is destroyed must not appear at the top of the scene instead.
TEST_F(Objects, CannotHaveADestroyedParent) {
    const Ref<Object> parent = Object::Create("parent"), child = Object::Create("child", parent),
                      other = Object::Create("o");
    parent->Destroy();
    EXPECT_THROW(other->Copy(parent), EmptyReference);
    EXPECT_THROW(other->SetParent(child), EmptyReference);
    EXPECT_THROW(Object::Create("new", parent), EmptyReference);
    // Just "o" is left: the child went with its parent, and the failed calls have left no
    // half-made object behind.
    EXPECT_EQ(world.Roots().size(), 1u);
}

TEST_F(Objects, CanHaveAParentWithAScaleOfZero) {
    auto flatObject = Object::Create("flat"), child = Object::Create("child");
    flatObject->SetLocalScale({0, 2, 1});
    child->SetPosition({3, 4, 5});
    child->SetLocalScale({7, 1, 1});
    child->SetParent(flatObject);
    // Each axis is divided by the parent's scale: 1 / 2 = 0.5 for the scale and 4 / 2 = 2 for the
    // position in y. Where the parent's scale is 0, the child keeps its scale of 7 and its local
    // position becomes 0.
    ExpectNear(child->LocalScale(), {7, 0.5f, 1});
    ExpectNear(child->LocalPosition(), {0, 2, 5});
}

TEST_F(Objects, TurnToTheGivenDirection) {
    auto parent = Object::Create("parent"), child = Object::Create("child", parent);
    // A turned parent makes sure that the directions are taken in world space and not relative to
    // the parent.
    parent->SetAngles({10, 20, 30});
    struct Case {
        const char* name;
        void (Object::*set)(Vector3);
        Vector3 (Object::*get)() const;
    } cases[] = {{"forward", &Object::SetForward, &Object::Forward}, {"up", &Object::SetUp, &Object::Up}};
    // The directions include straight down, where an up vector cannot settle the roll, and one
    // that is not of length 1.
    for (const Case& test : cases)
        for (Vector3 direction :
             {Vector3(1, 0, 0), Vector3(0, -1, 0), Vector3(-1, 0, 0), Vector3(0, 0, -1), Vector3(1, 2, 3)}) {
            ((*child).*test.set)(direction);
            ExpectNear(((*child).*test.get)(), Normalized(direction), test.name);
        }
    child->SetPosition({1, 1, 1});
    child->LookAt({1, 1, 5});
    ExpectNear(child->Forward(), {0, 0, 1});
    child->SetAngles({340, 240, 0});
    // Angles come back between 0 and 360 degrees, so 340 is not returned as -20.
    ExpectNear(child->Angles(), {340, 240, 0});
    ExpectNear(child->ToLocal(child->ToWorld({3, 2, 1})), {3, 2, 1});
}

TEST_F(Objects, IgnoreValuesThatAreNotFinite) {
    TestAssets assets;
    auto object = Object::Create("object");
    float nan = std::nanf("");
    // One bad number rejects the whole value: the object keeps its former placement, and each of
    // the three calls logs one report.
    object->SetPosition({nan, 0, 0});
    object->SetLocalScale({INFINITY, 0, 0});
    object->SetRotation(Quaternion(nan, 0, 0, 0));
    EXPECT_EQ(object->LocalPosition(), Vector3(0));
    EXPECT_EQ(object->LocalScale(), Vector3(1));
    EXPECT_EQ(assets.reports.size(), 3u);
}

TEST_F(Objects, MoveWithTheirParents) {
    auto a = Object::Create("a"), b = Object::Create("b", a), c = Object::Create("c", b);
    // Reading the position before the changes makes sure that a stored result would have to be
    // renewed when a parent moves.
    ExpectNear(c->Position(), {0, 0, 0});
    a->SetLocalPosition({1, 0, 0});
    b->SetLocalScale({2, 2, 2});
    c->SetLocalPosition({1, 0, 0});
    // The scale of b doubles the local 1 of c, and a adds 1: 1 + 2 * 1 = 3. Once b has left a with
    // its local values, 2 remains.
    ExpectNear(c->Position(), {3, 0, 0});
    b->SetParent({}, Keep::Local);
    ExpectNear(c->Position(), {2, 0, 0});
    b->Destroy();
    EXPECT_FALSE(c);
}

TEST_F(Objects, CanBeReordered) {
    auto parent = Object::Create("parent");
    for (const char* name : {"a", "b", "c", "d"}) Object::Create(name, parent);
    struct Case {
        const char *name, *expectedOrder;
        int newIndex;
    } cases[] = {{"a", "bcad", 2}, {"d", "dbca", 0}, {"b", "dcab", 99}, {"b", "bdca", -1}};
    for (const Case& test : cases) {
        parent->Find(test.name)->SetIndex(test.newIndex);
        std::string order;
        for (int i = 0; i < parent->Count(); ++i) {
            order += parent->Child(i)->name;
            EXPECT_EQ(parent->Child(i)->Index(), i);
        }
        EXPECT_EQ(order, test.expectedOrder);
    }
    // Giving an object the parent it already has moves it behind its siblings, from index 0 to 3.
    parent->Child(0)->SetParent(parent);
    EXPECT_EQ(parent->Child(3)->name, "b");
    EXPECT_FALSE(parent->Child(4) || parent->Child(-1));
    // An object can be placed neither below its own child nor below itself, as the tree would
    // become a loop.
    EXPECT_THROW(parent->SetParent(parent->Child(1)), std::logic_error);
    EXPECT_THROW(parent->SetParent(parent), std::logic_error);
}

TEST_F(Objects, FindTheNearestObjectWithTheGivenName) {
    auto root = Object::Create("x");
    auto a = Object::Create("a", root), deepChild = Object::Create("x", a), b = Object::Create("x", root);
    auto firstMark = deepChild->Add<Special>();
    auto secondMark = b->Add<Mark>();
    // The search leaves out root itself, although it has the same name, and prefers the direct
    // child b to the deeper x, which comes first in the tree.
    EXPECT_EQ(root->Find("x"), b);
    EXPECT_FALSE(root->Find("X"));
    // Unlike the search by name, this one follows the order of the tree: it goes down through a
    // first and finds the deeper mark before that of b.
    EXPECT_EQ(root->Below<Mark>(), Ref<Mark>(firstMark));
    EXPECT_EQ(root->Below<Special>(), firstMark);
    a->SetActive(false);
    EXPECT_EQ(root->Below<Mark>(ONLY_SHOWN), secondMark);
    EXPECT_EQ(root->AllBelow<Mark>().size(), 2u);
    EXPECT_EQ(root->AllBelow<Mark>(ONLY_SHOWN).size(), 1u);
    // Above begins with the object itself, not with its parent.
    EXPECT_EQ(deepChild->Above<Mark>(), Ref<Mark>(firstMark));
    EXPECT_FALSE(a->Above<Mark>());
    EXPECT_EQ(world.Find("a"), a);
}

TEST_F(Objects, AreFoundByTheClassOfAComponent) {
    EXPECT_FALSE(world.Find<Mark>());
    auto source = Object::CreateTemplate("template");
    source->Add<Mark>();
    // A template is not part of the world, so even a search that includes hidden objects passes
    // over it.
    EXPECT_FALSE(world.Find<Mark>(HIDDEN_TOO));
    auto a = source->Copy()->Get<Mark>(), b = source->Copy()->Get<Mark>();
    auto c = Object::Create("c")->Add<Special>();
    EXPECT_EQ(world.Find<Mark>(), a);
    a->Host()->SetActive(false);
    EXPECT_EQ(world.Find<Mark>(), b);
    EXPECT_EQ(world.All<Mark>(), (std::vector<Ref<Mark>>{b, c}));
    // Shown components come first and hidden ones after them, so a is last although it was created
    // first.
    EXPECT_EQ(world.All<Mark>(HIDDEN_TOO), (std::vector<Ref<Mark>>{b, c, a}));
    b->Host()->Destroy();
    // Removes the component from its object, which itself stays in the scene.
    c->Destroy();
    EXPECT_FALSE(world.Find<Mark>());
    EXPECT_EQ(world.Find<Mark>(HIDDEN_TOO), a);
    source->Destroy();
}

TEST_F(Objects, InheritLayers) {
    TestAssets assets;
    assets.texts["layers.text"] = "0  Default yes Default # comment\n7  Enemies  yes  Projectile\n";
    EXPECT_EQ(LayerNumber("Enemies"), 7);
    EXPECT_EQ(LayerNumber("12"), 12);
    // An unknown name and a number above 31 both give -1, so the sum checks two calls at once.
    EXPECT_EQ(LayerNumber("Nobody") + LayerNumber("32"), -2);
    auto a = Object::Create("a"), b = Object::Create("b", a), c = Object::Create("c", b);
    EXPECT_EQ(c->Layer(), 0);
    a->SetLayer(7);
    c->SetLayer(3);
    // An object without a layer of its own takes that of its parent, while c keeps the 3 set on
    // it. SetLayerOfTree replaces such own layers as well.
    EXPECT_EQ(b->Layer(), 7);
    EXPECT_EQ(c->Layer(), 3);
    a->SetLayerOfTree(5);
    EXPECT_EQ(c->Layer(), 5);
    // The number is out of range, so the layer stays as it was.
    a->SetLayer(32);
    EXPECT_EQ(a->Layer(), 5);
}

TEST_F(Objects, AreListedByTheirWorldWhenTheyChange) {
    auto a = Object::Create("a"), b = Object::Create("b", a);
    // Reading the matrix must not count as a change. The step then empties the list, which still
    // holds the two new objects.
    b->Matrix();
    world.Step(0.01f);
    EXPECT_TRUE(world.Changes().empty());
    std::uint64_t count = world.ChangeCount();
    struct Case {
        const char* name;
        std::function<void()> change;
        const char* changedNames;
    } cases[] = {
        {"position",
         [&] {
             a->SetPosition({1, 2, 3}), a->SetPosition({1, 2, 4});
         },
         "a"},
        {"the same position",
         [&] {
             a->SetPosition({1, 2, 4});
         },
         ""},
        {"layer", [&] { b->SetLayer(3); }, "b"},
        {"activity", [&] { a->SetActive(false), a->SetActive(false); }, "a"},
        {"parent", [&] { b->SetParent({}); }, "b"},
        {"order", [&] { b->SetIndex(0); }, "b"},
        {"new", [&] { Object::Create("c"); }, "c"},
    };
    for (const Case& test : cases) {
        test.change();
        EXPECT_EQ(JoinNames(world.Changes()), test.changedNames) << test.name;
        // The right side asks whether the expected text has a first character, so the count must
        // grow exactly when a change is listed.
        EXPECT_EQ(world.ChangeCount() > count, *test.changedNames != 0) << test.name;
        world.Step(0.01f);
        count = world.ChangeCount();
    }
}
