/*
 * Supplies the name of a friend and the texts for gifts and invitations, from the Facebook friend
 * data and the game's configuration.
 */
#include "game/lobby/progression/social/friends.h"

#include "game/managers/services/facebook_manager.h"
#include "game/refdata/data_manager.h"
#include "ui/texts.h"

static std::string ConfiguredText(NORQ::ReferenceTable::TextSetting key) {
    // The configuration holds a text key, not the text, so a second lookup translates it.
    return Texts::Translate(NORQ::ReferenceTable::DataManager::GetRefCommonconfigValue(key));
}

std::string FriendName(const std::string& socialID, int64_t playerPID) {
    const FacebookFriend* info = FacebookManager::Instance().GetAppFriendInfo(socialID);
    // Falls back to the player's id if the social id isn't among the known friends.
    return info ? info->name : std::to_string(playerPID);
}

std::string GiftMessage() { return ConfiguredText("FB_SendGiftTextKey"); }

void InviteFriends() {
    // An empty text sends no invitation.
    if (const std::string message = ConfiguredText("InviteMessageKey"); !message.empty())
        FacebookManager::Instance().InviteFriend(message, {});
}
