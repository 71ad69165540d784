// The touches, pointer and keys of this frame. Events from Feed take effect in World::OnInput.
#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "core/maths.h"
#include "device/keys.h"

struct Touch {
    enum class Phase { Began, Moved, Held, Ended, Cancelled };
    int ID = 0;
    Phase State = Phase::Began;
    Vector2 Position, Start, Delta;  // pixels, from the bottom left
};
struct InputEvent {
    enum class Kind { Down, Move, Up, Cancel, Wheel, KeyDown, KeyUp, Text, Resize, FocusLost, Compose };
    Kind What = Kind::Move;
    int64_t FingerID = -1;  // -1 is the mouse
    Vector2 Position;       // for Wheel: notches in y; for Resize: the new size
    Key KeyCode{};
    std::string TypedText;  // for Compose: the unfinished text that the input method is composing
};

class World;
namespace Input {
void Attach(World& world);         // called by Interface::Attach
std::span<const Touch> Touches();  // sorted by the time when they went down
Vector2 PointerPosition();
bool PointerDown();
bool PointerUp();
bool KeyDown(Key key);
bool KeyHeld(Key key);
bool KeyUp(Key key);
std::span<const InputEvent> Events();  // this frame's events; needed to read the wheel and typed text
void SetTyping(bool on);               // on while a text input has the focus
void Feed(const InputEvent& event);    // queues an event for World::OnInput
}  // namespace Input
