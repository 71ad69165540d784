/*
 * Lets a developer pick one of four server groups and applies the pick when the panel closes. OnIn
 * reads the saved group and marks it, a click moves the mark through SelectServer, and OnOut
 * reports the result, deletes the old data if the group changed, and saves the choice.
 */
#include "game/app/panel_server_force_select.h"

#include "game/content/client_version.h"
#include "game/managers/state/account_manager.h"
#include "io/preferences.h"
#include "platform/assets/bundle_store.h"
#include "ui/label.h"
#include "ui/touch_area.h"

COMPONENT(PanelServerForceSelect, UIPopupPanel)

static constexpr const char* SAVED_SERVER_KEY = "force_server";

void PanelServerForceSelect::OnWake() {
    // Both buttons close the panel in the same way. BtnClose doesn't cancel, as OnOut applies the
    // choice after either.
    for (const Ref<Object>& button : {BtnClose, BtnOK}) Clicked(button).Set(this, [this] { Out(); });
    const auto bindButton = [this](const CBtn& choice, EServerGroupType group) {
        Clicked(choice.BtnServer).Set(this, [this, group] { SelectServer(group); });
    };
    bindButton(BtnDev, EServerGroupType::Dev);
    bindButton(BtnQA, EServerGroupType::QA);
    bindButton(BtnReview, EServerGroupType::Review);
    bindButton(BtnRelease, EServerGroupType::Release);
}

void PanelServerForceSelect::SelectServer(EServerGroupType group) {
    if (group == m_eServerType) return;
    m_eServerType = group;
    Show(BtnDev.objCheck, group == EServerGroupType::Dev);
    Show(BtnQA.objCheck, group == EServerGroupType::QA);
    Show(BtnReview.objCheck, group == EServerGroupType::Review);
    Show(BtnRelease.objCheck, group == EServerGroupType::Release);
}

void PanelServerForceSelect::OnIn(bool) {
    m_eBeforeServerType = EServerGroupType(Preferences::GetInt(SAVED_SERVER_KEY, int(EServerGroupType::Dev)));
    SelectServer(m_eBeforeServerType);
}

static void DeleteSavedData() {
    // In a build for Release this is false at compile time, so nothing is deleted there.
    if constexpr (ClientVersion::CurrServer != EServerGroupType::Release) {
        AccountManager::Instance().ForgetAccount();  // its key must not be sent to another group's servers
        Preferences::DeleteAll();
        Files::DeleteFolder(DataFolders::Get().cache);
        BundleStore::Clear();
    }
}

void PanelServerForceSelect::OnOut() {
    if (m_callBack) m_callBack(m_eServerType);
    if (m_eServerType != m_eBeforeServerType) DeleteSavedData();
    // Must come after DeleteSavedData, because Preferences::DeleteAll would remove this key too.
    Preferences::Set(SAVED_SERVER_KEY, int(m_eServerType));
}
