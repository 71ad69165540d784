// Simulates touches and keys in a running world, and reads what a player sees. For tests and scripted runs, with or
// without a display.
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
    // Tap and Hold wait until a player has had time to see the object. They return true if its own area received the
    // touch, and false if another one covers it.
    bool Tap(const Ref<Object>& object);   // touches its area's centre for one frame and releases it
    bool Hold(const Ref<Object>& object);  // touches it without releasing it
    void Touch(Vector2 pixel);
    void MoveTo(Vector2 pixel);
    void Release();
    void Swipe(Vector2 from, Vector2 to, float seconds);
    void Type(std::string_view utf8);
    void PressKey(Key key);
    void Wait(float seconds);  // steps the world in frames of 1/60 s

private:
    int64_t m_touchID;
    Vector2 m_touchedPixel;
    bool m_isDown = false;
};

Ref<Object> FindByField(const Ref<Component>& screen,
                        std::string_view path);   // `path` starts with a field: "m_buttons.2.button"
std::string Read(const Ref<Object>& object);      // its text or value, or the name of its sprite or texture
std::string Describe(const Ref<Object>& object);  // a line for each visible text or picture: path, type, text, tint
Vector2 PixelOf(const Ref<Object>& object);       // the centre of its touch area or its widgets on the screen
bool IsOnScreen(const Widget& widget);            // true if any part of it is
Ref<Object> ObjectAt(Vector2 pixel);              // the object that would receive a touch there
