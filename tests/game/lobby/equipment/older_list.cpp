// The older equipment view and the parts of the arena list. The game has no layouts for them, so this file has some.
#include "core/flag.h"
#include "game/lobby/equipment/ui_arena_item.h"
#include "game/lobby/equipment/ui_equipment.h"
#include "game/refdata/data_manager.h"
#include "tests/game/items.h"
#include "tests/game/popup_world.h"

// Tests the older equipment view and the arena parts on layouts written as text. The fixture joins
// seven lists from this function with six equipment cells and the view's buttons, copies the
// result into the world and calls Init, after which tests find rows by item ID and run click
// handlers directly. What is equipped or selected is read from sprite names. The arena test has a
// small layout of its own and moves the list's offset to see how a page reacts.
static std::string List(int number) {
    return "    - equipmentList" + std::to_string(number) + R"(
      DrawLayer depth=1
      UIEquipmentList panel=. scrollView=[view]
      - view
        DrawLayer depth=2
        ScrollView
        - grid
          Grid cellHeight=60 cellsPerLine=1
          - originalObject
            UIEquipmentItem
            CustomDragScrollView
            - buttonSelect
              Widget
            - spriteSelect active=false
              Sprite
            - spriteIcon
              Sprite
            - labelLevel
              Label
            - labelCount
              Label
            - table
              Grid cellWidth=60
              - buttonUpgrade active=false
                Widget
              - buttonInformation active=false
                Widget
              - buttonWear active=false
                Widget
              - buttonRelieve active=false
                Widget
)";
}

// Every test gets a new view. The world is declared before the view, so it exists when the
// constructor body copies the layout, and it is destroyed after the reference to the view.
class OlderEquipmentView : public testing::Test {
protected:
    OlderEquipmentView() {
        // The indentation makes the tree: everything two spaces deeper than "view" is its child.
        // equipHelmet calls Play on equipmentList0 by path, so this text depends on the names that
        // List() gives.
        std::string layout = R"(
- view
  UIEquipment
  - labelCarName
    Label
  - equipHelmet
    TouchArea OnClick={target=/lists/equipmentList0, call=Play, argument=[)" +
                             std::to_string(BUCKET_HELMET) + "]}\n";
        for (const char* button : {"buttonCancel", "buttonSelectLeft", "buttonSelectRight", "buttonWeapon_1",
                                   "buttonWeapon_2", "buttonWeaponCancel", "objectDrag0"})
            layout += Format("  - {0}\n    Widget\n", button);
        for (int i = 0; i < 6; ++i)
            layout += Format(
                "  - equipmentData{0}\n    - Button\n      Widget\n    - Image\n      Sprite\n    - Level\n"
                "      Label\n    - Count\n      Label\n",
                i);
        // List() indents its text by four spaces, which puts the lists below this object.
        layout += "  - lists\n";
        for (int i = 0; i < 7; ++i) layout += List(i);
        view = ReadTemplate("view", layout)->root->Copy(PrefabManager::Instance().m_tfParent)->Get<UIEquipment>();
        view->Init();
    }
    // Gives an empty reference if the list has no such row, so tests can also use it to check that
    // an item is absent.
    Ref<UIEquipmentItem> Row(int list, int32_t id) {
        for (const Ref<UIEquipmentItem>& row : view->equipmentList[size_t(list)]->ItemList())
            if (row->ID() == id) return row;
        return {};
    }
    // The handler gets the button itself as its argument. Nothing here checks that the button is
    // visible, so tests must check that themselves where it matters.
    static void Tap(const Ref<Object>& button) { Clicked(button)(button); }  // no touch, because the buttons overlap
    // The row must not be selected yet, because a second tap on buttonSelect deselects it. For a
    // weapon this isn't the end: the test must then tap buttonWeapon_1, buttonWeapon_2 or
    // buttonWeaponCancel.
    void Equip(const Ref<UIEquipmentItem>& row) {
        Tap(row->buttonSelect);
        EXPECT_TRUE(row->buttonWear->IsActive());
        Tap(row->buttonWear);
    }
    std::string ShownSprite(size_t cell) { return view->equipmentData[cell].Image->sprite; }
    // A hidden frame gives an empty text whatever sprite it still has. The tests expect
    // UI_Frame_Transparent on an equipped row and UI_Frame_Dark_Transparent on the selected one.
    static std::string FrameSprite(const Ref<UIEquipmentItem>& row) {
        return row->spriteSelect->Host()->IsActive() ? row->spriteSelect->sprite : "";
    }
    PopupWorld world;
    Ref<UIEquipment> view;
};

TEST_F(OlderEquipmentView, EachItemIsInTheListOfItsKind) {
    EXPECT_TRUE(Row(3, CROSSBOW));
    EXPECT_TRUE(Row(5, GRENADE)) << "the list must contain thrown weapons";
    for (int list = 0; list < 7; ++list) EXPECT_FALSE(Row(list, CAR_WASH)) << "no list must contain consumables";
    EXPECT_TRUE(Row(0, BUCKET_HELMET) && Row(1, VEST) && Row(2, LID_SHIELD));
    const size_t rowCount = view->equipmentList[0]->ItemList().size();
    view->Init();
    // Counts the rows in the scene and not those in ItemList(), so rows left over from the first
    // Init would be noticed.
    EXPECT_EQ(view->equipmentList[0]->scrollView[0]->Host()->AllBelow<UIEquipmentItem>(ONLY_SHOWN).size(), rowCount);
}

TEST_F(OlderEquipmentView, NewHelmetReplacesTheOldOne) {
    const Ref<UIEquipmentItem> bucket = Row(0, BUCKET_HELMET), viking = Row(0, VIKING_HELMET);
    Equip(bucket);
    EXPECT_EQ(ShownSprite(0), "bucket");
    EXPECT_EQ(FrameSprite(bucket), "UI_Frame_Transparent");
    // Helmets share cell 0, so the second one must take the picture there and the first must lose
    // its frame.
    Equip(viking);
    EXPECT_EQ(ShownSprite(0), "viking");
    EXPECT_EQ(FrameSprite(bucket), "");
    // The viking helmet is equipped already. Selecting it changes its frame to the dark one, and
    // buttonRelieve then clears both the cell and the frame.
    Tap(viking->buttonSelect);
    EXPECT_EQ(FrameSprite(viking), "UI_Frame_Dark_Transparent");
    Tap(viking->buttonRelieve);
    EXPECT_EQ(ShownSprite(0), "");
    EXPECT_EQ(FrameSprite(viking), "");
}

TEST_F(OlderEquipmentView, NothingIsEquippedAfterListsAreFilledAgain) {
    const Ref<UIEquipmentItem> bucket = Row(0, BUCKET_HELMET);
    // This runs the OnClick from the layout, which equips the bucket helmet through the list's
    // Play without selecting a row first.
    Tap(view->Host()->Find("equipHelmet"));
    EXPECT_EQ(ShownSprite(0) + " " + FrameSprite(bucket), "bucket UI_Frame_Transparent");
    view->Init();
    // The joined text is empty only if both the cell and the frame were cleared.
    EXPECT_EQ(ShownSprite(0) + FrameSprite(bucket), "");
}

TEST_F(OlderEquipmentView, PlayerChoosesTheSlotOfAWeapon) {
    const Ref<UIEquipmentItem> bow = Row(3, CROSSBOW), axe = Row(3, AXE), gun = Row(3, RIFLE);
    Equip(bow);
    EXPECT_TRUE(view->buttonWeapon_1->IsActive());
    // Cells 3 and 4 show the two weapon slots. Choosing one must also hide the choice again.
    Tap(view->buttonWeapon_1);
    EXPECT_FALSE(view->buttonWeapon_1->IsActive());
    Equip(axe);
    Tap(view->buttonWeapon_2);
    EXPECT_EQ(ShownSprite(3) + " " + ShownSprite(4), "crossbow axe");
    Equip(gun);
    // Cancelling must leave the rifle without a frame, so that the next Equip starts from an
    // unselected row.
    Tap(view->buttonWeaponCancel);
    EXPECT_EQ(FrameSprite(gun), "");
    Equip(gun);
    // The rifle takes the second slot from the axe, while the crossbow in the first slot must keep
    // its picture and frame.
    Tap(view->buttonWeapon_2);
    EXPECT_EQ(ShownSprite(3) + " " + ShownSprite(4), "crossbow rifle");
    EXPECT_EQ(FrameSprite(axe), "");
    EXPECT_EQ(FrameSprite(bow), "UI_Frame_Transparent");
}

TEST_F(OlderEquipmentView, OnlyOneRowIsSelected) {
    const Ref<UIEquipmentItem> bucket = Row(0, BUCKET_HELMET), vest = Row(1, VEST);
    Tap(bucket->buttonSelect);
    Tap(vest->buttonSelect);
    // If both rows were selected, the joined text would contain the name twice.
    EXPECT_EQ(FrameSprite(bucket) + FrameSprite(vest), "UI_Frame_Dark_Transparent");
    Tap(vest->buttonSelect);
    EXPECT_EQ(FrameSprite(vest), "") << "the second tap must deselect the item";
    Tap(vest->buttonSelect);
    // A tap on objectDrag[0] must also end the selection, which the line before has just renewed.
    Tap(view->objectDrag[0]);
    EXPECT_EQ(FrameSprite(vest), "");
    Tap(view->buttonSelectLeft);
    EXPECT_EQ(view->labelCarName->text, "Car1") << "with one car, the arrow must lead back to it";
}

TEST_F(OlderEquipmentView, SelectedListMovesToTheFront) {
    // Both references are taken before the tap, because the tap changes the order in
    // equipmentList.
    const Ref<UIEquipmentList> shields = view->equipmentList[2], helmets = view->equipmentList[0];
    Tap(view->equipmentData[2].Button);
    EXPECT_EQ(view->equipmentList[0], shields);
    EXPECT_EQ(shields->Depth(), 19);
    EXPECT_EQ(helmets->Depth(), 17);
    // The order and depths change at once, but the positions need time. The helmets are now
    // second, so they end at -150 * 1.
    world.Run(0.5f);
    EXPECT_EQ(shields->_localPosition().y, 0);
    EXPECT_EQ(helmets->_localPosition().y, -150);

    Tap(view->equipmentData[5].Button);
    world.Run(0.1f);
    // The button still belongs to the shields after their list has moved, so they come to the
    // front again. The tap comes after 0.1 seconds, while the lists are still moving.
    Tap(view->equipmentData[2].Button);
    world.Run(0.5f);
    EXPECT_EQ(view->equipmentList[0], shields);
    // Checks all six places: the last list must end at -150 * 5 = -750.
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(view->equipmentList[size_t(i)]->_localPosition().y, -150 * i)
            << "list " << i << " must reach its place, although the next move began";
}

TEST(ArenaList, PageIsLargestInTheMiddle) {
    PopupWorld world;
    const Ref<Object> list = ReadTemplate("list", R"(
- list
  DrawLayer clips=true region=(-100, -100, 200, 200)
  - page
    UIArenaItem unlockAnimation=none
    Widget
  - ground
    UIArenaBG
    - texture
      Picture
  - item
    UIArenaEquipItem
    - notOpened
    - spriteEquipment
      Sprite
)")
                                 ->root->Copy(PrefabManager::Instance().m_tfParent);
    const Ref<UIArenaItem> page = list->Below<UIArenaItem>();
    // The layout text doesn't connect this field, so it is set before Play.
    page->widget = page->Host()->Get<Widget>();
    page->Play(list->Get<DrawLayer>(), 200);
    // The page follows the offset only when the world runs, so one step is needed before the scale
    // is read.
    const auto scaleAt = [&](float offset) {
        list->Get<DrawLayer>()->SetOffset({offset, 0});
        world.Step();
        return page->Host()->LocalScale().x;
    };
    // The page is in the middle at offset 200. At 300 it is 100 away and has lost 0.1. At 600 it
    // is 400 away but has lost only 0.2, so the scale doesn't keep falling at that rate.
    EXPECT_FLOAT_EQ(scaleAt(200), 1);
    EXPECT_FLOAT_EQ(scaleAt(300), 0.9f);
    EXPECT_FLOAT_EQ(scaleAt(600), 0.8f);
    EXPECT_FLOAT_EQ(page->widget->tint.a, 0.5f);
    bool hasUnlocked = false;
    // The layout has unlockAnimation=none, and the callback must still come, between 0.2 and 0.4
    // seconds after the call.
    page->PlayUnlock([&] { hasUnlocked = true; });
    world.Run(0.2f);
    EXPECT_FALSE(hasUnlocked);
    world.Run(0.2f);
    EXPECT_TRUE(hasUnlocked);

    const Ref<UIArenaBG> ground = list->Below<UIArenaBG>();
    ground->Init(101, "../arm", 0);
    EXPECT_FALSE(ground->texture->texture) << "a missing picture must leave the ground empty";
    const Ref<UIArenaEquipItem> item = list->Below<UIArenaEquipItem>();
    item->Play("axe");
    EXPECT_FALSE(item->notOpened->IsActive());
    // An empty name stands for an item that isn't opened: notOpened appears and the sprite is
    // hidden.
    item->Play("");
    EXPECT_TRUE(item->notOpened->IsActive());
    EXPECT_FALSE(item->spriteEquipment->Host()->IsActive());
}
