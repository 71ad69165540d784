/*
 * Flies a coin in two glides: out to a random point, then to the receiver. Play starts the flight
 * or starts it over, and Finished ends it with a sound and hides the coin. The routine sets the
 * position, while the physics body adds the spin.
 */
#include "game/battle/vehicle_coin.h"

#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(VehicleCoin, MonoBehaviourObject)

static constexpr float SIZE = 3, TORQUE = 400, BURST_RANGE = 5;

void VehicleCoin::Play(Ref<Object> source, int64_t receiverPID) {
    SetActive(true);
    const Vector3 burstDirection{Random::Float(-30, 30), Random::Float(20, 50), Random::Float(-5, 5)};
    const Vector3 from = source ? source->Position() : _position();
    _position(from);
    Host()->SetLocalScale(Vector3(SIZE));
    if (const Ref<Body> body = _rigidbody()) {
        body->isKinematic = false;
        body->velocity = {};
        // Normalized, so the torque has the same strength for every direction.
        body->AddTorque(Normalized(burstDirection) * TORQUE);
    }
    // A burst of (10, 40, 0) ends (50, 200, 0) away from the start.
    Restart("flight", Fly(from, from + burstDirection * BURST_RANGE, receiverPID));
}

Routine VehicleCoin::Fly(Vector3 from, Vector3 to, int64_t receiverPID) {
    co_await Glide(from, to, Random::Float(0.8f, 1.5f));
    const Ref<NetworkPlayer> target = GameManager::Instance().FindPlayer(receiverPID);
    if (!target) co_return;
    // The player's position is read once; the coin doesn't follow later movement.
    co_await Glide(_position(), target->_position(), Random::Float(0.4f, 0.6f));
    Finished();
}

Routine VehicleCoin::Glide(Vector3 from, Vector3 to, float seconds) {
    for (float elapsed = 0; elapsed < seconds; elapsed += WorldClock().delta) {
        _position(Lerp(from, to, elapsed / seconds));
        co_await NextFrame();
    }
    // The loop ends before the fraction reaches 1, so the exact end is set here.
    _position(to);
}

void VehicleCoin::Finished() {
    AudioMixerManager::Instance().PlayAudioClip(audioClipEffect, AudioType::Effect, AudioMixerType::Background);
    if (const Ref<Body> body = _rigidbody()) body->isKinematic = true;
    SetActive(false);
}
