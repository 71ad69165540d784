// Shows and reports hits that this device detects. Also shows hits and breaking equipment that the server reports.
#include <algorithm>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/foundation/object_pool_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/hit_damage.h"

using CommonDefine::eDamageParts;
using CommonDefine::eDebuff;
using CommonDefine::eWeaponType;
using CommonDefine::Team;
using Animation = CharacterObject::EAnimation;

// Compared with the vehicle's AssetID in PlayEffectSound, where a match swaps the hit sound
// HIT_CAR for HIT_DINO.
static constexpr int32_t DINOSAUR_ID = 5000006;
// Replaces the predicted health loss while actionHitDamageForTutorial is set, so the number on
// display depends neither on the weapon nor on active damage reductions.
static constexpr int32_t TUTORIAL_DAMAGE = 120;

// The id in a hit is the attacker's, not the victim's. Damage numbers and the headshot badge are
// shown just for hits that pass this test.
static bool IsOwnHit(const CommonDefine::Damage& hit) { return hit.id == AccountManager::Instance().PID(); }

// -- expected damage

int32_t PlayerHealth::GetEquipID(eDamageParts part) const {
    // Parts other than head, body and shield keep this default, so a hit on a tyre is a hit on the
    // vehicle's equipment. The result is 0 when the slot is empty, and OnPacketDamage drops such
    // hits.
    EEquipSlot slot = EEquipSlot::Vehicle;
    if (part == eDamageParts::CHAR_HEAD) slot = EEquipSlot::Helmet;
    if (part == eDamageParts::CHAR_BODY) slot = EEquipSlot::Armor;
    if (part == eDamageParts::SHIELD) slot = EEquipSlot::Shield;
    const CBattleEquipInfo* item = QueltoNetworkExtension::Get(Me().EquipInfos, slot);
    return item ? item->ID : 0;
}

// Averages the full damage and what the defence lets through, so defence can take away half at
// most. Damage 100 against defence 40 gives 50 + 30 = 80; against defence 150 it gives 50 + 0 =
// 50. The fraction is cut off.
int32_t PlayerHealth::DamageReckoning(int32_t damage, int32_t defence) {
    return int32_t(double(damage) * 0.5 + double(std::max(damage - defence, 0)) * 0.5);
}

// Raises the damage by the hits that the attacker has stacked with this weapon. The count comes
// from the attacker's Stack, not from this player's. Damage to a shield, from an unknown attacker
// or from a weapon without an entry passes through unchanged.
int32_t PlayerHealth::GetWeaponEffectAddDamage(int64_t attackerPID, int32_t weaponID, int32_t level, int32_t equipId,
                                               int32_t damage) {
    if (DataManager::IDToType(equipId) == int32_t(CommonDefine::eIDType::SHIELD)) return damage;
    const Ref<NetworkPlayer> player = GameManager::Instance().FindPlayer(attackerPID);
    if (!player) return damage;
    const auto stack = player->Stack.find(eWeaponType(weaponID));
    return stack == player->Stack.end() ? damage : CommonDefine::StackedDamage(weaponID, level, stack->second, damage);
}

// The reduction comes in ten-thousandths: 2500 is stored as 0.25. Each call adds an entry of its
// own with its own end, so overlapping reductions add up instead of replacing each other.
void PlayerHealth::ReduceDamage(int32_t reduction, float seconds) {
    // Expired entries are cleared out here, when a new one arrives. Between calls they stay in the
    // list, which is why DamageFactor checks endTime again.
    std::erase_if(m_damageReductions, [](const DamageReduction& entry) { return entry.endTime <= WorldClock().now; });
    m_damageReductions.push_back({float(reduction) / 10000, WorldClock().now + seconds});
}

// Gives the share of damage that still gets through. Active reductions of 0.25 and 0.5 leave 0.25.
float PlayerHealth::DamageFactor() const {
    float damageFactor = 1;
    for (const DamageReduction& entry : m_damageReductions)
        if (entry.endTime > WorldClock().now) damageFactor -= entry.reduction;
    // Reductions can sum to more than 1, and without this limit the factor would become negative.
    return std::max(damageFactor, 0.f);
}

// For a weapon found in the attacker's equipment. A charged damage of 0 means that none is known,
// and the weapon's own attack value is used. LastAttackerPID must be set before the call, since
// the stacked hits are looked up with it.
SDamageInfo PlayerHealth::CreateDamageInfo(const CBattleEquipInfo& weapon, int32_t equipId,
                                           int32_t chargedDamage) const {
    SDamageInfo info{.weaponId = weapon.ID, .equipId = equipId, .attack = chargedDamage};
    if (chargedDamage == 0) info.attack = QueltoNetworkExtension::GetValue(&weapon.Stats, EEquipStat::Attack);
    return CreateDamageInfo(std::move(info), weapon.LastAttackerPID, weapon.Level);
}

// For a weapon known just from the reference data. Either pointer may be null; the ID, attack or
// level it would supply is then 0.
SDamageInfo PlayerHealth::CreateDamageInfo(const CRefWeapon* weapon, const CRefWeaponLVup* level, int64_t attackerPID,
                                           int32_t equipId) const {
    SDamageInfo info{.weaponId = weapon ? weapon->ID : 0, .equipId = equipId, .attack = level ? level->Attack : 0};
    return CreateDamageInfo(std::move(info), attackerPID, level ? level->CurrentLevel : 0);
}

// The other two overloads end here. The caller fills in weaponId, equipId and attack; this adds
// the weapon's hit effects, the state of the equipment that was hit and the expected loss.
SDamageInfo PlayerHealth::CreateDamageInfo(SDamageInfo info, int64_t attackerPID, int32_t level) const {
    CommonDefine::GetWeaponValues(info.weaponId, info.hitEffectId, info.hitAnimation);
    const CBattleEquipInfo* item = Me().FindEquip(info.equipId);
    // The hit effect and animation are already looked up at this point. Without the item, the
    // equipment and expected-loss fields keep the values they were passed with.
    if (!item) return info;
    info.equipInfo = *item;
    // These are the values before the hit. PlayRiderHit therefore treats the hit that wears out a
    // helmet as a hit on a working helmet.
    info.equipDurability = QueltoNetworkExtension::GetValue(&item->Stats, EEquipStat::Durability);
    info.equipDefence = QueltoNetworkExtension::GetValue(&item->Stats, EEquipStat::Defence);
    info.equipAbsorption = QueltoNetworkExtension::GetValue(&item->Stats, EEquipStat::Absorption);
    // The lambda lets the calculation apply the attacker's stacked hits. Of the two results,
    // OnPacketDamage uses the health loss and OnPackHitShield the loss of durability.
    const CommonDefine::HitDamage expectedDamage =
        CommonDefine::CalculateHit(info.attack, DamageFactor(), *item, [&](int32_t damage) {
            return GetWeaponEffectAddDamage(attackerPID, info.weaponId, level, info.equipId, damage);
        });
    info.descreaseDurability = expectedDamage.durability;
    info.descreaseHP = expectedDamage.health;
    return info;
}

// Looks for the attack value in three places, from the most to the least exact: the attacker's own
// weapon, the weapon's reference row, and the damage carried by the hit itself.
SDamageInfo PlayerHealth::PredictDamage(const Damage& hit, int32_t equipId) const {
    if (const Ref<NetworkPlayer> attacker = GameManager::Instance().FindPlayer(hit.id)) {
        if (CBattleEquipInfo* weapon = attacker->FindEquip(hit.serverWeaponID)) {
            // CreateDamageInfo takes the attacker from this field, so it must be written first.
            // The entry belongs to the attacker's equipment, which this const method does change.
            weapon->LastAttackerPID = hit.id;
            const Ref<Weapon> usedWeapon = attacker->FindWeapon(eWeaponType(weapon->ID));
            // If the attacker has the equipment but no matching weapon object, 0 is passed and the
            // equipment's attack value counts.
            return CreateDamageInfo(*weapon, equipId, usedWeapon ? usedWeapon->PhotonBaseDamage(hit.damage) : 0);
        }
    }
    const int32_t id = int32_t(hit.weaponType);
    if (!DataManager::GetRefWeapon(id))  // a firework spark: `weaponType` contains the ID of its burst instead
        return CreateDamageInfo({.equipId = equipId, .attack = hit.damage}, hit.id, 0);
    // The attacker or the weapon is unknown here, and with it the real level, so the row for level
    // 1 stands in.
    return CreateDamageInfo(DataManager::GetRefWeapon(id), DataManager::GetRefWeaponLVup(id, 1), hit.id, equipId);
}

// Sends a hit. The position is relative to a player for time bombs and fireworks: players' places differ by device.
void PlayerHealth::ReportHit(const Damage& hit, int32_t equipId, int32_t part) const {
    const auto hasEffect = [&](EEffectType effect) {
        return CommonDefine::GetWeaponEffectValue(int(hit.weaponType), hit.weaponLevel, effect).has_value();
    };
    Vector3 position = hit.effectPos;
    // A bomb at (3, 1, 10) on a player at (2, 0, 8) is sent as (1, 1, 2), an offset that also fits
    // where another device shows this player.
    if (hasEffect(EEffectType::EquipBomb)) position -= Me()._position();
    const Ref<NetworkPlayer> attacker = GameManager::Instance().FindPlayer(hit.id);
    if (attacker && hit.damageParts != eDamageParts::SHIELD && hasEffect(EEffectType::DivideDamage))
        position -= attacker->_position();
    // The request names the weapon, target, equipment and place but carries no amount of damage.
    // The predicted loss serves the display on this device.
    QueltoNetwork::Instance().HitReq(hit.id, hit.serverWeaponID, EHitTarget::Player, Me().ID, equipId, part, position);
}

// -- hits

void PlayerHealth::OnPacketDamage(Damage hit, bool isSendProtocol) {
    // Two flags share a name: the one in the hit decides whether it is handled at all, the
    // parameter whether it is reported to the server. The hit is a copy, so changes to it below do
    // not reach the caller.
    if (!hit.isSendProtocol || Me().IsDeath) return;
    if (!hit.Victim) hit.Victim = &Me();
    const int32_t equipId = GetEquipID(hit.damageParts);
    if (equipId == 0) return;  // nothing is equipped there
    const SDamageInfo info = PredictDamage(hit, equipId);
    const int32_t damage = Me().actionHitDamageForTutorial ? TUTORIAL_DAMAGE : info.descreaseHP;
    // Must be set before the number is shown and before HitVehiclePart is considered, as both
    // depend on it.
    hit.isInvincibility = Me().IsInvincibility();
    const Ref<PanelIngame> display = IsOwnHit(hit) ? PlayerScene::BattleDisplay() : Ref<PanelIngame>();
    if (display)
        display->AddDamageNumber(hit.effectPos, int32_t(hit.weaponType), damage, int32_t(hit.damageParts),
                                 hit.isInvincibility, hit.direction);
    if (hit.isSoulDamage) GameManager::Instance().EffectHitSoul(hit.effectPos);

    const Ref<NetworkPlayer> attacker = GameManager::Instance().FindPlayer(hit.id);
    const Ref<Weapon> weapon = attacker ? attacker->FindWeapon(hit.weaponType) : Ref<Weapon>();
    const EEquipType equipType = info.equipInfo.Type;
    // Chosen by the type of the item that was hit. Anything that is neither rider equipment nor a
    // shield is handled as the vehicle.
    const bool isRiderHit = equipType == EEquipType::Helmet || equipType == EEquipType::Armor;
    if (isRiderHit) {
        PlayRiderHit(hit, info, equipType == EEquipType::Helmet);
    } else if (equipType == EEquipType::Shield) {
        GameManager::Instance().EffectHitCar(hit.effectPos);
        if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("SHIELD_EFFECT");
    } else {
        PlayVehicleHit(hit, weapon && weapon->HitsWithoutSparks());
    }
    if (weapon) weapon->ShowStain(Me(), isRiderHit, hit.effectPos);
    // A rider flinches even while invincible, but vehicle parts can't break then. The part check
    // lowers the damage once more by the item's defence.
    if (isRiderHit)
        Flinch(info);
    else if (!hit.isInvincibility)
        HitVehiclePart(hit, DamageReckoning(damage, info.equipDefence));
    if (isSendProtocol) ReportHit(hit, equipId, int32_t(hit.damageParts));
    EffectProfileGuageUI(HP_BAR);
    if (!hit.isInvincibility) Me().actionHitDamageForTutorial(Me().ID);
    // Passes the health expected after this hit, which picks the enemy's voice. CharHP itself is
    // not lowered in this method.
    PlayEffectSound(CommonDefine::PartsToEquipType(hit.damageParts), weapon, float(std::max(CharHP.HP - damage, 0)));
}

void PlayerHealth::Flinch(const SDamageInfo& info) {
    const Ref<CharacterObject> rider = Me().Character;
    // Stun comes first: a stunned rider goes on with the stun animation, where a hit animation
    // would end in ShootIdle and make him look recovered.
    if (rider && Me().IsStun()) {
        rider->PlayStun(true);
    } else if (rider && info.hitAnimation != 0) {
        rider->SetAnimation(info.equipInfo.Type == EEquipType::Helmet ? Animation::HeadShot : Animation::Hit);
        rider->SetAnimationNext(Animation::ShootIdle);
    }
    if (!Me().Vehicle) return;
    Me().Vehicle->PlayHitMotion();
    Me().Vehicle->PlayDamage();
}

void PlayerHealth::PlayRiderHit(const Damage& hit, const SDamageInfo& info, bool isHeadHit) {
    const bool isEquipmentBroken = info.equipDurability <= 0;
    if (isEquipmentBroken && Me().Vehicle) Me().Vehicle->PlayDamage();
    // Body hits end here. The headshot voice and badge below are for heads whose helmet had no
    // durability left before the hit.
    if (!isHeadHit) return PlayDamage_Armor(info.equipDurability);
    if (isEquipmentBroken) {
        PlayerScene::PlayVoice(GameManager::Instance().IsSuperPower ? "VOX_SHOT_HEAD_SP" : "VOX_SHOT_HEAD");
        const Ref<UIIngameProfile> badge = IsOwnHit(hit) ? Me().UiProfile() : Ref<UIIngameProfile>();
        if (badge) badge->PlayHeadshot();
    }
    PlayDamage_Helmet(info.equipDurability);
}

void PlayerHealth::PlayVehicleHit(const Damage& hit, bool withoutSparks) {
    // A position of zero means that no place is known; sparks would otherwise appear at the
    // world's origin.
    if (hit.effectPos != Vector3(0) && !withoutSparks) GameManager::Instance().EffectHitCar(hit.effectPos);
    if (Me().Vehicle) Me().Vehicle->PlayDamage();
}

// Hits never lower a part's durability: a part breaks only if a single hit is strong enough.
void PlayerHealth::HitVehiclePart(Damage& hit, int32_t damage) {
    if (!Me().Vehicle) return;
    // Turns the part into an index into VehiclePartHP, with the front tyre at 0. Parts before it
    // or past the end of the array can't break, so the whole vehicle shakes instead. The test for
    // negative values must come before the cast to size_t.
    const int32_t partIndex = int32_t(hit.damageParts) - int32_t(eDamageParts::CAR_TIRE_FRONT);
    if (partIndex < 0 || size_t(partIndex) >= VehiclePartHP.size()) {
        Me().Vehicle->PlayHitMotion();
        Me().Vehicle->PlayDamage();
        return;
    }
    hit.partsDamage = damage;
    // With 100 HP, a hit of 100 breaks the part, while two hits of 80 leave it whole.
    if (VehiclePartHP[size_t(partIndex)].HP - damage <= 0) Me().Vehicle->BreakParts(hit.damageParts);
}

void PlayerHealth::OnPackHitShield(Damage hit) {
    if (!hit.isSendProtocol) return;
    hit.isInvincibility = Me().IsInvincibility();
    // The prediction is needed just for the number on display, so it is skipped for other players'
    // hits. The number is the shield's loss of durability, not of health.
    if (const Ref<PanelIngame> display = IsOwnHit(hit) ? PlayerScene::BattleDisplay() : Ref<PanelIngame>()) {
        const SDamageInfo info = PredictDamage(hit, GetEquipID(hit.damageParts));
        display->AddDamageNumber(hit.effectPos, hit.serverWeaponID, info.descreaseDurability, int32_t(hit.damageParts),
                                 hit.isInvincibility, hit.direction);
    }
    if (hit.damageParts == eDamageParts::SHIELD) {
        GameManager::Instance().EffectHitCar(hit.effectPos);
        if (Me().Vehicle) Me().Vehicle->PlayHitShieldEffect();
        // The sound is for a shield that outlasts the hit: with 50 HP left, a hit of 50 is silent
        // here.
        if (ShieldHP.HP - hit.damage > 0 && Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("SHIELD_EFFECT");
    }
    // Reported against the shield slot with part 0, whatever part the hit names.
    ReportHit(hit, GetEquipID(eDamageParts::SHIELD), 0);
    if (!Me().IsDeath && IsPossibleShield()) EffectProfileGuageUI(SHIELD_BAR);
}

// -- sounds

void PlayerHealth::PlayEffectSound(EEquipType hitItemType, const Ref<Weapon>& weapon, float hp) {
    const Ref<SoundControl> sound = Me().SoundControl;
    if (!sound) return;
    // The weapon's own sound comes on top of the sounds chosen below, not in place of them.
    if (weapon && !weapon->HitSound().empty()) sound->PlayCharacterEffect(weapon->HitSound());
    if (hitItemType == EEquipType::Vehicle) {
        const bool isDinosaur = Me().Vehicle && Me().Vehicle->AssetID() == DINOSAUR_ID;
        return sound->PlayVehicleEffect(isDinosaur ? "HIT_DINO" : "HIT_CAR");
    }
    if (hitItemType != EEquipType::Helmet && hitItemType != EEquipType::Armor) return;
    // Without a helmet or armour, the blow itself is heard, in the weapon's version if the weapon
    // is known.
    if (!(hitItemType == EEquipType::Helmet ? IsHelmet() : IsArmor())) {
        sound->PlayCharacterEffect(weapon ? weapon->UnprotectedHitSound() : "HIT_MAN");
    }
    if (!Me().IsEnemy()) {
        const bool hasSuperPower = Me().IsMy() && GameManager::Instance().IsSuperPower;
        return sound->PlayCharacterVoice(hasSuperPower ? "VOX_HIT_PC_SP" : "VOX_HIT_PC");
    }
    // Enemies sound worse as their health falls. With a maximum of 100, 90 HP left gives phase 1,
    // 50 gives phase 2 and 20 gives phase 3. At full health they stay silent.
    const float rate = hp / float(m_hpMax);
    if (rate < 1)
        sound->PlayCharacterVoice(rate < 0.3f   ? "VOX_HIT_NPC_PHASE_3"
                                  : rate < 0.7f ? "VOX_HIT_NPC_PHASE_2"
                                                : "VOX_HIT_NPC_PHASE_1");
}

// -- hits on equipment

void PlayerHealth::PlayDamage_Helmet(int32_t durability) {
    GameManager& battle = GameManager::Instance();
    if (durability <= 0) {
        const Ref<CharacterObject> rider = Me().Character;
        // A worn-out helmet no longer shields the head, so the effect moves from the helmet to the
        // head, or to the rider's root object if there is no head.
        if (rider) battle.EffectHitHead(rider->HeadTrans() ? rider->HeadTrans() : Ref<Object>(rider->Host()));
        return;
    }
    if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("HELMET_EFFECT");
    if (Me().m_equipHelmet) battle.EffectHitArmor(Me().m_equipHelmet->GetPosition());
}

void PlayerHealth::PlayDamage_Armor(int32_t durability) {
    const Ref<Armor> armor = Me().m_equipArmor;
    if (durability > 0 && Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("ARMOR_EFFECT");
    // The sound above needs no armour object, but both effects below take their position from it.
    if (!armor) return;
    if (durability > 0)
        GameManager::Instance().EffectHitArmor(armor->GetPosition());
    else
        GameManager::Instance().EffectHitMan(armor->GetPosition());
}

void PlayerHealth::PlayDamage_Shield(int32_t durability) {
    if (durability <= 0) return;
    if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("SHIELD_EFFECT");
    if (Me().m_weaponShield) Me().m_weaponShield->Damage();
}

void PlayerHealth::PlayBreak_Helmet() {
    if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("HELMET_EFFECT", SoundControl::BREAK_SOUND);
    // The effect appears at the armour, as when the armour breaks.
    if (Me().m_equipArmor) GameManager::Instance().EffectBreakArmor(Me().m_equipArmor->GetPosition());
    // Respawn later calls Refresh on this same member and hides the hair again.
    if (Me().m_equipHelmet) Me().m_equipHelmet->Delete();
    if (Me().Character) Me().Character->ShowHair(true);
}

void PlayerHealth::PlayBreak_Armor() {
    if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("ARMOR_EFFECT", SoundControl::BREAK_SOUND);
    if (!Me().m_equipArmor) return;
    // The position has to be read before the armour is deleted.
    GameManager::Instance().EffectBreakArmor(Me().m_equipArmor->GetPosition());
    Me().m_equipArmor->Delete();
}

void PlayerHealth::PlayBreak_Shield() {
    const bool isLocalPlayer = Me().IsMy();
    if (Me().SoundControl) Me().SoundControl->PlayEquipmentEffect("SHIELD_EFFECT", SoundControl::BREAK_SOUND);
    // The local player's shield is held by GameManager, other players' shields by the player.
    // Without a shield object there is nothing to animate, and the shield is removed at once.
    const Ref<Shield> shield = isLocalPlayer ? GameManager::Instance().WeaponShield() : Me().m_weaponShield;
    if (!shield) return RemoveShield();
    const float seconds = shield->PlayBrokenAnimation();
    if (isLocalPlayer) {
        // Waits for the length of the animation, so that the shield isn't taken away while it is
        // still breaking.
        Me().Restart("BreakShield", After(seconds, [this] { RemoveShield(); }));
        return;
    }
    // The shield falls apart where it was held. It no longer stops hits, and the server's message that it is down,
    // which follows at once, must not hide it.
    IsShield = false;
    shield->EnableCollider(false);
    // Without a parent, the shield no longer moves with the rider, and the local angles and scale
    // set next count in world space. They must therefore follow this call.
    shield->Host()->SetParent({});
    shield->Host()->SetLocalAngles({0, 180, 0});
    shield->Host()->SetLocalScale({2, 2, 2});
    if (Me().Character) {
        Me().Character->SetAnimation(Animation::ShieldBroken);
        Me().Character->SetAnimationNext(Animation::ShootIdle);
    }
    // The shield is captured as well and tested again, because it may be gone when the time is up.
    Me().Restart("BreakShield", After(seconds, [this, shield] {
                     ShowShield(false);
                     if (!shield) return;
                     if (ShieldHP.HP > 0)
                         shield->Refresh();  // repaired meanwhile
                     else
                         shield->SetActive(false);
                 }));
}
