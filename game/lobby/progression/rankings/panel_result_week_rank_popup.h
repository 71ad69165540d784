// Shows the final ranking of a season, with the player's place.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "game/lobby/progression/rankings/ui_rank_player.h"
#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class PanelResultWeekRankPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm, btnClose, objGoldRush;
    // Hidden if the player isn't in the gold rush ranking.
    Maybe<Label> labelRank;
    // Exactly one of the two is shown, depending on whether RankManager has rewards.
    Ref<Object> objRewardNone, objReward;
    Maybe<Sprite> sprReward;
    Ref<Picture> textureReward;
    Ref<Object> objLeague;
    Ref<Picture> textureDivisionIcon;
    Maybe<Label> labelDivisionName, labelDivisionInfo;
    Ref<Grid> table;
    Ref<ScrollView> scrollView;
    // originaleItem is the pattern for the other players' rows. originaleMyItem is the player's
    // single row and is itself placed in the grid, not copied.
    Ref<UIResultWeekRankItem> originaleItem, originaleMyItem;
    Ref<AudioClip> clipPlay;
    // League selects the league's header and records; other values select the gold rush.
    ERankingType rankingType{};
    FIELDS(btnConfirm, btnClose, objGoldRush, labelRank, objRewardNone, objReward, sprReward, textureReward, objLeague,
           textureDivisionIcon, labelDivisionName, labelDivisionInfo, table, scrollView, originaleItem, originaleMyItem,
           clipPlay, rankingType)
    FollowUp onClose;

    void OnIn(bool isFirstCall) override;
    void OnOut() override { onClose(); }

protected:
    void OnWake() override;

private:
    void ShowGoldRush();
    void ShowLeague();
    void ShowRanking();
    // Rows of the other players, in ranking order without the player's own. Kept so that FillRows
    // gets them again at the next opening.
    std::vector<Ref<UIResultWeekRankItem>> m_list;
};
