// Ends a battle: shows the finish, the banner and the result, then returns to the lobby.
#pragma once
#include <functional>
#include <map>
#include <optional>

#include "core/maths.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"
#include "world/routine.h"

class GameManager;

class BattleEnd : public ConcernOf<GameManager, BattleEnd> {
public:
    using Scores = std::map<ETeam, int32_t>;

    // True from the end of the match on. A client that finishes loading after that doesn't start the fight.
    bool IsFinish() const { return m_stage != EStage::Play; }
    void EndMatchAtOnce() { m_stage = EStage::Result; }  // ends the match without showing the finish

    void PlayTimeOutResult(bool isWin);
    void Finish(std::function<void()> onDone);
    void Result(bool isWin);
    void PlayResultPopup(bool isWin, const CBattlePlayerResultInfo& info, const Scores& scores);
    void ReturnMain();

private:
    void StopFight();
    Vector3 ShowFinishLine();
    void BlowUpLosers(bool isWin);
    void HideWeapon();
    Routine CoSlowEffectResult(bool isWin, bool isCollisionNPC);
    Routine CoMoveEnd();
    Routine CoWaitingResult(bool isWin, CBattlePlayerResultInfo info, Scores scores);
    Routine CoLoadLobbyServer();

    enum class EStage { Play, Finish, Result };  // Finish lasts until the win or lose banner has ended
    EStage m_stage = EStage::Play;
};
