// The scenery around the track: it turns about its middle, so that the race seems to travel.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/presentation/sound/background_audio_mixer_data.h"

class CircleBackground : public Component {
public:
    struct BGObject {
        Ref<Object> m_trans;
        float m_speed = 0;  // degrees a second
        FIELDS(m_trans, m_speed)
    };
    Ref<BackgroundAudioMixerData> MixerData;  // how the arena sounds from each side; a child may carry it
    std::vector<BGObject> m_bgObjects;
    float m_speed = 1;  // of all
    FIELDS(MixerData, m_bgObjects, m_speed)

    void SetSpeed(float speed) { m_speed = speed + 1; }  // 0: as ever

protected:
    void OnStart() override;

private:
    Routine CoRotate();
};
