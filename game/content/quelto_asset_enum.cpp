/*
 * Generates the constants and the member lists of both enums from one macro table each. KINDS and
 * SERVERS apply the macro M to their entries, so a constant and its row in Members() can't get
 * different numbers. A new entry also needs its declaration in the header.
 */
#include "game/content/quelto_asset_enum.h"

// constinit sets the value at compile time, so static initializers in other files can already read
// it.
constinit const AssetDefines::AssetObjectEnum AssetDefines::AssetObjectEnum::None{-1};
constinit const AssetDefines::ServerEnum AssetDefines::ServerEnum::None{-1};

// Laid out by hand, because clang-format indents each line further.
// clang-format off
#define KINDS(M)                                                                                                  \
    M(BG, 0) M(Vehicle, 1) M(Helmet, 2) M(Armor, 3) M(Shield, 4) M(Weapon, 5)                                     \
    M(IconArena, 6) M(IconArmor, 7) M(IconCash, 8) M(IconChest, 9) M(IconCoin, 10) M(IconDivision, 11)            \
    M(IconHelmet, 12) M(IconShield, 13) M(IconVehicles, 14) M(IconWeapon, 15) M(IconSmallChest, 16)               \
    M(IconFlag, 17) M(IconSpecial, 18) M(SoundCommon, 19) M(SoundBike, 20) M(SoundCar, 21) M(SoundDino, 22)
// clang-format on
#define SERVERS(M) M(Dev, 0) M(QA, 1) M(Review, 2) M(Release, 3)

// M(Weapon, 5) becomes the constant QueltoAssetEnum::Weapon with the value 5.
#define DEFINE_KIND(name, value) constinit const QueltoAssetEnum QueltoAssetEnum::name{value};
KINDS(DEFINE_KIND)
#define DEFINE_SERVER(name, value) constinit const QueltoServerEnum QueltoServerEnum::name{value};
SERVERS(DEFINE_SERVER)

#define MEMBER(name, value) {#name, value},
QueltoAssetEnum::MemberList QueltoAssetEnum::Members() { return Join({KINDS(MEMBER)}, AssetObjectEnum::Members()); }
QueltoServerEnum::MemberList QueltoServerEnum::Members() { return Join({SERVERS(MEMBER)}, ServerEnum::Members()); }
