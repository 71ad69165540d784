/*
 * Checks each frame whether its player is in the way of the view, and changes the player's Alpha
 * only when the answer differs from the last one.
 */
#include "game/battle/effects/fade_between_anb.h"

#include "game/battle/player/network_player.h"
#include "game/rules/geometry.h"
#include "world/world.h"

COMPONENT(FadeBetweenAnB, MonoBehaviourObject)

void FadeBetweenAnB::OnStart() { m_player = Host()->Get<NetworkPlayer>(); }

void FadeBetweenAnB::OnEnable() {
    // Runs after OnLateFrame, which moves the camera: a dodge can take it into a teammate's vehicle within one frame.
    Listen(World::Current().OnEffects, [this](float) { Update(); });
}

void FadeBetweenAnB::Reset() {
    if (m_player) m_player->Alpha = 1;
    m_isFaded = false;
}

bool FadeBetweenAnB::IsInTheWay() const {
    if (!target || !m_player || m_player->IsDeath) return false;
    // Heights are ignored. If `forward` has length 1, the cross product's length is the sideways
    // distance: an offset of 30 ahead and 5 aside gives 5.
    const Vector3 forward = Utility::Y(target->Forward(), 0), offset = Utility::Y(_position() - target->Position(), 0);
    return length(cross(forward, offset)) < attackableDistance;
}

void FadeBetweenAnB::Update() {
    const bool isInTheWay = IsInTheWay();
    if (isInTheWay == m_isFaded) return;
    if (isInTheWay)
        m_player->Alpha = alpha;
    else
        Reset();
    m_isFaded = isInTheWay;
    if (m_player) m_player->FollowAlpha();
}
