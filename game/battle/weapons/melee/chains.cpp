/*
 * Keeps a rope stretched to a player until the link between the two players ends. Init activates
 * the object and stores both players; from then on each late frame draws the rope first and then
 * decides whether to destroy the object. A missing or dead player ends either link, and the
 * vampire link also ends when IsMelee turns false for the victim.
 */
#include "game/battle/camera/camera_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/melee/rope.h"
#include "game/battle/weapons/melee/vampire_chain.h"

COMPONENT(HarpoonChain, MonoBehaviourObject)
COMPONENT(VampireChain, MonoBehaviourObject)

// Ropes end in the victim's hand, but below the view if the victim is the local player in a vehicle.
static void StretchToVictim(const Ref<LineRenderer>& line, const Ref<Object>& root, const Ref<NetworkPlayer>& victim) {
    // Must run first, since it sets both ends; the code below then replaces only point 0.
    StretchRope(line, root);
    if (!line || !victim || !victim->IsMy() || victim->IsRunning) return;
    if (const Ref<Object> camera = CameraManager::Instance().CamTrans())
        line->SetPoint(0, camera->Position() + camera->Forward() * 10.f - camera->Up() * 14.f);
}

void HarpoonChain::Init(Ref<NetworkPlayer> puller, Ref<NetworkPlayer> pulled) {
    SetActive(true);
    m_from = std::move(puller);
    m_to = std::move(pulled);
}

void HarpoonChain::OnLateFrame() {
    StretchToVictim(m_harpoonLine, LineRootTrans, m_to);
    if (!m_to || m_to->IsDeath || !m_from || m_from->IsDeath) Remove();
}

void VampireChain::Init(Ref<NetworkPlayer> attacker, Ref<NetworkPlayer> victim) {
    SetActive(true);
    m_from = std::move(attacker);
    m_to = std::move(victim);
}

void VampireChain::OnLateFrame() {
    StretchToVictim(m_vampireLine, LineRootTrans, m_to);
    if (!m_to || !m_to->IsMelee() || m_to->IsDeath || !m_from || m_from->IsDeath) Host()->Destroy();
}
