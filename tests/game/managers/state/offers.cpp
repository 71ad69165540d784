// The shop's products, the daily offer and the offers for unlocked arenas.
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/rows.h"
#include "render/render.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "tests/game/products.h"
#include "ui/sprite.h"

// Checks which products the shop lists and how its offers survive time, restarts and damaged
// files. Server messages and the clock in LobbyWorld drive the offers, and ShopManager is read
// after each change. Daily offers also go through the disk: Save writes them, Load reads them back
// after a restart and asks the server for new ones if no valid time is found.
static ShopManager& Shop() { return ShopManager::Instance(); }

// Keeps the order of GetProductList, so the comparisons below check the order as well as the
// contents.
static std::vector<int32_t> ListedIDs(EShopType type) {
    std::vector<int32_t> ids;
    for (const CRefShopProduct_new* product : Shop().GetProductList(type)) ids.push_back(product->ID);
    return ids;
}

TEST(Offers, ArenaOfferIsListedUntilItExpiresOrIsBought) {
    LobbyWorld world;
    world.LogIn();
    EXPECT_EQ(ListedIDs(EShopType::Package), (std::vector{5001, 5002}));
    world.Deliver(CPData_NotifyUnlockOfferInfo{.ArenaID = 102, .ExpireTime = world.now + TimeSpan::OfSeconds(60)});
    EXPECT_EQ(ListedIDs(EShopType::Package), (std::vector{5001, 5002, 5102}));
    EXPECT_TRUE(Shop().IsUnlockOfferShowWindow());
    // With 102 recorded as the previous arena the window is not due again, while the offer itself
    // stays listed.
    ShopManager::PrevArenaID(102);
    EXPECT_FALSE(Shop().IsUnlockOfferShowWindow());

    world.Deliver(CPData_NonPurchaseAck{.ProductIDs = {5001}});
    EXPECT_EQ(ListedIDs(EShopType::Package), (std::vector{5002, 5102}));
    // The answer named only 5001, so this refresh keeps arena 102. Once an answer names 5102, the
    // refresh resets the arena to 0.
    Shop().RefreshUnlockOffer();
    EXPECT_EQ(Shop().UnlockOfferArenaID(), 102);
    world.Deliver(CPData_NonPurchaseAck{.ProductIDs = {5102}});
    Shop().RefreshUnlockOffer();
    EXPECT_EQ(Shop().UnlockOfferArenaID(), 0);

    world.Deliver(CPData_NotifyUnlockOfferInfo{.ArenaID = 102, .ExpireTime = world.now});
    world.Run(0.1f);
    // 5001 is back because the latest answer named only 5102: an answer replaces the earlier list
    // instead of adding to it.
    EXPECT_EQ(ListedIDs(EShopType::Package), (std::vector{5001, 5002}));
}

TEST(Offers, ArenaOfferWithoutAnArenaIsNeverListed) {
    LobbyWorld world;
    world.LogIn();
    // Turns an ordinary package into an arena offer while no arena has been announced, so it must
    // drop out of the list.
    MutableRow(DataManager::GetRefShopProduct(STARTER_PACKAGE)).RollingType = int32_t(ERollingType::UnlockOffer);
    EXPECT_EQ(ListedIDs(EShopType::Package), std::vector{PIT_CREW_PACKAGE});
}

TEST(Offers, DailyOffersAreLoadedFromDiskUntilTheyExpire) {
    LobbyWorld world;
    world.LogIn();
    Shop().Load();
    EXPECT_EQ(world.Take(C2LSProtocol::DailyOfferReq), 1);
    world.Deliver(CPData_DailyOfferAck{.Result = EErrorCode::NOT_ENOUGH_GOLD, .RemainTimeInMs = 5000});
    EXPECT_FALSE(Shop().IsOnDailyInfo());  // the request was refused
    world.Deliver(CPData_DailyOfferAck{
        .RemainTimeInMs = 3600000,
        .EquipCurations = {{EEquipType::Weapon, FLAME_THROWER, 0}, {EEquipType::Helmet, VIKING_HELMET, 2}}});
    Shop().AddBuyCount(FLAME_THROWER);
    // 5 is not among the offers, so no entry may be created for it: after the restart its count is
    // -1, not 1.
    Shop().AddBuyCount(5);
    Shop().Save();

    world.Restart();
    world.LogIn();
    Shop().Load();
    EXPECT_EQ(world.Take(C2LSProtocol::DailyOfferReq), 0);
    EXPECT_EQ(Shop().GetBuyCount(FLAME_THROWER), 1);
    EXPECT_EQ(Shop().GetBuyCount(5), -1);
    EXPECT_EQ(Shop().EquipInfo()[1].EquipType, EEquipType::Helmet);
    Shop().BuyEquip(FLAME_THROWER, 2);
    EXPECT_EQ(world.Take<CPData_BuyEquipReq>().at(0).UnlockArenaID, 101);
    Shop().Save();  // after the purchase

    world.Restart();
    world.LogIn();
    // The offers had 3600000 ms left, which is 3600 s, so the clock has now reached their end and
    // Load must ask again.
    world.now = world.now + TimeSpan::OfSeconds(3600);
    Shop().Load();
    EXPECT_EQ(world.Take(C2LSProtocol::DailyOfferReq), 1);
    EXPECT_EQ(Shop().EquipInfo().size(), 2u);  // kept until the answer arrives
}

TEST(Offers, AreRequestedIfFileHasNoValidTime) {
    struct Case {
        std::string fileText;
        size_t offerCount;
        // Decides alone whether a request is sent: a valid time prevents it even if no offer could
        // be read.
        bool hasCurrentTime;
    };
    const std::string time = R"("Time":"2026-06-01 13:00:00")";
    // An offer needs complete fields of the right type, so a missing Count_0 or a text in Type_0
    // yields none.
    for (const Case& test :
         std::vector<Case>{{"", 0, false},
                           {"{\"Ar", 0, false},
                           {"[1,2]", 0, false},
                           {R"({"ArenaID":101,"Type_0":1,"ID_0":5,"Count_0":0,"Time":"soon"})", 1, false},
                           {R"({"Type_0":1,"ID_0":5,)" + time + "}", 0, true},
                           {R"({"Type_0":"x","ID_0":5,"Count_0":0,)" + time + "}", 0, true}}) {
        SCOPED_TRACE(test.fileText);
        LobbyWorld world;
        world.LogIn();
        EXPECT_TRUE(Files::Replace(DataFolders::Get().cache / "shop", AsBytes(test.fileText)));
        Shop().Load();
        EXPECT_EQ(Shop().EquipInfo().size(), test.offerCount);
        EXPECT_EQ(world.Take(C2LSProtocol::DailyOfferReq), test.hasCurrentTime ? 0 : 1);
    }
}

TEST(Offers, AMissingPictureNeverReplacesALoadedOne) {
    LobbyWorld world;
    const Ref<Picture> picture = Object::Create("picture")->Add<Picture>();
    const Ref<Texture> validTexture = Own(std::make_unique<Texture>(4, 4));
    EXPECT_FALSE(Shop().GetPackageImage("a", picture));
    // An empty texture still registers the name, so the lookup succeeds but leaves the picture
    // without a texture.
    Shop().AddPackageImage("a", {});
    EXPECT_TRUE(Shop().GetPackageImage("a", picture));
    EXPECT_FALSE(picture->texture);
    Shop().AddPackageImage("a", validTexture);
    Shop().AddPackageImage("a", {});
    EXPECT_TRUE(Shop().GetPackageImage("a", picture));
    EXPECT_EQ(picture->texture, validTexture);
}
