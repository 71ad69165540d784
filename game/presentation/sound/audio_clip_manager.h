// Sound banks: groups of clips under one name. By default, a random clip is played, if possible not the last one.
//
//     AudioClipManager::Key("VOX_WIN").PlayEffect();
//     soundControl->PlayVehicleEffect(AudioClipManager::Get("HIT_CAR"));
//
// Names are compared without regard to case.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/rules/random_number.h"
#include "world/component.h"

namespace AudioClipManagerExtension {
class AudioInfo;
}

class AudioClipManager : public Component {
public:
    struct SoundInfo {  // a bank
        std::string name;
        std::vector<Ref<AudioClip>> sounds;
        FIELDS(name, sounds)
        RandomNumber random;
    };
    using Sources = std::vector<Ref<AudioSource>>;
    static constexpr int sameTimePlayMusicNumber = 3, sameTimePlayEffectNumber = 40;

    std::vector<SoundInfo> soundInfos;
    FIELDS(soundInfos)

    static AudioClipManager& Instance();
    static const Sources& Music() { return Instance().m_music; }
    static const Sources& Effect() { return Instance().m_effect; }

    // -- banks. Null for an unknown name
    static Ref<AudioClip> Get(std::string_view key, std::string_view subkey);
    // An invalid index such as -1 selects a random clip. `Get` avoids recent ones, `GetOverlap` may repeat any.
    static Ref<AudioClip> Get(std::string_view key, int index = -1);
    static Ref<AudioClip> GetOverlap(std::string_view key, int index = -1);
    static const std::vector<Ref<AudioClip>>* GetArray(std::string_view key);
    static int GetMaxIndex(std::string_view key);  // number of clips

    // -- playing. A sound is dropped if all sources are busy
    static AudioClipManagerExtension::AudioInfo Key(std::string_view key);
    using AsEffect = Flag<struct AsEffectTag>;
    static constexpr AsEffect AS_EFFECT = true, AS_MUSIC = false;
    // Can call `callback` twice: at the end of a fade-in, and after the clip's length if it doesn't loop.
    static void PlayAudio(const Ref<AudioClip>& clip, float volume, Looping isLoop, AsEffect isEffect, float fade,
                          Callback<> callback = {});
    static void PlayAudio(const Ref<AudioClip>& clip, Looping isLoop, AsEffect isEffect, Callback<> callback = {});
    static void PlayMusic(const Ref<AudioClip>& clip, Looping isLoop, Callback<> callback = {});
    static void PlayEffect(const Ref<AudioClip>& clip, float volume = 1, Callback<> callback = {});
    static void StopAudio(const Ref<AudioClip>& clip);
    static void StopMusic(float isFade, Callback<> callback = {});  // `isFade`: seconds; 0 stops without calling back
    static void StopEffect();
    static void PauseMusic(const Ref<AudioClip>& clip = {});  // null for all
    static void ResumeMusic(const Ref<AudioClip>& clip = {});
    static bool IsPlaying(const Ref<AudioClip>& clip);
    static bool IsPlayingMusic();
    static bool IsPlayingEffect();
    static void MusicOnOff(bool isOn);
    static void EffectOnOff(bool isOn);
    static Ref<AudioSource> FindAudioSource(const Ref<AudioClip>& clip);

    Ref<AudioSource> GetEmptyMusic() const;
    Ref<AudioSource> GetEmptyEffect() const;
    void VolumeUpdate(const Ref<AudioSource>& source, float toVolume, float seconds,
                      Callback<Ref<AudioSource>> callback = {});
    void RegisterCallback(float time, Callback<> callback);

    inline static float GlobalMusicVolume = 1, GlobalEffectVolume = 1;

protected:
    void OnWake() override;

private:
    SoundInfo* FindBank(std::string_view key);
    Sources AddSources(const char* name, int count);
    Routine CoVolumeUpdate(Ref<AudioSource> source, float toVolume, float seconds, Callback<Ref<AudioSource>> callback);
    Routine CoWaitForFinish(float time, Callback<> callback);

    std::unordered_map<std::string, std::unordered_map<std::string, Ref<AudioClip>>> dictSounds;
    std::unordered_map<std::string, size_t> dictArraySounds;  // indices in soundInfos
    Sources m_music, m_effect;
    std::unordered_map<Ref<AudioSource>, int> m_playCounts;  // sounds played per source, to detect reuse during a fade
};

namespace AudioClipManagerExtension {
class AudioInfo {  // a request: set its values, then play it
public:
    explicit AudioInfo(std::string_view key) : m_key(key) {}
    AudioInfo& SubKey(std::string_view subkey) { return m_subkey = subkey, *this; }  // the clip's name in its bank
    AudioInfo& Index(int index) { return m_index = index, *this; }
    AudioInfo& Volume(float volume) { return m_volume = volume, *this; }
    AudioInfo& Loop(bool isLoop) { return m_loop = isLoop, *this; }
    AudioInfo& Effect(bool isEffect) { return m_effect = isEffect, *this; }
    AudioInfo& Overlap(bool isOverlap) { return m_overlap = isOverlap, *this; }  // allows repeating the last clip
    AudioInfo& Fade(float seconds) { return m_fadeSeconds = seconds, *this; }    // fade-in
    AudioInfo& Callback(::Callback<> action) { return m_action = std::move(action), *this; }

    // Return the clip, so that it can be stopped; null if its bank is missing or such sounds are switched off.
    Ref<AudioClip> PlayEffect();
    Ref<AudioClip> PlayMusic();
    Ref<AudioClip> Play();

private:
    std::string m_key, m_subkey;
    int m_index = -1;
    float m_volume = 1, m_fadeSeconds = 0;
    bool m_loop = false, m_effect = false, m_overlap = false;
    ::Callback<> m_action;
};
}  // namespace AudioClipManagerExtension
