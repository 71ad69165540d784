// Invites friends who don't play yet: a tab of the gift box.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"

class UIInviteFriends : public MonoBehaviourObject {
public:
    Ref<Object> BtnSendFriendInvites;
    Maybe<Label> labelReward;
    FIELDS(BtnSendFriendInvites, labelReward)

    void Play();
    void Out() { SetActive(false); }
};
