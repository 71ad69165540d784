/*
 * Routes opened screens into a depth-sorted popup stack or a list of full screens, and lets
 * OnLateFrame tidy both up before it passes on the back key. One overlay serves server waits,
 * animations and timed blocks; m_waitingSince, m_hasBlocker and m_isAnimation tell which of them
 * holds it, and OpenTouchDefence resets all three, so callers set them after it. Questions stay
 * queued until they are answered or withdrawn, and share a single notice popup with ordinary
 * notices. Init must have created the overlay before touches can be blocked.
 */
#include "game/screens/ui_popup_panel_manager.h"

#include <algorithm>

#include "audio/audio.h"
#include "core/flag.h"
#include "core/text.h"
#include "game/foundation/input_helper.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/answers.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/user_touch_defence.h"
#include "ui/layer.h"
#include "ui/texts.h"
#include "world/world.h"

COMPONENT(UIPopupPanelManager, Component)

static constexpr int TOUCH_DEFENCE_DEPTH = 20000;  // above all screens that are already open

UIPopupPanelManager& UIPopupPanelManager::Instance() {
    static Ref<UIPopupPanelManager> instance;
    if (!instance) instance = World::Current().Find<UIPopupPanelManager>();
    if (!instance) instance = Utility::EditmodeCreateGameObject<UIPopupPanelManager>("UIPopupPanelManager");
    return *instance;
}

void UIPopupPanelManager::Init() {
    // A second call must not create another overlay.
    if (m_isAwake) return;
    m_isAwake = true;
    m_nOpenPopupIndex = 0;
    m_Parent = PrefabManager::Instance().m_tfParent;
    if (!m_Parent) return;

    m_currentPopup = {};
    Ref<Object> overlay = Utility::InstantiatePanel("UI/UserTouchDefence", m_Parent, {});
    if (!overlay) return;
    overlay->SetActive(true);
    m_UserTouchDefence = overlay->Get<UserTouchDefence>();
    if (m_UserTouchDefence) m_UserTouchDefence->Init();
    SetTouchDefenceDepth(TOUCH_DEFENCE_DEPTH);
}

// -- opening and closing

void UIPopupPanelManager::Play(Ref<UIPopupPanel> popupPanel, const Panels& subPanels) {
    constexpr bool isPopup = false, isSound = false;
    Instance().PlayPopup(popupPanel, subPanels, isPopup, isSound);
}

void UIPopupPanelManager::PlayPopup(Ref<UIPopupPanel> popupPanel, WithSound isSound) {
    constexpr bool isPopup = true;
    Instance().PlayPopup(popupPanel, {}, isPopup, isSound);
}

void UIPopupPanelManager::PlayPopup(Ref<UIPopupPanel> popupPanel, const Panels& subPanels, bool isPopup,
                                    WithSound isSound) {
    if (!popupPanel) return;
    if (isPopup && isSound && m_PopupOpenSound) AudioManager::Instance().PlayAudioClip(m_PopupOpenSound);
    OpenPanels({.mainPanel = popupPanel, .subPanels = subPanels, .isPopup = isPopup});
}

void UIPopupPanelManager::OpenPanels(const UIPopupPanelSet& panels) {
    // With one layer of layout depth 1 each, the first two popups get the depths 3 and 5. The step
    // of 2 leaves depth 4 free for the overlay, see AllowTouches. If the first popup closes, the
    // next one gets offset 6, because 4 is still in use.
    if (panels.isPopup) {
        // This isn't the number of open popups: after one of them closes, the others keep their depths.
        m_nOpenPopupIndex = m_listPopup.empty() ? 1 : m_nOpenPopupIndex + 1;
        panels.mainPanel->PanelDepth(2 * m_nOpenPopupIndex);
        // A popup that is already open gets a second entry. Both refer to the same screen, so
        // DropClosedPopups removes them together.
        m_listPopup.push_back(panels);
        // Reads the current depths, so PanelDepth must have been called before.
        SortPopups();
        m_currentPopup = m_listPopup.front().mainPanel ? m_listPopup.front().mainPanel : panels.mainPanel;
    } else {
        // A full screen that is opened again moves to the end instead of being listed twice.
        std::erase(m_listPanel, panels.mainPanel);
        m_listPanel.push_back(panels.mainPanel);
    }
    ReParent(panels.mainPanel);
    // Needs the final depths, and must follow ReParent so that the overlay ends up behind the
    // popup in the order of siblings.
    if (panels.isPopup) AllowTouches(panels.mainPanel);
    if (std::ranges::find(m_listLevelPopups, panels.mainPanel) == m_listLevelPopups.end())
        m_listLevelPopups.push_back(panels.mainPanel);

    // Sub-panels open before the main panel, so their OnIn runs first. They get no entry of their
    // own in the stack and don't receive the back key through it.
    for (const Ref<UIPopupPanel>& panel : panels.subPanels) {
        if (!panel) continue;
        ReParent(panel);
        OpenPanel(panel, panels.isBack);
        if (std::ranges::find(m_listLevelPopups, panel) == m_listLevelPopups.end()) m_listLevelPopups.push_back(panel);
    }
    OpenPanel(panels.mainPanel, panels.isBack);
}

void UIPopupPanelManager::OpenPanel(const Ref<UIPopupPanel>& panel, bool isBack) {
    if (isBack)
        panel->BackIn();
    else
        panel->In();
}

// Sorts by depth, highest first.
void UIPopupPanelManager::SortPopups() {
    std::ranges::stable_sort(m_listPopup, [](const UIPopupPanelSet& a, const UIPopupPanelSet& b) {
        // Null entries go to the end. Two nulls compare as equal, which the sort requires of its
        // comparison.
        if (!a.mainPanel || !b.mainPanel) return bool(a.mainPanel) && !b.mainPanel;
        return a.mainPanel->CalculatePanelDepth() > b.mainPanel->CalculatePanelDepth();
    });
}

void UIPopupPanelManager::ReParent(const Ref<UIPopupPanel>& panel) {
    if (!panel->IsIn3DCamera()) panel->Host()->SetParent(m_Parent, Keep::Local);
}

void UIPopupPanelManager::CloseAll() {
    m_listPopup.clear();
    m_listPanel.clear();
    // OutNow calls OnOut, which a screen may use to open or close others. The loop therefore runs
    // over a local list, and the member is empty before it starts.
    const Panels openPanels = std::move(m_listLevelPopups);
    m_listLevelPopups.clear();
    for (const Ref<UIPopupPanel>& panel : openPanels)
        if (panel) panel->OutNow();
    m_nOpenPopupIndex = 0;
    m_currentPopup = {};
}

void UIPopupPanelManager::ClosePopup() {
    const std::vector<UIPopupPanelSet> popups = std::move(m_listPopup);
    m_listPopup.clear();
    for (const UIPopupPanelSet& popup : popups) {
        if (popup.mainPanel) popup.mainPanel->OutNow();
        // Sub-panels are closed only through their set. All these screens stay in
        // m_listLevelPopups, which does no harm: OutNow ignores inactive ones.
        for (const Ref<UIPopupPanel>& subPanel : popup.subPanels)
            if (subPanel) subPanel->OutNow();
    }
    m_nOpenPopupIndex = 0;
    m_currentPopup = {};
}

// -- each frame, after the screens' updates

void UIPopupPanelManager::OnLateFrame() {
    // Comes before the back key is handled, so that m_currentPopup is a popup that is still open.
    DropClosedPopups();
    // Looks only at the last screen. A closed one further down stays listed until it becomes the
    // last.
    if (!m_listPanel.empty() && (!m_listPanel.back() || !m_listPanel.back()->IsActive())) m_listPanel.pop_back();
    if (m_hasBlocker && !(m_blocker && m_blocker->Host()->IsActive())) CloseTouchDefence();
    // Ends the wait when nothing on the screen shows it any more. This must precede the overdue
    // check, or a finished wait could still time out.
    if (!IsTouchDefence() && !PrefabManager::Shown<PanelWaitPopup>()) m_waitingSince = -1;
    const bool isOverdue = m_waitingSince >= 0 && Waiting::IsOverdue(m_waitingSince);
    // ForgetOverdue stands first so that it runs each frame, even if isOverdue is already true.
    if (Waiting::ForgetOverdue() || isOverdue) HandleServerTimeout();
    if (InputHelper::IsPressedBackButton()) BackButton();
    // Brings back a question whose notice was closed without an answer. It also shows a question
    // that an ordinary notice has replaced, once that notice is gone.
    if (!m_questions.empty() && !PrefabManager::Shown<PanelCommonPopup>()) ShowQuestion();
}

// Removes closed popups from the whole stack, not just its top, so that none of them receives the back key.
void UIPopupPanelManager::DropClosedPopups() {
    std::erase_if(m_listPopup, [](const UIPopupPanelSet& popup) {
        // IsFirstOut removes a popup while its out clip is still playing; otherwise it stays until
        // its object is inactive.
        return !popup.mainPanel || !popup.mainPanel->IsActive() || popup.mainPanel->IsFirstOut();
    });
    m_currentPopup = m_listPopup.empty() ? Ref<UIPopupPanel>() : m_listPopup.front().mainPanel;
}

// True if the overlay that blocks touches covers `panel`, which must not receive the back key then.
bool UIPopupPanelManager::IsBlocked(const Ref<UIPopupPanel>& panel) const {
    const Ref<DrawLayer> overlay = IsTouchDefence() ? m_UserTouchDefence->Host()->Get<DrawLayer>() : Ref<DrawLayer>();
    // With the overlay at 20000, a popup at depth 5 is blocked. After AllowTouches has moved the
    // overlay to 4, it isn't. Without a popup the result is true during a touch defence, so full
    // screens don't get the key either.
    return IsTouchDefence() && !(panel && overlay && panel->CalculatePanelDepth() > overlay->depth);
}

void UIPopupPanelManager::BackButton() {
    // A closing popup swallows the key, so that a second press doesn't reach the screen below.
    if (IsBlocked(m_currentPopup) || (m_currentPopup && m_currentPopup->IsClosing())) return;
    if (m_currentPopup)
        m_currentPopup->OnBackButton();
    else if (!m_listPanel.empty() && m_listPanel.back())
        m_listPanel.back()->OnBackButton();
}

// -- notices

Ref<PanelCommonPopup> UIPopupPanelManager::panelCommonPopup() const { return PrefabManager::Get<PanelCommonPopup>(); }

Ref<PanelCommonPopup> UIPopupPanelManager::OpenCommonPopup() {
    // The notice may now show something other than a question. ShowQuestion sets the number again
    // afterwards.
    m_shownQuestionNumber = 0;
    Ref<PanelCommonPopup> popup = panelCommonPopup();
    if (popup && popup->IsActive() && popup == m_currentPopup)
        AllowTouches(popup);
    else
        PlayPopup(popup, WITH_SOUND);  // if it is open below another popup, moves it to the top
    return popup;
}

void UIPopupPanelManager::SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback,
                                         Call cancelCallback) {
    Ref<PanelCommonPopup> popup = panelCommonPopup();
    if (!popup) return;
    popup->SetNoticePopup(type, btnType, std::move(okCallback), std::move(cancelCallback), "");
    OpenCommonPopup();
}

void UIPopupPanelManager::SetNoticePopup(const std::string& msg, NoticeType type, NoticeButtonType btnType,
                                         Call okCallback, Call cancelCallback) {
    if (Ref<PanelCommonPopup> popup = OpenCommonPopup())
        popup->SetNoticePopup(type, btnType, std::move(okCallback), std::move(cancelCallback), msg);
}

void UIPopupPanelManager::SetNoticePopup(const std::string& msg, const std::string& title, NoticeType type,
                                         NoticeButtonType btnType, Call okCallback, Call cancelCallback) {
    if (Ref<PanelCommonPopup> popup = OpenCommonPopup())
        popup->SetNoticePopup(type, btnType, std::move(okCallback), std::move(cancelCallback), msg, title);
}

static std::string ErrorText(int code) {
    // Code 17 is looked up as "Error_17". If there is no text for it, the notice shows this term,
    // so the code stays visible.
    const std::string term = Format("Error_{0}", code);
    const std::string text = Texts::Translate(term);
    return text.empty() ? term : text;
}

void UIPopupPanelManager::SetNoticeError(int errorcode, NoticeButtonType btnType, Call okCallback,
                                         Call cancelCallback) {
    SetNoticePopup(ErrorText(errorcode), NoticeType::ErrorCode, btnType, std::move(okCallback),
                   std::move(cancelCallback));
}

// -- notices that must be answered

void UIPopupPanelManager::AskToConfirmError(int errorcode, Call okCallback) {
    // Without a cancelCallback, a cancel answer just removes the question.
    Ask({.msg = ErrorText(errorcode), .type = NoticeType::ErrorCode, .okCallback = std::move(okCallback)});
}

void UIPopupPanelManager::AskToQuit() {
    SetNoticePopup(NoticeType::Quit, NoticeButtonType::CancelOk, [] { World::Current().LoadScene("quit"); });
}

int UIPopupPanelManager::Ask(Question question) {
    // The counter is raised first, so numbers start at 1 and 0 can mean "no question".
    m_questions.emplace_back(++s_lastQuestionNumber, std::move(question));
    ShowQuestion();
    return s_lastQuestionNumber;
}

void UIPopupPanelManager::ShowQuestion() {
    // m_questions must not be empty here. The entry is copied, so it stays valid if the list
    // changes while the notice opens.
    const auto [number, question] = m_questions.back();
    // The buttons carry the number, not a position in the list, so they still find their question
    // after others were added or removed.
    const auto answerWith = [this, number = number](bool isOk) { return [=, this] { AnswerQuestion(number, isOk); }; };
    // A title without a message is ignored.
    if (question.msg.empty())
        SetNoticePopup(question.type, question.btnType, answerWith(true), answerWith(false));
    else if (question.title.empty())
        SetNoticePopup(question.msg, question.type, question.btnType, answerWith(true), answerWith(false));
    else
        SetNoticePopup(question.msg, question.title, question.type, question.btnType, answerWith(true),
                       answerWith(false));
    // Must come last, because OpenCommonPopup sets it to 0.
    m_shownQuestionNumber = number;
}

void UIPopupPanelManager::AnswerQuestion(int number, bool isOk) {
    const auto found = std::ranges::find(m_questions, number, &std::pair<int, Question>::first);
    // The question was already answered or withdrawn, so its callbacks must not run.
    if (found == m_questions.end()) return;
    // Taken out of the list before the callback runs. The callback may ask a new question, which
    // could invalidate `found`, and the answered one must not be shown again.
    const Question question = std::move(found->second);
    m_questions.erase(found);
    if (const Call& call = isOk ? question.okCallback : question.cancelCallback) call();
}

void UIPopupPanelManager::WithdrawQuestion(int number) {
    std::erase_if(m_questions, [=](const auto& question) { return question.first == number; });
    // Without the test for 0, withdrawing number 0 would close an ordinary notice.
    if (number != 0 && number == m_shownQuestionNumber)
        if (Ref<PanelCommonPopup> popup = PrefabManager::Shown<PanelCommonPopup>()) popup->OutNow();
}

// -- the touch defence and the wait popup

void UIPopupPanelManager::SetTouchDefenceDepth(int depth) {
    if (Ref<DrawLayer> layer = m_UserTouchDefence ? m_UserTouchDefence->Host()->Get<DrawLayer>() : Ref<DrawLayer>())
        layer->SetDepth(depth);
}

// The player must be able to tap a popup that opens while touches are blocked. So the overlay moves below the popup and
// blocks only the rest, until the overlay is closed or opened again.
void UIPopupPanelManager::AllowTouches(const Ref<UIPopupPanel>& popup) {
    if (!IsTouchDefence()) return;
    const Ref<Object> overlay = m_UserTouchDefence->Host();
    int overlayDepth = overlay->Get<DrawLayer>() ? overlay->Get<DrawLayer>()->depth : 0;
    // For layers at 5 and 7, an overlay at 20000 moves to 4. A second popup at 9 leaves it at 4,
    // since the minimum never raises it, so both popups can be tapped.
    for (const Ref<DrawLayer>& layer : popup->Host()->AllBelow<DrawLayer>())
        overlayDepth = std::min(overlayDepth, layer->depth - 1);
    SetTouchDefenceDepth(overlayDepth);
    overlay->SetIndex(overlay->Parent() ? overlay->Parent()->Count() - 1 : 0);  // above layers of the same depth
}

void UIPopupPanelManager::BlockTouches(Ref<Component> blocker) {
    // Comes first, because it opens the defence, which starts the server timeout and clears
    // m_isAnimation.
    BlockWhileWaiting(blocker);
    m_waitingSince = -1;  // the server timeout doesn't apply
    m_isAnimation = true;
}

void UIPopupPanelManager::BlockWhileWaiting(Ref<Component> asker) {
    OpenTouchDefence();
    m_blocker = asker;
    // Kept apart from m_blocker so that OnLateFrame can tell a blocker that has become null, which
    // ends the block, from a defence that never had one.
    m_hasBlocker = true;
}

void UIPopupPanelManager::UnblockOnAnswer() {
    if (!m_hasBlocker) CloseTouchDefence();
}

void UIPopupPanelManager::OpenTouchDefence(float fAutoDelayTime, bool isLoading) {
    m_hasBlocker = m_isAnimation = false;
    // A defence with a delay ends by itself, so only one without a delay counts as waiting for a
    // server.
    m_waitingSince = fAutoDelayTime > 0 ? -1 : WorldClock().now;
    if (m_UserTouchDefence) {
        // Covers popups again that AllowTouches had put above the overlay.
        SetTouchDefenceDepth(TOUCH_DEFENCE_DEPTH);
        m_UserTouchDefence->SetCollider(true);
        m_UserTouchDefence->EnableLoading(isLoading);
    }
    if (fAutoDelayTime > 0)
        Restart("InvokeCloseTouchDefence", After(fAutoDelayTime, [this] { InvokeCloseTouchDefence(); }));
    else
        m_pInvokeCloseTouchDefenceDelegate = {};
}

void UIPopupPanelManager::CloseTouchDefence() {
    m_hasBlocker = m_isAnimation = false;
    // The delegate is dropped without being called; only InvokeCloseTouchDefence calls it.
    m_pInvokeCloseTouchDefenceDelegate = {};
    // A routine left running would close or darken a defence that is opened later.
    Stop("InvokeCloseTouchDefence");
    Stop("InvokSetBlckBack");
    if (!m_UserTouchDefence) return;
    m_UserTouchDefence->SetCollider(false);
    m_UserTouchDefence->SetBlackBack(false);
    m_UserTouchDefence->SetDefaultColor();
}

void UIPopupPanelManager::SetInputDefenceBlackBack(bool bSW, float fAutoDelayTime, float AutoVisibleIcon) {
    OpenTouchDefence(fAutoDelayTime);
    // Must follow OpenTouchDefence, which starts the timeout if the delay is 0.
    m_waitingSince = -1;  // the server timeout doesn't apply
    if (!m_UserTouchDefence) return;
    if (bSW) {
        Restart("InvokSetBlckBack", After(AutoVisibleIcon, [this] { InvokSetBlckBack(); }));
    } else {
        m_UserTouchDefence->SetBlackBack(false);
        m_UserTouchDefence->SetRewardCenterVideo();
    }
}

void UIPopupPanelManager::InvokeCloseTouchDefence() {
    // Works on a copy, because the callback may call CloseTouchDefence, which clears the member
    // while it is running.
    if (const Call call = m_pInvokeCloseTouchDefenceDelegate) call();
    CloseTouchDefence();
}

void UIPopupPanelManager::InvokSetBlckBack() {
    // SetInputDefenceBlackBack starts this routine only if the overlay exists, so there is no test
    // here.
    m_UserTouchDefence->SetBlackBack(true);
    m_UserTouchDefence->SetRewardCenterVideo();
}

bool UIPopupPanelManager::IsTouchDefence() const { return m_UserTouchDefence && m_UserTouchDefence->IsTouchDefence(); }

void UIPopupPanelManager::PlayWaitPopup(const std::string& text) {
    Ref<PanelWaitPopup> popup = PrefabManager::Get<PanelWaitPopup>();
    if (!popup) return;
    popup->SetPopup(text);
    PlayPopup(popup, SILENTLY);
    // Starts the timeout from now, even if no touch defence is open. OnLateFrame stops it when the
    // popup is gone.
    PauseServerTimeout(false);
}

void UIPopupPanelManager::PauseServerTimeout(bool isPaused) { m_waitingSince = isPaused ? -1 : WorldClock().now; }

void UIPopupPanelManager::StopWaitPopup() {
    if (Ref<PanelWaitPopup> popup = PrefabManager::Shown<PanelWaitPopup>()) popup->OutNow();
}

// -- timeout of the server

void UIPopupPanelManager::EndWaiting() {
    StopWaitPopup();
    // An animation isn't waiting for an answer, so its block remains.
    if (!m_isAnimation) CloseTouchDefence();
    Waiting::ForgetAll();
}

void UIPopupPanelManager::HandleServerTimeout() {
    // Comes before the callback, so that a wait started by a listener isn't ended at once.
    EndWaiting();
    OnServerTimeout();
}

Routine UIPopupPanelManager::LimitSilence(float seconds) {
    // startTime is taken once, when the routine gets here, and not at each test.
    co_await Until([=, startTime = WorldClock().now] { return Waiting::IsOverdue(startTime, seconds); });
    // Looked up only now, since the scene and its manager may have changed during the wait.
    Instance().HandleServerTimeout();
}
