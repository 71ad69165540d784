/*
 * Starts, stops and times particle systems that are set in templates. One component scales
 * lifetimes to a wanted duration before it plays, one plays a list of systems together or singly,
 * and one feeds a system the real time that the slowed world clock leaves out. Empty references
 * are skipped throughout.
 */
#include "game/presentation/effects/particle_behaviours.h"

#include "core/bundle_rules.h"

#include <algorithm>

COMPONENT(ParticleTimeControl, MonoBehaviourObject)
COMPONENT(MultiParticlSystem, MonoBehaviourObject)
COMPONENT(UnscaledTimeParticle, MonoBehaviourObject)
FOR_BUNDLES(ParticleTimeControl)
FOR_BUNDLES(MultiParticlSystem)
FOR_BUNDLES(UnscaledTimeParticle)

void ParticleTimeControl::Play(float time) {
    // Sets the lifetimes before anything plays, also when only mainParticle is started below. A
    // Value of 0.5 and a time of 2 seconds give a factor of 1.
    for (const ParticleData& data : dataList)
        if (data.Particle) data.Particle->lifetimeFactor = data.Value * time;
    if (mainParticle) return mainParticle->Play();
    for (const ParticleData& data : dataList)
        if (data.Particle) data.Particle->Play();
}

void ParticleTimeControl::Stop() {
    if (mainParticle) return mainParticle->Stop();
    for (const ParticleData& data : dataList)
        if (data.Particle) data.Particle->Stop();
}

bool ParticleTimeControl::IsPlaying() const {
    // Asks the systems in dataList, not mainParticle, so an empty list counts as not playing.
    return std::ranges::any_of(dataList,
                               [](const ParticleData& one) { return one.Particle && one.Particle->IsPlaying(); });
}

void MultiParticlSystem::Play() {
    for (const Ref<ParticleSystem>& system : particle) {
        if (!system) continue;
        // Stop deactivates these objects, so they must be activated again here. Clearing then
        // removes particles left from the previous run.
        system->Host()->SetActive(true);
        system->Clear();
        system->Play();
    }
}

void MultiParticlSystem::Stop() {
    for (const Ref<ParticleSystem>& system : particle) {
        if (!system) continue;
        system->Host()->SetActive(false);
        system->Stop();
    }
}

void MultiParticlSystem::TurnPlay(float) {
    // An index outside the list falls back to the first system: with 3 systems, 3 becomes 0. This
    // method doesn't move Count on.
    if (Count < 0 || Count >= int(particle.size())) Count = 0;
    if (particle.empty() || !particle[size_t(Count)]) return;
    particle[size_t(Count)]->Clear();
    particle[size_t(Count)]->Play();
}

void UnscaledTimeParticle::OnFrame() {
    const float missingTime = WorldClock().realDelta - WorldClock().delta;  // the system itself advances by `delta`
    const Ref<ParticleSystem> particles = Host()->Get<ParticleSystem>();
    // With a delta of 0.01 and a real delta of 0.05, this adds 0.04. If the world runs faster than
    // real time, the difference is negative and nothing is added.
    if (particles && missingTime > 0) particles->Advance(missingTime);
}
