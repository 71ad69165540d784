/*
 * Checks how pictures that load in the background appear on screen. Each test adds bundles,
 * requests pictures for widgets and polls until the textures arrive. What matters is the state in
 * between: nothing half shown, a visible busy sign, and no late picture replacing a newer one.
 */
#include "game/screens/screen_assets.h"

#include "game/content/quelto_asset_enum.h"
#include "tests/game/content/asset_world.h"

using ScreenPictures = AssetWorld;

TEST_F(ScreenPictures, ShowAChestsLidAndBodyInTheSameFrame) {
    AddBundle("iconchest", {Picture("OakLid"), Picture("OakBody")});
    const Ref<::Picture> lid = Object::Create("lid")->Add<::Picture>(), body = Object::Create("body")->Add<::Picture>();
    ShowChestImages(lid, "OakLid", body, "OakBody");
    bool wasOnlyOneShown = false;
    ASSERT_TRUE(Until([&] {
        // Looks at every poll, not just the last, and remembers if one texture was ever there
        // without the other.
        wasOnlyOneShown |= bool(lid->texture) != bool(body->texture);
        return lid->texture && body->texture;
    }));
    EXPECT_FALSE(wasOnlyOneShown);
}

TEST_F(ScreenPictures, HaveALoadingIndicatorUntilTheyArrive) {
    AddBundle("iconweapon", {Picture("axe")});
    const Ref<::Picture> tile = Object::Create("tile")->Add<::Picture>();
    const Ref<Object> busyIcon = Object::Create("busy", tile->Host());
    // Hidden first, so that only ShowImage can have turned it on.
    busyIcon->SetActive(false);
    ShowImage(tile, "IconWeapon^axe", QueltoAssetEnum::IconWeapon);
    EXPECT_TRUE(busyIcon->IsActive());
    ASSERT_TRUE(Until([&] { return bool(tile->texture); }));
    EXPECT_FALSE(busyIcon->IsActive());
}

// The row of a list may show another item before the previous item's picture has arrived.
TEST_F(ScreenPictures, ShowTheLatestRequestEvenIfItArrivesFirst) {
    AddBundle("iconweapon", {Picture("axe")});
    AddBundle("iconhelmet", {Picture("crown")});
    const Ref<::Picture> tile = Object::Create("tile")->Add<::Picture>(),
                         other = Object::Create("other")->Add<::Picture>();
    // Loads the crown beforehand, so that the tile's second request is fulfilled at once while its
    // first is still loading.
    ShowImage(other, "IconHelmet^crown", QueltoAssetEnum::IconWeapon);
    ASSERT_TRUE(Until([&] { return bool(other->texture); }));
    ShowImage(tile, "IconWeapon^axe", QueltoAssetEnum::IconWeapon);
    ShowImage(tile, "IconHelmet^crown", QueltoAssetEnum::IconWeapon);  // has been loaded already
    EXPECT_EQ(tile->texture, other->texture);
    // Lets the axe finish loading, too; it must not replace the crown.
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(tile->texture, other->texture);
}
