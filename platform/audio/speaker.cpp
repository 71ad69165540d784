#include "audio/speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <AL/efx.h>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>

#include "core/log.h"

static constexpr double BUFFER_SECONDS = 0.25;  // seconds in each buffer of a long sound
static constexpr double MAX_DRIFT = 0.25;       // seconds that a voice may differ from its audio source; see `Update`
static constexpr float FADE_SECONDS = 0.05f;    // seconds after which the device has surely faded out a stopped sound
static constexpr float OVERALL_GAIN = 0.53f;    // overall volume: low, because the sounds of a battle add up
static constexpr float SOURCE_RADIUS = 8;       // size of a sound's source: inside it, the sound comes from all sides
static int s_deviceNumber = 0;                  // increases when the device closes, which deletes all its buffers

struct Speaker::Voice {
    ALuint source = 0, filter = 0;
    std::shared_ptr<SoundData> data;  // null if the voice is free
    bool is3D = false, isLooping = false, isEnding = false;
    float treble = 1;
    float fade = 0;  // seconds until a stopped voice is free; 0 if it wasn't stopped

    std::unique_ptr<Decoder> decoder;  // decodes long sounds
    ALuint streamBuffers[4] = {};
    std::vector<ALuint> idleBuffers;  // those of `streamBuffers` that aren't queued
    double from = 0;                  // position of the first queued piece, seconds; 0 for short sounds
};

Speaker& Speaker::Instance() {
    static Speaker speaker;
    return speaker;
}
Speaker::Speaker() {
    // Twice as many as are used at a time, because stopped voices take a while to fade out.
    for (int i = 0; i < MAX_VOICES * 2; ++i) m_voices.push_back(std::make_unique<Voice>());
}
Speaker::~Speaker() { Disconnect(); }

// -- audio device
// Hides the error messages that the system's sound library prints if there is no card.
static ALCdevice* OpenCard() {
    std::fflush(stderr);
    const int savedStderr = dup(STDERR_FILENO), devNull = open("/dev/null", O_WRONLY);
    if (savedStderr >= 0 && devNull >= 0) dup2(devNull, STDERR_FILENO);
    ALCdevice* card = alcOpenDevice(nullptr);
    if (savedStderr >= 0 && devNull >= 0) dup2(savedStderr, STDERR_FILENO);
    if (savedStderr >= 0) close(savedStderr);
    if (devNull >= 0) close(devNull);
    return card;
}

void Speaker::Open(bool withCard) {
    if (m_context && (withCard || m_isLoopback)) return;
    m_wantsSoundCard = withCard;
    Reopen();
}

void Speaker::Reopen() {
    Disconnect();
    m_device = m_wantsSoundCard ? OpenCard() : nullptr;
    m_isLoopback = !m_device;
    Connect();
}

void Speaker::Connect() {
    if (m_isLoopback) m_device = alcLoopbackOpenDeviceSOFT(nullptr);
    const ALCint cardSettings[] = {ALC_HRTF_SOFT, ALC_FALSE, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    const ALCint mixerSettings[] = {ALC_FORMAT_CHANNELS_SOFT,
                                    ALC_STEREO_SOFT,
                                    ALC_FORMAT_TYPE_SOFT,
                                    ALC_FLOAT_SOFT,
                                    ALC_FREQUENCY,
                                    SAMPLE_RATE,
                                    ALC_HRTF_SOFT,
                                    ALC_FALSE,
                                    ALC_OUTPUT_LIMITER_SOFT,
                                    ALC_TRUE,
                                    0};
    if (m_device) m_context = alcCreateContext(m_device, m_isLoopback ? mixerSettings : cardSettings);
    if (!m_context || !alcMakeContextCurrent(m_context)) {
        Disconnect();
        return Log(ELog::Warning, "This device can't play sounds");
    }
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
    alListenerf(AL_GAIN, OVERALL_GAIN);
    for (auto& voice : m_voices) {
        alGenSources(1, &voice->source);
        alGenFilters(1, &voice->filter);
        alFilteri(voice->filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
        alGenBuffers(4, voice->streamBuffers);
    }
}

void Speaker::Disconnect() {
    for (auto& voice : m_voices) {
        const bool isPlaying = voice->fade <= 0 && !voice->isEnding;
        const std::shared_ptr<SoundData> data = isPlaying ? voice->data : nullptr;
        Free(*voice);
        alDeleteSources(1, &voice->source);
        alDeleteFilters(1, &voice->filter);
        alDeleteBuffers(4, voice->streamBuffers);
        voice->data = data;  // keeps the voice in use, so that the next `Update` restarts its sound
        voice->treble = -1;
    }
    m_output.clear();
    ++s_deviceNumber;
    if (m_context) {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(m_context);
    }
    if (m_device) alcCloseDevice(m_device);
    m_context = nullptr;
    m_device = nullptr;
}

// Reopens the device if its card is unplugged. Without a card, searches at growing intervals, since a search is slow.
void Speaker::CheckSoundCard(float seconds) {
    m_secondsUntilCheck -= seconds;
    if (!m_wantsSoundCard || m_secondsUntilCheck > 0) return;
    if (!m_isLoopback) {
        ALCint isConnected = true;
        alcGetIntegerv(m_device, ALC_CONNECTED, 1, &isConnected);
        if (!isConnected) Reopen();
        m_checkInterval = 1;
    } else if (ALCdevice* card = OpenCard()) {
        Disconnect();
        m_device = card;
        m_isLoopback = false;
        Connect();
    } else {
        m_checkInterval = std::min(m_checkInterval * 2, 30.f);
    }
    m_secondsUntilCheck = m_checkInterval;
}

void Speaker::Pause(bool isPaused) {
    if (!m_context || m_isLoopback) return;
    if (isPaused)
        alcDevicePauseSOFT(m_device);
    else
        alcDeviceResumeSOFT(m_device);
}

void Speaker::SetListener(Vector3 at, Vector3 forward, Vector3 up) {
    const float axes[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};  // OpenAL's world is right-handed
    alListener3f(AL_POSITION, at.x, at.y, -at.z);
    alListenerfv(AL_ORIENTATION, axes);
}

void Speaker::Prepare(const std::shared_ptr<SoundData>& data) {
    if (m_context && !data->IsLong()) m_soundsToDecode.push_back(data);
}

void Speaker::Step(float seconds) {
    CheckSoundCard(seconds);
    if (!m_context) return;
    for (bool hasDecoded = false; !hasDecoded && !m_soundsToDecode.empty(); m_soundsToDecode.pop_back())
        if (const std::shared_ptr<SoundData> data = m_soundsToDecode.back().lock()) hasDecoded = data->DecodeIfShort();
    for (auto& voice : m_voices) {
        if (!voice->data) continue;
        if (voice->fade > 0 && (voice->fade -= seconds) <= 0)
            Free(*voice);
        else
            Feed(*voice);
    }
    m_output.clear();
    if (!m_isLoopback) return;
    m_framesToRender += double(seconds) * SAMPLE_RATE;
    const auto frameCount = size_t(std::clamp(m_framesToRender, 0.0, 10.0 * SAMPLE_RATE));
    m_framesToRender -= double(frameCount);
    m_output.resize(frameCount * 2);
    for (size_t renderedFrames = 0; renderedFrames < frameCount;) {  // in steps, to feed long sounds in between
        const size_t count = std::min(frameCount - renderedFrames, size_t(BUFFER_SECONDS * SAMPLE_RATE));
        alcRenderSamplesSOFT(m_device, &m_output[renderedFrames * 2], ALCsizei(count));
        renderedFrames += count;
        for (auto& voice : m_voices)
            if (voice->data) Feed(*voice);
    }
}

// -- sample buffers
SoundData::~SoundData() {
    if (deviceNumber == s_deviceNumber) alDeleteBuffers(2, buffers);
}

// Converts sounds with a position to mono, since OpenAL doesn't position stereo, and all others to stereo.
static void FillBuffer(ALuint buffer, const SoundData& data, Samples samples, bool is3D) {
    if (is3D || data.channels != 2) samples = MixToMono(samples, data.channels);
    if (!is3D && data.channels != 2) {
        Samples stereoSamples;
        stereoSamples.reserve(samples.size() * 2);
        for (const std::int16_t sample : samples) stereoSamples.insert(stereoSamples.end(), {sample, sample});
        samples = std::move(stereoSamples);
    }
    alBufferData(buffer, is3D ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 ALsizei(samples.size() * sizeof samples[0]), data.rate);
}

static ALuint BufferOf(SoundData& data, bool is3D) {
    if (std::exchange(data.deviceNumber, s_deviceNumber) != s_deviceNumber) data.buffers[0] = data.buffers[1] = 0;
    ALuint& buffer = data.buffers[is3D];
    if (!buffer) {
        alGenBuffers(1, &buffer);
        data.DecodeIfShort();
        FillBuffer(buffer, data, Decoder(data).Read(data.frames), is3D);
    }
    return buffer;
}

void Speaker::PlayFrom(Voice& voice, double seconds) {
    alSourceRewind(voice.source);  // not alSourceStop: Feed plays a source that is in the state AL_STOPPED
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.from = voice.data->IsLong() ? seconds : 0;
    if (voice.data->IsLong()) {
        voice.decoder = std::make_unique<Decoder>(*voice.data);
        voice.decoder->Seek(seconds);
        voice.idleBuffers.assign(std::begin(voice.streamBuffers), std::end(voice.streamBuffers));
        alSourcei(voice.source, AL_LOOPING, false);  // otherwise it would repeat the queued pieces
        Feed(voice);
        if (seconds > 0) alSourcei(voice.source, AL_SAMPLE_OFFSET, 1);  // makes OpenAL fade it in
    } else {
        alSourcei(voice.source, AL_BUFFER, ALint(BufferOf(*voice.data, voice.is3D)));
        alSourcei(voice.source, AL_LOOPING, voice.isLooping);
        alSourcef(voice.source, AL_SEC_OFFSET, float(seconds));
    }
    alSourcePlay(voice.source);
}

void Speaker::Feed(Voice& voice) {
    ALint playedBuffers = 0, state = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    if (!voice.decoder) {
        if (voice.isEnding && state != AL_PLAYING) Free(voice);
        return;
    }
    const auto frames = std::int64_t(BUFFER_SECONDS * voice.data->rate);
    alGetSourcei(voice.source, AL_BUFFERS_PROCESSED, &playedBuffers);
    for (; playedBuffers > 0; --playedBuffers) {
        voice.idleBuffers.emplace_back();
        alSourceUnqueueBuffers(voice.source, 1, &voice.idleBuffers.back());
        voice.from = std::fmod(voice.from + BUFFER_SECONDS, voice.data->Seconds());
    }
    bool isOver = false;
    while (!voice.idleBuffers.empty() && !isOver) {
        Samples samples = voice.decoder->Read(frames);
        const auto fullSampleCount = size_t(frames * voice.data->channels);
        if (samples.size() < fullSampleCount && voice.isLooping) {
            voice.decoder->Seek(0);
            const Samples beginning = voice.decoder->Read(frames - std::int64_t(samples.size()) / voice.data->channels);
            samples.insert(samples.end(), beginning.begin(), beginning.end());
        }
        isOver = samples.empty();
        if (isOver) break;
        FillBuffer(voice.idleBuffers.back(), *voice.data, std::move(samples), voice.is3D);
        alSourceQueueBuffers(voice.source, 1, &voice.idleBuffers.back());
        voice.idleBuffers.pop_back();
    }
    if (state == AL_STOPPED && !isOver)
        alSourcePlay(voice.source);  // the voice ran out of samples during a long frame
    else if (state == AL_STOPPED && voice.isEnding)
        Free(voice);
}

void Speaker::Free(Voice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.decoder = nullptr;
    voice.data = nullptr;
    voice.isEnding = false;
    voice.fade = 0;
}

// -- voices
int Speaker::Start(std::shared_ptr<SoundData> data, double seconds, const VoiceSettings& settings) {
    const auto freeVoice = std::ranges::find_if(m_voices, [](const auto& voice) { return !voice->data; });
    if (freeVoice == m_voices.end()) return -1;
    Voice& voice = **freeVoice;
    const int number = int(freeVoice - m_voices.begin());
    voice.data = std::move(data);
    voice.is3D = settings.is3D;
    voice.isLooping = settings.isLooping;
    voice.treble = -1;
    ApplySettings(voice, settings);
    PlayFrom(voice, seconds);
    return number;
}

void Speaker::ApplySettings(Voice& voice, const VoiceSettings& settings) {
    const ALuint source = voice.source;
    alSourcef(source, AL_GAIN, std::clamp(settings.volume, 0.f, 1.f));
    alSourcef(source, AL_PITCH, std::clamp(settings.pitch, 0.01f, 16.f));
    alSourcei(source, AL_SOURCE_RELATIVE, !settings.is3D);
    alSourcei(source, AL_DIRECT_CHANNELS_SOFT, !settings.is3D);
    alSource3f(source, AL_POSITION, settings.is3D ? settings.at.x : 0, settings.is3D ? settings.at.y : 0,
               settings.is3D ? -settings.at.z : 0);
    const float minDistance = std::max(settings.minDistance, 0.f);
    alSourcef(source, AL_REFERENCE_DISTANCE, minDistance);
    alSourcef(source, AL_MAX_DISTANCE, std::max(settings.maxDistance, minDistance + 0.01f));
    alSourcef(source, AL_SOURCE_RADIUS, settings.is3D ? SOURCE_RADIUS : 0);
    const float treble = std::clamp(settings.treble, 0.f, 1.f);
    if (std::exchange(voice.treble, treble) == treble) return;
    alFilterf(voice.filter, AL_LOWPASS_GAINHF, treble);
    alSourcei(source, AL_DIRECT_FILTER, ALint(voice.filter));  // needed after each change: OpenAL copies the filter
}

void Speaker::Update(int number, double seconds, const VoiceSettings& settings) {
    Voice& voice = *m_voices[size_t(number)];
    ApplySettings(voice, settings);
    ALint state = 0;
    float offset = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    alGetSourcef(voice.source, AL_SEC_OFFSET, &offset);
    const double length = voice.data->Seconds();
    const double drift = state == AL_PLAYING ? std::remainder(voice.from + offset - seconds, length) : 0;
    const bool isNew = state == AL_INITIAL;  // the device was reopened, which created new sources
    if (!isNew && voice.is3D == settings.is3D && voice.isLooping == settings.isLooping && std::abs(drift) < MAX_DRIFT)
        return;
    voice.is3D = settings.is3D;
    voice.isLooping = settings.isLooping;
    PlayFrom(voice, seconds);
}

// A sound that stops at once would click, so the device fades it out first.
void Speaker::Stop(int number) {
    Voice& voice = *m_voices[size_t(number)];
    alSourcef(voice.source, AL_GAIN, 0);
    voice.fade = FADE_SECONDS;
}
void Speaker::LetEnd(int voice) { m_voices[size_t(voice)]->isEnding = true; }
