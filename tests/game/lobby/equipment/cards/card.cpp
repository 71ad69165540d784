// The card of one item, and its buttons.
#include "cards_world.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/items.h"
#include "ui/texts.h"

// Opens the item card in its different states and checks its buttons, texts, requests and level-up
// animation. OpenCard and OpenOffer set popup and card together, and the text helpers then read
// whatever that card shows at the moment. The tests play the server: they deliver the changed item
// first and the acknowledgement after it, because the acknowledgement starts the animation or
// closes the card, and the item holds the new level and count. Several tests close the card while
// an answer or animation is pending, since a block on touches or an old animation must not outlive
// it.
struct ItemCard : CardsWorld {
    Ref<PanelEquipPopup> popup;
    Ref<UIPanelEquip> card;
    void OpenCard(int32_t id, int32_t level, EEquipSlot slot) {
        popup = Open<PanelEquipPopup>(id, level, slot);
        ASSERT_TRUE(popup);
        card = popup->m_uiPanelEquip;
    }
    // Opens the same popup as a daily offer. boughtCount is the number already bought that day:
    // with 1, the next request carries TryCount 2, and with 3 nothing is left to buy.
    void OpenOffer(int32_t id, EEquipType type, int32_t boughtCount) {
        popup = Open<PanelEquipPopup>(id, 1, EEquipSlot::None, true, type, boughtCount);
        ASSERT_TRUE(popup);
        card = popup->m_uiPanelEquip;
    }
    // A hidden lock gives an empty text, whatever its label still contains, so a stale label
    // cannot pass for a shown one.
    std::string LockText() { return card->objLeftLock->IsActive() ? card->labelLeftLock->text : ""; }
    // Returns the names of the visible buttons.
    std::string ButtonNames() {
        std::string visibleButtons;
        // The names are joined by single spaces in the order of this list, not by position on the
        // screen. Expected texts must keep that order, such as "equip few many".
        for (const auto& [name, button] :
             {std::pair("equip", card->m_btnEquip), std::pair("limited", card->BtnEquipLimited),
              std::pair("upgrade", card->m_btnUpgrade), std::pair("ok", card->BtnConfirm),
              std::pair("buy", card->NoConsumableBuy.Btn), std::pair("few", card->ConsumableBuy_1.Btn),
              std::pair("many", card->ConsumableBuy_2.Btn)})
            if (button->IsActive()) visibleButtons += std::string(visibleButtons.empty() ? "" : " ") + name;
        return visibleButtons;
    }
    std::string StatText(int row) {
        // Rows are found by a name of three digits, so row 0 is the object "000".
        const Ref<Object> object = card->m_contentRoot->Host()->Find(Format("{0:000}", row));
        const Ref<UIEquipStatNormalInfo> stat =
            object ? object->Get<UIEquipStatNormalInfo>() : Ref<UIEquipStatNormalInfo>();
        // A missing or hidden row gives "-". stat is set only if object is, so testing stat first
        // keeps the second test from using an empty object.
        if (!stat || !object->IsActive()) return "-";
        // The value of the next level follows after " > " only if the row shows an upgrade.
        return stat->statName->text + " " + stat->statValue->text +
               (stat->objUpgrade->IsActive() ? " > " + stat->labelUpgrade->text : "");
    }
};

TEST_F(ItemCard, ShowsEachStateOfAnItem) {
    struct Case {
        const char* name;
        CEquipInfo item;
        // The slot the card is opened for. The slot the item currently occupies is item.Slot,
        // which may be None.
        EEquipSlot slot;
        const char *shownButtons, *lockText;
    };
    const EEquipSlot mainSlot = EEquipSlot::Weapon1, thrownSlot = EEquipSlot::ThrowWeapon;
    // The last two arguments of Weapon are level and card count. A level 3 shotgun needs 4 cards,
    // so 10 allow the upgrade and 1 leaves 3 missing. A level 5 crossbow needs 7, so 3 leave 4
    // missing. At level 10, even 700 cards bring neither an upgrade button nor a lock text.
    const Case cases[] = {
        {"ready", Weapon(SHOTGUN, EEquipSlot::None, 3, 10), mainSlot, "equip upgrade", ""},
        {"collecting", Weapon(SHOTGUN, EEquipSlot::None, 3, 1), mainSlot, "equip", "Cards needed to upgrade: 3"},
        {"top", Weapon(SHOTGUN, EEquipSlot::None, 10, 700), mainSlot, "equip", ""},
        {"equipped", Weapon(CROSSBOW, EEquipSlot::Weapon1, 5, 3), mainSlot, "equip", "Cards needed to upgrade: 4"},
        {"stock", Weapon(GRENADE, EEquipSlot::ThrowWeapon, 1, 20), thrownSlot, "equip few many", ""},
        {"stock-none", Weapon(GRENADE, EEquipSlot::None, 1, 0), thrownSlot, "few many", ""},
        {"not-owned", {.ID = REX_VEHICLE, .Level = 1}, EEquipSlot::Vehicle, "ok", "Found from arena 4 on"},
        {"stock-locked", {.ID = GRENADE_LARGE, .Level = 1}, thrownSlot, "ok", "Found from arena 3 on"}};
    for (const Case& test : cases) {
        // Items without a type are not delivered, so the player does not own them and the card can
        // only name the arena where they are found.
        if (test.item.Type != EEquipType::None) DeliverItem(test.item);
        OpenCard(test.item.ID, test.item.Level, test.slot);
        TakePicture(std::string("card-") + test.name);
        EXPECT_EQ(ButtonNames(), test.shownButtons) << test.name;
        EXPECT_EQ(LockText(), test.lockText) << test.name;
        // Each case closes its card, so the next one starts without an open popup.
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
        EXPECT_FALSE(popup->IsActive()) << test.name;
    }
}

TEST_F(ItemCard, ShowsNoPictureOfTheLastItemWhileAModelLoads) {
    // The second item matters most: by then the popup has already shown the picture of the first,
    // which must stay hidden during loading.
    for (const int32_t id : {CROSSBOW, REX_VEHICLE}) {
        // The checks follow directly after Init, before WaitForModels gives the model time to
        // arrive.
        OpenPopup<PanelEquipPopup>([=](PanelEquipPopup& opened) { opened.Init(id, 1, EEquipSlot::None); });
        const Ref<PanelEquipPopup> openedPopup = PrefabManager::Get<PanelEquipPopup>();
        EXPECT_TRUE(openedPopup->objLoading->IsActive()) << id;
        EXPECT_FALSE(openedPopup->m_uiPanelEquip->spIcon->Host()->IsActive()) << id;
        WaitForModels(*home.world);
        home.Run(0.5f);
        EXPECT_FALSE(openedPopup->objLoading->IsActive()) << id;
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
    }
}

TEST_F(ItemCard, ShowsStatsOfThisAndTheNextLevel) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    EXPECT_EQ(StatText(0), "All 7 hits " + Attack(SHOTGUN, 3, 7) + " > " + Attack(SHOTGUN, 4, 7));
    // Only the attack improves with the next level, so the remaining rows have no " > " part.
    EXPECT_EQ(StatText(1), "Attack every 1.8 s");
    EXPECT_EQ(StatText(2), "Reload 1.3 s");
    EXPECT_EQ(StatText(3), "Magazine 1");
    // The player owns 400 cards and needs 4 for the next level.
    EXPECT_EQ(card->m_cardAmount->text, "400/4");
    EXPECT_EQ(card->m_upgradePrice->text, "150");
}

TEST_F(ItemCard, ShowsTheLevelUpAnimationAndBlocksTouchesMeanwhile) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    TakePicture("levelup-0");
    EXPECT_TRUE(home.touch.Tap(card->m_btnUpgrade));
    EXPECT_FALSE(home.touch.Tap(card->m_btnUpgrade)) << "the button must be blocked until the answer arrives";
    // Escape must not close the card either while the answer is pending.
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    ASSERT_EQ(home.Take<CPData_LevelUpEquipReq>().size(), 1u);

    bool isShopNotified = false;
    // The callback refers to a local variable, so it is removed again below, before that variable
    // goes out of scope.
    ShopManager::Instance().onEquipItemRefresh = {nullptr, [&] { isShopNotified = true; }};
    // The upgrade uses up 4 of the 400 cards, which leaves 396 at level 4. The item comes before
    // the acknowledgement, so the animation has new values to run towards.
    DeliverItem(Weapon(SHOTGUN, EEquipSlot::None, 4, 396));
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    ShopManager::Instance().onEquipItemRefresh = {};
    EXPECT_TRUE(isShopNotified);
    home.Run(0.3f);
    TakePicture("levelup-1");
    EXPECT_FALSE(AreTouchesAccepted());
    home.Run(0.7f);
    TakePicture("levelup-2");
    // One second after the answer, the card count is already moving away from its old value.
    // Escape still has no effect.
    EXPECT_NE(card->m_cardAmount->text, "400/4");
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    home.Run(0.45f);
    TakePicture("levelup-3");
    // After 1.45 seconds the count and the level are new, but the 4 after the slash is still the
    // need of level 3. It changes to 5 only once the player leaves the level-up view.
    EXPECT_EQ(card->m_cardAmount->text, "396/4");
    EXPECT_EQ(card->labelEquipLevel->text, "4");
    home.Run(0.5f);
    TakePicture("levelup-4");
    home.Run(1);
    TakePicture("levelup-5");
    // Touches work again after about 3 seconds, but the card stays in the level-up view until the
    // player taps BtnLevelUpOut. Until then, the attack is shown without a next level.
    EXPECT_TRUE(AreTouchesAccepted());
    EXPECT_EQ(StatText(0), "All 7 hits " + Attack(SHOTGUN, 4, 7));
    EXPECT_TRUE(home.touch.Tap(card->BtnLevelUpOut));
    home.Run(1);
    TakePicture("levelup-6");
    EXPECT_FALSE(card->IsRuning());
    EXPECT_EQ(card->m_cardAmount->text, "396/5");
    EXPECT_EQ(ButtonNames(), "equip upgrade");
}

TEST_F(ItemCard, ClosingDuringLevelUpUnblocksTouches) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    home.touch.Tap(card->m_btnUpgrade);
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    home.Run(0.3f);
    // Escape is ignored during the animation, so the popup is closed directly through its manager.
    UIPopupPanelManager::Instance().ClosePopup();
    home.Run(0.1f);
    EXPECT_TRUE(AreTouchesAccepted());
    DeliverItem(Weapon(SHOTGUN, EEquipSlot::None, 4, 396));
    OpenCard(SHOTGUN, 4, EEquipSlot::Weapon1);
    // Three seconds cover the whole length of the old animation, so any leftover part of it would
    // show up in the checks below.
    home.Run(3);
    EXPECT_EQ(ButtonNames(), "equip upgrade");
    EXPECT_EQ(card->m_cardAmount->text, "396/5") << "the old level-up must not continue";
    EXPECT_TRUE(home.touch.Tap(card->m_btnUpgrade));
}

TEST_F(ItemCard, IgnoresAnswerAfterClosing) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    home.touch.Tap(card->m_btnUpgrade);
    UIPopupPanelManager::Instance().ClosePopup();
    // The refusal arrives when the card is already gone. It must neither open a notice nor leave
    // touches blocked.
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::NOT_ENOUGH_GOLD, .EquipID = SHOTGUN});
    home.Run(0.1f);
    EXPECT_TRUE(AreTouchesAccepted());
    EXPECT_FALSE(IsShown<PanelCommonPopup>());
    OpenCard(CROSSBOW, 5, EEquipSlot::Weapon1);
    // The pending state of the shotgun must not carry over to the next item shown by the card.
    EXPECT_FALSE(card->IsRuning());
}

TEST_F(ItemCard, EquipsItemOrShowsRefusal) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    EXPECT_EQ(card->labelBtnEquip->text, "Equip");
    EXPECT_TRUE(home.touch.Tap(card->m_btnEquip));
    const auto requests = home.Take<CPData_AttachEquipReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].EquipID, SHOTGUN);
    EXPECT_EQ(requests[0].Slot, EEquipSlot::Weapon1);
    home.Deliver(CPData_AttachEquipAck{.ErrorCode = EErrorCode::NOT_ENOUGH_GOLD});
    home.Run(0.5f);
    EXPECT_TRUE(IsShown<PanelCommonPopup>()) << "every error code must open a notice";
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    // The refusal left the card open and freed the button, so the player can try again.
    EXPECT_TRUE(home.touch.Tap(card->m_btnEquip));
    home.Deliver(CPData_AttachEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = SHOTGUN});
    EXPECT_FALSE(popup->IsActive());

    OpenCard(CROSSBOW, 5, EEquipSlot::Weapon1);
    EXPECT_EQ(card->labelBtnEquip->text, "In use");
    // Drops the request of the second tap above. Otherwise the check for an empty list would find
    // it.
    home.Take<CPData_AttachEquipReq>();
    // The crossbow is already in this slot, so the button just closes the card and sends nothing.
    EXPECT_TRUE(home.touch.Tap(card->m_btnEquip));
    home.Run(0.5f);
    EXPECT_TRUE(home.Take<CPData_AttachEquipReq>().empty());
    EXPECT_FALSE(popup->IsActive());
}

TEST_F(ItemCard, SellsPacksOfThrownWeapons) {
    const auto newItemCount = [this] {
        // A hidden badge counts as 0, and its label is not parsed, as it need not hold a number
        // then.
        return home.menu->objNewEquipBadge->IsActive() ? std::stoi(home.menu->labelNewEquipBadge->text) : 0;
    };
    const int oldNewItemCount = newItemCount();
    OpenCard(GRENADE, 1, EEquipSlot::ThrowWeapon);
    EXPECT_EQ(card->labelConsumableNum->text, "x20");
    EXPECT_EQ(card->ConsumableBuy_2.labelIconCost->text, "250");
    EXPECT_TRUE(home.touch.Tap(card->ConsumableBuy_2.Btn));
    // One purchase blocks the other pack too until the answer arrives.
    EXPECT_FALSE(home.touch.Tap(card->ConsumableBuy_1.Btn));
    const auto requests = home.Take<CPData_BuyWeaponReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].BuyCount, 50);
    // The count is the new total and not an addition: the card shows x1070 and not 20 more. It is
    // written without a thousands separator.
    DeliverItem(Weapon(GRENADE, EEquipSlot::ThrowWeapon, 1, 1070));
    home.Deliver(CPData_BuyWeaponAck{.Result = EErrorCode::SUCCESS});
    home.Run(0.5f);
    EXPECT_TRUE(IsShown<PanelCommonPopup>());
    EXPECT_EQ(card->labelConsumableNum->text, "x1070");
    EXPECT_EQ(newItemCount(), oldNewItemCount - 1) << "the menu's badge must not count the item any longer";
}

TEST_F(ItemCard, OnlyEquipsLimitedThrownWeapons) {
    DeliverItem(Weapon(CHAIN_GRENADE, EEquipSlot::None, 1, 5));
    OpenCard(CHAIN_GRENADE, 1, EEquipSlot::ThrowWeapon);
    TakePicture("card-limited");
    EXPECT_FALSE(card->ConsumableBuy_1.Btn->IsActive()) << "only chests contain it";
    // Such an item has its own equip button, which sends the same request as the usual one.
    EXPECT_TRUE(home.touch.Tap(card->BtnEquipLimited));
    EXPECT_EQ(home.Take<CPData_AttachEquipReq>().size(), 1u);
}

TEST_F(ItemCard, SellsDailyOffers) {
    OpenOffer(REX_VEHICLE, EEquipType::Vehicle, 0);
    TakePicture("card-offer-new");
    EXPECT_EQ(ButtonNames(), "buy");
    // With the extra 50 %, a base price of 200 becomes 300.
    EXPECT_EQ(card->NoConsumableBuy.labelIconCost->text, "300") << "new items must cost 50 % more";
    OpenOffer(SHOTGUN, EEquipType::Weapon, 1);
    TakePicture("card-offer");
    EXPECT_EQ(ButtonNames(), "upgrade buy");
    EXPECT_EQ(card->NoConsumableBuy.labelIconCost->text, "75");
    EXPECT_TRUE(home.touch.Tap(card->NoConsumableBuy.Btn));
    const auto requests = home.Take<CPData_BuyEquipReq>();
    ASSERT_EQ(requests.size(), 1u);
    // TryCount is one more than the number already bought, so 1 becomes 2.
    EXPECT_EQ(requests[0].TryCount, 2);
    home.Deliver(CPData_BuyEquipAck{.Result = EErrorCode::NOT_ENOUGH_GOLD});
    home.Run(0.5f);
    // A refused purchase closes the card and leaves only the notice, whereas a refused equip keeps
    // the card open.
    EXPECT_FALSE(popup->IsActive());
    EXPECT_TRUE(IsShown<PanelCommonPopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    OpenOffer(SHOTGUN, EEquipType::Weapon, 2);
    EXPECT_EQ(ButtonNames(), "upgrade buy") << "the day's last item must still be on sale";
    // Three purchases are the limit for a day. From then on "ok" takes the place of "buy", while
    // the upgrade stays available.
    OpenOffer(SHOTGUN, EEquipType::Weapon, 3);
    EXPECT_EQ(ButtonNames(), "upgrade ok") << "nothing must be on sale after the day's last item";
}

TEST_F(ItemCard, UpgradeAlsoUpdatesTheInventoryBehindIt) {
    DeliverItem({.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::None, .Level = 5, .Count = 12});
    // The vehicle has to be equipped because the test opens its card through the slot for equipped
    // items. Its single card is enough for the upgrade and is used up by it, hence the count of 0
    // below.
    DeliverItem({.ID = REX_VEHICLE, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 2, .Count = 1});
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
    home.Run(0.5f);
    const Ref<PanelEquip> inventory = PrefabManager::Shown<PanelEquip>();
    ASSERT_TRUE(inventory);
    const Ref<UIOutgameEquipSlot> equippedCell = inventory->m_uiEquippedEquipmentSlot[6];
    for (int tap = 0; tap < 2; ++tap) {  // the first tap selects the slot
        EXPECT_TRUE(home.touch.Tap(equippedCell->BtnSlot));
        home.Run(0.5f);
    }
    popup = PrefabManager::Shown<PanelEquipPopup>();
    ASSERT_TRUE(popup);
    TakePicture("card-inventory");

    const UIPanelEquip& shownCard = *popup->m_uiPanelEquip;
    EXPECT_TRUE(home.touch.Tap(shownCard.m_btnUpgrade));
    DeliverItem({.ID = REX_VEHICLE, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 3, .Count = 0});
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::SUCCESS, .EquipID = REX_VEHICLE});
    // The time covers the animation, after which the card waits for the tap on BtnLevelUpOut.
    home.Run(3);
    TakePicture("levelup-inventory");
    const UIOutgameEquipSlot::SlotEquipInfo& listedItem =
        inventory->m_uiEquipCategory->GetCategorySlot(EEquipSlot::Vehicle, REX_VEHICLE)->UISlotEquipInfo;
    // The same item is visible in three places: on the card, in the inventory's list and in the
    // equipped slot. One upgrade must reach them all without reopening the inventory.
    EXPECT_EQ(shownCard.labelEquipLevel->text, "3");
    EXPECT_EQ(listedItem.labelLevel->text, "3");
    EXPECT_EQ(equippedCell->UISlotEquipInfo.labelLevel->text, "3");
    EXPECT_EQ(listedItem.labelAmount->text, shownCard.m_cardAmount->text);
    EXPECT_TRUE(home.touch.Tap(shownCard.BtnLevelUpOut));
    home.Run(1);
    EXPECT_EQ(popup->m_uiPanelEquip->labelBtnEquip->text, "In use");
    EXPECT_TRUE(home.touch.Tap(popup->m_btnOk));
    EXPECT_FALSE(popup->IsActive());
}

TEST_F(ItemCard, ClosesWithATapNextToIt) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    // The point must lie outside the card, or the taps would not count as taps next to it.
    const Vector2 outsidePoint(100, 300);
    home.touch.Tap(card->m_btnUpgrade);
    const auto tapOutside = [&] {
        home.touch.Touch(outsidePoint);
        home.Run(0.1f);
        home.touch.Release();
        home.Run(0.5f);
    };
    tapOutside();
    EXPECT_TRUE(popup->IsActive()) << "the card must stay open until the answer arrives";
    // Even an error ends the waiting. The card stays open under the notice, and from then on a tap
    // next to it closes it.
    home.Deliver(CPData_LevelUpEquipAck{.ErrorCode = EErrorCode::EQUIP_MAX_LEVEL, .EquipID = SHOTGUN});
    home.Run(0.5f);
    home.touch.PressKey(Key::Escape);  // closes the notice
    home.Run(0.5f);
    EXPECT_TRUE(popup->IsActive());
    tapOutside();
    EXPECT_FALSE(popup->IsActive());
}

TEST_F(ItemCard, ClosingDuringPurchaseUnblocksTouches) {
    OpenOffer(SHOTGUN, EEquipType::Weapon, 1);
    home.touch.Tap(card->NoConsumableBuy.Btn);
    home.touch.PressKey(Key::Escape);
    UIPopupPanelManager::Instance().ClosePopup();
    // The late success meets a closed card. It must not open the card again or keep touches
    // blocked.
    home.Deliver(CPData_BuyEquipAck{.Result = EErrorCode::SUCCESS});
    home.Run(0.5f);
    EXPECT_TRUE(AreTouchesAccepted());
    EXPECT_FALSE(popup->IsActive());
    OpenOffer(SHOTGUN, EEquipType::Weapon, 1);
    EXPECT_TRUE(home.touch.Tap(card->NoConsumableBuy.Btn));
}

TEST_F(ItemCard, FollowsTheLanguage) {
    OpenCard(GRENADE_LARGE, 1, EEquipSlot::ThrowWeapon);
    // The language changes while the card is open, so the picture shows whether its texts are
    // replaced in place.
    Texts::SetLanguage("German");
    home.Run(0.1f);
    TakePicture("card-german-locked");
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    TakePicture("card-german");
    EXPECT_EQ(card->labelBtnEquip->text, "Mitnehmen");
    // The language is set globally and the other tests compare English texts, so it has to be
    // switched back.
    Texts::SetLanguage("English");
}
