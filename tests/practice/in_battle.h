// A battle whose time the test advances. The test can receive the messages to the player's client.
//
//     StartMatch();
//     Shoot(*me, Enemy(), CROSSBOW);
//     Run(2);
#pragma once
#include "game/net/engine/diffie_hellman.h"
#include "practice/battle/battle.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "tests/practice/practice_world.h"

using namespace Practice;

// StartMatch puts the account into a new battle and sets `me` to its fighter; Run then moves
// `now`, the only clock the battle gets. The helpers call the battle directly, while Listen reads
// what it sends to the peer.
class InBattle : public PracticeWorld {
protected:
    // The fixed seed makes random choices repeat in every run.
    InBattle() { Random::Seed(1); }
    void StartMatch(EMatchMode mode = EMatchMode::KillMode, int arena = 101, int level = 1) {
        // Listeners are dropped here, so call Listen after StartMatch. It misses the messages of
        // the first 4.5 seconds.
        m_listeners.clear();
        now = DateTime::UtcNow();
        FillNewAccount(account);
        Refresh(account, now);
        for (CEquipInfo& equip : account.equips) equip.Level = level;
        account.PID = 1000001;
        account.maxArena = arena;
        // The battle gets the address of the account, so level and PID are set before.
        battle = std::make_unique<Battle>(1, *DataManager::GetRefArena(arena), mode, std::vector{&account});
        me = battle->Find(account.PID);
        battle->Enter(*me, peer);
        battle->OnReady(*me);
        Run(4.5);
    }
    void Run(double seconds) {
        // Run(2) makes about 40 updates. The one at the end time itself is left to the next Run.
        for (const DateTime end = After(now, seconds); now < end; now = After(now, 0.05)) battle->Update(now);
    }
    // Another call may return someone else after a death. If no enemy lives, the last fighter is
    // returned, whatever the team.
    Fighter& Enemy() {
        for (auto& fighter : battle->fighters)
            if (fighter->team != me->team && fighter->IsAlive()) return *fighter;
        return *battle->fighters.back();
    }
    Fighter& Teammate() {
        // There must be a teammate, dead or alive, as the result is dereferenced unchecked.
        return **std::ranges::find_if(
            battle->fighters, [this](const auto& fighter) { return fighter->team == me->team && fighter.get() != me; });
    }
    // The victim must wear something in the slot.
    void Shoot(Fighter& attacker, Fighter& victim, int weapon, EEquipSlot slot = EEquipSlot::Armor) {
        battle->Hit(attacker, {.WeaponID = weapon,
                               .HitTarget = EHitTarget::Player,
                               .VictimPID = victim.PID,
                               .HitEquipID = victim.EquipIn(slot)->ID,
                               .HitPos = {0, 10, 0},
                               .PartsID = 15});
    }
    static void Arm(Fighter& fighter, int weapon, EEquipSlot slot = EEquipSlot::Weapon2) {
        fighter.equips.push_back(
            BattleEquips({{.ID = weapon, .Type = EEquipType::Weapon, .Slot = slot, .Level = 1, .Count = 1}})[0]);
    }
    // Protection is removed before each hit. The limit of 100 ends the loop if hits have no
    // effect, and the check then fails.
    void Kill(Fighter& attacker, Fighter& victim) {
        const int oldDeaths = victim.deaths;
        for (int i = 0; i < 100 && victim.deaths == oldDeaths; ++i) {
            victim.protectedUntil = {};
            Shoot(attacker, victim, attacker.EquipIn(EEquipSlot::Weapon1)->ID);
        }
        EXPECT_EQ(victim.deaths, oldDeaths + 1);
    }
    // Calls `handler` for each message of this type to the player, until the next StartMatch.
    template <class Record>
    void Listen(std::function<void(const Record&)> handler) {
        m_listeners.push_back([this, handler](const CMessage& message) {
            // The ID is compared first, so only messages of the right type are decrypted as
            // Record.
            if (message.ProtocolID() == Record::DeclaredID)
                handler(*message.ToProtocolData<Record>(peer.CryptoSharedKey()));
        });
        peer.SentHandler = [this](const CMessage& message) {
            for (const auto& listener : m_listeners) listener(message);
        };
    }
    Account account;
    DateTime now = DateTime::UtcNow();
    // Must stay before peer, which uses it during construction.
    CCryptographicKey key{ECryptographicKeySize::KS256};
    CPeer peer{EPeerID(1), ECryptographicKeySize::KS256, key.PublicKey(), 5};
    // Declared after account and peer, so it is destroyed before them.
    std::unique_ptr<Battle> battle;
    Fighter* me = nullptr;

private:
    std::vector<std::function<void(const CMessage&)>> m_listeners;
};
