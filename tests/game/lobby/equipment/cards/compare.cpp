// The comparison of an item with the equipped one, and level-ups there.
#include "cards_world.h"
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/cards/panel_equip_upgrade.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/items.h"
#include "ui/texts.h"

// Opens the comparison of an item with the one in a slot and checks its texts, its buttons and the
// level-up popup that it leads to. An action takes two steps: a tap sends a request, then the test
// delivers the server's answer and the popup reacts. Where a successful purchase or level-up
// changes the item in these tests, the item is delivered before the answer, so the new numbers are
// known when the popup reacts.
struct ItemComparison : CardsWorld {
    Ref<PanelEquipComparePopup> popup;
    void OpenComparison(int32_t id, int32_t level, EEquipSlot slot) {
        popup = Open<PanelEquipComparePopup>(id, level, slot);
        // A failed ASSERT leaves only this helper. The test that called it goes on with an empty
        // popup.
        ASSERT_TRUE(popup);
    }
    using Stats = UIEquipCompareStat::Stats;
    // Makes rows with equal contents, to fill a table to a given length. UpgradeValue differs from
    // Value and isn't 0, so each row has a gain to show.
    static Stats MakeStats(size_t count, const std::string& name) {
        return Stats(count, {.IconName = name, .ValueType = "1", .Value = 1234, .UpgradeValue = 1300});
    }
};

TEST_F(ItemComparison, ShowsStatsSideBySide) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    TakePicture("compare");
    ASSERT_TRUE(popup->uiEquipCompareStat_C->Host()->IsActive());
    const UIEquipCompareStatInfo& attack = *popup->uiEquipCompareStat_C->listStatInfo[0];
    // The two sides name their attack differently here, so the label that they share stays empty.
    // The second row has the same name on both sides and uses the shared label instead.
    EXPECT_EQ(attack.labelCommmonStat->text, "");
    EXPECT_EQ(attack.uiEquiped.statName->text, "Attack");
    EXPECT_EQ(attack.uiEquipCompare.statName->text, "All 7 hits");
    EXPECT_EQ(attack.uiEquiped.statValue->text, Attack(CROSSBOW, 5));
    // The shotgun's value is the sum of 7 hits at level 3. Its upgrade text is the full sum at
    // level 4, not the difference between the levels.
    EXPECT_EQ(attack.uiEquipCompare.statValue->text, Attack(SHOTGUN, 3, 7));
    EXPECT_EQ(attack.uiEquipCompare.labelUpgrade->text, Attack(SHOTGUN, 4, 7));
    EXPECT_FALSE(attack.uiEquiped.labelUpgrade->Host()->IsActive());
    EXPECT_EQ(popup->uiEquipCompareStat_C->listStatInfo[1]->labelCommmonStat->text, "Attack every");
}

TEST_F(ItemComparison, LeavesOutStatsThatAnItemLacks) {
    OpenComparison(AXE, 3, EEquipSlot::Weapon1);
    // The equipped crossbow has a magazine and the axe has none. The row stays for the crossbow's
    // sake, and the axe's side must be blank rather than show 0.
    const UIEquipCompareStatInfo& lastRow = *popup->uiEquipCompareStat_C->listStatInfo[3];
    EXPECT_EQ(lastRow.uiEquiped.statName->text, "Magazine");
    EXPECT_EQ(lastRow.uiEquiped.statValue->text, "8");
    EXPECT_EQ(lastRow.uiEquipCompare.statName->text, "");
    EXPECT_EQ(lastRow.uiEquipCompare.statValue->text, "");
}

TEST_F(ItemComparison, LongTablesHaveSmallerRows) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    // The popup has three tables, and opening it for the shotgun shows C. The test hides C itself
    // before it fills B and later A, so that no two tables overlap in the pictures.
    Show(popup->uiEquipCompareStat_C, false);
    Show(popup->uiEquipCompareStat_B);
    // With 7 stats against 5, the last two rows have a value on one side only.
    popup->uiEquipCompareStat_B->Set(MakeStats(7, "StatDelay"), MakeStats(5, "StatDelay"), 7);
    TakePicture("compare-7");
    Show(popup->uiEquipCompareStat_B, false);
    Show(popup->uiEquipCompareStat_A);
    popup->uiEquipCompareStat_A->Set(MakeStats(12, "StatDelay"), MakeStats(12, "StatReload"), 12);
    TakePicture("compare-12");
    EXPECT_TRUE(popup->uiEquipCompareStat_A->listStatInfo[11]->Host()->IsActive());
}

TEST_F(ItemComparison, EmptySlotLooksEmpty) {
    // The fixture gives the player no helmet, so the equipped side has nothing to show.
    OpenComparison(VIKING_HELMET, 1, EEquipSlot::Helmet);
    TakePicture("compare-empty");
    EXPECT_TRUE(popup->uiEquiped->objEmpty->IsActive());
    EXPECT_FALSE(popup->uiEquiped->BtnEquiped->IsActive());
    EXPECT_EQ(popup->uiEquipCompare->labelLock->text, "Found from arena 1 on");
    home.touch.PressKey(Key::Escape);
    // The second opening has a crossbow to compare with, so the empty look of the first one must
    // be gone.
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    EXPECT_FALSE(popup->uiEquiped->objEmpty->IsActive());
}

TEST_F(ItemComparison, EquipsTheNewItem) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    EXPECT_TRUE(home.touch.Tap(popup->uiEquipCompare->BtnEquip));
    // Escape comes between the request and its answer, when the popup must ignore it. The answer
    // closes the popup without another tap.
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive()) << "the card must stay open until the answer arrives";
    const auto requests = home.Take<CPData_AttachEquipReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].Slot, EEquipSlot::Weapon1);
    home.Deliver(CPData_AttachEquipAck{.ErrorCode = EErrorCode::SUCCESS});
    EXPECT_FALSE(popup->IsActive());
    EXPECT_TRUE(AreTouchesAccepted());
}

TEST_F(ItemComparison, LevelUpOpensItsOwnPopup) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    EXPECT_TRUE(home.touch.Tap(popup->uiEquipCompare->BtnLevelUp));
    // Level 3 to 4 costs 4 cards, so 400 become 396. The player already owns the new item when the
    // answer opens the upgrade popup, yet that popup must begin with the old "400/4" and count
    // down.
    DeliverItem(Weapon(SHOTGUN, EEquipSlot::None, 4, 396));
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    home.Run(0.2f);
    const Ref<PanelEquipUpgrade> upgradePopup = PrefabManager::Shown<PanelEquipUpgrade>();
    ASSERT_TRUE(upgradePopup);
    EXPECT_EQ(upgradePopup->labelLevelCardAmount->text, "400/4");
    home.touch.PressKey(Key::Escape);
    // Escape must not cut the animation short. The new numbers are checked 1.9 seconds after the
    // answer, and the tap that closes the popup comes a second later.
    EXPECT_TRUE(upgradePopup->IsActive());
    home.Run(0.9f);
    TakePicture("upgrade-1");
    home.Run(0.8f);
    TakePicture("upgrade-2");
    EXPECT_EQ(upgradePopup->labelLevelCardAmount->text, "396/4");
    EXPECT_EQ(upgradePopup->labelEquipLevel->text, "4");
    home.Run(1);
    TakePicture("upgrade-3");
    EXPECT_TRUE(home.touch.Tap(upgradePopup->BtnLevelUpOut));
    home.Run(0.1f);
    EXPECT_FALSE(upgradePopup->IsActive());
    EXPECT_EQ(popup->uiEquipCompare->labelEquipLevel->text, "4");
    // The comparison below must have followed the level-up: level 4 needs 5 cards for the next
    // step, and 396 are left.
    EXPECT_EQ(popup->uiEquipCompare->labelLevelCardAmount->text, "396/5");
    EXPECT_TRUE(AreTouchesAccepted());
}

TEST_F(ItemComparison, ClosingDuringLevelUpUnblocksTouches) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    home.touch.Tap(popup->uiEquipCompare->BtnLevelUp);
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    home.Run(0.5f);
    EXPECT_FALSE(AreTouchesAccepted());
    // Touches are blocked during the animation, so the test closes the popup through the manager.
    // The block must end with it, or the player could tap nothing any more.
    UIPopupPanelManager::Instance().ClosePopup();
    home.Run(0.1f);
    EXPECT_TRUE(AreTouchesAccepted());
    EXPECT_FALSE(IsShown<PanelEquipUpgrade>());
}

TEST_F(ItemComparison, IgnoresAnswerAfterClosing) {
    OpenComparison(SHOTGUN, 3, EEquipSlot::Weapon1);
    home.touch.Tap(popup->uiEquipCompare->BtnLevelUp);
    // Here the popup closes before the answer comes. The late answer must neither open the upgrade
    // popup nor block touches.
    UIPopupPanelManager::Instance().ClosePopup();
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    home.Run(0.5f);
    EXPECT_TRUE(AreTouchesAccepted());
    EXPECT_FALSE(IsShown<PanelEquipUpgrade>());
}

TEST_F(ItemComparison, SellsPacksOfTheNewItem) {
    OpenComparison(TOMATO_GRENADE, 1, EEquipSlot::ThrowWeapon);
    TakePicture("compare-stock");
    EXPECT_EQ(popup->uiEquipCompare->labelLock->text, "Buy some first");
    EXPECT_TRUE(home.touch.Tap(popup->uiEquipCompare->ConsumableBuy_1.Btn));
    const auto requests = home.Take<CPData_BuyWeaponReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].WeaponID, TOMATO_GRENADE);
    // The first purchase fails and must bring up a message. After Escape the same button must work
    // again, which the second tap shows.
    home.Deliver(CPData_BuyWeaponAck{.Result = EErrorCode::EQUIP_NOT_FOUND_EQUIP});
    home.Run(0.5f);
    EXPECT_TRUE(IsShown<PanelCommonPopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    home.touch.Tap(popup->uiEquipCompare->ConsumableBuy_1.Btn);
    // The pack of 10 arrives before the answer. With pieces in stock, the item can be equipped.
    DeliverItem(Weapon(TOMATO_GRENADE, EEquipSlot::None, 1, 10));
    home.Deliver(CPData_BuyWeaponAck{.Result = EErrorCode::SUCCESS});
    EXPECT_EQ(popup->uiEquipCompare->labelConsumableNum->text, "x10");
    EXPECT_TRUE(popup->uiEquipCompare->BtnEquip->IsActive());
}

TEST_F(ItemComparison, FitsTheLongestWordsAndNumbers) {
    DeliverItem({.ID = REX_VEHICLE, .Type = EEquipType::Vehicle, .Level = 9, .Count = 6000});
    Texts::SetLanguage("German");
    OpenComparison(REX_VEHICLE, 9, EEquipSlot::Vehicle);
    TakePicture("compare-german");
    // The level-up runs in German too, with pictures 1.2, 1.5 and 3.5 seconds after the answer. By
    // then Escape closes the upgrade popup.
    home.touch.Tap(popup->uiEquipCompare->BtnLevelUp);
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = REX_VEHICLE});
    home.Run(1.2f);
    TakePicture("upgrade-german-1");
    home.Run(0.3f);
    TakePicture("upgrade-german-2");
    home.Run(2);
    TakePicture("upgrade-german-3");
    home.touch.PressKey(Key::Escape);
    EXPECT_FALSE(IsShown<PanelEquipUpgrade>());
    OpenComparison(GRENADE_LARGE, 1, EEquipSlot::ThrowWeapon);
    TakePicture("compare-german-stock");
    // The comparison is still open when the language changes back, so its lock text must follow
    // without a new opening.
    Texts::SetLanguage("English");
    EXPECT_EQ(popup->uiEquipCompare->labelLock->text, "Found from arena 3 on");
}
