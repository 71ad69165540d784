// Gifts from the operator and from friends.
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/lobby_world.h"

// Checks how operator gifts, friends' gifts and the friend list react to server messages. A test
// builds a LobbyWorld, delivers messages as the server would, and then reads the managers or takes
// out the requests the game sent. Operator gifts form a chain: PlayGiftPopUp sends the first
// request, and the answer to it triggers the next. Friends' gifts depend on the friend list, so
// the tests deliver the two kinds of message in different orders.
static GiftManager& Gifts() { return GiftManager::Instance(); }
static GiftBoxManager& Box() { return GiftBoxManager::Instance(); }

static CGiftInfo Gift(int64_t id, EGiftType type, EItemType itemType = EItemType::Gold) {
    return {.GiftID = id, .GiftType = type, .ItemType = itemType};
}

// The IDs are numbered in the order in which their types should be served, so the delivery order
// 6, 1, 3, 2, 7 must become 1, 2, 3, 6, 7.
TEST(Gifts, AreReceivedOneByOneInOrderOfType) {
    LobbyWorld world;
    world.LogIn();
    // Gifts without a popup don't block the others.
    world.Deliver(CPData_NotifyGiftInfo{.GiftInfos = {Gift(6, EGiftType::RefundEntryFee),
                                                      Gift(1, EGiftType::System, EItemType::Trophy),
                                                      Gift(3, EGiftType::InterlockFacebok, EItemType::Exp),
                                                      Gift(2, EGiftType::RestorePurchase, EItemType::Package),
                                                      Gift(7, EGiftType::PurchaseEvent, EItemType::Chest)}});
    world.Deliver(CPData_NotifyGiftInfo{});  // an empty list changes nothing
    Gifts().PlayGiftPopUp();
    for (const int64_t id : {1, 2, 3, 6, 7}) {
        EXPECT_TRUE(Gifts().IsPanelBattleRecvGiftProcessing);
        const auto requests = world.Take<CPData_RecvGiftReq>();
        // A second request here would mean that the next gift did not wait for the answer. The
        // assertion also guards the access to requests[0].
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests[0].GiftID, id);
        world.Deliver(CPData_RecvGiftAck{.RecvedGiftID = id});
    }
    EXPECT_FALSE(Gifts().IsPanelBattleRecvGiftProcessing);
    EXPECT_EQ(Gifts().GetCount(), 0);
}

// A purchase event between a gift's request and its answer must not prevent the request for the next gift.
TEST(Gifts, PurchaseMessageDoesNotPreventTheNextGiftRequest) {
    LobbyWorld world;
    world.LogIn();
    world.Deliver(CPData_NotifyGiftInfo{.GiftInfos = {Gift(1, EGiftType::System), Gift(2, EGiftType::System)}});
    Gifts().PlayGiftPopUp();
    // Event 99 matches neither gift, and it arrives while gift 1 is still unanswered.
    world.Deliver(CPData_NotifyPurchaseEvent{.PurchaseEvents = {{.GiftID = 99}}});
    world.Deliver(CPData_RecvGiftAck{.RecvedGiftID = 1});
    // Nothing was taken before, so both requests are still here: gift 1 from PlayGiftPopUp and
    // gift 2 from the answer to gift 1.
    EXPECT_EQ(world.Take<CPData_RecvGiftReq>().size(), 2u);
    EXPECT_TRUE(Gifts().IsAddPurchase());
    // Gift 2 is still unanswered, so Clear has to reset a chain that is under way.
    Gifts().Clear();
    EXPECT_FALSE(Gifts().IsAddPurchase() || Gifts().IsPanelBattleRecvGiftProcessing);
}

TEST(Gifts, PackageMoneyIncludesChestRewardsOnceTheyAreFinal) {
    const std::vector<PackageInfo> packageItems{
        {EItemType::Gold, 0, 100}, {EItemType::Cash, 0, 50}, {EItemType::Chest, 1, 1}};
    CChestRewardInfo chestContent{.RemainRetryCnt = 1, .RewardItems = {{.ItemType = EItemType::Cash, .ItemValue = 30}}};
    EXPECT_EQ(AmountStillToCome(packageItems, EItemType::Gold, chestContent), 100);
    // One retry is left, so the chest's 30 cash could still change and only the package's own 50
    // count.
    EXPECT_EQ(AmountStillToCome(packageItems, EItemType::Cash, chestContent), 50);
    chestContent.RemainRetryCnt = 0;
    // Without retries the contents are final: 50 + 30 = 80.
    EXPECT_EQ(AmountStillToCome(packageItems, EItemType::Cash, chestContent), 80);
    EXPECT_EQ(AmountStillToCome(packageItems, EItemType::Cash, {}), 50);
    EXPECT_EQ(AmountStillToCome(packageItems, EItemType::Chest, chestContent), 0);
}

TEST(FriendGifts, ComeOnlyFromFriendsAndOnceFromEach) {
    LobbyWorld world;
    const auto deliverGifts = [&](std::vector<CSocialGiftInfo> gifts) {
        world.Deliver(CPData_NotifySocialGiftInfo{.SocialGiftInfos = std::move(gifts)});
    };
    for (int i = 0; i < 2; ++i) deliverGifts({{.FriendPID = 1, .GiftGold = 10}});
    EXPECT_EQ(Box().InBoxCount(), 0);  // the sender is not a friend yet
    world.Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = 1}, {.PID = 2}}});
    // The early gift was held back rather than dropped, and its repeated delivery counts once.
    EXPECT_EQ(Box().InBoxCount(), 1);
    deliverGifts({{.FriendPID = 2, .GiftGold = 20}, {.FriendPID = 9}, {.FriendPID = 1, .GiftGold = 11}});
    ASSERT_EQ(Box().InBoxCount(), 2);
    // The newer gift of friend 1 replaces the 10 gold in place, so it stays ahead of friend 2's.
    EXPECT_EQ(Box().GetInBox()[0].GiftGold, 11);
    // Sender 9 is not a friend yet, so its held gift must be discarded too, or it would appear
    // with the next friend message. Sender 5 has no gift and changes nothing.
    world.Deliver(CPData_RecvAndSendSocialGiftAck{.RecvFriendPIDs = {1, 5, 9}});
    world.Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = 9}}});
    ASSERT_EQ(Box().InBoxCount(), 1) << "opened gifts must not come back";
    EXPECT_EQ(Box().GetInBox()[0].FriendPID, 2);
}

TEST(FriendList, KeepsItsOrderWhenUpdated) {
    LobbyWorld world;
    world.Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = 1}, {.PID = 2}}});
    world.Deliver(
        CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = 3}, {.PID = 1, .FacebookUserID = "new"}}});
    const auto& friends = FriendManager::Instance().ListFriendInfos();
    ASSERT_EQ(friends.size(), 3u);
    EXPECT_EQ(friends[0].FacebookUserID, "new");
    // Player 3 comes first in the message but is new, so it goes behind 1 and 2. Player 2 stays
    // although the message omits it.
    EXPECT_EQ(friends[2].PID, 3);
}

TEST(FriendList, FriendWithNewAccountIsListedOnceAndSoIsTheGift) {
    LobbyWorld world;
    // The second round brings the same Facebook ID under another PID, so 7 must take the place of
    // 1 in both the friend list and the gift box.
    for (const int64_t pid : {1, 7}) {
        world.Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = pid, .FacebookUserID = "ben"}}});
        world.Deliver(CPData_NotifySocialGiftInfo{.SocialGiftInfos = {{.FriendPID = pid}}});
    }
    EXPECT_EQ(FriendManager::Instance().ListFriendBattleInfosCount(), 1);
    ASSERT_EQ(Box().InBoxCount(), 1);
    EXPECT_EQ(Box().GetInBox()[0].FriendPID, 7);
}
