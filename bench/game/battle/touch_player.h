// A simulated player of a given skill, with any weapon. Touches the client's controls, but turns the view directly.
#pragma once
#include <deque>
#include <random>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/geometry.h"
#include "game/rules/weapon_cycle.h"
#include "tests/journey/match_world.h"

struct Skill {
    std::string_view name;
    float reactionSeconds;           // seconds until the player reacts
    float aimAhead;                  // how far the player aims ahead of a moving target: 0 not at all, 1 far enough
    float aimError;                  // standard deviation of the aim to the side, degrees
    float aimSeconds;                // seconds from touch to shot, with most weapons
    float shotPauseSeconds;          // seconds that the player rests after a shot
    float turnSeconds;               // seconds to turn to another enemy
    float dodgePauseSeconds;         // seconds between two dodges
    float shieldChance, helpChance;  // chance per action: to raise the shield after a hit; to help a teammate
    int killPercentage;              // percentage of kills among the player's kills and deaths in earlier matches
};
inline constexpr Skill SKILLS[] = {
    {"clumsy", 0.5f, 0.5f, 6.5f, 1.2f, 0.8f, 1.5f, 40, 0.05f, 0.1f, 37},  // 1 in 4 crossbow shots hits
    {"beginner", 0.5f, 0.5f, 4, 1.2f, 0.8f, 1.5f, 40, 0.05f, 0.1f, 45},   // more than 1 in 3
    {"average", 0.3f, 0.8f, 3, 0.8f, 0.3f, 0.7f, 9, 0.25f, 0.5f, 53},     // 1 in 2
    {"good", 0.2f, 1, 2, 0.7f, 0.1f, 0.3f, 4, 0.5f, 0.8f, 62},            // 2 in 3
};

class TouchPlayer {
public:
    TouchPlayer(UndrawnMatch& match, const Skill& skill, unsigned seed)
        : m_match(match), m_skill(skill), m_random(seed) {
        QueltoNetwork::Instance().OnNotifyDamageInfo.Add(
            nullptr, [this, me = match.Account().PID](const CPData_NotifyDamageInfo& data) {
                hits += data.AttackerPID == me;
                m_wasHit |= data.VictimPID == me;
            });
    }
    int shots = 0, hits = 0;

    void Act() {
        GameManager& game = GameManager::Instance();
        if (game.Player->IsDeath || !game.m_weapon) return m_match.Run(0.2f);
        if (DefendOrHelp(game) || TakeFirstWeapon(game)) return;
        if (game.m_weapon->state() != Weapon::State::IDLE) return m_match.Run(0.1f);
        if (const Ref<NetworkPlayer> enemy = ChooseEnemy(game)) return Shoot(game, *enemy);
        m_match.Run(0.2f);
    }

private:
    static constexpr float FLIGHT_SECONDS = 0.25f;  // assumed flight time of a projectile
    static constexpr float HOLD_SECONDS = 5;        // how long the player keeps attacking with one touch, at most
    static constexpr float CHARGE_SECONDS = 2;      // charging time of the photon cannon

    float Random01() { return std::uniform_real_distribution<float>()(m_random); }
    float AimError() { return std::normal_distribution<float>(0, m_skill.aimError)(m_random); }

    void HoldButton(const Ref<Object>& button, float seconds) {
        m_match.touch.Hold(button);
        m_match.Run(seconds);
        m_match.touch.Release();
    }
    bool DefendOrHelp(GameManager& game) {
        const auto canTap = [](const Ref<Button>& button) { return button->IsEnabled() && button->Host()->IsActive(); };
        const ActionButtons::ButtonWidgets& buttons = game.PanelIngameUI()->buttons;
        if (std::exchange(m_wasHit, false) && canTap(buttons.m_shieldObject) && Random01() < m_skill.shieldChance) {
            m_match.Run(m_skill.reactionSeconds);
            HoldButton(buttons.m_shieldObject->Host(), 1.5f);
            return true;
        }
        for (const PanelIngameProfile::ButtonHelp& help : PanelIngameProfile::Instance().btnHelps)
            if (help.button->IsActive() && Random01() < m_skill.helpChance) {
                HoldButton(help.button, 3.4f);
                return true;
            }
        const Ref<Button>& dodgeButton = Random01() < 0.5f ? buttons.m_dodgeObjectL : buttons.m_dodgeObjectR;
        if (m_match.world->clock.now < m_nextDodgeTime || !canTap(dodgeButton)) return false;
        if (m_nextDodgeTime > 0) m_match.touch.Tap(dodgeButton->Host());
        m_nextDodgeTime = m_match.world->clock.now + m_skill.dodgePauseSeconds * (0.5f + Random01());
        return true;
    }
    bool TakeFirstWeapon(GameManager& game) {  // returns true if it has changed from another weapon to the first one
        using enum CommonDefine::eCombatType;
        if (game.m_weapon->CombatType() == WEAPON_1 || !game.hands.m_weaponSystem->IsPossible(WEAPON_1)) return false;
        if (game.m_weapon->state() != Weapon::State::IDLE) return false;
        const BtnEquip& button = game.PanelIngameUI()->buttons.m_buttons[size_t(WEAPON_1)];
        if (!button.root->IsActive() || !m_match.touch.Tap(button.button)) return false;
        m_match.Run(0.5f);
        return true;
    }

    // Keeps the same enemy until it dies or is protected. If it has raised its shield, sometimes chooses another one.
    Ref<NetworkPlayer> ChooseEnemy(const GameManager& game) {
        std::vector<Ref<NetworkPlayer>> targets;
        for (const Ref<NetworkPlayer>& enemy : game.EnemyList)
            if (!enemy->IsDeath && !enemy->IsInvincibility()) targets.push_back(enemy);
        if (targets.empty()) return {};
        if (!std::ranges::count(targets, m_enemy) || (m_enemy->IsShield && Random01() < 0.5f)) {
            m_enemy = targets[size_t(Random01() * 0.999f * float(targets.size()))];
            m_match.Run(m_skill.turnSeconds);
        }
        return m_enemy;
    }

    float HoldSeconds(const Weapon& weapon) {
        const auto type = CommonDefine::eWeaponType(weapon.ID());
        if (type == CommonDefine::eWeaponType::PHOTONCANNON) return CHARGE_SECONDS;
        const bool isMelee = weapon.Row()->WeaponType == int(EWeaponType::Melee);
        if (isMelee || CommonDefine::FiresWhileHeld(weapon.ID())) return HOLD_SECONDS;
        return m_skill.aimSeconds * (0.8f + 0.4f * Random01());
    }
    void Shoot(GameManager& game, const NetworkPlayer& enemy) {
        constexpr float STEP_SECONDS = 0.1f;
        const float yaw = AimError(), pitch = AimError() * 0.6f, holdSeconds = HoldSeconds(*game.m_weapon);
        const auto delaySteps = size_t(std::lround(m_skill.reactionSeconds / STEP_SECONDS)) + 1;
        std::deque<Vector3> enemyPositions;  // recent positions of the enemy
        m_match.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        const auto isReloading = [&] { return !game.m_weapon || game.m_weapon->state() == Weapon::State::RELOAD; };
        for (float time = 0; time < holdSeconds && !enemy.IsDeath && !game.Player->IsDeath; time += STEP_SECONDS) {
            if (time > 1 && holdSeconds == HOLD_SECONDS && CommonDefine::FiresWhileHeld(game.m_weapon->ID()) &&
                isReloading())
                break;
            enemyPositions.push_back(enemy._position());
            if (enemyPositions.size() > delaySteps) enemyPositions.pop_front();
            const Vector3 speed = (enemyPositions.back() - enemyPositions.front()) /
                                  (STEP_SECONDS * float(std::max<size_t>(enemyPositions.size(), 2) - 1));
            LookNear(enemyPositions.front() + speed * (m_skill.aimAhead * (m_skill.reactionSeconds + FLIGHT_SECONDS)),
                     yaw, pitch);
            m_match.Run(STEP_SECONDS);
        }
        shots += game.m_weapon && game.m_weapon->state() == Weapon::State::SHOOTWAIT && !game.Player->IsDeath;
        m_match.touch.Release();
        m_match.Run(m_skill.shotPauseSeconds * (0.5f + Random01()) + 0.05f);
    }
    static void LookNear(Vector3 place, float yaw, float pitch) {  // `yaw` and `pitch` in degrees
        constexpr float CHEST_HEIGHT = 18, DEG_TO_RAD = 0.01745f;
        CameraManager& cameraManager = CameraManager::Instance();
        const Vector3 offset = Utility::Y(place - cameraManager.CamTrans()->Position(), 0);
        const Vector3 sideOffset = Vector3(-offset.z, 0, offset.x) * (yaw * DEG_TO_RAD);
        cameraManager.StopInputCoroutine();  // otherwise the last touch would turn the view back
        cameraManager.LookAtPos(place + sideOffset + Vector3(0, CHEST_HEIGHT + length(offset) * pitch * DEG_TO_RAD, 0));
    }

    UndrawnMatch& m_match;
    const Skill m_skill;
    std::mt19937 m_random;
    Ref<NetworkPlayer> m_enemy;
    bool m_wasHit = false;
    double m_nextDodgeTime = 0;
};
