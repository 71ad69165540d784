// Opens screens. Manages the stack of popups, the list of full screens, the back key, notices, and the overlay that
// blocks touches. Each scene with screens has one.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/screens/notice_type.h"
#include "game/screens/ui_popup_panel.h"

class AudioClip;
class PanelCommonPopup;
class UserTouchDefence;

using Panels = std::vector<Ref<UIPopupPanel>>;

struct UIPopupPanelSet {  // screens that are opened together
    Ref<UIPopupPanel> mainPanel;
    Panels subPanels;
    bool isBack = false;  // opens the screens by playing their out clips backwards
    bool isPopup = false;
};

class UIPopupPanelManager : public Component {
public:
    Ref<AudioClip> m_PopupOpenSound;
    FIELDS(m_PopupOpenSound)

    static UIPopupPanelManager& Instance();
    void Init();  // each scene's controller must call it first

    void PlayPopup(Ref<UIPopupPanel> popupPanel, const Panels& subPanels, bool isPopup, WithSound isSound);
    static void Play(Ref<UIPopupPanel> popupPanel, const Panels& subPanels = {});  // a full screen, without sound
    static void PlayPopup(Ref<UIPopupPanel> popupPanel, WithSound isSound);
    void CloseAll();
    void ClosePopup();  // closes popups, but not full screens
    void BackButton();
    static Ref<UIPopupPanel> CurrentMainPopupPanel() { return Instance().m_currentPopup; }

    // SetNoticePopup and SetNoticeError open a notice. The callbacks can be empty.
    using Call = std::function<void()>;
    Ref<PanelCommonPopup> panelCommonPopup() const;
    void SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback = {}, Call cancelCallback = {});
    void SetNoticePopup(const std::string& msg, NoticeType type, NoticeButtonType btnType, Call okCallback = {},
                        Call cancelCallback = {});
    void SetNoticePopup(const std::string& msg, const std::string& title, NoticeType type, NoticeButtonType btnType,
                        Call okCallback = {}, Call cancelCallback = {});
    void SetNoticeError(int errorcode, NoticeButtonType btnType = NoticeButtonType::Ok, Call okCallback = {},
                        Call cancelCallback = {});

    void AskToQuit();  // the lobby's tabs call this when the back key is pressed

    // A notice that must be answered: by a button or, except for the type OkClose, by the back key. If it closes in
    // another way, it opens again, unless WithdrawQuestion is called or the scene ends.
    struct Question {
        std::string msg, title;  // an empty message shows the texts of the type
        NoticeType type = NoticeType::None;
        NoticeButtonType btnType = NoticeButtonType::Ok;
        Call okCallback, cancelCallback;
    };
    int Ask(Question question);  // returns its number
    void AskToConfirmError(int errorcode, Call okCallback);
    void WithdrawQuestion(int number);
    bool HasQuestion() const { return !m_questions.empty(); }

    // The touch defence blocks touches and the back key for all open screens. Popups that open later can be tapped. The
    // defence ends after a delay in seconds of game time. With a delay of 0, close it when the server has answered.
    void OpenTouchDefence(float fAutoDelayTime = 0, bool isLoading = true);
    void CloseTouchDefence();
    // Blocks touches during an animation of `blocker`, until CloseTouchDefence is called or `blocker` is hidden.
    void BlockTouches(Ref<Component> blocker);
    void BlockWhileWaiting(Ref<Component> asker);  // end it with CloseTouchDefence
    void UnblockOnAnswer();  // called for most answers: allows touches, unless a screen still blocks them
    // For the social network's login. `bSW` darkens the screen after `AutoVisibleIcon` seconds.
    void SetInputDefenceBlackBack(bool bSW, float fAutoDelayTime, float AutoVisibleIcon);
    void SetInvokeTouchDefenceDelegate(Call callback) { m_pInvokeCloseTouchDefenceDelegate = std::move(callback); }
    bool IsTouchDefence() const;
    static bool IsActiveInputDefence() { return Instance().IsTouchDefence(); }

    void PlayWaitPopup(const std::string& text);
    void StopWaitPopup();
    void PauseServerTimeout(bool isPaused);  // while the player pays in the store; false restarts the timeout

    // Called when a server hasn't answered for too long. All waits have ended then.
    static inline Callback<> OnServerTimeout;
    void HandleServerTimeout();
    // Calls HandleServerTimeout when the server has been silent for this time. Stop the routine when it answers.
    static Routine LimitSilence(float seconds);
    void EndWaiting();  // ends all waits, because no answer will arrive; animations still block touches

protected:
    void OnLateFrame() override;

private:
    void OpenPanels(const UIPopupPanelSet& panels);
    void OpenPanel(const Ref<UIPopupPanel>& panel, bool isBack);
    void ReParent(const Ref<UIPopupPanel>& panel);
    void SortPopups();
    void SetTouchDefenceDepth(int depth);
    void AllowTouches(const Ref<UIPopupPanel>& popup);
    void DropClosedPopups();
    void InvokeCloseTouchDefence();
    void InvokSetBlckBack();
    Ref<PanelCommonPopup> OpenCommonPopup();
    bool IsBlocked(const Ref<UIPopupPanel>& panel) const;
    void ShowQuestion();
    void AnswerQuestion(int number, bool isOk);

    Call m_pInvokeCloseTouchDefenceDelegate;
    bool m_isAwake = false;
    int m_nOpenPopupIndex = 0;
    Ref<UIPopupPanel> m_currentPopup;          // receives the back key
    std::vector<UIPopupPanelSet> m_listPopup;  // sorted by depth, highest first
    Panels m_listPanel;                        // full screens, the last opened one at the end
    Panels m_listLevelPopups;                  // all screens opened since CloseAll, without duplicates
    Ref<Object> m_Parent;
    Ref<UserTouchDefence> m_UserTouchDefence;
    Ref<Component> m_blocker;    // the last `asker` of BlockWhileWaiting
    bool m_hasBlocker = false;   // `m_blocker` still blocks touches; UnblockOnAnswer has no effect then
    bool m_isAnimation = false;  // it does so for an animation, see BlockTouches
    double m_waitingSince = -1;  // start of waiting for a server; below 0 if not waiting
    std::vector<std::pair<int, Question>> m_questions;  // the last one is shown first
    static inline int s_lastQuestionNumber = 0;  // unique across scenes: an old number never withdraws a new question
    int m_shownQuestionNumber = 0;               // 0 if the notice isn't a question
};
