/*
 * Turns a position around this object into mixer parameters. GetAngleRatio finds the sector that
 * contains the position's angle and interpolates between its border values; SetMixerRatio spreads
 * the resulting ratio over the parameters in mixerData. The groups are looked up once, on waking,
 * so audioMixer must be set by then.
 */
#include "game/presentation/sound/background_audio_mixer_data.h"

#include "core/bundle_rules.h"
#include "game/rules/geometry.h"

COMPONENT(BackgroundAudioMixerData, MonoBehaviourObject)
COMPONENT(BG_MIX_TEST, Component)
FOR_BUNDLES(BackgroundAudioMixerData)

void BackgroundAudioMixerData::OnWake() {
    m_backgroundMixerGroup = GetMixerGroup("Background");
    m_weaponMixerGroup = GetMixerGroup("Weapon");
    m_superpowerMixerGroup = GetMixerGroup("Superpower");
}

Ref<MixerGroup> BackgroundAudioMixerData::GetMixerGroup(std::string_view name) const {
    return audioMixer ? audioMixer->Group(name) : nullptr;
}

float BackgroundAudioMixerData::GetAngle(Vector3 forwardAxis, Vector3 rightAxis, Vector3 target) {
    const float angle = Angle(forwardAxis, target);
    // Angle doesn't tell left from right, so the right axis decides: a target 90 degrees to the
    // left gets 270.
    return dot(rightAxis, target) < 0 ? 360 - angle : angle;
}

float BackgroundAudioMixerData::GetAngleRatio(Vector3 targetPosition) const {
    if (!standardF || !standardR) return 0;
    // Height is dropped, so only the horizontal direction counts.
    const auto directionTo = [this](Vector3 point) { return Utility::Y(point - _position(), 0); };
    const Vector3 forward = directionTo(standardF->Position()), right = directionTo(standardR->Position());
    const auto angleOf = [&](Vector3 point) { return GetAngle(forward, right, directionTo(point)); };

    float targetAngle = angleOf(targetPosition), startAngle = 0, endAngle = 0, ratio = 0;
    // Where sectors overlap, the last one wins; outside them the ratio stays 0.
    for (const AngleData& sector : angleData) {
        if (sector.Start) startAngle = angleOf(sector.Start->Position());
        if (sector.End) endAngle = angleOf(sector.End->Position());
        // For a sector from 350 to 20, a target at 5 becomes 365 and the end 380, which gives (365
        // - 350) / 30 = 0.5.
        if (startAngle >= endAngle) {  // the sector contains angle 0
            if (targetAngle < endAngle) targetAngle += 360;
            endAngle += 360;
        }
        if (startAngle <= targetAngle && targetAngle <= endAngle)
            ratio = Lerp(sector.StartValue, sector.EndValue, (targetAngle - startAngle) / (endAngle - startAngle));
    }
    return ratio;
}

void BackgroundAudioMixerData::SetMixerRatio(float ratio) {
    for (const MixerData& data : mixerData) SetMixerData(data.Name, Lerp(data.MinValue, data.MaxValue, ratio));
}

bool BackgroundAudioMixerData::SetMixerData(std::string_view name, float value) {
    return audioMixer && audioMixer->Set(name, value);
}
