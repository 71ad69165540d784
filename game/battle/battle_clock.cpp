#include "game/battle/back_ground_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/game_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/positions.h"

static constexpr float LAST_SECONDS = 30;

void BattleClock::SyncGameTime() {
    const auto seconds = [](DateTime time) { return Utility::ConvertToUnixTimestamp(time); };
    GameTime = float(seconds(m_endTime) - seconds(QueltoNetwork::Instance().ServerTime()));
}

void BattleClock::StepClock(float seconds) {
    if (GameTime <= 0) return;
    const int before = int(GameTime);
    GameTime -= seconds;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetGameTime(GameTime);
    if (int(GameTime) != before) SyncGameTime();
    if (!m_isBGMPitch && GameTime <= LAST_SECONDS) TellLastSeconds();
    if (GameTime <= 0) display->SetGameTime(GameTime);
}

void BattleClock::TellLastSeconds() {
    m_isBGMPitch = true;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    if (!display->IsPlayCrownCountDown()) {
        PanelIngameNotify::Instance().ThirtySec([display] {
            if (display) display->FadeOutKillUI();
        });
        display->FadeInKillUI();
    }
    BackGroundManager::Instance().SetThirtySecBGM();
}
