// The local player's vehicle returns to its lane after interruptions, also when two of them overlap.
#include <set>

#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/rows.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

namespace {

using CommonDefine::eCombatType, CommonDefine::eState;
using Level = VehicleObject::eLevel;

// Interrupts the local player's vehicle in a running battle and checks that it drives on
// afterwards. An Interruption is a pair of functions: effects deliver the server's messages for
// beginning and end, the others act on the battle or the vehicle directly. One test combines all
// of them in pairs within a single battle and calls ExpectDriving() after each pair. The others
// look at overlapping effects, an interrupted evasion and the way back after a harpoon, and the
// last one at where teammates start.
class VehicleDrivesOn : public testing::Test {
protected:
    struct Interruption {
        std::string name;
        std::function<void()> begin, end;
    };

    void DeliverEffect(EEffectType type, EEffectAction action, int32_t weapon, const NetworkPlayer& from,
                       const NetworkPlayer& to, int32_t value = 0) {
        // Each message gets a new ID, also the one that ends an effect, so no ID occurs twice
        // within a test.
        battle.Deliver(CPData_NotifyEffectEvent{.ID = ++m_lastID,
                                                .Action = action,
                                                .Type = type,
                                                .Value1 = value,
                                                .FirePID = from.ID,
                                                .FireWeaponID = weapon,
                                                .FireWeaponLevel = 1,
                                                .HitPID = to.ID});
    }
    using ByPlayer = Flag<struct ByPlayerTag>;
    static constexpr ByPlayer BY_PLAYER =
        true;  // the player's effect on the enemy; false: the enemy's effect on the player
    // An effect with functions that deliver the server's messages for its beginning and its end.
    Interruption Effect(const std::string& name, EEffectType type, int32_t weapon, ByPlayer isByPlayer = false) {
        // The functions are called long after Effect() has returned, so they hold copies of its
        // arguments. The participants are looked up only when a message is delivered.
        const auto deliveryOf = [=, this](EEffectAction action) {
            return [=, this] {
                const Ref<NetworkPlayer> from = isByPlayer ? battle.me : battle.enemy;
                DeliverEffect(type, action, weapon, *from, isByPlayer ? *battle.enemy : *battle.me);
            };
        };
        return {name, deliveryOf(EEffectAction::Invoke), deliveryOf(EEffectAction::Release)};
    }
    std::vector<Interruption> AllInterruptions() {
        // For interruptions that end by themselves, where the vehicle must find its way back
        // without a further call.
        const auto doNothing = [] {};
        return {
            {"aim", [this] { battle.Hold(0.1f); }, [this] { battle.Release(); }},
            {"shield",
             [this] {
                 battle.Battle().ChangeCombat(eCombatType::SHIELD);
                 battle.Hold(0.8f);  // behind the shield, the touch steers the vehicle
             },
             [this] {
                 battle.Battle().ReloadShield(GameManager::WITH_LOWERING);
                 battle.Release();
             }},
            {"side step", [this] { Vehicle().PlayMoveImmediateAvoid(40, 60, 1); }, doNothing},
            {"knockback",
             [this] { DeliverEffect(EEffectType::Knockback, EEffectAction::Invoke, 0, *battle.enemy, *battle.me, 40); },
             doNothing},
            Effect("stun", EEffectType::MakeStun, CHAIN_GRENADE),
            Effect("thunder", EEffectType::MakeElectricShock, MJOLLNIR),
            Effect("pull", EEffectType::InPull, HARPOON),
            Effect("own harpoon", EEffectType::InPull, HARPOON, BY_PLAYER),
            {"death",
             [this] {
                 battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
                 // Belongs to the beginning, so the second interruption of a pair reaches a player
                 // who has been dead for 2 s.
                 battle.Run(2);
             },
             [this] { battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth); }}};
    }
    VehicleObject& Vehicle() { return *battle.me->Vehicle; }
    void ExpectDriving(const std::string& cause) {
        // Waits up to 50 * 0.1 = 5 s, but goes on as soon as the vehicle is back in its normal
        // state.
        for (int i = 0; i < 50 && Vehicle().MoveLevel != Level::Move; ++i) battle.Run(0.1f);
        EXPECT_EQ(Vehicle().MoveLevel, Level::Move) << "after " << cause;
        // The state alone isn't enough: a vehicle could be set to Move and still stand, so its
        // position must change as well.
        const Vector3 from = Vehicle().CurrPos();
        battle.Run(0.5f);
        EXPECT_GT(distance(from, Vehicle().CurrPos()), 0) << "after " << cause;
    }

    BattleWorld battle;

private:
    int32_t m_lastID = 0;
};

TEST_F(VehicleDrivesOn, AfterAnyTwoInterruptions) {
    const std::vector<Interruption> interruptions = AllInterruptions();
    std::set<std::string> stoppingNames;
    // Nine interruptions give 9 * 8 = 72 pairs. Both orders are tried, since the one that begins
    // first also ends first, while the other is still active.
    for (const Interruption& first : interruptions)
        for (const Interruption& second : interruptions) {
            if (&first == &second) continue;
            const std::string names = first.name + " and " + second.name;
            first.begin();
            battle.Run(0.2f);
            if (Vehicle().MoveLevel != Level::Move)
                stoppingNames.insert(first.name);  // not always reached: aiming has no effect during a reload
            second.begin();
            battle.Run(0.2f);
            first.end();
            battle.Run(0.1f);
            second.end();
            ExpectDriving(names);
            // All pairs share one battle, so a vehicle that is stuck would make the following
            // pairs fail too. The test stops at the first failure, whose message names the pair.
            ASSERT_FALSE(HasFailure());
        }
    // Each interruption must have stopped the vehicle at least once as the first of a pair. One
    // without any effect would otherwise pass unnoticed.
    for (const Interruption& entry : interruptions) EXPECT_TRUE(stoppingNames.contains(entry.name)) << entry.name;
}

TEST_F(VehicleDrivesOn, OnlyAfterAllEffectsThatStopItHaveEnded) {
    const Interruption stun = Effect("stun", EEffectType::MakeStun, CHAIN_GRENADE),
                       thunder = Effect("thunder", EEffectType::MakeElectricShock, MJOLLNIR);
    stun.begin();
    thunder.begin();
    // The thunder is still active, so the end of the stun must free neither the vehicle nor the
    // dodge button.
    stun.end();
    battle.Run(0.2f);
    const Vector3 from = Vehicle().CurrPos();
    battle.Run(1);
    EXPECT_LT(distance(Vehicle().CurrPos(), from), 0.01f);
    const Ref<Button>& dodgeButton = battle.Battle().PanelIngameUI()->buttons.m_dodgeObjectL;
    EXPECT_FALSE(dodgeButton->IsEnabled());
    thunder.end();
    ExpectDriving("both");
    EXPECT_TRUE(dodgeButton->IsEnabled());
}

TEST_F(VehicleDrivesOn, OnlyAfterAStunThatInterruptedAnEvasion) {
    const Interruption stun = Effect("stun", EEffectType::MakeStun, CHAIN_GRENADE);
    Vehicle().PlayMoveHitDeodge({});
    battle.Run(0.1f);
    stun.begin();
    // Taken directly after the stun's message, so the rest of the evasion must not carry the
    // vehicle any further.
    const Vector3 from = Vehicle().CurrPos();
    battle.Run(0.5f);
    EXPECT_LT(distance(Vehicle().CurrPos(), from), 0.01f);
    stun.end();
    ExpectDriving("the stun");
}

TEST_F(VehicleDrivesOn, BackToItsLaneSoonAfterAHarpoonReleasesIt) {
    const Interruption pull = Effect("pull", EEffectType::InPull, HARPOON);
    const float oldZ = Vehicle().CurrPos().z;
    pull.begin();
    battle.Run(2);
    // The pull must really have moved the vehicle far from its lane, or the return below would
    // prove nothing.
    EXPECT_GT(Vehicle().CurrPos().z, oldZ + 100);
    EXPECT_EQ(battle.me->State(), eState::PULL);
    pull.end();
    // The way back is limited in time: from more than 100 ahead to less than 60 within 2.1 s.
    battle.Run(2.1f);
    EXPECT_LT(Vehicle().CurrPos().z, oldZ + 60);
}

// Teammates must start to the left and right of the local player, where they don't cover the view.
TEST(Teammates, DoNotStartInFrontOfTheCamera) {
    BattleWorld battle(101, {{}, {}, {}}, {{}});
    const float ownX = battle.me->_position().x;
    // The list contains the local player too, whose distance to himself is 0, so he is left out.
    // The others need more than 40 to either side.
    for (const Ref<NetworkPlayer>& mate : battle.Battle().TeamList)
        EXPECT_TRUE(mate == battle.me || std::abs(mate->_position().x - ownX) > 40);
}

}  // namespace
