/*
 * Turns one fired shot into several. Each carrier copies `orgSub` with CreateSubShot and launches
 * the copies with FireSubShot, so they carry its shooter, team, weapon and damage. The fan and the
 * pair release everything inside OnFire and destroy themselves there, while the burst stays alive
 * and releases its arrows from OnFrame.
 */
#include "game/battle/weapons/multi_bows.h"

#include "game/battle/player/network_player.h"
#include "game/refdata/data_manager.h"

COMPONENT(RepeatingCrossbow, CrossBow)
COMPONENT(ThreeWayBow, CrossBow)
COMPONENT(Twinbow, CrossBow)
COMPONENT(CarrierShot, Projectile)
COMPONENT(RepeatingArrow, CarrierShot)
COMPONENT(MultiArrow, CarrierShot)
COMPONENT(TwinArrowLauncher, CarrierShot)
COMPONENT(TwinArrow, Arrow)

using namespace CommonDefine;
using NORQ::ReferenceTable::DataManager;

// -- arrows one after the other

void RepeatingArrow::OnFire(Vector3 direction) {
    if (m_ownPlayer) m_initPosition = _position() - m_ownPlayer->_position();
    Host()->SetForward(direction);
    PlayFlightSound();
    // Starts with a full delay, so that the first arrow leaves in the next OnFrame instead of one
    // delay later.
    if (const auto* row = DataManager::GetRefWeapon(m_weaponType)) m_time = float(row->ConsecutiveDelay) * 0.001f;
}

void RepeatingArrow::OnFrame() {
    m_time += WorldClock().delta;
    const auto* row = DataManager::GetRefWeapon(m_weaponType);
    if (!row || !orgSub) return;
    const float delay = float(row->ConsecutiveDelay) * 0.001f;
    // Releases at most one arrow per frame and keeps the remainder, so that the rate doesn't
    // depend on the frame rate: with a delay of 0.1 s, a time of 0.13 s leaves 0.03 s for the next
    // arrow.
    if (m_time >= delay) {
        m_time -= delay;
        FireSubShot(CreateSubShot(orgSub, _position()), Host()->Forward());
        if (++m_count >= row->ConsecutiveCount) return Host()->Destroy();
    }
    if (m_ownPlayer) _position(m_ownPlayer->_position() + m_initPosition);
}

// -- arrows in a fan

std::vector<float> MultiArrow::Angles(int count, float wayAngle) {
    // Five arrows and a `wayAngle` of 15 make two pairs with a step of 7.5: 0, 7.5, -7.5, 15, -15.
    // Two arrows get 7.5 and -7.5, and a count of 0 gives an empty list.
    std::vector<float> angles;
    if (count % 2 == 1) angles.push_back(0);
    const int pairCount = count / 2;
    constexpr float SINGLE_PAIR_ANGLE = 7.5f;  // a single pair flies closer together
    const float angleStep = count == 2 ? SINGLE_PAIR_ANGLE : wayAngle / float(pairCount);
    for (int i = 1; i <= pairCount; ++i) {
        angles.push_back(angleStep * float(i));
        angles.push_back(-angleStep * float(i));
    }
    return angles;
}

void MultiArrow::OnFire(Vector3 direction) {
    const auto* row = DataManager::GetRefWeapon(m_weaponType);
    // Without a table row or a template the count is 0: nothing is released, and the carrier just
    // disappears.
    const std::vector<float> angles = Angles(row && orgSub ? row->ShootingCount : 0, wayAngle);
    for (std::size_t i = 0; i < angles.size(); ++i) Release(Normalized(direction), angles[i], i == 0);
    Host()->Destroy();
}

void MultiArrow::Release(Vector3 direction, float angle, bool hasSound) {
    const Ref<Projectile> arrow = CreateSubShot(orgSub, _position());
    if (arrow->m_audioSource && !hasSound) arrow->m_audioSource->SetEnabled(false);
    FireSubShot(arrow, AxisAngle({0, 1, 0}, angle) * direction);
}

// -- two parallel arrows

void TwinArrowLauncher::OnFire(Vector3 direction) {
    Host()->SetForward(direction);
    Release(1, -gap);
    Release(2, gap);
    Host()->Destroy();
}

void TwinArrowLauncher::Release(int index, float offsetX) {
    if (!orgSub || !orgSub.As<TwinArrow>()) return;
    const Ref<TwinArrow> arrow = CreateSubShot(orgSub, _position() + Vector3(offsetX, 0, 0)).As<TwinArrow>();
    // Must be set before FireSubShot, which runs the arrow's OnFire at once.
    arrow->index = index;
    FireSubShot(arrow, Host()->Forward());
    if (index == 2 && arrow->m_audioSource) arrow->m_audioSource->SetEnabled(false);  // one sound is enough
}
