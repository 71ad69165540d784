// Helmets, armour and shields wear out. Everyone sees and hears them break. Without helmet and armour, hits hurt more.
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/helm.h"
#include "game/battle/weapons/shield.h"
#include "tests/intentions/duel.h"
#include "tests/intentions/sound_log.h"

namespace {
using Fighter = Duel::Fighter;

// Wears down helmets, armour and shields by hits on the server, and checks what the client shows,
// plays and deducts. Most tests bring a fighter back to life, hit one equipment slot until
// something breaks and compare the client's player with the server's fighter. LookOf and
// s_newLooks describe how the fighters looked when new, while BrokenPieces reads the client's
// flags. The duel is shared between tests, so fighters are respawned before they are measured.
class Wear : public DuelTest {
protected:
    static inline std::map<int64_t, std::string> s_newLooks;  // by player; from the beginning of the match
    void SetUp() override {
        // Must be asked before DuelTest::SetUp, after which a duel exists in either case. Only a
        // new match shows unworn fighters; in a running one, the worn look would be stored as the
        // new one.
        const bool isNewMatch = !s_duel;
        DuelTest::SetUp();
        if (isNewMatch)
            for (const auto& fighter : duel().Battle().fighters)
                s_newLooks[fighter->PID] = LookOf(*duel().PlayerOf(*fighter));
    }
    // Returns the health that the victim loses.
    int32_t Hit(Fighter& attacker, Fighter& victim, EEquipSlot slot) {
        // Fills up the health before each hit, so that a long series doesn't kill the victim and
        // each loss is measured from the same value.
        const int32_t oldHealth = victim.hp = Duel::FULL_HEALTH;
        duel().Hit(attacker, victim, slot);
        duel().Run(0.3f);
        return oldHealth - victim.hp;
    }
    // Returns the slots of all broken pieces, and whose they are.
    std::set<std::pair<int64_t, EEquipSlot>> BrokenPieces() {
        // A set, so the result can be compared with the expected pieces regardless of the order of
        // the fighters.
        std::set<std::pair<int64_t, EEquipSlot>> pieces;
        for (const auto& fighter : duel().Battle().fighters) {
            const Ref<NetworkPlayer> player = duel().PlayerOf(*fighter);
            if (!player->IsHelmet()) pieces.emplace(fighter->PID, EEquipSlot::Helmet);
            if (!player->IsArmor()) pieces.emplace(fighter->PID, EEquipSlot::Armor);
        }
        return pieces;
    }
    // Everything that is drawn of a player, one part per line.
    static std::string LookOf(const NetworkPlayer& player) {
        // The set sorts the lines and drops equal ones, so the text doesn't depend on the order in
        // which the parts are found.
        std::set<std::string> parts;
        for (const Ref<Renderer>& part : player.Host()->AllBelow<Renderer>(ONLY_SHOWN)) {
            // Effects come and go without the equipment changing, so they must not be part of the
            // look.
            if (!part->IsEnabled() || part->Host()->Get<ParticleSystem>()) continue;
            std::string line = part->Host()->name;
            // An empty material slot is written as "nothing" and still counts, so a material that
            // gets lost changes the text.
            for (const Ref<Material>& material : part->materials)
                line += material ? " " + material->name + " " + material->shader : " nothing";
            parts.insert(line);
        }
        std::string text;
        for (const std::string& part : parts) text += part + "\n";
        return text;
    }
};

TEST_P(Wear, IsGoneAfterRespawn) {
    for (Fighter* victim : {duel().enemy, duel().mate}) {
        SCOPED_TRACE(victim == duel().enemy ? "enemy" : "teammate");
        // The attacker is taken from the other team, as the victim may be an enemy or a teammate.
        Fighter& attacker = victim == duel().enemy ? *duel().me : *duel().enemy;
        const Ref<NetworkPlayer> player = duel().PlayerOf(*victim);
        // Makes 20 hits on each of the three slots, 60 in all, which has to be enough to change
        // the look.
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Vehicle})
            for (int hit = 0; hit < 20; ++hit) Hit(attacker, *victim, slot);
        // Without this, the comparison after the respawn would also pass if hits never changed the
        // look at all.
        EXPECT_NE(LookOf(*player), s_newLooks[victim->PID]);
        duel().KillAndRespawn(*victim);
        EXPECT_EQ(LookOf(*player), s_newLooks[victim->PID]);
    }
}

TEST_P(Wear, PieceBreaksOnceForItsOwnerAndIsBackAfterRespawn) {
    Fighter &me = *duel().me, &mate = *duel().mate, &enemy = *duel().enemy;
    // The four cases differ in whose client shows the hit: the player's own attack, one that the
    // player only watches, a hit on the player and one on a teammate.
    const std::tuple<const char*, Fighter*, Fighter*> cases[] = {{"I hit", &me, &enemy},
                                                                 {"a teammate hits", &mate, &enemy},
                                                                 {"I am hit", &enemy, &me},
                                                                 {"a teammate is hit", &enemy, &mate}};
    for (const auto& [name, attacker, victim] : cases)
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor}) {
            SCOPED_TRACE(std::string(name) + " on " + std::string(NameOf(slot)));
            const std::string bank = slot == EEquipSlot::Helmet ? "HELMET_EFFECT" : "ARMOR_EFFECT";
            duel().KillAndRespawn(*victim);
            ASSERT_TRUE(BrokenPieces().empty());
            // Created after the respawn, so it covers exactly the life of one piece.
            SoundLog sounds(*duel().home.world);
            // The loss with an intact piece. It is the measure for the hit after the break and for
            // the one after the respawn.
            const int32_t firstLoss = Hit(*attacker, *victim, slot);
            int hits = 1;
            // The server's durability decides when the piece must break. If it takes three hits,
            // the checks run after the first and the second, and the third ends the loop. The
            // limit of 20 stops it if nothing wears.
            while (victim->Stat(slot, EEquipStat::Durability) > 0 && hits < 20) {
                EXPECT_TRUE(BrokenPieces().empty()) << "after " << hits;
                EXPECT_EQ(sounds.Count(bank + "/2_break"), 0) << "after " << hits;
                Hit(*attacker, *victim, slot), ++hits;
            }
            // Exactly this piece of this fighter may be broken, so damage to a wrong slot or a
            // wrong player is noticed as well.
            EXPECT_EQ(BrokenPieces(), (std::set{std::pair(victim->PID, slot)}));
            const auto breakSound = std::ranges::find(sounds.sounds, bank + "/2_break", &SoundLog::Sound::name);
            // Has to be an ASSERT, because the next line reads through the iterator.
            ASSERT_NE(breakSound, sounds.sounds.end());
            EXPECT_EQ(breakSound->player, duel().PlayerOf(*victim));
            // Hits the slot once more although its piece is gone. The loss must now be higher, and
            // the count below shows that the sound doesn't come again.
            EXPECT_GT(Hit(*attacker, *victim, slot), firstLoss);
            EXPECT_EQ(sounds.Count(bank + "/2_break"), 1) << "a broken piece must not break again";
            duel().KillAndRespawn(*victim);
            EXPECT_TRUE(BrokenPieces().empty());
            // The same loss as at the beginning proves that the new piece protects again and isn't
            // just drawn.
            EXPECT_EQ(Hit(*attacker, *victim, slot), firstLoss);
            duel().KillAndRespawn(*victim);
        }
}

TEST_P(Wear, BrokenShieldFallsApartWhereItWasHeld) {
    for (Fighter* victim : {duel().enemy, duel().mate}) {
        SCOPED_TRACE(victim == duel().enemy ? "enemy" : "teammate");
        const Ref<NetworkPlayer> player = duel().PlayerOf(*victim);
        const Ref<Object> shield = player->m_weaponShield->Host(), icon = player->UiProfile()->m_shieldIconAnim->Host();
        duel().KillAndRespawn(*victim);
        duel().Battle().SetShieldUp(*victim, true);
        // Gives the shield time to be raised fully. The position taken next is where it must fall
        // apart.
        duel().Run(0.7f);
        const Vector3 place = shield->Position();
        // StatOf gives access to the value itself. With a durability of 1, the next hit breaks the
        // shield.
        Practice::StatOf(*victim->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
        duel().Hit(victim == duel().enemy ? *duel().me : *duel().enemy, *victim, EEquipSlot::Shield);
        duel().Run(0.2f);
        // After 0.2 s, the shield and its icon must still be visible, since the pieces are only
        // beginning to fall.
        EXPECT_TRUE(shield->IsActive() && icon->IsActive());
        EXPECT_LT(distance(shield->Position(), place), 2);
        // Protection ends with the hit and not with the animation, so the shield is already down
        // for the game while it can still be seen.
        EXPECT_FALSE(player->IsShield) << "further hits must reach the vehicle";
        duel().Run(1);
        EXPECT_FALSE(shield->IsActive() || icon->IsActive());
        // The model is looked at about 7 s after the hit, when the shield has been repaired. Its
        // scale must be 1 again, whatever the animation of the break has done to it.
        duel().Run(6);
        const Ref<Object> model = player->m_weaponShield->Host()->Below<MeshRenderer>()->Host();
        EXPECT_TRUE(model->IsActive() && model->LocalScale() == Vector3(1)) << "repaired, on the vehicle again";
        duel().Battle().SetShieldUp(*victim, true);
        duel().Run(0.7f);
        EXPECT_TRUE(shield->IsActive() && icon->IsActive()) << "repaired and raised again";
        // Lowers the shield, so that the fighter doesn't keep it up in the tests that follow.
        duel().Battle().SetShieldUp(*victim, false);
    }
}

// A client that returns after an outage shows once more how the shield breaks.
TEST_P(Wear, ShieldIsVisibleIfRepairedWhileFallingApart) {
    Fighter& enemy = *duel().enemy;
    const Ref<Object> shield = duel().PlayerOf(enemy)->m_weaponShield->Host();
    duel().KillAndRespawn(enemy);
    duel().Battle().SetShieldUp(enemy, true);
    Practice::StatOf(*enemy.EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
    duel().Hit(*duel().me, enemy, EEquipSlot::Shield);
    // The outage starts right after the hit, with no time in between. The repair is timed on the
    // server and goes on regardless.
    duel().home.connection->StartOutage();
    // Picks the last 0.2 s before the repair, so that the returning client is still showing the
    // break when the shield becomes ready.
    const auto isAlmostRepaired = [&] { return enemy.shieldReadyTime - duel().home.now < TimeSpan::OfSeconds(0.2); };
    ASSERT_TRUE(duel().Until(isAlmostRepaired, 9));
    duel().home.connection->EndOutage(LocalConnection::SESSION_LOST);
    // Long enough for the animation to end. Its end must not hide the shield that has been
    // repaired meanwhile.
    duel().Run(2);
    EXPECT_TRUE(shield->IsActive());
}

TEST_P(Wear, OwnShieldFallsApartInPlayersHand) {
    const Ref<Shield> shield = Duel::Game().WeaponShield();
    ASSERT_TRUE(duel().home.touch.Hold(duel().Buttons().m_shieldObject->Host()));
    duel().Run(0.7f);
    Practice::StatOf(*duel().me->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
    duel().Hit(*duel().enemy, *duel().me, EEquipSlot::Shield);
    duel().Run(0.2f);
    // The player's own shield is a separate object in the hand, so its animation is checked
    // instead of that of the figure on the vehicle.
    EXPECT_TRUE(shield->effectAnimation->IsPlaying("break"));
    duel().Run(1);
    EXPECT_FALSE(shield->_activeInHierarchy());
    // The finger must be lifted, or the touch would go on into the next test.
    duel().home.touch.Release();
}

TEST_P(Wear, HeadShotsHurtMoreOnceHelmetIsBroken) {
    duel().Equip(CROSSBOW);
    duel().KillAndRespawn(*duel().enemy);
    duel().PutEnemyAhead(100);
    const Ref<NetworkPlayer> enemy = duel().PlayerOf(*duel().enemy);
    const auto aimAtHead = [&] {
        // Aims at the middle between the head's bone and the head's object.
        duel().AimAt(Lerp(enemy->Character->BipHead->Position(), enemy->Character->HeadObject->Position(), 0.5f));
    };
    int32_t lossWithHelmet = 0, lossWithoutHelmet = 0;
    SoundLog sounds(*duel().home.world);
    // Ends with the first shot at a bare head, or after eight shots. If the third shot breaks the
    // helmet, the first three set lossWithHelmet and the fourth sets the other value.
    for (int shot = 0; shot < 8 && !lossWithoutHelmet; ++shot) {
        SCOPED_TRACE(shot);
        // Read before the shot, because the shot that breaks the helmet was still dampened by it
        // and must count as one with a helmet.
        const bool hadHelmet = enemy->IsHelmet();
        const int32_t oldHealth = duel().enemy->hp;
        const int32_t shownDamage = duel().ShownDamage([&] {
            aimAtHead();
            duel().Touch();
            duel().Until([] { return Duel::HeldWeapon().state() == Weapon::State::SHOOTWAIT; }, 5);
            // Aims again, since the enemy's head may have moved while the crossbow was being
            // drawn.
            aimAtHead();
            duel().Run(0.3f);
            duel().Release();
            duel().Run(1);
        });
        const int32_t loss = oldHealth - duel().enemy->hp;
        EXPECT_EQ(shownDamage, loss);
        (hadHelmet ? lossWithHelmet : lossWithoutHelmet) = loss;
    }
    EXPECT_GT(lossWithHelmet, 0);
    // A loss of 100 with the helmet requires more than 130 without it.
    EXPECT_GT(lossWithoutHelmet, lossWithHelmet * 1.3f);
    EXPECT_EQ(sounds.Count("HELMET_EFFECT/2_break"), 1) << "although the sound of the hit has only just begun";
}

ON_BOTH_TEAMS(Wear);

}  // namespace
