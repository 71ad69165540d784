// The badge of a player: name, health, and current effects.
#pragma once
#include <functional>
#include <string>

#include "core/flag.h"
#include "game/battle/display/health_bar.h"
#include "game/battle/player/base_object.h"
#include "render/effects.h"
#include "ui/sprite.h"
#include "world/clip.h"

class NetworkPlayer;
class Weaken;

class UIIngameProfile : public BaseObject {
public:
    Ref<ClipPlayer> DamagedAnimation;
    Maybe<Label> m_labelName;
    Maybe<Sprite> m_spriteNameBG, m_spriteChainCombo;
    Ref<Object> m_killer;        // shown while this player is dead, but not for enemies
    Ref<Object> m_objectKiller;  // shown if the player has killed the local player
    Ref<Object> m_objectCrown, m_objectMe, m_objectHeadshot;
    Ref<Label> m_labelTakeOff;
    Ref<Object> m_hpIcon;  // hidden while the shield's icon is shown
    Ref<Slider> m_hpBar, m_hpDamagedBar;
    Ref<Label> m_hpText;
    Ref<ClipPlayer> m_shieldIconAnim;
    Ref<Slider> m_shieldHpBar;
    Ref<Label> m_shildText;
    Ref<Object> stateStun, stateEscape, stateSpray, objectKillShot;
    Maybe<Label> labelYour, labelKillDeath;
    Ref<Object> m_stunGaugeObject;
    Maybe<Label> m_stunText;
    Ref<Slider> m_stunGauge;
    Ref<Object> m_stunGaugeBG, m_oilObject;
    Ref<Slider> m_oilGauge;
    Ref<Object> HelpAcquireEffect;
    Ref<ParticleSystem> PtcsHelpAcquireEffect;
    Ref<Object> objHelpTeamGauge;
    Maybe<Label> labelHelpTeam;
    Ref<Slider> sliderHelpTeamBar;
    Ref<Object> TimeBombObject;
    Ref<Slider> TimeBombBar;
    Ref<Object> Crown;
    Maybe<Label> LabelCrown;
    Maybe<Sprite> sprCrownBG;
    Color colorCrownA, colorCrownB;  // for the local player's team; for the enemies
    Ref<Object> body;                // contains all visible parts of a floating badge
    FIELDS(DamagedAnimation, m_labelName, m_spriteNameBG, m_spriteChainCombo, m_killer, m_objectKiller, m_objectCrown,
           m_objectMe, m_objectHeadshot, m_labelTakeOff, m_hpIcon, m_hpBar, m_hpDamagedBar, m_hpText, m_shieldIconAnim,
           m_shieldHpBar, m_shildText, stateStun, stateEscape, stateSpray, objectKillShot, labelYour, labelKillDeath,
           m_stunGaugeObject, m_stunText, m_stunGauge, m_stunGaugeBG, m_oilObject, m_oilGauge, HelpAcquireEffect,
           PtcsHelpAcquireEffect, objHelpTeamGauge, labelHelpTeam, sliderHelpTeamBar, TimeBombObject, TimeBombBar,
           Crown, LabelCrown, sprCrownBG, colorCrownA, colorCrownB, body)

    // -- the player and the name
    void Init(Ref<NetworkPlayer> player, bool isFirstCall = false);  // called again after each respawn
    void Refresh();                                                  // hides the bars and the stun gauge
    void Death();
    void SetName(const std::string& name, Color color);
    void SetNameMarkup(const std::string& text, Color color);  // `text` may contain colour codes
    std::string Name() const { return m_labelName->text; }
    CommonDefine::Team Team() const { return m_team; }
    bool IsDeath() const { return m_isDeath; }
    Ref<Object> Target() const { return m_target; }  // the head over which the badge floats; null for a fixed position
    void SetTarget(Ref<Object> target) { m_target = target; }
    void EndIntro() {}
    void ActiveOutLine(bool isOutlined);
    void ActiveNameBG(bool) {}
    void Hide(bool isHidden);
    // Moves the visible parts up within some frames, or down if `height` is negative; design units.
    void Raise(float height, float maxHeight);
    void Recede(float amount);  // from 0 to 1: small and pale, so that badges at the screen's edges don't cover much

    // -- bars
    void ShowHPBar(bool on) { m_hp.Show(on); }
    void ShowShieldBar(bool on) { m_shield.Show(on); }
    void ShowAllBar(bool on);
    void PlayHPBar(int32_t hp, float rate, bool isFade = false, bool isDanger = false);
    void SetHPBarActive(bool on) { Show(m_hpBar, on); }
    void SetShieldHP(int32_t hp, float rate, bool isFade = false);
    void ShowTutorialShieldHPBar(bool on) { Show(m_shieldHpBar, on); }
    bool IsPlayingShieldHP() const { return m_shield.IsPlaying(); }
    bool IsPlayingHP() const { return m_hp.IsPlaying(); }
    void PlayEffectHPBar(int flashCount) { m_hp.PlayShiny(flashCount); }
    void PlayEffectShieldBar(int flashCount) { m_shield.PlayShiny(flashCount); }
    void PlayShakingHPBar();
    void PlayDamageAnimation(bool isRiderHit);

    // -- the shield's icon
    void EnableShieldIcon(bool on);
    void DamageShieldIcon();
    void BreakShieldIcon();

    // -- marks and gauges
    void SetKiller(bool on) { Show(m_objectKiller, on); }
    void ShowStun(bool on) { Show(stateStun, on); }
    void ShowEscape(bool on) { Show(stateEscape, on); }
    void ShowSpray(bool on);
    void PlayHeadshot();
    void PlayTakeOff(float seconds);
    void SetCrown(int count);
    void SetCrown();  // sets the team's colour
    void SetOwner(bool on) { Show(m_objectCrown, on); }
    void SetStunGauge(int restriction, float value, bool on);  // 0 stun, 1 fetter
    void SetOilGauge(float value, bool on);
    void SetTimeBomb(Ref<Weaken> bomb);
    void SetAttackStrike(int strikes, float damageMultiply);
    void PlayKillDeath(const std::string& name, int kills, int deaths);

    // -- help
    void PlayHPAcquire();
    using Receiver = Flag<struct ReceiverTag>;
    static constexpr Receiver RECEIVER = true, HELPER = false;  // the role of this badge's player
    void PlayHelp(Ref<NetworkPlayer> partner, Receiver isReceiver, std::function<void(float)> onProgress = {},
                  std::function<void()> onDone = {});
    void StopHelp(Receiver isReceiver, AtOnce immediate = false);  // `immediate` has no effect

protected:
    void OnAwake() override;
    void OnLateFrame() override;

private:
    void RemoveTimeBomb();
    void PlayMark(const Ref<Object>& mark, const char* clip);
    void ShowHelpGauge(float progress);
    Routine CoPlayHelpEffect();
    Routine CoShowHelpReceived();
    Routine CoHelp(Ref<NetworkPlayer> helpedPlayer, std::function<void(float)> onProgress,
                   std::function<void()> onDone);

    HealthBar m_hp, m_shield;
    Ref<Object> m_target;
    Ref<Weaken> m_timeBombTarget;
    CommonDefine::Team m_team{};
    bool m_isHPDanger = false, m_isDeath = false, m_isEnableShield = false;
};
