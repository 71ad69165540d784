// The league's ranking, with dividers that show who will be promoted or demoted, and a list of all divisions.
#pragma once
#include "game/lobby/progression/rankings/ui_outgame_rank_view.h"

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

class UIOutgameRankLeague : public UIOutgameRankView {
public:
    struct DivisionListInfo {
        Ref<Picture> Icon;
        Maybe<Label> Name, Info;
        Ref<Picture> Profile;  // the player's portrait, shown at the player's division
        FIELDS(Icon, Name, Info, Profile)
    };
    Maybe<Label> labelTime;
    Ref<Object> divisionObject, rankObject, btnDivisionInfo, divisionInfoObject;
    Ref<Picture> textureDivision;
    Maybe<Label> labelDivision, labelDivisionInfo;
    Ref<Object> btnDivisionList, divisionListObject;
    Ref<ScrollView> divisionListScroll;
    std::vector<DivisionListInfo> divisionListInfo;  // in the order of the divisions
    Ref<Object> originalUp, originalDown;            // dividers: below the promotion ranks, above the demotion ranks
    FIELDS(labelTime, divisionObject, rankObject, btnDivisionInfo, divisionInfoObject, textureDivision, labelDivision,
           labelDivisionInfo, btnDivisionList, divisionListObject, divisionListScroll, divisionListInfo, originalUp,
           originalDown)

    void InitDivision(const NORQ::ReferenceTable::CRefLeagueDivision& division);
    void ListClear() override;
    void SetShowInfo(bool showsInfo);  // true: the player's division; false: the list of all divisions
    struct Parts {
        bool division = false, ranking = false;
    };
    void ShowParts(Parts shownParts);
    void SetActive(bool state) override { ShowParts({.division = state, .ranking = state}); }

protected:
    void OnWake() override;
    void ShowRanking(const CSearchRankingRecordInfo& info) override;
    void ShowTimer() override;

private:
    size_t PlaceDividers(const Records& records, const NORQ::ReferenceTable::CRefLeagueDivision& division);
};
