// Measures how loud a minute of battle gets, with music, six fighting players and the announcer, and how loud the
// lobby's music is in comparison. CURVE=file also writes the peak and the loudness of each second of the battle, in
// decibels.
#include <array>
#include <cmath>
#include <cstdlib>
#include <fstream>

#include "bench/figure.h"
#include "core/random.h"
#include "game/battle/player/sound_control.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "tests/game/built_content.h"
#include "tests/platform/scratch.h"
#include "world/camera.h"
#include "world/template.h"
#include "world/world.h"

namespace {
// Plays a simulated battle at 60 frames per second without a sound card and measures the samples
// that the mixer puts out. Each frame, the fighters start sounds at random, the world advances,
// and only then do the meters read that frame's output. One meter covers the whole battle, a fresh
// one each second, and another the lobby's music afterwards. Peaks come from the raw samples,
// loudness from the filtered ones.
constexpr float FRAME_SECONDS = 1 / 60.f, BATTLE_SECONDS = 60;

class Fighter {
public:
    Fighter(const char* soundTemplate, Vector3 at) : m_object(Object::Create("fighter")) {
        m_object->SetPosition(at);
        m_soundControl = FindTemplate(soundTemplate)->Copy(m_object)->Get<SoundControl>();
        m_soundControl->Init(m_object);
        m_weaponSource = m_object->Add<AudioSource>();
        m_weaponSource->is3D = true;
    }
    void Step() {
        // Each sound is drawn separately, so several may begin in the same frame.
        if (ShouldPlay(1.2f)) {
            AudioMixerManager::Instance().SettingMixer(m_weaponSource, AudioMixerType::Weapon);
            m_weaponSource->clip = Load<AudioClip>("Prefab/held/woodPull");
            m_weaponSource->Play();
        }
        if (ShouldPlay(1.5f)) m_soundControl->PlayVehicleEffect("HIT_CAR");
        if (ShouldPlay(2.5f)) m_soundControl->PlayCharacterEffect("HIT_MAN");
        if (ShouldPlay(4)) m_soundControl->PlayEquipmentEffect("SHIELD_EFFECT");
        if (ShouldPlay(6)) m_soundControl->PlayCharacterVoice("VOX_HIT_PC");
        // One draw for both, so that the explosion and the cry coincide.
        if (ShouldPlay(20)) {
            m_soundControl->PlayVehicleEffect("EXPLOSION_CAR");
            m_soundControl->PlayCharacterVoice("VOX_DIE");
        }
    }

private:
    // Expects one call per frame. A pause of 1.2 seconds gives a chance of 1/72, thus one sound in
    // 72 frames on average, at irregular intervals.
    static bool ShouldPlay(float averagePause) { return Random::Float(0, 1) < FRAME_SECONDS / averagePause; }
    Ref<Object> m_object;
    Ref<SoundControl> m_soundControl;
    Ref<AudioSource> m_weaponSource;
};

// Full volume, 1, gives 0 and a tenth of it -20. The lower limit turns silence into -100 instead
// of minus infinity.
double Decibels(double amplitude) { return 20 * std::log10(std::max(amplitude, 1e-5)); }

// A filter of the second order.
struct EarFilter {
    double in0, in1, in2, out1, out2;  // coefficients for the last inputs and outputs
    double memory1 = 0, memory2 = 0;
    // The memories carry what past samples still add to later ones, so samples must arrive in
    // order. memory1 has to be updated first, as it needs the old memory2.
    double Next(double in) {
        const double out = in0 * in + memory1;
        memory1 = in1 * in - out1 * out + memory2;
        memory2 = in2 * in - out2 * out;
        return out;
    }
};

// Measures the speaker's output. Weights frequencies as the ear does, by ITU-R BS.1770.
class LoudnessMeter {
public:
    // Call it once after each step of the world. Samples alternate between left and right, hence i
    // % 2.
    void Listen() {
        const std::span<const float> output = Audio::Output();
        for (size_t i = 0; i < output.size(); ++i) {
            peak = std::max(peak, double(std::abs(output[i])));
            double sample = output[i];
            // By reference, because each filter's memory must last from sample to sample and from
            // frame to frame.
            for (EarFilter& filter : m_filters[i % 2]) sample = filter.Next(sample);
            m_squareSum += sample * sample;
        }
        m_sampleCount += output.size();
    }
    // The root of the mean square over both channels, as an amplitude and not in decibels. It is 0
    // before anything was heard.
    double Loudness() const { return std::sqrt(m_squareSum / double(std::max<size_t>(m_sampleCount, 1))); }
    double peak = 0;

private:
    using Filters = std::array<EarFilter, 2>;
    // HEAD leaves the lowest frequencies unchanged and raises the highest by about 4 dB (5.425 /
    // 3.423 = 1.585). LOW_CUT removes a constant offset entirely, since 1 - 2 + 1 = 0.
    static constexpr EarFilter HEAD = {1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241,
                                       0.73248077421585},
                               LOW_CUT = {1, -2, 1, -1.99004745483398, 0.99007225036621};  // both for 48 kHz
    // Each channel needs filters of its own, or the memories of left and right would mix.
    std::array<Filters, 2> m_filters = {Filters{HEAD, LOW_CUT}, Filters{HEAD, LOW_CUT}};   // left and right
    double m_squareSum = 0;
    size_t m_sampleCount = 0;
};
}  // namespace

int main() {
    // Makes the fighters draw the same sequence of sounds in each run.
    Random::Seed(1);
    const BuiltContent content;
    const TemporaryDataFolder scratch;
    World world;
    Audio::Attach(world);
    constexpr bool useSoundCard = false;
    Audio::Open(useSoundCard);
    Object::Create("camera")->Add<Camera>()->Host()->SetPosition({0, 22, 0});
    FindTemplate("Kit/SoundBanks")->Copy();
    AudioManager::Instance().Init();
    AudioMixerManager::Instance().SetMixerData(
        FindTemplate("Prefab/ArenaMix")->Copy()->Get<BackgroundAudioMixerData>());
    AudioManager::Instance().PlayBGMClip(Load<AudioClip>("Sounds/Battle1"));

    std::vector<Fighter> fighters;
    // Three pairs, whose opponents stand 250 units apart.
    for (const float x : {-70.f, 0.f, 70.f}) {
        fighters.emplace_back("Prefab/TeamSoundControl", Vector3(x, 0, 0));
        fighters.emplace_back("Prefab/EnemySoundControl", Vector3(x, 0, 250));
    }
    std::ofstream curveFile;
    // Without CURVE the stream stays closed, and writing to it below has no effect.
    if (const char* file = std::getenv("CURVE")) curveFile.open(file);
    LoudnessMeter battle, lobby;
    for (int second = 0; second < int(BATTLE_SECONDS); ++second) {
        // Starts with empty filters and a peak of 0, so that a loud second doesn't affect the next
        // line of the curve.
        LoudnessMeter currentSecond;
        for (int frame = 0; frame < 60; ++frame) {
            for (Fighter& fighter : fighters) fighter.Step();
            // The announcer speaks at seconds 3, 10, 17 and so on up to 59, nine times in all.
            if (frame == 0 && second % 7 == 3)
                AudioMixerManager::Instance().PlayAudioClip(AudioClipManager::Get("VOX_COMBO_KILL"), AudioType::Voice,
                                                            AudioMixerType::Background);
            world.Step(FRAME_SECONDS);
            battle.Listen();
            currentSecond.Listen();
        }
        curveFile << second << '\t' << Decibels(currentSecond.peak) << '\t' << Decibels(currentSecond.Loudness())
                  << '\n';
    }
    Bench::Report("peak of a minute of battle / full volume", battle.peak, 0.891);  // -1 dB

    constexpr float LONGEST_SOUND_SECONDS = 4;
    const Ref<AudioClip> lobbyMusic = Load<AudioClip>("Sounds/LOBBY");
    AudioManager::Instance().StopBGM();
    // Lets the battle's last sounds fade without listening, or they would count as part of the
    // lobby's music.
    for (float time = 0; time < LONGEST_SOUND_SECONDS; time += FRAME_SECONDS) world.Step(FRAME_SECONDS);
    AudioManager::Instance().PlayBGMClip(lobbyMusic);
    // Listens to the whole piece once, so that its quiet and loud passages both count.
    for (float time = 0; time < lobbyMusic->Length(); time += FRAME_SECONDS) {
        world.Step(FRAME_SECONDS);
        lobby.Listen();
    }
    // A ratio of amplitudes: with a battle at 0.2, the music may reach 0.142.
    Bench::Report("loudness of the lobby's music / battle", lobby.Loudness() / battle.Loudness(), 0.71);  // -3 dB
    return Bench::s_exitCode;
}
