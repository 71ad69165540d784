/*
 * Opens web addresses on the device, with a notice as the fallback, and writes the game's language
 * into address templates.
 */
#include "game/kit/links.h"

#include "core/text.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "services/services.h"
#include "ui/texts.h"

void OpenLink(const std::string& address) {
    // An empty address skips the handset and ends in the same notice as a failed opening.
    if (!address.empty() && Services::Get().handset->OpenAddress(address)) return;
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("LinkNotOpened"), NoticeType::None,
                                                   NoticeButtonType::Ok);
}

std::string InsertLanguage(std::string address) {
    static constexpr std::string_view TAG = "{language}";
    // Only the first tag is replaced.
    if (const size_t at = address.find(TAG); at != address.npos)
        address.replace(at, TAG.size(), Lower(Texts::Language()));
    return address;
}
