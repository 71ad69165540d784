#include "game/screens/screen_assets.h"

#include "tests/game/content/asset_world.h"

TEST_F(AssetWorld, ShowsAChestsLidAndBodyInTheSameFrame) {
    Offer("iconchest", {Picture("OakLid"), Picture("OakBody")});
    const Ref<::Picture> lid = Object::Create("lid")->Add<::Picture>(), body = Object::Create("body")->Add<::Picture>();
    ShowChestImages(lid, "OakLid", body, "OakBody");
    bool isMixed = false;
    ASSERT_TRUE(Until([&] {
        isMixed |= bool(lid->texture) != bool(body->texture);
        return lid->texture && body->texture;
    }));
    EXPECT_FALSE(isMixed);
}
