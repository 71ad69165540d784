// A kill is shown, heard and counted, also if one hit destroys an undamaged vehicle, or one shot several of them.
#include "game/battle/display/kill_log.h"
#include "game/battle/vehicle_coin.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "tests/intentions/duel.h"
#include "tests/intentions/sound_log.h"

namespace {
using Fighter = Duel::Fighter;

// Plays kills in a duel and compares what the client shows and plays with what the battle server
// has recorded. The tests act through duel(): they set health on the server's fighters, deal a hit
// or shoot, and let time run before they look at the result. Scores, log rows, banner and coins
// are read from the client's display by small static helpers, whereas ServerScore adds up the
// deaths of the fighters. Sounds are counted by a SoundLog that must exist before the shot. Short
// waits catch what is shown briefly, longer ones what must have ended.
class Kill : public DuelTest {
protected:
    static const PanelIngame& Display() { return *Duel::Game().PanelIngameUI(); }
    // Puts the own team's count first and joins both with a colon. ServerScore uses the same form,
    // so the two strings can be compared directly.
    static std::string ShownScore() {
        return Display().counters.m_teamKillCount->text + ":" + Display().counters.m_enemyKilCount->text;
    }
    std::string ServerScore() {
        int myTeamsKills = 0, enemyKills = 0;
        // A death counts for the other side. If the own team has died 2 times and the enemies 3
        // times, the result is "3:2".
        for (const auto& fighter : duel().Battle().fighters)
            (fighter->team == duel().me->team ? enemyKills : myTeamsKills) += fighter->deaths;
        return Format("{0}:{1}", myTeamsKills, enemyKills);
    }
    // Looks only at rows that are shown and takes the last of them, so a hidden log gives an empty
    // string.
    static std::string NewestLogRow() {
        const auto rows = Display().hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN);
        return rows.empty() ? "" : rows.back()->labelKiller->text + " > " + rows.back()->labelVictim->text;
    }
    // The text counts only while the animation's object is active. Words left in a hidden banner
    // give an empty string.
    static std::string BannerText() {
        const auto& banner = Display().banners;
        return banner.m_killMsgAnimation->Host()->IsActive() ? banner.m_killMsgText->text : "";
    }
    // The list may also hold coins that are inactive, so its size would not do.
    static int FlyingCoins() {
        return int(std::ranges::count_if(Duel::Game().boxesAndCoins.m_listVehicleCoin,
                                         [](const Ref<VehicleCoin>& coin) { return coin->_activeSelf(); }));
    }
};

TEST_P(Kill, ByOneHitIsShownHeardAndCounted) {
    Fighter &me = *duel().me, &mate = *duel().mate, &enemy = *duel().enemy;
    // Each case has a name, the killer and the victim. Both teams appear in both roles, because
    // the score, the banner and the sounds depend on whose kill it is.
    const std::tuple<const char*, Fighter*, Fighter*> cases[] = {{"my kill", &me, &enemy},
                                                                 {"a teammate's kill", &mate, &enemy},
                                                                 {"a teammate's death", &enemy, &mate},
                                                                 {"my death", &enemy, &me}};
    for (const auto& [name, killer, victim] : cases) {
        SCOPED_TRACE(name);
        duel().Refresh();
        duel().PutEnemyAhead(100);
        // The banner is expected to announce a single kill, so kills counted earlier must not turn
        // this one into a part of a series.
        Duel::Game().GameKillCount = Duel::Game().ComboKillCount = 0;
        const bool isMyKill = killer == &me, isMyDeath = victim == &me;
        const Ref<NetworkPlayer> player = duel().PlayerOf(*victim);
        // Created anew in each case and before the hit, so the counts below belong to this kill
        // alone.
        SoundLog sounds(*duel().home.world);
        // With one point of health left, a single hit is enough, whoever deals it.
        victim->hp = 1;
        // The player's own kill goes through touch and weapon on the client. The other hits are
        // dealt directly between the two fighters.
        if (isMyKill)
            duel().Shoot();
        else
            duel().Hit(*killer, *victim);
        // Log row, banner and coins are checked this early because they are shown only for a
        // while. The sounds and the wreck are checked after 4 more seconds.
        duel().Run(0.3f);
        EXPECT_TRUE(player->IsDeath);
        EXPECT_EQ(ShownScore(), ServerScore());
        if (!isMyDeath) {  // the log is hidden while the player is dead
            EXPECT_EQ(NewestLogRow(), duel().PlayerOf(*killer)->Name + " > " + player->Name);
        }
        EXPECT_EQ(BannerText(), isMyKill ? "One down!" : "");
        EXPECT_EQ(FlyingCoins() > 0, isMyKill);
        duel().Run(4);
        EXPECT_EQ(sounds.Count("EXPLOSION_CAR"), 1);
        // The count is compared with a bool: exactly 1 for the player's own kill, 0 in the other
        // cases.
        EXPECT_EQ(sounds.Count("VOX_KILL"), isMyKill);
        EXPECT_EQ(sounds.Count("CROWD_LAST_HIT"), isMyKill);
        EXPECT_FALSE(player->Host()->IsActive()) << "the wreck must disappear";
        // The server must have revived the victim and the client must show it again. One without
        // the other isn't enough.
        EXPECT_TRUE(duel().Until([&] { return victim->IsAlive() && player->Host()->IsActive(); }, 10));
    }
}

TEST_P(Kill, IsLoggedWithTheKindOfWeapon) {
    for (const auto& [weapon, icon] :
         {std::pair(CROSSBOW, "IconKillBullet"), {AXE, "IconKillAxe"}, {GRENADE, "IconKillGrenade"}}) {
        SCOPED_TRACE(icon);
        duel().Refresh();
        duel().Equip(weapon);
        duel().PutEnemyAhead(120);
        duel().enemy->hp = 1;
        duel().Shoot();
        duel().Run(0.3f);
        const auto rows = Display().hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN);
        // Stops here if there is no row, since back() must not be called on an empty vector.
        ASSERT_FALSE(rows.empty());
        EXPECT_EQ(rows.back()->spriteWeapon->sprite, icon);
    }
}

TEST_P(Kill, OfThreeEnemiesByOneShotCountsThreeTimes) {
    duel().Equip(ROCKET_LAUNCHER);
    duel().PutEnemyAhead(100);
    // std::exchange returns the old offset and stores 25. With the enemy at x = 10, the next one
    // is put at -15 and the one after it at 35, so the three stand in a row, close enough for one
    // rocket.
    float offset = -25;
    for (const auto& fighter : duel().Battle().fighters)
        if (fighter->team != duel().me->team && fighter.get() != duel().enemy)
            duel().Battle().Move(*fighter, duel().enemy->x + std::exchange(offset, 25.0f), duel().enemy->z);
    duel().Run(1);
    // Lowers the health of the whole enemy team, so that each of them dies even from a small share
    // of the explosion.
    for (const auto& fighter : duel().Battle().fighters)
        if (fighter->team != duel().me->team) fighter->hp = 1;
    Duel::Game().GameKillCount = Duel::Game().ComboKillCount = 0;
    // The fighter may already have kills, so only the difference is checked.
    const int oldKills = duel().me->kills;
    SoundLog sounds(*duel().home.world);
    duel().Shoot();
    duel().Run(0.3f);
    EXPECT_EQ(duel().me->kills, oldKills + 3);
    EXPECT_EQ(ShownScore(), ServerScore());
    EXPECT_EQ(BannerText(), "Triple wreck!");
    EXPECT_EQ(sounds.Count("EXPLOSION_CAR"), 3);
    EXPECT_EQ(sounds.Count("VOX_COMBO_KILL/2"), 1);
}

// The dead rider is thrown off and lies in the way for a while, with the shield in its hand.
TEST_P(Kill, RemovesTheVictimsShield) {
    Fighter& enemy = *duel().enemy;
    const Ref<NetworkPlayer> player = duel().PlayerOf(enemy);
    // Waits until server and client agree that the enemy lives. Otherwise the shield of a dead
    // rider might be examined.
    ASSERT_TRUE(duel().Until([&] { return enemy.IsAlive() && !player->IsDeath; }, 20));
    const Ref<Shield> shield = player->m_weaponShield;
    // A shield stops shots only if its object is active and its collider is enabled, so switching
    // off either is enough.
    const auto stopsShots = [&] { return shield->Host()->IsActive() && shield->meshCollider->IsEnabled(); };
    duel().PutEnemyAhead(100);
    duel().Battle().SetShieldUp(enemy, true);
    duel().Run(1);
    // Without this check, the last one would also pass for a shield that was never raised.
    EXPECT_TRUE(stopsShots());
    duel().Kill(*duel().me, enemy);
    duel().Run(0.3f);
    EXPECT_FALSE(stopsShots());
}

// A time bomb ticks until it explodes. It disappears with its victim, although the server still reports the end of its
// fuse.
TEST_P(Kill, RemovesTimeBombsFromTheVictim) {
    World& world = *duel().home.world;
    // Pairs of attacker and victim. The player, a teammate and the enemy each carry one bomb, so
    // three are expected at a time.
    const std::pair<Fighter*, Fighter*> attacks[] = {
        {duel().enemy, duel().me}, {duel().enemy, duel().mate}, {duel().me, duel().enemy}};
    const auto isVictimAlive = [](const auto& attack) { return attack.second->IsAlive(); };
    const auto bombCount = [&] { return world.All<Weaken>().size(); };
    // Searches hidden objects too, since a source there could go on ticking unseen. The clip is
    // looked at only if the source is playing.
    const auto isTicking = [&] {
        return std::ranges::any_of(world.All<AudioSource>(HIDDEN_TOO), [](const Ref<AudioSource>& source) {
            return source->IsPlaying() && source->clip->name.ends_with("ticking");
        });
    };
    // Follows the enemy, because explosions outside the view aren't shown.
    const auto isExplosionVisible = [&] {
        duel().AimAt(duel().PlayerOf(*duel().enemy)->_position());
        return std::ranges::any_of(world.Roots(),
                                   [](const auto& object) { return object->name == "EffectExplosionFirebomb"; });
    };
    for (const EEquipSlot slot : {EEquipSlot::Vehicle, EEquipSlot::Helmet, EEquipSlot::Armor})
        for (const bool isDeadly : {false, true}) {
            SCOPED_TRACE(std::string(NameOf(slot)) + (isDeadly ? ", dead" : ""));
            // All three victims must live again, because the deadly rounds kill them all.
            duel().Until([&] { return std::ranges::all_of(attacks, isVictimAlive); }, 20);
            duel().Run(5);  // until earlier explosions are over
            duel().Refresh();
            duel().PutEnemyAhead(100);
            for (const auto& [attacker, victim] : attacks) {
                // A reference into the attacker's equipment. The time bomb weapon takes this place
                // for one hit, then the copy of the old weapon is put back. The enemy attacks
                // twice, so each turn must leave its equipment as it was.
                CBattleEquipInfo& item = *attacker->EquipIn(EEquipSlot::Weapon1);
                const CBattleEquipInfo weapon = std::exchange(
                    item, Practice::BattleEquips({{WEAKENGUN, EEquipType::Weapon, EEquipSlot::Weapon1, 1, 1}})[0]);
                duel().Hit(*attacker, *victim, slot);
                item = weapon;
            }
            duel().Run(0.5f);
            EXPECT_EQ(bombCount(), std::size(attacks));
            EXPECT_TRUE(isTicking());
            if (isDeadly)
                for (const auto& [attacker, victim] : attacks) duel().Kill(*attacker, *victim);
            duel().Run(0.5f);
            // Half a second after the deaths no bomb may be left. In the other rounds all three
            // must still be there.
            EXPECT_EQ(bombCount(), isDeadly ? 0 : std::size(attacks));
            EXPECT_EQ(isTicking(), !isDeadly);
            // For dead victims this waits the full 4 seconds, to make sure that no explosion
            // follows.
            EXPECT_EQ(duel().Until(isExplosionVisible, 4), !isDeadly);
            duel().Run(0.5f);
            EXPECT_FALSE(isTicking());
        }
}

ON_BOTH_TEAMS(Kill);

}  // namespace
