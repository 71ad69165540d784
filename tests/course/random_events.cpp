// Plays random events: the player aims, shoots, changes weapons, raises the shield, dodges and helps, while the others
// hit each other, lose vehicles, die and break supply boxes, also during outages. Once everyone is on a vehicle again
// and all effects have ended, the player must see and hear the same as before.
//
//     SEED=7 MATCHES=100 build/test_course --gtest_filter='*RandomEvents*'     plays the seeds 7 to 106
#include <random>
#include <regex>

#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/weapons/projectile.h"
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"
#include "tests/platform/env_number.h"

namespace {
using enum EEquipSlot;

// The test parameter is the seed: it sets the team, the frame length and the dice, so one number
// replays a match. These members have default initialisers and are therefore ready before the
// constructor's body calls RandomEquips.
class RandomEvents : public Course, public testing::WithParamInterface<int> {
protected:
    RandomEvents() {
        AddDownloadableBundles(BuiltContent::Folder());
        home.Configure("SupplyBoxRegenCount", "3");
        for (const CRefWeapon& row : DataManager::DicRefWeapon())  // thrown weapons and consumables don't run out
            if (row.UsingLimit) MutableRow(row).UsingLimit = 99;
        account.equips = RandomEquips();
        // The capture copies the former function before the assignment replaces it; a call through
        // home.servers.lobby.OpenRoom would run this lambda again without end.
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            const int64_t room = open(players, arena, mode);  // the next room has the player in the other team
            return home.servers.battles.Find(room)->fighters[0]->team == m_team ? room : open(players, arena, mode);
        };
    }
    void TearDown() override {}  // there is no recording to compare with

    // -- random choices
    int Roll(int sides) { return int(m_dice() % unsigned(sides)); }
    // Returns a copy, so the choices may be a temporary. They must not be empty, because Roll
    // would then divide by 0.
    auto PickOneOf(const auto& choices) { return *std::next(choices.begin(), Roll(int(choices.size()))); }
    // Lists the matching fighters in the battle's order, so that the same roll finds the same
    // fighter. At least one must match. The reference stays valid only as long as the battle keeps
    // the fighter.
    Fighter& PickFighter(const std::function<bool(const Fighter&)>& isPossible) {
        std::vector<Fighter*> choices;
        for (const auto& fighter : Battle().fighters)
            if (isPossible(*fighter)) choices.push_back(&*fighter);
        return *PickOneOf(choices);
    }
    // Shuffling takes two different entries of heldIDs for the two weapon slots, which separate
    // picks wouldn't guarantee. The elements of a braced list are evaluated from left to right, so
    // the dice are used in a fixed order.
    std::vector<CEquipInfo> RandomEquips() {
        AllWeapons weapons(RecordedTables::FOLDER);
        std::ranges::shuffle(weapons.heldIDs, m_dice);
        const std::array consumables{CAR_WASH, ESPRESSO, FLOOR_POLISH, SPINACH};
        return {{weapons.heldIDs[0], EEquipType::Weapon, Weapon1, 1, 1},
                {weapons.heldIDs[1], EEquipType::Weapon, Weapon2, 1, 1},
                {PickOneOf(weapons.thrownIDs), EEquipType::Weapon, ThrowWeapon, 1, 99},
                {PickOneOf(consumables), EEquipType::Weapon, Consumable, 1, 99},
                {PickOneOf(DataManager::DicRefHelmet()).ID, EEquipType::Helmet, Helmet, 1, 1},
                {PickOneOf(DataManager::DicRefArmor()).ID, EEquipType::Armor, Armor, 1, 1},
                {PickOneOf(DataManager::DicRefShield()).ID, EEquipType::Shield, Shield, 1, 1},
                {PickOneOf(DataManager::DicRefVehicle()).ID, EEquipType::Vehicle, Vehicle, 1, 1}};
    }
    // The new equipment must be in place before the hit points are summed over helmet, armour and
    // vehicle. The fighter starts with Weapon1, the weapon to which Recover returns the others.
    void Arm(Fighter& fighter) override {
        fighter.equips = Practice::BattleEquips(RandomEquips());
        fighter.weaponID = fighter.EquipIn(Weapon1)->ID;
        fighter.maxHP = 0;
        for (const EEquipSlot slot : {Helmet, Armor, Vehicle}) fighter.maxHP += fighter.Stat(slot, EEquipStat::HP);
        fighter.hp = fighter.maxHP;
    }

    // Steps the world in whole frames: at 1/20 s, Run(0.1f) takes two steps, and Run(0) takes
    // none. WaitForModels comes before each step, so that a slow load doesn't change what happens
    // in a frame.
    void Run(float seconds) {
        for (float elapsed = 0; elapsed < seconds; elapsed += m_frameSeconds) {
            WaitForModels(*home.world);
            home.world->Step(m_frameSeconds);
        }
    }
    void Log(const std::string& event) { m_log += (m_log.empty() ? "" : ", ") + event; }
    static Ref<NetworkPlayer> PlayerOf(const Fighter& fighter) {
        return GameManager::Instance().FindPlayer(fighter.PID);
    }
    static std::string NameOf(const Fighter& fighter) { return SceneRecorder::NameOf(*PlayerOf(fighter)); }

    // -- the player's actions
    void Aim() {
        const Fighter& target = PickFighter([&](const Fighter& fighter) { return &fighter != me; });
        Log("aim at " + NameOf(target));
        CameraManager& camera = CameraManager::Instance();
        camera.StopInputCoroutine();  // otherwise the last touch would turn the view back
        camera.LookAtPos(PlayerOf(target)->_position() + Vector3(0, float(Roll(15)), 0));
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
    }
    // An inactive button is neither touched nor logged, so the log names only presses that were
    // made. The caller decides when to release m_buttonTouch.
    void Hold(const std::string& name, const Ref<Object>& button) {
        if (!button->IsActive()) return;
        Log(name);
        m_buttonTouch.Hold(button);
    }
    void Act() {
        const ActionButtons::ButtonWidgets& buttons = GameManager::Instance().PanelIngameUI()->buttons;
        // Of 12 equally likely rolls, 3 choose a weapon, 1 dodges, 1 holds the shield, 1 holds a
        // help button, 1 lets the button go, 2 shoot and 3 aim.
        switch (const int choice = Roll(12)) {
            case 0:
            case 1:
            case 2:
                Hold(Format("weapon {0}", choice + 1), buttons.m_buttons[size_t(choice)].button);
                return m_buttonTouch.Release();
            case 3:
                Hold("dodge", (Roll(2) ? buttons.m_dodgeObjectL : buttons.m_dodgeObjectR)->Host());
                return m_buttonTouch.Release();
            // Doesn't release: the shield stays held during the following events until one of them
            // uses m_buttonTouch. Aiming and shooting go through home.touch, so they can happen
            // meanwhile.
            case 4: return Hold("hold the shield", buttons.m_shieldObject->Host());
            case 5: return Hold("help", PickOneOf(PanelIngameProfile::Instance().btnHelps).button);
            case 6: Log("let the button go"); return m_buttonTouch.Release();
            case 7:
            case 8: Log("shoot"); return home.touch.Release();
            default: return Aim();
        }
    }

    // -- the other players' actions
    void LetOthersAct() {
        Fighter& fighter = PickFighter([&](const Fighter& other) { return &other != me; });
        if (!fighter.IsAlive()) return;
        const std::string name = NameOf(fighter);
        const CBattleEquipInfo& weapon = *fighter.EquipIn(PickOneOf(std::array{Weapon1, Weapon2, ThrowWeapon}));
        // Rolls 4 to 9 shoot, so six of ten events are attacks unless the fighter's shield is up.
        // The other cases log only what was possible.
        switch (Roll(10)) {
            case 0:
                if (Battle().Dodge(fighter, int16_t(1 + Roll(2)))) Log(name + " dodges");
                return;
            case 1:
                if (fighter.isShieldUp || !Battle().CanUse(fighter, weapon)) return;
                Log(name + " changes weapons");
                return Battle().ChangeWeapon(fighter, weapon.ID);
            case 2:
                if (fighter.isShieldUp) return LowerShield(fighter);
                if (!Battle().CanRaiseShield(fighter)) return;
                Log(name + " raises the shield");
                return Battle().SetShieldUp(fighter, true);
            case 3:
                if (!Battle().FirstBoxID()) return;
                Log(name + " breaks a box");
                return BreakBox(fighter);
            default:
                if (!fighter.isShieldUp) Shoot(fighter);
        }
    }
    void LowerShield(Fighter& fighter) {
        if (!fighter.isShieldUp) return;
        Log(NameOf(fighter) + " lowers the shield");
        Battle().SetShieldUp(fighter, false);
        Battle().ChangeWeapon(fighter, fighter.weaponID);  // as clients do: the rider takes up the weapon again
    }
    void Shoot(Fighter& shooter) {
        const CPosition ahead{0, 0, shooter.team == ETeam::A ? 1.f : -1.f};
        // Kept for the aim, the shot, the hits and the log, since Run lets time pass between them.
        const int32_t weapon = shooter.weaponID;
        Log(NameOf(shooter) + " aims");
        Battle().Aim(shooter, weapon, ahead, true);
        Run(0.1f * float(Roll(6)));
        if (!shooter.IsAlive() || !Roll(5)) return;
        Battle().Fire(shooter, weapon, ahead);
        Run(0.1f * float(Roll(3)));
        Fighter& victim = PickFighter([&](const Fighter& fighter) { return fighter.team != shooter.team; });
        const EEquipSlot slot = victim.isShieldUp ? Shield : PickOneOf(std::array{Vehicle, Helmet, Armor});
        Log(Format("hits {0}'s {1} with {2}", NameOf(victim), ::NameOf(slot),
                   DataManager::GetRefWeapon(weapon)->WeaponAssetID));
        for (int hits = 1 + Roll(4); hits > 0 && victim.IsAlive(); --hits) Hit(shooter, victim, slot, weapon);
    }
    void CutConnection() {
        const LocalConnection::SessionLost isSessionLost = Roll(2) > 0;
        Log("an outage begins");
        home.connection->StartOutage();
        // Roll(8) gives 0 to 7 and the loop includes 0, so one to eight events happen during the
        // outage. Only the others act, while Run goes on stepping the player's game.
        for (int event = Roll(8); event >= 0; --event) LetOthersAct(), Run(0.1f * float(Roll(10)));
        home.connection->EndOutage(isSessionLost);
        Log(isSessionLost ? "it ends with a new session" : "it ends");
    }

    // -- the end of all effects
    // True if the fighter is on foot, nearly dead, has lost equipment or carries arrows: only a respawn changes that.
    static bool NeedsRespawn(Fighter& fighter) {
        NetworkPlayer& player = *PlayerOf(fighter);
        const auto isBroken = [&](EEquipSlot slot) { return fighter.Stat(slot, EEquipStat::Durability) <= 0; };
        const auto isLost = [](const auto* part) { return part->Mesh && !part->Mesh->Host()->IsActiveSelf(); };
        return fighter.state == EBattlePlayerState::Escape || fighter.hp < fighter.maxHP / 3 || isBroken(Helmet) ||
               isBroken(Armor) || std::ranges::any_of(player.Vehicle->m_vehicleParts.List(), isLost) ||
               fighter.hitCounts[BASEBALL_BAT].hits > 0 || !player.Host()->AllBelow<Projectile>().empty();
    }
    // The steps build on each other: touches and shields are let go first, then those that need a
    // respawn are killed, then come the respawns, and last the first weapons and the view. The
    // waits between the steps let effects run out.
    void Recover() {
        home.Configure("SupplyBoxRegenCount", "0");
        home.touch.Release();
        m_buttonTouch.Release();
        for (const auto& fighter : Battle().fighters)
            if (fighter.get() != me) LowerShield(*fighter);
        Run(4);
        // mustDie is decided once, before the first hit, so the loop ends with the death and not
        // as soon as a condition changes. The attacker is never the player, so both teams need a
        // fighter other than the player.
        for (const auto& fighter : Battle().fighters)
            for (const bool mustDie = NeedsRespawn(*fighter); mustDie && fighter->IsAlive(); Run(0.1f))
                Hit(PickFighter([&](const Fighter& other) { return &other != me && other.team != fighter->team; }),
                    *fighter);
        Run(20);
        const BtnEquip& firstWeapon = GameManager::Instance().PanelIngameUI()->buttons.m_buttons[0];
        if (firstWeapon.root->IsActive()) m_buttonTouch.Tap(firstWeapon.button);
        // Arm started the others with Weapon1, so the comparison with the beginning needs it in
        // their hands again.
        for (const auto& fighter : Battle().fighters)
            if (fighter.get() != me) Battle().ChangeWeapon(*fighter, fighter->EquipIn(Weapon1)->ID);
        ResetSeedAndPlace();
        CameraManager::Instance().StopInputCoroutine();
        CameraManager::Instance().ResetRotation();
        Run(5);
    }
    // Returns what the player sees or hears otherwise than at the beginning, without what may differ.
    std::string Differences() {
        // regex_match compares the whole line, hence the ".*" where a line may go on.
        // "[+]enemy.?'s (bar|lost)" fits "+enemy's bar" and "+enemy2's bar", but not a mate's.
        static const std::regex mayDiffer(
            "[+]?m_(team|enemy)Kill?(Count|Win).*"  // the score
            "|.*'s (bar|lost) .*"                   // health
            "|[+]enemy.?'s (bar|lost)"              // stay visible after a hit on a protected enemy
            "|m_buttons[.]count x.*|-countBG"       // shots in the magazine
            "|the camera (turns|nods) .*"           // while aiming
            "|rig (ends idle|plays aimming)"        // the hand's clip after the shield was raised; both look the same
            "|own:defencing");                      // the clip of the player's own rider, which isn't drawn
        const bool isMelee = GameManager::Instance().m_weapon->Row()->WeaponType == int(EWeaponType::Melee);
        recorder->OnFrame();
        recorder->Observe();
        std::string text;
        // Rejoins only lines that aren't excused, so an empty result means that nothing is left.
        for (const std::string& line : Split(recorder->ScreenChanges() + recorder->RemainingChanges(), LINE_START))
            if (!line.empty() && !std::regex_match(line, mayDiffer) &&
                !(isMelee && line.find("m_cross") != line.npos))  // the crosshair stays after a rush
                text += LINE_START + line;
        return text;
    }

    // Four consecutive seeds cover both teams at both frame lengths: 32 is team A and 33 team B at
    // 1/60 s, 34 is team A and 35 team B at 1/20 s.
    const ETeam m_team = GetParam() % 2 ? ETeam::B : ETeam::A;
    const float m_frameSeconds = GetParam() % 4 < 2 ? 1 / 60.f : 1 / 20.f;
    std::mt19937 m_dice{unsigned(GetParam())};
    std::string m_log;
    TouchSimulator m_buttonTouch;
};

TEST_P(RandomEvents, LeaveNothingBehind) {
    BeginMatch();
    BackGroundManager::Instance().CreateBGM();  // BeginMatch has stopped the music
    Run(1);
    // The recording starts after the music and one second of play, so that both belong to the
    // beginning with which Differences compares.
    recorder->Begin();
    for (int event = 0; event < 40; ++event) {
        // 0 is an outage, 1 to 19 let the player act and 20 to 39 the others: 1, 19 and 20 of 40
        // rolls.
        const int choice = Roll(40);
        choice == 0 ? CutConnection() : choice < 20 ? Act() : LetOthersAct();
        Run(0.1f * float(Roll(10)));
    }
    Recover();
    const std::string differences = Differences();
    EXPECT_TRUE(differences.empty()) << "SEED=" << GetParam() << " MATCHES=1: after these events:\n"
                                     << m_log << "\nthis remains:" << differences;
}
// The first seeds were chosen because they notice shields that stay hidden after a respawn or a repair.
const int FIRST_SEED = EnvNumber("SEED", 32), MATCH_COUNT = EnvNumber("MATCHES", 4);
// Range excludes its end: with the default values it gives 32 to 35. Each test is named after its
// seed.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomEvents, testing::Range(FIRST_SEED, FIRST_SEED + MATCH_COUNT),
                         testing::PrintToStringParamName());

}  // namespace
