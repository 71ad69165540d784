// Changes an arena's sound with the direction of the player from the centre, where this component must be placed.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"

class BackgroundAudioMixerData : public MonoBehaviourObject {
public:
    struct AngleData {           // a sector
        Ref<Object> Start, End;  // mark the directions of its borders; null: as in the previous sector
        float StartValue = 0, EndValue = 0;
        FIELDS(Start, End, StartValue, EndValue)
    };
    struct MixerData {  // a parameter of the mixer, with its values for SetMixerRatio(0) and SetMixerRatio(1)
        std::string Name;
        float MinValue = 0, MaxValue = 0;
        FIELDS(Name, MinValue, MaxValue)
    };
    Ref<Object> standardF, standardR;  // angle 0 points to standardF; angles grow toward standardR
    Ref<Mixer> audioMixer;
    std::vector<AngleData> angleData;
    std::vector<MixerData> mixerData;
    FIELDS(standardF, standardR, audioMixer, angleData, mixerData)

    float GetAngleRatio(Vector3 targetPosition) const;
    void SetMixerRatio(float ratio);
    bool SetMixerData(std::string_view name, float value);  // false if mixer or parameter is missing
    Ref<MixerGroup> GetMixerGroup(std::string_view name) const;
    static float GetAngle(Vector3 forwardAxis, Vector3 rightAxis, Vector3 target);  // 0 to 360

    Ref<MixerGroup> BackgroundMixerGroup() const { return m_backgroundMixerGroup; }
    Ref<MixerGroup> WeaponMixerGroup() const { return m_weaponMixerGroup; }
    Ref<MixerGroup> SuperpowerMixerGroup() const { return m_superpowerMixerGroup; }

protected:
    void OnWake() override;

private:
    Ref<MixerGroup> m_backgroundMixerGroup, m_weaponMixerGroup, m_superpowerMixerGroup;
};

class BG_MIX_TEST : public Component {  // Not used yet.
public:
    Ref<Mixer> mixer;
    FIELDS(mixer)
};
