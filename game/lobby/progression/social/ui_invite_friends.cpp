/*
 * Shows the invite tab, connects its button to the invitation of friends and puts the configured
 * amount of gold into the reward text.
 */
#include "game/lobby/progression/social/ui_invite_friends.h"

#include "game/lobby/progression/social/friends.h"
#include "game/refdata/data_manager.h"
#include "ui/touch_area.h"

COMPONENT(UIInviteFriends, MonoBehaviourObject)

void UIInviteFriends::Play() {
    SetActive(true);
    Clicked(BtnSendFriendInvites).Set(this, [] { InviteFriends(); });
    labelReward->SetTerm("GiftboxInviteInfo",
                         NORQ::ReferenceTable::DataManager::GetRefCommonconfigValueToInt("GiftGoldAmount"));
}
