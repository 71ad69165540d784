// Visual effects and sounds of hits, explosions, healing and rebirths.
#pragma once
#include <vector>

#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/common_enums.h"
#include "world/object.h"

class AudioClip;
class AudioSource;
class GameManager;
class HarpoonChain;
class Material;
class NetworkPlayer;
class ShockCloud;
class VampireChain;
class Weaken;

// Works as a base class of GameManager, not as an object of its own. Me() leads back to the
// battle, which runs the delayed effects as its routines and supplies the players and the display.
// Methods that return a Ref can return null, for example for an empty template, so callers have to
// test the result.
class HitEffects : public ConcernOf<GameManager, HitEffects> {
public:
    // Hits on vehicles, bodies and heads and both vehicle explosion effects use their template
    // only as a switch and for its name, which is also the name of the pool. Renaming such a
    // template therefore needs the same change to its pool. The templates passed to ShowAt or
    // ShowOnScreen are copied directly.
    struct Effects {  // templates; battles reuse copies of those in Battle/Pools. An empty one switches its effect off.
        // vehicles
        Ref<Object> m_effectHitCar, m_effectExplosionCar, m_effectExplosionCarParticle, m_effectBreakCarPart,
            m_breakCarPart;
        // Shown together at the same point, each after its own view test, so an empty entry
        // doesn't stop the others.
        std::vector<Ref<Object>> m_effectBreakParts;
        // riders and their equipment
        Ref<Object> m_effectHitMan, m_effectHitHead, m_effectHitShield, m_effectBreakShield, m_effectSoulHit,
            m_effectBloodSuck, m_effectExclamationMark, m_effectStunStar;
        // explosions and splashes
        Ref<Object> m_effectExplosion, m_effectExplosionFirebomb, m_effectExplosionPoison, m_effectExplosionPoisonDot,
            m_effectHitFire, m_effectHitPhoton, m_effectHitOil, m_effectLandHitOil, m_effectHitTomato,
            m_effectLandHitTomato, m_effectFireworkSpark, m_effectFireworkFail;
        // in front of the local player's camera
        Ref<Object> m_effectHitMe, m_effectHitCarMe, m_effectPuchVehicleMe;
        // The position in the list is the ID, so removing an entry would shift the IDs behind it.
        // To switch one effect off, leave its entry empty.
        std::vector<Ref<Object>> m_effectWeaponPrivate;  // by a weapon's HitEffectID
        // effects that move or act on their own
        Ref<Object> m_effectHitChain, m_effectHitBloodStraw, m_effectShockCloud, m_objectWeaken, m_objectFireworkBullet;
        // Shown and hidden itself instead of being copied, so a new call has to stop the previous
        // routine.
        Ref<Object> m_effectCoin;  // an object of the scene that is shown while coins fly
        Ref<AudioClip> m_audioHeal, m_audioRebirth, m_thunder;
        // Repeats the members declared above, so a change to one list needs the same change in the
        // other.
        FIELDS(m_effectHitCar, m_effectExplosionCar, m_effectExplosionCarParticle, m_effectBreakCarPart, m_breakCarPart,
               m_effectBreakParts, m_effectHitMan, m_effectHitHead, m_effectHitShield, m_effectBreakShield,
               m_effectSoulHit, m_effectBloodSuck, m_effectExclamationMark, m_effectStunStar, m_effectExplosion,
               m_effectExplosionFirebomb, m_effectExplosionPoison, m_effectExplosionPoisonDot, m_effectHitFire,
               m_effectHitPhoton, m_effectHitOil, m_effectLandHitOil, m_effectHitTomato, m_effectLandHitTomato,
               m_effectFireworkSpark, m_effectFireworkFail, m_effectHitMe, m_effectHitCarMe, m_effectPuchVehicleMe,
               m_effectWeaponPrivate, m_effectHitChain, m_effectHitBloodStraw, m_effectShockCloud, m_objectWeaken,
               m_objectFireworkBullet, m_effectCoin, m_audioHeal, m_audioRebirth, m_thunder)
    } effects;
    // CreateWeaken neither adds to this list nor changes WeakenCount, so that is up to the code
    // that uses the copy.
    std::vector<Ref<Weaken>> WeakenList;  // time bombs, also hidden ones
    int64_t WeakenCount = 0;

    void EffectHitCar(Vector3 at);
    void EffectExpolsionCar(Vector3 at, bool withParticle, bool withCoin);
    void EffectBreakCarPart(const Ref<Object>& part, const Ref<Material>& material);
    void EffectBreakParts(Vector3 at);

    void EffectHitMan(Vector3 at);
    void EffectHitHead(const Ref<Object>& parent);
    void EffectHitArmor(Vector3 at);
    void EffectBreakArmor(Vector3 at);
    void EffectHitShield(Vector3 at);
    void EffectBreakShield(Vector3 at);
    void EffectHitSoul(Vector3 at);
    void EffectHitBloodSuck(Vector3 at);
    void EffectExclamationMark(const Ref<Object>& target);
    Ref<Object> EffectStunStar(const Ref<Object>& target);

    void EffectExplosion(Vector3 at);
    void EffectExpolsionFirebomb(Vector3 at);
    void EffectExpolsionPoison(Vector3 at);
    Ref<Object> EffectExpolsionPoisonDot();
    Ref<Object> EffectHitFire(Vector3 at);
    void EffectHitPhoton(Vector3 at, Vector3 scale);
    void EffectHitOil(Vector3 at);
    void EffectHitLandOil(Vector3 at);
    void EffectHitTomato(Vector3 at);
    void EffectHitLandTomato(Vector3 at);
    void EffectFireworkSpark(Vector3 at);
    void EffectFireworkFail(Vector3 at);
    // Null if the hit is out of view: then there is neither dust nor sound.
    Ref<Object> EffectHitLand(Vector3 at, CommonDefine::eMapMaterialDustEffect ground);

    void EffectHitMe();
    void EffectHitCarMe();
    void EffectHItMePunch();
    void EffectWeaponPrivate(int32_t index);

    // Null if the template is empty, the target has no character or the copy lacks the component.
    Ref<HarpoonChain> EffectHitChain(NetworkPlayer& firer, NetworkPlayer& target);
    Ref<VampireChain> EffectHitBloodStraw(NetworkPlayer& firer, NetworkPlayer& target);
    Ref<ShockCloud> EffectShockCloud();
    Ref<Object> CreateWeaken();
    Ref<Object> CreateFireworkBullet();
    void PlayEffectCoin_1st(bool on);

    // Shows a confirmed hit. Ignores the local player's hits on others.
    void PlayEffectAndSound(const CPData_NotifyDamageInfo& data);
    void PlayAudio(const Ref<AudioClip>& clip, float volume);
    void PlayAudio(const std::vector<Ref<AudioClip>>& clips, float volume);  // plays a random clip
    void PlayAudioHeal();
    void StopAudioHeal();
    void PlayAudioRebirth();
    void PlayAudioThunder();

private:
    // Takes the template for its name alone, which must be that of a pool.
    void ShowDelayed(const Ref<Object>& original, Vector3 at);
    void ShowHitOnLocalPlayer(NetworkPlayer& me, const CPData_NotifyDamageInfo& data, EEquipType hitItemType);
    void DodgeAfterHit(NetworkPlayer& me);

    Ref<AudioSource> m_newestLandSource;  // plays the newest audible impact on the ground
};
