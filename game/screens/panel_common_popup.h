// The dialog for questions and short messages, such as errors. To open it, use the notices of UIPopupPanelManager.
#pragma once
#include <functional>
#include <string>

#include "game/net/protocol/enums.h"
#include "game/screens/notice_type.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PanelCommonPopup : public UIPopupPanel {
public:
    Ref<ClipPlayer> m_ani;
    Ref<Object> m_btnClose, m_CenterOkBtn, m_RightOkBtn, m_LeftCancel, m_CenterCancelBtn;
    Maybe<Label> m_NoticeLabel, m_TitleLabel, m_ButtonText;
    FIELDS(m_ani, m_btnClose, m_CenterOkBtn, m_RightOkBtn, m_LeftCancel, m_CenterCancelBtn, m_NoticeLabel, m_TitleLabel,
           m_ButtonText)

    using Call = std::function<void()>;
    // If `msg` is empty, shows the title and message that belong to `type`.
    void SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback,
                        const std::string& msg);
    void SetNoticePopup(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback,
                        const std::string& msg, const std::string& title);
    void GoToShop(EShopType shopType);
    void OnClickFunction(Ref<Object> go);

    void OnIn(bool isFirstCall) override;
    void OnBackButton() override;

protected:
    void OnWake() override;

private:
    void Fill(NoticeType type, NoticeButtonType btnType, Call okCallback, Call cancelCallback, const std::string& msg,
              const std::string* title);
    void ShowButtons();
    void ShowTextsOfType();
    void CloseAndRun(Call& callback);

    NoticeType m_NoticeType = NoticeType::ErrorCode;
    NoticeButtonType m_NoticeBtnType = NoticeButtonType::Ok;
    Call m_OkCallbakc, m_CancelCallback;
};
