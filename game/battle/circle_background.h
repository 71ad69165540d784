// The scenery around the track. It rotates around its centre, so that the vehicles seem to move.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/presentation/sound/background_audio_mixer_data.h"

class CircleBackground : public Component {
public:
    struct BGObject {
        Ref<Object> m_trans;
        float m_speed = 0;  // degrees per second
        FIELDS(m_trans, m_speed)
    };
    Ref<BackgroundAudioMixerData> MixerData;  // mixing levels by direction; found on a child if not set
    std::vector<BGObject> m_bgObjects;
    float m_speed = 1;  // factor for all objects
    FIELDS(MixerData, m_bgObjects, m_speed)

    void SetSpeed(float speed) { m_speed = speed + 1; }  // 0 is the normal speed

protected:
    void OnStart() override;

private:
    Routine CoRotate();
};
