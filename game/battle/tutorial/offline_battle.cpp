/*
 * Leads through a battle that needs no server: it creates both teams locally, flies the camera
 * around the player, then arms the player and stages opponents and hits for the lessons. `SetUp`
 * has to come first and `CreateTeams` next, because `CreatePlayer` and `BeginFight` wait on the
 * two routines started there. `CreatePlayer` finds the player and opens the intro, and `FlyIntro`
 * moves the camera bit by bit while `m_isIntro` is set. `BeginFight` ends the flight and sets
 * `m_isReady` once the weapons are there.
 */
#include "game/battle/tutorial/offline_battle.h"

#include <algorithm>

#include "core/flag.h"
#include "core/random.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/rules/geometry.h"
#include "game/screens/open_popup.h"
#include "ui/widget.h"
#include "world/world.h"

using CommonDefine::eCombatType;
using Animation = CharacterObject::EAnimation;

static constexpr float LONGEST_WAIT = 30;  // seconds after which the intro stops waiting for the weapons to load
static constexpr float ENEMY_DRIVE_SECONDS = 3;

static GameManager& Battle() { return GameManager::Instance(); }
static CameraManager& MainCamera() { return CameraManager::Instance(); }
static PanelIngameProfile& ProfilePanel() { return PanelIngameProfile::Instance(); }
static Ref<PanelIngameIntro> IntroScreen() { return PrefabManager::Get<PanelIngameIntro>(); }

// -- the arena

void OfflineBattle::SetUp() {
    QueltoNetwork::Instance().PlayerList.clear();  // otherwise the last match's players would be created here
    BackGroundManager& background = BackGroundManager::Instance();
    background.Start(background.CreateGround(0));
    background.CreateBGM();
    UIPopupPanelManager::Instance().Init();
    // `BeginFight` times its start by this sum, so it must be set before that routine runs.
    IntroDuration = IntroDuration0to1 + IntroDuration1to2 + IntroDuration2to3;
    if (OpenPopupSilently<PanelIngameIntro>()) {
        IntroScreen()->HideList();
        IntroScreen()->ReadyCinema();
    }
    ProfilePanel().ShowPID(false);
    // The camera waits above the start, where it doesn't show players that are still being created.
    if (PlayerPosition) MainCamera().followObject->_position(Utility::Y(PlayerPosition->Position(), IntroPos0.y));
}

void OfflineBattle::CreateTeams() {
    // The handles are kept so that waiting code can tell a team that is still loading from one
    // that won't come.
    m_teamRoutine = Battle().Start(Battle().CreateTeam(ASYNC));
    m_enemiesRoutine = Battle().Start(Battle().CreateEnemy(ASYNC, GameManager::FOR_LESSON));
}

static Ref<NetworkPlayer> FirstOf(const std::vector<Ref<NetworkPlayer>>& players) {
    return players.empty() ? Ref<NetworkPlayer>() : players.front();
}

Routine OfflineBattle::CreatePlayer() {
    // Polls until the first player is in the list. The second condition ends the wait if the
    // routine finishes without one.
    co_await Until([this] { return FirstOf(Battle().TeamList) || !m_teamRoutine.IsRunning(); });
    player = FirstOf(Battle().TeamList);
    if (!player) co_return;
    if (PlayerPosition) player->Vehicle->SetPos(PlayerPosition->Position());
    AudioClipManager::Key("VOX_INTRO").PlayEffect();
    IntroTimer = 0;
    IntroOffset = IntroPos0;
    // Lets go of the follow target, so that `FlyIntro` can place the camera until `EndFlight`
    // attaches it again.
    MainCamera().SetFollowTarget({});
    MainCamera().followObject->_position(player->_position() + IntroOffset);
    m_isIntro = true;
    IntroScreen()->PlayCinemaOn();
    player->GameIntro();
}

// -- camera flight in the intro

void OfflineBattle::FlyIntro(float seconds) {
    constexpr int32_t FLIGHT_TO_FACE = 1, INTRO_OVER = 3;
    // Does nothing before `CreatePlayer` has opened the intro or after the third flight. The check
    // of the phase also keeps the array indexes below in range.
    if (!player || !m_isIntro || IntroPhase >= INTRO_OVER) return;
    // Flight n leads from point n to point n + 1, so four points make three flights.
    const Vector3 points[] = {IntroPos0, IntroPos1, IntroPos2, IntroPos3};
    const Curve* const curves[] = {&IntroCurve0to1, &IntroCurve1to2, &IntroCurve2to3};
    const float durations[] = {IntroDuration0to1, IntroDuration1to2, IntroDuration2to3};
    const int32_t phase = IntroPhase;
    // The flag lets the animation start once and not on each call during this flight.
    if (phase == FLIGHT_TO_FACE && player->Character && !player->Character->TutorialIntro) {
        player->Character->SetAnimation(Animation::Win);
        player->Character->TutorialIntro = true;
    }
    const float duration = durations[phase];
    // The timer runs from 0 to 1 whatever the duration. A flight of 2 seconds adds 0.5 per second.
    // The floor of 0.1 limits a flight to 10 seconds, so one of 20 seconds, at 0.05, is sped up to
    // 10. A duration of 0 finishes at once and avoids the division.
    IntroTimer = duration > 0 ? IntroTimer + std::max(1 / duration, 0.1f) * seconds : 1;
    const float rate = std::clamp(curves[phase]->At(std::min(IntroTimer, 1.f)), 0.f, 1.f);
    IntroOffset = Lerp(points[phase], points[phase + 1], rate);
    if (IntroTimer >= 1) {
        IntroTimer = 0;
        ++IntroPhase;
    }
    MainCamera().followObject->_position(player->_position() + IntroOffset);
}

void OfflineBattle::EndFlight() {
    m_isIntro = false;
    if (player->Character) player->Character->TutorialIntro = false;
    player->Ready();
    player->Vehicle->SetBillboard(false);
    MainCamera().followObject->_position(player->_position());
    MainCamera().SetFollowTarget(player->Host());
}

// -- start of the fight

bool OfflineBattle::HasEnemies(int32_t count) const {
    const std::vector<Ref<NetworkPlayer>>& enemies = Battle().EnemyList;
    return int32_t(enemies.size()) >= count &&
           std::all_of(enemies.begin(), enemies.begin() + count, [](const auto& enemy) { return bool(enemy); });
}

static bool AreWeaponsLoaded() {
    return Battle().IsWeaponLoaded(0) && Battle().IsWeaponLoaded(1) && Battle().IsWeaponLoaded(2);
}

Routine OfflineBattle::BeginFight(int32_t enemyCount) {
    if (!player) co_return;
    // Prepares the fight before the flights are over. With flights of 6 seconds in total it waits
    // 4, and with the 1.5 seconds below `EndFlight` comes after 5.5 at the earliest.
    co_await Seconds(IntroDuration - 2);
    co_await Until([=, this] { return HasEnemies(enemyCount) || !m_enemiesRoutine.IsRunning(); });
    if (!HasEnemies(enemyCount)) co_return;
    if (ProfilePanel().userProfile) ProfilePanel().userProfile->SetHPBarActive(false);
    ProfilePanel().CreateEnemy();
    IntroScreen()->PlayCinema(PanelIngameIntro::HIDE_BARS);

    const bool hasDummy = !AccountManager::Instance().CompletedTutorial(0);
    // Without the dummy, all of these enemies are hidden for now. With it, just the first one is
    // active.
    for (int32_t i = 0; i < enemyCount; ++i) Battle().EnemyList[size_t(i)]->SetActive(hasDummy && i == 0);
    if (hasDummy) PlaceDummy();
    co_await Seconds(1.5f);
    ProfilePanel().ActiveEnemy(hasDummy);
    constexpr int64_t DUMMY_ID = 1;  // the other enemies have the next ids
    // `CreateEnemy` numbers the enemies from 1, so for 4 enemies this hides the profiles 2, 3 and
    // 4.
    for (int64_t pid = DUMMY_ID + 1; pid <= enemyCount; ++pid) Show(ProfilePanel().GetProfile(pid), false);
    EndFlight();

    const double end = WorldClock().now + LONGEST_WAIT;
    co_await Until([=] { return AreWeaponsLoaded() || WorldClock().now > end; });
    // On a timeout the routine ends here, without taking up a weapon and without setting
    // `m_isReady`.
    if (!AreWeaponsLoaded()) co_return;
    TakeUpWeapon();
    co_await Seconds(2);
    m_isReady = true;
}

void OfflineBattle::PlaceDummy() {
    enemys = Battle().EnemyList[0];
    enemys->Ready();
    if (enemys->Character) enemys->Character->SetAnimation(Animation::ShootIdle);
    VehicleObject& vehicle = *enemys->Vehicle;
    if (EnemysPosition) vehicle.SetPos(EnemysPosition->Position());
    vehicle.StopMove();
    vehicle.PlayFixed();
    // The destination is derived from the current position, so `SetPos` has to come before. Just x
    // changes, to 0.
    vehicle.PlayMoveTo(ENEMY_DRIVE_SECONDS, Utility::X(vehicle._position(), 0), AT_ONCE);
    if (const Ref<UIIngameProfile> badge = ProfilePanel().GetProfile(enemys->ID)) badge->SetHPBarActive(false);
}

void OfflineBattle::TakeUpWeapon() {
    Battle().ChangeCombat(eCombatType::WEAPON_1, {.isMute = true});
    Battle().ShowArm(true);
    IntroScreen()->StopCinema();
    IntroScreen()->Out();
    MainCamera().SetLookAt({});
}

// -- opponents

void OfflineBattle::SetMeleeEnemy(Ref<NetworkPlayer> enemy, Vector3 start, Vector3 destination) {
    enemy->Ready();
    if (enemy->Character) enemy->Character->SetAnimation(Animation::Pull);
    if (const Ref<Weapon> secondWeapon = enemy->m_weaponList[size_t(eCombatType::WEAPON_2)])
        enemy->ChangeWeapon(secondWeapon->ID());
    VehicleObject& vehicle = *enemy->Vehicle;
    vehicle.PlayIdle();
    vehicle.SetPos(start);
    enemy->SetInvincibility(true, NetworkPlayer::FROM_REBIRTH);  // shows the effect of a rebirth
    vehicle.StopMove();
    vehicle.PlayFixed();
    vehicle.PlayMoveTo(ENEMY_DRIVE_SECONDS, destination, AT_ONCE, [enemy] {
        // The enemy may be gone before the drive ends. Otherwise its invincibility lasts until it
        // arrives.
        if (!enemy) return;
        enemy->SetInvincibility(false, NetworkPlayer::FROM_REBIRTH);
        enemy->Vehicle->PlayFixed();
    });
}

void OfflineBattle::KillEnemy(NetworkPlayer& enemy) {
    enemy.Vehicle->PlayDying();
    enemy.Vehicle->PlayDeathVehicle();
    enemy.Vehicle->EffectExplosion(VehicleObject::NO_COINS, VehicleObject::WITH_PARTICLES);
    enemy.Vehicle->StopMove();
    if (enemy.Character) enemy.Character->PlayDeath();
    // Makes `GetTargetPlayer` stop returning this enemy.
    enemy.IsDeath = true;
}

void OfflineBattle::PlayShootSucceeVoice(int32_t index) {
    if (index >= 0 && size_t(index) < shootSucceeVoice.size())
        AudioManager::Instance().PlayAudioClip(shootSucceeVoice[size_t(index)], AudioType::Voice);
}

Ref<NetworkPlayer> OfflineBattle::GetTargetPlayer() const {
    const Ref<Object> camera = MainCamera().CamTrans();
    if (!enemys || enemys->IsDeath || !player || !player->Character || !camera) return {};
    const Vector3 toEnemy = enemys->_position() - player->Character->HeadPosition();
    // The limit shrinks with the distance along z: 30 degrees up to 36, 16.75 at 258 and 3.5 from
    // 480 on.
    const float maxAngle = Lerp(30.f, 3.5f, std::clamp((toEnemy.z - 36) / 444, 0.f, 1.f));  // degrees; wider if near
    return Utility::Angle(toEnemy, camera->Forward()) < maxAngle ? enemys : Ref<NetworkPlayer>();
}

// -- hits on the raised shield, without an attacker

Routine OfflineBattle::DamageToShield() {
    constexpr int32_t HIT_COUNT = 3, FULL_HP = 360, HIT_DAMAGE = 120;
    const Ref<UIIngameProfile> badge = ProfilePanel().userProfile;
    if (!badge || !player) co_return;
    badge->ShowTutorialShieldHPBar(true);
    badge->SetShieldHP(FULL_HP, 1);
    float secondsSinceHit = 0;
    int32_t hitsSoFar = 0;
    for (; !m_isTutorialMeleeStep2Succee && player; co_await NextFrame()) {
        const Ref<Shield> shield = Battle().WeaponShield();
        badge->ShowTutorialShieldHPBar(player->IsShield || (shield && Battle().m_weapon == shield));
        secondsSinceHit += WorldClock().delta;
        if (secondsSinceHit <= 1) continue;
        secondsSinceHit = 0;
        // A hit while the shield is lowered shows its effects but isn't counted, and the hits
        // counted so far stay.
        if (!player->IsShield) {
            if (const Ref<PanelIngame> display = Battle().PanelIngameUI()) display->HitChar(PanelIngame::ON_THE_BODY);
            Battle().EffectHitCarMe();
            AudioManager::Instance().PlayAudioClip(AudioClipManager::Get("HIT_CAR", Random::Int(0, 2)));
            continue;
        }
        ++hitsSoFar;
        // Three hits leave 240, 120 and 0, which fill the bar to 2/3, 1/3 and 0. `HIT_DAMAGE`
        // times `HIT_COUNT` must equal `FULL_HP`, or the number and the bar would disagree.
        const int32_t hpLeft = FULL_HP - HIT_DAMAGE * hitsSoFar;
        badge->SetShieldHP(hpLeft, float(HIT_COUNT - hitsSoFar) / HIT_COUNT, FADING);
        if (shield) shield->Damage();
        player->PlayDamage_Shield(hpLeft);
        if (hitsSoFar < HIT_COUNT) continue;
        // Starts a new round, so the shield breaks again after three more hits, until the step
        // succeeds.
        hitsSoFar = 0;
        player->PlayBreak_Shield();
        badge->ShowTutorialShieldHPBar(false);
        OnShieldBroken();
    }
}
