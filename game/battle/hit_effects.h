// What is seen and heard of a hit.
#pragma once
#include <vector>

#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/common_enums.h"
#include "world/object.h"

class AudioClip;
class GameManager;
class HarpoonChain;
class NetworkPlayer;
class ShockCloud;
class VampireChain;
class Weaken;

class HitEffects : public ConcernOf<GameManager, HitEffects> {
public:
    struct Effects {  // templates; an empty one switches its effect off
        Ref<Object> m_effectHitCar, m_effectHitMan, m_effectHitHead, m_effectHitPhoton, m_effectHitLandTomato,
            m_effectHitLandOil, m_effectHitOil, m_effectFireworkFail, m_effectFireworkSpark, m_effectExpolsionFirebomb,
            m_effectHitChain, m_effectHitBloodStraw, m_effectShockCloud, m_objectWeaken, m_objectFireworkBullet,
            m_breakCarPart, m_effectExplosionCar, m_effectExplosionCarParticle, m_effectBreakCarPart,
            m_effectPuchVehicleMe, m_effectCoin;
        std::vector<Ref<Object>> m_effectWeaponPrivate;  // by the HitEffectID of weapons
        FIELDS(m_effectHitCar, m_effectHitMan, m_effectHitHead, m_effectHitPhoton, m_effectHitLandTomato,
               m_effectHitLandOil, m_effectHitOil, m_effectFireworkFail, m_effectFireworkSpark,
               m_effectExpolsionFirebomb, m_effectHitChain, m_effectHitBloodStraw, m_effectShockCloud, m_objectWeaken,
               m_objectFireworkBullet, m_breakCarPart, m_effectExplosionCar, m_effectExplosionCarParticle,
               m_effectBreakCarPart, m_effectPuchVehicleMe, m_effectCoin, m_effectWeaponPrivate)
    } effects;
    std::vector<Ref<Weaken>> WeakenList;  // every mark that was placed
    int64_t WeakenCount = 0;

    Ref<Object> EffectHitLand(Vector3 at, CommonDefine::eMapMaterialDustEffect ground);
    void EffectHitCar(Vector3 at);
    void EffectHitMan(Vector3 at);
    void EffectHitHead(const Ref<Object>& parent);
    void EffectHitPhoton(Vector3 at, Vector3 scale);
    void EffectHitLandTomato(Vector3 at);
    void EffectHitLandOil(Vector3 at);
    void EffectHitOil(Vector3 at);
    void EffectFireworkFail(Vector3 at);
    void EffectFireworkSpark(Vector3 at);
    void EffectExpolsionFirebomb(Vector3 at);
    Ref<HarpoonChain> EffectHitChain(NetworkPlayer& puller, NetworkPlayer& pulled);
    Ref<VampireChain> EffectHitBloodStraw(NetworkPlayer& attacker, NetworkPlayer& victim);
    Ref<ShockCloud> EffectShockCloud();
    Ref<Object> CreateWeaken();
    Ref<Object> CreateFireworkBullet();
    void PlayEffectAndSound(const CPData_NotifyDamageInfo& data);
    void PlayAudioHeal();
    void StopAudioHeal();
    void PlayAudioRebirth();
};
