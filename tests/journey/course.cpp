// What is seen and heard of each deed that the server tells, on whomever it falls.
#include "game/presentation/audio_manager.h"
#include "tests/journey/served_match.h"
#include "tests/journey/witness.h"

namespace {
using Practice::Fighter;

// Begin opens a match and chooses one mate and one enemy, and it must run first, because the
// fighters and the witness are empty until then. The tests then call the server's Battle()
// directly, without touches. Expect carries out such a deed, lets the game run on and prints what
// the witness tells of it, and ExpectNothingLeft prints what remains once the effects have had
// time to end.
class Course : public ServedMatch {
protected:
    // All look and are armed as he is, and nobody drives or fights but by the test.
    Course() {
        account.freeChests.nextCharge = home.now + Span::OfSeconds(1e6);
        account.Record(101).WinCnt = 1;
        const_cast<CRefArena*>(DataManager::GetRefArena(101))->PlayingTime = 900;
        home.Configure("SupplyBoxRegenCount", "0");
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            const int64_t room = open(players, arena, mode);
            auto& all = home.servers.battles.Find(room)->fighters;
            for (auto& one : all) {
                if (one->account) continue;
                // One account is shared by the others and belongs to the fixture, so the pointers
                // stay valid as long as the test runs.
                one->account = &m_away;
                one->equips = all[0]->equips;
                one->hp = one->maxHP = all[0]->maxHP;
            }
            return room;
        };
    }
    void Begin() {
        OpenLobby();
        StartMatch(home.screen->BtnStartKill);
        ASSERT_FALSE(HasFatalFailure());
        AudioManager::Instance().Init();
        me = Battle().Find(account.PID);
        for (auto& one : Battle().fighters) {
            if (one.get() == me) continue;
            // A reference to the pointer lets one line serve both sides. Of each side the fighter
            // with the lowest slot is kept, whatever the order of the list: of enemies in slots 4
            // and 3 it is the one in slot 3.
            Fighter*& known = one->team == me->team ? mate : enemy;
            if (!known || one->slot < known->slot) known = one.get();
        }
        Run(10);
        // Made only now, when the ten seconds of the start have passed, since it needs a world
        // with the match in it.
        eyes.emplace(*home.world);
    }
    // Protection is lifted first, as it could keep the blow from counting. The place of the hit
    // comes from where the client shows the victim, raised by 10. A weapon of 0 stands for the one
    // in Weapon1, and the victim must have something in the given slot.
    void Strike(Fighter& from, Fighter& to, EEquipSlot slot, int32_t part, int32_t weapon = 0) {
        to.protectedUntil = {};
        const auto shown = GameManager::Instance().FindPlayer(to.PID)->_position();
        Battle().Hit(from, {.WeaponID = weapon ? weapon : from.EquipIn(EEquipSlot::Weapon1)->ID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = to.PID,
                            .HitEquipID = to.EquipIn(slot)->ID,
                            .HitPos = {shown.x, shown.y + 10, shown.z},
                            .PartsID = part});
    }
    // No time passes between the blows. The state must still lie ahead of the victim, or the loop
    // would not end.
    void StrikeUntil(Fighter& from, Fighter& to, EBattlePlayerState state) {
        while (to.state != state) Strike(from, to, EEquipSlot::Vehicle, 1);
    }
    void Expect(const std::string& name, const std::function<void()>& deed, [[maybe_unused]] const std::string& seen, float seconds = 4) {
        eyes->Begin();
        deed();
        // Looks at each frame during the first half second, when short effects come and go, and
        // then every tenth of a second.
        for (float t = 0; t < seconds; t += t < 0.5f ? home.FRAME : 0.1f) Run(t < 0.5f ? home.FRAME : 0.1f), eyes->Watch();
        const std::string told = eyes->Tell();
        printf("{\"%s\", \"%s\"},\n", name.c_str(), told.c_str());
    }
    void ExpectNothingLeft() {
        Run(9);
        printf("   left: %s\n", eyes->Left().c_str());
    }
    Fighter *me = nullptr, *mate = nullptr, *enemy = nullptr;
    std::optional<Witness> eyes;
    Practice::Account m_away;
};

TEST_F(Course, OfBlows) {
    Begin();
    const struct { const char* name; Fighter *from, *to; } pairs[] = {
        {"own > enemy", me, enemy}, {"mate > enemy", mate, enemy}, {"enemy > own", enemy, me}, {"enemy > mate", enemy, mate}};
    for (const auto& [name, from, to] : pairs) {
        const std::string who = std::string(name) + ": ";
        const struct { const char* name; EEquipSlot slot; int32_t part; } parts[] = {{"vehicle", EEquipSlot::Vehicle, 1}, {"head", EEquipSlot::Helmet, 9}, {"body", EEquipSlot::Armor, 8}};
        for (const auto& part : parts) {
            // Full health before each blow keeps the damage of earlier ones from wrecking the
            // vehicle in the middle of the series.
            to->hp = to->maxHP;
            Expect(who + part.name, [&] { Strike(*from, *to, part.slot, part.part); }, "");
            ExpectNothingLeft();
        }
        if (to != me) {
            Expect(who + "shield up", [&] { Battle().RaiseShield(*to, true); }, "");
            Expect(who + "shield", [&] { Strike(*from, *to, EEquipSlot::Shield, 0); }, "");
            // One point of durability is left, so that the next blow breaks the shield.
            Practice::StatOf(*to->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
            Expect(who + "shield breaks", [&] { Strike(*from, *to, EEquipSlot::Shield, 0); }, "");
            ExpectNothingLeft();
        }
        for (const auto& part : {parts[1], parts[2]}) {
            // The same for helmet and armor: the blow uses up the last point and shows the part
            // going bare.
            Practice::StatOf(*to->EquipIn(part.slot), EEquipStat::Durability) = 1;
            to->hp = to->maxHP;
            Expect(who + part.name + " bare", [&] { Strike(*from, *to, part.slot, part.part); }, "");
        }
        // These three follow from each other: the wreck puts the rider on foot, the blows after it
        // kill him, and the last step has no deed and only watches him come back for the next
        // pair.
        Expect(who + "wreck", [&] { StrikeUntil(*from, *to, EBattlePlayerState::Escape); }, "");
        Expect(who + "death", [&] { StrikeUntil(*from, *to, EBattlePlayerState::Dead); }, "", 6.8f);
        Expect(who + "return", [&] {}, "");
        ExpectNothingLeft();
    }
}

TEST_F(Course, OfEffects) {
    Begin();
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        // Weapons without an effect at level 1 are left out.
        if (CommonDefine::GetWeaponEffectValue(DataManager::GetRefWeaponLVup(row.ID, 1)).empty()) continue;
        if (row.WeaponType == int(EWeaponType::Consumable)) {
            for (const auto& [name, who] : {std::pair("own", me), {"mate", mate}, {"enemy", enemy}}) {
                who->equips.push_back(Practice::BattleEquips({{.ID = row.ID, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Consumable, .Level = 1, .Count = 1}})[0]);
                who->equips.back().UsableCount = 3;
                Expect(name + std::string(" uses ") + row.WeaponAssetID, [&] { Battle().UseConsumable(*who, row.ID); }, "");
                ExpectNothingLeft();
                // Removes what was added above, so that the next fighter and the next item start
                // with the usual equipment.
                who->equips.pop_back();
            }
            continue;
        }
        const struct { const char* name; Fighter *from, *to; } pairs[] = {
            {"own > enemy", me, enemy}, {"mate > enemy", mate, enemy}, {"enemy > own", enemy, me}, {"enemy > mate", enemy, mate}};
        for (const auto& [name, from, to] : pairs) {
            const auto weapon = Practice::BattleEquips({{.ID = row.ID, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 1, .Count = 1}})[0];
            // A copy of the whole list, put back below, so that the replaced second weapon does
            // not reach the next pair.
            const auto before = from->equips;
            *from->EquipIn(EEquipSlot::Weapon2) = weapon;
            to->hp = to->maxHP;
            Expect(row.WeaponAssetID + " " + name, [&] {
                // The four hits are part of the deed, so 0.6 s pass before Expect looks for the
                // first time.
                for (int hit = 0; hit < 4; ++hit) Strike(*from, *to, EEquipSlot::Vehicle, 1, row.ID), Run(0.15f);
            }, "");
            to->hp = to->maxHP;
            Run(5);
            // Health is filled again after the wait, because an effect such as fire may have gone
            // on taking it.
            to->hp = to->maxHP;
            ExpectNothingLeft();
            from->equips = before;
        }
    }
}
}  // namespace
