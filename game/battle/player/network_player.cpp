#include "game/battle/player/network_player.h"

COMPONENT(NetworkPlayer, DamageCombo)

void NetworkPlayer::SetDesignInfo(std::shared_ptr<DesignInfo>) {}
void NetworkPlayer::Init(std::vector<CBattleEquipInfo>) {}
void NetworkPlayer::SetID(int64_t, const std::string&, const std::string&, int32_t, bool) {}
void NetworkPlayer::SetEquipmentID(int, int32_t) {}
void NetworkPlayer::OnPacket(const UnitControl&, bool) {}
void NetworkPlayer::GameIntro() {}
void NetworkPlayer::Ready() {}
void NetworkPlayer::Play() {}
void NetworkPlayer::Stop() {}
void NetworkPlayer::ActiveAllRenderer(bool) {}
bool NetworkPlayer::IsBreakTire() const { return {}; }
VehicleParts::VehicleType NetworkPlayer::VcType() const { return {}; }
Ref<UIIngameProfile> NetworkPlayer::UiProfile() const { return {}; }
void NetworkPlayer::OnAwake() {}
void NetworkPlayer::OnFrame() {}
