// A match on practice servers in which only the test plays. The player can take any weapon, the enemy stands where the
// test puts it, and frames are as long as those of a fast or a slow device.
//
//     TEST_P(Aim, HitsStandingEnemy) {
//         TryEachWeapon([](Duel& duel) {
//             duel.PutEnemyAhead(100);
//             return duel.Shoot() > 0;
//         });
//     }
//
// The tests of a suite share one match per device, since starting one takes longer than most tests.
#pragma once
#include <cstdio>

#include "core/flag.h"
#include "core/random.h"
#include "device/input.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/rules/weapon_cycle.h"
#include "tests/game/all_weapons.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/journey/served_match.h"

struct Device {
    ETeam team;
    int framesPerSecond;
    FIELDS(team, framesPerSecond)
};

class Duel : public ServedMatch {
public:
    using Fighter = Practice::Fighter;
    using State = Weapon::State;
    using enum CommonDefine::eCombatType;

    // `boxesPerWave`: number of supply boxes. `arm` changes the equipment of another fighter before the match.
    explicit Duel(const Device& device, int boxesPerWave = 0, const std::function<void(Fighter&)>& arm = {});
    using ServedMatch::account, ServedMatch::home;
    using ServedMatch::Battle, ServedMatch::BreakBox, ServedMatch::FillBoxes, ServedMatch::HasLaterDamage;

    // -- passing time
    void Run(float seconds);
    bool Until(const std::function<bool()>& isDone, float seconds);

    // -- setting up the scene
    void Refresh();                                             // ends the touch, waits for respawns, heals everyone
    void Equip(int32_t weapon);                                 // equips the player as if the match had begun with it
    void PutEnemyAhead(float distance, float offsetX = 0);      // also moves the player, to an edge of its lane
    void Hit(int32_t weapon) { HitWith(weapon, *enemy, *me); }  // the enemy hits the player
    // Hits this item of the victim. Also gives the attacker this weapon.
    void HitWith(int32_t weapon, Fighter& attacker, Fighter& victim, EEquipSlot slot = EEquipSlot::Vehicle);
    // Hits with the attacker's first weapon.
    void Hit(Fighter& attacker, Fighter& victim, EEquipSlot slot = EEquipSlot::Vehicle);
    void Kill(Fighter& attacker, Fighter& victim);
    void KillMe();                          // the enemy hits until the player is dead
    void KillAndRespawn(Fighter& fighter);  // lets it die and return with unbroken equipment
    bool IsThrown() const { return HeldWeapon().Row()->WeaponType == int(EWeaponType::Throw); }
    bool IsMelee() const { return HeldWeapon().Row()->WeaponType == int(EWeaponType::Melee); }
    bool FiresWhileHeld() const { return IsMelee() || CommonDefine::FiresWhileHeld(HeldWeapon().ID()); }
    // True for guns whose reload starts again when they are taken out.
    static bool ReloadsOnlyInHand() {
        using enum CommonDefine::eWeaponType;
        const CommonDefine::eWeaponType type = HeldWeapon().WeaponType();
        return type == REVOLVER || type == GOLDEN_REVOLVER || type == MINIGUN || type == FLAME_THROWER;
    }

    // -- the player's actions
    void AimAt(Vector3 point);  // turns the view once, without following the target
    void Aim();                 // aims at the enemy; aims a thrown weapon so that it lands there
    void Touch();               // begins a touch on the aim pad
    void Drag(Vector2 offset, float seconds);
    void Release();
    // Aims, draws and releases. Returns the health that the enemy has lost once the shot has landed.
    int32_t Shoot();
    int32_t EnemyHealth();                                     // sum over the enemy team
    int32_t ShownDamage(const std::function<void()>& action);  // sum of the damage numbers that appear meanwhile
    bool WaitForIdle(float seconds = 12);
    bool DrawWeapon();            // aims at the enemy, begins a touch and waits until the weapon is drawn
    void TapWeapon(size_t slot);  // slot: 0 to 2
    void EmptyMagazine();         // leaves one shot in the magazine and fires it into the air

    static GameManager& Game() { return GameManager::Instance(); }
    static NetworkPlayer& OwnPlayer() { return *Game().Player; }
    static VehicleObject& Vehicle() { return *OwnPlayer().Vehicle; }
    static Weapon& HeldWeapon() { return *Game().m_weapon; }
    static CameraManager& View() { return CameraManager::Instance(); }
    Ref<NetworkPlayer> PlayerOf(const Fighter& fighter) const { return Game().FindPlayer(fighter.PID); }
    // Distance between the fighter's place in the client and on the server, from which the other players get it.
    float PlaceError(const Fighter& fighter) const;
    const ActionButtons::ButtonWidgets& Buttons() const { return Game().PanelIngameUI()->buttons; }

    const Device device;
    Fighter *me = nullptr, *enemy = nullptr, *otherEnemy = nullptr, *mate = nullptr;
    static constexpr int32_t FULL_HEALTH = 1'000'000;
    static constexpr int LEVEL = 5;  // of the player's equipment; not 1, so that tests fail if code ignores the level

private:
    void TestBody() override {}
    void Feed(InputEvent::Kind kind);
    Vector2 m_touchPosition;
    bool m_isTouching = false;
    Practice::Account m_othersAccount;  // shared by all other fighters, since bots control fighters without an account
};

// Counts tries. At the end, the test fails if fewer than the wanted share have succeeded. Lists the failed tries.
class Tries {
public:
    explicit Tries(double minSuccessRate = 0.95) : m_minSuccessRate(minSuccessRate) {}
    void Add(bool hasWorked, const std::string& name) {
        ++m_tries;
        if (hasWorked) return;
        ++m_failures;
        ++m_failureCounts[name];
    }
    ~Tries() {
        std::string names;
        for (const auto& [name, count] : m_failureCounts) names += Format("{0} {1}x, ", name, count);
        if (std::getenv("MEASURE")) std::printf("%d of %d: %s\n", m_tries - m_failures, m_tries, names.c_str());
        EXPECT_GE(m_tries - m_failures, m_tries * m_minSuccessRate) << names;
    }

private:
    const double m_minSuccessRate;
    int m_tries = 0, m_failures = 0;
    std::map<std::string, int> m_failureCounts;
};

class DuelTest : public testing::TestWithParam<Device> {
protected:
    static std::unique_ptr<Duel> s_duel;
    void SetUp() override {
        if (!s_duel) s_duel = std::make_unique<Duel>(GetParam());
        Random::Seed(1);
        s_duel->Refresh();
    }
    static void TearDownTestSuite() { s_duel.reset(); }
    Duel& duel() { return *s_duel; }

    using ThrownWeapons = Flag<struct ThrownTag>;
    static constexpr ThrownWeapons THROWN_WEAPONS = true;
    // Runs `action`, which returns true on success, with each weapon. A weapon that fails is tried up to five times,
    // and must succeed in most tries. The second overload tries all thrown weapons, or all others.
    void TryEachWeapon(const std::vector<int32_t>& weapons, const std::function<bool(Duel&)>& action);
    void TryEachWeapon(const std::function<bool(Duel&)>& action, ThrownWeapons isThrown = false);
};

#define ON_BOTH_TEAMS(Suite)                                                                  \
    INSTANTIATE_TEST_SUITE_P(FastDevice, Suite, testing::Values(Device{ETeam::A, 60}), Name); \
    INSTANTIATE_TEST_SUITE_P(SlowDevice, Suite, testing::Values(Device{ETeam::B, 20}), Name)
inline std::string Name(const testing::TestParamInfo<Device>& device) {
    return Format("Team{0}At{1}", device.param.team == ETeam::A ? "A" : "B", device.param.framesPerSecond);
}
