// Plays sounds on the sound card, or mixes them in memory without one. Voices follow the time of the audio sources.
#pragma once
#include <AL/al.h>
#include <AL/alc.h>

#include <memory>
#include <span>
#include <vector>

#include "audio/sound_data.h"
#include "core/maths.h"

struct VoiceSettings {  // current parameters of one sound
    float volume = 1, pitch = 1, treble = 1;
    bool is3D = false, isLooping = false;
    Vector3 at;
    float minDistance = 15, maxDistance = 800;
};

class Speaker {
public:
    static constexpr int SAMPLE_RATE = 48000, MAX_VOICES = 48;
    static Speaker& Instance();
    void Open(bool withCard);
    bool IsOpen() const { return m_context; }
    void Reopen();  // opens the device again, or another one; playing sounds continue there
    void Pause(bool isPaused);
    void SetListener(Vector3 at, Vector3 forward, Vector3 up);

    void Prepare(const std::shared_ptr<SoundData>& data);  // queues short sounds for decoding
    // Returns the voice's number, or -1 if none is free.
    int Start(std::shared_ptr<SoundData> data, double seconds, const VoiceSettings& settings);
    // Also restarts a voice that has drifted from `seconds`.
    void Update(int voice, double seconds, const VoiceSettings& settings);
    void Stop(int voice);
    void LetEnd(int voice);  // frees the voice after its last samples

    void Step(float seconds);  // streams long sounds, and mixes if there is no card
    std::span<const float> Output() const { return m_output; }

private:
    struct Voice;
    Speaker();
    ~Speaker();
    void Connect();
    void Disconnect();
    void CheckSoundCard(float seconds);
    void Feed(Voice& voice);
    void PlayFrom(Voice& voice, double seconds);
    void ApplySettings(Voice& voice, const VoiceSettings& settings);
    void Free(Voice& voice);

    ALCdevice* m_device = nullptr;
    ALCcontext* m_context = nullptr;
    std::vector<std::unique_ptr<Voice>> m_voices;            // kept when the device changes
    std::vector<std::weak_ptr<SoundData>> m_soundsToDecode;  // short sounds to decode, one per frame
    std::vector<float> m_output;
    double m_framesToRender = 0;  // audio frames that the mixer has yet to render
    bool m_wantsSoundCard = false, m_isLoopback = false;
    float m_secondsUntilCheck = 0, m_checkInterval = 1;  // seconds until the next check of the card, and between checks
};
