/*
 * Keeps a long ranking list and pinned copies of the player's row in step. Init stores the search
 * result and passes it to the derived class's ShowRanking, which calls ShowRows and then
 * PinOwnRow. That order matters, since PinOwnRow takes the own row from m_list, which ShowRows
 * fills. The stored result also lets a language change redraw the ranking without a new request.
 */
#include "game/lobby/progression/rankings/ui_outgame_rank_view.h"

#include <algorithm>

#include "game/kit/rows.h"
#include "game/managers/state/account_manager.h"
#include "ui/texts.h"

COMPONENT(UIOutgameRankView, MonoBehaviourObject)

void UIOutgameRankView::OnWake() {
    // originalItem is only a pattern for rows, and the pinned rows wait until PinOwnRow's callback
    // shows them.
    for (const Ref<UIOutgameRankItem>& row : {originalItem, topRankItem, bottomRankItem}) Show(row, false);
    Texts::OnLanguageChanged.Add(this, &UIOutgameRankView::OnLocalize);  // also active while the view is hidden
}

void UIOutgameRankView::Init(const CSearchRankingRecordInfo& info) {
    m_info = info;
    ShowRanking(info);
    Play();
}

// The format of numbers changes. A ranking of an earlier visit stays hidden until it has been requested again.
void UIOutgameRankView::OnLocalize() {
    if (m_info && IsInit) ShowRanking(*m_info);
}

void UIOutgameRankView::OnFrame() {
    ShowTimer();
    if (scriptFixedContents) scriptFixedContents->Refresh();  // each frame, since the list may have been scrolled
}

void UIOutgameRankView::ShowRows(const Records& records, ERankingType type) {
    FillRows(m_list, originalItem, grid, records.size(),
             [&](UIOutgameRankItem& row, size_t i) { row.Play(records[i], type); });
}

void UIOutgameRankView::ListClear() {
    // Without a stored result a language change can't bring the cleared ranking back. IsInit is
    // left as it is.
    m_info.reset();
    ShowRows({}, ERankingType::None);
    PinOwnRow({}, ERankingType::None);
}

void UIOutgameRankView::Play() {
    if (scrollView) scrollView->ResetPosition();
    if (scriptFixedContents) scriptFixedContents->Refresh();
}

void UIOutgameRankView::PinOwnRow(const Records& records, ERankingType type, size_t dividerCount) {
    if (!scriptFixedContents) return;
    const auto ownRecord = std::ranges::find(records, AccountManager::Instance().PID(), &CRankingRecordInfo::PID);
    const auto ownIndex = size_t(ownRecord - records.begin());
    // The second check protects the access to m_list if it has fewer rows than there are records.
    const bool isListed = ownRecord != records.end() && ownIndex < m_list.size();
    // Both copies are filled in advance, so scrolling only has to switch their visibility.
    for (const Ref<UIOutgameRankItem>& row : {topRankItem, bottomRankItem})
        if (row && isListed) row->Play(*ownRecord, type);
    // The count includes the dividers because they occupy grid places like rows. A null row means
    // that the player isn't in the list.
    scriptFixedContents->Init(int(records.size() + dividerCount), isListed ? m_list[ownIndex]->Host() : nullptr,
                              {this, [this](bool isAbove, bool isBelow) {
                                   Show(topRankItem, isAbove);
                                   Show(bottomRankItem, isBelow);
                               }});
}
