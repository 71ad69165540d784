// Measures how loud a minute of battle gets, with music, six fighting players and the announcer.
// CURVE=file also writes the peak and RMS level of each second, in decibels.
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
        if (ShouldPlay(1.2f)) {
            AudioMixerManager::Instance().SettingMixer(m_weaponSource, AudioMixerType::Weapon);
            m_weaponSource->clip = Load<AudioClip>("Prefab/held/woodPull");
            m_weaponSource->Play();
        }
        if (ShouldPlay(1.5f)) m_soundControl->PlayVehicleEffect("HIT_CAR");
        if (ShouldPlay(2.5f)) m_soundControl->PlayCharacterEffect("HIT_MAN");
        if (ShouldPlay(4)) m_soundControl->PlayEquipmentEffect("SHIELD_EFFECT");
        if (ShouldPlay(6)) m_soundControl->PlayCharacterVoice("VOX_HIT_PC");
        if (ShouldPlay(20)) {
            m_soundControl->PlayVehicleEffect("EXPLOSION_CAR");
            m_soundControl->PlayCharacterVoice("VOX_DIE");
        }
    }

private:
    static bool ShouldPlay(float averagePause) { return Random::Float(0, 1) < FRAME_SECONDS / averagePause; }
    Ref<Object> m_object;
    Ref<SoundControl> m_soundControl;
    Ref<AudioSource> m_weaponSource;
};

double Decibels(double amplitude) { return 20 * std::log10(std::max(amplitude, 1e-5)); }
}  // namespace

int main() {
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
    for (const float x : {-70.f, 0.f, 70.f}) {
        fighters.emplace_back("Prefab/TeamSoundControl", Vector3(x, 0, 0));
        fighters.emplace_back("Prefab/EnemySoundControl", Vector3(x, 0, 250));
    }
    std::ofstream curveFile;
    if (const char* file = std::getenv("CURVE")) curveFile.open(file);
    double highestPeak = 0;
    for (int second = 0; second < int(BATTLE_SECONDS); ++second) {
        double peak = 0, squareSum = 0, sampleCount = 1;
        for (int frame = 0; frame < 60; ++frame) {
            for (Fighter& fighter : fighters) fighter.Step();
            if (frame == 0 && second % 7 == 3)
                AudioMixerManager::Instance().PlayAudioClip(AudioClipManager::Get("VOX_COMBO_KILL"), AudioType::Voice,
                                                            AudioMixerType::Background);
            world.Step(FRAME_SECONDS);
            for (const float sample : Audio::Output()) {
                peak = std::max(peak, double(std::abs(sample)));
                squareSum += double(sample) * double(sample);
                ++sampleCount;
            }
        }
        highestPeak = std::max(highestPeak, peak);
        curveFile << second << '\t' << Decibels(peak) << '\t' << Decibels(std::sqrt(squareSum / sampleCount)) << '\n';
    }
    Bench::Report("peak of a minute of battle / full volume", highestPeak, 0.891);  // -1 dB
    return Bench::s_exitCode;
}
