// The badges of all participants, and the help buttons.
#pragma once
#include "game/foundation/mono_singleton.h"

class NetworkPlayer;
class UIIngameProfile;

class PanelIngameProfile : public MonoSingleton<PanelIngameProfile> {
public:
    Ref<UIIngameProfile> userProfile;  // of the local player
    FIELDS(userProfile)

    void CreateTeam();
    void CreateEnemy();
    void ActiveTeam(bool on);
    void ActiveEnemy(bool on);
    void EndIntro();
    void Fight();
    void StartOutro();
    void StartResult();
    Ref<UIIngameProfile> Get(int64_t pid) const;
    Ref<UIIngameProfile> GetProfile(int64_t pid) const { return Get(pid); }
    void SetHelper(NetworkPlayer& one);  // offers him for help
    void TeamDeath(int64_t pid);
    void TeamRegen(int64_t pid);
    void EnemyRegen(int64_t pid);
    void ClearKiller();
    void ShowPID(bool on);
};
