// Touches, the pointer and keys of this frame. What is fed takes effect at the input stage of the next World::Step.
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
    int64_t Finger = -1;  // -1 is the mouse
    Vector2 Place;        // notches of the wheel in y; the new size of the screen
    Key Code{};
    std::string Typed;  // of Compose: what the input method proposes so far
};

class World;
namespace Input {
void Attach(World& world);         // Interface::Attach does this
std::span<const Touch> Touches();  // in the order in which they went down
Vector2 PointerPosition();
bool PointerDown();
bool PointerUp();
bool KeyDown(Key key);
bool KeyHeld(Key key);
bool KeyUp(Key key);
std::span<const InputEvent> Events();  // this frame's, for wheel and text
void SetTyping(bool on);               // a text input has the focus
void Feed(const InputEvent& event);    // the one door
}  // namespace Input
