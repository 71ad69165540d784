/*
 * Gives the methods of the battle panel empty bodies. Calls from the battle are accepted in any
 * order and leave no trace: arguments are dropped, no state is kept, and the two queries answer
 * false. The parameters have no names here because no body reads them; the header names them.
 */
#include "game/ui/battle/panel_ingame.h"

COMPONENT(PanelIngame, UIPopupPanel)

void PanelIngame::EnableRifleUI(bool) {}
void PanelIngame::ActiveBtnWeapon(bool) {}
void PanelIngame::EnableBtnWeapon(int, bool) {}
void PanelIngame::SetActiveBtnWeapon(int, bool) {}
void PanelIngame::EnableShield(bool, bool) {}
void PanelIngame::EnabledDodge(bool, bool) {}
void PanelIngame::ActiveDodgeButton(bool) {}
void PanelIngame::ActiveDodgeButtonLeft(bool) {}
void PanelIngame::ActiveDodgeButtonRight(bool) {}
void PanelIngame::PlayDodgeBar(float, bool) {}
void PanelIngame::PlayBtnConsumableItem(bool) {}
void PanelIngame::ResetBtnToggle() {}
void PanelIngame::SetBtnToggle(int) {}
void PanelIngame::SetWeaponIcons() {}
void PanelIngame::SetWeaponMagazine() {}
void PanelIngame::SetThrowWeaponMagazine(bool) {}
void PanelIngame::SetConsumableMagazine(int) {}
// The child is neither attached nor kept, so it stays where the caller has put it.
void PanelIngame::SetWeaponBtnAddChild(int, const Ref<Object>&) {}
void PanelIngame::Reload(float) {}
void PanelIngame::EnableTutorialUI(bool, bool, bool) {}
void PanelIngame::EnableCrossHair(bool) {}
void PanelIngame::EnableCrossHairImmediate(bool) {}
void PanelIngame::EnableCrossHairNoAnimation(bool) {}
void PanelIngame::SetCrossHairColor(Color) {}
void PanelIngame::PlayRushDistance(bool, float) {}
void PanelIngame::SetGameTime(float) {}
void PanelIngame::SetKillCount(int, int) {}
void PanelIngame::SetMyCrown(int, bool) {}
void PanelIngame::PlayCrownCountDown(bool, float, bool) {}
// `{}` makes a false bool. Code that polls this after PlayCrownCountDown(true, 10, true) sees no
// countdown running.
bool PanelIngame::IsPlayCrownCountDown() const { return {}; }
void PanelIngame::PlaySuddenDeath() {}
void PanelIngame::SetSurvival(int) {}
void PanelIngame::SetStage(int) {}
void PanelIngame::SetCoin(int) {}
void PanelIngame::Refresh() {}
void PanelIngame::AddKill(CommonDefine::Team) {}
void PanelIngame::AddKillLog(int64_t, int64_t, CommonDefine::eWeaponType, bool) {}
void PanelIngame::AddKillSupplyBoxLog(int64_t, bool) {}
void PanelIngame::AddDeathMessage(int64_t) {}
void PanelIngame::PlayKillMsg(CommonDefine::ePlayKillMsgType) {}
// Also false, whatever PlayKillMsg was given before, so code that waits for the message to end can
// go on at once.
bool PanelIngame::IsPlayKillLeader() const { return {}; }
void PanelIngame::SetActiveKillLog(bool) {}
void PanelIngame::FadeInKillUI() {}
void PanelIngame::FadeOutKillUI() {}
// The list is passed by reference and not copied, so the caller may change or destroy it right
// after the call.
void PanelIngame::PlaySupplyBox(float, const std::vector<Ref<Object>>&) {}
void PanelIngame::StopSupplyBox() {}
void PanelIngame::AddConsumEffect(int32_t, float) {}
void PanelIngame::RemoveConsumEffect(int32_t) {}
void PanelIngame::AddSupplyBoxEffect(int32_t, float) {}
void PanelIngame::ClearBuff() {}
// The text isn't kept either; a temporary string is fine as an argument.
void PanelIngame::PlayBuffMessage(int32_t, const std::string&, float) {}
void PanelIngame::PlayBuffMessage_Spray(int32_t, const std::string&) {}
void PanelIngame::ShowSuperPowerEffect(bool) {}
void PanelIngame::AddDamageNumber(Vector3, int32_t, int32_t, int32_t, bool, int32_t) {}
void PanelIngame::PlayDamageIndicator(int64_t) {}
void PanelIngame::PlaySideDamage(int64_t) {}
void PanelIngame::HitChar(bool) {}
void PanelIngame::HitPunch() {}
void PanelIngame::ActiveHPWarning(bool) {}
void PanelIngame::PlayWhiteout(float) {}
void PanelIngame::StopWhiteout() {}
// The reference is passed by value and released when the call ends, so the panel doesn't hold on
// to the player.
void PanelIngame::ShowMe(bool, Ref<NetworkPlayer>) {}
