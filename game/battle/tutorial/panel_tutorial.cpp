/*
 * Draws the lesson's hints by switching scene objects on and off. OnIn hides the pointers, the
 * marks and two of the messages and connects the skip button; the shield and dodge hints are
 * hidden by TutorialManager::ShowDisplay instead. SetTargetPosition follows the enemy given to
 * SetEnemy and leaves the message where it is while there is none.
 */
#include "game/battle/tutorial/panel_tutorial.h"

#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/tutorial/tutorial_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/rules/geometry.h"
#include "ui/touch_area.h"

COMPONENT(PanelTutorial, UIPopupPanel)

void PanelTutorial::OnIn(bool) {
    EnableHand(false);
    EnableArrow(false);
    MsgBox(false);
    TuochMsgBox(false);
    OffCheckPoint();
    Clicked(m_objSkip).Set(this, &PanelTutorial::SkipTutorial);
}

// The loop's numbers are the values of TutorialManager::Step, from 0 for SHOOTING to 3 for FINISH,
// so STEP_COUNT must grow with that enum.
void PanelTutorial::SkipTutorial() {
    constexpr int STEP_COUNT = 4;
    AccountManager& account = AccountManager::Instance();
    for (int step = 0; step < STEP_COUNT; ++step)
        if (!account.CompletedTutorial(step)) account.SetTutorial(step, true);
    TutorialManager::OpenLobby();
}

void PanelTutorial::CMsgBox::Show(bool on, const std::string& text) const {
    if (!text.empty()) labelText->SetText(text);
    ::Show(objBox, on);
}

// -- tick marks for completed hits

void PanelTutorial::CCheckPoint::Init() const { Show(objCheck, false); }
void PanelTutorial::CCheckPoint::CheckOff() const { Show(objCheck), Show(objOff), Show(objOn, false); }
void PanelTutorial::CCheckPoint::CheckOn() const { Show(objCheck), Show(objOff, false), Show(objOn); }
void PanelTutorial::CCheckPoint::Disable() const { Show(objCheck, false), Show(objOff, false), Show(objOn, false); }

// Does nothing if fewer than `count` marks exist. Marks from `count` on keep their state: after
// (2, UNTICKED), a call with (1, TICKED) leaves the second one empty.
void PanelTutorial::SetCheckPoint(int32_t count, Ticked isOnOff) {
    if (count > int32_t(m_checkPoint.size())) return;
    for (int32_t i = 0; i < count; ++i) {
        if (isOnOff && shootSucceeSound) AudioManager::Instance().PlayAudioClip(shootSucceeSound);
        if (isOnOff)
            m_checkPoint[size_t(i)].CheckOn();
        else
            m_checkPoint[size_t(i)].CheckOff();
    }
    if (m_gridCheckPoint) m_gridCheckPoint->Reposition();
}

void PanelTutorial::OffCheckPoint() {
    for (const CCheckPoint& point : m_checkPoint) point.Init();
}
void PanelTutorial::DisableCheckPoint() {
    for (const CCheckPoint& point : m_checkPoint) point.Disable();
}

// -- hand and arrow

void PanelTutorial::EnableHand(bool enable) { Show(m_objHand, enable); }
void PanelTutorial::EnableArrow(bool enable) { Show(m_objArrow, enable); }

// Only the camera's position and direction are flattened here, so the caller must pass a point at
// height 0.
bool PanelTutorial::IsForward(Vector3 point) const {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    if (!camera) return false;
    const Vector3 direction = Normalized(point - Utility::Y(camera->Position(), 0));
    return dot(Normalized(Utility::Y(camera->Forward(), 0)), direction) >= 0;
}

void PanelTutorial::SetTargetPosition() {
    constexpr float HEIGHT_ABOVE_HEAD = 0.2f, OUTER_EDGE = 1.25f, SCREEN_EDGE = 0.95f;
    const CameraManager& cameraManager = CameraManager::Instance();
    const Ref<Object> camera = cameraManager.CamTrans();
    if (!enemy || !enemy->Character || !camera || !m_MsgBox.objBox) return;
    const Vector3 head = enemy->Character->HeadPosition();
    Vector3 at = cameraManager.WorldToScreenPos(head);
    at = {at.x, at.y + HEIGHT_ABOVE_HEAD, 0};
    // A point behind the camera can be projected onto the screen as if it were in front, so the
    // screen position alone doesn't decide.
    if (cameraManager.IsOutScreen(at, OUTER_EDGE, OUTER_EDGE) || !IsForward(Utility::Y(head, 0))) {
        const Vector3 toEnemy = Utility::Y(head - camera->Position(), 0);
        const float angle = glm::radians(SignedAngle(camera->Forward(), toEnemy, {0, 1, 0}));
        // Straight ahead gives (0, 2), and 90 degrees gives (2, 0). One coordinate is always at
        // least 1.41 in size, so LockInScreen pulls the box back to the edge at 0.95.
        at = Vector3(std::sin(angle), std::cos(angle), 0) * 2.f;
    }
    m_MsgBox.objBox->SetPosition(cameraManager.LockInScreen(at, SCREEN_EDGE, SCREEN_EDGE));
}
