/*
 * Answers questions about the input of the current frame from the lists and states that Input
 * holds. Nothing is stored here, so two calls in one frame agree as long as Input doesn't change
 * between them. Positions become 3D vectors with z 0.
 */
#include "game/foundation/input_helper.h"

#include <algorithm>

#include "device/input.h"
#include "world/screen.h"

static Vector3 ToVector3(Vector2 at) { return {at.x, at.y, 0}; }
// On a screen 1920 pixels wide, x 480 becomes 0.25. z is passed on undivided.
static Vector3 ToScreenFraction(Vector3 pixels) {
    return {pixels.x / float(Screen::Width()), pixels.y / float(Screen::Height()), pixels.z};
}

// An ended touch stays in the list for one frame.
static bool IsDown(const Touch& touch) {
    return touch.State != Touch::Phase::Ended && touch.State != Touch::Phase::Cancelled;
}

bool InputHelper::IsPressed() {
    return std::ranges::any_of(Input::Touches(), [](const Touch& t) { return t.State == Touch::Phase::Began; });
}
bool InputHelper::IsPress() { return std::ranges::any_of(Input::Touches(), IsDown); }
bool InputHelper::IsPressUp() { return Input::PointerUp(); }
bool InputHelper::IsPressedBackButton() { return Input::KeyDown(Key::Escape); }
// IsPress also ensures that the list has a first element before front() is called.
Vector3 InputHelper::TouchPos() { return IsPress() ? ToVector3(Input::Touches().front().Position) : Vector3(); }
Vector3 InputHelper::MousePos() { return ToVector3(Input::PointerPosition()); }
Vector3 InputHelper::TouchPos01() { return ToScreenFraction(TouchPos()); }
Vector3 InputHelper::MousePos01() { return ToScreenFraction(MousePos()); }

// Includes touches that ended in this frame, which IsPress ignores.
std::vector<Vector3> InputHelper::TouchPosArray() {
    std::vector<Vector3> positions;
    for (const Touch& touch : Input::Touches()) positions.push_back(ToVector3(touch.Position));
    return positions;
}

Vector3 InputHelper::tilt() { return {}; }
