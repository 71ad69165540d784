// Shows the divisions in a row, and moves the player's marker from the old one to the new one.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

class PanelResultWeekDivisionPopup : public UIPopupPanel {
public:
    struct DivisionData {
        Ref<ClipPlayer> Slot;
        Ref<Picture> Icon;
        Maybe<Label> Name, Bonus, Info;
        Ref<Object> Effect, objClock;
        FIELDS(Slot, Icon, Name, Bonus, Info, Effect, objClock)
    };
    enum class EffectType { NONE = -1, START, CENTER, END };  // where the list is scrolled to; NONE if it doesn't move

    Ref<Object> btnConfirm, btnClose;
    Maybe<Label> labelTitle;
    Ref<Picture> textureProfile;
    std::vector<DivisionData> divisionData;  // in the order of the divisions
    Ref<ScrollView> scrollView;
    Ref<Grid> gird;
    Ref<Object> objProfile;      // marks the player's division, and moves from the old one to the new one
    float addPosition = 0.311f;  // the marker's offset from its division
    Ref<AudioClip> clipPlay, clipUp, clipMove, clipDown;
    float startWaitTime = 1.3f, moveProfile = 1.7f, moveScroll = 3;  // 1 / duration in seconds
    FIELDS(btnConfirm, btnClose, labelTitle, textureProfile, divisionData, scrollView, gird, objProfile, addPosition,
           clipPlay, clipUp, clipMove, clipDown, startWaitTime, moveProfile, moveScroll)
    FollowUp onClose;

    void OnIn(bool isFirstCall) override;
    void OnOut() override { onClose(); }
    void OnBackButton() override;  // ignored until the marker has moved; always, if the division stays the same

protected:
    void OnWake() override;

private:
    // Shows the list's start if the old division is one of the first 2, its end if the new one is one of the last 3.
    static constexpr int CHECK_INDEX = 2;
    void ShowDivisions();
    void StartDivisionChange();
    Routine PlayDivisionChange();
    float DivisionX(int index) const;
    void ScrollTo(float x);

    EffectType m_type = EffectType::NONE;
    int m_prevIndex = 0, m_currIndex = 0;
};
