// The player's switches for sounds and music apply to everything that is heard in a match.
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/presentation/audio_manager.h"
#include "io/preferences.h"
#include "tests/intentions/duel.h"
#include "tests/intentions/sound_log.h"

namespace {

// Plays matches from the lobby's start button and checks which sounds were heard, ended early or
// stayed away. Some tests flip a switch with TapSwitch before PlayMatch, which records the match
// and sorts the recorded names into the fixture's sets and counters for the test to compare.
// Others start the match themselves and open a log only at the moment that matters, or look at the
// audio sources directly. The duel at the end repeats the check of the sound switch for single
// weapons.
class WholeMatch : public ServedMatch {
protected:
    WholeMatch() {
        KeepStartButtonFree();
        AudioManager::Instance().Init();
        OpenLobby();
    }
    // Works through the real popup, so the switch's own handler is tested too. The option must be
    // among the popup's items, since the row that is found is used directly. A popup that is not
    // shown ends this helper, but not the test that called it.
    void TapSwitch(Option_State option) {
        EXPECT_TRUE(home.touch.Tap(home.top->btnSettings));
        Run(1);
        const Ref<PanelOptionPopup> popup = PrefabManager::Shown<PanelOptionPopup>();
        ASSERT_TRUE(popup);
        const auto row = std::ranges::find(popup->items, option, &PanelOptionPopupItem::option_state);
        EXPECT_TRUE(home.touch.Tap((*row)->btnClick));
        home.touch.PressKey(Key::Escape);
        Run(1);
    }
    // Plays a match from the start button until the player is back home. Super power comes with its own music.
    void PlayMatch(const std::function<void()>& duringFight = {}) {
        // The log leaves out sounds that had already begun. The lobby's song therefore gets into
        // `music` only if it starts afresh while the log exists, as when the player comes home.
        SoundLog log(*home.world);
        StartMatch(home.screen->BtnStartKill);
        // Stops at the result, or after 60 shots at the latest.
        for (int shot = 0; shot < 60 && !home.Result(); ++shot) {
            home.Shoot();
            // Only the seventh shot gets past this line, so the callback and the super power come
            // once, in the middle of the fight. A match that ended sooner would have neither.
            if (shot != 6) continue;
            if (duringFight) duringFight();
            Battle().Broadcast(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = account.PID,
                                                                .ID = 7000004,
                                                                .EffectType = ESupplyBoxEffectType::SuperPower,
                                                                .ExpireTime = home.now + TimeSpan::OfSeconds(60)});
        }
        LeaveResultScreen();
        // Leaves time for the lobby's music to start before the log is read.
        Run(3);
        for (const SoundLog::Sound& sound : log.sounds) {
            (sound.IsMusic() ? music : otherSounds).insert(sound.name);
            // The log calls a sound cut off if it vanished more than 0.1 seconds before its end.
            // The name must match exactly here, whereas explosions are counted by the beginning of
            // their name.
            if (sound.name == "shoot") ++(sound.isCutOff ? cutOffShots : completeShots);
            cutOffExplosions += sound.name.starts_with("EXPLOSION_CAR") && sound.isCutOff;
        }
    }
    bool WasHeard(const std::string& bank) const {
        // In a sorted set, the names that begin with `bank` directly follow the place where `bank`
        // itself would be. If the first name from there on does not begin with it, none does, so
        // one lookup is enough.
        const auto next = otherSounds.lower_bound(bank);
        return next != otherSounds.end() && next->starts_with(bank);
    }
    std::set<std::string> music, otherSounds;
    int completeShots = 0, cutOffShots = 0, cutOffExplosions = 0;  // cut off: ended before the sound was over
};

TEST_F(WholeMatch, LetsShotsAndExplosionsSoundToTheirEnd) {
    PlayMatch();
    EXPECT_GT(completeShots, 30);
    EXPECT_LE(cutOffShots, 1) << "only the player's last shot must be cut off, when the match ends";
    EXPECT_EQ(cutOffExplosions, 0);
}

TEST_F(WholeMatch, SilencesTheVehicleBehindTheResultScreen) {
    StartMatch(home.screen->BtnStartKill);
    for (const auto& fighter : Battle().fighters) fighter->patternID = 0;  // keeps the bots from attacking
    const auto isEngineRunning = [&] {
        return std::ranges::any_of(home.world->All<AudioSource>(), [](const Ref<AudioSource>& source) {
            return source->IsPlaying() && source->clip && source->clip->name.starts_with("Sounds/Engine/");
        });
    };
    // Shows that the condition can be met at all; without this, the check at the end would also
    // pass if no engine ever ran.
    EXPECT_TRUE(isEngineRunning());
    ASSERT_TRUE(Until([&] { return bool(home.Result()); }, 120));
    Run(2);
    EXPECT_FALSE(isEngineRunning());
}

TEST_F(WholeMatch, PlaysNoRespawnSoundsAfterAnOutage) {  // all players have survived
    StartMatch(home.screen->BtnStartKill);
    for (const auto& fighter : Battle().fighters) fighter->patternID = 0;  // keeps the bots from attacking
    Run(5);
    // Opened five seconds into the match, so that sounds from its start do not count.
    SoundLog log(*home.world);
    home.connection->StartOutage();
    Run(8);
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    Run(3);
    EXPECT_EQ(log.Count("CHAR_REGEN"), 0);
}

TEST_F(WholeMatch, HasNoAlarmAfterTheDeathThatEndsIt) {
    StartMatch(home.screen->BtnStartKill);
    for (const auto& fighter : Battle().fighters) fighter->patternID = 0;  // keeps the bots from attacking
    ASSERT_TRUE(Until([&] { return Battle().phase == Practice::Battle::EPhase::SuddenDeath; }, 150));
    Run(1);
    Practice::Fighter& me = *Battle().Find(account.PID);
    Practice::Fighter& enemy =
        **std::ranges::find_if(Battle().fighters, [&](auto& one) { return one->team != me.team; });
    // Opened only now, because an alarm that began earlier in the sudden death is allowed.
    SoundLog log(*home.world);
    for (int hit = 0; hit < 300 && me.IsAlive(); ++hit) {
        // Never raises the health. If a hit does not kill, the next one meets at most 10 again, so
        // the death comes quickly even if health is regained in between.
        me.hp = std::min(me.hp, 10);
        Battle().Hit(enemy, {.WeaponID = enemy.EquipIn(EEquipSlot::Weapon1)->ID,
                             .HitTarget = EHitTarget::Player,
                             .VictimPID = me.PID,
                             .HitEquipID = me.EquipIn(EEquipSlot::Vehicle)->ID});
    }
    Run(5);
    EXPECT_EQ(log.Count("VOX_FINISH"), 1);
    EXPECT_EQ(log.Count("Warning"), 0);
}

TEST_F(WholeMatch, IsSilentExceptForMusicWhenSoundIsOff) {
    TapSwitch(Option_State::SOUND_EFFECT);
    PlayMatch();
    EXPECT_EQ(otherSounds, (std::set<std::string>{}));
    for (const char* song : {"ThirtySeconds", "SuperPower", "LOBBY"}) EXPECT_TRUE(music.contains(song)) << song;
}

TEST_F(WholeMatch, HasNoMusicButAllOtherSoundsWhenMusicIsOff) {
    TapSwitch(Option_State::GAME_BGM);
    PlayMatch();
    EXPECT_EQ(music, (std::set<std::string>{"LOBBY"}))
        << "the switch must not silence the lobby's music, which has its own";
    for (const char* bank : {"held/", "Shot/", "HIT_CAR", "Engine", "UI_", "VOX_COMMON", "VOX_COUNT_DOWN"})
        EXPECT_TRUE(WasHeard(bank)) << bank;
}

TEST_F(WholeMatch, HasAllItsMusicWhenLobbyMusicIsOff) {
    TapSwitch(Option_State::LOBBY_BGM);
    PlayMatch();
    EXPECT_EQ(music.size(), 3u) << "the arena's song and the two below must be heard";
    for (const char* song : {"ThirtySeconds", "SuperPower"}) EXPECT_TRUE(music.contains(song)) << song;
    EXPECT_FALSE(music.contains("LOBBY"));
}

TEST_F(WholeMatch, IsHeardAgainOnceSoundIsSwitchedOn) {
    TapSwitch(Option_State::SOUND_EFFECT);
    // Sound comes back after the seventh shot, so the banks below must be heard in the rest of the
    // match.
    PlayMatch([] { Preferences::Set("SOUND_EFFECT", 1); });
    for (const char* bank : {"held/", "Shot/", "HIT_CAR", "UI_", "VOX_COUNT_DOWN"}) EXPECT_TRUE(WasHeard(bank)) << bank;
    EXPECT_FALSE(WasHeard("VOX_COMMON")) << "a sound that was muted must not play later";
}

class EveryWeaponsSounds : public DuelTest {};

TEST_P(EveryWeaponsSounds, ObeyTheSwitch) {
    for (const int32_t id : AllWeapons().HeldAndThrown()) {
        SCOPED_TRACE(DataManager::GetRefWeapon(id)->WeaponAssetID);
        duel().Equip(id);
        // Silence is checked first, and the same actions must then be heard. The last round leaves
        // the switch on.
        for (const bool isOn : {false, true}) {
            Preferences::Set("SOUND_EFFECT", int(isOn));
            duel().Refresh();
            duel().PutEnemyAhead(duel().IsThrown() ? 220 : 100);
            // Begins after the duel is set up, so that only the shot, the hit and what follows
            // them are recorded.
            SoundLog log(*duel().home.world);
            duel().Shoot();
            duel().Hit(id);
            duel().Run(2);
            std::string names;
            for (const SoundLog::Sound& sound : log.sounds) names += sound.name + " ";
            EXPECT_EQ(!names.empty(), isOn) << names;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(SlowDevice, EveryWeaponsSounds, testing::Values(Device{ETeam::B, 20}), Name);

}  // namespace
