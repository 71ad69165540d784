// Sounds that keep their own time: they play, pause and end alike with and without a sound card.
#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "core/flag.h"
#include "world/component.h"

class World;
struct SoundData;

class AudioClip : public Asset {  // resource kind "sound": Ogg Vorbis; copies share the sound
public:
    AudioClip() = default;
    explicit AudioClip(std::span<const float> samples, int channels = 1, int rate = 48000);
    float Length() const;                                      // seconds
    static std::unique_ptr<AudioClip> Read(ByteView content);  // throws DataError

private:
    friend class AudioSource;
    std::shared_ptr<SoundData> m_data;
};

class MixerGroup : public Asset {
public:
    float volume = 1, pitch = 1, treble = 1;  // treble: share of the high tones, 0 to 1

    struct Numbers {
        float volume = 1, pitch = 1, treble = 1;
    };
    const Numbers& Checked() const;  // the fields as they were when all of them were finite

private:
    mutable Numbers m_finite;
    mutable bool m_isReported = false;
};

// Resource kind "mixer": {"groups":["Background","Weapon","Superpower"]}
class Mixer : public Asset {
public:
    Ref<MixerGroup> Group(std::string_view name) const;    // exact name, or none
    bool Set(std::string_view parameter, float value);     // "Weapon_Pitch"; false: no such parameter
    static std::unique_ptr<Mixer> Read(ByteView content);  // throws DataError

private:
    std::vector<std::unique_ptr<MixerGroup>> m_groups;
};

class AudioSource : public Component {
public:
    Ref<AudioClip> clip;
    Ref<MixerGroup> group;
    bool playOnShow = false, isLooping = false, isMuted = false;
    float volume = 1, pitch = 1;
    float uneven = 0;       // up to this share each sound is higher or lower than the last: real blows are no copies
    bool isPlaced = false;  // heard from its object; else everywhere alike
    float minDistance = 15, maxDistance = 800;  // full volume up to the one, silence from the other, linear

    void Play();                                            // `clip`, from its start
    void PlayOnce(Ref<AudioClip> one, float loudness = 1);  // on top of what sounds
    void Pause();
    void Resume();
    void Stop();  // all of it
    bool IsPlaying() const;
    float Time() const;  // seconds into the sound begun last
    struct Playing {
        Ref<AudioClip> clip;
        float time = 0;  // seconds into it
    };
    std::vector<Playing> Sounding() const;  // all of it, in the order of their starts
    FIELDS(clip, group, playOnShow, isLooping, isMuted, volume, pitch, uneven, isPlaced, minDistance, maxDistance)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Sounds;
    struct Sound {  // one clip that sounds
        Ref<AudioClip> clip;
        std::shared_ptr<SoundData> data;
        double time = 0;  // seconds into it
        float loudness = 1, pitch = 1;
        bool isMain = false;  // follows isLooping
        int voice = -1;       // none: silent at present
    };
    struct Numbers {
        float volume = 1, pitch = 1, minDistance = 15, maxDistance = 800;
    };
    using IsMain = Flag<struct IsMainTag>;
    static constexpr IsMain MAIN = true, BESIDE_IT = false;
    void Begin(const Ref<AudioClip>& one, float loudness, IsMain isMain);
    void CheckNumbers();
    std::vector<Sound> m_sounds;  // in the order of their starts
    Numbers m_finite;             // the last ones
    bool m_isPaused = false, m_isReported = false;
};

namespace Audio {
void Attach(World& world);
using WithCard = Flag<struct WithCardTag>;
void Open(WithCard withCard = true);  // without it sounds are mixed, but nobody hears them
std::span<const float> Heard();       // without a card: the last frame, left and right in turn, 48,000 times a second
}  // namespace Audio
