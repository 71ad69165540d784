// The lobby's controller: opens the home screen with its bars, shows the arena's ground, and leads from the start
// button through the search for opponents into the battle.
#pragma once
#include <map>
#include <string>

#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "render/render.h"

class SelectEquipmentViewer;
namespace Quelto::Protocol {
struct CPData_LoginAck4BS;
struct CPData_MatchAck;
struct CPData_NotifyJoinedBattlePlayerInfo;
struct CPData_NotifyMatchInfo;
}  // namespace Quelto::Protocol

class MainManager : public MonoSingleton<MainManager> {
public:
    Ref<SelectEquipmentViewer> viewer;
    Ref<AudioClip> audioBGM;
    Ref<Renderer> ArenaLandBottom, ArenaLandTop;  // both layers of the ground
    Ref<Object> scenery;                          // the ring with the figure, and the stands behind it
    Ref<Object> lens;
    FIELDS(viewer, audioBGM, ArenaLandBottom, ArenaLandTop, scenery, lens)

    void PlayMatchFinder();
    void LeaveMatchFinder();
    void AddMatchTexture(int64_t playerPID, Ref<Texture> picture) { m_dicMatchingTexture[playerPID] = picture; }
    Ref<Texture> GetMatchTexture(int64_t playerPID) const;  // none: not known
    void OnChangeArena();
    void ShowGround(bool isStandIn, const std::string& name, Ref<Texture> ground);

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OpenHome();
    void ShowHome(int tab);
    void Subscribe();
    void BeginSearch();
    void HideLobby();
    void ReturnHome();
    void FailEntry();
    Routine Reopen();
    void PlayMatching(int32_t seconds);
    void ExpectMatch();
    void OnSessionLost();
    void OnMatchAck(const Quelto::Protocol::CPData_MatchAck& data);
    void OnLoginAck4BS(const Quelto::Protocol::CPData_LoginAck4BS& data);
    void OnNotifyMatchInfo(const Quelto::Protocol::CPData_NotifyMatchInfo& data);
    void OnNotifyJoinedBattlePlayerInfo(const Quelto::Protocol::CPData_NotifyJoinedBattlePlayerInfo& data);
    void OnNotifyReadyToStartBattleField();
    Routine EnterGame();

    Vector3 m_lensAtHome;
    std::string m_ground;       // the picture asked for last
    bool m_isJoinRoom = false;  // from the start of a search until it is given up
    std::map<int64_t, Ref<Texture>> m_dicMatchingTexture;
};
