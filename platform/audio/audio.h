// Audio sources, clips and mixers. Sources keep their own time, so they play in the same way without a sound card.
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

class AudioClip : public Asset {  // resource kind "sound": Ogg Vorbis; copies share the sound data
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
    float volume = 1, pitch = 1, treble = 1;  // treble: volume of high frequencies, 0 to 1

    struct Levels {
        float volume = 1, pitch = 1, treble = 1;
    };
    const Levels& FiniteLevels() const;  // the fields' values; if one isn't finite, the last valid values

private:
    mutable Levels m_finiteLevels;
    mutable bool m_isBadValueLogged = false;
};

// Resource kind "mixer": {"groups":["Background","Weapon","Superpower"]}
class Mixer : public Asset {
public:
    Ref<MixerGroup> Group(std::string_view name) const;    // null if no group has exactly this name
    bool Set(std::string_view parameter, float value);     // such as "Weapon_Pitch"; false if name or value is invalid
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
    float uneven = 0;   // random change of each sound's pitch, up to this share, so that repeated hits sound different
    bool is3D = false;  // plays at the object's position; otherwise equally loud everywhere
    float minDistance = 15, maxDistance = 800;  // full volume up to minDistance, then linear to silence at maxDistance

    void Play();                                                // plays `clip` from its start
    void PlayOnce(Ref<AudioClip> oneShot, float loudness = 1);  // plays in addition to other sounds
    void Pause();
    void Resume();
    void Stop();  // ends all its sounds
    bool IsPlaying() const;
    float Time() const;  // position in the latest sound, seconds
    struct PlayingSound {
        Ref<AudioClip> clip;
        float time = 0;  // position, seconds
    };
    std::vector<PlayingSound> PlayingSounds() const;  // all playing sounds, oldest first
    FIELDS(clip, group, playOnShow, isLooping, isMuted, volume, pitch, uneven, is3D, minDistance, maxDistance)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Sounds;
    struct Sound {  // a playing clip
        Ref<AudioClip> clip;
        std::shared_ptr<SoundData> data;
        double time = 0;  // position, seconds
        float loudness = 1, pitch = 1;
        bool isMain = false;  // started by Play, so that isLooping applies
        int voice = -1;       // number of its Speaker voice; -1 if it is silent or not among the loudest sounds
    };
    struct FieldValues {
        float volume = 1, pitch = 1, minDistance = 15, maxDistance = 800;
    };
    using IsMain = Flag<struct IsMainTag>;
    static constexpr IsMain MAIN = true, ONE_SHOT = false;
    void Begin(const Ref<AudioClip>& sound, float loudness, IsMain isMain);
    void KeepFieldsFinite();
    std::vector<Sound> m_sounds;  // oldest first
    FieldValues m_finiteValues;   // the fields' last finite values
    bool m_isPaused = false, m_isBadValueLogged = false;
};

namespace Audio {
void Attach(World& world);
using WithSoundCard = Flag<struct WithSoundCardTag>;
void Open(WithSoundCard withCard = true);  // without a card, sounds are mixed into `Output`
std::span<const float> Output();           // without a card: sound of the last frame, interleaved stereo, 48 kHz
}  // namespace Audio
