// Through this every screen is shown: the stack of popups, the chain of full screens, the back key, notices, and the
// overlay that holds back touches while an answer is awaited. Each scene with screens has one.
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

struct UIPopupPanelSet {  // one opening
    Ref<UIPopupPanel> mainPanel;
    Panels subPanels;
    bool isBack = false;  // comes in with BackIn
    bool isPopup = false;
};

class UIPopupPanelManager : public Component {
public:
    Ref<AudioClip> m_PopupOpenSound;
    FIELDS(m_PopupOpenSound)

    static UIPopupPanelManager& Instance();
    void Init();  // once a manager; each scene's controller calls it first

    void PlayPopup(Ref<UIPopupPanel> popupPanel, const Panels& subPanels, bool isPopup, WithSound isSound);
    static void Play(Ref<UIPopupPanel> popupPanel, const Panels& subPanels = {});  // a full screen, without sound
    static void PlayPopup(Ref<UIPopupPanel> popupPanel, WithSound isSound);
    void CloseAll();
    void ClosePopup();  // full screens stay
    void BackButton();
    static Ref<UIPopupPanel> CurrentMainPopupPanel() { return Instance().m_currentPopup; }

    // Notices. The callbacks may be empty.
    using Call = std::function<void()>;
    Ref<PanelCommonPopup> panelCommonPopup() const;
    void SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback = {}, Call cancelCallback = {});
    void SetNoticePopup(const std::string& msg, NoticeType type, NoticeButtonType btnType, Call okCallback = {},
                        Call cancelCallback = {});
    void SetNoticePopup(const std::string& msg, const std::string& title, NoticeType type, NoticeButtonType btnType,
                        Call okCallback = {}, Call cancelCallback = {});
    void SetNoticeError(int errorcode, NoticeButtonType btnType = NoticeButtonType::Ok, Call okCallback = {},
                        Call cancelCallback = {});

    void AskToQuit();  // what the back key leads to on a full screen

    // A notice that something waits for. Another one may take its place and the back key may close it, but it comes
    // back until one of its buttons was tapped, or the answer is no longer needed.
    struct Question {
        std::string msg, title;  // an empty message: the texts of the type
        NoticeType type = NoticeType::None;
        NoticeButtonType btnType = NoticeButtonType::Ok;
        Call okCallback, cancelCallback;
    };
    int Ask(Question question);  // its number
    void AskError(int errorcode, Call okCallback);
    void Withdraw(int number);

    // The touch defence holds back touches and the back key from all that is open. A popup that opens while it is up
    // can be tapped; whoever raised the defence still closes it. Delays are game time in seconds; 0: a server is
    // awaited, and the defence stays until then.
    void OpenTouchDefence(float fAutoDelayTime = 0, bool isLoading = true);
    void CloseTouchDefence();
    // For what a screen plays, however long. Whatever takes the screen away lets the touches go, too.
    void HoldTouches(Ref<Component> player);
    enum class Ring { Shown, Hidden };                                      // that something loads
    void HoldUntilAnswered(Ref<Component> asker, Ring ring = Ring::Shown);  // the same while it waits for a server
    void EndRequest();  // an answer has come: touches are free, unless a screen plays something meanwhile
    // For what covers the game, such as a login: with `bSW` the screen grows dark after `AutoVisibleIcon` seconds.
    void SetInputDefenceBlackBack(bool bSW, float fAutoDelayTime, float AutoVisibleIcon);
    void SetInvokeTouchDefenceDelegate(Call callback) { m_pInvokeCloseTouchDefenceDelegate = std::move(callback); }
    bool IsTouchDefence() const;
    static bool IsActiveInputDefence() { return Instance().IsTouchDefence(); }

    void PlayWaitPopup(const std::string& text);
    void StopWaitPopup();
    void WaitForStore(bool isOn);  // the wait popup stands there for the player himself, who takes his time

    // Nobody is held for good: when a server has stayed silent for too long, all who wait are free, and this is called.
    static inline Callback<> OnSilence;
    void EndInSilence();
    void EndWaiting();  // no answer will come any more

protected:
    void OnLate() override;

private:
    void BringIn(const UIPopupPanelSet& set);
    void BringIn(const Ref<UIPopupPanel>& panel, bool isBack);
    void ReParent(const Ref<UIPopupPanel>& panel);
    void SortPopups();
    void SetTouchDefenceDepth(int depth);
    void LetTouch(const Ref<UIPopupPanel>& popup);
    void DropClosedPopups();
    void InvokeCloseTouchDefence();
    void InvokSetBlckBack();
    Ref<PanelCommonPopup> ShownCommonPopup();
    bool IsHeldBack(const Ref<UIPopupPanel>& panel) const;
    void ShowQuestion();
    void Answer(int number, bool isOk);

    Call m_pInvokeCloseTouchDefenceDelegate;
    bool m_isAwake = false;
    int m_nOpenPopupIndex = 0;
    Ref<UIPopupPanel> m_currentPopup;          // receives the back key
    std::vector<UIPopupPanelSet> m_listPopup;  // highest depth first
    Panels m_listPanel;                        // full screens, in the order in which they were last opened
    Panels m_listLevelPopups;                  // everything that was ever opened, each once
    Ref<Object> m_Parent;
    Ref<UserTouchDefence> m_UserTouchDefence;
    Ref<Component> m_player;  // holds the touches
    bool m_isHeld = false;
    double m_waitingSince = -1;                         // for a server; below 0: nobody does
    std::vector<std::pair<int, Question>> m_questions;  // the latest one is shown first
    static inline int s_lastQuestion = 0;               // whoever asked in a scene before withdraws nobody else's
    int m_shownQuestion = 0;                            // 0: the notice is another one
};
