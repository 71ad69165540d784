// The result screen: winner, rewards, and the return to the lobby.
#pragma once
#include <map>
#include <optional>
#include <vector>

#include "audio/audio.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

// Forward declarations are enough for both types here, because this header only holds a Ref to the
// viewer and takes the chest row by reference. Code that uses their members needs the full
// definitions.
class IngameResultEquipmentViewer;
namespace NORQ::ReferenceTable {
struct CRefChestInfo;
}

class PanelIngameResult : public UIPopupPanel {
public:
    Ref<Object> BtnMenu, BtnChestBoxOpen;
    Ref<Object> objChestBoxFull;  // contains the button that opens the chest for cash
    Ref<Object> objMyTeamCrownCountEffect, objEnemyTeamCrownCountEffect;
    Maybe<Label> labelResult, labelRewardGold, labelRewardTrophy, labelChestOpenCost, labelMyTeamCrownCount,
        labelEnemyTeamCrownCount;
    Ref<Picture> textureBoxTop, textureBoxBottom;
    Ref<ClipPlayer> aniOutro;
    std::vector<Ref<Object>> m_arrLoseHideObjs, m_arrWinChestOpenHide;
    Ref<AudioClip> audioEffect, audioWinChestBox, audioCountScore, audioCountLastScore;
    Maybe<Label> labelCrownCount, labelPlayerID, labelKill, labelDeath, labelHelp;
    Ref<Picture> textureFlag;
    Ref<Object> objMyInfo, objCrownBox;
    Maybe<Label> labelStarPlayerID, labelStarPlayerCrownCount;
    Maybe<Sprite> sprStarPlayerCrownBG;
    Ref<Picture> textureStarPlayerFlag;
    Ref<Object> objStarPlayer, objStarPlayerBadge;
    Ref<IngameResultEquipmentViewer> viewerStarPlayer;
    // Covers every public widget, clip and sound reference above and none of the private state
    // below. A reference added above has to be added here as well to be treated like the others.
    FIELDS(BtnMenu, BtnChestBoxOpen, objChestBoxFull, objMyTeamCrownCountEffect, objEnemyTeamCrownCountEffect,
           labelResult, labelRewardGold, labelRewardTrophy, labelChestOpenCost, labelMyTeamCrownCount,
           labelEnemyTeamCrownCount, textureBoxTop, textureBoxBottom, aniOutro, m_arrLoseHideObjs,
           m_arrWinChestOpenHide, audioEffect, audioWinChestBox, audioCountScore, audioCountLastScore, labelCrownCount,
           labelPlayerID, labelKill, labelDeath, labelHelp, textureFlag, objMyInfo, objCrownBox, labelStarPlayerID,
           labelStarPlayerCrownCount, sprStarPlayerCrownBG, textureStarPlayerFlag, objStarPlayer, objStarPlayerBadge,
           viewerStarPlayer)

    void SetResultInfo(bool isWin, const CBattlePlayerResultInfo& info, const std::map<ETeam, int32_t>& scores);
    void OnIn(bool isFirstCall) override;
    // The back button shares its exit with the private ReturnToLobby, so whatever must happen
    // before leaving belongs there and not in this override.
    void OnBackButton() override { ReturnToLobby(); }

private:
    void SetMyInfo();
    void SetStarPlayer();
    void PlayOutro();
    void ShowChest(const NORQ::ReferenceTable::CRefChestInfo& chest);
    // This is a Routine and can pause between frames, so what it shares with WriteScores has to
    // live in members such as m_shownScore.
    Routine CountUpScores();
    void WriteScores(float progress);
    void ReturnToLobby();
    void OpenChest();
    // An empty optional means that no reward came with the answer, so test it before reading it.
    void OnOpenReserveWinChestAck(const std::optional<CChestRewardInfo>& reward);

    bool m_isWin = false;
    // Empty until a result is stored, which keeps "no result yet" apart from a result whose counts
    // are all zero.
    std::optional<CBattlePlayerResultInfo> m_battlePlayerResultInfo;
    int32_t m_myTeamScore = 0, m_EnemyTeamScore = 0, m_openCost = 0;
    int32_t m_shownScore = 0;  // the winners' score while it counts up
    bool m_isClicked = false;  // the player is returning to the lobby
    // Starts as true, unlike m_isClicked, so the panel already counts as busy before anything has
    // started the outro.
    bool m_isRuning = true;    // the outro plays, or a request to open the chest is running
};
