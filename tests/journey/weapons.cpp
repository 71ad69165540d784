// Tests the weapons' damage, their fire rate and the damage numbers on the screen. Each match tests three weapons.
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/damage_numbers.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/rules/weapon_cycle.h"
#include "tests/game/all_weapons.h"
#include "tests/game/game_tables.h"
#include "tests/journey/served_match.h"

namespace {
using CommonDefine::eCombatType, CommonDefine::eWeaponType;
using Practice::Fighter;
using State = Weapon::State;

constexpr int LEVEL = 5;  // not 1, so that tests fail if code ignores the level

class EveryWeaponOnServer : public ServedMatch, public testing::WithParamInterface<int> {
protected:
    // Starts a match in which only the test acts. The enemy neither moves nor dies.
    void StartTestMatch() {
        const AllWeapons weapons;
        const auto addWeapon = [&](const std::vector<int32_t>& ids, int index, EEquipSlot slot) {
            account.equips.push_back({ids[size_t(index) % ids.size()], EEquipType::Weapon, slot, LEVEL, 10});
        };
        KeepStartButtonFree();
        MutableRow(DataManager::GetRefArena(101)).PlayingTime = 300;
        std::erase_if(account.equips, [](const CEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        addWeapon(weapons.heldIDs, GetParam() * 2, EEquipSlot::Weapon1);
        addWeapon(weapons.heldIDs, GetParam() * 2 + 1, EEquipSlot::Weapon2);
        addWeapon(weapons.thrownIDs, GetParam(), EEquipSlot::ThrowWeapon);
        // Gives each fighter an account, so that the fight starts without bots.
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            const int64_t roomID = open(players, arena, mode);
            for (auto& fighter : home.servers.battles.Find(roomID)->fighters)
                if (!fighter->account) {
                    fighter->account = &m_othersAccount;
                    fighter->allowsSubstitute = false;
                }
            return roomID;
        };
        OpenLobby();
        StartMatch(home.screen->BtnStartKill);
        if (HasFatalFailure()) return;
        me = Battle().Find(account.PID);
        me->protectedUntil = home.now + TimeSpan::OfSeconds(1000);
        for (auto& fighter : Battle().fighters)
            if (fighter->team != me->team) {
                enemy = &*fighter;
                fighter->hp = fighter->maxHP = FULL_HEALTH;
            }
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor})  // unbreakable, so damage stays the same
            Practice::StatOf(*enemy->EquipIn(slot), EEquipStat::Durability) = FULL_HEALTH;
        Run(1);
    }
    void PlaceEnemy(float distance) {
        Game().Player->Vehicle->PlayFixed();
        Battle().Move(*enemy, me->x, me->z + (me->team == ETeam::A ? distance : -distance));
        Run(1.5f);
    }
    void Aim() const {
        CameraManager& camera = CameraManager::Instance();
        camera.StopInputCoroutine();  // otherwise the last touch would turn the view back
        camera.LookAtPos(Game().FindPlayer(enemy->PID)->Character->BodyObject->Position());
    }
    // Fires once, or for three seconds if the weapon is held down. Returns the seconds until it is ready again.
    double Shoot() {
        Aim();
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        const auto isWeaponDrawn = [&] {
            Aim();
            return Game().m_weapon->state() == State::SHOOTWAIT;
        };
        EXPECT_TRUE(Until(isWeaponDrawn, 3));
        if (FiresWhileHeld())
            for (const double end = WorldClock().now + 3; WorldClock().now < end; Run(0.01f)) Aim();
        home.touch.Release();
        const double startTime = WorldClock().now;
        EXPECT_TRUE(Until([&] { return Game().m_weapon->state() == State::IDLE; }, 12));
        return WorldClock().now - startTime;
    }
    bool FiresWhileHeld() const {
        const CRefWeapon& row = *Game().m_weapon->Row();
        return row.WeaponType == int(EWeaponType::Melee) || CommonDefine::FiresWhileHeld(row.ID);
    }
    // Shoots. For most weapons, checks that the time until the next shot matches the weapon's current stats.
    void CheckFireRate(const Weapon& weapon) {
        const CRefWeapon& row = *weapon.Row();
        const int ammo = weapon.UsingMagazine();
        const double secondsUntilReady = Shoot();
        const eWeaponType untimedWeapons[] = {eWeaponType::MJOLLNIR, eWeaponType::SPRING_PUNCH, eWeaponType::VAMPIRE,
                                              eWeaponType::PHOTONCANNON, eWeaponType::WEAKENGUN};
        if (FiresWhileHeld() || std::ranges::count(untimedWeapons, eWeaponType(row.ID)) || !weapon.IsPossible()) return;
        const int windUpMs = row.ID == int(eWeaponType::HARPOON) ? 1000 : 0;
        const auto time = [&](EEquipStat stat) { return Practice::StatOf(*me->FindEquip(row.ID), stat); };
        EXPECT_NEAR(
            secondsUntilReady,
            (time(EEquipStat::ShootingDelay) + (ammo <= 1 ? time(EEquipStat::ReloadCooltime) : 0) + windUpMs) * 0.001,
            0.35);
    }
    void CheckShield() {
        PlaceEnemy(60);
        Practice::StatOf(*enemy->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1'000'000;
        const int32_t oldHealth = enemy->hp;
        Battle().SetShieldUp(*enemy, true);
        Run(0.5f);
        Shoot();
        Run(1);
        EXPECT_LT(enemy->Stat(EEquipSlot::Shield, EEquipStat::Durability), 1'000'000);
        EXPECT_EQ(enemy->hp, oldHealth);
        Battle().SetShieldUp(*enemy, false);
        Run(0.5f);
    }
    static int MaxHits(const CRefWeapon& row) {  // returns the most hits possible within three seconds
        const bool isMelee = row.WeaponType == int(EWeaponType::Melee);
        return 1 + 3000 / (isMelee ? row.ShootingDelay : row.TouchHoldConsecutiveDelay);
    }
    static GameManager& Game() { return GameManager::Instance(); }

    // -- shown damage and lost health
    void RecordShownDamage() {
        home.world->OnInput.Add(nullptr, [this, readItems = std::vector<Ref<UIDamageNumberItem>>()](float) mutable {
            std::erase_if(readItems, [](const auto& item) { return !item; });
            for (const auto& item : Game().PanelIngameUI()->Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN)) {
                if (item->labelDamage->text.empty() || std::ranges::count(readItems, Ref<UIDamageNumberItem>(item)))
                    continue;
                readItems.push_back(item);
                m_shownDamage -= Parse<int32_t>(item->labelDamage->text).value_or(0);
            }
        });
    }
    int32_t EnemyHealthLoss() {
        int32_t sum = 0;
        for (auto& fighter : Battle().fighters)
            if (fighter->team != me->team) sum += FULL_HEALTH - fighter->hp;
        return sum;
    }
    static constexpr int32_t FULL_HEALTH = 1'000'000;
    int32_t m_shownDamage = 0;

    Fighter *me = nullptr, *enemy = nullptr;

private:
    Practice::Account m_othersAccount;  // shared by all other fighters
};

TEST_P(EveryWeaponOnServer, HasDamageAndFireRateOfItsTableRow) {
    StartTestMatch();
    ASSERT_FALSE(HasFatalFailure());
    RecordShownDamage();
    for (const eCombatType slot : {eCombatType::WEAPON_2, eCombatType::WEAPON_1, eCombatType::WEAPON_3}) {
        const BtnEquip& button = Game().PanelIngameUI()->buttons.m_buttons[size_t(slot)];
        ASSERT_TRUE(Until([&] { return button.root->IsActive(); }, 8));  // the last shot may still lock the weapon
        ASSERT_TRUE(home.touch.Tap(button.button));
        Run(1.5f);
        const Ref<Weapon> weapon = Game().m_weapon;
        ASSERT_EQ(weapon->CombatType(), slot);
        SCOPED_TRACE(weapon->Row()->WeaponAssetID);
        for (const float range : {60.f, 250.f}) {
            if (slot == eCombatType::WEAPON_3 && range > 100) continue;  // a thrown bomb's arc would miss the enemy
            SCOPED_TRACE(range);
            if (range > 100)  // the second distance is tested with boosts
                for (const auto& [stat, boost] :
                     {std::pair(EEquipStat::Attack, 10000), std::pair(EEquipStat::ShootingDelay, 2500),
                      std::pair(EEquipStat::ReloadCooltime, 4000)})
                    Battle().AddBoost(*me, stat, boost, 30);
            const int32_t hp = enemy->hp, oldLoss = EnemyHealthLoss();
            m_shownDamage = 0;
            for (int shot = 0; shot < 2; ++shot) {
                PlaceEnemy(range);
                CheckFireRate(*weapon);
            }
            if (!HasLaterDamage(weapon->ID())) {
                Run(3);  // a firework's sparks may still be falling
                EXPECT_EQ(m_shownDamage, EnemyHealthLoss() - oldLoss);
            }
            EXPECT_GE(hp - enemy->hp, weapon->BaseDamage() / 4);  // low, because Shoot hardly charges the photon cannon
            if (FiresWhileHeld()) {
                EXPECT_LE(hp - enemy->hp, 2 * weapon->BaseDamage() * MaxHits(*weapon->Row()) * (range > 100 ? 3 : 2));
            }
        }
        Until([&] { return me->BoostOf(EEquipStat::Attack, home.now) <= 0; }, 40);
        Run(4);  // until burning and time bombs have ended
        if (slot != eCombatType::WEAPON_3 && weapon->BaseDamage() > 0) CheckShield();
    }
}

INSTANTIATE_TEST_SUITE_P(All, EveryWeaponOnServer, testing::Range(0, AllWeapons().PairCount()),
                         testing::PrintToStringParamName());

}  // namespace
