/*
 * Turns queued events into the touches, pointer and key states that the game reads during a frame.
 * Feed only appends to the queue; when World::OnInput runs, ApplyEvents clears the last frame's
 * transitions and applies the queue in order. An event that would give a touch or key a second
 * transition in one frame stays queued, together with later events of the same source, so a quick
 * tap is still seen going down and up. Everything is kept in one static state, which Attach resets
 * for a new world.
 */
#include "device/input.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "device/window.h"
#include "world/screen.h"
#include "world/world.h"

namespace {
struct Finger {
    int64_t id;
    bool isPrimary;
};
// `wentDown` and `wentUp` last for one frame, while `isHeld` stays until the release.
struct KeyState {
    bool isHeld = false, wentDown = false, wentUp = false;
    bool isForText = false;  // pressed while a text input had the focus: hidden from the game until released
};
struct State {
    std::vector<InputEvent> queuedEvents, frameEvents;
    std::vector<Touch> touches;
    std::vector<Finger> fingers;  // one per touch, in the same order
    std::array<KeyState, size_t(Key::Count)> keys;
    Vector2 pointer;
    bool isTyping = false;
};
State s_state;
World* s_world = nullptr;
std::weak_ptr<void> s_worldToken;  // expires when `s_world` is destroyed

bool IsTouchOver(const Touch& touch) {
    return touch.State == Touch::Phase::Ended || touch.State == Touch::Phase::Cancelled;
}

int TouchIndexOf(int64_t finger) {
    auto& fingers = s_state.fingers;
    auto at = std::find_if(fingers.begin(), fingers.end(), [&](const Finger& f) { return f.id == finger; });
    return at == fingers.end() ? -1 : int(at - fingers.begin());
}

// Takes the smallest unused number: with 0 and 2 in use, the next touch gets 1.
int FindFreeTouchID() {
    int id = 0;
    auto isUsed = [&](const Touch& touch) { return touch.ID == id; };
    while (std::any_of(s_state.touches.begin(), s_state.touches.end(), isUsed)) ++id;
    return id;
}

void BeginFrame() {
    auto& s = s_state;
    // Ended touches were visible for one frame and go now. The loop runs backwards so that erasing
    // doesn't shift entries it has yet to visit, and it erases from both vectors to keep their
    // indexes matched.
    for (size_t i = s.touches.size(); i-- > 0;) {
        if (IsTouchOver(s.touches[i])) {
            s.touches.erase(s.touches.begin() + long(i));
            s.fingers.erase(s.fingers.begin() + long(i));
        } else {
            s.touches[i].State = Touch::Phase::Held;
            s.touches[i].Delta = {};
        }
    }
    for (KeyState& key : s.keys) key.wentDown = key.wentUp = false;
    s.frameEvents.clear();
}

// The touch that begins while no other is primary becomes primary and moves the pointer. If it
// ends while other fingers are down, none of them takes over; the next new touch does.
void BeginTouch(const InputEvent& event) {
    auto& s = s_state;
    bool hasPrimaryTouch = std::any_of(s.fingers.begin(), s.fingers.end(), [](const Finger& f) { return f.isPrimary; });
    Touch touch;
    touch.ID = FindFreeTouchID();
    touch.Position = touch.Start = event.Position;
    s.touches.push_back(touch);
    s.fingers.push_back({event.FingerID, !hasPrimaryTouch});
    if (!hasPrimaryTouch) s.pointer = event.Position;
}

void Move(Touch& touch, Vector2 position) {
    // Adds up, because several moves can arrive in one frame: from x = 0 to 3 and then to 5 gives
    // a delta of 5.
    touch.Delta += position - touch.Position;
    touch.Position = position;
    if (touch.State == Touch::Phase::Held) touch.State = Touch::Phase::Moved;
}

// Returns false if the event must wait for the next frame, because a touch has one phase per frame.
bool ApplyTouch(const InputEvent& event) {
    auto& s = s_state;
    int at = TouchIndexOf(event.FingerID);
    if (at < 0) {
        // Events of an unknown finger are dropped unless they start a touch. The exception is a
        // mouse moving with no touch down, which only moves the pointer.
        if (event.What == InputEvent::Kind::Down) BeginTouch(event);
        if (event.What == InputEvent::Kind::Move && event.FingerID == -1 && s.touches.empty())
            s.pointer = event.Position;
        return true;
    }
    Touch& touch = s.touches[size_t(at)];
    // For a Down and an Up in the same batch, the first frame shows Began, the second Ended, and
    // the third removes the touch.
    if (touch.State == Touch::Phase::Began || IsTouchOver(touch)) return false;
    if (event.What == InputEvent::Kind::Down) return true;  // already down
    if (event.What != InputEvent::Kind::Cancel) Move(touch, event.Position);
    if (event.What == InputEvent::Kind::Up) touch.State = Touch::Phase::Ended;
    if (event.What == InputEvent::Kind::Cancel) touch.State = Touch::Phase::Cancelled;
    if (s.fingers[size_t(at)].isPrimary) s.pointer = touch.Position;
    return true;
}

KeyState* KeyStateOf(Key key) {
    size_t index = size_t(key);
    return index < s_state.keys.size() ? &s_state.keys[index] : nullptr;
}

bool ApplyKey(const InputEvent& event) {
    KeyState* key = KeyStateOf(event.KeyCode);
    // Returning true drops the key instead of letting it wait forever.
    if (!key) return true;
    if (event.What == InputEvent::Kind::KeyDown) {
        if (key->wentUp) return false;
        // Repeated KeyDown events of a held key change nothing, so `wentDown` is set once per
        // press.
        if (!key->isHeld) *key = {true, true, false, s_state.isTyping};
    } else {
        if (key->wentDown) return false;
        if (key->isHeld) key->wentUp = true;
        key->isHeld = false;
    }
    return true;
}

bool Apply(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    switch (event.What) {
        case Kind::Down:
        case Kind::Move:
        case Kind::Up:
        case Kind::Cancel: return ApplyTouch(event);
        case Kind::KeyDown:
        case Kind::KeyUp: return ApplyKey(event);
        case Kind::Resize:
            // Applied in queue order, so that the size changes in step with the touches around it.
            Window::SetScreenSize(int(event.Position.x), int(event.Position.y), Screen::Density());
            return true;
        default: return true;
    }
}

// True for events of the same touch or key. If one of them has to wait, the later ones wait, too.
bool HasSameSource(const InputEvent& a, const InputEvent& b) {
    auto isKey = [](const InputEvent& e) {
        return e.What == InputEvent::Kind::KeyDown || e.What == InputEvent::Kind::KeyUp;
    };
    // Relies on Down, Move, Up and Cancel being the first entries of Kind.
    auto isTouch = [](const InputEvent& e) { return e.What <= InputEvent::Kind::Cancel; };
    return (isKey(a) && isKey(b) && a.KeyCode == b.KeyCode) || (isTouch(a) && isTouch(b) && a.FingerID == b.FingerID);
}

// Ends whatever is down when the focus is lost, since the real releases may never reach this
// window.
void AddReleases(std::vector<InputEvent>& events) {
    for (const Finger& finger : s_state.fingers) events.push_back({InputEvent::Kind::Cancel, finger.id, {}, {}, {}});
    for (size_t i = 0; i < s_state.keys.size(); ++i)
        if (s_state.keys[i].isHeld || s_state.keys[i].wentUp)  // wentUp: a waiting press of the key must end, too
            events.push_back({InputEvent::Kind::KeyUp, -1, {}, Key(i), {}});
}

void ApplyEvents() {
    BeginFrame();
    auto& s = s_state;
    std::vector<InputEvent> waitingEvents;
    for (size_t i = 0; i < s.queuedEvents.size(); ++i) {
        // A copy, because the insertion below can reallocate the queue.
        InputEvent event = s.queuedEvents[i];
        if (event.What == InputEvent::Kind::FocusLost) {
            std::vector<InputEvent> releases;
            AddReleases(releases);
            // Placed right behind FocusLost, so that they come before any later press. The loop
            // reads size() anew each time and therefore reaches them.
            s.queuedEvents.insert(s.queuedEvents.begin() + long(i) + 1, releases.begin(), releases.end());
        }
        bool mustWait = std::any_of(waitingEvents.begin(), waitingEvents.end(),
                                    [&](const InputEvent& earlier) { return HasSameSource(earlier, event); });
        if (mustWait || !Apply(event))
            waitingEvents.push_back(std::move(event));
        else
            s.frameEvents.push_back(std::move(event));
    }
    s.queuedEvents = std::move(waitingEvents);
}

const Touch* PrimaryTouch() {
    for (size_t i = 0; i < s_state.touches.size(); ++i)
        if (s_state.fingers[i].isPrimary) return &s_state.touches[i];
    return nullptr;
}
}  // namespace

void Input::Attach(World& world) {
    // The token is checked as well as the address, because a new world may be created where a
    // destroyed one was.
    if (s_world == &world && !s_worldToken.expired()) return;
    s_state = {};
    s_world = &world;
    auto worldToken = std::make_shared<int>();
    s_worldToken = worldToken;
    world.OnInput.Add(nullptr, [worldToken](float) {
        // The handler of a previously attached world that still exists does nothing, so only the
        // latest world consumes the queue.
        if (s_worldToken.lock() == worldToken) ApplyEvents();
    });
}

std::span<const Touch> Input::Touches() { return s_state.touches; }
Vector2 Input::PointerPosition() { return s_state.pointer; }
bool Input::PointerDown() {
    const Touch* touch = PrimaryTouch();
    return touch && touch->State == Touch::Phase::Began;
}
bool Input::PointerUp() {
    const Touch* touch = PrimaryTouch();
    return touch && IsTouchOver(*touch);
}

namespace {
// While typing, no key has a state. A key pressed during typing stays hidden after typing ends,
// and so does its release.
bool HasState(Key key, bool KeyState::*flag) {
    const KeyState* state = KeyStateOf(key);
    return state && !s_state.isTyping && !state->isForText && state->*flag;
}
}  // namespace
bool Input::KeyDown(Key key) { return HasState(key, &KeyState::wentDown); }
bool Input::KeyHeld(Key key) { return HasState(key, &KeyState::isHeld); }
bool Input::KeyUp(Key key) { return HasState(key, &KeyState::wentUp); }
std::span<const InputEvent> Input::Events() { return s_state.frameEvents; }

void Input::SetTyping(bool on) {
    if (s_state.isTyping == on) return;
    // Set even without SDL's video system, so that keys are hidden from the game there, too.
    s_state.isTyping = on;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (on)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}
void Input::Feed(const InputEvent& event) { s_state.queuedEvents.push_back(event); }
