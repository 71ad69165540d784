// The social network's own dialogs: invitations, requests, posts, payment.
#include "game/managers/services/facebook_manager.h"

#include <algorithm>

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "io/json.h"
#include "ui/texts.h"

// Opens the social network's dialogs and turns their answers into calls of stored callbacks.
// Except for payments and messages without a title, a function first stores the caller's callback
// in a member and then shows the dialog, whose answer reaches the matching handler. The handlers
// judge the answer with IsSuccess, directly or through Recipients, and take the callback out of
// its member as they call it. Each of these kinds of dialog has one such member, so only one
// answer of a kind can be awaited properly at a time.
static SocialNetwork& Network() { return *Services::Get().social; }

// Compares names only, so a member counts as present whatever its value is. Values that aren't
// records have no members.
static bool HasMember(const Value& value, std::string_view member) {
    const auto* record = value.GetIf<Value::Record>();
    return record && std::ranges::any_of(*record, [&](const auto& entry) { return entry.first == member; });
}

// The order of the checks decides: "error" comes before "error_code", and both before "cancelled".
// For example, {"error_code": 4201} gives CANCEL, {"error_code": 100} gives ERROR, and a record
// with none of the three members gives SUCCESS.
FacebookManager::RESULT_STATE FacebookManager::IsSuccess(const std::string& answer) {
    const Value value = TryReadJson(answer);
    if (!value.GetIf<Value::Record>()) return RESULT_STATE::ERROR;
    // Both error formats tell a closed dialog from a real failure. The first is searched as raw
    // text, and the comma in the pattern keeps a longer code such as 42010 from matching.
    const auto failureState = [](bool isClosed) { return isClosed ? RESULT_STATE::CANCEL : RESULT_STATE::ERROR; };
    // 4201: the player has closed the dialog.
    if (HasMember(value, "error")) return failureState(answer.find("facebookErrorCode: 4201,") != std::string::npos);
    if (HasMember(value, "error_code")) return failureState(Format("{0}", value["error_code"]) == "4201");
    return HasMember(value, "cancelled") ? RESULT_STATE::CANCEL : RESULT_STATE::SUCCESS;
}

// Returns nullopt if the dialog was cancelled or failed.
static std::optional<FacebookManager::Ids> Recipients(const SocialAnswer& answer) {
    if (!answer.error.empty() || FacebookManager::IsSuccess(answer.text) != FacebookManager::RESULT_STATE::SUCCESS)
        return {};
    const Value value = TryReadJson(answer.text);
    // A successful answer that names no recipients field counts as failed.
    if (!HasMember(value, "to")) return {};
    FacebookManager::Ids ids = Split(value["to"].As<std::string>().value_or(""), ",");
    // Drops empty pieces, so "12,,34" gives two IDs. The list may end up empty and is still
    // returned as a success.
    std::erase(ids, "");
    return ids;
}

// Empties the member before the callback runs, so that the callback can open another dialog of the
// same kind without its new callback being wiped afterwards. No IDs at all means false, while an
// empty list means true.
static void Complete(FacebookManager::InviteFriendCompleteDelegate& completion,
                     const std::optional<FacebookManager::Ids>& ids) {
    std::exchange(completion, {})(ids.has_value(), ids.value_or(FacebookManager::Ids()));
}

// An empty recipient list, a null filter and a maximum of 0 are left out of the parameters instead
// of being sent as empty values. A null `onAnswer` means that nobody hears the answer.
void FacebookManager::OpenDialog(const std::string& title, const std::string& message, const Ids& recipientIDs,
                                 int maxRecipients, const char* recipientFilter,
                                 void (FacebookManager::*onAnswer)(const SocialAnswer&)) {
    Value::Record parameters{{"message", message}, {"title", title}, {"data", ""}};
    if (!recipientIDs.empty()) parameters.emplace_back("to", Value(recipientIDs));
    if (recipientFilter) parameters.emplace_back("filters", Value(Value::List{recipientFilter}));
    if (maxRecipients) parameters.emplace_back("max_recipients", maxRecipients);
    Pending<SocialAnswer> answer = Network().Show(SocialDialog::Request, Value(std::move(parameters)));
    if (onAnswer) answer.Finished().Add(this, onAnswer);
}

void FacebookManager::InviteFriend(const std::string& message, InviteFriendCompleteDelegate completion) {
    InviteFriend(message, {}, std::move(completion));
}

// Ignores the IDs: the player chooses among friends who don't play yet.
void FacebookManager::InviteFriend(const std::string& message, const Ids&, InviteFriendCompleteDelegate completion) {
    // Must happen before the dialog opens, because OnInviteFriendCallback takes the callback from
    // this member.
    m_inviteFriendCompleteDelegate = std::move(completion);
    OpenDialog("", message, {}, 0, "app_non_users", &FacebookManager::OnInviteFriendCallback);
}

void FacebookManager::OnInviteFriendCallback(const SocialAnswer& answer) {
    const std::optional<Ids> ids = Recipients(answer);
    // The server hears only of invitations with at least one recipient, and before the caller
    // does.
    if (ids && !ids->empty()) QueltoNetwork::Instance().NotifyInviteFacebookFriendInfo(*ids, "");
    Complete(m_inviteFriendCompleteDelegate, ids);
}

void FacebookManager::SendRequestFriend(const std::string& message, const Ids& facebookIDs,
                                        SendRequestFriendCompleteDelegate completion) {
    m_sendrequesFriendCompleteDelegate = std::move(completion);
    // The limit equals the number of given IDs, for example 3 for three friends. Without IDs, both
    // the recipients and the limit are omitted.
    OpenDialog("", message, facebookIDs, int(facebookIDs.size()), nullptr,
               &FacebookManager::OnSendRequestFriendCallback);
}

void FacebookManager::OnSendRequestFriendCallback(const SocialAnswer& answer) {
    Complete(m_sendrequesFriendCompleteDelegate, Recipients(answer));
}

void FacebookManager::SendMsgToFriend(const std::string& message, const Ids& facebookIDs) {
    // An empty message opens no dialog. The overload with a title has no such check.
    if (!message.empty()) OpenDialog("", message, facebookIDs, int(facebookIDs.size()), nullptr, nullptr);
}

void FacebookManager::SendMsgToFriend(const std::string& title, const std::string& message, const Ids& facebookIDs,
                                      SendMsgToFriendCompleteDelegate completion) {
    m_SendMsgToFriendCompleteDelegate = std::move(completion);
    OpenDialog(title, message, facebookIDs, 0, nullptr, &FacebookManager::OnSendMsgToFriendCallback);
}

void FacebookManager::OnSendMsgToFriendCallback(const SocialAnswer& answer) {
    // The flag is checked first, so a cancelled dialog gives false even if its text would pass as
    // a success.
    Complete(m_SendMsgToFriendCompleteDelegate, answer.cancelled ? std::nullopt : Recipients(answer));
}

void FacebookManager::Feed(const std::string& link, const std::string& linkName, const std::string& description,
                           const std::string& pictureLink, const std::string& facebookID,
                           FeedCompleteDelegate completion) {
    m_feedCompleteDelegate = std::move(completion);
    const Value parameters(Value::Record{{"to", facebookID},
                                         {"link", link},
                                         {"name", linkName},
                                         {"caption", "QUELTO"},
                                         {"description", description},
                                         {"picture", pictureLink},
                                         {"source", ""}});
    Network().Show(SocialDialog::Feed, parameters).Finished().Add(this, &FacebookManager::OnFeedCallback);
}

void FacebookManager::OnFeedCallback(const SocialAnswer& answer) {
    const Value value = TryReadJson(answer.text);
    const char* idKeys[] = {"callback_id", "postId", "id", "post_id"};
    // One of these names is enough. An answer of {} passes IsSuccess but has no ID of a post, so
    // the caller gets false.
    const bool isPosted = std::ranges::any_of(idKeys, [&](const char* key) { return HasMember(value, key); });
    std::exchange(m_feedCompleteDelegate,
                  {})(answer.error.empty() && IsSuccess(answer.text) == RESULT_STATE::SUCCESS && isPosted);
}

void FacebookManager::Pay(const std::string& productID, int quantity, const std::string& requestID,
                          PayCompleteDelegate) {
    // Only the part of the product ID after the last dot goes into the translated text, for
    // example "gold" for "shop.gold".
    const Value parameters(
        Value::Record{{"product", Texts::Translate("FacebookPay_ProductUrl", Split(productID, ".").back())},
                      {"action", "purchaseitem"},
                      {"quantity", quantity},
                      {"request_id", requestID}});
    (void)Network().Show(SocialDialog::Pay, parameters);  // the answer is ignored, and the caller isn't called back
}
