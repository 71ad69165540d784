/*
 * Advances the sounds of a world and decides which of them are audible. Each step drops sources
 * that no longer play, places the listener, ranks the sounds by loudness there, gives the loudest
 * ones voices, and then moves the positions on. Positions advance even if the speaker isn't open
 * or a sound has no voice, so a sound that becomes audible later joins at the right place. A
 * sound's voice number is its link to the speaker and is -1 while it has none.
 */
#include "audio/sounds.h"

#include <algorithm>

#include "world/camera.h"
#include "world/object.h"

static constexpr float MIN_LOUDNESS = 1e-4f;

void Audio::Attach(World& world) {
    // A second handler for the same world would advance its sounds twice per step.
    if (Sounds::Find(world)) return;
    auto sounds = std::make_shared<Sounds>(world);
    // The captured pointer keeps the Sounds object alive as long as the handler exists.
    world.OnEffects.Add(nullptr, [sounds](float) { sounds->Step(sounds->world.clock.realDelta); });
    world.OnPause.Add(nullptr, [](bool isPaused) { Speaker::Instance().Pause(isPaused); });
}
void Audio::Open(WithSoundCard withCard) { Speaker::Instance().Open(withCard); }
std::span<const float> Audio::Output() { return Speaker::Instance().Output(); }

void Sounds::Add(AudioSource& source) {
    // A source with several sounds is listed once; otherwise Advance would run repeatedly for it
    // and its sounds would play too fast.
    if (std::ranges::find(m_sources, Ref<AudioSource>(&source)) == m_sources.end()) m_sources.emplace_back(&source);
}

void Sounds::Silence(AudioSource& source) {
    for (AudioSource::Sound& sound : source.m_sounds)
        if (const int voice = std::exchange(sound.voice, -1); voice >= 0) Speaker::Instance().Stop(voice);
}

void Sounds::Step(float seconds) {
    // The code below dereferences sources without a check, so null ones must go first.
    std::erase_if(m_sources, [](const Ref<AudioSource>& source) { return !source || !source->IsPlaying(); });
    // Comes before ranking and advancing: a NaN would upset the sorting and spoil the positions.
    for (const Ref<AudioSource>& source : m_sources) source->KeepFieldsFinite();
    Speaker& speaker = Speaker::Instance();
    if (speaker.IsOpen()) {
        // AssignVoices measures distances from the position that is set here.
        PlaceListener();
        AssignVoices();
        speaker.Step(seconds);
    }
    for (const Ref<AudioSource>& source : m_sources) Advance(*source, seconds);
}

// -- listener and voices
void Sounds::PlaceListener() {
    m_listenerPosition = {};
    if (std::ranges::none_of(m_sources, [](const Ref<AudioSource>& source) { return source->is3D; })) return;
    const Ref<Camera> camera = Camera::Main();
    const Object* cameraObject = camera ? camera->Host() : nullptr;
    if (cameraObject) m_listenerPosition = cameraObject->Position();
    Speaker::Instance().SetListener(m_listenerPosition, cameraObject ? cameraObject->Forward() : Vector3(0, 0, 1),
                                    cameraObject ? cameraObject->Up() : Vector3(0, 1, 0));
}

static float VolumeAt(const VoiceSettings& settings, Vector3 listener) {  // linear fall-off with distance, 1 to 0
    if (!settings.is3D) return 1;
    // The gap of at least 0.01 prevents a division by zero when both distances are equal.
    const float nearest = std::max(settings.minDistance, 0.f),
                farthest = std::max(settings.maxDistance, nearest + 0.01f);
    // With distances 15 and 800, a sound 407.5 away gets 392.5 / 785 = 0.5.
    return std::clamp((farthest - length(settings.at - listener)) / (farthest - nearest), 0.f, 1.f);
}

static MixerGroup::Levels LevelsOf(const Ref<MixerGroup>& group) {
    return group ? group->FiniteLevels() : MixerGroup::Levels();
}

void Sounds::AssignVoices() {
    m_rankedSounds.clear();
    for (const Ref<AudioSource>& sourceRef : m_sources) {
        AudioSource& source = *sourceRef;
        const MixerGroup::Levels groupLevels = LevelsOf(source.group);
        VoiceSettings settings;
        settings.treble = groupLevels.treble;
        settings.is3D = source.is3D;
        settings.at = source.Host()->Position();
        settings.minDistance = source.minDistance;
        settings.maxDistance = source.maxDistance;
        // A muted sound ranks at 0 and loses its voice, but its time runs on, so unmuting
        // continues where it would have been.
        const float volume = source.isMuted ? 0 : source.volume * groupLevels.volume;
        for (size_t i = 0; i < source.m_sounds.size(); ++i) {
            settings.volume = std::clamp(volume * source.m_sounds[i].loudness, 0.f, 1.f);
            settings.pitch = source.pitch * groupLevels.pitch * source.m_sounds[i].pitch;
            settings.isLooping = source.m_sounds[i].isMain && source.isLooping;
            // The fall-off counts only for the ranking. `settings.volume` leaves it out, because
            // OpenAL applies the distance itself.
            m_rankedSounds.push_back({&source, i, settings.volume * VolumeAt(settings, m_listenerPosition), settings});
        }
    }
    std::ranges::sort(m_rankedSounds, std::greater(), &RankedSound::loudness);
    // The list is sorted, so counting can end at the first sound that is too quiet.
    size_t count = 0;
    while (count < m_rankedSounds.size() && count < Speaker::MAX_VOICES &&
           m_rankedSounds[count].loudness > MIN_LOUDNESS)
        ++count;

    Speaker& speaker = Speaker::Instance();
    // Voices are taken from the losers before new ones start. A stopped voice stays occupied while
    // it fades out, for which the speaker has spare voices.
    for (size_t i = count; i < m_rankedSounds.size(); ++i)
        if (int& voice = m_rankedSounds[i].source->m_sounds[m_rankedSounds[i].soundIndex].voice; voice >= 0)
            speaker.Stop(std::exchange(voice, -1));
    for (size_t i = 0; i < count; ++i) {
        AudioSource::Sound& sound = m_rankedSounds[i].source->m_sounds[m_rankedSounds[i].soundIndex];
        // Start returns -1 if no voice is free; the sound then tries again in the next step, from
        // its position at that time.
        if (sound.voice < 0)
            sound.voice = speaker.Start(sound.data, sound.time, m_rankedSounds[i].settings);
        else
            speaker.Update(sound.voice, sound.time, m_rankedSounds[i].settings);
    }
}

// -- playback position
void Sounds::Advance(AudioSource& source, float seconds) {
    // The lower limit keeps time from running backwards. Source pitch 2 and group pitch 1.5 turn
    // 0.1 seconds into 0.3.
    const double playedSeconds = double(seconds) * std::clamp(source.pitch * LevelsOf(source.group).pitch, 0.f, 16.f);
    std::erase_if(source.m_sounds, [&](AudioSource::Sound& sound) {
        const double length = sound.data->Seconds();
        sound.time += playedSeconds * double(sound.pitch);
        if (sound.time < length) return false;
        // A length of 0 must not reach fmod, which would return NaN.
        if (sound.isMain && source.isLooping && length > 0) {
            // Keeps the overshoot, so the loop stays in time: position 5.3 in a sound of 2 seconds
            // becomes 1.3.
            sound.time = std::fmod(sound.time, length);
            return false;
        }
        // Unlike Stop, this doesn't fade the sound out: the device may lag behind this clock and
        // still has to play the rest. The speaker frees the voice afterwards.
        if (sound.voice >= 0) Speaker::Instance().LetEnd(sound.voice);
        return true;
    });
}
