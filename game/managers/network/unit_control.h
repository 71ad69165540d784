// A packet between the objects of a battle. It is never delivered. Chained calls fill it:
// QueltoNetwork::Packet(ePacket::VAMPIRE_DOT).SentByMe().Receive(victim).RefID(weapon)
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "game/rules/common_define.h"

// One flat struct serves different packet types, so a packet uses some fields and leaves the rest
// at zero, false or empty. The setters change this object and return a reference to it, which lets
// a chain start from a temporary. Such a reference dies with the temporary at the end of the full
// expression, so copy the result to keep it.
struct UnitControl {
    UnitControl() = default;
    explicit UnitControl(CommonDefine::ePacket packet) : type(packet) {}

    CommonDefine::ePacket type{};
    // The default receiver is 0, which is not a broadcast: call ReceiveAll, which stores -1, to
    // reach all players.
    int64_t sender = 0, receiver = 0;  // player ids; a negative receiver means all players
    int64_t refID = 0;
    int32_t damage = 0, partsDamage = 0;
    int32_t index0 = 0, index1 = 0;
    int32_t Hp0 = 0, Hp1 = 0;
    int32_t debuff = 0, restriction = 0, direction = 0;
    bool isFatality = false, isPlayer = false, isChar = false;
    bool isInvincibility = false, isOnOff = false, isActiveSoul = false;
    float value = 0;
    float x0 = 0, y0 = 0, z0 = 0, x1 = 0, y1 = 0, z1 = 0;
    // Parallel lists: entry i of the three makes one point. Change them together, because
    // GetVectorList returns nothing when their lengths differ.
    std::vector<float> xList, yList, zList;
    std::string message;
    std::vector<int32_t> equips;
    std::vector<int32_t> weaponEffectType, weaponConditionType, weaponTargetType, weaponDuration, weaponValue1,
        weaponValue2;

    // The comma operator assigns first and then yields *this; assignment binds tighter than the
    // comma, so no brackets are needed.
    UnitControl& Send(int64_t id) { return sender = id, *this; }
    UnitControl& Receive(int64_t id) { return receiver = id, *this; }
    UnitControl& ReceiveAll() { return Receive(-1); }
    UnitControl& SendAndReceive(int64_t id) { return Send(id).Receive(id); }
    UnitControl& SentByMe();
    UnitControl& SendAndReceiveByMe();

    UnitControl& Message(std::string text) { return message = std::move(text), *this; }
    UnitControl& Equips(std::vector<int32_t> ids) { return equips = std::move(ids), *this; }
    UnitControl& RefID(int64_t id) { return refID = id, *this; }
    UnitControl& Index0(int32_t index) { return index0 = index, *this; }
    UnitControl& Index1(int32_t index) { return index1 = index, *this; }
    UnitControl& Value(float number) { return value = number, *this; }
    UnitControl& Debuff(int32_t index) { return debuff = index, *this; }
    // Replaces the whole value instead of adding bits: Restriction(1).Restriction(2) leaves 2, so
    // combine the bits before the call.
    UnitControl& Restriction(int32_t bits) { return restriction = bits, *this; }
    UnitControl& Damage(int32_t amount) { return damage = amount, *this; }
    UnitControl& PartsDamage(int32_t amount) { return partsDamage = amount, *this; }
    // Stored in direction, so a packet can't carry a number and a direction at the same time.
    UnitControl& Number(int32_t number) { return direction = number, *this; }
    // A value below zero is stored as 0, so hp = -30 gives Hp0 = 0. Damage and PartsDamage store
    // their amounts unchanged.
    UnitControl& HP0(int32_t hp) { return Hp0 = std::max(hp, 0), *this; }
    UnitControl& HP1(int32_t hp) { return Hp1 = std::max(hp, 0), *this; }
    UnitControl& IsFatality(bool isSet) { return isFatality = isSet, *this; }
    UnitControl& IsPlayer(bool isSet) { return isPlayer = isSet, *this; }
    UnitControl& IsChar(bool isSet) { return isChar = isSet, *this; }
    UnitControl& IsInvincibility(bool isSet) { return isInvincibility = isSet, *this; }
    UnitControl& IsActiveSoul(bool isSet) { return isActiveSoul = isSet, *this; }
    UnitControl& IsOnOff(bool isSet) { return isOnOff = isSet, *this; }
    UnitControl& Vector0(Vector3 v) { return x0 = v.x, y0 = v.y, z0 = v.z, *this; }
    UnitControl& Vector1(Vector3 v) { return x1 = v.x, y1 = v.y, z1 = v.z, *this; }
    UnitControl& VectorList(const std::vector<Vector3>& list);
    UnitControl& SetWeaponEffect(const std::vector<CommonDefine::WeaponEffectValue>& effects);  // ignored if empty
    UnitControl& SetDamage(const CommonDefine::Damage& hit);

    CommonDefine::ePacket GetPacketType() const { return type; }
    Vector3 GetVector0() const { return {x0, y0, z0}; }
    Vector3 GetVector1() const { return {x1, y1, z1}; }
    std::vector<Vector3> GetVectorList() const;  // empty if the lists of x, y and z differ in length
    std::vector<CommonDefine::WeaponEffectValue> GetWeaponEffect() const;
    CommonDefine::Damage GetDamage() const;  // only the values that SetDamage stores
    bool IsMe() const;                       // true if the local player has sent it
};
