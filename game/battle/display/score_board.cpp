/*
 * Fills the result rows of both teams after a battle. The scoreboard sorts each result into a list
 * by the team of the player found in the battle view, then passes it to the next free row. The row
 * writes name and counts at once and lets a routine count up the gold. The numbers of rows used
 * then decide which coin effects are shown. The status board is independent of this and only looks
 * up its rows by ID.
 */
#include "game/battle/display/score_board.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/player_look.h"
#include "game/refdata/rows.h"
#include "world/world.h"

COMPONENT(UIScoreBoard, MonoBehaviourObject)
COMPONENT(UIScoreBoardItem, Component)
COMPONENT(UIStatusBoard, Component)

static constexpr float COUNT_UP_DELAY = 1, COUNT_UP_SECONDS = 0.65f;
static constexpr Color LISTCOLOR[] = {{192 / 255.f, 192 / 255.f, 192 / 255.f, 1},
                                      {215 / 255.f, 222 / 255.f, 229 / 255.f, 1}};
static constexpr Color MYCOLOR{129 / 255.f, 181 / 255.f, 1, 1};

// -- a player's row

void UIScoreBoardItem::OnWake() {
    // Clears all six labels, because Play writes only name, kills, help and gold; damage and
    // assists stay blank.
    for (const Maybe<Label>& label : {labelName, labelKill, labelDamage, labelHelp, labelGold, labelAssist})
        label->SetText("");
}

static std::string NameOf(int64_t pid) {
    const auto& players = QueltoNetwork::Instance().PlayerList;
    const auto found = std::ranges::find(players, pid, &CJoinedBattlePlayerInfo::PlayerPID);
    // A player who is not in the list gets an empty name, and the rest of the row is still filled.
    return found == players.end() ? "" : PlayerName(*found);
}

void UIScoreBoardItem::Play(const CBattlePlayerResultInfo& result) {
    labelName->SetText(EscapeText(NameOf(result.PlayerPID)));
    labelKill->SetText(Format("{0:n0}", result.KillCnt));
    labelHelp->SetText(Format("{0:n0}", result.HelpCnt));
    labelGold->SetText("0");
    // The fixed routine name makes a second Play replace a count that is still running, so two
    // routines never write the same label.
    Restart("CoCountUpGold", CoCountUpGold(result.RewardGold));
}

Routine UIScoreBoardItem::CoCountUpGold(int32_t gold) {
    co_await Seconds(COUNT_UP_DELAY);
    for (float time = 0; time < COUNT_UP_SECONDS;) {
        co_await NextFrame();
        time += WorldClock().delta;
        // The cap makes the last step land exactly on the full amount even if a frame overshoots.
        // With 1300 gold, 0.325 of 0.65 seconds gives 650, and 0.66 seconds gives 1300.
        labelGold->SetText(Format("{0:n0}", float(gold) * std::min(time / COUNT_UP_SECONDS, 1.f)));
    }
}

void UIScoreBoardItem::SetBGColor(Color color, bool isMe) {
    for (const Ref<Sprite>& background : arrBGs)
        if (background) background->SetTint(color);
    Show(meEffect, isMe);
}

// -- the scoreboard

void UIScoreBoard::Play(bool isWin, const std::vector<CBattlePlayerResultInfo>& results) {
    size_t teamRowCount = 0, enemyRowCount = 0;
    for (const CBattlePlayerResultInfo& result : results) {
        const Ref<NetworkPlayer> player = BattleView::FindPlayer(result.PlayerPID);
        // A player who can't be found counts as a teammate and never as the local player.
        const bool isEnemy = player && player->Team == CommonDefine::Team::ENEMY;
        const auto& rows = isEnemy ? enemyScore : teamScore;
        size_t& nextRow = isEnemy ? enemyRowCount : teamRowCount;
        // Results beyond the available rows of a team are dropped, while the other team's list can
        // still fill up.
        if (nextRow >= rows.size()) continue;
        const bool isMe = player && player->IsMy();
        if (const Ref<UIScoreBoardItem>& row = rows[nextRow]) {
            row->Play(result);
            row->SetBGColor(isMe ? MYCOLOR : LISTCOLOR[nextRow % 2], isMe);
        }
        // Advances even if the row's reference is null, so the slot stays used and its coin effect
        // is still shown.
        ++nextRow;
    }
    Utility::SetActive(arrTeamWin, isWin);
    Utility::SetActive(arrEnemyWin, !isWin);
    for (size_t i = 0; i < arrParticleCoinTeam.size(); ++i) Show(arrParticleCoinTeam[i], i < teamRowCount);
    for (size_t i = 0; i < arrParticleCoinEnemy.size(); ++i) Show(arrParticleCoinEnemy[i], i < enemyRowCount);
}

// Searches the own team first and returns the first match. The pointer refers into one of the
// vectors, so don't keep it across a change to them.
const UIStatusBoard::PlayerData* UIStatusBoard::GetPlayerData(int32_t pid) const {
    for (const auto* rows : {&teamPlayerData, &enemyPlayerData})
        if (const auto row = std::ranges::find(*rows, pid, &PlayerData::ID); row != rows->end()) return &*row;
    return nullptr;
}
