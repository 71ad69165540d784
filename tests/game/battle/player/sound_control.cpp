/*
 * Checks how a player's sounds overlap, replace each other, obey the sound option and follow the
 * player. The fixture attaches audio and copies the sound banks first, then copies a SoundControl
 * below the player and hands it the body through Init. Tests start clips by pointer or by bank
 * name, then count the audio sources that are playing.
 */
#include "game/battle/player/sound_control.h"

#include <gtest/gtest.h>

#include "game/presentation/sound/audio_mixer_manager.h"
#include "io/preferences.h"
#include "tests/game/built_content.h"
#include "tests/platform/scratch.h"
#include "world/template.h"
#include "world/world.h"

namespace {
class PlayerSounds : public testing::Test, public BuiltContent {
protected:
    PlayerSounds() {
        Audio::Attach(world);
        FindTemplate("Kit/SoundBanks")->Copy();
        // The body ends up at (10, 9, 0), so the height tells sounds on the body from those on the
        // player.
        player->SetPosition({10, 0, 0});
        body = Object::Create("body", player);
        body->SetLocalPosition({0, 9, 0});
        sound = FindTemplate("Prefab/EnemySoundControl")->Copy(player)->Get<SoundControl>();
        sound->Init(body);
    }
    int CountPlayingSources(const Ref<Object>& object) {
        int count = 0;
        for (const Ref<AudioSource>& source : object->AllBelow<AudioSource>()) count += source->IsPlaying();
        return count;
    }
    TemporaryDataFolder device;
    World world;
    Ref<Object> player = Object::Create("player"), body;
    Ref<SoundControl> sound;
    // The copy has equal samples but its own address, which is how the tests tell the two apart.
    AudioClip longClip{std::vector<float>(48000 * 5)}, otherClip = longClip;
};

TEST_F(PlayerSounds, PlayOnceForSimultaneousHits) {
    sound->PlayVehicleEffect(&longClip);
    // No time has passed since the first clip, so this one is dropped. After 0.1 seconds the next
    // one plays beside the long clip, on a second source.
    sound->PlayVehicleEffect(&otherClip);
    sound->PlayCharacterEffect(&otherClip);  // riders' effects have their own audio sources
    EXPECT_EQ(CountPlayingSources(sound->vehicleEffect), 1);
    EXPECT_EQ(CountPlayingSources(sound->characterEffect), 1);
    world.Run(Seconds(0.1f));
    sound->PlayVehicleEffect(&otherClip);
    EXPECT_EQ(CountPlayingSources(sound->vehicleEffect), 2);
    const auto sources = sound->vehicleEffect->AllBelow<AudioSource>();
    // The second source must sound like the first, hence the same 3D setting and distance.
    EXPECT_TRUE(sources.at(1)->is3D);
    EXPECT_EQ(sources.at(1)->minDistance, sources.at(0)->minDistance);
}

TEST_F(PlayerSounds, NewVoiceLineStopsTheLastOne) {
    sound->PlayCharacterVoice(&longClip);
    sound->PlayCharacterVoice(&otherClip);
    // Unlike effects, a second voice line at the same moment wins and takes over the one source.
    EXPECT_EQ(sound->characterVoice->clip, Ref<AudioClip>(&otherClip));
    EXPECT_EQ(CountPlayingSources(sound->characterVoice->Host()), 1);
}

TEST_F(PlayerSounds, AreFoundByNameAndObeyTheSoundOption) {
    sound->PlayEquipmentEffect("SHIELD_EFFECT");
    EXPECT_EQ(CountPlayingSources(sound->equipmentEffect), 1);
    sound->PlayVehicleEffect("no such bank");
    Preferences::Set("SOUND_EFFECT", 0);
    sound->PlayVehicleEffect("HIT_CAR");
    // Zero covers both calls: the unknown name plays nothing, and the option is obeyed although it
    // changed after Init.
    EXPECT_EQ(CountPlayingSources(sound->vehicleEffect), 0);
}

TEST_F(PlayerSounds, VehicleSoundsStayAtTheWreck) {
    sound->Death();
    player->SetPosition({500, 0, 0});
    // Death leaves the vehicle's sounds at x = 10 while the character's move along to x = 500,
    // still 9 up. Respawn brings the former back below the control, at the player's new place.
    EXPECT_EQ(sound->vehicleEffect->Position(), Vector3(10, 0, 0));
    EXPECT_EQ(sound->characterEffect->Position(), Vector3(500, 9, 0));
    sound->Respawn();
    EXPECT_EQ(sound->vehicleEffect->Position(), Vector3(500, 0, 0));
    EXPECT_EQ(sound->vehicleEffect->Parent(), Ref<Object>(sound->Host()));
}
}  // namespace
