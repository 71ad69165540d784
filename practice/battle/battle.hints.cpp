// Hints for players in their first matches, sent when they need them. Clients announce what a supply box contained.
// So each hint is such an effect, but one that changes nothing and is in no box.
#include "practice/battle/battle.h"
#include "practice/lobby/due_dates.h"

namespace Practice {

static constexpr int32_t NEWCOMER_MATCHES = 3;        // number of matches with hints about the controls
static constexpr int32_t MATCHES_UNTIL_FAMILIAR = 6;  // in an arena with crown matches, which are about half of them
static constexpr int32_t HOW_TO_SHOOT = 7000100, HOW_TO_AIM = 7000101, CROWNS = 7000102;  // rows of RefSupplyBoxEffect
static constexpr int32_t CANCELLED_AIMS = 2, MISSED_SHOTS = 3;                            // before a hint
static constexpr double HINT_PAUSE_SECONDS = 8, LONGEST_FLIGHT_SECONDS = 1;

void Battle::SendHint(Fighter& fighter, int32_t effectID) {
    if (!DataManager::GetRefSupplyBoxEffect(effectID)) return;  // the client would play the sound without a text
    if (!fighter.peer || !fighter.IsAlive() || !IsFighting() || m_now < fighter.hints.pauseEnd) return;
    fighter.hints.pauseEnd = After(m_now, HINT_PAUSE_SECONDS);
    // An effect that has already expired has no countdown.
    fighter.peer->SendProtocol(
        CPData_NotifySupplyBoxEffectInfo{.PlayerPID = fighter.PID, .ID = effectID, .ExpireTime = m_begin});
}

void Battle::ExplainCrowns(Fighter& fighter) {
    const bool isFamiliar = fighter.account->Record(arena.ArenaID).PlayCnt >= MATCHES_UNTIL_FAMILIAR;
    if (mode == EMatchMode::CrownMode && !isFamiliar) SendHint(fighter, CROWNS);
}

static bool NeedsHelp(const Fighter& fighter) {  // with the controls
    return fighter.account && fighter.account->Totals().PlayCnt < NEWCOMER_MATCHES && !fighter.hints.hasHit;
}

void Battle::HelpUntilFirstShot(Fighter& fighter) {
    if (fighter.hints.shots || !NeedsHelp(fighter) || !IsFighting()) return;
    SendHint(fighter, HOW_TO_SHOOT);
    RunLater(HINT_PAUSE_SECONDS, [this, &fighter] { HelpUntilFirstShot(fighter); });
}

// Players who only tap begin to aim again and again, but never draw their weapon.
void Battle::HelpAfterAimStart(Fighter& fighter) {
    if (++fighter.hints.aimsSinceShot > CANCELLED_AIMS && NeedsHelp(fighter)) SendHint(fighter, HOW_TO_SHOOT);
}

void Battle::HelpAfterShot(Fighter& fighter) {
    fighter.hints.aimsSinceShot = 0;
    if (++fighter.hints.shots % MISSED_SHOTS) return;
    RunLater(LONGEST_FLIGHT_SECONDS, [this, &fighter] {
        if (NeedsHelp(fighter)) SendHint(fighter, HOW_TO_AIM);
    });
}

}  // namespace Practice
