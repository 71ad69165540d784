/*
 * Shows one notice at a time and runs the callback that belongs to the player's answer. Both
 * SetNoticePopup overloads pass to Fill, which stores type, buttons and callbacks, then sets the
 * visible buttons and the texts. A tap or the back button picks one of the stored callbacks and
 * hands it to CloseAndRun, which closes the popup before the call. Fill overwrites the whole
 * previous notice, so it has to run before the popup opens, as OnIn reads the stored type.
 */
#include "game/screens/panel_common_popup.h"

#include "game/screens/lobby_screens.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelCommonPopup, UIPopupPanel)

void PanelCommonPopup::OnWake() {
    // One handler serves all five buttons and tells them apart by the object it receives.
    for (const Ref<Object>& button : {m_btnClose, m_CenterOkBtn, m_RightOkBtn, m_LeftCancel, m_CenterCancelBtn})
        Clicked(button).Set(this, &PanelCommonPopup::OnClickFunction);
}

void PanelCommonPopup::SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback,
                                      const std::string& msg) {
    Fill(type, btnType, std::move(okCallback), std::move(cancelCallback), msg, nullptr);
}

void PanelCommonPopup::SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback,
                                      const std::string& msg, const std::string& title) {
    Fill(type, btnType, std::move(okCallback), std::move(cancelCallback), msg, &title);
}

// `title` is null if the caller gave none, and is ignored if `msg` is empty. It is read only
// during this call, so it may point to the caller's string.
void PanelCommonPopup::Fill(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback,
                            const std::string& msg, const std::string* title) {
    m_NoticeType = type;
    m_NoticeBtnType = btnType;
    m_OkCallbakc = std::move(okCallback);
    m_CancelCallback = std::move(cancelCallback);
    ShowButtons();

    if (msg.empty()) {
        ShowTextsOfType();
    } else {
        // These are finished texts, so they go through SetText. SetTerm takes the key of a
        // translation instead.
        m_TitleLabel->SetText(title ? *title : Texts::Translate("CommonTitleSorry"));
        m_NoticeLabel->SetText(msg);
        m_ButtonText->SetTerm("Ok");
    }

    if (type != NoticeType::NO_Cash && type != NoticeType::NO_Gold) return;
    // Wraps the caller's callback instead of replacing it. The capture takes the old function out
    // of the field before the new one is assigned, so the wrapper doesn't call itself. Example: OK
    // on a NO_Gold notice closes the popup, runs the caller's callback if there is one, then opens
    // the shop at Gold.
    m_OkCallbakc = [this, first = std::move(m_OkCallbakc), type] {
        if (first) first();
        GoToShop(type == NoticeType::NO_Cash ? EShopType::Cash : EShopType::Gold);
    };
}

// Hides all buttons first, so that a tap meant for the previous notice doesn't answer this one.
void PanelCommonPopup::ShowButtons() {
    // Relies on Ok being the first and CenterCancel the last value of the enum. A value outside
    // that range leaves the buttons as they were.
    if (m_NoticeBtnType < NoticeButtonType::Ok || m_NoticeBtnType > NoticeButtonType::CenterCancel) return;
    const auto isType = [this](NoticeButtonType type) { return m_NoticeBtnType == type; };
    for (const Ref<Object>& button : {m_CenterOkBtn, m_RightOkBtn, m_LeftCancel, m_btnClose, m_CenterCancelBtn})
        Show(button, false);
    Show(m_CenterOkBtn, isType(NoticeButtonType::Ok) || isType(NoticeButtonType::OkClose));
    Show(m_RightOkBtn, isType(NoticeButtonType::CancelOk));
    Show(m_LeftCancel, isType(NoticeButtonType::CancelOk));
    Show(m_btnClose, isType(NoticeButtonType::OkClose));
    Show(m_CenterCancelBtn, isType(NoticeButtonType::CenterCancel));
}

void PanelCommonPopup::ShowTextsOfType() {
    struct NoticeTexts {
        NoticeType type;
        const char *title, *message, *button = nullptr;
        bool isTranslatedOnce = false;  // if true, a change of language doesn't change these texts
    };
    // The order of the rows doesn't matter, since the loop below looks at each of them. A row
    // without `button` keeps the text "Ok".
    static constexpr NoticeTexts NOTICE_TEXTS[] = {
        {NoticeType::ErrorCode, "CommonTitleSorry", "CommonMsgError"},
        {NoticeType::NO_AD, "CommonTitleSorry", "CommonMsgNoAD"},
        {NoticeType::BuySuccess, "CommonTitleBuySuccess", "CommonMsgBuySuccess"},
        {NoticeType::Lock_Arena, "CommonTitleNotice", "CommonMsgUnlockTrophies"},
        {NoticeType::OnLeaverServer, "CommonTitleNetworkNotice", "CommonMsgLeaverServer"},
        {NoticeType::NO_Cash, "CommonTitleNotEnoughCash", "CommonMsgNotEnoughCash"},
        {NoticeType::NO_Gold, "CommonTitleNotEnoughGold", "CommonMsgNotEnoughGold"},
        {NoticeType::PurchaseFail, "Please_reconnect_for_restore_purchase_title",
         "Please_reconnect_for_restore_purchase_label", nullptr, true},
        {NoticeType::ForceUpdateApp, "ForceUpdateApp_Title", "ForceUpdateApp_Label", "ForceUpdateApp_Button", true},
        {NoticeType::Quit, "CommonTitleNotice", "CommonMsgQuit"},
    };
    // Defaults for types without a row, such as ServerInspection. The message label isn't set for
    // these, so their callers have to pass a message. The defaults also remove the button text
    // that a ForceUpdateApp notice left behind.
    m_ButtonText->SetTerm("Ok");
    m_TitleLabel->SetTerm("CommonTitleNotice");
    for (const NoticeTexts& texts : NOTICE_TEXTS) {
        if (texts.type != m_NoticeType) continue;
        if (!texts.isTranslatedOnce) {
            m_TitleLabel->SetTerm(texts.title);
            m_NoticeLabel->SetTerm(texts.message);
            continue;
        }
        m_TitleLabel->SetText(Texts::Translate(texts.title));
        m_NoticeLabel->SetText(Texts::Translate(texts.message));
        if (texts.button) m_ButtonText->SetText(Texts::Translate(texts.button));
    }
}

void PanelCommonPopup::OnClickFunction(Ref<Object> go) {
    if (go == m_CenterOkBtn || go == m_RightOkBtn)
        CloseAndRun(m_OkCallbakc);
    else if (go == m_LeftCancel || go == m_btnClose || go == m_CenterCancelBtn)
        CloseAndRun(m_CancelCallback);
}

// Closes first: the callback may open the next notice in this same popup.
void PanelCommonPopup::CloseAndRun(Call& callback) {
    // Empties the field before the call, so a callback that fills this popup again doesn't lose
    // its new callbacks, and a second tap finds nothing to run. The local copy keeps the running
    // function alive while the field gets another one.
    const Call call = std::exchange(callback, {});
    OutNow();
    if (call) call();
}

void PanelCommonPopup::OnIn(bool) {
    const Ref<ClipState> intro = m_ani ? m_ani->State("PopupIntro") : Ref<ClipState>();
    if (!intro) return;
    intro->speed = 1;
    m_ani->Play("PopupIntro");
    if (m_NoticeType != NoticeType::Quit) return;
    intro->time = intro->Length();  // shows the last frame at once, since the notice before may have closed earlier
    m_ani->ApplyPose();
    intro->Stop();
}

void PanelCommonPopup::OnBackButton() {
    // Back answers like OK if that is the only button, and like Cancel if there is a cancel
    // button. With OkClose it closes the popup without a callback.
    Call call;
    if (m_NoticeBtnType == NoticeButtonType::Ok) call = m_OkCallbakc;
    if (m_NoticeBtnType == NoticeButtonType::CancelOk || m_NoticeBtnType == NoticeButtonType::CenterCancel)
        call = m_CancelCallback;
    // Clears both, so the answer that wasn't chosen can't run later. `call` is a copy and survives
    // this.
    m_OkCallbakc = m_CancelCallback = {};
    CloseAndRun(call);
}

void PanelCommonPopup::GoToShop(EShopType shopType) { LobbyScreens::Get().OpenShop(shopType); }
