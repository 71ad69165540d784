// A vehicle: its model, how it drives, what happens to it. The lobby shows it with no battle around.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/battle/player/base_object.h"
#include "game/refdata/common_enums.h"
#include "physics/physics.h"
#include "render/render.h"

class GameManager;
class LandManager;
class NetworkPlayer;
namespace NORQ::ReferenceTable {
struct CRefVehicle;
struct CRefVehicleLVup;
}  // namespace NORQ::ReferenceTable

struct VehicleParts {
    enum class VehicleType { Car, Bike, Dino, Heli };
    struct PartsData {
        Ref<Renderer> Mesh;
        std::string Sound;  // of the part when it breaks, in the bundle of the vehicle's kind
        FIELDS(Mesh, Sound)
    };
    VehicleType VcType = VehicleType::Car;
    Ref<Material> Mtrl;  // shared by all parts
    PartsData TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield, Rocker;
    FIELDS(VcType, Mtrl, TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield,
           Rocker)
};
NAMES(VehicleParts::VehicleType, Car, Bike, Dino, Heli)

struct QueltoVehicle {
    enum class EType { SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE };
};
NAMES(QueltoVehicle::EType, SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE)

class VehicleObject : public BaseObject {
public:
    // What moves the vehicle. A higher level is never interrupted by a lower one.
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
    struct EffectTransform {
        QueltoVehicle::EType eType{};
        Vector3 position, scale{1, 1, 1};
        FIELDS(eType, position, scale)
    };
    VehicleParts m_vehicleParts;
    Ref<ClipPlayer> MotionOrigin, Motion;
    std::vector<Ref<Renderer>> allRendererList, DamageRenderer;
    std::vector<Ref<Collider>> allColliderList;
    Ref<Object> UnShieldPosition, TireFront, TireBack;
    std::vector<Ref<Object>> Seats;  // for an enemy, for the own side
    Ref<AudioClip> AudioEngine, AudioEngineAbnormal;
    std::vector<EffectTransform> m_listEffectTransform;
    FIELDS(m_vehicleParts, MotionOrigin, Motion, allRendererList, DamageRenderer, allColliderList, UnShieldPosition,
           TireFront, TireBack, Seats, AudioEngine, AudioEngineAbnormal, m_listEffectTransform)

    Ref<NetworkPlayer> Player;
    Ref<Object> Shield, ShieldPosition;
    Ref<AudioSource> AudioSourceMove, AudioSourceEngineRev;
    std::string AreaName;  // its lane
    int AreaID = 0;
    eLevel MoveLevel{};
    bool IsSync = false, IgnoreDodge = false, IsExplosion = false;

    void Init(NetworkPlayer& player, const NORQ::ReferenceTable::CRefVehicle* row,
              const NORQ::ReferenceTable::CRefVehicleLVup* level);
    void SetManager(Ref<GameManager> battle, Ref<LandManager> land, Ref<Object> camera);
    void SetDefaultObjects();
    void SetMoveLogic(const std::string& lane, int id);
    void SetPos(Vector3 at);
    void SetBillboard(bool axisY, bool axisXYZ);
    void Play(Vector3 at);
    void StopMove();
    void ClearMoveLevel();
    void Reset();

    // Modes. One that is refused, since a higher level is at work or the vehicle is a wreck, changes nothing and calls
    // nobody.
    void PlayMove(float waitSeconds);
    void PlayMoveAiming();
    void PlayFixed();
    void PlayMoveShield(int type, Vector3 direction);
    void PlayMoveTo(float seconds, Vector3 to, bool immediate, std::function<void()> done);
    void PlayMoveDodge(Vector3 other, float speed);
    void PlayMoveHitDeodge(std::function<void()> done);
    void PlayMoveNet(Vector3 to, float gauge, int16_t state);
    void PlayMoveDragging(Ref<NetworkPlayer> by, float seconds, std::function<void()> done);
    void PlayMoveRush(Ref<NetworkPlayer> at);
    void PlayMoveKnockback(Vector3 direction, float distance, float moveSeconds, float waitSeconds,
                           std::function<void()> done);
    float PlayMoveImmediateAvoid(float area, float speed, int16_t side);  // how long it takes; 0: refused

    void BreakParts(CommonDefine::eDamageParts part);
    void PlayIdle();
    void PlayDamage();
    void PlayHitMotion();
    void PlayDying();
    void PlayDeathVehicle(bool isEscape);
    void PlayDeathEffect();
    void EffectExplosion(bool isCoin, bool isVehicle);
    void PlayRegenEffect(bool on);
    void EquipShield(bool on);

    bool IsParts(const Ref<Object>& one) const;
    Ref<Collider> FindCollider(const std::string& name) const;
    const NORQ::ReferenceTable::CRefVehicle* RefVehicle() const { return m_row; }
    float RushSpeed() const;
    float CalcMoveTime(Vector3 to, float speed) const;  // seconds
    CommonDefine::eMapMaterialDustEffect CurMaterialDustEffect() const;

    void SetSeat(CommonDefine::Team team, const Ref<Object>& rider);
    void PlayOutgameIdle();
    void RepositionOutgame(std::function<void(VehicleObject&)> then);  // centred, at the end of the frame
    void MaterialOptimize();                                           // all parts share one material of their own

protected:
    void OnAwake() override;

private:
    std::function<void(float seconds)> m_onMovement;  // the mode at work, with its state
    struct Place {
        Vector3 last{0, 0, 0}, now{0, 0, 300}, next{0, 0, 0}, normal{0, 1, 0};
    } m_place;
    const NORQ::ReferenceTable::CRefVehicle* m_row = nullptr;
    const NORQ::ReferenceTable::CRefVehicleLVup* m_level = nullptr;
};
