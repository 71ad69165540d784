// Controls the phases of a match: intro, fight, outro. Its OnAwake runs before GameManager's.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "core/maths.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/foundation/mono_singleton.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/common_enums.h"
#include "world/routine.h"

class NetworkPlayer;
class VehicleObject;

class PhaseManager : public MonoSingleton<PhaseManager> {
public:
    using Players = std::vector<Ref<NetworkPlayer>>;
    Ref<AudioClip> m_audioIntro, m_audioOutro;
    Vector3 IntroOffsetStart, IntroOffsetFinish;  // camera positions relative to the local player
    // Maps the flight's progress to the blend between the two offsets: 0 gives IntroOffsetStart, 1
    // gives IntroOffsetFinish.
    Curve IntroCurve;
    // Progress grows by 1 / IntroDuration per second, but by at least 0.1. So 5 gives 5 seconds,
    // 20 gives only 10, and 0 or less gives 1 second.
    float IntroDuration = 5;  // seconds
    FIELDS(m_audioIntro, m_audioOutro, IntroOffsetStart, IntroOffsetFinish, IntroCurve, IntroDuration)

    CommonDefine::ePhase Phase = CommonDefine::ePhase::INTRO;
    void MoveToCombatLine();
    void GameStart();
    // Stops all routines of this object. Each player in the lists must exist and have a vehicle,
    // because DriveToFinish dereferences both unchecked.
    void Outro(Vector3 center, const Players& winners, const Players& losers);
    // Sends a running flight back to its start. The camera glides there, because FlyCamera only
    // approaches its goal.
    void TestIntroTime() { m_cameraFlight.progress = 0; }

protected:
    void OnAwake() override;
    void OnStart() override;

private:
    void Subscribe();
    void OnNotifyCompleteReadyToStartBattleField(const CPData_NotifyCompleteReadyToStartBattleField& data);
    void OnNotifyStartBattleFieldInfo(const CPData_NotifyStartBattleFieldInfo& data);
    void OnNotifyBattleFieldScoreInfo(const CPData_NotifyBattleFieldScoreInfo& data);
    void OnNotifyStartSuddenDeath();
    void OnNotifyEndingBattleFieldInfo(const CPData_NotifyEndingBattleFieldInfo& data);
    void OnNotifyEndBattleFieldInfo(const CPData_NotifyEndBattleFieldInfo& data);
    void OnLoginAck4BS(const CPData_LoginAck4BS& data);
    void LeaveWithError(const std::string& text);

    Routine CoStart();
    void ShowPlayerNames();
    void BeginCameraFlight();
    // Doesn't end when progress reaches 1: it keeps the camera with the local player until CoIntro
    // stops it or the player is gone.
    Routine FlyCamera();
    Routine CoIntro();
    void LookAtEnemy();
    void MoveVehicleToLine(VehicleObject& vehicle);
    // A player's index in the list selects the place on that side.
    void DriveToFinish(const Players& players, LandManager::EPos finishSide);

    struct CameraFlight {
        Vector3 offset;
        float progress = 0;  // 0 to 1
    } m_cameraFlight;
    bool m_isGameStarted = false;   // the server has started the match
    // Makes GameStart skip the pause of 1.3 seconds and the stage announcement.
    bool m_isJoiningFight = false;  // the match had started before the introduction
};
