// The finger and the eyes of tests themselves.
#include "interface_world.h"

class Shop : public Component {
public:
    struct Row {
        Ref<Object> button;
        FIELDS(button)
    };
    Ref<Label> labelGold;
    std::vector<Row> rows;
    Ref<Object> btnClose;
    FIELDS(labelGold, rows, btnClose)
};
COMPONENT(Shop, Component)

class Eyes : public InterfaceWorld {};

TEST_F(Eyes, WidgetsAreFoundByTheScreensNames) {
    auto shop = Add<Shop>("Shop");
    shop->labelGold = AddLabel("gold", "[ffc531]1,200[-]", shop->Host());
    shop->rows = {{}, {AddSprite("b", {}, shop->Host())->Host()}};
    EXPECT_EQ(Read(Named(shop, "labelGold")), "1,200");
    EXPECT_EQ(Named(shop, "rows.1.button"), shop->rows[1].button);
    EXPECT_EQ(Read(Named(shop, "rows.1.button")), "icon");
    EXPECT_FALSE(Named(shop, "btnClose"));
    EXPECT_FALSE(Named(shop, "rows.7.button"));
    EXPECT_FALSE(hand.Tap(Named(shop, "btnClose")));
}

TEST_F(Eyes, ADescriptionTellsWhatIsSeen) {
    AddLabel("title", "Hello")->SetTint({1, 0, 0, 0.5f});
    AddSprite("hidden")->Host()->SetActive(false);
    AddSprite("clear")->SetAlpha(0);
    AddSprite("outside", {2000, 0});
    auto list = Add<DrawLayer>("list");
    list->SetClips(true);
    AddSprite("in", {}, list->Host());
    AddSprite("out", {0, 200}, list->Host());
    EXPECT_EQ(Describe(top), "title Label \"Hello\" #FF000080\nlist/in Sprite \"icon\" #FFFFFFFF\n");
    std::string before = Describe(top);
    Step(100);
    EXPECT_EQ(Describe(top), before);
}
