// A coin that bursts from a wreck, tumbles outward and flies to the local player. Only an effect, without value.
#pragma once
#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"

class VehicleCoin : public MonoBehaviourObject {
public:
    Ref<AudioClip> audioClipEffect;
    FIELDS(audioClipEffect)

    void Play(Ref<Object> source, int64_t receiverPID);
    void Finished();

private:
    Routine Fly(Vector3 from, Vector3 to, int64_t receiverPID);
    Routine Glide(Vector3 from, Vector3 to, float seconds);
};
