#include "game/lobby/progression/social/like_page.h"

#include "game/kit/links.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"

void OpenFanPage() {
    const std::string address = NORQ::ReferenceTable::DataManager::GetRefCommonconfigValue("FB_FanPage");
    if (!address.empty()) OpenLink(address);
}

// Handles the answer even if the screen has closed: a received gift must not be requested again. A refused one
// stays in GiftManager, and the home screen offers it again.
static void CollectGift(const CGiftInfo& gift) {
    static SingleSubscription s_onAnswer;
    QueltoNetwork& network = QueltoNetwork::Instance();
    s_onAnswer.Listen(network.OnRecvGiftAck, &GiftManager::Instance(), [gift](EErrorCode code, int64_t receivedID) {
        if (receivedID != 0 && receivedID != gift.GiftID) return;  // answers another request; a refusal may have no id
        s_onAnswer.End();
        OpenFanPage();
        if (code != EErrorCode::SUCCESS) return;
        GiftManager::Instance().Remove(gift.GiftID);
        const std::optional<CChestRewardInfo> chest = ChestManager::Instance().GetChestInfo();
        LobbyScreens::Get().ShowGift(gift.ItemType, gift.GiftType, int32_t(gift.ItemID), int32_t(gift.ItemValue), 0,
                                     [chest] {
                                         if (chest) GiftManager::RevealChest(*chest, [] {});
                                     });
    });
    // Without an answer, the server may have given the gift. If not, the next login lists it again, and the home screen
    // receives it without opening the page.
    Waiting::Begin(network, &network.OnRecvGiftAck, [id = gift.GiftID] {
        s_onAnswer.End();
        GiftManager::Instance().Remove(id);
    });
    network.RecvGiftReq(gift.GiftID);
}

void RequestLikeGift(Component& screen) {
    AwaitAnswer(QueltoNetwork::Instance().OnFacebookLikeRewardAck, &screen, [] {
        if (const std::optional<CGiftInfo> gift = GiftManager::Instance().GetGiftInfo(EGiftType::FacebookLike))
            CollectGift(*gift);
        else
            OpenFanPage();
    });
    QueltoNetwork::Instance().FacebookLikeRewardReq();
}
