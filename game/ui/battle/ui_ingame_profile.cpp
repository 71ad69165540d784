/*
 * Gives the badge's methods empty bodies, so health, shield, gauge and help calls are accepted and
 * change nothing. The one query answers false.
 */
#include "game/ui/battle/ui_ingame_profile.h"

COMPONENT(UIIngameProfile, BaseObject)

void UIIngameProfile::Init(Ref<NetworkPlayer>, bool) {}
void UIIngameProfile::PlayHPBar(int32_t, float, bool, bool) {}
void UIIngameProfile::SetHPBarActive(bool) {}
void UIIngameProfile::SetShieldHP(int32_t, float, bool) {}
void UIIngameProfile::ShowTutorialShieldHPBar(bool) {}
// False even right after SetShieldHP, so a caller that waits for the bar doesn't wait.
bool UIIngameProfile::IsPlayingShieldHP() const { return {}; }
void UIIngameProfile::BreakShieldIcon() {}
void UIIngameProfile::DamageShieldIcon() {}
void UIIngameProfile::EnableShieldIcon(bool) {}
void UIIngameProfile::PlayEffectHPBar(int) {}
void UIIngameProfile::PlayEffectShieldBar(int) {}
void UIIngameProfile::PlayShakingHPBar() {}
void UIIngameProfile::PlayDamageAnimation(bool) {}
void UIIngameProfile::SetStunGauge(int, float, bool) {}
void UIIngameProfile::SetOilGauge(float, bool) {}
void UIIngameProfile::SetTimeBomb(Ref<Weaken>) {}
void UIIngameProfile::ShowStun(bool) {}
void UIIngameProfile::ShowEscape(bool) {}
void UIIngameProfile::ShowSpray(bool) {}
void UIIngameProfile::PlayHeadshot() {}
void UIIngameProfile::PlayTakeOff(float) {}
void UIIngameProfile::PlayHPAcquire() {}
// Neither callback is invoked; both are released with the helper's reference when the call ends.
void UIIngameProfile::PlayHelp(Ref<NetworkPlayer>, bool, std::function<void(float)>, std::function<void()>) {}
void UIIngameProfile::StopHelp(bool, bool) {}
void UIIngameProfile::Death() {}
void UIIngameProfile::SetKiller(bool) {}
void UIIngameProfile::SetCrown(int) {}
// Being an override, this empty body replaces BaseObject's version, which doesn't run for a badge.
void UIIngameProfile::OnAwake() {}
