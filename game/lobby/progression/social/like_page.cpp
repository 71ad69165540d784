#include "game/lobby/progression/social/like_page.h"
#include "game/kit/links.h"

#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"

void OpenFanPage() {
    const std::string page = NORQ::ReferenceTable::DataManager::GetRefCommonconfigValue("FB_FanPage");
    if (!page.empty()) OpenLink(page);
}

// The receipt is awaited even after the screen has gone: a gift that was received must not be asked for again, and one
// that was refused waits for the home screen.
static void Receive(int64_t giftID) {
    static Callback<EErrorCode, int64_t> s_receipt;
    Event<EErrorCode, int64_t>& receipts = QueltoNetwork::Instance().OnRecvGiftAck;
    receipts.Remove(s_receipt);
    s_receipt = {nullptr, [giftID](EErrorCode code, int64_t received) {
                     if (received != 0 && received != giftID) return;  // another one's; a refusal may name none
                     QueltoNetwork::Instance().OnRecvGiftAck.Remove(s_receipt);
                     if (code == EErrorCode::SUCCESS) GiftManager::Instance().Remove(giftID);
                     OpenFanPage();
                 }};
    receipts.Add(s_receipt);
    QueltoNetwork::Instance().RecvGiftReq(giftID);
}

void AskForLikeGift(Component& asker) {
    AwaitAnswer(QueltoNetwork::Instance().OnFacebookLikeRewardAck, &asker, [] {
        AccountManager::Instance().IsFacebookLike = true;
        if (const std::optional<CGiftInfo> gift = GiftManager::Instance().GetGiftInfo(EGiftType::FacebookLike))
            Receive(gift->GiftID);
        else
            OpenFanPage();
    });
    QueltoNetwork::Instance().FacebookLikeRewardReq();
}
