/*
 * Fills the inbox tab and handles its buttons. The tab shows a list of gifts, a page for an empty
 * inbox, or neither if the player isn't logged in to the social network. Each slot of the list
 * compares the sender's cooldowns with the server's time to choose its button, and plays itself
 * again when a countdown ends. A tap on a gift only sends a request; the list is rebuilt when the
 * answer arrives.
 */
#include "game/lobby/progression/social/ui_in_box.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/names.h"
#include "game/kit/pictures.h"
#include "game/kit/rows.h"
#include "game/lobby/progression/social/friends.h"
#include "game/lobby/progression/social/like_page.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/refdata/data_manager.h"
#include "ui/touch_area.h"

COMPONENT(InBoxSlot, MonoBehaviourObject)
COMPONENT(InBoxEmptyGift, MonoBehaviourObject)
COMPONENT(InBoxEnoughGift, MonoBehaviourObject)
COMPONENT(UIInBox, MonoBehaviourObject)

static constexpr int64_t ALL_FRIENDS = -1;  // friendPID that opens all gifts that can be opened now

// Takes the PID of one sender or ALL_FRIENDS. One request serves both accept buttons, so what is
// sent back isn't decided here.
static void OpenGift(int64_t friendPID) { QueltoNetwork::Instance().RecvAndSendSocialGiftReq(friendPID); }

// -- a gift

void InBoxSlot::OnWake() {
    Clicked(BtnAccept).Set(this, [this] { OpenGift(m_inBoxInfo.FriendPID); });
    Clicked(BtnAcceptSend).Set(this, [this] {
        // The only difference from BtnAccept is this message to the sender, which is skipped if no
        // social ID is known.
        if (!FriendSocialID().empty()) FacebookManager::Instance().SendMsgToFriend(GiftMessage(), {FriendSocialID()});
        OpenGift(m_inBoxInfo.FriendPID);
    });
}

// The cooldown for receiving is checked first, since a gift that can't be opened can't be answered
// either. At 12:00, a receive cooldown until 12:30 gives OpenCooldown; if it ended at 11:00 and
// the send cooldown lasts until 13:00, the result is Accept; if both have ended, it is
// Accept_Send.
static InBoxAcceptType AcceptTypeOf(const CSocialFriendInfo& sender) {
    const DateTime now = QueltoNetwork::Instance().ServerTime();
    if (sender.ExpireRecvGiftCoolTime > now) return InBoxAcceptType::OpenCooldown;
    return sender.ExpireSendGiftCoolTime > now ? InBoxAcceptType::Accept : InBoxAcceptType::Accept_Send;
}

// Shows a gift. The buttons are hidden if the sender isn't in the friend list loaded from the social network.
void InBoxSlot::Play(const CSocialGiftInfo& gift, bool isEvenLine) {
    // The gift and the background are kept so that CountDown can play the slot again.
    m_inBoxInfo = gift;
    m_isBackColor = isEvenLine;
    // For an unknown sender a default record replaces the one from the slot's previous use.
    m_friendInfo = FriendManager::Instance().GetFriendInfoID(gift.FriendPID).value_or(CSocialFriendInfo());
    const bool isFriend = FacebookManager::Instance().GetAppFriendInfo(FriendSocialID());
    Show(objBG_1, isEvenLine);
    Show(objBG_2, !isEvenLine);
    ShowShortenedName(labelTop, FriendName(FriendSocialID(), gift.FriendPID));
    // The amount comes from the configuration and is the same for each gift.
    labelBottom->SetText(Format("{0:n0}", ConfigValue("GiftGoldAmount")));
    ShowPortrait(textureProfile, isFriend ? FriendSocialID() : "");
    SetAcceptType(isFriend ? AcceptTypeOf(m_friendInfo) : InBoxAcceptType::None);
}

void InBoxSlot::SetAcceptType(InBoxAcceptType type) {
    m_Accepttype = type;
    Show(BtnAccept, type == InBoxAcceptType::Accept);
    Show(BtnAcceptSend, type == InBoxAcceptType::Accept_Send);
    Show(BtnCoolDown, type == InBoxAcceptType::OpenCooldown);
    // Slots are reused, so a countdown from an earlier gift has to end before the label gets a new
    // one.
    Stop("CountDown");
    if (type == InBoxAcceptType::OpenCooldown) Start("CountDown", CountDown(m_friendInfo.ExpireRecvGiftCoolTime));
}

Routine InBoxSlot::CountDown(DateTime endTime) {
    // Runs up to one second past the end, so that the cooldown has expired when Play compares the
    // times again.
    while (QueltoNetwork::GetRemainTime(endTime).TotalSeconds() > -1) {
        labelCoolDown->SetText(TimeLeft(endTime));
        co_await NextFrame();
    }
    // This must stay the last step, because Play leads to SetAcceptType, which stops this very
    // routine.
    Play(m_inBoxInfo, m_isBackColor);
}

// -- empty inbox

void InBoxEmptyGift::OnWake() {
    Clicked(BtnSendFriendsInvites).Set(this, [] { InviteFriends(); });
    Clicked(BtnLike).Set(this, [this] { RequestLikeGift(*this); });
    Clicked(BtnSendRequest).Set(this, [this] { SendRequestCallBack(); });
}

void InBoxEmptyGift::OnEnable() {  // updates the buttons after a tap on "like us", here or in the options
    Listen(QueltoNetwork::Instance().OnFacebookLikeRewardAck, &InBoxEmptyGift::Play);
}

// Exactly one of the two objects is shown, depending on whether the like is already recorded in
// the account.
void InBoxEmptyGift::Play() {
    Show(objInvites, AccountManager::Instance().IsFacebookLike);
    Show(objLike, !AccountManager::Instance().IsFacebookLike);
}

// -- list of gifts

void InBoxEnoughGift::OnWake() {
    Clicked(BtnAcceptSendAll).Set(this, [this] { AcceptAll(); });
}
void InBoxEnoughGift::OnEnable() {
    Listen(QueltoNetwork::Instance().OnRecvAndSendSocialGiftAck, &InBoxEnoughGift::OnRecvAndSendSocialGiftAck);
}

void InBoxEnoughGift::Play() {
    const int32_t minutes = ConfigValue("GiftOpenInterval");
    // From one hour on, the text gets hours and minutes: 90 becomes 1 and 30, while 45 uses the
    // text with minutes alone.
    if (minutes >= 60)
        labelTitle->SetTerm("GiftboxInboxInfo_hours", minutes / 60, minutes % 60);
    else
        labelTitle->SetTerm("GiftboxInboxInfo_minute", minutes);
    MakeSlots();
}

// The slots are refilled from the start on each call. Slots 0 and 1 get one background, 2 and 3
// the other, 4 and 5 the first again.
void InBoxEnoughGift::MakeSlots() {
    const std::vector<CSocialGiftInfo>& gifts = GiftBoxManager::Instance().GetInBox();
    // A negative capacity is raised to 0 below; converted to size_t directly, it would become a
    // huge number of rows.
    const int32_t capacity = ConfigValue("GiftBoxSize");
    // Shows the full number of gifts even if there are fewer rows: with 60 gifts and a capacity of
    // 50, the label gets 60 and 50, and 50 rows are filled.
    labelGiftCount->SetTerm("GiftboxInboxNum", int32_t(gifts.size()), capacity);
    // There are two slots per line, and the background alternates between lines.
    FillRows(m_listSlots, objSlot, uiGrid, std::min(gifts.size(), size_t(std::max(capacity, 0))),
             [&](InBoxSlot& row, size_t i) { row.Play(gifts[i], i / 2 % 2 == 0); });
}

void InBoxEnoughGift::OnRecvAndSendSocialGiftAck() {
    MakeSlots();
    scrollBar->SetValue(0);
}

// Collects the senders who can get a gift back from the visible rows, and sends them one message
// together. Rows no longer in use stay in m_listSlots, hence the check for active ones.
void InBoxEnoughGift::AcceptAll() {
    FacebookManager::Ids socialIDs;
    for (const Ref<InBoxSlot>& row : m_listSlots)
        if (row->_activeSelf() && row->AcceptType() == InBoxAcceptType::Accept_Send && !row->FriendSocialID().empty())
            socialIDs.push_back(row->FriendSocialID());
    if (!socialIDs.empty()) FacebookManager::Instance().SendMsgToFriend(GiftMessage(), socialIDs);
    // Sent even if nobody gets a message, since there may be gifts that can only be opened.
    OpenGift(ALL_FRIENDS);
}

// -- the tab

void UIInBox::Play() {
    SetActive(true);
    const bool isLoggedIn = FacebookManager::Instance().IsLoggedIn();
    const bool hasGifts = GiftBoxManager::Instance().InBoxCount() > 0;
    Show(EnoughGiftInbox, isLoggedIn && hasGifts);
    Show(EmptyGiftInBox, isLoggedIn && !hasGifts);
    // Both pages are hidden by now, so a player who isn't logged in sees neither.
    if (!isLoggedIn) return;
    if (hasGifts && EnoughGiftInbox) EnoughGiftInbox->Play();
    if (!hasGifts && EmptyGiftInBox) EmptyGiftInBox->Play();
}

// Hides the two pages but leaves the tab's own object active.
void UIInBox::Out() {
    Show(EmptyGiftInBox, false);
    Show(EnoughGiftInbox, false);
}
