// The badge of one participant: name, health, and what is being done to him.
#pragma once
#include <functional>

#include "game/battle/player/base_object.h"

// Forward declarations suffice, since both classes appear below only inside Ref.
class NetworkPlayer;
class Weaken;

class UIIngameProfile : public BaseObject {
public:
    void Init(Ref<NetworkPlayer> one, bool isFirst);
    // The amount comes first, then the rate. Integers and floats convert silently, so a swapped
    // pair would compile, and a rate such as 0.5 would become 0 hp.
    void PlayHPBar(int32_t hp, float rate, bool isFade, bool isDanger);
    void SetHPBarActive(bool on);
    void SetShieldHP(int32_t hp, float rate, bool isFade);
    void ShowTutorialShieldHPBar(bool on);
    bool IsPlayingShieldHP() const;
    void BreakShieldIcon();
    void DamageShieldIcon();
    void EnableShieldIcon(bool on);
    void PlayEffectHPBar(int times);
    void PlayEffectShieldBar(int times);
    void PlayShakingHPBar();
    void PlayDamageAnimation(bool isPerson);
    void SetStunGauge(int kind, float value, bool on);  // 0 stun, 1 fetter
    void SetOilGauge(float value, bool on);
    void SetTimeBomb(Ref<Weaken> mark);
    void ShowStun(bool on);
    void ShowEscape(bool on);
    void ShowSpray(bool on);
    void PlayHeadshot();
    void PlayTakeOff(float seconds);
    void PlayHPAcquire();
    // Both callbacks are taken by value, so the badge gets its own copies and the caller's may go
    // away.
    void PlayHelp(Ref<NetworkPlayer> helper, bool isReceiver, std::function<void(float)> update,
                  std::function<void()> done);
    // Two flags of the same type: the role comes first, as in PlayHelp.
    void StopHelp(bool isReceiver, bool immediate);
    void Death();
    void SetKiller(bool on);
    void SetCrown(int count);

protected:
    void OnAwake() override;
};
