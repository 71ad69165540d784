// Kinds of assets. Some have a placeholder that is shown until the asset is loaded.
#pragma once
#include "game/rules/inheritable_enum.h"

namespace AssetDefines {

// Base of the asset kinds. It contributes None, whose -1 stays clear of the derived numbers, which
// start at 0.
class AssetObjectEnum : public InheritableEnum {
public:
    static MemberList Members() { return {{"None", -1}}; }
    // Members is static and not virtual, so a derived class has to pass its own list here.
    constexpr AssetObjectEnum(int32_t value, MemberSource members = &Members) : InheritableEnum(value, members) {}
    // Can only be declared here, because the class is still incomplete; the .cpp file defines it.
    static const AssetObjectEnum None;
};

class ServerEnum : public InheritableEnum {  // Groups of servers. Not used yet.
public:
    static MemberList Members() { return {{"None", -1}}; }
    constexpr ServerEnum(int32_t value, MemberSource members = &Members) : InheritableEnum(value, members) {}
    static const ServerEnum None;
};

}  // namespace AssetDefines

class QueltoAssetEnum : public AssetDefines::AssetObjectEnum {
public:
    static MemberList Members();
    // Not explicit, so a plain int32_t converts to a kind.
    constexpr QueltoAssetEnum(int32_t value) : AssetObjectEnum(value, &Members) {}
    static const QueltoAssetEnum BG, Vehicle, Helmet, Armor, Shield, Weapon, IconArena, IconArmor, IconCash, IconChest,
        IconCoin, IconDivision, IconHelmet, IconShield, IconVehicles, IconWeapon, IconSmallChest, IconFlag, IconSpecial,
        SoundCommon, SoundBike, SoundCar, SoundDino;
};

class QueltoServerEnum : public AssetDefines::ServerEnum {
public:
    // Joins the servers with the base's list, so None is a member here too.
    static MemberList Members();
    constexpr QueltoServerEnum(int32_t value) : ServerEnum(value, &Members) {}
    static const QueltoServerEnum Dev, QA, Review, Release;
};
