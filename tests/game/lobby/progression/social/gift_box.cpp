// Gifts of gold between friends: receiving, sending, and inviting friends.
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "social_world.h"

using GiftTab = PanelGiftbox::TapType;

// Tests the gift box of the lobby with a simulated server and social network: the inbox, the list
// of friends to send to, the invitations and the linking of a guest's account. OpenBoxWith makes
// the friends in the social network first, logs in to both sides, and then delivers the server's
// lists of friends and gifts. After a tap, a test typically takes the request and plays the
// server's answer, and touches are blocked while a gift request waits for it. The box, the menu's
// badge and the options popup depend on the same state, so a change made in one place must show in
// the others.
struct GiftBox : SocialWorld {
    Ref<PanelGiftbox> box;
    // Can be called again after the box was left, since the home screen is opened only if there is
    // none yet. A failed check ends just this helper, not the test that called it.
    void OpenBox() {
        if (!screen) HomeWorld::Open();
        menu->InitButton(int(CommonDefine::eOutgameMenu::Gift));
        Run(1);
        box = PrefabManager::Shown<PanelGiftbox>();
        ASSERT_TRUE(box);
    }
    void OpenBoxWith(int friendCount, int giftCount) {
        MakeFriends(friendCount);
        LogIn();
        LogInToSocialNetwork();
        DeliverFriends(friendCount);
        DeliverGifts(giftCount);
        OpenBox();
    }
    Ref<InBoxEmptyGift> EmptyInbox() { return box->uiInBox->EmptyGiftInBox; }
    Ref<InBoxEnoughGift> GiftList() { return box->uiInBox->EnoughGiftInbox; }
    Ref<Object> GiftRow(int number) { return Row(GiftList()->uiGrid, number); }
    Ref<Object> FriendRow(int number) { return Row(box->uiSendRequest->uiGrid, number); }
    // Rows are named after their index in three digits, so number 7 is "007". The result is null
    // if there is no such row, which is different from a row that exists but is hidden.
    static Ref<Object> Row(const Ref<Grid>& grid, int number) { return grid->Host()->Find(Format("{0:000}", number)); }
};

TEST_F(GiftBox, ShowsItsBadgeBeforeItIsFirstOpened) {
    MakeFriends(40);
    LogIn();
    LogInToSocialNetwork();
    HomeWorld::Open();
    // Having 40 friends in the social network isn't enough for a badge, which has to wait for the
    // server's lists.
    EXPECT_FALSE(menu->SocialBadge.objBadge->IsActive());
    DeliverFriends(40);
    DeliverGifts(2);
    EXPECT_EQ(menu->SocialBadge.labelBadge->text, "32") << "the badge must count 2 gifts, and 30 of the 40 friends";
    OpenBox();
    EXPECT_EQ(box->badgeInBox.Num->text, "2");
    EXPECT_EQ(box->badgeSend_Request.Num->text, "30");
}

TEST_F(GiftBox, LinksAGuestsSocialAccountOnceTheServerAgrees) {
    // Without a login to the social network the player is a guest, and the box offers to connect
    // instead of showing the inbox.
    LogIn();
    OpenBox();
    Look("gifts-guest");
    EXPECT_TRUE(box->objGuest->IsActive());
    EXPECT_FALSE(box->BtnInBox->IsActive());
    MakeFriends(2);
    // The first attempt is cancelled and the second fails. Both must leave the player a guest and
    // release the touches, and later attempts succeed again.
    services->On("social.Login").next = {Outcome::Cancelled, Outcome::Failed};
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_TRUE(touch.Tap(box->BtnConnectToFacebook));
        Run(0.5f);
        EXPECT_TRUE(box->objGuest->IsActive());
        EXPECT_FALSE(AreTouchesBlocked());
    }
    const auto requestLink = [&] {
        EXPECT_TRUE(touch.Tap(box->BtnConnectToFacebook));
        Run(0.5f);
        // Linking takes two steps. The client first asks whether the social account already
        // belongs to a player, and the answer that there is none leads to the request to link it.
        Deliver(CPData_SearchInterlockedFacebookPlayerAck{
            .ErrorCode = EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER});
        EXPECT_EQ(Take<CPData_InterlockFacebookReq>().size(), 1u);
    };
    requestLink();

    const std::string key = AccountManager::Instance().AccessKey();
    // This refusal already carries a new key. The client must ignore it, or it would replace the
    // key of an account that wasn't linked.
    CPData_InterlockFacebookAck answer{
        .ErrorCode = EErrorCode::DATABASE_ERROR, .InterlockedPlayerPID = 7, .AccessKey = "new", .FacebookUserID = "42"};
    Deliver(answer);
    EXPECT_TRUE(box->objGuest->IsActive());
    EXPECT_EQ(AccountManager::Instance().AccessKey(), key);
    touch.PressKey(Key::Escape);  // closes the notice of the error
    Run(0.5f);
    requestLink();
    answer.ErrorCode = EErrorCode::SUCCESS;
    Deliver(answer);
    EXPECT_FALSE(box->objGuest->IsActive());
    EXPECT_TRUE(EmptyInbox()->BtnLike->IsActive());
    EXPECT_EQ(AccountManager::Instance().AccessKey(), "new");
    // A success without a key must not wipe the stored one.
    answer.AccessKey.clear();
    Deliver(answer);
    EXPECT_EQ(AccountManager::Instance().AccessKey(), "new");
    EXPECT_FALSE(AreTouchesBlocked());
}

TEST_F(GiftBox, OpensGiftsOneByOneAndTogether) {
    MakeFriends(5);
    LogIn();
    LogInToSocialNetwork();
    CPData_NotifySocialFriendInfo friendNotice;
    // Each row is a different case. Friend 0 has no wait, friend 1 can't be sent a gift for an
    // hour, friend 2 has 65 seconds to wait before the gift can be received, and friend 3 is like
    // friend 0. Friend 4, added below, has an ID that the social network doesn't know.
    for (int i = 0; i < 4; ++i) friendNotice.SocialFriendInfos.push_back(Friend(i));
    friendNotice.SocialFriendInfos[1].ExpireSendGiftCoolTime = now + TimeSpan::OfSeconds(3600);
    friendNotice.SocialFriendInfos[2].ExpireRecvGiftCoolTime = now + TimeSpan::OfSeconds(65);
    friendNotice.SocialFriendInfos.push_back({.PID = FIRST_FRIEND_PID + 4, .FacebookUserID = "a stranger"});
    Deliver(friendNotice);
    DeliverGifts(5);
    OpenBox();
    Look("gifts-few");
    const auto button = [&](int gift) {
        // Gives the first of the three buttons that is active, or an empty name if none is, as in
        // the stranger's row.
        for (const char* name : {"BtnAccept", "BtnAcceptSend", "BtnCoolDown"})
            if (GiftRow(gift)->Find(name)->IsActive()) return std::string(name);
        return std::string();
    };
    EXPECT_EQ(button(0), "BtnAcceptSend");
    EXPECT_EQ(button(1), "BtnAccept");
    EXPECT_EQ(button(2), "BtnCoolDown");
    EXPECT_EQ(button(4), "");
    // Without a name from the social network, the row falls back to the player ID, which is
    // FIRST_FRIEND_PID + 4.
    EXPECT_EQ(Read(GiftRow(4)->Find("labelTop")), "1005");
    EXPECT_EQ(Read(GiftRow(2)->Find("BtnCoolDown")->Find("label")), "1m 0s");
    // 67 seconds outlast the 65 of friend 2. The row must change while the box stays open, without
    // a new notice from the server.
    Run(67);
    EXPECT_EQ(button(2), "BtnAcceptSend") << "the button must return when the wait is over";

    // Discards the calls recorded so far, so that the counts below start at zero.
    TakeCalls("");
    EXPECT_TRUE(touch.Tap(GiftRow(1)->Find("BtnAccept")));
    // Accepting without sending a gift back must not open a message to the friend.
    EXPECT_EQ(TakeCalls("social.Show"), 0);
    EXPECT_TRUE(AreTouchesBlocked());
    Deliver(CPData_RecvAndSendSocialGiftAck{.ErrorCode = EErrorCode::SOCIAL_NO_RECVED_SOCIAL_GIFT});
    Run(0.5f);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    Run(0.5f);
    EXPECT_TRUE(touch.Tap(GiftRow(0)->Find("BtnAcceptSend")));
    EXPECT_EQ(TakeCalls("social.Show Request"), 1) << "the friend must get a message";
    // Both requests are taken together, the refused one for friend 1 first. The refusal leaves
    // that gift in place, so only the gift of friend 0 goes and 5 gifts become 4.
    auto requests = Take<CPData_RecvAndSendSocialGiftReq>();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].FriendPID, FIRST_FRIEND_PID + 1);
    EXPECT_EQ(requests[1].FriendPID, FIRST_FRIEND_PID);
    Deliver(CPData_RecvAndSendSocialGiftAck{.RecvFriendPIDs = {FIRST_FRIEND_PID}});
    EXPECT_EQ(GiftList()->labelGiftCount->text, "4/30 gifts");

    EXPECT_TRUE(touch.Tap(GiftList()->BtnAcceptSendAll));
    requests = Take<CPData_RecvAndSendSocialGiftReq>();
    ASSERT_EQ(requests.size(), 1u);
    // The ID -1 asks for all gifts at once. The answer below then names the four that are left,
    // including the stranger's, which had no button of its own.
    EXPECT_EQ(requests[0].FriendPID, -1);
    EXPECT_EQ(TakeCalls("social.Show Request {\"message\""), 1);
    Deliver(CPData_NotifyMoneyInfo{.Gold = 1200});
    Deliver(CPData_RecvAndSendSocialGiftAck{
        .RecvFriendPIDs = {FIRST_FRIEND_PID + 1, FIRST_FRIEND_PID + 2, FIRST_FRIEND_PID + 3, FIRST_FRIEND_PID + 4}});
    Run(0.3f);
    EXPECT_EQ(top->labelGameMoney->text, "1,200");
    EXPECT_TRUE(EmptyInbox()->Host()->IsActive());
    EXPECT_FALSE(box->badgeInBox.Obj->IsActive());
    EXPECT_FALSE(AreTouchesBlocked());
    Look("gifts-none");
}

TEST_F(GiftBox, RewardsOnlyTheFirstLike) {
    OpenBoxWith(1, 0);
    const Ref<Object> likeButton = EmptyInbox()->BtnLike;
    // Counting also removes the calls, so each use covers the visits since the last one: 1 after
    // the first tap, and again 1, not 2, after the second.
    const auto countPageVisits = [&] {
        return TakeCalls("handset.OpenAddress https://127.0.0.1:28443/download/texts/fan_page.txt");
    };
    ASSERT_TRUE(touch.Tap(likeButton));
    EXPECT_EQ(Take(C2LSProtocol::FacebookLikeRewardReq), 1);
    OpenPopup<PanelOptionPopup>();  // this popup also handles the answer, although it didn't send the request
    // The gift arrives before the answer, so both handlers of the answer could claim it. Together
    // they may send one request.
    Deliver(CPData_NotifyGiftInfo{.GiftInfos = {{.GiftID = 9, .GiftType = EGiftType::FacebookLike}}});
    Deliver(CPData_FacebookLikeRewardAck{});
    EXPECT_EQ(Take<CPData_RecvGiftReq>().size(), 1u);
    EXPECT_FALSE(likeButton->IsActive());

    Deliver(CPData_RecvGiftAck{.ErrorCode = EErrorCode::DATABASE_ERROR, .RecvedGiftID = 9});
    Run(1);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    EXPECT_TRUE(GiftManager::Instance().GetGiftInfo(EGiftType::FacebookLike))
        << "the gift must stay, so that the home screen tries again";
    // The like counts even though its reward couldn't be collected, so the tap in the options
    // below must not ask for a reward again.
    EXPECT_TRUE(AccountManager::Instance().IsFacebookLike);
    EXPECT_EQ(countPageVisits(), 1);
    Run(1);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelOptionPopup>()->BtnFacebookLike));
    EXPECT_EQ(Take(C2LSProtocol::FacebookLikeRewardReq), 0) << "a second tap must only open the page";
    EXPECT_EQ(countPageVisits(), 1);
}

TEST_F(GiftBox, ShowsANoticeWhenTheServerIsSilent) {
    OpenBoxWith(1, 1);
    EXPECT_TRUE(touch.Tap(GiftList()->BtnAcceptSendAll));
    // The client gives up between 29 and 31 seconds after the tap. Touches must stay blocked at 29
    // and be free at 31, although no answer ever came.
    Run(29);
    EXPECT_TRUE(AreTouchesBlocked());
    Run(2);
    EXPECT_FALSE(AreTouchesBlocked());
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
}

TEST_F(GiftBox, HidesItsLikeButtonAfterALikeInTheOptions) {
    OpenBoxWith(1, 0);
    OpenPopup<PanelOptionPopup>();
    Run(1);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelOptionPopup>()->BtnFacebookLike));
    Deliver(CPData_FacebookLikeRewardAck{});
    // The like was made in the popup, but the inbox behind it must change too, from the like
    // button to the invitations.
    EXPECT_FALSE(EmptyInbox()->objLike->IsActive())
        << "the button must disappear, since a second like would be refused";
    EXPECT_TRUE(EmptyInbox()->objInvites->IsActive());
    EXPECT_EQ(PrefabManager::Get<PanelOptionPopup>()->labelLike->text, "Like us")
        << "the button must not promise another reward";
}

TEST_F(GiftBox, SendsGiftsToTickedFriends) {
    OpenBoxWith(7, 0);
    EXPECT_TRUE(touch.Tap(EmptyInbox()->BtnSendRequest));
    Look("friends-few");
    const Ref<UISendRequest> sendTab = box->uiSendRequest;
    // Writes the ticks as one sign per row, so "+-+++++" means that only the second friend is
    // unticked. IsActiveSelf asks for the tick's own state, whether or not its row is shown.
    const auto tickMarks = [&] {
        std::string marks;
        for (int i = 0; i < 7; ++i) marks += FriendRow(i)->Find("BtnOn")->IsActiveSelf() ? "+" : "-";
        return marks;
    };
    EXPECT_EQ(tickMarks(), "+++++++");
    EXPECT_TRUE(touch.Tap(FriendRow(1)->Find("BtnOn")));
    EXPECT_EQ(tickMarks(), "+-+++++");
    // With 6 of 7 ticked, the button clears the rest instead of completing the selection. The
    // second tap ticks everyone again, which the check of the sent request relies on.
    EXPECT_TRUE(touch.Tap(sendTab->BtnSelectAll));
    EXPECT_EQ(tickMarks(), "-------");
    EXPECT_TRUE(touch.Tap(sendTab->BtnSelectAll));

    EXPECT_TRUE(touch.Tap(sendTab->inputSearch->Host()));
    touch.Type("öZ");
    Run(0.1f);
    Look("friends-found");
    EXPECT_FALSE(FriendRow(0)->IsActive());
    EXPECT_TRUE(FriendRow(5)->IsActive());
    EXPECT_FALSE(sendTab->labelEmpty->Host()->IsActive());
    // The filter becomes "öZx" and matches nobody, so sending must be impossible even though
    // friends are still ticked. Backspace brings the one match back.
    touch.Type("x");
    Run(0.1f);
    EXPECT_EQ(Read(sendTab->labelEmpty->Host()), "Nobody goes by that name.");
    EXPECT_EQ(sendTab->BtnSendRequest->Get<Button>()->CurrentLook(), Button::Look::Disabled);
    touch.PressKey(Key::Backspace);
    Run(0.1f);
    TakeCalls("");
    services->On("social.Show").otherwise = Outcome::Failed;  // the gift is sent anyway
    EXPECT_TRUE(touch.Tap(sendTab->BtnSendRequest));
    const auto requests = Take<CPData_SendSocialGiftReq>();
    ASSERT_EQ(requests.size(), 1u);
    // All seven friends are ticked, but the filter shows just friend 5, so nobody else may get a
    // gift.
    EXPECT_EQ(requests[0].SendFriendPIDs, std::vector{FIRST_FRIEND_PID + 5});
    EXPECT_EQ(TakeCalls("social.Show Request"), 1);
    // The server first gives this friend a wait of an hour and then confirms the gift. Afterwards
    // friend 6 moves up into row 5, row 6 is hidden, and the badge falls from 7 to 6.
    CSocialFriendInfo giftedFriend = Friend(5);
    giftedFriend.ExpireSendGiftCoolTime = now + TimeSpan::OfSeconds(3600);
    Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {giftedFriend}});
    Deliver(CPData_SendSocialGiftAck{.SentFriendPIDs = {FIRST_FRIEND_PID + 5}});
    EXPECT_EQ(sendTab->inputSearch->text, "");
    EXPECT_EQ(Read(FriendRow(5)->Find("labelName")), "Mina6") << "friends who got a gift must leave the list";
    EXPECT_FALSE(FriendRow(6)->IsActive());
    EXPECT_EQ(box->badgeSend_Request.Num->text, "6");
    EXPECT_FALSE(AreTouchesBlocked());
}

TEST_F(GiftBox, SelectsFriendsWhoseRowsAreNew) {
    OpenBoxWith(2, 0);
    box->SelectTap(GiftTab::Send_Request);
    Run(0.1f);
    // Both friends start ticked, so this tap clears them. That choice must survive the change of
    // tabs, while the third friend, who arrives in between, starts ticked.
    EXPECT_TRUE(touch.Tap(box->uiSendRequest->BtnSelectAll));
    box->SelectTap(GiftTab::InBox);
    DeliverFriends(3);
    box->SelectTap(GiftTab::Send_Request);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(FriendRow(i)->Find("BtnOn")->IsActiveSelf(), i == 2) << i;
}

// Names come from the social network, in every writing system. Backspace removes one character as readers see it.
TEST_F(GiftBox, FindsNamesInEveryWritingSystem) {
    // The typed text may come from the middle of a name, as "민준" does in "김민준". Backspace takes
    // the joined ending of "दित्य" in one step, but removes just the last vowel of "น้ำ" and keeps
    // its tone mark. In the last row, the flag consists of two code points that must go together,
    // while the family before it stays whole.
    static constexpr struct {
        const char *name, *typedText, *textAfterBackspace;
    } FRIENDS[] = {
        {"أحمد الشريف", "الش", "ال"},
        {"שָׁלוֹם כהן", "כה", "כ"},
        {"आदित्य शर्मा", "दित्य", "दि"},
        {"ปิยะพงษ์ น้ำใส", "น้ำ", "น้"},
        {"王小明", "小明", "小"},
        {"김민준", "민준", "민"},
        {"Ana 👩‍👩‍👧‍👦🇧🇷", "👩‍👩‍👧‍👦🇧🇷", "👩‍👩‍👧‍👦"}};
    // The ID is 700 plus the number of friends so far, so no two of these people share one.
    for (const auto& person : FRIENDS)
        services->friends.push_back({std::to_string(700 + services->friends.size()), person.name, "", ""});
    LogIn();
    LogInToSocialNetwork();
    DeliverFriends(int(std::size(FRIENDS)));
    DeliverGifts(int(std::size(FRIENDS)));
    OpenBox();
    Look("gifts-scripts");
    EXPECT_TRUE(touch.Tap(box->BtnSendRequest));
    Look("friends-scripts");
    const Ref<UIGiftBoxInupt> searchInput = box->uiSendRequest->inputSearch;
    for (int i = 0; i < int(std::size(FRIENDS)); ++i) {
        SCOPED_TRACE(FRIENDS[i].name);
        EXPECT_TRUE(touch.Tap(searchInput->Host()));
        touch.Type(FRIENDS[i].typedText);
        Run(0.1f);
        ::Look(*world, "friends-script-" + std::to_string(i));
        // Each search must leave its own row and hide the six others.
        for (int other = 0; other < int(std::size(FRIENDS)); ++other)
            EXPECT_EQ(FriendRow(other)->IsActive(), other == i) << other;
        touch.PressKey(Key::Backspace);
        EXPECT_EQ(searchInput->text, FRIENDS[i].textAfterBackspace);
        while (!searchInput->text.empty()) touch.PressKey(Key::Backspace);
        // The field was emptied because the next name would otherwise be added to the rest of this
        // one. This step lets the full list return before the next search.
        Run(0.1f);
    }
}

TEST_F(GiftBox, ShortensLongNamesButFindsTheirEnd) {
    services->friends.push_back({"700", "Maximilian Alexander von Hohenfels-Wittelsburg zu Schwanstein", "", ""});
    LogIn();
    LogInToSocialNetwork();
    DeliverFriends(1);
    DeliverGifts(1);
    OpenBox();
    // A shortened name keeps its start and ends with a single ellipsis character. The label's own
    // text is checked, so it must really be cut, not just run out of its space in the picture.
    const auto expectShortened = [](const std::string& name) {
        EXPECT_TRUE(name.starts_with("Maximilian A") && name.ends_with("…")) << name;
    };
    expectShortened(GiftRow(0)->Get<InBoxSlot>()->labelTop->text);
    box->SelectTap(GiftTab::Send_Request);
    Run(0.1f);
    Look("friends-long-name");
    expectShortened(FriendRow(0)->Get<SendRequestSlot>()->labelName->text);
    EXPECT_TRUE(touch.Tap(box->uiSendRequest->inputSearch->Host()));
    // "schwan" lies in the part that the label cuts off, and is typed in lower case. The filter
    // must therefore search the full name and ignore case.
    touch.Type("schwan");
    Run(0.1f);
    EXPECT_TRUE(FriendRow(0)->IsActive());
}

TEST_F(GiftBox, SelectingTheTextOfTheNameFilterClearsIt) {
    OpenBoxWith(3, 0);
    box->SelectTap(GiftTab::Send_Request);
    Run(0.1f);
    const Ref<UIGiftBoxInupt> searchInput = box->uiSendRequest->inputSearch;
    EXPECT_TRUE(touch.Tap(searchInput->Host()));
    touch.Type("mina");
    Run(0.1f);
    EXPECT_FALSE(FriendRow(1)->IsActive());
    // Drags across the field from 40 pixels to the right of its position to 116 pixels to the
    // left, which selects the text. That must empty the filter and bring back the rows it hid.
    const Vector2 from = PixelOf(searchInput->Host());
    touch.Swipe(from + Vector2(40, 0), from - Vector2(116, 0), 0.2f);
    EXPECT_EQ(searchInput->text, "");
    EXPECT_TRUE(FriendRow(1)->IsActive());
}

TEST_F(GiftBox, ListsAtMostThirtyGiftsAndFriends) {
    OpenBoxWith(100, 100);
    Look("gifts-full");
    // The label gives the real number, 100, although the list stops at 30 rows, 000 to 029. Row 30
    // must not exist at all, rather than be hidden.
    EXPECT_EQ(GiftList()->labelGiftCount->text, "100/30 gifts");
    EXPECT_TRUE(GiftRow(29)->IsActive());
    EXPECT_FALSE(GiftRow(30));
    EXPECT_TRUE(touch.Tap(box->BtnSendRequest));
    Look("friends-full");
    EXPECT_TRUE(FriendRow(29)->IsActive());
    EXPECT_FALSE(FriendRow(30));
    EXPECT_TRUE(touch.Tap(box->BtnInviteFriends));
    Look("friends-invite");
    services->On("social.Show");
    TakeCalls("");
    EXPECT_TRUE(touch.Tap(box->uiInviteFriends->BtnSendFriendInvites));
    // One tap must open a single request, not one for each friend.
    EXPECT_EQ(TakeCalls("social.Show Request"), 1);
}

// The player chooses another tab of the lobby before the answer arrives.
TEST_F(GiftBox, CanBeLeftBeforeTheServerAnswers) {
    OpenBoxWith(3, 3);
    EXPECT_TRUE(touch.Tap(GiftList()->BtnAcceptSendAll));
    // The other tab is chosen by a direct call, since touches are blocked while the request waits.
    menu->InitButton(int(CommonDefine::eOutgameMenu::Battle));
    Run(0.5f);
    EXPECT_FALSE(box->IsActive());
    // The box is already closed when this answer comes. The answer must still release the touches
    // and remove the three gifts, so that the inbox is empty when the box opens again.
    Deliver(CPData_RecvAndSendSocialGiftAck{
        .RecvFriendPIDs = {FIRST_FRIEND_PID, FIRST_FRIEND_PID + 1, FIRST_FRIEND_PID + 2}});
    Run(1);
    EXPECT_FALSE(AreTouchesBlocked());
    OpenBox();
    EXPECT_TRUE(EmptyInbox()->Host()->IsActive());
}
