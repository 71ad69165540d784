// The players with the most trophies, the best of them on a podium.
#pragma once
#include "game/lobby/progression/rankings/ui_outgame_rank_view.h"

class UIOutgameRankGlobal : public UIOutgameRankView {
public:
    struct TopData {
        Ref<Object> GObject;
        Ref<Picture> Profile;
        Maybe<Label> Name;
        FIELDS(GObject, Profile, Name)
    };
    std::vector<TopData> topDataList;
    FIELDS(topDataList)

protected:
    void ShowRanking(const CSearchRankingRecordInfo& info) override;
};
