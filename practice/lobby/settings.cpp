// The account's consents and settings, and clients' notifications about themselves.
#include <algorithm>

#include "practice/lobby/due_dates.h"
#include "practice/lobby/friends.h"
#include "practice/lobby/operations.h"

namespace Practice {

// Refused unless the privacy policy is enabled for this account. The age stored here later decides
// in UpdateTargetedAd whether consent counts.
CPData_UpdatePrivacyPolicyAck UpdatePrivacyPolicy(Player& player, const CPData_UpdatePrivacyPolicyReq& request) {
    CPrivacyPolicyInfo& privacy = player.account.privacy;
    if (!privacy.IsEnablePrivacyPolicy) return Refusal{EErrorCode::GDPR_NOT_PRIVACY_POLICY_COUNTRY};
    privacy.IsCheckPrivacyPolicy = true;
    privacy.IsUnderAge16 = request.IsUnderAge16;
    return {};
}

CPData_UpdateTargetedAdAck UpdateTargetedAd(Player& player, const CPData_UpdateTargetedAdReq& request) {
    CPrivacyPolicyInfo& privacy = player.account.privacy;
    if (!privacy.IsEnableTargetedAd) return Refusal{EErrorCode::GDPR_NOT_TARGETED_AD_COUNTRY};
    // Once set, this stays set, even if a later request says false.
    privacy.IsEnterTargetedAdEntryPoint |= request.IsEnterEntryPoint;
    // Players under 16 can't consent: their request succeeds, but false is stored.
    privacy.IsAllowTargetedAd = request.IsAllowTargetedAd && !privacy.IsUnderAge16;
    return {};
}

CPData_UpdatePrivacyInfoAck UpdatePrivacyInfo(Player& player, const CPData_UpdatePrivacyInfoReq& request) {
    Account& account = player.account;
    const DateTime now = DateTime::SteadyNow();
    // The date is checked before the name changes, and a refused request doesn't prolong the wait.
    if (account.privacy.NextPrivacyInfoUpdateTime > now) return Refusal{EErrorCode::GDPR_NOT_CAN_UPDATE_PRIVACY_INFO};
    SetName(account, request.FacebookFirstName, request.FacebookLastName);
    account.privacy.NextPrivacyInfoUpdateTime = After(now, NAME_UPDATE_SECONDS);
    // Returns the names as the account now holds them, not as they were requested.
    return {.FacebookFirstName = account.firstName, .FacebookLastName = account.lastName};
}

CPData_UpdateConfigAck UpdateConfig(Player& player, const CPData_UpdateConfigReq& request) {
    // Clients already show the new value. If it can't be saved, they need the old one again.
    player.ForgetSentRecord<CPData_NotifyConfigInfo>();
    // Only existing entries change. An unknown key adds nothing and still gets a successful
    // answer.
    for (CConfigInfo& info : player.account.config)
        if (info.ConfigKey == request.Configkey) info.ConfigValue = request.ConfigValue;
    return {};
}

void NotifyTutorialStep(Player& player, const CPData_NotifyTutorialStep& request) {
    // Progress never goes back: step 3 stores 4, and a late or repeated step 2 leaves it at 4.
    player.account.tutorialStep = std::max(player.account.tutorialStep, request.Step + 1);
}

void NotifyClientPos(Player& player, const CPData_NotifyClientPosInfo4LS& request) {
    // Any other position resets this, so it holds only while the client's last reported position
    // is the rankings.
    player.isViewingRankings = request.Pos == EClientPos::Ranking;
    if (player.isViewingRankings || request.Pos == EClientPos::PanelBattle) player.RemoveShownSeasonResults();
    // An account without a played match isn't returned to one from the battle panel.
    const bool searchesAtOnce = player.account.Totals().PlayCnt == 0;  // see SearchMatch
    if (request.Pos == EClientPos::PanelBattle && !searchesAtOnce) ReturnToMatch(player);
}

}  // namespace Practice
