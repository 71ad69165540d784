// The gifts that friends have sent: a tab of the gift box.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"
#include "world/routine.h"

// Each value except None stands for one button of the slot; None hides all three.
enum class InBoxAcceptType {
    None,
    Accept,       // can be opened, but no gift can be sent back yet
    Accept_Send,  // can be opened, and a gift is sent back
    OpenCooldown  // can't be opened yet
};

// A reusable row for one gift. Play replaces its whole content, including a running countdown.
class InBoxSlot : public MonoBehaviourObject {
public:
    Maybe<Label> labelTop, labelBottom, labelCoolDown;
    Ref<Picture> textureProfile;
    Ref<Object> BtnAcceptSend, BtnAccept, BtnCoolDown, objBG_1, objBG_2;
    FIELDS(labelTop, labelBottom, labelCoolDown, textureProfile, BtnAcceptSend, BtnAccept, BtnCoolDown, objBG_1,
           objBG_2)

    void Play(const CSocialGiftInfo& gift, bool isEvenLine);
    InBoxAcceptType AcceptType() const { return m_Accepttype; }
    // Refers to the slot's own record, so the text changes with the next Play; copy it to keep it
    // longer.
    const std::string& FriendSocialID() const { return m_friendInfo.FacebookUserID; }

protected:
    void OnWake() override;

private:
    void SetAcceptType(InBoxAcceptType type);
    // Updates the time left each frame, then plays the slot again so that the right button
    // appears.
    Routine CountDown(DateTime endTime);

    InBoxAcceptType m_Accepttype{};
    CSocialGiftInfo m_inBoxInfo;
    // A copy made by Play; later changes in the friend list show up only when the slot is played
    // again.
    CSocialFriendInfo m_friendInfo;
    bool m_isBackColor = true;
};

// A tap on BtnSendRequest only runs SendRequestCallBack, so whoever sets it decides what happens
// next.
class InBoxEmptyGift : public MonoBehaviourObject {
public:
    Ref<Object> objInvites, objLike, BtnSendFriendsInvites, BtnLike, BtnSendRequest;
    FIELDS(objInvites, objLike, BtnSendFriendsInvites, BtnLike, BtnSendRequest)
    Callback<> SendRequestCallBack;

    void Play();

protected:
    void OnWake() override;
    void OnEnable() override;
};

class InBoxEnoughGift : public MonoBehaviourObject {
public:
    Maybe<Label> labelTitle, labelGiftCount;
    Ref<InBoxSlot> objSlot;
    Ref<Grid> uiGrid;
    Ref<Object> BtnAcceptSendAll;
    Maybe<Slider> scrollBar;
    FIELDS(labelTitle, labelGiftCount, objSlot, uiGrid, BtnAcceptSendAll, scrollBar)

    void Play();
    // Refreshes the rows and the count, but not the title, which Play sets.
    void MakeSlots();

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void AcceptAll();
    void OnRecvAndSendSocialGiftAck();

    // Can hold more rows than there are gifts; the spare ones are inactive.
    std::vector<Ref<InBoxSlot>> m_listSlots;
};

// Play decides which of the two pages is visible and fills only that one.
class UIInBox : public MonoBehaviourObject {
public:
    Ref<InBoxEmptyGift> EmptyGiftInBox;
    Ref<InBoxEnoughGift> EnoughGiftInbox;
    FIELDS(EmptyGiftInBox, EnoughGiftInbox)

    void Play();
    void Out();
};
