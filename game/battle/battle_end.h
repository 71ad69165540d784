// The end of a battle: the finish, the banner, the result, the way back to the lobby.
#pragma once
#include <functional>
#include <map>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"

class GameManager;

class BattleEnd : public ConcernOf<GameManager, BattleEnd> {
public:
    bool IsFinish = false;
    bool m_isPlayResult = false;  // the banner still plays

    void PlayTimeOutResult(bool isWin);
    void Finish(std::function<void()> done);
    void Result(bool isWin);
    void PlayResultPopup(bool isWin, const CBattlePlayerResultInfo& info, const std::map<ETeam, int32_t>& scores);
    void ReturnMain();
};
