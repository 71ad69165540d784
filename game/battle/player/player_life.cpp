/*
 * Takes a player through a battle: fighting, fleeing on foot, dying, returning and the end of the
 * match. ChangeState guards m_state, while IsDeath and IsRunning limit which changes it accepts,
 * so NetDead sets IsDeath before entering DIED and Respawn clears it before going back to IDLE.
 * Escape, death and rebirth each do the common work and then branch: the local player gets camera,
 * arm and display changes, others get what can be seen from outside. EffectKillDeath runs on the
 * victim and handles score, messages and coins.
 */
#include "game/battle/player/player_life.h"

#include <utility>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/follow_object.h"
#include "game/battle/display/panel_death.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/common_define.h"
#include "game/screens/prefab_manager.h"

using CommonDefine::eCombatType;
using CommonDefine::eDebuff;
using CommonDefine::eState;
using CommonDefine::eWeaponType;
using CommonDefine::Team;
using Animation = CharacterObject::EAnimation;

// A vehicle already marked as exploded gets the death effect instead of the full PlayDeathVehicle.
// CoConpulsionDeath reads IsExplosion before calling this, so that it knows the condition
// beforehand.
static void ShowWreck(VehicleObject& vehicle) {
    if (vehicle.IsExplosion)
        vehicle.PlayDeathEffect();
    else
        vehicle.PlayDeathVehicle();
}

// -- state

bool PlayerLife::ChangeState(eState to) {
    // The dead accept no state but DIED, so IsDeath must be cleared before a player can become
    // IDLE again. False means refused; asking for the current state counts as success.
    if (IsDeath && to != eState::DIED) return false;
    // A player who is being pulled or is on foot can't begin a rush.
    if (to == eState::RUSH && (m_state == eState::PULL || IsRunning)) return false;
    const eState previousState = std::exchange(m_state, to);
    // Nothing was left, so the clean-up below must not run.
    if (previousState == to) return true;
    if (previousState == eState::RUSH) Me().RushTarget = {};
    const bool hadLeftLane = previousState == eState::RUSH || previousState == eState::PULL;
    // Runs whichever state comes next, so ending a rush by death also sends the vehicle on. Other
    // players' vehicles are not steered here.
    if (hadLeftLane && Me().IsMy() && Me().Vehicle) Me().Vehicle->DriveOn();
    return true;
}

void PlayerLife::EndState(eState state) {
    // Ends a state just if it is still the current one. If a pull has already replaced a rush,
    // EndState(RUSH) leaves the pull alone.
    if (m_state == state) ChangeState(eState::IDLE);
}

// The killer's taunt (CELEMONY) ends as soon as the rider plays another animation.
void PlayerLife::StepTaunt() {
    // A missing rider ends the taunt too. So does a taunt without gestures, which PlayCelemony
    // begins when the shield is up.
    if (m_state == eState::CELEMONY && !(Me().Character && Me().Character->IsCelebrating())) ChangeState(eState::IDLE);
}

// -- escape on foot

void PlayerLife::NetEscape() {
    if (IsRunning) return;
    // Leaving the rush also clears its target. From the moment IsRunning is set below, ChangeState
    // refuses new rushes.
    EndState(eState::RUSH);
    Me().RemoveWeakenObject();
    Me().RemoveShield();
    Me().RemoveStun();
    const bool isLocalPlayer = Me().IsMy();
    if (const Ref<VehicleObject> vehicle = Me().Vehicle) {
        if (!Me().IsEnemy()) Me().LeftSeat();
        vehicle->PlayDying();
        vehicle->ClearStatus();
        if (isLocalPlayer) vehicle->PlayFixed();
        vehicle->PlayDeathVehicle(VehicleObject::DRIVER_ESCAPED);
        vehicle->EffectExplosion(isLocalPlayer, VehicleObject::WITH_PARTICLES);
    }
    // Set after the vehicle has been dealt with. The flag also makes a repeated message return at
    // the top, and it lasts until NetDead or Respawn clears it.
    IsRunning = IsEffectCoinDrop = true;
    if (isLocalPlayer) OnLocalEscape();
    // The helmet must break first: its effect is placed at the armour, which PlayBreak_Armor
    // deletes.
    Me().PlayBreak_Helmet();
    Me().PlayBreak_Armor();
    EscapeOnFoot();
}

void PlayerLife::OnLocalEscape() {
    constexpr float SHAKE_FREQUENCY = 1000, SHAKE_SECONDS = 1;
    if (const Ref<PanelIngameNotify> notices = PanelIngameNotify::Instance_noneCreate()) notices->EmergencyEscape();
    if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) display->ActiveDodgeButton(false);
    GameManager& battle = GameManager::Instance();
    battle.CheckAndChangeWeapon(0);  // the player may be drawing a weapon that can't be used on foot
    CameraManager& camera = CameraManager::Instance();
    camera.ScreenEffects(CommonDefine::eScreenEffect::NONE);
    // The camera now follows the player's own object, since the escape goes on without the
    // vehicle. ReturnToFirstPerson clears this target.
    camera.SetFollowTarget(Me().Host());
    if (camera.ShakeObject) {
        camera.ShakeObject->Stop();
        // The shaking loops through the whole run. OnLocalDeath stops it, and so does
        // ReturnToFirstPerson if the death was missed. The arm's running animation ends in the
        // same two places.
        camera.ShakeObject->Play(SHAKE_FREQUENCY, SHAKE_SECONDS, LOOPING);
    }
    if (const Ref<Arm> arm = battle.hands.m_arm) arm->PlayRunning(true);
}

void PlayerLife::EscapeOnFoot() {
    const Ref<CharacterObject> rider = Me().Character;
    if (!rider) return;
    // Takes the rider out of the vehicle's hierarchy, so that he no longer moves with the wreck.
    // Respawn puts him back through SetSeat.
    rider->Host()->SetParent(Me().Host());
    // The ray starts 100 units above the player, so ground that lies higher than the player is
    // found too. If nothing is hit, the rider stays where he is.
    if (const auto ground = LandManager::Instance().RayHitPos(Me()._position() + Vector3(0, 100, 0)))
        rider->_position(ground->point);
    rider->PlayEscape();
    const Callback<> beginRunning(&Me(), [this] {
        Me().Character->ClearCallback();
        Me().Character->SetRun(true);
        if (Me().Vehicle && Me().Vehicle->CallDeathGround()) Me().Vehicle->OnDeathGround();
    });
    // Attached to both outcomes: if the escape animation can't be played, the rider still starts
    // to run instead of standing still.
    rider->OnPlayEnd = rider->OnPlayEndFailed = beginRunning;
}

// -- death

void PlayerLife::NetDead() {
    // A second death message for the same life would count and show the death again.
    if (IsDeath) return;
    // From here on, ChangeState lets nothing but DIED through, so none of the clean-up below can
    // bring the player back to another state.
    IsDeath = true;
    IsRunning = false;
    ChangeState(eState::DIED);
    // ChangeState clears the target just when it leaves RUSH; this covers a target left over in
    // any other state.
    Me().RushTarget = {};
    // The rider may be hidden, and the death animation has to be seen.
    if (Me().Character) Me().Character->SetActive(true);
    RemoveProjectiles();
    Me().RemoveShield();
    Me().EndStatusOnDeath();
    Me().RemoveAllWeakens();
    if (const Ref<Weapon> heldWeapon = Me().CurrWeapon()) heldWeapon->RemoveEffects();
    GameManager& battle = GameManager::Instance();
    battle.EndSuperPower(Me());
    // No wreck is shown for the local player at this point. EffectKillDeath hands that death to
    // DeathUSER_Camera.
    if (Me().IsMy()) {
        OnLocalDeath();
    } else {
        if (const Ref<VehicleObject> vehicle = Me().Vehicle) ShowWreck(*vehicle);
        if (Me().Character) Me().Character->PlayDeath();
    }
    if (Me().IsEnemy())
        battle.DeathNPC(Me());
    else
        battle.DeathUSER(Me());
    // A killer who dies while taunting falls silent. The clip is then forgotten, so the next death
    // doesn't stop it again.
    if (m_clipDieProvoke) AudioManager::Instance().StopAudioClip(m_clipDieProvoke, AudioType::Voice);
    m_clipDieProvoke = {};
    if (Me().SoundControl) Me().SoundControl->Death();
}

void PlayerLife::OnLocalDeath() {
    if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) display->HideDisplaysOnDeath();
    CameraManager& camera = CameraManager::Instance();
    if (camera.ShakeObject) camera.ShakeObject->Stop();
    camera.StopInputCoroutine();
    camera.WipeScreen();
    if (const Ref<Arm> arm = GameManager::Instance().hands.m_arm) arm->PlayRunning(false);
    if (Me().Vehicle) Me().Vehicle->SetBillboard(true);
    // These are the hits this player has stacked on others, so the bonus from
    // GetWeaponEffectAddDamage has to be built up anew. The entries stay in place with a count of
    // 0.
    for (auto& [weapon, hits] : Me().Stack) hits = 0;
}

// -- rebirth

void PlayerLife::NetRespawn() {
    // Detaches the player first, so that the position read below isn't tied to some other object's
    // movement.
    Me().Host()->SetParent({});
    Me().SetActive(true);
    Vector3 at = Me()._position();
    if (const Ref<VehicleObject> vehicle = Me().Vehicle) {
        vehicle->StopDeathEffect();
        at = vehicle->NewPos();
        if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(vehicle->AreaName)) {
            const Vector3 far = lane->GetFarPosition3D(0.5f);
            // Keeps the vehicle's sideways place and takes height and depth from the lane. NewPos
            // (4, 0, 10) with a far point of (1, 2, 30) gives (4, 2, 30). Without a lane, NewPos
            // is used as it is.
            at = {at.x, far.y, far.z};
        }
        vehicle->SetPos(at);
        vehicle->UpdateHeight(AT_ONCE);
    }
    // Must come before Respawn: it reads IsDeath to decide whether to fade out the death screen,
    // and Respawn clears that flag.
    if (Me().IsMy()) ReturnToFirstPerson(at);
    Respawn(at);
}

void PlayerLife::ReturnToFirstPerson(Vector3 at) {
    // After an outage, the player may not have seen the death that ended an escape.
    if (const Ref<PanelIngameNotify> notices = PanelIngameNotify::Instance_noneCreate()) notices->EndEmergencyEscape();
    if (const Ref<Arm> arm = GameManager::Instance().hands.m_arm) arm->PlayRunning(false);
    const Ref<PanelDeath> deathScreen = PrefabManager::Get<PanelDeath>();
    if (deathScreen && IsDeath) deathScreen->FadeOut();  // after an outage, living players respawn, too
    if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) {
        display->ShowMe(false, &Me());
        display->EnableRifleUI(false);  // until the player holds a weapon again
    }
    CameraManager& camera = CameraManager::Instance();
    camera.StopShake();
    camera.StopInputCoroutine();
    // Gives up the object followed during an escape, then places the camera at the point of
    // rebirth.
    camera.SetFollowTarget({});
    camera.SetFollowPostion(at, Vector3(0));
    camera.ResetRotation();
    // The change of view ends later, by which time the player may be gone, hence the Ref and the
    // test. The player's own model is hidden before the first-person arm appears.
    GameManager::Instance().ThirdToFirst(Me().Host(), 1, Team::USER, [self = Ref<NetworkPlayer>(&Me())] {
        if (!self) return;
        self->ActiveAllRenderer(false);
        GameManager::Instance().ShowArm(true);
        GameManager::Instance().ReloadAllWeapons();
        if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) display->Refresh();
    });
}

void PlayerLife::Respawn(Vector3 at) {
    // These may remain after an outage, see PlayRespawnSounds.
    Me().RemoveShield();
    Me().RemoveAllWeakens();
    GameManager::Instance().EndPulls(Me());
    const Ref<VehicleObject> vehicle = Me().Vehicle;
    const Ref<CharacterObject> rider = Me().Character;
    // Remembers the old value and clears the flag in one step. This must precede ChangeState,
    // which would refuse IDLE to a dead player. The sounds and the end of damage reductions depend
    // on the remembered value.
    const bool wasDead = std::exchange(IsDeath, false);
    IsRunning = IsKillShown = false;
    ChangeState(eState::IDLE);
    Me().RushTarget = {};
    if (rider) rider->Reset();
    if (vehicle) vehicle->Reset();
    // The player starts again with the equipment he already had. The badge is set up afterwards,
    // so it shows the renewed values.
    Me().Init(Me().EquipInfos);
    if (const Ref<UIIngameProfile> badge = Me().UiProfile()) badge->Init(&Me());
    if (Me().IsMy())
        OnLocalRespawn(at);
    else
        OnRemoteRespawn(at);
    if (wasDead) PlayRespawnSounds();

    // Brings back what PlayBreak_Helmet, PlayBreak_Armor and a broken shield took away.
    if (Me().m_equipHelmet) Me().m_equipHelmet->Refresh();
    if (Me().m_equipArmor) Me().m_equipArmor->Refresh();
    if (Me().m_weaponShield) Me().m_weaponShield->Refresh();
    Me().PrepareParts();  // players who died before the local player began the fight were never ready
    Me().SetInvincibility(true, NetworkPlayer::FROM_REBIRTH);
    if (rider) {
        // After an escape the rider stands in the world, detached from the vehicle. His transform
        // is reset before SetSeat puts him back in place.
        Utility::Reset(rider->Host());
        rider->SetRun(false);
        // PlayBreak_Helmet had uncovered the hair; the helmet is back, so it is hidden again.
        rider->ShowHair(false);
        if (vehicle) vehicle->SetSeat(Me().Team, rider->Host());
    }
    if (vehicle) {
        vehicle->IsSync = true;
        vehicle->DriveOn();
    }
    Me().Stack[eWeaponType::MJOLLNIR] = 0;
    Me().HelpList.clear();
    // Living players who respawn after an outage keep the reductions that are still running.
    if (wasDead) Me().EndDamageReductions();
    if (Me().SoundControl) Me().SoundControl->Respawn();
}

// Shared by local and remote rebirth. Players without a vehicle are skipped, and the vehicle
// starts with its shield down.
static void PlaceVehicle(const Ref<VehicleObject>& vehicle, Vector3 at) {
    if (!vehicle) return;
    vehicle->StopShaderControl();
    vehicle->Play(at);
    vehicle->EquipShield(false);
    vehicle->ActiveShieldEffect(false);
}

void PlayerLife::OnRemoteRespawn(Vector3 at) {
    RemoveProjectiles();
    const Ref<PanelIngameProfile> profiles = PlayerScene::ProfilePanel();
    if (profiles && Me().IsEnemy())
        profiles->EnemyRegen(Me().ID);
    else if (profiles)
        profiles->TeamRegen(Me().ID);
    PlaceVehicle(Me().Vehicle, at);
    // On for other players, whose vehicles are seen from outside; OnLocalRespawn turns it off for
    // the local one.
    if (Me().Vehicle) Me().Vehicle->SetBillboard(true);
    if (Me().Character) Me().Character->ActiveDebuff(eDebuff::NONE);
    Me().UpdateAlpha();  // also shows the shield again, which may have been hidden with the wreck
}

void PlayerLife::OnLocalRespawn(Vector3 at) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::BattleInGame);
    if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) {
        display->SetActiveKillLog(true);
        display->ActiveHPWarning(false);
        // An escape switched the button off. It returns just if the dodge display is enabled in
        // general.
        if (CommonDefine::IsDodgeUIOnOff()) {
            display->ActiveDodgeButton(true);
            display->EnabledDodge(true);
        }
    }
    CameraManager& camera = CameraManager::Instance();
    camera.ActiveCollider(true);
    GameManager::Instance().StopKillCam();
    if (const Ref<PanelIngameProfile> profiles = PlayerScene::ProfilePanel()) {
        profiles->TeamRegen(Me().ID);
        profiles->ClearKiller();
    }
    Me()._rotation(AxisAngle({0, 1, 0}, 180));
    if (const Ref<CharacterObject> rider = Me().Character) {
        rider->SetAnimation(Animation::ShootIdle);
        // In first person, the camera takes the place of the rider's head. The model's colliders
        // and renderers are switched off along with it.
        rider->HeadObject = camera.CamTrans();
        rider->ActiveAllCollider(false);
    }
    PlaceVehicle(Me().Vehicle, at);
    if (Me().Vehicle) {
        Me().Vehicle->ActiveAllCollider(false);
        Me().Vehicle->SetBillboard(false);
    }
    Me().ActiveAllRenderer(false);
    // The next kill counts as the first of a series again and gets the plain voice in ShowOwnKill.
    GameManager::Instance().ComboKillCount = 0;
}

// Only called for players who were dead: after an outage, the server lets all players respawn.
void PlayerLife::PlayRespawnSounds() {
    // The local player's sounds play through the scene, those of others through their own
    // SoundControl.
    if (Me().IsMy()) {
        PlayerScene::PlayVoice("VOX_REGEN");
        PlayerScene::PlayEffect("CHAR_REGEN");
    } else if (Me().SoundControl) {
        Me().SoundControl->PlayCharacterVoice("VOX_REGEN_NPC");
        Me().SoundControl->PlayVehicleEffect("CHAR_REGEN");
    }
}

// -- kills

void PlayerLife::EffectKillDeath(int64_t killerID, const std::vector<int64_t>& assistPIDs) {
    GameManager& battle = GameManager::Instance();
    const Ref<PanelIngame> display = PlayerScene::BattleDisplay();
    const int64_t localPID = AccountManager::Instance().PID();
    if (display) display->AddKill(Me().Team);
    if (const Ref<UIIngameProfile> badge = Me().UiProfile()) badge->Death();
    battle.SetKillDeathCount(Me().Team, Me().ID, killerID);
    // Read before anything below can blow up the vehicle, since it decides whether there is still
    // an explosion to show.
    const bool hasExploded = Me().Vehicle && Me().Vehicle->IsExplosion;
    // The local player's own death ends here: the killer's badge is marked and the camera takes
    // over. The messages and the explosion below are for the deaths of others.
    if (Me().IsMy()) {
        const Ref<NetworkPlayer> killerPlayer = battle.FindPlayer(killerID);
        if (const Ref<UIIngameProfile> badge = killerPlayer ? killerPlayer->UiProfile() : Ref<UIIngameProfile>())
            badge->SetKiller(true);
        constexpr GameManager::WithCameraFlight WITH_CAMERA_FLIGHT = true;  // the camera flies out of the player's head
        return battle.DeathUSER_Camera(Me(), killerID, WITH_CAMERA_FLIGHT, hasExploded);
    }
    bool hasCoin = false;
    if (killerID == localPID) {
        hasCoin = ShowOwnKill();
    } else if (std::ranges::count(assistPIDs, localPID) > 0) {
        if (display) display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Assist);
        const bool hasSuperPower = battle.IsSuperPower;
        AudioMixerManager::Instance().PlayAudioClip(
            AudioClipManager::Get(hasSuperPower ? "VOX_KILL_ASSIST_SP" : "VOX_KILL_ASSIST"), AudioType::Effect,
            hasSuperPower ? AudioMixerType::Superpower : AudioMixerType::Background);
    }
    if (Me().Team == Team::TEAM) {
        if (display) display->AddDeathMessage(Me().ID);
        if (const Ref<PanelIngameProfile> profiles = PlayerScene::ProfilePanel()) profiles->TeamDeath(Me().ID);
    }
    // Coins fly just for the local player's own kill. The particles are left out if the vehicle
    // blew up earlier, such as during an escape.
    if (Me().Vehicle) Me().Vehicle->EffectExplosion(hasCoin, !hasExploded);
}

// Returns true if the kill yields a coin. A vehicle that exploded before has none left.
bool PlayerLife::ShowOwnKill() {
    GameManager& battle = GameManager::Instance();
    const bool hasSuperPower = battle.IsSuperPower;
    const AudioMixerType mixerType = hasSuperPower ? AudioMixerType::Superpower : AudioMixerType::Background;
    Ref<AudioClip> voice = AudioClipManager::Get(hasSuperPower ? "VOX_KILL_SP" : "VOX_KILL");
    const Ref<PanelIngame> display = PlayerScene::BattleDisplay();
    // While the message for the kill leader is showing, the kill message and the combo voice are
    // left out, and the plain voice plays.
    if (!display || !display->IsPlayKillLeader()) {
        if (display) display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Kill);
        // The count does not include this kill yet. The first kill keeps the plain voice, the
        // second has count 1 and takes clip 0, the third takes clip 1. If the bank's maximum is 3,
        // a count of 5 is held at 3 and takes clip 2.
        if (battle.ComboKillCount > 0) {
            constexpr const char* comboBank = "VOX_COMBO_KILL";
            voice = hasSuperPower
                        ? AudioClipManager::GetOverlap("VOX_COMBO_KILL_SP")
                        : AudioClipManager::GetOverlap(
                              comboBank, std::min(battle.ComboKillCount, AudioClipManager::GetMaxIndex(comboBank)) - 1);
        }
    }
    // Must follow the choice of voice above, which relies on the count of earlier kills.
    ++battle.GameKillCount;
    ++battle.ComboKillCount;
    AudioMixerManager::Instance().PlayAudioClip(voice, AudioType::Voice, mixerType);
    if (Me().IsEnemy()) PlayerScene::PlayEffect("CROWD_LAST_HIT");
    if (!Me().Vehicle || Me().Vehicle->IsExplosion) return false;
    battle.SetActiveVehicleCoin(true, Me().Host(), AccountManager::Instance().PID());
    return true;
}

// -- the end of the match

void PlayerLife::ConpulsionDeath(bool withCoins, float delaySeconds) {
    // Shows a death at the end of the match to players who are still alive. The routine plays
    // wreck, animation and sound itself but sets neither IsDeath nor m_state.
    if (!IsDeath) Me().Start("CoConpulsionDeath", CoConpulsionDeath(withCoins, delaySeconds));
}

Routine PlayerLife::CoConpulsionDeath(bool withCoins, float delaySeconds) {
    co_await Seconds(delaySeconds);
    Me().RemoveAllWeakens();
    if (const Ref<VehicleObject> vehicle = Me().Vehicle) {
        // Read before ShowWreck, which may change it; otherwise the first explosion could lose its
        // particles.
        const bool hasExploded = vehicle->IsExplosion;
        ShowWreck(*vehicle);
        vehicle->EffectExplosion(withCoins, !hasExploded);
    }
    if (Me().Character) Me().Character->PlayDeath();
    if (Me().SoundControl) Me().SoundControl->Death();
    // A short pause separates the explosion from the coin.
    co_await Seconds(0.1f);
    if (withCoins && Me().IsEnemy())
        GameManager::Instance().SetActiveVehicleCoin(true, Me().Host(), AccountManager::Instance().PID());
}

void PlayerLife::GameFinish(bool isWin) {
    // Has no effect on dead players, whose state stays DIED. For the others it also ends a rush,
    // pull or taunt.
    ChangeState(eState::IDLE);
    const bool isLocalPlayer = Me().IsMy();
    Me().StopAll();
    Me().RemoveStun();
    Me().RemoveShockCloud();
    Me().RemoveAllWeakens();
    Me().EquipShield(false);  // the player may still hold it up
    Me().Alpha = 1;
    Me().UpdateAlpha();
    if (const Type* fade = Type::Find("FadeBetweenAnB"))  // this component would make the player transparent again
        if (const Ref<Component> component = Me().Host()->First(*fade)) component->Destroy();
    if (const Ref<Weapon> heldWeapon = Me().CurrWeapon()) {
        if (isLocalPlayer) heldWeapon->Cancel();
        heldWeapon->HoldTimer = 0;  // the end of a stream of fire would end the rider's cheering
        heldWeapon->StopSuperPower();
    }
    Me().HideWeapons();
    if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) {
        display->EnableRifleUI(false);
        display->ActiveDodgeButton(false);
    }
    const Ref<VehicleObject> vehicle = Me().Vehicle;
    const bool hasExploded = vehicle && vehicle->IsExplosion;
    if (vehicle) {
        vehicle->IsSync = false;
        if (vehicle->Motion) vehicle->Motion->Stop();
        vehicle->ClearStatus();
        vehicle->ActiveShieldEffect(false);
        vehicle->PlayRegenEffect(false);
        vehicle->PlayUnbeatable(false);
        vehicle->StopSuperPower();
        // An exploded vehicle is made invisible, as its rider now stands without it. An intact one
        // is shown in full, and its rider leaves the seat.
        vehicle->SetAlpha(hasExploded ? 0 : 1);
        if (hasExploded) {
            vehicle->ExplosionSettings();
        } else {
            vehicle->ActiveAllRenderer(true);
            Me().LeftSeat();
            vehicle->PlayIdle();
        }
    }
    if (isLocalPlayer) {
        // In first person, the local player's model was hidden. The final scene shows the players
        // from outside, so it has to be visible again.
        Me().ActiveRenderer_Equip(true);
        CameraManager::Instance().ActiveInvincibilityEffect(false);
    }
    if (const Ref<CharacterObject> rider = Me().Character) {
        rider->ActiveAllRenderer(true);
        rider->SetScreenDirection();
        rider->Reset();
        // Riders whose vehicle has exploded are put on foot, the others are not.
        rider->SetRun(hasExploded);
        rider->StopSuperPower();
        rider->ActiveDebuff(eDebuff::NONE);
        // Waits until the rider's animation begins instead of setting it at once. Winners cheer
        // and then go idle; losers get the stun animation with nothing queued after it.
        rider->OnPlayStart = {&Me(), [rider, isWin] {
                                  rider->SetAnimation(isWin ? Animation::Win : Animation::Stun);
                                  if (isWin) rider->SetAnimationNext(Animation::Idle);
                              }};
    }
    RemoveProjectiles();
}

void PlayerLife::PlayCelemony() {
    // Refused for the dead. Otherwise the voice is heard even if the gestures below are skipped,
    // and the clip is kept so that NetDead can cut it off.
    if (!ChangeState(eState::CELEMONY)) return;
    m_clipDieProvoke = AudioClipManager::Get("VOX_DIE_PROVOKE");
    AudioManager::Instance().PlayAudioClip(m_clipDieProvoke, AudioType::Voice);
    const Ref<CharacterObject> rider = Me().Character;
    if (!rider || Me().IsShield) return;  // the taunt's gestures would push the weapon through the shield
    rider->SetScreenDirection();
    rider->PlayCelemony();
    rider->SetAnimationNext(Animation::Idle);
}

void PlayerLife::RemoveProjectiles() {
    // Gathers the projectiles first and destroys them afterwards, so the list of children doesn't
    // change while it is being walked.
    std::vector<Ref<Projectile>> stuckShots = Me().Host()->AllBelow<Projectile>();
    if (const Ref<FollowObject> cameraBox = Me().IsMy() ? CameraManager::Instance().followObject : Ref<FollowObject>())
        for (int i = 0; i < cameraBox->Host()->Count(); ++i)  // the box receives hits on the local player
            stuckShots.push_back(cameraBox->Host()->Child(i)->Get<Projectile>());
    // The camera's box may also hold children that are not projectiles; these were added as null.
    for (const Ref<Projectile>& projectile : stuckShots)
        if (projectile) projectile->Host()->Destroy();
}

void PlayerLife::PlayVoxCharacter(std::string_view bank, int32_t index) {
    if (Me().SoundControl) Me().SoundControl->PlayCharacterVoice(bank, index);
}
