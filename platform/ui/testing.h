// A finger on a real world, and eyes that read what a player reads. For tests and scripted runs, with or without a
// display.
#pragma once
#include <string>
#include <string_view>

#include "device/keys.h"
#include "ui/widget.h"

class TouchSimulator {
public:
    TouchSimulator();
    ~TouchSimulator();
    TouchSimulator(const TouchSimulator&) = delete;
    TouchSimulator& operator=(const TouchSimulator&) = delete;
    // Both wait until a player has seen the object there. False: its own area didn't take the touch.
    bool Tap(const Ref<Object>& object);   // touch its area's centre, one frame, lift, one frame
    bool Hold(const Ref<Object>& object);  // touch it and stay
    void Touch(Vector2 pixel);
    void MoveTo(Vector2 pixel);
    void Release();
    void Swipe(Vector2 from, Vector2 to, float seconds);
    void Type(std::string_view utf8);
    void Strike(Key key);
    void Wait(float seconds);  // steps the world in frames of 1/60 s

private:
    int64_t m_finger;
    Vector2 m_place;
    bool m_isDown = false;
};

Ref<Object> Named(const Ref<Component>& screen, std::string_view path);  // as its fields name it: "m_buttons.2.button"
std::string Read(const Ref<Object>& object);      // what a player reads there: text, sprite or texture name, value
std::string Describe(const Ref<Object>& object);  // a line for each visible widget below: path, kind, reading, tint
Vector2 PixelOf(const Ref<Object>& object);       // its area's centre on the screen
bool IsOnScreen(const Widget& one);               // some of it; what has slid out is not
Ref<Object> ObjectAt(Vector2 pixel);              // its touch area would take a touch there
