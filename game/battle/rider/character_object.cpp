#include "game/battle/rider/character_object.h"

#include <algorithm>

#include "game/foundation/utility_objects.h"

COMPONENT(CharacterObject, BaseObject)

std::string CharacterObject::GetAnimClipName(EAnimation animation) const {
    switch (animation) {
        case EAnimation::ShootIdle: return shootIdle;
        case EAnimation::ShootWait: return shootWait;
        case EAnimation::Shoot: return shoot;
        case EAnimation::Defence: return "defencing";
        case EAnimation::ShieldBroken: return "shield broken";
        case EAnimation::HeadShot: return "head shot";
        case EAnimation::Hit: return "hit";
        case EAnimation::Pull: return "harpoon_pulled";
        case EAnimation::Stun: return "stun";
        case EAnimation::Escape: return "car escape";
        default: return "idle";
    }
}

std::string CharacterObject::GetClip(const std::string& clip, bool isBike) const {
    const bool hasTwin = std::ranges::find(allAnimationList, clip + "_bike") != allAnimationList.end();
    return isBike && hasTwin ? clip + "_bike" : clip;
}

float CharacterObject::SetAnimation(EAnimation animation, bool immediate) {
    if (!Motion || (!immediate && animation == m_lastAnim)) return 0;
    m_lastAnim = animation;
    const bool isBike = m_vehicleType == EVehicle::Bike;
    Motion->Stop();
    if (isBike && Pivot) Motion->Play("idle_bike");  // the legs stay on the bike
    const Ref<ClipState> upper = Motion->State(GetClip(GetAnimClipName(animation), isBike));
    if (!upper) return 0;
    upper->only = isBike ? Pivot : Ref<Object>();
    upper->layer = isBike ? 10 : 0;
    Motion->Play(upper->Name());
    return upper->Length();
}

// -- weapons

static void PutInto(const Ref<Object>& weapon, const Ref<Object>& hand) {
    weapon->SetParent(hand, Keep::Local);
    Utility::Reset(weapon);
}

void CharacterObject::SetRangeWeapon(const Ref<Object>& weapon) {
    if (weapon && Weapon_Range) PutInto(weapon, Weapon_Range);
}

void CharacterObject::SetMeleeWeapon(const Ref<Object>& weapon) {
    if (!weapon || !Weapon_Melee) return;
    PutInto(weapon, Weapon_Melee);
    weapon->SetLocalAngles({-30, -90, -90});
    weapon->SetLocalScale({1.5f, 1.5f, 1.5f});
}

void CharacterObject::Init(NetworkPlayer&) {}
void CharacterObject::SetTarget(bool, Vector3) {}
void CharacterObject::SetDirection(Vector3) {}
void CharacterObject::SetAnimationNext(EAnimation) {}
void CharacterObject::PlayStun(bool) {}
void CharacterObject::PlayDeath() {}
void CharacterObject::PlayEscape() {}
void CharacterObject::PlayCelemony() {}
void CharacterObject::SetRun(bool) {}
void CharacterObject::ShowHair(bool) {}
void CharacterObject::SetAlpha(float) {}
void CharacterObject::ActiveAllRenderer(bool) {}
void CharacterObject::ActiveAllCollider(bool) {}
void CharacterObject::ActiveDebuff(CommonDefine::eDebuff) {}
void CharacterObject::SetShaderControl() {}
void CharacterObject::PlaySuperPower() {}
void CharacterObject::StopSuperPower() {}
void CharacterObject::ClearCallback() {}
void CharacterObject::Reset() {}
Vector3 CharacterObject::HeadPosition() const { return {}; }
void CharacterObject::OnAwake() {}
