// Opening, closing and stacking of screens.
#include "core/flag.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "game/screens/ui_popup_panel_out.h"
#include "screen_world.h"

// Layouts name their components as text, like the Sheet line in AddSheet, so the class has to be
// registered. This stands in a source file because several tests include the header.
COMPONENT(Sheet, UIPopupPanel)

TEST(Screen, ClosesInTheNextFrameIfItHasNoClosingAnimation) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet();
    sheet->Out();
    sheet->OutNow();
    EXPECT_EQ(sheet->TakeCalls(), "") << "hidden screens must not close again";

    sheet->In();
    EXPECT_TRUE(sheet->IsFocus());
    sheet->Out();
    // OnOut runs within Out, but the screen stays active until the next frame. OutNow below hides
    // it without that frame. The lower-case 'i' after reopening shows that only the first opening
    // counts as the first call.
    EXPECT_EQ(sheet->TakeCalls(), "Io");
    EXPECT_TRUE(sheet->IsActive());
    world.Step();
    EXPECT_FALSE(sheet->IsActive());
    sheet->In();
    sheet->OutNow();
    EXPECT_FALSE(sheet->IsActive());
    EXPECT_EQ(sheet->TakeCalls(), "io");
}

TEST(Screen, StaysOpenUntilItsClosingAnimationEnds) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet("inAnimationName=PopupIn outAnimationName=PopupOut");
    // Read from the clip, so that the waits below still fit if its length changes.
    const float seconds = sheet->AnimationObject()->State("PopupOut")->Length();
    sheet->In();
    EXPECT_TRUE(sheet->IsInOrOutAnimationPlaying());
    world.touch.Wait(1);
    EXPECT_TRUE(sheet->IsStopAnimation());

    sheet->Out();
    world.touch.Wait(seconds * 0.7f);
    sheet->Out();  // restarts the clip
    world.touch.Wait(seconds * 0.7f);
    // This is 1.4 clip lengths after the first Out, but only 0.7 after the second. The restarted
    // clip ends at 1.7 lengths, before the last check at 1.9. Each Out calls OnOut, hence the two
    // letters 'o'.
    EXPECT_TRUE(sheet->IsActive());
    world.touch.Wait(seconds * 0.5f);
    EXPECT_FALSE(sheet->IsActive());
    EXPECT_EQ(sheet->TakeCalls(), "Ioo");
}

TEST(Screen, IsOpaqueWhenReopenedAfterFadingOut) {
    ScreenWorld world;
    // The second case has no opening clip that could bring the alpha back, so opening itself has
    // to undo what the closing clip faded.
    for (const char* clipFields : {"inAnimationName=PopupIn outAnimationName=PopupOut", "outAnimationName=PopupOut"}) {
        SCOPED_TRACE(clipFields);
        Ref<Sheet> sheet = world.AddSheet(clipFields);
        sheet->In();
        sheet->Out();
        world.touch.Wait(1);
        EXPECT_FALSE(sheet->IsActive());
        sheet->In();
        world.touch.Wait(1);
        EXPECT_EQ(sheet->Host()->Get<DrawLayer>()->alpha, 1);
    }
}

TEST(Screen, BackInShowsItWithoutFocusAndBackOutHidesItWithoutOnOut) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet("inAnimationName=PopupIn outAnimationName=PopupOut isAutomaticallyOut=true");
    sheet->BackIn();
    EXPECT_FALSE(sheet->IsFocus());
    world.touch.Wait(1);
    EXPECT_TRUE(sheet->IsActive());
    sheet->BackOut();
    world.touch.Wait(1);
    EXPECT_FALSE(sheet->IsActive());
    sheet->In();  // isAutomaticallyOut closes the screen after In, but not after BackIn
    EXPECT_TRUE(sheet->IsActive());
    world.touch.Wait(1);
    EXPECT_FALSE(sheet->IsActive());
    // Both letters come from openings, BackIn and then In. Neither BackOut nor the automatic
    // closing calls OnOut, so code that relies on OnOut doesn't run for them.
    EXPECT_EQ(sheet->TakeCalls(), "Ii");
}

TEST(Screen, MovesOffScreenWhileItHasNoFocus) {
    ScreenWorld world;
    Ref<Sheet> fixedSheet = world.AddSheet(), sheet = world.AddSheet("isLostFocusHide=true hidePosition=(0, 5000, 0)");
    const auto y = [](const Ref<Sheet>& checkedSheet) { return checkedSheet->Host()->LocalPosition().y; };
    fixedSheet->LostFocus();
    EXPECT_EQ(y(fixedSheet), 0);
    sheet->Host()->SetLocalPosition({0, 7, 0});
    sheet->In();
    sheet->LostFocus();
    // Hiding a screen that has already lost its focus must not store 5000 as the position to
    // return to; Focus still has to restore 7. Hide also calls none of the recorded methods.
    sheet->Hide();
    EXPECT_EQ(y(sheet), 5000);
    sheet->Focus();
    EXPECT_EQ(y(sheet), 7);
    EXPECT_EQ(sheet->TakeCalls(), "Ilf");
}

// The layers start at 4 and 5. A given depth is added to these original values, not to the current
// ones: after 6 and then 2 they are at 4 + 2 = 6 and 5 + 2 = 7. Passing the original depth itself
// is an exception and leaves them as they are.
TEST(Screen, AddsItsDepthToTheOriginalDepthOfItsLayers) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet("", 4);
    const auto depths = [&] {
        std::vector<int> layerDepths;
        for (const Ref<DrawLayer>& layer : sheet->Host()->AllBelow<DrawLayer>()) layerDepths.push_back(layer->depth);
        return layerDepths;
    };
    sheet->PanelDepth(4);
    EXPECT_EQ(depths(), (std::vector{4, 5})) << "the original depth must change nothing";
    sheet->PanelDepth(6);
    sheet->PanelDepth(2);
    EXPECT_EQ(depths(), (std::vector{6, 7}));
    EXPECT_EQ(sheet->CalculatePanelDepth(), 6);
    // The getter returns the original depth, while CalculatePanelDepth returns the current one.
    EXPECT_EQ(sheet->PanelDepth(), 4);
    // A layer that is added after the original depths were recorded isn't moved with the others
    // and keeps its 1.
    Object::Create("late", sheet->Host())->Add<DrawLayer>()->SetDepth(1);
    sheet->PanelDepth(10);
    EXPECT_EQ(depths(), (std::vector{14, 15, 1}));
}

TEST(ClosingComponents, CloseTheirScreenAfterADelay) {
    ScreenWorld world;
    Ref<Sheet> keyClosedSheet =
        world.AddSheet("outAnimationName=PopupOut", 0, "\n  - key\n    UIPopupPanelOutFromBackButton delayTime=0.5");
    UIPopupPanelManager::Play(keyClosedSheet);
    world.Step();
    world.Screens().OpenTouchDefence();
    world.touch.PressKey(Key::Escape);
    world.touch.Wait(1);
    EXPECT_EQ(keyClosedSheet->TakeCalls(), "I") << "the touch defence must block the key";
    world.Screens().CloseTouchDefence();
    world.touch.PressKey(Key::Escape);
    world.touch.Wait(0.4f);
    // The key reaches OnBackButton at once, but the component closes the screen only after its 0.5
    // s: not yet at 0.4 s, but at 0.55 s.
    EXPECT_EQ(keyClosedSheet->TakeCalls(), "b");
    world.touch.Wait(0.15f);
    EXPECT_EQ(keyClosedSheet->TakeCalls(), "o");
    EXPECT_TRUE(keyClosedSheet->IsActive()) << "the screen must stay until its closing clip ends";

    Ref<Sheet> buttonClosedSheet = world.AddSheet("outAnimationName=PopupOut", 0, R"(
  - cross position=(300, 0, 0)
    TouchArea size=(60, 60)
    UIPopupPanelOutFromButton delayTime=0.2 bIsDelayAutoOut=true delayAutoTime=2)");
    UIPopupPanelManager::PlayPopup(buttonClosedSheet, SILENTLY);
    world.Step();
    EXPECT_TRUE(world.touch.Tap(buttonClosedSheet->Host()->Find("cross")));
    world.touch.Wait(0.1f);
    EXPECT_TRUE(buttonClosedSheet->IsActive());
    world.touch.Wait(0.15f);
    EXPECT_FALSE(buttonClosedSheet->IsActive()) << "the screen must not wait for a closing clip that it doesn't have";
    // The automatic closing counts its 2 s anew from each opening, so the screen is still there
    // after 1.9 s and gone after 2.1 s.
    buttonClosedSheet->In();
    world.touch.Wait(1.9f);
    EXPECT_TRUE(buttonClosedSheet->IsActive());
    world.touch.Wait(0.2f);
    EXPECT_FALSE(buttonClosedSheet->IsActive()) << "the screen must close automatically";
}

// -- the stack

TEST(Popups, OnlyTheTopmostReceivesTheBackKey) {
    ScreenWorld world;
    // The first sheet has a high depth of its own and will be opened before the low one, so that
    // the order of opening and the order of drawing disagree.
    Ref<Sheet> highSheet = world.AddSheet("", 10), lowSheet = world.AddSheet(), screen = world.AddSheet();
    world.touch.PressKey(Key::Escape);  // no screen is open yet
    UIPopupPanelManager::Play(screen);
    UIPopupPanelManager::PlayPopup(highSheet, SILENTLY);
    UIPopupPanelManager::PlayPopup(lowSheet, SILENTLY);
    // The first open popup is raised by 2 and the second by 4, which gives 10 + 2 and 0 + 4. Steps
    // of 2 leave room for the list of each sheet, one above its own layer.
    EXPECT_EQ(highSheet->CalculatePanelDepth(), 12);
    EXPECT_EQ(lowSheet->CalculatePanelDepth(), 4);
    world.touch.PressKey(Key::Escape);
    // Only the highest sheet gets the 'b', although the low one was opened last. The key goes by
    // depth, not by time.
    EXPECT_EQ(highSheet->TakeCalls() + lowSheet->TakeCalls() + screen->TakeCalls(), "IbII");

    lowSheet->OutNow();
    highSheet->OutNow();
    world.Step();
    EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel());
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(screen->TakeCalls(), "b");
}

TEST(Popups, IgnoreTheBackKeyWhileTheyClose) {
    ScreenWorld world;
    const Ref<Sheet> screen = world.AddSheet(), popup = world.AddSheet("outAnimationName=PopupOut");
    UIPopupPanelManager::Play(screen);
    UIPopupPanelManager::PlayPopup(popup, SILENTLY);
    world.Step();
    popup->Out();
    world.touch.PressKey(Key::Escape);
    // The closing popup swallows the key: neither it nor the screen below gets a 'b'. Otherwise an
    // impatient second press would close the screen underneath, too.
    EXPECT_EQ(screen->TakeCalls() + popup->TakeCalls(), "IIo");
    world.touch.Wait(1);
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(screen->TakeCalls(), "b");
    UIPopupPanelManager::PlayPopup(popup, SILENTLY);
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(popup->TakeCalls(), "ib");
}

TEST(Popups, OpenAboveAllOpenPopups) {
    ScreenWorld world;
    Ref<Sheet> waitPopup = world.AddSheet(), shopPopup = world.AddSheet(), thanksPopup = world.AddSheet();
    // Opens the wait popup twice around the shop, so that closing it takes entries from below and
    // above the shop. The next popup must still get a depth above the shop.
    for (const Ref<Sheet>& popup : {waitPopup, shopPopup, waitPopup}) UIPopupPanelManager::PlayPopup(popup, SILENTLY);
    waitPopup->OutNow();
    world.Step(3);
    UIPopupPanelManager::PlayPopup(thanksPopup, SILENTLY);
    EXPECT_TRUE(world.touch.Tap(thanksPopup->button));
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(thanksPopup->TakeCalls() + shopPopup->TakeCalls(), "IbI");
    // The list is the shop's highest layer, so comparing with the shop's own depth wouldn't be
    // enough.
    EXPECT_GT(thanksPopup->CalculatePanelDepth(), shopPopup->Host()->Find("list")->Get<DrawLayer>()->depth);
}

TEST(Popups, StayBelowNewNotices) {
    ScreenWorld world;
    const Ref<Sheet> shop = world.AddSheet();
    world.Screens().SetNoticeError(1);
    UIPopupPanelManager::PlayPopup(shop, SILENTLY);
    // The notice popup is still open below the shop. Refilling it must lift it to the top, or else
    // its button couldn't be reached.
    world.Screens().SetNoticeError(2);
    const Ref<PanelCommonPopup> notice = PrefabManager::Get<PanelCommonPopup>();
    EXPECT_EQ(UIPopupPanelManager::CurrentMainPopupPanel(), notice);
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.touch.Tap(notice->m_CenterOkBtn));
}

TEST(Popups, CloseWithTheBackKeyButFullScreensDoNot) {
    ScreenWorld world;
    // Uses the plain class because Sheet overrides OnBackButton merely to record the call, which
    // would hide the default behaviour tested here.
    const Ref<UIPopupPanel> plainPanel = Object::Create("plain", world.Root())->Add<UIPopupPanel>();
    for (const bool isPopup : {true, false}) {
        world.Screens().PlayPopup(plainPanel, {}, isPopup, SILENTLY);
        world.touch.PressKey(Key::Escape);
        world.Step(2);
        EXPECT_EQ(plainPanel->IsActive(), !isPopup);
    }
}

TEST(Popups, LeaveTheStackWhenClosed) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet("outAnimationName=PopupOut");
    const auto isSheetCurrent = [&] { return UIPopupPanelManager::CurrentMainPopupPanel() == sheet; };
    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
    sheet->Out();
    world.Step(2);
    // While the closing clip plays, the popup stays the current one. With isFirstOut, as below, it
    // leaves the stack in the next frame, although it is still visible until the clip ends.
    EXPECT_TRUE(isSheetCurrent());
    world.touch.Wait(1);
    EXPECT_FALSE(isSheetCurrent());
    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
    constexpr bool isFirstOut = true;
    sheet->Out(isFirstOut);
    world.Step();
    EXPECT_FALSE(isSheetCurrent());
    EXPECT_TRUE(sheet->IsActive());
    world.touch.Wait(1);

    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);  // now the list of open popups contains it twice
    EXPECT_EQ(sheet->CalculatePanelDepth(), 4);
    // One closing must remove both entries, or else a hidden popup would remain current.
    sheet->OutNow();
    world.Step();
    EXPECT_FALSE(isSheetCurrent());
    // An empty reference must be tolerated.
    UIPopupPanelManager::PlayPopup({}, WITH_SOUND);
}

TEST(Popups, ClosingTheTopmostLeavesTheScreensBelowOpen) {
    ScreenWorld world;
    Ref<Sheet> home = world.AddSheet(), bar = world.AddSheet(), shop = world.AddSheet(), popup = world.AddSheet();
    // The bar opens along with home, and the empty entry in the list is skipped.
    UIPopupPanelManager::Play(home, {bar, {}});
    UIPopupPanelManager::Play(shop);
    // Home is still open, so this only makes it the latest screen again, above the shop.
    UIPopupPanelManager::Play(home);
    UIPopupPanelManager::PlayPopup(popup, SILENTLY);
    world.Screens().ClosePopup();
    EXPECT_EQ(popup->TakeCalls(), "Io");
    EXPECT_TRUE(home->IsActive() && bar->IsActive() && shop->IsActive());
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(home->TakeCalls(), "Iib") << "the key must go to the screen that was opened last";
    // Closing home removes it entirely, although it was played twice. The key then goes to the
    // shop, not to a remaining entry of home.
    home->OutNow();
    world.Step();
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(shop->TakeCalls(), "Ib");
    // Also closes the bar, which was opened only as a companion of home.
    world.Screens().CloseAll();
    EXPECT_FALSE(bar->IsActive() || shop->IsActive());
}

TEST(ScreenRegistry, CreatesOneScreenPerClass) {
    ScreenWorld world;
    EXPECT_FALSE(PrefabManager::Get<Sheet>()) << "a screen without a layout must not be created";
    Ref<UIPopupPanel> waitPopup = PrefabManager::Instance().FindOrCreate(*Type::Find("PanelWaitPopup"), {});
    ASSERT_TRUE(waitPopup);
    EXPECT_FALSE(waitPopup->IsActive());
    EXPECT_EQ(waitPopup->Host()->Parent(), world.Root());
    // The existing screen of the class is returned even if another layout name is given, so the
    // name matters only for the first creation.
    EXPECT_EQ(PrefabManager::Instance().FindOrCreate(*Type::Find("PanelWaitPopup"), "PanelCommonPopup"), waitPopup);
    EXPECT_NE(PrefabManager::Instance().FindOrCreate(*Type::Find("PanelCommonPopup"), {}), waitPopup);
    // The base class has no layout, and an existing screen of a derived class must not be returned
    // in its place.
    EXPECT_FALSE(PrefabManager::Instance().FindOrCreate(*Type::Find("UIPopupPanel"), {}));
}

TEST(ScreenRegistry, FindsVisibleScreensWithoutCreatingOthers) {
    ScreenWorld world;
    const int oldScreenCount = world.Root()->Count();
    EXPECT_FALSE(PrefabManager::Shown<PanelWaitPopup>());
    // Asking whether a screen is visible must not create it as Get does. After the stop below, the
    // popup still exists but is hidden, so Shown returns nothing again.
    EXPECT_EQ(world.Root()->Count(), oldScreenCount);
    world.Screens().PlayWaitPopup("");
    EXPECT_TRUE(PrefabManager::Shown<PanelWaitPopup>());
    world.Screens().StopWaitPopup();
    EXPECT_FALSE(PrefabManager::Shown<PanelWaitPopup>());
}

TEST(TouchDefence, EndsWhenTheBlockingScreenCloses) {
    ScreenWorld world;
    Ref<Sheet> screen = world.AddSheet();
    UIPopupPanelManager::Play(screen);
    // Ties the block to this screen, so that nobody has to call CloseTouchDefence: it lasts while
    // the screen is open and ends by itself once the screen has closed.
    world.Screens().BlockTouches(screen);
    world.Step(3);
    EXPECT_FALSE(world.touch.Tap(screen->button));
    screen->Out();
    world.Step(3);
    EXPECT_FALSE(world.Screens().IsTouchDefence());
}

TEST(TouchDefence, BlocksTheBackKeyLikeTouches) {
    ScreenWorld world;
    Ref<Sheet> firstSheet = world.AddSheet("", 11), secondSheet = world.AddSheet("", 11);
    UIPopupPanelManager::PlayPopup(firstSheet, SILENTLY);
    world.Screens().OpenTouchDefence();
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(firstSheet->TakeCalls(), "I");
    UIPopupPanelManager::PlayPopup(secondSheet, SILENTLY);
    world.touch.PressKey(Key::Escape);
    // A popup that opens above the overlay gets the key, just as it gets touches, while the one
    // below it got only its opening call.
    EXPECT_EQ(secondSheet->TakeCalls(), "Ib");
}
