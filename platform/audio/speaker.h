// The sound card, or a mixer in its place where there is none. It follows: the sources keep the time.
#pragma once
#include <AL/al.h>
#include <AL/alc.h>

#include <memory>
#include <span>
#include <vector>

#include "audio/sound_data.h"
#include "core/maths.h"

struct Tone {  // how one sound is heard now
    float volume = 1, pitch = 1, treble = 1;
    bool isPlaced = false, isLooping = false;
    Vector3 at;
    float minDistance = 15, maxDistance = 800;
};

class Speaker {
public:
    static constexpr int RATE = 48000, VOICES = 48;
    static Speaker& Instance();
    void Open(bool withCard);
    bool IsOpen() const { return m_context; }
    void Reopen();  // with another device, or the same one anew: what sounds goes on there
    void Pause(bool isPaused);
    void SetEar(Vector3 at, Vector3 forward, Vector3 up);

    void Prepare(const std::shared_ptr<SoundData>& data);  // so that its first sound holds up no frame
    int Start(std::shared_ptr<SoundData> data, double seconds, const Tone& tone);  // a voice; -1: none is free
    void Set(int voice, double seconds, const Tone& tone);  // brings it back where it has run away
    void Stop(int voice);
    void LetEnd(int voice);  // its last samples are still on their way

    void Run(float seconds);  // feeds long sounds, and mixes where there is no card
    std::span<const float> Heard() const { return m_heard; }

private:
    struct Voice;
    Speaker();
    ~Speaker();
    void Connect();
    void Disconnect();
    void LookForCard(float seconds);
    void Feed(Voice& voice);
    void Begin(Voice& voice, double seconds);
    void Apply(Voice& voice, const Tone& tone);
    void Free(Voice& voice);

    ALCdevice* m_device = nullptr;
    ALCcontext* m_context = nullptr;
    std::vector<std::unique_ptr<Voice>> m_voices;    // they outlive a device
    std::vector<std::weak_ptr<SoundData>> m_packed;  // decoded one a frame: a scene brings dozens
    std::vector<float> m_heard;
    double m_owed = 0;  // frames that the mixer has yet to give
    bool m_wantsCard = false, m_isLoopback = false;
    float m_nextLook = 0, m_lookEvery = 1;  // seconds
};
