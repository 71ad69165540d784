/*
 * Counts down the time left in a battle and shows it. StepClock subtracts the time of each step,
 * and SyncGameTime replaces the result with the server's value when the whole second changes. The
 * last 30 seconds are announced once.
 */
#include "game/battle/back_ground_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/game_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/positions.h"

static constexpr float LAST_SECONDS = 30;

float BattleClock::SecondsToEnd() const {
    const auto toSeconds = [](DateTime time) { return Utility::ConvertToUnixTimestamp(time); };
    return float(toSeconds(m_endTime) - toSeconds(QueltoNetwork::Instance().ServerTime()));
}
void BattleClock::SyncGameTime() { GameTime = SecondsToEnd(); }

void BattleClock::StepClock(float seconds) {
    // After zero the clock stands still, and no later sync can raise it again.
    if (GameTime <= 0) return;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    const int previousSeconds = int(GameTime);
    GameTime -= seconds;
    display->SetGameTime(GameTime);
    // From 12.01, a step of 0.02 gives 11.99; the whole second falls from 12 to 11, so the clock
    // syncs.
    if (int(GameTime) != previousSeconds) SyncGameTime();
    if (!m_isBGMPitch && GameTime <= LAST_SECONDS) AnnounceLastSeconds();
    if (GameTime <= 0) display->SetGameTime(GameTime);  // shown again, because SyncGameTime may have changed it
}

void BattleClock::AnnounceLastSeconds() {
    m_isBGMPitch = true;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    if (!display->IsPlayCrownCountDown()) {
        // The panel may be gone when the notice calls back, so the callback checks its reference
        // again.
        PanelIngameNotify::Instance().ThirtySec([display] {
            if (display) display->FadeOutKillUI();
        });
        display->FadeInKillUI();
    }
    BackGroundManager::Instance().SetThirtySecBGM();
}
