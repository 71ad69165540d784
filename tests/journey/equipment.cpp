// Upgrades, buys and equips items on their cards and in the comparison popup, against the practice server.
#include "game/battle/rider/helm.h"
#include "game/battle/weapons/weapon.h"
#include "game/kit/items.h"
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/equipment/cards/panel_equip_upgrade.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/items.h"
#include "tests/game/models.h"
#include "tests/journey/lobby_journey.h"

namespace {

// Takes the lobby's item popups through upgrades, purchases and equipping by tapping their
// buttons, and compares labels, money and slots with what the tables and earlier taps lead to
// expect. A test first changes the account, then opens the lobby, and only then opens cards,
// because the helpers read the item's level and slot from the logged-in EquipmentManager. The
// loops run in one lobby session, so money spent and items worn carry over from one item to the
// next. Each round therefore ends by waiting until its popup is gone or its closing tap has taken
// effect.
class EquipmentJourney : public LobbyJourney {
protected:
    static constexpr int64_t CARD_COUNT = 700, START_MONEY = 9'000'000;
    // The manager is a singleton that outlives a test, so items left by an earlier test in the
    // same process are cleared before the login.
    EquipmentJourney() { EquipmentManager::Instance().Clear(); }
    ~EquipmentJourney() override { AssetManager::Reset(); }
    // The change is written to the account while the server is down, so the client gets it with
    // its login.
    void OpenLobbyWith(const std::function<void(Practice::Account&)>& change) {
        PreparePlayer(change);
        OpenLobby();
    }
    // The player owns every item, and enough cards and gold to upgrade each.
    void OpenLobbyRich() {
        OpenLobbyWith([](Practice::Account& account) {
            account.gold = account.cash = START_MONEY;
            account.maxArena = 103;
            // Items that the account already has keep their level and slot and only get a new
            // count. The others are added at level 1, so no ID appears twice.
            for (const CRefEquipInfo& row : DataManager::DicRefEquipInfo()) {
                const auto ownedItem = std::ranges::find(account.equips, row.ID, &CEquipInfo::ID);
                if (ownedItem != account.equips.end())
                    ownedItem->Count = CARD_COUNT;
                else
                    account.equips.push_back(
                        {.ID = row.ID, .Type = EEquipType(row.Equiptype), .Level = 1, .Count = CARD_COUNT});
            }
        });
    }
    // For anything but a weapon, the distance of its type from Helmet is added to the Helmet slot.
    // This needs both enums to list these kinds in the same order. A helmet has distance 0 and
    // lands in the Helmet slot, the next type in the slot after it.
    static EEquipSlot SlotOf(const ItemLook& look) {
        if (look.type != EEquipType::Weapon)
            return EEquipSlot(int(EEquipSlot::Helmet) + int(look.type) - int(EEquipType::Helmet));
        // Weapons that don't stack are all expected in Weapon1. Only stackable ones need their
        // table row, which tells thrown ones from consumables.
        if (!look.isStackable) return EEquipSlot::Weapon1;
        const bool isThrown = DataManager::GetRefWeapon(look.id)->WeaponType == int32_t(EWeaponType::Throw);
        return isThrown ? EEquipSlot::ThrowWeapon : EEquipSlot::Consumable;
    }
    // The player must own the item. The result is a copy, so call this again after a tap to see
    // the new level or slot.
    static CEquipInfo OwnedItem(int32_t id) { return EquipmentManager::Instance().GetMyEquipment(id).value(); }
    // Opens the card with the item's present level. The result is empty if the popup isn't shown
    // after the wait, so a test can assert on it before it uses the card.
    Ref<UIPanelEquip> OpenCard(const ItemLook& look) {
        OpenPopupSilently<PanelEquipPopup>(
            [&](PanelEquipPopup& popup) { popup.Init(look.id, OwnedItem(look.id).Level, SlotOf(look)); });
        Wait(0.3f);
        const Ref<PanelEquipPopup> popup = PrefabManager::Shown<PanelEquipPopup>();
        return popup ? popup->m_uiPanelEquip : Ref<UIPanelEquip>();
    }
    // The models that are visible on the lobby's character.
    std::set<std::string> VisibleModels() {
        WaitForModels(world);
        Wait(0.5f);
        const Ref<Object> vehicle = world.Find<SelectEquipmentViewer>()->GetTrVehicle();
        // A hidden vehicle adds a text that is no model's name, so the comparison fails with a
        // readable reason.
        std::set<std::string> models{vehicle->IsActive() ? vehicle->name : "no vehicle"};
        for (const Ref<Helm>& helmet : vehicle->AllBelow<Helm>(ONLY_SHOWN)) models.insert(helmet->Host()->name);
        for (const Ref<Weapon>& item : vehicle->AllBelow<Weapon>(ONLY_SHOWN)) models.insert(item->Host()->name);
        // Armor is known by its mesh and not by its object's name. The tag keeps the vehicle's
        // other skinned parts out of the set.
        for (const Ref<SkinnedRenderer>& skin : vehicle->AllBelow<SkinnedRenderer>(ONLY_SHOWN))
            if (skin->Host()->tag == "Armor") models.insert(skin->mesh->name);
        return models;
    }
    // The held weapon is passed in because the slots alone don't tell which of the equipped
    // weapons is in hand. The suffixes "Body" and "3rd" turn asset IDs into the names that
    // VisibleModels collects. Vehicle, helmet and armor must all be equipped.
    static std::set<std::string> ModelsOfEquipment(int32_t heldWeapon) {
        const auto modelIn = [](EEquipSlot slot) {
            return EquipmentManager::GetAssetID(EquipmentManager::Instance().GetMyEquipment(slot)->ID);
        };
        return {modelIn(EEquipSlot::Vehicle), modelIn(EEquipSlot::Helmet), modelIn(EEquipSlot::Armor) + "Body",
                EquipmentManager::GetAssetID(heldWeapon) + "3rd"};
    }
    // A failed assertion ends only this helper, and the calling test goes on.
    void DismissNotice() {
        ASSERT_TRUE(UntilShown<PanelCommonPopup>());
        touch.PressKey(Key::Escape);
        Wait(0.3f);
    }
};

// The lobby's character then shows it in place of the previous one. It holds only the weapon that was equipped last.
TEST_F(EquipmentJourney, EachItemCanBeUpgradedOrBoughtAndEquippedOnItsCard) {
    // This test compares the models that are visible, so the built bundles are set up before the
    // lobby opens.
    AddInstalledBundles(BuiltContent::Folder(), scratch.folder);
    AddDownloadableBundles(BuiltContent::Folder());
    OpenLobbyRich();
    // The expected balance is reckoned here and not read back from the game, so a wrong charge for
    // any item shows at once.
    int64_t gold = START_MONEY;
    int32_t heldWeapon = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::Weapon1)->ID;
    for (const CRefEquipInfo& row : DataManager::DicRefEquipInfo()) {
        const ItemLook look = ItemLook::Of(row.ID);
        // These are left out although OpenLobbyRich gives them to the player too.
        if (look.isHiddenIfUnowned) continue;
        SCOPED_TRACE(look.name);
        const Ref<UIPanelEquip> card = OpenCard(look);
        ASSERT_TRUE(card);
        // The label must show a text of its own, neither nothing nor the name from ItemLook.
        EXPECT_FALSE(card->labelName->text.empty() || card->labelName->text == look.name);
        if (look.isStackable) {
            const CRefWeapon* weapon = DataManager::GetRefWeapon(row.ID);
            ASSERT_TRUE(touch.Tap(card->ConsumableBuy_1.Btn));
            DismissNotice();
            // One purchase brings ten pieces at ten times the unit cost. A weapon that costs 20
            // gold takes 200 from the balance, and one sold for another currency leaves the gold
            // as it is.
            gold -= weapon->CostType == int32_t(ECostType::Gold) ? weapon->Cost * 10 : 0;
            // The 700 pieces owned before and the 10 just bought.
            EXPECT_EQ(card->labelConsumableNum->text, "x710");
        } else {
            const LevelUpCost levelUpCost = LevelUpCostOf(row.ID, 1);
            const std::string nextLevel = std::to_string(levelUpCost.nextLevel);
            ASSERT_TRUE(touch.Tap(card->m_btnUpgrade));
            // The effect must end and the result stay for a while before the label is read and the
            // result can be tapped away.
            ASSERT_TRUE(Until([&] { return !card->m_equipUpgradeEffect->IsActive(); }));
            Wait(3);
            EXPECT_EQ(card->labelEquipLevel->text, nextLevel);
            EXPECT_TRUE(touch.Tap(card->BtnLevelUpOut));
            Wait(0.4f);
            gold -= levelUpCost.gold;
            EXPECT_EQ(OwnedItem(row.ID).Level, levelUpCost.nextLevel);
            // The label shows the cards left and the cards that the following upgrade needs. If
            // this upgrade took 2 cards and the next needs 4, it reads "698/4".
            EXPECT_EQ(card->m_cardAmount->text, Format("{0}/{1}", CARD_COUNT - levelUpCost.cards,
                                                       LevelUpCostOf(row.ID, levelUpCost.nextLevel).cards));
        }
        EXPECT_EQ(AccountManager::Instance().Gold(), gold);
        // This must be decided before the tap, since afterwards the item is in its slot in either
        // case. An item that was already equipped doesn't change what the character holds.
        if (look.type == EEquipType::Weapon && OwnedItem(row.ID).Slot != SlotOf(look)) heldWeapon = row.ID;
        ASSERT_TRUE(touch.Tap(card->m_btnEquip));
        ASSERT_TRUE(Until([] { return !PrefabManager::Shown<PanelEquipPopup>(); }));
        EXPECT_EQ(OwnedItem(row.ID).Slot, SlotOf(look));
        // The next card can only be tapped once the lobby takes touches again.
        ASSERT_TRUE(UntilTouchable());
        EXPECT_EQ(VisibleModels(), ModelsOfEquipment(heldWeapon));
    }
}

TEST_F(EquipmentJourney, EachItemCanBeUpgradedAndEquippedOnComparisonScreen) {
    OpenLobbyRich();
    for (const CRefEquipInfo& row : DataManager::DicRefEquipInfo()) {
        const ItemLook look = ItemLook::Of(row.ID);
        const EEquipSlot slot = SlotOf(look);
        // The slot is asked anew in each round, so what earlier rounds have equipped counts as
        // well.
        if (OwnedItem(row.ID).Slot != EEquipSlot::None) continue;
        SCOPED_TRACE(look.name);
        OpenPopupSilently<PanelEquipComparePopup>([&](PanelEquipComparePopup& popup) { popup.Init(row.ID, 1, slot); });
        Wait(0.5f);
        const Ref<PanelEquipComparePopup> popup = PrefabManager::Shown<PanelEquipComparePopup>();
        ASSERT_TRUE(popup);
        if (!look.isStackable) {
            ASSERT_TRUE(touch.Tap(popup->uiEquipCompare->BtnLevelUp));
            const Ref<PanelEquipUpgrade> result = UntilShown<PanelEquipUpgrade>();
            Wait(3);
            // The result lies over the comparison and has to be closed before the equip button
            // below can be tapped.
            EXPECT_TRUE(touch.Tap(result->BtnLevelUpOut));
            Wait(0.1f);
            EXPECT_EQ(popup->uiEquipCompare->labelEquipLevel->text, "2");
        }
        ASSERT_TRUE(touch.Tap(popup->uiEquipCompare->BtnEquip));
        ASSERT_TRUE(Until([&] { return !popup->IsActive(); }));
        EXPECT_EQ(OwnedItem(row.ID).Slot, slot);
        ASSERT_TRUE(UntilTouchable());
    }
}

TEST_F(EquipmentJourney, EachDailyOfferCanBeBoughtThreeTimes) {
    OpenLobbyWith([](Practice::Account& account) {
        account.gold = account.cash = START_MONEY;
        account.maxArena = 103;
    });
    ShopManager& shop = ShopManager::Instance();
    QueltoNetwork::Instance().DailyOfferReq();
    // The flag alone isn't enough: without offers the loop below would pass without testing
    // anything.
    ASSERT_TRUE(Until([&] { return shop.IsOnDailyInfo() && !shop.EquipInfo().empty(); }));
    // A copy, so that the loop doesn't depend on the shop's own list while purchases change the
    // shop.
    const std::vector<CEquipCurationInfo> offers = shop.EquipInfo();
    for (const CEquipCurationInfo& offer : offers) {
        SCOPED_TRACE(ItemLook::Of(offer.EquipID).name);
        OpenPopupSilently<PanelEquipPopup>([&](PanelEquipPopup& popup) {
            popup.Init(offer.EquipID, 1, EEquipSlot::None, PanelEquipPopup::DAILY_OFFER, offer.EquipType,
                       offer.BuyCount);
        });
        Wait(0.3f);
        const Ref<UIPanelEquip> card = PrefabManager::Get<PanelEquipPopup>()->m_uiPanelEquip;
        // Buys as long as the button is shown. The limit makes a button that never goes away fail
        // at the fourth round instead of looping on.
        for (int count = 1; card->NoConsumableBuy.Btn->IsActive(); ++count) {
            ASSERT_LE(count, 3);
            // The icon is read in each round, so the price may be in gold for one purchase and in
            // cash for the next.
            const bool costsGold = card->NoConsumableBuy.spIcon->sprite == "IconGameMoney";
            const auto money = [&] {
                return costsGold ? AccountManager::Instance().Gold() : AccountManager::Instance().Cash();
            };
            // Balance and price are taken before the tap, as the label may change with the
            // purchase. With 1000 coins and a price of 50, 950 must be left.
            const int64_t oldMoney = money(), price = Parse<int64_t>(card->NoConsumableBuy.labelIconCost->text).value();
            ASSERT_TRUE(touch.Tap(card->NoConsumableBuy.Btn));
            // The shop's count shows that the purchase went through, so the balance is compared
            // only after it.
            ASSERT_TRUE(Until([&] { return shop.GetBuyCount(offer.EquipID) == count; }));
            EXPECT_EQ(money(), oldMoney - price);
            Wait(0.3f);
        }
        // Catches a button that disappears before the third purchase.
        EXPECT_EQ(shop.GetBuyCount(offer.EquipID), 3);
        ASSERT_TRUE(touch.Tap(card->BtnConfirm));
        Wait(0.3f);
    }
}

TEST_F(EquipmentJourney, UpgradeWithoutEnoughGoldOpensNotice) {
    OpenLobbyWith([](Practice::Account& account) {
        account.gold = 0;
        // With plenty of cards, gold is the only thing that the upgrade lacks.
        for (CEquipInfo& item : account.equips) item.Count = CARD_COUNT;
    });
    const Ref<UIPanelEquip> card = OpenCard(ItemLook::Of(CROSSBOW));
    ASSERT_TRUE(touch.Tap(card->m_btnUpgrade));
    ASSERT_TRUE(Until([&] { return !card->IsRuning(); }));
    EXPECT_EQ(OwnedItem(CROSSBOW).Level, 1);
    // The card stays open beneath, so the notice is recognised by another popup having become the
    // current one.
    EXPECT_NE(UIPopupPanelManager::CurrentMainPopupPanel(), PrefabManager::Get<PanelEquipPopup>())
        << "a notice must open";
    EXPECT_TRUE(UntilTouchable());
}

}  // namespace
