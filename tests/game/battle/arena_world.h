// The battle's rules with participants that have no models. The test acts as the server.
//
//     ArenaWorld arena;
//     NetworkPlayer& enemy = arena.Add(11, Team::ENEMY);
//     arena.Deliver(CPData_NotifyMoveCrown{.FromPID = 11, .ToPID = 7, .ToCrownCnt = 2});
#pragma once
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/phase_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/bare_participant.h"
#include "tests/game/popup_world.h"

using CommonDefine::Team;

class ArenaWorld : public PopupWorld {
public:
    NetworkPlayer& Add(int64_t pid, Team team, Vector3 at = {}) {
        const Ref<NetworkPlayer> player = CreateBareParticipant(pid, "player" + std::to_string(pid), team, at);
        battle.AddPlayer(*player);
        return *player;
    }
    void StartClock(float seconds) {  // seconds: until the match's end
        battle.SetEndTime(now + TimeSpan::OfSeconds(seconds));
        battle.SyncGameTime();
        PhaseManager::Instance().Phase = CommonDefine::ePhase::GAME;
    }
    GameManager& battle = CreateArena();
    Ref<NetworkPlayer> me = &Add(7, Team::USER);

private:
    GameManager& CreateArena() {
        LogIn();
        FindTemplate("Battle/Arena")->Copy();
        Step();
        return GameManager::Instance();
    }
};
