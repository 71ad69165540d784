/*
 * Flies an effect object in a straight line to its target, plays a burst there and destroys the
 * object. Play starts the flight and OnFrame carries it through MOVE and END; FlyMoney launches
 * copies, so its original survives as a template.
 */
#include "game/lobby/progression/missions/effect_move_money.h"

#include <algorithm>

COMPONENT(EffectMoveMoney, MonoBehaviourObject)

static constexpr int COPY_COUNT = 12;
static constexpr float LAUNCH_INTERVAL = 0.05f, MIN_BURST_SECONDS = 0.1f;

void EffectMoveMoney::Play(Vector3 start, Vector3 end, const Ref<Object>& parent) {
    m_time = 0;
    m_startPosition = start;
    m_endPosition = end;
    // With a timeValue of 0.5, a distance of 2 takes one second at normal speed.
    m_maxTime = distance(start, end) * timeValue;
    m_state = State::MOVE;
    if (parent) {
        Host()->SetParent(parent);
        Host()->SetLocalScale({1, 1, 1});
    }
    _position(start);
    SetActive(true);
    if (!mainParticle) return;
    mainParticle->lifetime = {m_maxTime, m_maxTime};
    mainParticle->Play();
}

void EffectMoveMoney::Stop() { Host()->Destroy(); }

void EffectMoveMoney::OnDisable() {
    if (std::exchange(m_state, State::NONE) != State::NONE) Host()->DestroyAfter(0);
}

void EffectMoveMoney::OnFrame() {
    if (m_state == State::NONE) return;
    if (m_state == State::END) {
        m_time += WorldClock().delta;
        // Without a burst effect, the object still stays for the minimum time.
        if (m_time >= MIN_BURST_SECONDS && !(subParticle && subParticle->IsPlaying())) Stop();
        return;
    }
    m_time += WorldClock().delta * moveTime;
    // Equal start and end give a time of 0, which counts as arrived and avoids a division by zero.
    const float progress = m_maxTime > 0 ? std::min(m_time / m_maxTime, 1.f) : 1;
    _position(mix(m_startPosition, m_endPosition, progress));
    if (progress < 1) return;
    m_time = 0;
    m_state = State::END;
    if (mainParticle) mainParticle->Stop();
    if (subParticle) subParticle->Play();
}

Routine FlyMoney(Ref<EffectMoveMoney> original, Ref<Object> parent, Vector3 from, Vector3 to) {
    const double start = WorldClock().now;
    for (int i = 1; i <= COPY_COUNT; ++i) {
        // Waits at least one frame per copy, so a long frame doesn't release several at once. The
        // last copy is due after 0.6 seconds.
        do co_await NextFrame();
        while (WorldClock().now - start < float(i) * LAUNCH_INTERVAL);
        if (!original || !parent) co_return;
        original->Host()->Copy(parent)->Get<EffectMoveMoney>()->Play(from, to);
    }
}
