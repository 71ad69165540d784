/*
 * Packs battle values into the fields of a packet and unpacks them again. Lists of records are
 * split into parallel columns, one per field, where the same index belongs to the same entry.
 * Writing and reading methods form pairs that must agree on the fields they use, so change both
 * sides together. The writing methods return the packet itself, so that calls can be chained.
 */
#include "game/managers/network/unit_control.h"

#include "game/managers/state/account_manager.h"

static int64_t OwnPID() { return AccountManager::Instance().PID(); }

UnitControl& UnitControl::SentByMe() { return Send(OwnPID()); }
UnitControl& UnitControl::SendAndReceiveByMe() { return SendAndReceive(OwnPID()); }
bool UnitControl::IsMe() const { return sender == OwnPID(); }

UnitControl& UnitControl::VectorList(const std::vector<Vector3>& list) {
    // Clearing first lets a reused packet replace its old vectors; an empty list leaves none.
    xList.clear();
    yList.clear();
    zList.clear();
    for (const Vector3& vector : list) {
        xList.push_back(vector.x);
        yList.push_back(vector.y);
        zList.push_back(vector.z);
    }
    return *this;
}
std::vector<Vector3> UnitControl::GetVectorList() const {
    std::vector<Vector3> vectors;
    // With columns of unequal length, say three x and two y, the index would run past the shorter
    // one, so the result is empty.
    if (xList.size() != yList.size() || yList.size() != zList.size()) return vectors;
    for (size_t i = 0; i < xList.size(); ++i) vectors.emplace_back(xList[i], yList[i], zList[i]);
    return vectors;
}

UnitControl& UnitControl::SetWeaponEffect(const std::vector<CommonDefine::WeaponEffectValue>& effects) {
    // Unlike in VectorList, an empty list leaves the stored effects as they are.
    if (effects.empty()) return *this;
    for (auto* column :
         {&weaponEffectType, &weaponConditionType, &weaponTargetType, &weaponDuration, &weaponValue1, &weaponValue2})
        column->clear();
    for (const CommonDefine::WeaponEffectValue& effect : effects) {
        weaponEffectType.push_back(int32_t(effect.EffectType));
        weaponConditionType.push_back(int32_t(effect.ActiveType));
        weaponTargetType.push_back(int32_t(effect.TargetType));
        weaponDuration.push_back(effect.Duration);
        weaponValue1.push_back(effect.Value1);
        weaponValue2.push_back(effect.Value2);
    }
    return *this;
}
std::vector<CommonDefine::WeaponEffectValue> UnitControl::GetWeaponEffect() const {
    std::vector<CommonDefine::WeaponEffectValue> effects;
    // The type column sets the number of effects, and gaps in other columns read as 0: two types
    // with one duration give the second effect a Duration of 0.
    const auto valueAt = [](const std::vector<int32_t>& values, size_t i) { return i < values.size() ? values[i] : 0; };
    for (size_t i = 0; i < weaponEffectType.size(); ++i)
        effects.push_back({.EffectType = EEffectType(weaponEffectType[i]),
                           .ActiveType = CommonDefine::eWeaponActiveType(valueAt(weaponConditionType, i)),
                           .TargetType = CommonDefine::eWeaponOptionTarget(valueAt(weaponTargetType, i)),
                           .Duration = valueAt(weaponDuration, i),
                           .Value1 = valueAt(weaponValue1, i),
                           .Value2 = valueAt(weaponValue2, i)});
    return effects;
}

// Some values of a hit use fields with other names, because a packet has no fields for them.
UnitControl& UnitControl::SetDamage(const CommonDefine::Damage& hit) {
    damage = hit.damage;
    partsDamage = hit.partsDamage;
    // The level travels in debuff, the weapon type in index0 and the damaged parts in index1.
    // Setting these fields for another purpose afterwards would corrupt the hit.
    debuff = hit.weaponLevel;
    index0 = int32_t(hit.weaponType);
    index1 = int32_t(hit.damageParts);
    isFatality = hit.isFatality;
    isPlayer = hit.isPlayer;
    isChar = hit.isChar;
    isInvincibility = hit.isInvincibility;
    isActiveSoul = hit.isSoulDamage;
    value = hit.restrictionValue;
    restriction = int32_t(hit.restriction);
    direction = hit.direction;
    return Vector0(hit.effectPos).Vector1(hit.restrictionPos);
}
CommonDefine::Damage UnitControl::GetDamage() const {
    // Reverses SetDamage, so it gives a meaningful hit only for a packet filled there. The numbers
    // are cast back to enums without a range check.
    CommonDefine::Damage hit;
    hit.damage = damage;
    hit.partsDamage = partsDamage;
    hit.weaponLevel = debuff;
    hit.weaponType = CommonDefine::eWeaponType(index0);
    hit.damageParts = CommonDefine::eDamageParts(index1);
    hit.isFatality = isFatality;
    hit.isPlayer = isPlayer;
    hit.isChar = isChar;
    hit.isInvincibility = isInvincibility;
    hit.isSoulDamage = isActiveSoul;
    hit.restrictionValue = value;
    hit.restriction = CommonDefine::eRestriction(restriction);
    hit.direction = direction;
    hit.effectPos = GetVector0();
    hit.restrictionPos = GetVector1();
    return hit;
}
