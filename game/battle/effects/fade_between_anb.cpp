#include "game/battle/effects/fade_between_anb.h"

#include "game/battle/game_manager.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/network_player.h"
#include "game/rules/geometry.h"

COMPONENT(FadeBetweenAnB, MonoBehaviourObject)

void FadeBetweenAnB::OnStart() { m_player = Host()->Get<NetworkPlayer>(); }

void FadeBetweenAnB::Reset() {
    if (m_player) m_player->Alpha = 1;
    m_isFaded = false;
}

// In the intro the camera shows the local player from outside: teammates behind that player hide nothing.
bool FadeBetweenAnB::IsBehindLocalPlayer() const {
    constexpr float MIN_DEPTH = 50;  // a camera nearer to the local player is about to take the player's view
    const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
    if (!phases || phases->Phase != CommonDefine::ePhase::INTRO) return false;
    const auto depthInView = [&](const NetworkPlayer& player) {
        return dot(target->Forward(), player._position() - target->Position());
    };
    const Ref<NetworkPlayer> localPlayer = GameManager::Instance().Player;
    return localPlayer && depthInView(*localPlayer) > MIN_DEPTH && depthInView(*m_player) > depthInView(*localPlayer);
}

bool FadeBetweenAnB::IsInTheWay() const {
    if (!target || !m_player || m_player->IsDeath || IsBehindLocalPlayer()) return false;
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
