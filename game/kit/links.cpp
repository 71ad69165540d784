#include "game/kit/links.h"

#include "game/screens/ui_popup_panel_manager.h"
#include "services/services.h"
#include "ui/texts.h"

void OpenLink(const std::string& address) {
    if (!address.empty() && Services::Get().handset->OpenAddress(address)) return;
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("LinkNotOpened"), NoticeType::None,
                                                   NoticeButtonType::Ok);
}
