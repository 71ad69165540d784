/*
 * Builds the local player's profile from account, Facebook and equipment state, and opens the
 * profile popup for that player or another. The player's own PID is answered from local state
 * without a request, while another PID is sent to the server and the popup opens with the answer.
 * Both ways end in the overload that takes a finished profile.
 */
#include "game/ui/lobby/home/profiles.h"

#include "game/app/services/facebook_manager.h"
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/equipment_manager.h"
#include "game/net/quelto_network.h"
#include "game/ui/framework/answers.h"
#include "game/ui/framework/open_popup.h"
#include "game/ui/lobby/home/panel_profile_popup.h"

CAnotherPlayerProfileInfo OwnProfile() {
    const AccountManager& account = AccountManager::Instance();
    // Designated initialisers must follow the order in which the struct declares its fields, so a
    // new one has to go in at its declared place.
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
    // Items whose slot is None are left out: three items with one in None give two entries.
    for (const CEquipInfo& item : EquipmentManager::Instance().GetListMyEquipment())
        if (item.Slot != EEquipSlot::None) profile.EquipInfos.push_back(item);
    return profile;
}

void OpenProfile(const CAnotherPlayerProfileInfo& profile) {
    // The profile is captured by reference, so it has to stay alive until Init has read it.
    OpenPopup<PanelProfilePopup>(true, [&](PanelProfilePopup& popup) { popup.Init(profile); });
}

void OpenProfile(UIPopupPanel& asker, int64_t playerPID) {
    if (playerPID == AccountManager::Instance().PID()) return OpenProfile(OwnProfile());
    // The wait is set up before the request goes out, so the answer cannot come before somebody
    // listens for it.
    AwaitAnswer(QueltoNetwork::Instance().OnAnotherPlayerProfileAck, &asker,
                [](const CAnotherPlayerProfileInfo& profile) { OpenProfile(profile); });
    QueltoNetwork::Instance().AnotherPlayerProfile(playerPID);
}
