/*
 * Downloads the privacy policy and shows it line by line in a scrolling list. ShowPolicy connects
 * the list to OnUpdateItemTerms and starts the download; the finished lines go to m_listTermsData,
 * from which the rows take their text. labelState shows the waiting or failure message until there
 * is text.
 */
#include "game/lobby/progression/privacy_policy_panel.h"

#include "core/text.h"
#include "game/kit/links.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "io/http.h"
#include "ui/touch_area.h"

COMPONENT(PrivacyPolicyPanel, UIPopupPanel)
COMPONENT(PanelOptionPrivacyGdprPopup, PrivacyPolicyPanel)

static std::string AddressOf(DataManager::Policy policy) {
    return InsertLanguage(Trim(DataManager::GetRefGDPRUrl(Upper(AccountManager::Instance().CountryCode()), policy)));
}
std::string PrivacyNoticeAddress() { return AddressOf(DataManager::PRIVACY_NOTICE); }

void PrivacyPolicyPanel::ShowPolicy() {
    if (!wrapContentsTerms) return;
    wrapContentsTerms->onInitializeItem = {this, &PrivacyPolicyPanel::OnUpdateItemTerms};
    // Restarted by name, so that reopening doesn't leave an earlier download filling the same
    // list.
    Restart("LoadStringData", LoadStringData(labelSample));
}

Routine PrivacyPolicyPanel::LoadStringData(Ref<Label> sample) {
    m_listTermsData.clear();
    wrapContentsTerms->ResetContents(0);
    Show(labelState);
    labelState->SetTerm("WaitRequest");
    HttpRequest request;
    request.address = AddressOf(DataManager::PRIVACY_POLICY);
    request.timeoutSeconds = 30;
    request.maxBytes = 1 << 20;
    Pending<HttpResponse> answer = Http::Start(std::move(request));
    co_await answer;
    // The label is checked after the wait, because it may have been destroyed meanwhile.
    if (!answer.Result().error.empty() || !sample) {
        labelState->SetTerm("GdprPrivacy_NoText");
        co_return;
    }
    // Wrapped with the sample label first, so that each piece after the split fits one row.
    std::string text = sample->Wrap(Trim(ToText(answer.Result().body)));
    std::erase(text, '\r');
    m_listTermsData = Split(text, "\n");
    // Comes after the lines are stored, because the rows read them by index.
    wrapContentsTerms->ResetContents(int(m_listTermsData.size()));
    Show(labelState, false);
}

void PrivacyPolicyPanel::OnUpdateItemTerms(Ref<Object> row, int, int dataIndex) {
    const Ref<Label> label = row->Below<Label>();
    const int count = int(m_listTermsData.size());
    // Brings any index into range, negative ones too: with 5 lines, -1 gives (-1 + 5) % 5 = 4, the
    // last line.
    if (count > 0 && label) label->SetText(m_listTermsData[size_t((dataIndex % count + count) % count)]);
}

void PanelOptionPrivacyGdprPopup::OnIn(bool) {
    Clicked(btnOk).Set(this, [this] { Out(); });
    ShowPolicy();
}
