#include "game/battle/hit_effects.h"

Ref<Object> HitEffects::EffectHitLand(Vector3, CommonDefine::eMapMaterialDustEffect) { return {}; }
void HitEffects::EffectHitCar(Vector3) {}
void HitEffects::EffectHitMan(Vector3) {}
void HitEffects::EffectHitHead(const Ref<Object>&) {}
void HitEffects::EffectHitPhoton(Vector3, Vector3) {}
void HitEffects::EffectHitLandTomato(Vector3) {}
void HitEffects::EffectHitLandOil(Vector3) {}
void HitEffects::EffectHitOil(Vector3) {}
void HitEffects::EffectFireworkFail(Vector3) {}
void HitEffects::EffectFireworkSpark(Vector3) {}
void HitEffects::EffectExpolsionFirebomb(Vector3) {}
Ref<HarpoonChain> HitEffects::EffectHitChain(NetworkPlayer&, NetworkPlayer&) { return {}; }
Ref<VampireChain> HitEffects::EffectHitBloodStraw(NetworkPlayer&, NetworkPlayer&) { return {}; }
Ref<ShockCloud> HitEffects::EffectShockCloud() { return {}; }
Ref<Object> HitEffects::CreateWeaken() { return {}; }
Ref<Object> HitEffects::CreateFireworkBullet() { return {}; }
void HitEffects::PlayEffectAndSound(const CPData_NotifyDamageInfo&) {}
void HitEffects::PlayAudioHeal() {}
void HitEffects::StopAudioHeal() {}
void HitEffects::PlayAudioRebirth() {}
