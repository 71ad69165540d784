// Audio clips and mixers.
#include <algorithm>

#include "audio/audio.h"
#include "audio/sound_data.h"
#include "audio/speaker.h"
#include "core/log.h"
#include "core/text.h"
#include "io/json.h"

// The initializer runs when the program starts, so both kinds are registered without an explicit
// call.
[[maybe_unused]] static const bool s_areReadersAdded = [] {
    AddReader("sound", TypeOf<AudioClip>(), AudioClip::Read);
    AddReader("mixer", TypeOf<Mixer>(), Mixer::Read);
    return true;
}();

// -- AudioClip
AudioClip::AudioClip(std::span<const float> samples, int channels, int rate) : m_data(std::make_shared<SoundData>()) {
    m_data->channels = channels;
    m_data->rate = rate;
    // `channels` must not be 0. The division drops an incomplete last frame: 5 stereo samples
    // count as 2 frames.
    m_data->frames = std::int64_t(samples.size()) / channels;
    // Clamping comes first, since a louder sample wouldn't fit into 16 bits: 1.5 becomes 32767,
    // and 0.5 becomes 16383.
    for (const float sample : samples) m_data->pcm.push_back(std::int16_t(std::clamp(sample, -1.f, 1.f) * 32767));
}

std::unique_ptr<AudioClip> AudioClip::Read(ByteView content) {
    auto clip = std::make_unique<AudioClip>();
    clip->m_data = std::make_shared<SoundData>();
    clip->m_data->ogg.assign(content.begin(), content.end());
    // Throws on bad content before the clip is queued for decoding. Only the format and length are
    // set here; the sound stays encoded.
    Decoder::ReadFormat(*clip->m_data);
    Speaker::Instance().Prepare(clip->m_data);
    return clip;
}

// A default-constructed clip has no data and therefore length 0.
float AudioClip::Length() const { return m_data ? float(m_data->Seconds()) : 0; }

// -- MixerGroup
const MixerGroup::Levels& MixerGroup::FiniteLevels() const {
    // One NaN or infinity makes the sum non-finite (opposite infinities add up to NaN), so a
    // single test covers the three fields. The flag limits the warning to one per group.
    if (std::isfinite(volume + pitch + treble))
        m_finiteLevels = {volume, pitch, treble};
    else if (!std::exchange(m_isBadValueLogged, true))
        Log(ELog::Warning, Format("Mixer group {0}: ignored a value that is not a finite number", name));
    return m_finiteLevels;
}

// -- Mixer
std::unique_ptr<Mixer> Mixer::Read(ByteView content) {
    const Value groups = ReadJson(ToText(content))["groups"];
    auto mixer = std::make_unique<Mixer>();
    for (size_t i = 0; i < groups.Count(); ++i) {
        const auto name = groups[i].As<std::string>();
        if (!name) throw DataError("a mixer group has no name");
        mixer->m_groups.push_back(std::make_unique<MixerGroup>());
        mixer->m_groups.back()->name = *name;
    }
    return mixer;
}

Ref<MixerGroup> Mixer::Group(std::string_view groupName) const {
    // If two groups share a name, the first one wins.
    for (const auto& group : m_groups)
        if (group->name == groupName) return group.get();
    return {};
}

bool Mixer::Set(std::string_view parameter, float value) {
    // Splits at the last underscore, so group names may contain underscores: "Big_Gun_Volume" sets
    // `volume` of the group "Big_Gun".
    const size_t underscore = parameter.rfind('_');
    if (underscore == parameter.npos || !std::isfinite(value)) return false;
    const Ref<MixerGroup> group = Group(parameter.substr(0, underscore));
    const std::string_view property = parameter.substr(underscore + 1);
    if (!group) return false;
    if (property == "Volume")
        group->volume = value;
    else if (property == "Pitch")
        group->pitch = value;
    else if (property == "Treble")
        group->treble = value;
    else
        return property == "PitchRatio";  // accepted but ignored: speed and pitch always change together
    return true;
}
