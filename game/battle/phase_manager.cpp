/*
 * Opens the battle's panels and turns server messages into changes of the match. OnAwake sets the
 * phase, shows the panels, clears the last result and subscribes the handlers to the network's
 * events. The handlers pass times, scores and results on to GameManager, its in-game panel and
 * AccountManager. The start message begins no fight by itself: it sets the end time and a flag,
 * for which the intro waits. Errors that end the match for the player go through LeaveWithError.
 */
#include "game/battle/phase_manager.h"

#include "game/battle/display/panel_death.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/screens/open_popup.h"
#include "io/http.h"
#include "ui/texts.h"

COMPONENT(PhaseManager, Component)

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static GameManager& Battle() { return GameManager::Instance(); }

void PhaseManager::OnAwake() {
    Phase = CommonDefine::ePhase::INTRO;
    UIPopupPanelManager::Instance().Init();
    UIPopupPanelManager::Play(PrefabManager::Get<PanelIngame>(), {PrefabManager::Get<PanelDeath>()});
    // A result left from an earlier match would make OnLoginAck4BS ignore a refused login, because
    // it takes a stored result as the sign that this match is over.
    AccountManager::Instance().PlayerResultInfo.reset();
    Subscribe();
    OpenPopupSilently<PanelIngameIntro>([](PanelIngameIntro& screen) { screen.ReadyCinema(); });
}

void PhaseManager::Subscribe() {
    Network().OnNotifyCompleteReadyToStartBattleField.Set(this, &PhaseManager::OnNotifyCompleteReadyToStartBattleField);
    Network().OnNotifyStartBattleFieldInfo.Set(this, &PhaseManager::OnNotifyStartBattleFieldInfo);
    Network().OnNotifyBattleFieldScoreInfo.Set(this, &PhaseManager::OnNotifyBattleFieldScoreInfo);
    Network().OnNotifyStartSuddenDeath.Set(this, &PhaseManager::OnNotifyStartSuddenDeath);
    Network().OnNotifyEndBattleFieldInfo.Set(this, &PhaseManager::OnNotifyEndBattleFieldInfo);
    Network().OnNotifyEndingBattleFieldInfo.Set(this, &PhaseManager::OnNotifyEndingBattleFieldInfo);
    Network().OnBattleErrorConfirmed.Set(this, [] { GameManager::Instance().ReturnMain(); });
    Network().OnLoginAck4BS.Set(this, &PhaseManager::OnLoginAck4BS);
}

// -- server messages

void PhaseManager::OnNotifyCompleteReadyToStartBattleField(const CPData_NotifyCompleteReadyToStartBattleField& data) {
    // Marks one participant as loaded in the intro's list. Without an intro panel the message has
    // no effect.
    if (const Ref<PanelIngameIntro> intro = PrefabManager::Get<PanelIngameIntro>())
        intro->LoadingComplete(data.PlayerPID);
}

void PhaseManager::OnNotifyStartBattleFieldInfo(const CPData_NotifyStartBattleFieldInfo& data) {
    Battle().SetEndTime(data.EndTime);
    // CoIntro polls this flag. Set during the delay before the enemies are created, it ends the
    // delay and makes the player join a running fight. Set later, it ends the wait that follows
    // CompleteReadyToStartReq.
    m_isGameStarted = true;
}

void PhaseManager::OnNotifyBattleFieldScoreInfo(const CPData_NotifyBattleFieldScoreInfo& data) {
    // A team that is missing from the server's map counts as 0 kills.
    const auto scoreOf = [&](ETeam team) {
        const uint8_t* found = data.DicTeamScore.Find(team);
        return found ? int32_t(*found) : 0;
    };
    Battle().PanelIngameUI()->SetKillCount(scoreOf(Network().TEAM), scoreOf(Network().ENEMY_TEAM));
}

void PhaseManager::OnNotifyStartSuddenDeath() {
    Battle().PanelIngameUI()->PlaySuddenDeath();
    AudioClipManager::Key("VOX_SUDDENDEATH").PlayEffect();
}

static bool IsOwnVictory(ETeam winner) { return winner == Network().TEAM; }  // works before the local Player exists

void PhaseManager::OnNotifyEndingBattleFieldInfo(const CPData_NotifyEndingBattleFieldInfo& data) {
    // This message only starts the display of the outcome. The account and the result popup wait
    // for OnNotifyEndBattleFieldInfo.
    Battle().PlayTimeOutResult(IsOwnVictory(data.WinningTeam));
}

// True if `text` is a valid WebSocket address. The client will log in there, so it ignores other texts from the server.
static bool IsLobbyAddress(const std::string& text) {
    const std::optional<Address> address = Address::Parse(text);
    // Parsing alone isn't enough: an address with the scheme "http" parses but is refused here.
    return address && (address->scheme == "ws" || address->scheme == "wss");
}

void PhaseManager::OnNotifyEndBattleFieldInfo(const CPData_NotifyEndBattleFieldInfo& data) {
    // Leaves before anything is stored, so a failed result changes neither the account nor the win
    // count.
    if (data.ErrorCode != EErrorCode::SUCCESS)
        return LeaveWithError("결과에러Quelto.Protocol.CPData_NotifyEndBattleFieldInfo");
    const bool isWin = IsOwnVictory(data.WinningTeam);
    AccountManager& account = AccountManager::Instance();
    // The result is optional. Without it the account keeps its values and a win isn't counted, but
    // the popup below still opens, with a default-constructed result.
    if (data.ResultInfo) {
        // From here on, a refused login no longer sends the player away with an error, so the
        // result popup isn't interrupted.
        account.PlayerResultInfo = data.ResultInfo;
        account.MatchMode = data.MatchMode;
        account.IsWin = isWin;
        if (isWin) ++account.ConnectWinCnt;
    }
    // If the check fails, the address stored earlier stays in use.
    if (IsLobbyAddress(data.ConnectableLobbyServerURL)) account.ResourceServerURI = data.ConnectableLobbyServerURL;
    BattleEnd::Scores scores;
    for (const auto& [team, score] : data.DictTeamScore) scores[team] = score;
    Battle().PlayResultPopup(isWin, data.ResultInfo.value_or(CBattlePlayerResultInfo{}), scores);
}

// Handles the answer to a login after a reconnect. After a refusal the player leaves, unless the match result is known.
void PhaseManager::OnLoginAck4BS(const CPData_LoginAck4BS& data) {
    if (data.ErrorCode != EErrorCode::SUCCESS && !AccountManager::Instance().PlayerResultInfo)
        LeaveWithError(Texts::Translate("CommonMsgBattleOver"));
}

// Shows an error that the player can't fix, then returns to the lobby.
void PhaseManager::LeaveWithError(const std::string& text) {
    UIPopupPanelManager::Instance().Ask(
        {.msg = text, .type = NoticeType::ErrorCode, .okCallback = [] { GameManager::Instance().ReturnMain(); }});
}
