// A vehicle: its model, driving, damage and effects. The lobby shows it without a battle.
//
// It moves its parent, the player's object. One mode at a time is active. While `IsSync` is set, the local player's
// vehicle reports its position, and others follow the positions from the server. A clip animates its destruction.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/battle/player/base_object.h"
#include "game/battle/vehicle/model/mode.h"
#include "game/battle/vehicle/move_lerp.h"
#include "game/battle/vehicle/vehicle_parts.h"
#include "game/net/protocol/enums.h"
#include "game/presentation/sound/sound_loop.h"
#include "game/refdata/common_enums.h"
#include "physics/physics.h"
#include "render/render.h"

class AreaObject;
class GameManager;
class LandManager;
class NetworkPlayer;
class ParticleSystem;
class VehicleMoveArea;
class VehicleShaderControl;
namespace NORQ::ReferenceTable {
struct CRefVehicle;
struct CRefVehicleLVup;
}  // namespace NORQ::ReferenceTable

struct QueltoVehicle {
    enum class EType { SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE };
};
NAMES(QueltoVehicle::EType, SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE)

class VehicleObject : public BaseObject {
public:
    // Levels of the modes that move the vehicle. Most functions that start a mode do nothing while a higher level is
    // active. DriveOn may replace it with a lower one.
    enum class eLevel {
        None,
        Move,
        Dodge,
        Aiming,
        Fixed,
        MoveTo,
        Rush,
        ImmediateAvoid,
        Dragging,
        Knockback,
        Tanker,
        Network,
        Count
    };
    using eGround = CommonDefine::eMapMaterialDustEffect;
    using OnDone = std::function<void()>;
    struct EffectTransform {
        QueltoVehicle::EType eType{};
        Vector3 position, scale{1, 1, 1};
        FIELDS(eType, position, scale)
    };

    // -- set in the template
    VehicleParts m_vehicleParts;
    Ref<ClipPlayer> MotionOrigin, Motion;  // MotionOrigin shakes the vehicle after a hit; Motion plays the other clips
    std::vector<Ref<Renderer>> allRendererList, DamageRenderer;
    std::vector<Ref<Collider>> allColliderList;
    std::vector<Ref<Object>> DeathHideList;  // hidden on a wreck
    Ref<Object> UnShieldPosition, TireFront, TireBack, ShadowVehicle;
    Ref<AreaObject> AreaBox;
    std::vector<Ref<Object>> Seats;  // the rider's places: [1] for the local player's team during the fight, else [0]
    Ref<AudioClip> AudioEngine, AudioEngineAbnormal;
    std::vector<EffectTransform> m_listEffectTransform;  // the places of effects, by kind
    float m_combatDefSpeed = 3, offsetY = 3;             // speed while the shield is raised; height above the ground
    float m_sendInterval = 0.2f;                         // seconds between two reports
    int DmgEffectCount = 1;
    float DmgEffectLifeTime = 0.06f;
    bool IsSync = false;  // synchronizes the vehicle's position with other devices through the server
    FIELDS(m_vehicleParts, MotionOrigin, Motion, allRendererList, DamageRenderer, allColliderList, DeathHideList,
           UnShieldPosition, TireFront, TireBack, ShadowVehicle, AreaBox, Seats, AudioEngine, AudioEngineAbnormal,
           m_listEffectTransform, m_combatDefSpeed, offsetY, m_sendInterval, DmgEffectCount, DmgEffectLifeTime, IsSync)
    OPERATIONS(OnDeathGround)

    // -- state
    Ref<NetworkPlayer> Player;
    Ref<Object> Shield, ShieldPosition;
    Ref<AudioSource> AudioSourceMove, AudioSourceEngineRev;
    std::string AreaName;  // name of the vehicle's lane
    int AreaID = 0;
    eLevel MoveLevel{};
    bool IgnoreDodge = false, IsExplosion = false;  // IsExplosion: a wreck, or left by its driver

    // -- setup
    void Init(NetworkPlayer& player, const NORQ::ReferenceTable::CRefVehicle* row,
              const NORQ::ReferenceTable::CRefVehicleLVup* level);
    void SetManager(Ref<GameManager> battle, Ref<LandManager> land, Ref<Object> camera);
    void SetID(int64_t id) { ID = id; }
    void SetDefaultObjects();
    void SetMoveLogic(const std::string& lane, int id);
    void SetMoveLogicInfo(int id);
    void SetTestPlay(const Ref<Object>& root);  // drives `root` instead of a player's object
    void Play(Vector3 at);
    void Reset();
    void PlayMovement() { m_isMovementEnabled = true; }
    void TutorialMeleeMovement();  // called in addition to the normal update, doubles a rush's speed

    // -- position
    void SetPos(Vector3 at);
    using AllAxes = Flag<struct AllAxesTag>;
    static constexpr AllAxes ALL_AXES = true;
    // Keeps turning the vehicle to the camera, around the vertical axis or around all axes, until SetBillboard(false).
    void SetBillboard(bool aroundVertical, AllAxes aroundAllAxes = false);
    void UpdateHeight(AtOnce immediate = false);
    float GetHeight() const;
    void UpdateMapMaterial();
    void SetMapMaterial(eGround kind);
    void ClearMapMaterial() { m_curDustEffectState = eGround::NONE; }
    eGround CurMaterialDustEffect() const { return m_curDustEffectState; }
    Vector3 CurrPos() const { return m_currPos; }
    Vector3 NewPos() const { return m_newPos; }         // where it is heading
    Vector3 ClampDistance(Vector3 to) const;            // limits `to` to the lane's current far edge
    Vector3 ClampMaxDistance(Vector3 to) const;         // the same for the far edge's place 120 s before the end
    float CalcMoveTime(Vector3 to, float speed) const;  // seconds
    float Width() const { return m_width; }
    bool OverlapsWith(const VehicleObject& other) const;  // their footprints overlap

    // Selects the mode that fits the player's state. Call this, not a particular mode, when a stun, a shot or a forced
    // movement has ended. The vehicle stays where it is during another stun, and returns to its lane if it was moved
    // out of it. Modes that end by themselves are not interrupted, except that a stun ends an evasion (eLevel::Dodge).
    void DriveOn();

    // -- modes. Most are refused while a higher level is active, and for wrecks. Then `onDone` isn't called.
    void PlayMove(float waitSeconds = 0);
    void PlayMoveAiming();
    void PlayFixed();
    void PlayMoveShield(int type, Vector3 direction);
    static constexpr AtOnce IF_ALLOWED = false;
    void PlayMoveTo(float seconds, Vector3 to, AtOnce immediate, OnDone onDone = {});  // immediate: never refused
    void PlayMoveDodge(Vector3 other, float speed);
    void PlayMoveHitDeodge(OnDone onDone);  // a side step after a hit
    bool IsDodgePossible() const;
    void PlayMoveNet(Vector3 to, float gauge, int16_t state);
    void PlayMoveDragging(Ref<NetworkPlayer> puller, float seconds, OnDone onDone);
    void PlayMoveRush(Ref<NetworkPlayer> target);
    void PlayMoveKnockback(Vector3 direction, float distance, float moveSeconds, float waitSeconds, OnDone onDone);
    // Dodges, to the left if `side` is 1. Returns the duration in seconds, or 0 if the dodge is refused.
    float PlayMoveImmediateAvoid(float stepLength, float speed, int16_t side);
    void PlayMoveTanker();
    void StopMove();  // keeps MoveLevel
    void ClearMoveLevel();
    void SetInterval(bool isAbnormalCondition = false);  // true: sends the position to the server more often
    void CalaculateClampLine(Vector3 direction);
    MoveLerp& Movement() { return m_moveLerp; }
    int IMoveLevel() const { return int(MoveLevel); }

    // -- damage
    void BreakParts(CommonDefine::eDamageParts part);
    void PlayPunture(bool isFront);
    void PlayIdle();
    std::string IdleName() const;
    void PlayDamage();
    void StopDamageRender();
    void SetDamageRenders(int value);
    void PlayHitMotion();
    void PlayExplosionJump();
    void PlayDying();
    using DriverEscaped = Flag<struct DriverEscapedTag>;
    static constexpr DriverEscaped DRIVER_ESCAPED = true;  // the driver has left the vehicle and continues on foot
    void PlayDeathVehicle(DriverEscaped hasEscaped = false);
    void OnDeathGround();  // called when the wreck lands, normally by its death clip
    bool CallDeathGround() const { return m_isWreckFalling; }  // the wreck has not landed yet
    void ExplosionSettings();
    void PlayDeathEffect();
    void StopDeathEffect();
    using WithCoins = Flag<struct WithCoinsTag>;
    static constexpr WithCoins NO_COINS = false;
    using WithParticles = Flag<struct WithParticlesTag>;
    static constexpr WithParticles WITH_PARTICLES = true;
    void EffectExplosion(WithCoins withCoins, WithParticles withParticles = false);
    bool IsParts(const Ref<Object>& object) const;
    Ref<Collider> FindCollider(const std::string& name) const;

    // -- looks and sounds
    void PlaySuperPower();
    void StopSuperPower() { StopShaderControl(); }
    void HitTomatoEffect();
    void HitOilEffect();
    void StopShaderControl();
    using SuperPowerOverlay = Flag<struct SuperPowerOverlayTag>;
    static constexpr SuperPowerOverlay SUPER_POWER_OVERLAY = true, DIRT_OVERLAY = false;
    void SetShaderControl(SuperPowerOverlay isSuperPower);
    float GetCutOffValue() const;
    using AbnormalEngine = Flag<struct AbnormalEngineTag>;
    static constexpr AbnormalEngine ABNORMAL_ENGINE = true;
    void PlayEngineSound(AbnormalEngine isAbnormal = false);
    void StopEngineSound();
    void PlayEngineRevUpDown(bool isRevvingUp);
    void PlayMapMaterial();
    void StopMapMaterial();
    void ActiveAllParticles(bool isActive);
    void PlayDodgeEffect(bool toTheRight);
    void ActiveEffectBurning(bool isActive);
    void ClearStatus() { ActiveEffectBurning(false); }
    void EquipShield(bool on);
    void ActiveShieldEffect(bool isActive);
    void PlayHitShieldEffect();
    void PlayRegenEffect(bool on);
    void PlayUnbeatable(bool on);
    void SetAlpha(float alpha);
    void FadeEffects() const;  // makes those around the vehicle, such as a shield's glow, as opaque as the player
    void ActiveAllRenderer(bool isActive);
    void ActiveAllCollider(bool isActive);
    const EffectTransform* GetEffectTransform(QueltoVehicle::EType kind) const;
    using RotatePosition = Flag<struct RotatePositionTag>;
    static constexpr RotatePosition ROTATE_POSITION = true;  // the effect's rotation also applies to its position
    void SetEffectTransform(const Ref<Object>& effect, QueltoVehicle::EType kind,
                            RotatePosition rotatesPosition = false) const;
    void ClearEffectTransform() { m_listEffectTransform.clear(); }

    // -- properties
    const NORQ::ReferenceTable::CRefVehicle* RefVehicle() const { return m_refVehicle; }
    int32_t AssetID() const;
    bool IsEnemy() const { return AreaName.find("enemy") != std::string::npos; }
    float RushSpeed() const;

    // -- seats and display
    void SetSeat(CommonDefine::Team team, const Ref<Object>& rider);
    void SetSeat(int seat, const Ref<Object>& rider);
    void InitSeat(const Ref<Object>& rider) { SetSeat(0, rider); }
    void PlayOutgameIdle();
    void RepositionOutgame(std::function<void(VehicleObject&)> then);  // sets x from the model's bounds, calls `then`
    void MaterialOptimize();                                           // gives the vehicle a material of its own

protected:
    void OnAwake() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    enum class EBillboard { None, Upright, All };
    struct MapMaterialDustEffect {  // the dust of the wheels, and its sound
        eGround type = eGround::NONE;
        Ref<Object> root;
        SoundLoop sound;
        Ref<ParticleSystem> parSteamMobile;
    };

    // -- each frame
    void UpdateMovement();
    void SendPosition();
    void FollowServerPosition();
    void TurnToCamera();
    bool IsLocal() const;  // the local player's vehicle
    bool IsRemoteSynced() const { return IsSync && !IsLocal(); }
    Ref<VehicleMoveArea> Lane() const;

    // -- modes
    bool TryEnterLevel(eLevel level);
    void ForceEnterLevel(eLevel level);  // never refused
    void TweenTo(Vector3 to, float seconds, float waitSeconds, OnDone onDone);
    void StepAside(Vector3 to, OnDone onDone);
    float RandomSpeed() const;
    int32_t StatValue(EEquipStat stat) const;
    float ActualRushSpeed() const;
    void EndForcedMove(const OnDone& onDone);
    void ReturnToLane();
    Vector3 CameraDirection() const;  // horizontal

    // -- damage and looks
    void BreakTire(bool isFront);
    void PlayThenIdle(const std::string& clip, const std::string& idleClip);
    void SetGlow(bool on);
    Routine CoDamage();
    Routine CoDeathEffect();
    Routine CoRemoveEffectBurning();
    Routine CoPlayHitShield();
    void HideBurningEffect();
    void CreateGroundDust();
    void HideDust();
    Ref<Object> EffectParent() const;
    void PlayPooledEffect(Ref<Object> effect, QueltoVehicle::EType kind) const;
    void FadeEffect(const Ref<Object>& effect) const;
    Ref<Object> TakeEffect(std::string_view pool, const Ref<Object>& parent, QueltoVehicle::EType kind) const;
    void ShowPooledEffect(Ref<Object>& effect, std::string_view pool, QueltoVehicle::EType kind, bool isActive);

    const NORQ::ReferenceTable::CRefVehicle* m_refVehicle = nullptr;
    const NORQ::ReferenceTable::CRefVehicleLVup* m_refVehicleLVup = nullptr;
    Ref<GameManager> m_gameManager;
    Ref<LandManager> m_landManager;
    Ref<Object> m_camTrans, m_trans;  // m_trans: the player's object, which the vehicle moves and turns

    Vector3 m_lastPos, m_currPos{0, 0, 300}, m_newPos, m_landNormal{0, 1, 0};
    Ref<Object> m_transMapMaterial;  // the ground below
    Quaternion m_rotation{1, 0, 0, 0};
    Vector3 m_billboardEuler;
    EBillboard m_billboard = EBillboard::None;
    float m_sendTimer = 0, m_width = 0;
    bool m_isReportDue = false;  // the next movement must be reported at once
    bool m_isMovementEnabled = false, m_isLive = false;

    Quelto::Vehicle::Mode m_onMovement;  // the active mode; empty if only m_moveLerp moves the vehicle
    MoveLerp m_moveLerp;
    bool m_modeEndsByItself = false;
    bool m_aimsAfterSideStep = false;       // reset by DriveOn
    std::optional<float> m_wayBackSeconds;  // set by rushes and pulls: seconds to return to the lane, 0 for rush speed
    Vector3 m_combatDirection;              // view direction with a raised shield; the vehicle moves the opposite way
    Vector3 m_pointA, m_pointB;             // the line along which it drives while its rider aims

    bool m_isWreckFalling = false;
    SoundLoop m_engineSound;
    eGround m_curDustEffectState = eGround::NONE;
    std::optional<MapMaterialDustEffect> m_mapMaterialDustEffect;
    Ref<VehicleShaderControl> m_shaderControl;
    Ref<Object> EffectDying, EffectTireFrontPuncture, EffectTireBackPuncture;
    Ref<Object> m_burningEffect, m_shieldEffect, m_regenEffect, m_unbeatableEffect;  // from the pool while shown
    Ref<ClipPlayer> EffectHitShield;
};
