// Turns the rider's upper body in the direction of aim, horizontally and with a short delay.
#include "game/battle/rider/character_object.h"
#include "game/rules/geometry.h"

static constexpr float TARGET_DISTANCE = 3;  // distance from the rider to the target

// Can be called again: an existing target is kept and only put straight ahead, one unit away,
// without the delay that TurnToAim adds.
void CharacterObject::CreateTarget(const Ref<Object>& parent) {
    const Ref<Object> parentObject = parent ? parent : Ref<Object>(Host());
    if (!Target) {
        Target = Object::Create("LookAt_" + std::to_string(ID), parentObject);
        Target->SetLocalPosition(Vector3(0));
    }
    m_lastForward = parentObject->Forward();
    Target->SetPosition(_position() + m_lastForward);
}

void CharacterObject::SetTarget(IsPosition isPosition, Vector3 positionOrDirection) {
    // Heights are removed from a position, so only the horizontal bearing counts. For a rider at
    // (0, 1, 0), the position (3, 2, 4) gives (3, 0, 4), stored as (0.6, 0, 0.8).
    const Vector3 direction =
        isPosition ? Utility::Y(positionOrDirection, 0) - Utility::Y(_position(), 0) : positionOrDirection;
    // A position right above or below the rider has no bearing, so the previous aim stays.
    if (Normalized(direction) == Vector3(0)) return;
    m_lastForward = Normalized(direction);
    m_hasAim = true;
}

void CharacterObject::SetScreenDirection() { SetTarget(DIRECTION, {0, 0, -1}); }

Vector3 CharacterObject::HeadPosition() const { return HeadObject ? HeadObject->Position() : _position(); }

void CharacterObject::OnLateFrame() {
    // SetAnimation only records its choice, and the clip starts here. After several calls in one
    // frame, only the last one plays. `m_lastAnim` must be updated before Play, because
    // CoUpdateAnim compares the two.
    if (m_lastAnim != m_currAnim) {
        m_lastAnim = m_currAnim;
        Play(m_lastClip);
    }
    if (Pivot && !m_isDead) TurnToAim();
    if (m_isDust && m_Dust) KickUpDust();
}

// A hidden rider stops playing its clip. This starts the clip again when the rider is shown.
void CharacterObject::OnDisable() { m_lastAnim = EAnimation::Count; }

void CharacterObject::TurnToAim() {
    const Ref<Object> seat = Host()->Parent();
    if (!Target) CreateTarget(seat);
    // Until SetTarget is first given a usable direction, the rider looks where the seat points.
    if (!m_hasAim && seat) m_lastForward = seat->Forward();
    const Vector3 aim = _position() + m_lastForward * TARGET_DISTANCE;
    // The delay comes from smoothing the target's position; the body then faces the target
    // directly.
    Target->SetPosition(SmoothDamp(Target->Position(), aim, m_lookAtVelocity, LookAtDamping, WorldClock().delta));

    const Vector3 direction = Normalized(Utility::Y(Target->Position() - _position(), 0));
    // The clip's index also selects its base rotation. Without a bearing or an entry for the clip,
    // the pivot stays as it is.
    if (direction == Vector3(0) || m_lastClipIndex < 0 || size_t(m_lastClipIndex) >= allQuaternionList.size()) return;
    const bool isTwisted = m_lastAnim == EAnimation::Provoke || m_lastAnim == EAnimation::Hit ||
                           m_lastAnim == EAnimation::Pull || m_lastAnim == EAnimation::Celemony;
    const float turnAngle = IsOnBike() && isTwisted ? ExceptionBikeRotation : 0;
    // The clip's base rotation applies first, then the turn towards the aim.
    Pivot->SetRotation(LookRotation(AxisAngle({0, 1, 0}, turnAngle) * direction) *
                       allQuaternionList[size_t(m_lastClipIndex)].quat);
}
