/*
 * Fills two lists with the terms and the privacy policy from bundled text assets.
 */
#include "game/lobby/progression/panel_option_privacy_popup.h"

#include "core/text.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/managers/state/account_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelOptionPrivacyPopup, UIPopupPanel)

void PanelOptionPrivacyPopup::OnIn(bool) {
    Clicked(btnOk).Set(this, [this] { Out(); });
    // The country code is compared in upper case, so "kr" also selects the files without a suffix.
    const std::string languageSuffix = Upper(AccountManager::Instance().CountryCode()) == "KR" ? "" : "_eng";
    FillWithText(textListTerms, "TnC/terms" + languageSuffix);
    FillWithText(textListPrivacyPolicy, "TnC/privacy_policy" + languageSuffix);
}
