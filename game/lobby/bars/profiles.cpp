/*
 * Gathers the local player's profile from the account, Facebook and equipment managers, and opens
 * the profile popup with a finished record. Another player's record is first requested from the
 * server, and the popup opens when the answer arrives. Both ways end in the same overload, which
 * passes the record to the popup's Init.
 */
#include "game/lobby/bars/profiles.h"

#include "game/lobby/bars/panel_profile_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"

CAnotherPlayerProfileInfo OwnProfile() {
    const AccountManager& account = AccountManager::Instance();
    // Designated initializers must follow the order in which the struct declares its members, so a
    // new one can't be put just anywhere.
    CAnotherPlayerProfileInfo profile{.PlayerPID = account.PID(),
                                      .FacebookUserID = FacebookManager::Instance().FacebookID(),
                                      .CountryCode = account.CountryCode(),
                                      .TrophyCnt = account.TotalTrophy,
                                      .PlayCnt = account.TotalPlayCount,
                                      .WinningGold = account.TotalWinningGold,
                                      .WinCnt = account.TotalWinCount,
                                      .BestStreakWinCnt = account.BestStreakWinCnt,
                                      .StreakWinCnt = account.StreakWinCnt,
                                      .KillCnt = account.TotalKillCount,
                                      .HeadShotCnt = account.TotalHeadShotCount,
                                      .DeadCnt = account.TotalDeadCount};
    for (const CEquipInfo& item : EquipmentManager::Instance().GetListMyEquipment())
        if (item.Slot != EEquipSlot::None) profile.EquipInfos.push_back(item);
    return profile;
}

void OpenProfile(const CAnotherPlayerProfileInfo& profile) {
    // The lambda refers to the caller's record, which Init copies into the popup.
    OpenPopup<PanelProfilePopup>([&](PanelProfilePopup& popup) { popup.Init(profile); });
}

void OpenProfile(UIPopupPanel& screen, int64_t playerPID) {
    // The local player's data is already here, so no request is needed.
    if (playerPID == AccountManager::Instance().PID()) return OpenProfile(OwnProfile());
    // The wait is set up before the request goes out, so that the answer finds it.
    AwaitAnswer(QueltoNetwork::Instance().OnAnotherPlayerProfileAck, &screen,
                [](const CAnotherPlayerProfileInfo& profile) { OpenProfile(profile); });
    QueltoNetwork::Instance().AnotherPlayerProfile(playerPID);
}
