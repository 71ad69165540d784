/*
 * Presents the outcome of a battle: the counted-up scores, the rewards, the local player's figures
 * and the star player. SetResultInfo has to store the result before the panel opens, because OnIn
 * fills everything from it. The outro clip and the score count then run side by side as separate
 * routines. Both buttons stay locked while the outro or a chest request is running, and leaving
 * for the lobby locks them until the panel opens again.
 */
#include "game/battle/display/panel_ingame_result.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/ingame_result_equipment_viewer.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/pictures.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/player_look.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/colors.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"
#include "world/world.h"

COMPONENT(PanelIngameResult, UIPopupPanel)

static constexpr const char *OUTRO = "ResultOutro", *OUTRO_SLOTS_FULL = "ResultOutroSlotFull";
// RewardChestSlot doubles as a status. 0 means no chest and 255 means a chest without a free slot;
// any other value plays the normal outro with the chest shown.
static constexpr uint8_t NO_CHEST = 0, ALL_SLOTS_FULL = 255;
static constexpr float COUNT_UP_DELAY = 1, COUNT_UP_SECONDS = 0.5f, CHEST_DELAY = 2.53f, SLOTS_FULL_DELAY = 2.7f;
static constexpr float CROWN_MODE_INFO_Y = -108, KILL_MODE_INFO_Y = -32;

// Only positive numbers need an explicit sign: 30 becomes "+30", -5 stays "-5" and 0 stays "0".
static std::string SignedText(int32_t number) { return Format(number > 0 ? "+{0:n0}" : "{0:n0}", number); }

void PanelIngameResult::SetResultInfo(bool isWin, const CBattlePlayerResultInfo& info,
                                      const std::map<ETeam, int32_t>& scores) {
    m_isWin = isWin;
    m_battlePlayerResultInfo = info;
    const Ref<NetworkPlayer> localPlayer = BattleView::LocalPlayer();
    // The result itself is already stored at this point. Without a local player it is unknown
    // which score is whose, so both scores keep their values.
    if (!localPlayer) return;
    const auto readScore = [&](ETeam team, int32_t& score) {
        // A team that is missing from the map leaves its score unchanged.
        if (const auto found = scores.find(team); found != scores.end()) score = found->second;
    };
    readScore(localPlayer->RealTeam, m_myTeamScore);
    readScore(localPlayer->RealTeam == ETeam::A ? ETeam::B : ETeam::A, m_EnemyTeamScore);
}

void PanelIngameResult::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::BattleResult);
    m_isClicked = false;
    // Locks both buttons. PlayOutro releases them when the clip ends, or at once if it has nothing
    // to play.
    m_isRuning = true;
    Clicked(BtnMenu).Set(this, &PanelIngameResult::ReturnToLobby);
    Clicked(BtnChestBoxOpen).Set(this, &PanelIngameResult::OpenChest);
    PlaySound(audioEffect);
    Show(objMyTeamCrownCountEffect, false);
    Show(objEnemyTeamCrownCountEffect, false);
    labelResult->SetTerm(m_isWin ? "IngameNotiWin" : "IngameNotiLose");
    labelResult->SetTint(Utility::HexToColor(m_isWin ? "FFF000" : "FF3A3A"));
    Utility::SetActive(m_arrLoseHideObjs, m_isWin);
    SetMyInfo();
    SetStarPlayer();
    PlayOutro();
    // Reset before the first write, so that WriteScores(0) sees no change and plays no counting
    // sound.
    m_shownScore = 0;
    WriteScores(0);
    Restart("scores", CountUpScores());
}

// -- chest and return to the lobby

void PanelIngameResult::PlayOutro() {
    // Without a clip or a result no callback would ever release the buttons, so they are released
    // here.
    if (!aniOutro || !m_battlePlayerResultInfo) {
        m_isRuning = false;
        return;
    }
    const CBattlePlayerResultInfo& info = *m_battlePlayerResultInfo;
    const bool areSlotsFull = info.RewardChestSlot == ALL_SLOTS_FULL;
    Show(objChestBoxFull, false);
    Show(textureBoxTop, info.RewardChestSlot != NO_CHEST);
    Show(textureBoxBottom, info.RewardChestSlot != NO_CHEST);
    if (info.RewardChestSlot != NO_CHEST) {
        if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(info.RewardChestID)) ShowChest(*chest);
        // The sound is timed to the chosen clip: 2.53 seconds normally, 2.7 seconds if all slots
        // are full.
        Restart("chestSound",
                After(areSlotsFull ? SLOTS_FULL_DELAY : CHEST_DELAY, [this] { PlaySound(audioWinChestBox); }));
    }
    // The notice about full slots waits for the end of the clip, as do the buttons.
    Restart("outro", Utility::CoPlayCallback(aniOutro, areSlotsFull ? OUTRO_SLOTS_FULL : OUTRO, 1, [=, this] {
                m_isRuning = false;
                Show(objChestBoxFull, areSlotsFull);
            }));
    labelRewardGold->SetText(SignedText(info.RewardGold));
    labelRewardTrophy->SetText(SignedText(info.RewardTrophy));
}

void PanelIngameResult::ShowChest(const CRefChestInfo& chest) {
    // Kept for OpenChest, which compares it with the player's cash.
    m_openCost = chest.OpenCost;
    labelChestOpenCost->SetText(Format("{0:n0}", chest.OpenCost));
    // The asset ID lists the bottom image first: "a,b" puts b on top and a below. With fewer than
    // two parts the images stay as they are.
    const std::vector<std::string> parts = Split(chest.ChestAssetID, ",");
    if (parts.size() >= 2) ShowChestImages(textureBoxTop, parts[1], textureBoxBottom, parts[0]);
}

void PanelIngameResult::ReturnToLobby() {
    if (m_isRuning || m_isClicked) return;
    m_isClicked = true;
    if (const Ref<GameManager> battle = BattleView::Battle()) battle->ReturnMain();
}

void PanelIngameResult::OpenChest() {
    if (m_isRuning || m_isClicked) return;
    // Checked before anything is sent. A player who is short of cash gets the offer instead, and
    // the buttons stay usable.
    if (AccountManager::Instance().Cash() < m_openCost) return LobbyScreens::Get().OfferCash();
    // Prevents a second request and a return to the lobby until either callback below clears it.
    m_isRuning = true;
    // The answer handler is registered before the request goes out, so that no answer can arrive
    // unheard.
    AwaitAnswer(
        QueltoNetwork::Instance().OnOpenReserveWinChestAck, this,
        [this](const std::optional<CChestRewardInfo>& reward, EErrorCode) { OnOpenReserveWinChestAck(reward); },
        [this] { m_isRuning = false; });
    QueltoNetwork::Instance().OpenReserveWinChestReq(EOpenChestOptions::Retry);
}

// If the server refuses to open the chest, the button stays, so that the player can try again.
void PanelIngameResult::OnOpenReserveWinChestAck(const std::optional<CChestRewardInfo>& reward) {
    m_isRuning = false;
    if (!reward) return;
    Utility::SetActive(m_arrWinChestOpenHide, false);
    LobbyScreens::Get().ShowChest(*reward, EChestType::Win, {});
}

// -- the score

Routine PanelIngameResult::CountUpScores() {
    co_await Seconds(COUNT_UP_DELAY);
    // Progress is clamped to 1, so the last write shows the exact scores whatever the frame rate.
    // With frames of 0.2 seconds it runs 0.4, 0.8, 1.
    for (float time = 0; time < COUNT_UP_SECONDS;) {
        co_await NextFrame();
        time += WorldClock().delta;
        WriteScores(std::min(time / COUNT_UP_SECONDS, 1.f));
    }
    PlaySound(audioCountLastScore);
    Show(m_isWin ? objMyTeamCrownCountEffect : objEnemyTeamCrownCountEffect);
}

void PanelIngameResult::WriteScores(float progress) {
    // The winner's score is cut off while the loser's is rounded, so the winner's last point
    // appears only at the very end. With 10 to 9 at progress 0.95, 9.5 becomes 9 and 8.55 becomes
    // 9; at 1 it reads 10 to 9.
    const int32_t winnerScore = int32_t(float(m_isWin ? m_myTeamScore : m_EnemyTeamScore) * progress);
    const int32_t loserScore = int32_t(std::lround(float(m_isWin ? m_EnemyTeamScore : m_myTeamScore) * progress));
    // Plays the sound only when the winner's number changes, not in every frame.
    if (std::exchange(m_shownScore, winnerScore) != winnerScore) PlaySound(audioCountScore);
    labelMyTeamCrownCount->SetText(Format("{0:n0}", m_isWin ? winnerScore : loserScore));
    labelEnemyTeamCrownCount->SetText(Format("{0:n0}", m_isWin ? loserScore : winnerScore));
}

// -- local player and star player

void PanelIngameResult::SetMyInfo() {
    const auto& info = m_battlePlayerResultInfo;
    const Ref<NetworkPlayer> player = info ? BattleView::FindPlayer(info->PlayerPID) : Ref<NetworkPlayer>();
    // Without a result or a matching player the labels keep their contents.
    if (!player) return;
    const AccountManager& account = AccountManager::Instance();
    labelPlayerID->SetText(EscapeText(player->Name));
    const bool isCrownMode = account.MatchMode == EMatchMode::CrownMode;
    if (objMyInfo) {
        const Vector3 at = objMyInfo->LocalPosition();
        // Only the height changes, from -32 to -108 in crown mode, the one mode that also shows
        // the crown box.
        objMyInfo->SetLocalPosition({at.x, isCrownMode ? CROWN_MODE_INFO_Y : KILL_MODE_INFO_Y, at.z});
    }
    Show(objCrownBox, isCrownMode);
    labelCrownCount->SetText(Format("{0:n0}", info->CrownCnt));
    labelKill->SetText(Format("{0:n0}", info->KillCnt));
    labelDeath->SetText(Format("{0:n0}", info->DeadCnt));
    labelHelp->SetText(Format("{0:n0}", info->HelpCnt));
    ShowFlag(textureFlag, account.CountryCode(), OWN_COUNTRY);
}

void PanelIngameResult::SetStarPlayer() {
    const auto& info = m_battlePlayerResultInfo;
    const Ref<NetworkPlayer> starPlayer = info ? BattleView::FindPlayer(info->StarPlayerPID) : Ref<NetworkPlayer>();
    // Without a star player both parts are hidden, and the rest is skipped.
    Show(objStarPlayer, bool(starPlayer));
    Show(sprStarPlayerCrownBG, bool(starPlayer));
    if (!starPlayer) return;
    const bool isEnemy = starPlayer->Team == CommonDefine::Team::ENEMY;
    labelStarPlayerID->SetText(EscapeText(starPlayer->Name));
    labelStarPlayerID->SetTint(Utility::HexToColor(isEnemy ? "ED1515" : "3D8EFF"));
    labelStarPlayerCrownCount->SetText(
        Format("{0:n0}", BattleView::Battle()->GetCrownCount(starPlayer->Team, info->StarPlayerPID)));
    sprStarPlayerCrownBG->SetTint(Utility::HexToColor(isEnemy ? "ED1515" : "006AFF"));
    // The badge appears only if the local player is the star player.
    Show(objStarPlayerBadge, info->StarPlayerPID == info->PlayerPID);

    const auto& players = QueltoNetwork::Instance().PlayerList;
    // The flag and the equipment come from the network's player list. If the star player is not in
    // it, the name and the crown count remain, and the viewer is not set up.
    const auto starRecord = std::ranges::find(players, info->StarPlayerPID, &CJoinedBattlePlayerInfo::PlayerPID);
    if (starRecord == players.end()) return;
    ShowFlag(textureStarPlayerFlag, starRecord->CountryCode);
    if (!viewerStarPlayer) return;
    // Assigned before Initialize, so that the enemy paint is already in place when the viewer
    // receives the equipment.
    if (isEnemy) viewerStarPlayer->actionChagneVehicle = Utility::PaintAsEnemy;
    viewerStarPlayer->SetPlayer(starRecord->PlayerPID);
    viewerStarPlayer->Initialize(starRecord->EquipInfos);
}
