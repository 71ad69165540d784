#include "device/window.h"

#include <SDL2/SDL.h>

#include "core/log.h"
#include "device/application.h"
#include "device/input.h"
#include "world/screen.h"
#include "world/world.h"

static SDL_Window* s_window = nullptr;
static SDL_GLContext s_context = nullptr;
static bool s_isHidden = false;

static Vector2 Size() {  // in pixels
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(s_window, &width, &height);
    return {width, height};
}

static void TellSize() {
    float density = 0;
    if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(s_window), &density, nullptr, nullptr)) density = 0;
    Screen::Set(int(Size().x), int(Size().y), density);
}

static bool TryOpen(const char* driver, const std::string& title, int width, int height) {
    if (driver) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, driver, SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // else every tap arrives twice
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Application::Run has its own
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER)) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (const auto part : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_ALPHA_SIZE})
        SDL_GL_SetAttribute(part, 8);           // as the canvas has them, which is finished right on the window
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // drawing brings its own
    constexpr int place = SDL_WINDOWPOS_CENTERED;
    s_window = SDL_CreateWindow(title.c_str(), place, place, width, height,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (s_window) s_context = SDL_GL_CreateContext(s_window);
    if (s_context) return true;
    Application::CloseWindow();
    return false;
}

bool Application::OpenWindow(const std::string& title, int width, int height) {
    if (s_window) return true;
    bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY") || std::getenv("SDL_VIDEODRIVER");
    if (!(hasDisplay && TryOpen(nullptr, title, width, height)) && !TryOpen("offscreen", title, width, height)) {
        Log(ELog::Error, std::string("No window and no picture off screen: ") + SDL_GetError());
        return false;
    }
    SDL_StopTextInput();  // it is on from the start
    SetVerticalSync(true);
    s_isHidden = false;
    TellSize();
    return true;
}

void Application::CloseWindow() {
    if (s_context) SDL_GL_DeleteContext(s_context);
    if (s_window) SDL_DestroyWindow(s_window);
    s_context = nullptr;
    s_window = nullptr;
    SDL_Quit();
}

void Application::SetVerticalSync(bool on) {
    if (s_context) SDL_GL_SetSwapInterval(on);
}
void Application::KeepScreenOn(bool on) {
    if (s_window) on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

// -- events
static Vector2 FromMouse(int x, int y) {  // window units, from the top
    int width = 1, height = 1;
    SDL_GetWindowSize(s_window, &width, &height);
    Vector2 size = Size();
    return {float(x) * size.x / float(std::max(width, 1)), size.y - float(y) * size.y / float(std::max(height, 1))};
}
static Vector2 FromFinger(const SDL_TouchFingerEvent& finger) {  // 0 to 1, from the top
    Vector2 size = Size();
    return {finger.x * size.x, size.y - finger.y * size.y};
}

static Key KeyOf(SDL_Scancode code) {
    if (code == SDL_SCANCODE_AC_BACK) return Key::Escape;  // a phone's
    return int(code) < int(Key::PadA) ? Key(code) : Key::None;
}

static void TakeWindowEvent(const SDL_WindowEvent& event, World& world) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: Input::Feed({.What = InputEvent::Kind::Resize, .Place = Size()}); break;
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN: s_isHidden = true; break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_SHOWN: s_isHidden = false; break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            Input::Feed({.What = InputEvent::Kind::FocusLost});
            Guard([&] { world.OnFocus(false); });
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: Guard([&] { world.OnFocus(true); }); break;
        case SDL_WINDOWEVENT_CLOSE: Application::Quit(); break;
        default: break;
    }
}

static void TakeEvent(const SDL_Event& event, World& world) {
    using Kind = InputEvent::Kind;
    switch (event.type) {
        case SDL_QUIT: return Application::Quit();
        case SDL_WINDOWEVENT: return TakeWindowEvent(event.window, world);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return Input::Feed({.What = event.type == SDL_MOUSEBUTTONDOWN ? Kind::Down : Kind::Up,
                                .Place = FromMouse(event.button.x, event.button.y)});
        case SDL_MOUSEMOTION:
            return Input::Feed({.What = Kind::Move, .Place = FromMouse(event.motion.x, event.motion.y)});
        case SDL_MOUSEWHEEL: {
            float way = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
            return Input::Feed(
                {.What = Kind::Wheel, .Place = Vector2(event.wheel.preciseX, event.wheel.preciseY) * way});
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            Kind what = event.type == SDL_FINGERDOWN ? Kind::Down : event.type == SDL_FINGERUP ? Kind::Up : Kind::Move;
            return Input::Feed({.What = what, .Finger = event.tfinger.fingerId, .Place = FromFinger(event.tfinger)});
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return Input::Feed({.What = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp,
                                .Code = KeyOf(event.key.keysym.scancode)});
        case SDL_TEXTINPUT: return Input::Feed({.What = Kind::Text, .Typed = event.text.text});
        case SDL_TEXTEDITING: return Input::Feed({.What = Kind::Compose, .Typed = event.edit.text});
        case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(event.cdevice.which); return;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP: {
            int code = int(Key::PadA) + event.cbutton.button;
            if (code > int(Key::PadRight)) return;
            return Input::Feed(
                {.What = event.type == SDL_CONTROLLERBUTTONDOWN ? Kind::KeyDown : Kind::KeyUp, .Code = Key(code)});
        }
        default: return;
    }
}

bool Window::IsHidden() { return s_window && s_isHidden; }
void Window::Take(World& world) {
    if (!s_window) return;
    for (SDL_Event event; SDL_PollEvent(&event);) TakeEvent(event, world);
}
void Window::Wait(double seconds) { SDL_WaitEventTimeout(nullptr, std::max(1, int(seconds * 1000))); }
void Window::Show() {
    if (s_window) SDL_GL_SwapWindow(s_window);
}
