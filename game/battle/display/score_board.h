// Widgets that list the results of both teams and the health of all players. Not used yet.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIScoreBoardItem : public Component {
public:
    Ref<ClipPlayer> aniStarPlayer;
    Maybe<Label> labelName, labelKill, labelDamage, labelHelp, labelGold, labelAssist;
    std::vector<Ref<Sprite>> arrBGs;
    Ref<Object> meEffect;
    FIELDS(aniStarPlayer, labelName, labelKill, labelDamage, labelHelp, labelGold, labelAssist, arrBGs, meEffect)
    void Play(const CBattlePlayerResultInfo& result);
    void SetBGColor(Color color, bool isMe);

protected:
    void OnWake() override;

private:
    Routine CoCountUpGold(int32_t gold);
};

class UIScoreBoard : public MonoBehaviourObject {
public:
    std::vector<Ref<UIScoreBoardItem>> teamScore, enemyScore;
    std::vector<Ref<Object>> arrTeamWin, arrEnemyWin, arrParticleCoinTeam, arrParticleCoinEnemy;
    FIELDS(teamScore, enemyScore, arrTeamWin, arrEnemyWin, arrParticleCoinTeam, arrParticleCoinEnemy)
    void Play(bool isWin, const std::vector<CBattlePlayerResultInfo>& results);
    static int Sort(int a, int b) { return (a < b) - (a > b); }  // the highest first
};

class UIStatusBoard : public Component {
public:
    struct PlayerData {
        int32_t ID = 0;
        Maybe<Label> Name;
        Maybe<Sprite> HP, VehicleHP, Death;
        FIELDS(ID, Name, HP, VehicleHP, Death)
    };
    std::vector<PlayerData> teamPlayerData, enemyPlayerData;
    FIELDS(teamPlayerData, enemyPlayerData)
    const PlayerData* GetPlayerData(int32_t pid) const;  // null if there is no such row
    // These functions do nothing, because the badges over the vehicles show names and health.
    void Play() {}
    void DamangeHP(int32_t /*pid*/, int32_t /*hp*/) {}
    void DamageVehicleHP(int32_t /*pid*/, int32_t /*hp*/) {}
};
