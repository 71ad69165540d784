// Tests which sound banks are played at the events of a fight.
#include <regex>
#include <set>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/phase_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "tests/platform/scratch.h"
#include "world/template.h"

namespace {

// Plays events of a fight in a whole battle and compares the sound banks heard afterwards with a
// table. A case's trigger delivers server messages or calls the game directly, then RecordSounds
// lets time pass and notes which clips play. Two further tests look at volume and timing: the
// music of a super power must go on when it is renewed, and the spoken lines about several kills
// must follow each other without overlapping.
struct SoundWorld : BattleWorld {
    // RecordSounds notes whatever is playing, also sounds that began earlier. The three seconds
    // give those from the battle's start time to end, which the case "nothing" confirms.
    SoundWorld() : mate(&AddPlayer(ETeam::A)) {
        AudioManager::Instance().Init();
        Run(3);
    }
    using Deadly = Flag<struct DeadlyTag>;
    static constexpr Deadly DEADLY = true;
    // Sends what the server sends for a hit: first the damage, then the new health. The equipment
    // and the part decide what is heard: a mate killed by a hit on BUGGY, part 1, gives HIT_CAR,
    // but one killed by a hit on VEST, part 8, doesn't.
    void Hurt(const Ref<NetworkPlayer>& attacker, const Ref<NetworkPlayer>& victim, int32_t equipID, int32_t partID,
              Deadly isDeadly = false) {
        const auto state = isDeadly ? EBattlePlayerState::Dead : EBattlePlayerState::Battle;
        Deliver(CPData_NotifyDamageInfo{.AttackerPID = attacker->ID,
                                        .VictimPID = victim->ID,
                                        .VictimState = state,
                                        .WeaponID = CROSSBOW,
                                        .HitEquipID = equipID,
                                        .PartsID = partID});
        // A hit that doesn't kill takes 50 from the health the client holds now, so a victim with
        // 800 is sent 750. A deadly one sends 0, to agree with the state Dead.
        DeliverHP(*victim, isDeadly ? 0 : victim->CharHP.HP - 50, state);
    }
    // Returns the banks of sounds played in the next seconds, except loops.
    std::string RecordSounds(float seconds) {
        // The set sorts the names and drops duplicates. Expected texts must therefore list banks
        // in alphabetical order, and a bank that plays twice appears once.
        std::set<std::string> soundNames;
        // Looks every tenth of a second, about 70 times in 7 seconds. The first look comes before
        // time passes, so it also catches what the trigger started at once.
        for (float elapsed = 0; elapsed < seconds; elapsed += 0.1f) {
            std::set<const AudioClip*> playingClips;
            for (const Ref<AudioSource>& source : world->All<AudioSource>(HIDDEN_TOO))
                if (source->IsPlaying() && source->clip && !source->isLooping) playingClips.insert(&*source->clip);
            // A source knows its clip but not the bank, so the banks are searched for the same
            // clip object. Empty places in a bank are skipped.
            for (const auto& bank : AudioClipManager::Instance().soundInfos)
                for (size_t i = 0; i < bank.sounds.size(); ++i) {
                    if (!bank.sounds[i] || !playingClips.contains(&*bank.sounds[i])) continue;
                    // In these two banks it matters which clip is heard, so its index is added, as
                    // in VOX_COUNT_DOWN3. For the others the name of the bank is enough.
                    const bool hasRandomClips = bank.name != "VOX_COMMON" && bank.name != "VOX_COUNT_DOWN";
                    soundNames.insert(bank.name + (hasRandomClips ? "" : std::to_string(i)));
                }
            Run(0.1f);
        }
        std::string text;
        for (const std::string& name : soundNames) text += (text.empty() ? "" : " ") + name;
        return text;
    }
    Ref<NetworkPlayer> mate;
};

// The expected sounds are a regular expression that must match the whole text, so an empty one
// demands silence. A part such as "( VOX_DIE)?" allows a sound that may be missing.
const struct {
    const char* name;
    std::function<void(SoundWorld&)> trigger;
    const char* expectedSounds;
} CASES[] = {
    {"nothing", [](SoundWorld&) {}, ""},
    {"ready, fight", [](SoundWorld&) { PanelIngameNotify::Instance().StageStart(1, {}); }, "VOX_COMMON0 VOX_COMMON1"},
    {"own vehicle", [](SoundWorld& w) { w.Hurt(w.enemy, w.me, BUGGY, 1); }, "HIT_CAR"},
    {"own body", [](SoundWorld& w) { w.Hurt(w.enemy, w.me, 3000000, 8); }, ""},
    {"enemy's vehicle", [](SoundWorld& w) { w.Hurt(w.me, w.enemy, BUGGY, 1); }, ""},
    {"enemy's body", [](SoundWorld& w) { w.Hurt(w.me, w.enemy, 3000000, 8); }, ""},
    {"own death", [](SoundWorld& w) { w.Hurt(w.enemy, w.me, BUGGY, 1, w.DEADLY); },
     "EXPLOSION_CAR HIT_CAR VOX_DIE VOX_DIE_PROVOKE"},
    {"own kill", [](SoundWorld& w) { w.Hurt(w.me, w.enemy, BUGGY, 1, w.DEADLY); },
     "CROWD_LAST_HIT EXPLOSION_CAR VOX_DIE VOX_KILL"},
    {"mate's death", [](SoundWorld& w) { w.Hurt(w.enemy, w.mate, BUGGY, 1, w.DEADLY); },
     "EXPLOSION_CAR HIT_CAR VOX_DIE"},
    {"mate's death by a hit on the body", [](SoundWorld& w) { w.Hurt(w.enemy, w.mate, VEST, 8, w.DEADLY); },
     "EXPLOSION_CAR VOX_DIE"},
    {"mate's kill", [](SoundWorld& w) { w.Hurt(w.mate, w.enemy, BUGGY, 1, w.DEADLY); },
     "EXPLOSION_CAR HIT_CAR VOX_DIE"},
    {"shield",
     [](SoundWorld& w) { w.Deliver(CPData_NotifyActivateShieldInfo{.PID = w.enemy->ID, .IsActivated = true}); }, ""},
    {"box",
     [](SoundWorld& w) {
         w.Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = w.me->ID,
                                                    .ID = 1,
                                                    .EffectType = ESupplyBoxEffectType::SuperPower,
                                                    .ExpireTime = w.now + TimeSpan::OfSeconds(5)});
     },
     "SUPPLYBOX"},
    {"sudden death", [](SoundWorld& w) { w.Deliver(BS2CProtocol::NotifyStartSuddenDeath); }, "VOX_SUDDENDEATH"},
    {"victory", [](SoundWorld& w) { w.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A}); },
     "EXPLOSION_CAR( VOX_DIE)? VOX_FINISH VOX_WIN"},
    {"defeat", [](SoundWorld& w) { w.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B}); },
     "EXPLOSION_CAR( VOX_DIE)? VOX_FINISH VOX_LOSE"},
    {"thirty seconds",
     [](SoundWorld& w) {
         // The recording covers 31 down to 24 seconds before the end, so it passes the mark of
         // thirty seconds, where nothing may be heard.
         w.Battle().SetEndTime(w.now + TimeSpan::OfSeconds(31));
         w.Battle().SyncGameTime();
     },
     ""},
    {"last seconds",
     [](SoundWorld& w) {
         // The recording starts 6 seconds before the end and runs past it. As names in the text
         // are distinct, five matches with indexes from 0 to 4 mean that each of the five numbers
         // was spoken.
         w.Battle().SetEndTime(w.now + TimeSpan::OfSeconds(6));
         w.Battle().SyncGameTime();
     },
     "(VOX_COUNT_DOWN[0-4] ?){5}"},
};

TEST(BattleEvents, PlayTheExpectedSounds) {
    for (const auto& test : CASES) {
        // Each case gets a new battle, so that a death or the end of the match can't affect the
        // next case.
        SoundWorld world;
        test.trigger(world);
        const std::string soundNames = world.RecordSounds(7);
        EXPECT_TRUE(std::regex_match(soundNames, std::regex(test.expectedSounds))) << test.name << ": " << soundNames;
    }
}

TEST(MusicOfSuperPower, ContinuesWhenAnotherBoxRenewsIt) {
    SoundWorld world;
    for (int box = 0; box < 2; ++box) {
        // The first effect would last until second 8. The second box comes at second 3 and extends
        // it to second 11. The volume is read at seconds 3 and 6, before either end, so the music
        // has no reason to be fading.
        world.Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = world.me->ID,
                                                       .ID = 7000004,
                                                       .EffectType = ESupplyBoxEffectType::SuperPower,
                                                       .ExpireTime = world.now + TimeSpan::OfSeconds(8)});
        world.Run(3);
        EXPECT_GT(AudioManager::Instance().GetVolume(BackGroundManager::Instance().SuperPowerBGMClip), 0.5f) << box;
    }
}

// If one shot kills all three enemies, three lines start together. Later ones begin with silence.
TEST(LinesAboutKills, AreSpokenOneAfterTheOther) {
    // A bare world with audio output is enough here, without a battle. The banks are copied into
    // it before GetArray looks them up.
    const BuiltContent content;
    const TemporaryDataFolder device;
    World world;
    Audio::Attach(world);
    Audio::Open(Audio::WithSoundCard(false));
    FindTemplate("Kit/SoundBanks")->Copy();
    const Ref<AudioSource> speaker = Object::Create("speaker")->Add<AudioSource>();
    struct Speech {
        // These values stand for a clip in which nothing was audible. They let min and max work
        // from the first audible frame on, and a silent combo line fails the test because it
        // begins at 100.
        float begin = 100, end = 0;  // seconds
    };
    // Plays a clip frame by frame and measures the mixed output. The first loud frame sets the
    // beginning and each later one moves the end, so pauses between words don't matter. Loud
    // frames from 0.40 to 0.58 give a speech from 0.40 to 0.60.
    const auto findSpeech = [&](const Ref<AudioClip>& clip) {
        constexpr float FRAME_SECONDS = 0.02f, AUDIBLE = 0.05f;
        Speech speech;
        speaker->clip = clip;
        speaker->Play();
        // The extra 0.2 seconds catch output that comes late, and let the clip end before the
        // speaker gets the next one.
        for (float time = 0; time < clip->Length() + 0.2f; time += FRAME_SECONDS) {
            world.Step(FRAME_SECONDS);
            if (std::ranges::any_of(Audio::Output(), [](float sample) { return std::abs(sample) > AUDIBLE; }))
                speech = {std::min(speech.begin, time), time + FRAME_SECONDS};
        }
        return speech;
    };
    // The first combo line has to wait for the longest of the kill lines, whichever of them is
    // played.
    float previousEnd = 0;
    for (const Ref<AudioClip>& clip : *AudioClipManager::GetArray("VOX_KILL"))
        previousEnd = std::max(previousEnd, findSpeech(clip).end);
    for (const Ref<AudioClip>& clip : *AudioClipManager::GetArray("VOX_COMBO_KILL")) {
        const Speech speech = findSpeech(clip);
        // With a previous end at 1.2 seconds, the line must begin between 1.15 and 1.7: almost no
        // overlap, but no long pause either.
        EXPECT_GE(speech.begin, previousEnd - 0.05f) << clip->name;
        EXPECT_LT(speech.begin, previousEnd + 0.5f) << clip->name;
        previousEnd = speech.end;
    }
}

}  // namespace
