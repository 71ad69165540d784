// Enumerations of messages and tables that only matter in battles.
#pragma once
#include "game/net/engine/enums.h"

namespace Quelto::Shared {

// Numbering starts at 1, so a value-initialized EEffectType holds 0, which has no name here.
enum class EEffectType : int32_t {
    InPull = 1,
    ChangeWeapon,
    MakeFlame,
    Knockback,
    MakeStun,
    ScreenBlank,
    EquipBomb,
    DamageUpToBomb,
    DotDamage,
    HealByDotDamage,
    KnockbackFromHitPosition,
    MakeOil,
    // Skips 13 after MakeOil = 12. The explicit number fixes the values that follow, up to
    // Explosion = 24.
    ClearAbnormal = 14,
    MoveSpeedUp,
    DefenceUp,
    ShotAndReloadDelayDown,
    DivideDamage,
    IncreaseStackCount,
    AttackUp,
    IncreaseAndResetStackCount,
    MakeElectricShock,
    // Occupies 23; without it Explosion would move from 24 to 23, and both peers would have to
    // change together.
    NotUsed,
    Explosion
};
NAMES(EEffectType, InPull, ChangeWeapon, MakeFlame, Knockback, MakeStun, ScreenBlank, EquipBomb, DamageUpToBomb,
      DotDamage, HealByDotDamage, KnockbackFromHitPosition, MakeOil, ClearAbnormal, MoveSpeedUp, DefenceUp,
      ShotAndReloadDelayDown, DivideDamage, IncreaseStackCount, AttackUp, IncreaseAndResetStackCount, MakeElectricShock,
      NotUsed, Explosion)

enum class EEffectAction : int32_t { None, Invoke, Release };
NAMES(EEffectAction, None, Invoke, Release)

enum class EHitTarget : int32_t { None, Ground, Player, SupplyBox, Max };
NAMES(EHitTarget, None, Ground, Player, SupplyBox, Max)

enum class EHitPart : int32_t { None, Head, Body, Shield, Vehicle, Max };
// Not interchangeable with EPlayerPart by a cast: Shield takes 3 here, so Vehicle is 4, while
// EPlayerPart has no Shield and puts Vehicle at 3.
NAMES(EHitPart, None, Head, Body, Shield, Vehicle, Max)

enum class EHelpGaugeState : int32_t { None, Charging, Abort, Complete };
NAMES(EHelpGaugeState, None, Charging, Abort, Complete)

enum class ESupplyBoxState : int32_t { None, Appear, Disappear, Destroy, Max };
NAMES(ESupplyBoxState, None, Appear, Disappear, Destroy, Max)

enum class ESupplyBoxEffectType : int32_t {
    None,
    RecoveryHP,
    IncAttackSpeed,
    IncReloadSpeed,
    IncAttackPower,
    SuperPower,
    Invincible,
    IncDefense,
    // One past the last effect, now 8. It moves when an effect is added before it, so its number
    // must not be relied on as fixed.
    Max
};
NAMES(ESupplyBoxEffectType, None, RecoveryHP, IncAttackSpeed, IncReloadSpeed, IncAttackPower, SuperPower, Invincible,
      IncDefense, Max)

enum class ESupplyBoxEffectTargetType : int32_t { None, Self, Team };
NAMES(ESupplyBoxEffectTargetType, None, Self, Team)

enum class EPlayerPart : int32_t { None, Head, Body, Vehicle, Max };
NAMES(EPlayerPart, None, Head, Body, Vehicle, Max)

}  // namespace Quelto::Shared
