#include "game/battle/player/network_player.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/melee/rope.h"
#include "game/battle/weapons/melee/vampire_chain.h"

COMPONENT(HarpoonChain, MonoBehaviourObject)
COMPONENT(VampireChain, MonoBehaviourObject)

void HarpoonChain::Init(Ref<NetworkPlayer> puller, Ref<NetworkPlayer> pulled) {
    SetActive(true);
    m_from = std::move(puller);
    m_to = std::move(pulled);
}

void HarpoonChain::OnLate() {
    StretchRope(m_harpoonLine, LineRootTrans);
    if (!m_to || m_to->IsDeath || !m_from || m_from->IsDeath) Remove();
}

void VampireChain::Init(Ref<NetworkPlayer> attacker, Ref<NetworkPlayer> victim) {
    SetActive(true);
    m_from = std::move(attacker);
    m_to = std::move(victim);
}

void VampireChain::OnLate() {
    StretchRope(m_vampireLine, LineRootTrans);
    if (!m_to || !m_to->IsMelee() || m_to->IsDeath || !m_from || m_from->IsDeath) Host()->Destroy();
}
