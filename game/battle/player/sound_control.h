// Positional sounds of one participant: vehicle, rider, equipment and voice, each with its own audio sources.
#pragma once
#include <string_view>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"

class SoundControl : public MonoBehaviourObject {
public:
    Ref<Object> vehiclePartsEffect, vehicleEffect, characterEffect, equipmentEffect;  // null: that group is silent
    Ref<AudioSource> characterVoice;
    FIELDS(vehiclePartsEffect, vehicleEffect, characterEffect, equipmentEffect, characterVoice)

    void Init(Ref<Object> bodyObject);  // the rider's body
    void Respawn();                     // returns the audio sources to the participant
    void Death();                       // leaves the vehicle's audio sources behind; the rider's follow the body

    // Play a clip from a bank of `AudioClipManager`. Index -1 plays a random clip and avoids recent ones. A group of
    // audio sources skips a sound if another one has only just begun, so that two hits of one shot sound once.
    void PlayVehiclePartsEffect(std::string_view bank, int index = -1);
    void PlayVehicleEffect(std::string_view bank, int index = -1);
    void PlayExplosion();  // is also heard right after the sound of the hit that has caused it
    void PlayCharacterEffect(std::string_view bank, int index = -1);
    // A break is also heard right after the hit, because a nearby server reports it at once.
    static constexpr int HIT_SOUND = 0, BREAK_SOUND = 1;
    void PlayEquipmentEffect(std::string_view bank, int index = HIT_SOUND);
    void PlayCharacterVoice(std::string_view bank, int index = -1);
    void PlayShot(const Ref<AudioClip>& clip, const Ref<AudioSource>& weapon);  // as loud as the weapon's other sounds
    void PlayVehiclePartsEffect(const Ref<AudioClip>& clip) { Play(m_vehicleParts, clip); }
    void PlayVehicleEffect(const Ref<AudioClip>& clip) { Play(m_vehicle, clip); }
    void PlayCharacterEffect(const Ref<AudioClip>& clip) { Play(m_character, clip); }
    void PlayEquipmentEffect(const Ref<AudioClip>& clip) { Play(m_equipment, clip); }
    void PlayCharacterVoice(const Ref<AudioClip>& clip);  // cuts off the previous line

protected:
    void OnWake() override;

private:
    using Sources = std::vector<Ref<AudioSource>>;
    struct SourceGroup {
        Ref<Object> carrier;
        Sources sources;  // first the template's source; a new one is added when all are playing
    };
    void Play(SourceGroup& group, const Ref<AudioClip>& clip);
    static bool CheckPlaySameTime(const Sources& list);
    static Ref<AudioSource> CreateAudioSource(const Ref<Object>& carrier, const Ref<AudioSource>& model);

    SourceGroup m_vehicleParts, m_vehicle, m_explosion, m_character, m_equipment, m_breaks;
    Ref<AudioSource> m_shots;
    Ref<Object> m_bodyObject;
};
