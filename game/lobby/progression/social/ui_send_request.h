// Sends gifts to the friends who play: a tab of the gift box.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

class UIGiftBoxInupt : public TextInput {  // filters the list; selecting text clears the filter
protected:
    void OnFocus(bool hasFocus) override;
    void OnSelect(int from, int to) override;
};

class SendRequestSlot : public MonoBehaviourObject {  // a friend with a checkbox
public:
    Ref<Picture> textureProfile;
    Maybe<Label> labelName;
    Ref<Object> BtnOn, BtnOff, objBG_1, objBG_2;
    FIELDS(textureProfile, labelName, BtnOn, BtnOff, objBG_1, objBG_2)

    void Play(const CSocialFriendInfo& info, bool isEvenLine);
    void SetCheck(bool isOn);
    bool IsChecked() const { return BtnOn && BtnOn->IsActiveSelf(); }
    const std::string& GetName() const { return m_facebookName; }
    int64_t GetPID() const { return m_PID; }

protected:
    void OnWake() override;

private:
    std::string m_facebookName;
    int64_t m_PID = 0;
};

class UISendRequest : public MonoBehaviourObject {
public:
    Ref<Object> BtnSendRequest, BtnSelectAll;
    Ref<SendRequestSlot> objSlot;
    Ref<Grid> uiGrid;
    Maybe<Slider> scrollBar;
    Ref<UIGiftBoxInupt> inputSearch;
    Maybe<Label> labelEmpty;  // says why the list is empty
    FIELDS(BtnSendRequest, BtnSelectAll, objSlot, uiGrid, scrollBar, inputSearch, labelEmpty)
    OPERATIONS(OnSearchChange, OnSearchSubmit, RefreshControls)

    void Play();
    void Out() { SetActive(false); }
    void MakeSlots();  // lists the friends who can get a gift now, and selects additional rows
    void SetCheck();
    void OnSearchChange();
    void OnSearchSubmit();
    void OnSendGiftAndInvite();  // updates the list after gifts were sent
    void RefreshControls();      // updates buttons and notice; call it after each change of the rows

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    std::span<const Ref<SendRequestSlot>> FriendRows() const { return std::span(m_listSlots).first(m_count); }
    void ShowAllFriends();
    void ToggleAll();
    void Send();
    void OnNotifySocialFriendInfo();

    bool m_isAllSelect = true;
    std::vector<Ref<SendRequestSlot>> m_listSlots;
    size_t m_count = 0;  // rows in use, including those that the filter hides
};
