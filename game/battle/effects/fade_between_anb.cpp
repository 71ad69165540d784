#include "game/battle/effects/fade_between_anb.h"

#include "game/battle/player/network_player.h"
#include "game/rules/geometry.h"

COMPONENT(FadeBetweenAnB, MonoBehaviourObject)

void FadeBetweenAnB::OnStart() { m_player = Host()->Get<NetworkPlayer>(); }

void FadeBetweenAnB::Reset() {
    if (m_player) m_player->Alpha = 1;
    m_isFaded = false;
}

bool FadeBetweenAnB::IsInTheWay() const {
    if (!target || !m_player || m_player->IsDeath) return false;
    const Vector3 forward = Utility::Y(target->Forward(), 0), offset = Utility::Y(_position() - target->Position(), 0);
    return length(cross(forward, offset)) < attackableDistance;
}

void FadeBetweenAnB::OnLateFrame() {
    const bool isInTheWay = IsInTheWay();
    if (isInTheWay == m_isFaded) return;
    if (!isInTheWay) return Reset();
    m_player->Alpha = alpha;
    m_isFaded = true;
}
