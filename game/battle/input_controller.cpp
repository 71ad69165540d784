#include "game/battle/input_controller.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/weapon.h"
#include "game/managers/state/account_manager.h"
#include "ui/touch_area.h"
#include "world/camera.h"
#include "world/screen.h"

COMPONENT(InputController, Component)

static constexpr float STANDARD_DENSITY = 350;  // dots per inch

static GameManager& Battle() { return GameManager::Instance(); }

void InputController::OnAwake() {
    if (Screen::Density() > 0) m_fScreenIndependRev = Screen::Density() / STANDARD_DENSITY;
    World::Current().OnFocus.Add(this, [this](bool isFocused) {
        if (!isFocused && m_isPressed) Pressed(false);  // for example because of an incoming call
    });
}

// The camera follows the touch only while this component is enabled.
static void SetViewFollowsTouch(bool on) {
    if (const Ref<CameraManager> cameraManager = CameraManager::Instance_noneCreate()) cameraManager->AcceptDrags(on);
}
void InputController::OnEnable() { SetViewFollowsTouch(true); }
void InputController::OnDisable() { SetViewFollowsTouch(false); }

void InputController::PullWeapon() {
    if (Battle().m_weapon) Battle().m_weapon->UpdatePull();
    Battle().Pull(false);
}

void InputController::OnFrame() {
    const Ref<NetworkPlayer> player = Battle().Player;
    if (player && m_isPressed && !player->IsStun() && !player->IsDeath) PullWeapon();
}

void InputController::SaveTouchPosition() { m_touchPos = Vector3(CurrentTouch().Position, 0); }

// Returns true if this component is disabled or the player is dead. In that case it also saves the touch's position.
// A touch that begins while the player is dead doesn't count after the rebirth.
bool InputController::IgnoresTouch() {
    const bool isDead = Battle().Player->IsDeath;
    if (IsEnabled() && !isDead) return false;
    if (isDead) m_isPressed = false;
    SaveTouchPosition();
    return true;
}

void InputController::Pressed(bool isPressed) {
    const Ref<NetworkPlayer> player = Battle().Player;
    if (!player) return;
    if (IgnoresTouch()) return;
    if (isPressed) SaveTouchPosition();
    if (!player->IsStun()) {
        if (isPressed) {
            PullWeapon();
        } else {
            if (!AccountManager::Instance().IsFireButton) Battle().Shoot();
            if (Battle().m_weapon && Battle().m_weapon->StopInputAfterShoot)
                CameraManager::Instance().StopInputCoroutine();
        }
    }
    m_isPressed = isPressed;
}

void InputController::Move(Vector2) {
    const Ref<NetworkPlayer> player = Battle().Player;
    if (!player || IgnoresTouch()) return;
    if (const Ref<Camera> camera = Camera::Main()) {
        const Vector3 drag = Vector3(CurrentTouch().Position, 0) - m_touchPos;
        onPress(camera->ScreenToViewport(drag) * controlReception / m_fScreenIndependRev);
    }
    SaveTouchPosition();
    if (!m_isPressed && !player->IsStun()) PullWeapon();
}
