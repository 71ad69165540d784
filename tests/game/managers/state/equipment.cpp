// The player's equipment: how lists from the server merge, what counts as new, how items are named.
#include <set>

#include "game/content/quelto_asset_enum.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "io/preferences.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "ui/texts.h"

using ChangeKind = CommonDefine::eNotifyEquipInfoType;

static EquipmentManager& Items() { return EquipmentManager::Instance(); }

namespace {
// Records the kinds of change that the manager reports, so a test can deliver a list and compare
// the outcome in one expression.
class Equipment : public testing::Test {
protected:
    Equipment() {
        Items().OnNotifyEquipInfoEvent.Add(nullptr,
                                           [this](ChangeKind changeKind) { changeKinds.push_back(changeKind); });
    }
    // Returns NONE unless the message caused exactly one event. Comparing the result with another
    // kind thus also checks that a list isn't reported twice.
    ChangeKind Deliver(std::vector<CEquipInfo> equips) {
        changeKinds.clear();
        world.Deliver(CPData_NotifyEquipInfo{.Equips = std::move(equips)});
        return changeKinds.size() == 1 ? changeKinds[0] : ChangeKind::NONE;
    }
    // The defaults describe an owned weapon at level 1 that isn't equipped and has a count of 0.
    static CEquipInfo Weapon(int32_t id, int32_t level = 1, int64_t count = 0, EEquipSlot slot = EEquipSlot::None) {
        return {id, EEquipType::Weapon, slot, level, count};
    }
    LobbyWorld world;
    std::vector<ChangeKind> changeKinds;
};
}  // namespace

TEST_F(Equipment, ReportsTheKindOfEachChange) {
    const CEquipInfo bow = Weapon(CROSSBOW), gun = Weapon(SHOTGUN);
    Deliver({bow, gun});
    const CEquipInfo betterBow = Weapon(CROSSBOW, 2), equippedGun = Weapon(SHOTGUN, 1, 0, EEquipSlot::Weapon1);
    struct Case {
        std::vector<CEquipInfo> equips;
        ChangeKind changeKind;
    };
    // If a list holds several changes, the last one decides. The second and third case contain the
    // same two items and differ only in their order.
    for (const Case& test : std::vector<Case>{{{bow, Weapon(FLAME_THROWER)}, ChangeKind::ADD},
                                              {{betterBow, equippedGun}, ChangeKind::EQUIP_CHANGE},
                                              {{equippedGun, betterBow}, ChangeKind::LEVELUP},
                                              {{Weapon(CROSSBOW, 1, 5)}, ChangeKind::CONSUMABLE_BUY}}) {
        // Each case has to start from the plain bow and gun, or it would be compared with the
        // items of the case before.
        Items().Clear();
        Deliver({bow, gun});
        EXPECT_EQ(Deliver(test.equips), test.changeKind);
    }
    // Relies on the last case, which left the crossbow with a count of 5.
    EXPECT_EQ(Deliver({Weapon(CROSSBOW, 1, 4)}), ChangeKind::ADD);  // a lower count isn't a purchase
}

TEST_F(Equipment, ReportsNewItemsOnlyAfterTheFirstList) {
    Deliver({Weapon(CROSSBOW), Weapon(FLAME_THROWER)});
    EXPECT_TRUE(Items().GetListNewEquipment().empty());
    // The crossbow is already owned, so only the shotgun is new. The flame thrower isn't listed
    // but stays, which makes three items.
    Deliver({Weapon(CROSSBOW), Weapon(SHOTGUN)});
    EXPECT_TRUE(Items().GetNewEquipment(SHOTGUN));
    EXPECT_EQ(Items().GetListNewEquipment().size(), 1u);
    EXPECT_EQ(Items().GetListMyEquipment().size(), 3u);

    EXPECT_FALSE(Items().IsNewEquip(CROSSBOW));  // a default item
    // The new mark is separate from the list of new items: the flame thrower came with the first
    // list and is marked until it has been seen.
    EXPECT_TRUE(Items().IsNewEquip(FLAME_THROWER));
    EXPECT_TRUE(Items().isPanelEquipSeletedNewMark(EEquipSlot::Weapon2));
    EXPECT_FALSE(Items().isPanelEquipSeletedNewMark(EEquipSlot::ThrowWeapon));
    Items().SetNewEquip(FLAME_THROWER);
    Items().SetNewEquip(SHOTGUN);
    // Marking an item as seen has no effect unless it is owned, so the helmet still counts as new
    // below.
    Items().SetNewEquip(BUCKET_HELMET);  // not owned
    EXPECT_EQ(Items().NewEquipCount(), 0);
    EXPECT_FALSE(Items().isPanelEquipSeletedNewMark(EEquipSlot::Weapon1));
    EXPECT_TRUE(Items().IsNewEquip(BUCKET_HELMET));
    Items().ClearNewEquip();
    // All three owned items count again, even the crossbow, which had no mark as a default item.
    EXPECT_EQ(Items().NewEquipCount(), 3);
}

TEST_F(Equipment, UnlistedItemsHaveNoNewMark) {
    Deliver({Weapon(SHOTGUN), Weapon(FLAME_THROWER)});
    EXPECT_EQ(Items().NewEquipCount(EEquipSlot::Weapon1), 2);
    // The row changes after the items have arrived, so the count has to look at the table each
    // time.
    MutableRow(DataManager::GetRefWeapon(SHOTGUN)).ListSort = 0;
    EXPECT_EQ(Items().NewEquipCount(EEquipSlot::Weapon1), 1);
}

// A linked account comes with items that its player has seen on another device.
TEST_F(Equipment, ItemsOfALinkedAccountAreNotMarkedAsNew) {
    for (const bool isListFirst : {false, true}) {
        SCOPED_TRACE(isListFirst);
        // Both rounds share one world. Marks saved or items listed in the first round would make
        // the second pass without testing anything.
        Preferences::DeleteAll();
        Items().Clear();
        const auto list = [&] { Deliver({Weapon(FLAME_THROWER), Weapon(SHOTGUN)}); };
        if (isListFirst) list();
        // The user ID in the answer shows that the account is linked. Its items must then count as
        // seen, whether their list came before or after.
        world.Deliver(CPData_LoginAck{.PID = 7, .FacebookUserID = "me"});
        if (!isListFirst) list();
        EXPECT_EQ(Items().NewEquipCount(), 0);
        // Only the first list is exempt: an item that arrives later is marked as usual.
        Deliver({Weapon(BUCKET_HELMET)});
        EXPECT_EQ(Items().NewEquipCount(), 1);
    }
}

TEST_F(Equipment, CountsItemsThatCanBeLevelledUp) {
    const int32_t neededCards = DataManager::GetRefWeaponLVup(CROSSBOW, 1)->LevelupCardAmount;
    const int32_t topLevel = DataManager::GetRefWeaponLVupMaxLevel(SHOTGUN);
    // Only the crossbow, with exactly the cards it needs, and the helmet count. The shotgun is at
    // its top level, the flame thrower has no cards, grenades don't level up by their number, and
    // ID 1 is no known weapon.
    Deliver({Weapon(CROSSBOW, 1, neededCards),
             Weapon(SHOTGUN, topLevel, 100000),
             Weapon(GRENADE, 1, 100000),
             Weapon(FLAME_THROWER, 1, 0),
             {.ID = BUCKET_HELMET, .Type = EEquipType::Helmet, .Level = 1, .Count = 100000},
             {.ID = 1, .Type = EEquipType::Weapon, .Level = 1, .Count = 100000}});
    EXPECT_EQ(Items().PossibleLvUpCount(), 2);
    EXPECT_EQ(Items().PossibleLvUpCount(EEquipType::Weapon), 1);
    // One card short of the limit is not enough.
    Deliver({Weapon(CROSSBOW, 1, neededCards - 1)});
    EXPECT_EQ(Items().PossibleLvUpCount(EEquipType::Weapon), 0);
}

TEST_F(Equipment, NoticeIsDueIfThrownWeaponsRanOutInTheLastBattle) {
    MutableRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;
    Deliver({Weapon(GRENADE, 1, 0, EEquipSlot::ThrowWeapon)});
    EXPECT_TRUE(Items().IsThrowingEquipLimitedCount);  // the grenades ran out before the login, so no notice is needed
    EXPECT_TRUE(Items().isThrowOrConsumableCount(GRENADE));
    Deliver({Weapon(TOMATO_GRENADE, 1, 1)});
    // Equipping a thrown weapon that is still in stock resets the flag, so a notice can become due
    // again.
    Deliver({Weapon(TOMATO_GRENADE, 1, 1, EEquipSlot::ThrowWeapon)});
    EXPECT_FALSE(Items().IsThrowingEquipLimitedCount);
    EXPECT_FALSE(Items().isThrowOrConsumableCount(TOMATO_GRENADE));

    // The presence of a battle result is what makes the same list mean something else: before it,
    // the grenades were gone at login. Clear makes the next list a first one again.
    AccountManager::Instance().PlayerResultInfo.emplace();
    Items().Clear();
    Deliver({Weapon(GRENADE, 1, 0, EEquipSlot::ThrowWeapon)});
    EXPECT_FALSE(Items().IsThrowingEquipLimitedCount);  // the grenades ran out in the last battle, so a notice is due
}

TEST_F(Equipment, EachItemHasItsOwnName) {
    // An empty result means that the import found no errors. The path is relative, so the test has
    // to run where the game's assets can be found.
    EXPECT_EQ(Texts::ImportCsv(ToText(Files::Read("assets/texts/terms.csv").value())), "");
    std::set<std::string> names;
    for (const CRefEquipInfo& item : DataManager::DicRefEquipInfo()) {
        const std::string name = Texts::Translate("Name_" + std::to_string(item.ID));
        EXPECT_EQ(EquipmentManager::GetEquipName(item.ID, EEquipType(item.Equiptype)), name) << item.ID;
        if (item.ID < CAR_WASH) {  // equipment; consumables have higher IDs
            EXPECT_EQ(Texts::Translate(EquipmentManager::GetEquipName(item.ID)), name) << item.ID;
        }
        // Inserting a name a second time fails, which reveals two items with the same name.
        EXPECT_TRUE(!name.empty() && names.insert(name).second) << item.ID << " " << name;
    }
}

TEST_F(Equipment, HasTranslatedNamesTypesAndGrades) {
    using E = EquipmentManager;
    Texts::ImportCsv(
        "Term,English [en]\nName_1000000,Crossbow\nWeaponAttackType_NORMAL,Normal shots\nHelmetType,Hat\n");
    EXPECT_EQ(E::GetEquipName(CROSSBOW, EEquipType::Weapon), "Crossbow");
    // The type has to match the item. Otherwise the general name is returned, as it is for a
    // missing text.
    EXPECT_EQ(E::GetEquipName(CROSSBOW, EEquipType::Helmet), "Equip");
    EXPECT_EQ(E::GetEquipName(SHOTGUN, EEquipType::Weapon), "Equip");  // these texts don't contain its name
    // Without a type the result is the term to translate, not the translation, and it is empty for
    // a consumable.
    EXPECT_EQ(E::GetEquipName(CROSSBOW), "Name_1000000");
    EXPECT_EQ(E::GetEquipName(ESPRESSO), "");
    EXPECT_EQ(E::GetEquipDistance(CROSSBOW, EEquipType::Weapon), "Normal shots");
    EXPECT_EQ(E::GetEquipDistance(BUCKET_HELMET, EEquipType::Helmet), "Hat");
    EXPECT_EQ(E::GetEquipGrade(CROSSBOW), 1);
    EXPECT_EQ(E::GetEquipGrade(2099999), -1);
    EXPECT_EQ(E::GetGrade(4), "Legendary");
    EXPECT_EQ(E::GetGrade(5), "NONE");
    EXPECT_EQ(E::GetAssetIconName(E::GetAssetEnum(BUCKET_HELMET), "hat"), "IconHelmet^hat");
    // An unknown ID falls back to the weapon icons, whereas an asset that isn't an equipment icon
    // gives an empty name.
    EXPECT_EQ(E::GetAssetIconName(E::GetAssetEnum(2099999), "x"), "IconWeapon^x");
    EXPECT_EQ(E::GetAssetIconName(QueltoAssetEnum::IconCash, "x"), "");
    EXPECT_EQ(E::GetAssetID(CROSSBOW), DataManager::GetRefWeapon(CROSSBOW)->WeaponAssetID);
}
