/*
 * Checks sounds that pass through the groups of a mixer, whose settings depend on where a target
 * stands around the arena. BackgroundAudioMixerData turns a position into an angle and the angle
 * into a ratio, and AudioMixerManager applies that ratio to the mixer as the world runs. Until
 * mixer data is set, or when the mixer lacks a group, AudioManager plays the clip instead. For
 * this reason the fixture initialises both managers.
 */
#include "game/presentation/sound/audio_mixer_manager.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "io/preferences.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

namespace {
class ArenaSound : public testing::Test {
protected:
    ArenaSound() {
        Audio::Attach(world);
        AudioManager::Instance().Init();
        manager.Init();
    }
    // Places the mark on a circle of radius 10: 90 degrees gives (10, 3, 0). The height of 3 must
    // not affect any angle.
    static Ref<Object> AddObjectAt(float degrees) {  // 0 is ahead, 90 to the right
        const Ref<Object> object = Object::Create("mark");
        const float angle = glm::radians(degrees);
        object->SetPosition({10 * std::sin(angle), 3, 10 * std::cos(angle)});
        return object;
    }
    BackgroundAudioMixerData& CreateMixerData() {
        const Ref<Object> host = Object::Create("mix");
        host->SetActive(false);
        const Ref<BackgroundAudioMixerData> data = host->Add<BackgroundAudioMixerData>();
        // The two marks define the directions of 0 and 90 degrees, from which other angles are
        // measured.
        data->standardF = AddObjectAt(0);
        data->standardR = AddObjectAt(90);
        data->audioMixer = mixer;
        host->SetActive(true);
        manager.SetMixerData(data);
        return *data;
    }
    Ref<AudioSource> ShotSource() { return manager.GetAudioSource(&shot); }
    TemporaryDataFolder folder;
    World world;
    AudioMixerManager& manager = AudioMixerManager::Instance();
    // Has only two of the groups, so that a test can ask for one that is missing.
    Ref<Mixer> mixer = ::Own(Mixer::Read(ToBytes(R"({"groups":["Background","Weapon"]})")));
    AudioClip shot{std::vector<float>(48000 * 5)};
    static Bytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }
};

TEST_F(ArenaSound, MixerSettingsChangeGraduallyAroundTheArena) {
    BackgroundAudioMixerData& data = CreateMixerData();
    // The first range passes through 0, from 300 to 60 degrees, and is 120 degrees wide. At 30
    // degrees 90 of them are covered, which gives 0.75. At 90 degrees a quarter of the second
    // range is covered: 1 - 0.25 * 0.5 = 0.875. 240 degrees lies in neither range and gives 0.
    data.angleData = {{AddObjectAt(300), AddObjectAt(60), 0, 1}, {AddObjectAt(60), AddObjectAt(180), 1, 0.5f}};
    const std::pair<float, float> ratiosByAngle[] = {{300, 0},     {0, 0.5f},   {30, 0.75f},
                                                     {90, 0.875f}, {180, 0.5f}, {240, 0}};
    for (const auto& [angle, ratio] : ratiosByAngle)
        EXPECT_NEAR(data.GetAngleRatio(AddObjectAt(angle)->Position()), ratio, 0.01f) << angle;
    // Without the mark on the right no angle can be measured, and the ratio is 0.
    data.standardR = {};
    EXPECT_EQ(data.GetAngleRatio({0, 0, 1}), 0);
}

TEST_F(ArenaSound, ChangesWithThePlayersPosition) {
    BackgroundAudioMixerData& data = CreateMixerData();
    data.angleData = {{AddObjectAt(0), AddObjectAt(180), 0, 1}};
    data.mixerData = {{"Background_Treble", 0.2f, 1}};
    manager.SetTarget(AddObjectAt(90));
    world.Run(Seconds(0.1f));
    // 90 degrees is half of the range, so the treble is halfway from 0.2 to 1, which is 0.6.
    EXPECT_NEAR(mixer->Group("Background")->treble, 0.6f, 0.01f);
    manager.SetWeaponMixerData(2);
    manager.SetWeaponMixerData(0);  // ignored, since it would divide by zero
    EXPECT_EQ(mixer->Group("Weapon")->pitch, 2);
}

TEST_F(ArenaSound, AudioManagerPlaysClipsWhoseGroupTheMixerLacks) {
    AudioManager& fallbackManager = AudioManager::Instance();
    // No mixer data is set yet, so the clip goes to AudioManager, and stopping it must reach that
    // manager too.
    manager.PlayAudioClip(&shot, AudioType::Voice, AudioMixerType::Background);
    EXPECT_TRUE(fallbackManager.IsPlaying(&shot, AudioType::Voice));
    manager.StopAudioClip(&shot, AudioType::Voice);
    EXPECT_FALSE(fallbackManager.IsPlaying(&shot, AudioType::Voice));

    CreateMixerData();
    manager.PlayAudioClip(&shot, AudioType::Effect, AudioMixerType::Background);
    world.Run(Seconds(1));
    EXPECT_NEAR(ShotSource()->Time(), 1, 0.05f);
    // Playing the clip again restarts its source from the beginning instead of adding a second
    // one.
    manager.PlayAudioClip(&shot, AudioType::Effect, AudioMixerType::Background);
    EXPECT_EQ(ShotSource()->Time(), 0);
    EXPECT_EQ(ShotSource()->group, mixer->Group("Background"));
    manager.PlayAudioClip(&shot, AudioType::Effect, AudioMixerType::Superpower);  // a group that this mixer lacks
    EXPECT_TRUE(fallbackManager.IsPlaying(&shot, AudioType::Effect));

    manager.StopAllAudioClip();
    Preferences::Set("SOUND_EFFECT", 0);
    manager.PlayAudioClip(&shot, AudioType::BGM, AudioMixerType::Background);
    // The option for effects also silences this clip, although its type is BGM.
    EXPECT_FALSE(ShotSource()->IsPlaying());
}

TEST_F(ArenaSound, StopsAtTheEndOfAFade) {
    CreateMixerData();
    manager.SetTarget(AddObjectAt(0));
    // Called twice to check that the second call finds the source made by the first.
    for (int i = 0; i < 2; ++i) manager.PlayFadeOut(&shot, 1, AudioType::Effect, AudioMixerType::Weapon);
    EXPECT_EQ(manager.Host()->AllBelow<AudioSource>().size(), 1u) << "the clip must have one source";
    EXPECT_FALSE(ShotSource()->IsPlaying()) << "fading out must not start a clip that isn't playing";
    manager.PlayAudioClip(&shot, AudioType::Effect, AudioMixerType::Weapon);
    manager.PlayFadeOut(&shot, 0, AudioType::Effect, AudioMixerType::Weapon);  // ignored
    manager.PlayFadeOut(&shot, 1, AudioType::Effect, AudioMixerType::Weapon);
    world.Run(Seconds(0.5f));
    EXPECT_NEAR(ShotSource()->volume, 0.5f, 0.05f);
    // 1.1 s after the start of the fade, which lasts 1 s. The clip itself lasts 5 s, so the fade
    // must have stopped it.
    world.Run(Seconds(0.6f));
    EXPECT_FALSE(ShotSource()->IsPlaying());
}

TEST_F(ArenaSound, LoopPlaysWhileItsHandleExists) {
    // Looks only at sources below this manager, so sounds of AudioManager aren't counted.
    const auto countPlayingSources = [&] {
        return std::ranges::count_if(manager.Host()->AllBelow<AudioSource>(),
                                     [](const Ref<AudioSource>& source) { return source->IsPlaying(); });
    };
    CreateMixerData();
    SoundLoop tyreLoop = manager.PlayLoop(&shot, AudioMixerType::Background);
    {
        // Unlike PlayAudioClip, each loop gets a source of its own, even for the same clip.
        const SoundLoop engineLoop = manager.PlayLoop(&shot, AudioMixerType::Background);
        // Far longer than the clip of 5 s, so sources that still play must be looping.
        world.Run(Seconds(30));
        EXPECT_EQ(countPlayingSources(), 2);
    }
    // The engine's handle went out of scope, which stopped its loop but not the other one.
    EXPECT_EQ(countPlayingSources(), 1);
    tyreLoop = manager.PlayLoop(&shot, AudioMixerType::Weapon);  // replaces the previous loop
    EXPECT_EQ(countPlayingSources(), 1);
    // Stops the loop although its handle still exists.
    manager.StopAllAudioClip();
    EXPECT_EQ(countPlayingSources(), 0);
}
}  // namespace
