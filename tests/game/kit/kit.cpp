// Display code that screens share: items, prices, rewards, counting numbers.
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/refdata/data_manager.h"
#include "tests/game/items.h"
#include "tests/game/popup_world.h"

TEST(Items, HaveTextsAndPictures) {
    PopupWorld world;
    // One item per kind, with the values a player would see. The grenade and the car wash share
    // the type Weapon but differ in kindText, so the type alone cannot choose the text.
    struct Case {
        int32_t id;
        EEquipType type;
        bool isStackable;
        const char *kindText, *image;
    };
    const Case cases[] = {{CROSSBOW, EEquipType::Weapon, false, "Main weapon", "IconWeapon^crossbow"},
                          {GRENADE, EEquipType::Weapon, true, "Throwing weapon", "IconWeapon^grenade"},
                          {CAR_WASH, EEquipType::Weapon, true, "Booster", "IconWeapon^cleaner"},
                          {BUCKET_HELMET, EEquipType::Helmet, false, "Helmet", "IconHelmet^bucket"},
                          {BUGGY, EEquipType::Vehicle, false, "Vehicle", "IconVehicles^buggy"}};
    for (const Case& test : cases) {
        // Adds the item's id to a failure message, since all cases share the same checks.
        SCOPED_TRACE(test.id);
        const ItemLook item = ItemLook::Of(test.id);
        EXPECT_GE(item.grade, 1);
        EXPECT_EQ(item.type, test.type);
        EXPECT_EQ(item.isStackable, test.isStackable);
        EXPECT_EQ(item.kindText, test.kindText);
        EXPECT_EQ(LookOf(EItemType::Equip, test.id).image, test.image);
        EXPECT_EQ(LevelUpCostOf(test.id, 1).nextLevel, 2);
    }
    // Unknown ids must not throw. Grade 0 marks a missing item, as real grades start at 1, and the
    // picture is then empty.
    EXPECT_EQ(ItemLook::Of(5).grade, 0);
    EXPECT_TRUE(LookOf(EItemType::Equip, 5).image.empty() && LookOf(EItemType::Chest, 999).image.empty());
    // No level follows 99, which is reported as 0.
    EXPECT_EQ(LevelUpCostOf(CROSSBOW, 99).nextLevel, 0);
}

TEST(Money, LabelCountsUpToTheExactAmount) {
    PopupWorld world;
    const Ref<Label> label = Object::Create("label", PrefabManager::Instance().m_tfParent)->Add<Label>();
    // The amount is too large for 32 bits, and a float could not hold its last digit, so the count
    // must end on the exact number.
    label->Start(CountTo(label, 0, 5'000'000'001));
    world.Run(0.5f);
    // Half of the one-second count is about 2.5 billion.
    EXPECT_EQ(label->text.substr(0, 2), "2,");
    world.Run(0.6f);
    EXPECT_EQ(label->text, "5,000,000,001");
    label->Start(CountTo(label, 0, 1));
    world.Run(0.7f);
    EXPECT_EQ(label->text, "1") << "a single gem must appear halfway, not at the end";
    // Lets the previous count finish, so that it does not write to the same label as the next one.
    world.Run(0.5f);
    // CUT_OFF drops the fraction: at 0.7 s the value 0.7 shows as 0, where rounding showed 1
    // above.
    label->Start(CountTo(label, 0, 1, 1, CUT_OFF));
    world.Run(0.7f);
    EXPECT_EQ(label->text, "0");
    // Time that has run out shows as zero, never as a negative number.
    EXPECT_EQ(TimeLeft(TimeSpan::OfSeconds(-5)), "0s");
    // Money prices are whole cents, so 499 becomes $4.99.
    EXPECT_EQ(PriceOf(int32_t(ECostType::Money), 499).text, "$4.99");
}
