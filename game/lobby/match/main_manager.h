// The lobby's controller: opens the home screen and its bars, shows the selected arena's ground, and runs matchmaking
// from the start button to loading the battle.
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
    Ref<Renderer> ArenaLandBottom, ArenaLandTop;  // the ground and the sky
    Ref<Object> arenas;                           // an object for each arena, named after its picture
    Ref<Object> scenery;                          // the player's figure and what surrounds it
    Ref<Object> camera;
    FIELDS(viewer, audioBGM, ArenaLandBottom, ArenaLandTop, arenas, scenery, camera)

    void PlayMatchFinder();
    void LeaveMatchFinder();
    void AddMatchTexture(int64_t playerPID, Ref<Texture> picture) { m_dicMatchingTexture[playerPID] = picture; }
    Ref<Texture> GetMatchTexture(int64_t playerPID) const;  // null if no picture was added
    void OnChangeArena();
    void ShowGround(bool isPlaceholder, const std::string& name, Ref<Texture> picture);

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OpenHome();
    void PlaceScenery(int tab);
    void SubscribeToNetwork();
    void BeginSearch();
    void HideLobby();
    void ReturnHome();
    void OnEntryRejected();
    Routine ReopenLobby();
    void PlayMatching(int32_t waitSeconds);
    void StartMatchTimeout();
    void OnSessionLost();
    void CheckForNewTables();
    void OnMatchAck(const Quelto::Protocol::CPData_MatchAck& data);
    void OnLoginAck4BS(const Quelto::Protocol::CPData_LoginAck4BS& data);
    void OnNotifyMatchInfo(const Quelto::Protocol::CPData_NotifyMatchInfo& data);
    void OnNotifyJoinedBattlePlayerInfo(const Quelto::Protocol::CPData_NotifyJoinedBattlePlayerInfo& data);
    void OnNotifyReadyToStartBattleField();
    Routine EnterGame();

    Vector3 m_homeCameraPosition;
    std::string m_groundName;   // name of the last requested texture
    bool m_isJoinRoom = false;  // searching for a match, or in one
    std::map<int64_t, Ref<Texture>> m_dicMatchingTexture;
};
