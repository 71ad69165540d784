/*
 * Keeps a cloud hovering above the player given to Init and scales it by the hit count passed to
 * Add. OnFrame follows the player while the "grow" routine changes the size. Shock and Remove both
 * end by destroying the host object, at once or after a delay.
 */
#include "game/battle/weapons/thrown/shock_cloud.h"

#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/foundation/utility_objects.h"
#include "render/effects.h"

COMPONENT(ShockCloud, MonoBehaviourObject)

static constexpr float SCALE[] = {0, 0.3f, 0.5f, 0.7f, 1};  // by number of hits

void ShockCloud::Init(Ref<NetworkPlayer> victim) {
    m_target = victim;
    Utility::SetActive(cloudObject, true);
}

void ShockCloud::OnFrame() {
    if (m_target) _position(m_target->_position() + Vector3(0, addHeight, 0));
}

void ShockCloud::Add(int count) {
    if (addEffect) addEffect->Play();
    // Starts from the current size, so a hit during an earlier growth causes no jump.
    if (cloudObject) Restart("grow", coScaleUp(cloudObject->LocalScale().x, SCALE[std::clamp(count, 0, 4)]));
}

Routine ShockCloud::coScaleUp(float from, float to) {
    for (float rate = 0; rate < 1;) {
        co_await NextFrame();
        // At 1.5 per second, growing takes about 0.67 seconds.
        rate = std::min(rate + WorldClock().delta * 1.5f, 1.f);
        cloudObject->SetLocalScale(Vector3(std::lerp(from, to, rate)));
    }
}

void ShockCloud::Shock() {
    if (ShockEffect && m_target) {
        const Ref<Object> flash = ShockEffect->Copy();
        flash->SetPosition(m_target->_position());
        flash->DestroyAfter(5);
    }
    Host()->Destroy();
}

void ShockCloud::Remove() {
    if (cloud) cloud->Stop();
    Host()->DestroyAfter(3);
}
