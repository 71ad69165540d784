// Base of the three rankings: a long list in which the player's own row stays visible.
#pragma once
#include <optional>
#include <vector>

#include "game/lobby/progression/rankings/ui_outgame_rank_item.h"
#include "game/screens/ui_object_fixed_using_grid.h"

class UIOutgameRankView : public MonoBehaviourObject {
public:
    using Records = std::vector<CRankingRecordInfo>;
    Ref<ScrollView> scrollView;
    Ref<Grid> grid;
    Ref<UIOutgameRankItem> originalItem, topRankItem, bottomRankItem;
    Ref<UIObjectFixedTopDownUsingGrid> scriptFixedContents;
    FIELDS(scrollView, grid, originalItem, topRankItem, bottomRankItem, scriptFixedContents)

    bool IsInit = false;  // true if the current ranking is loaded
    void Init(const CSearchRankingRecordInfo& info);
    virtual void Play();  // scrolls back to the start
    virtual void ListClear();

protected:
    void OnWake() override;
    void OnEnable() override { ShowTimer(); }
    void OnFrame() override;
    virtual void ShowRanking(const CSearchRankingRecordInfo& info) = 0;
    virtual void ShowTimer() {}  // shows the remaining time; called each frame

    void ShowRows(const Records& records, ERankingType type);
    void PinOwnRow(const Records& records, ERankingType type, size_t dividerCount = 0);
    std::vector<Ref<UIOutgameRankItem>> m_list;

private:
    void OnLocalize();
    std::optional<CSearchRankingRecordInfo> m_info;
};
