/*
 * Plays a button's particles with a delay: Play() stores the due time, and OnFrame() waits for it.
 */
#include "game/screens/button_behaviours.h"

#include "game/foundation/time_helper.h"
#include "render/effects.h"

COMPONENT(ButtonParticle, Component)
COMPONENT(ButtonActivate, MonoBehaviourObject)
COMPONENT(UIButtonReclickDefence, Component)

void ButtonParticle::Play() { m_fPlayTime = TimeHelper::time() + delayTime; }

void ButtonParticle::OnFrame() {
    if (m_fPlayTime <= 0 || TimeHelper::time() < m_fPlayTime) return;
    // Cleared so that later frames don't play them again.
    m_fPlayTime = 0;
    for (const Ref<ParticleSystem>& particle : particles)
        if (particle) particle->Play();
}
