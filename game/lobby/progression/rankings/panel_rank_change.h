// Shows the player's new place after a battle, between the neighbouring players.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "game/lobby/progression/rankings/ui_rank_player.h"
#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"

class PanelRankChange : public UIPopupPanel {
public:
    Ref<Object> btnConfirm, btnClose;
    Maybe<Label> labelTitle, labelRankMode;
    Ref<ClipPlayer> aniEffect;                    // has one clip for each position that the player's row can have
    std::vector<Ref<UIRankChangeItem>> rankList;  // the other players
    Ref<UIRankChangeItem> myRank;
    Ref<AudioClip> clipPlay;
    ERankingType rankingType{};
    FIELDS(btnConfirm, btnClose, labelTitle, labelRankMode, aniEffect, rankList, myRank, clipPlay, rankingType)
    FollowUp onClose;

    void OnIn(bool isFirstCall) override;
    void OnOut() override { onClose(); }

protected:
    void OnWake() override;
};
