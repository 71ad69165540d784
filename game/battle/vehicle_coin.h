// One of the coins that burst from a wreck, tumble outward and fly to whoever caused it. They carry no value.
#pragma once
#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"

class VehicleCoin : public MonoBehaviourObject {
public:
    Ref<AudioClip> audioClipEffect;
    FIELDS(audioClipEffect)

    void Play(Ref<Object> source, int64_t targetID);
    void Finished();

private:
    Routine Fly(Vector3 from, Vector3 to, int64_t targetID);
    Routine Glide(Vector3 from, Vector3 to, float seconds, float size);  // that it has in the end
};
