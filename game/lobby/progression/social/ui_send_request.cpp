/*
 * Lists the friends who can get a gift now, lets the player filter and tick them, and sends gifts
 * to those both visible and ticked. The rows hold the ticks themselves; the tab keeps the number
 * of rows in use and the last choice for all rows. A tap on a row is passed up to the tab, which
 * updates its buttons. When gifts were sent, the filter is cleared and the list rebuilt.
 */
#include "game/lobby/progression/social/ui_send_request.h"

#include <algorithm>

#include "game/kit/names.h"
#include "game/kit/pictures.h"
#include "game/kit/rows.h"
#include "game/lobby/progression/social/friends.h"
#include "game/lobby/progression/social/letters.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/friend_manager.h"
#include "ui/touch_area.h"

COMPONENT(UIGiftBoxInupt, TextInput)
COMPONENT(SendRequestSlot, MonoBehaviourObject)
COMPONENT(UISendRequest, MonoBehaviourObject)

// -- the filter's text field

void UIGiftBoxInupt::OnFocus(bool hasFocus) {
    // Gaining the focus runs the change handler again, even though the text is the same.
    if (hasFocus) OnChange();
}
void UIGiftBoxInupt::OnSelect(int from, int to) {
    // Equal positions are just a cursor without selected text, which must not clear the filter.
    if (from == to) return;
    SetText("");
    Submit();
}

// -- a friend's row in the list

void SendRequestSlot::OnWake() {
    // BtnOn is visible while the row is ticked, so a tap on it has to untick the row, and a tap on
    // BtnOff has to tick it.
    for (const auto& [button, isOn] : {std::pair(BtnOn, false), {BtnOff, true}})
        Clicked(button).Set(this, [this, isOn = isOn] {
            SetCheck(isOn);
            // The row doesn't know its tab, so it calls the operation by name. The tick must be
            // set before, because RefreshControls reads it.
            Host()->SendUp("RefreshControls");
        });
}

// Leaves the checkbox alone, so refilling a row keeps its tick.
void SendRequestSlot::Play(const CSocialFriendInfo& info, bool isEvenLine) {
    m_PID = info.PID;
    m_facebookName = FriendName(info.FacebookUserID, info.PID);
    ShowShortenedName(labelName, m_facebookName);
    ShowPortrait(textureProfile, info.FacebookUserID);
    Show(objBG_1, isEvenLine);
    Show(objBG_2, !isEvenLine);
}

// There is no separate flag: IsChecked reads whether BtnOn is active, so these two lines are the
// stored state.
void SendRequestSlot::SetCheck(bool isOn) {
    Show(BtnOn, isOn);
    Show(BtnOff, !isOn);
}

// -- the tab

void UISendRequest::OnWake() {
    Clicked(BtnSendRequest).Set(this, [this] { Send(); });
    Clicked(BtnSelectAll).Set(this, [this] { ToggleAll(); });
}
void UISendRequest::OnEnable() {
    Listen(QueltoNetwork::Instance().OnSendSocialGiftAck, &UISendRequest::OnSendGiftAndInvite);
    Listen(QueltoNetwork::Instance().OnNotifySocialFriendInfo, &UISendRequest::OnNotifySocialFriendInfo);
}

// Removes friends who have received a gift, even if the answer to the request was lost.
void UISendRequest::OnNotifySocialFriendInfo() {
    // If the number is the same or larger, the filter and the ticks stay as they are.
    if (FriendManager::Instance().GiftableFriends().size() < m_count) OnSendGiftAndInvite();
}

void UISendRequest::Play() {
    SetActive(true);
    // Sets the rows already in use; rows that MakeSlots adds afterwards are ticked there.
    SetCheck();
    ShowAllFriends();
}

// The ticks are set after the rebuild so that they cover the new rows as well. The controls were
// refreshed before that, so they need a second refresh.
void UISendRequest::OnSendGiftAndInvite() {
    ShowAllFriends();
    SetCheck();
    RefreshControls();
}

void UISendRequest::ShowAllFriends() {
    if (inputSearch) inputSearch->SetText("");  // clears the filter
    MakeSlots();
    RefreshControls();
    scrollBar->SetValue(0);
}

void UISendRequest::MakeSlots() {
    const std::vector<CSocialFriendInfo> friends = FriendManager::Instance().GiftableFriends();
    // Stores the new count and keeps the old one. Growing from 5 to 8 friends ticks rows 5, 6 and
    // 7, while rows 0 to 4 keep their state.
    const size_t oldCount = std::exchange(m_count, friends.size());
    FillRows(m_listSlots, objSlot, uiGrid, m_count, [&](SendRequestSlot& row, size_t i) {
        // There are three rows per line: 0 to 2 get one background, 3 to 5 the other.
        row.Play(friends[i], i / 3 % 2 == 0);
        if (i >= oldCount) row.SetCheck(true);
    });
}

// Changes only the look, so Send has to cope with an empty selection itself. An object without a
// button is ignored.
static void SetGrey(const Ref<Object>& object, bool isGrey) {
    if (const Ref<Button> button = object ? object->Get<Button>() : Ref<Button>())
        button->SetLook(isGrey ? Button::Look::Disabled : Button::Look::Normal);
}

void UISendRequest::RefreshControls() {
    const auto isShown = [](const Ref<SendRequestSlot>& row) { return row->_activeSelf(); };
    const bool isAnyShown = std::ranges::any_of(FriendRows(), isShown);
    const bool isAnyChecked = std::ranges::any_of(
        FriendRows(), [&](const Ref<SendRequestSlot>& row) { return isShown(row) && row->IsChecked(); });
    // Tells an empty list from a filter without matches: with 4 friends who are all hidden, the
    // text is "GiftboxNotFound".
    labelEmpty->SetTerm(m_count == 0 ? "GiftboxNobody" : "GiftboxNotFound");
    Show(labelEmpty, !isAnyShown);
    SetGrey(BtnSelectAll, !isAnyShown);
    SetGrey(BtnSendRequest, !isAnyChecked);
}

// -- checkboxes

void UISendRequest::SetCheck() {
    for (const Ref<SendRequestSlot>& row : FriendRows()) row->SetCheck(m_isAllSelect);
}

// Selects or deselects all friends, including those that the filter hides.
void UISendRequest::ToggleAll() {
    bool isAnyChecked = false, isAnyUnchecked = false;
    // Only visible rows are examined, although the result is applied to the hidden ones too.
    for (const Ref<SendRequestSlot>& row : FriendRows())
        if (row->_activeSelf()) (row->IsChecked() ? isAnyChecked : isAnyUnchecked) = true;
    // If the visible rows are mixed, the last choice is reversed. If all are ticked, the result is
    // false; if none is ticked, it is true.
    m_isAllSelect = isAnyChecked && isAnyUnchecked ? !m_isAllSelect : !isAnyChecked;
    SetCheck();
    RefreshControls();
}

// -- the filter

void UISendRequest::OnSearchChange() {
    if (!inputSearch) return;
    // Both sides are compared in lower case. An empty text is found in any name, so clearing the
    // field shows all rows again.
    const std::string searchedText = LowerUnicode(WithoutCodes(inputSearch->text));
    for (const Ref<SendRequestSlot>& row : FriendRows())
        Show(row, LowerUnicode(row->GetName()).find(searchedText) != std::string::npos);
    if (!searchedText.empty()) scrollBar->SetValue(0);
    // Hiding rows leaves gaps, so the grid is arranged after the visibility of all rows is set.
    if (uiGrid) uiGrid->Reposition();
    RefreshControls();
}

void UISendRequest::OnSearchSubmit() {
    // An empty field returns early and keeps the focus.
    if (!inputSearch || WithoutCodes(inputSearch->text).empty()) return;
    inputSearch->SetText("");
    inputSearch->SetFocus(false);
}

// -- sending

void UISendRequest::Send() {
    std::vector<int64_t> playerIDs;
    FacebookManager::Ids socialIDs;
    for (const Ref<SendRequestSlot>& row : FriendRows()) {
        // A ticked friend whom the filter hides gets nothing.
        if (!row->_activeSelf() || !row->IsChecked()) continue;
        playerIDs.push_back(row->GetPID());
        // A friend who is no longer in the list still gets the gift, but no message through the
        // social network.
        if (const auto info = FriendManager::Instance().GetFriendInfoID(row->GetPID()))
            socialIDs.push_back(info->FacebookUserID);
    }
    // The gifts don't depend on the message: they are requested first, even if the method returns
    // below.
    if (!playerIDs.empty()) QueltoNetwork::Instance().SendSocialGiftReq(playerIDs);
    const std::string message = GiftMessage();
    if (socialIDs.empty() || message.empty()) return;
    // The callback ignores the result and refreshes the list in either case, but only while the
    // tab is visible.
    FacebookManager::Instance().SendRequestFriend(message, socialIDs, {this, [this](bool, FacebookManager::Ids) {
                                                                           if (_activeInHierarchy())
                                                                               OnSendGiftAndInvite();
                                                                       }});
}
