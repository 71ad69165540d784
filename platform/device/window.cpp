/*
 * Owns the SDL window and its OpenGL ES context and translates SDL's events for the program.
 * OpenWindow chooses a video driver, or draws off screen without a display. The main loop then
 * calls HandleEvents, which feeds touches, keys, text and sizes to Input and reports focus to the
 * world, and Show, which swaps the picture and replaces the context if it was lost. The window,
 * the context and the hidden flag are static and shared by these functions; HandleEvents and Show
 * do nothing without a window.
 */
#include "device/window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cstdlib>

#include "core/log.h"
#include "device/application.h"
#include "device/input.h"
#include "world/screen.h"
#include "world/world.h"

static SDL_Window* s_window = nullptr;
static SDL_GLContext s_context = nullptr;
static bool s_isHidden = false, s_isOffScreen = false;

// On high-density displays this can be larger than the window's size in SDL's own units.
static Vector2 Size() {  // size in pixels
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(s_window, &width, &height);
    return {width, height};
}

void Window::SetScreenSize(int width, int height, float density) {
    Screen::Set(width, height, density,
                width < height ? DeviceOrientation::Portrait : DeviceOrientation::LandscapeLeft);
}

static void UpdateScreenSize() {
    float dotsPerInch = 0;
    // SDL returns non-zero on failure; the density is then passed on as 0.
    if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(s_window), &dotsPerInch, nullptr, nullptr)) dotsPerInch = 0;
    Window::SetScreenSize(int(Size().x), int(Size().y), dotsPerInch);
}

// Returns an error, or an empty text if the window is open.
static std::string TryOpen(const char* driver, const std::string& title, int width, int height) {
    // The driver must be chosen before SDL_Init, which loads it. The override priority beats a
    // value from the environment.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, driver, SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // otherwise every tap arrives twice
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Application::Run handles signals itself
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER)) return SDL_GetError();
    // These attributes must be set before the window and context are created, because they don't
    // change existing ones.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (const auto sizeAttribute : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_ALPHA_SIZE})
        SDL_GL_SetAttribute(sizeAttribute, 8);  // same format as the render target, for copying it to the window
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the render target has its own
    // Asks for a context that reports resets, which IsContextLost depends on.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
    constexpr int position = SDL_WINDOWPOS_CENTERED;
    s_window = SDL_CreateWindow(title.c_str(), position, position, width, height,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (s_window) s_context = SDL_GL_CreateContext(s_window);
    // Without a window the context is still null, so this one check covers both failures.
    if (s_context) return {};
    // Copied before CloseWindow, whose SDL calls can overwrite the message.
    std::string error = SDL_GetError();
    Application::CloseWindow();
    return error;
}

// Returns the video driver to use, or null without a display. SDL's own choice may be a driver that shows nothing.
static const char* VideoDriver() {
    // A variable that is set but empty counts as not set.
    auto isSet = [](const char* name) { return std::getenv(name) && *std::getenv(name); };
    if (isSet("SDL_VIDEODRIVER")) return std::getenv("SDL_VIDEODRIVER");
    if (!isSet("DISPLAY")) return isSet("WAYLAND_DISPLAY") ? "wayland" : nullptr;
    // SDL tries the drivers of a comma-separated list in order, here X11 first.
    return isSet("WAYLAND_DISPLAY") ? "x11,wayland" : "x11";
}
bool Application::HasDisplay() { return VideoDriver(); }

bool Application::OpenWindow(const std::string& title, int width, int height) {
    // A second call keeps the open window and ignores the new title and size.
    if (s_window) return true;
    const char* driver = VideoDriver();
    s_isOffScreen = !driver;
    if (std::string errorText = TryOpen(driver ? driver : "offscreen", title, width, height); !errorText.empty()) {
        errorText = (s_isOffScreen ? "No picture can be drawn off screen: " : "No window can be opened: ") + errorText;
        Log(ELog::Error, errorText);
        if (!s_isOffScreen) ShowError(title, errorText);
        return false;
    }
    SDL_StopTextInput();  // SDL turns it on by default
    // The previous window may have been closed while it was hidden.
    s_isHidden = false;
    // Must follow TryOpen, because the swap interval can only be set with a current context.
    Window::UpdateFramePace();
    UpdateScreenSize();
    return true;
}

// -- lost contexts: after a reset of the graphics card, or on phones
static std::function<void()> s_onNewContext;
void Application::OnNewContext(std::function<void()> call) { s_onNewContext = std::move(call); }

using ResetStatusFunction = unsigned (*)();
static ResetStatusFunction FindResetStatusFunction() {  // null if the driver doesn't report GPU resets
    // For "KHR" this checks GL_KHR_robustness and looks up glGetGraphicsResetStatusKHR.
    for (const char* suffix : {"KHR", "EXT"})
        if (SDL_GL_ExtensionSupported((std::string("GL_") + suffix + "_robustness").c_str()))
            return reinterpret_cast<ResetStatusFunction>(
                SDL_GL_GetProcAddress((std::string("glGetGraphicsResetStatus") + suffix).c_str()));
    return nullptr;
}
static bool IsContextLost() {
    static SDL_GLContext s_checkedContext = nullptr;
    static ResetStatusFunction s_getResetStatus = nullptr;
    // Extensions and function addresses can differ between contexts, so the lookup is repeated
    // once whenever the context has changed.
    if (std::exchange(s_checkedContext, s_context) != s_context) s_getResetStatus = FindResetStatusFunction();
    // The driver returns 0 while no reset has happened.
    return s_getResetStatus && s_getResetStatus();
}

static void RenewContext() {
    SDL_GL_DeleteContext(s_context);
    s_context = nullptr;
    // Up to 50 tries with 49 pauses of 100 ms block the program for at least 4.9 seconds before it
    // gives up.
    for (int tries = 0; !s_context && tries < 50; ++tries) {  // the graphics card may need time to restart
        if (tries) SDL_Delay(100);
        s_context = SDL_GL_CreateContext(s_window);
    }
    if (!s_context) {
        const std::string errorText = std::string("The graphics card could not be restarted: ") + SDL_GetError();
        Log(ELog::Error, errorText);
        Application::ShowError(SDL_GetWindowTitle(s_window), errorText);
        // Quit only sets a flag, so the current frame still runs to its end without a context.
        return Application::Quit();
    }
    Log(ELog::Warning, "The graphics card has lost its data, which is loaded again");
    // The swap interval belongs to the context and has to be set again for the new one.
    Window::UpdateFramePace();
    if (s_onNewContext) LogExceptions(s_onNewContext);
}

// Also cleans up after a half-finished TryOpen, hence the null checks. The context goes before its
// window, and the cleared pointers let OpenWindow start afresh.
void Application::CloseWindow() {
    if (s_context) SDL_GL_DeleteContext(s_context);
    if (s_window) SDL_DestroyWindow(s_window);
    s_context = nullptr;
    s_window = nullptr;
    SDL_Quit();
}

void Application::ShowError(const std::string& title, const std::string& text) {
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), s_window);
}

// Returns 0 without a window, off screen or if SDL fails; UpdateFramePace then turns off
// synchronisation and the main loop sleeps between frames.
double Window::RefreshRate() {
    SDL_DisplayMode mode{};
    if (!s_window || s_isOffScreen || SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(s_window), &mode)) return 0;
    return mode.refresh_rate;
}
// SDL returns 0 on success, hence the negation.
bool Window::SetSwapInterval(int refreshes) { return s_context && !SDL_GL_SetSwapInterval(refreshes); }
void Application::KeepScreenOn(bool on) {
    if (!s_window) return;
    if (on)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

// -- events
static Vector2 MousePosition(int x, int y) {  // `x` and `y` are in window units, from the top left
    int width = 1, height = 1;
    SDL_GetWindowSize(s_window, &width, &height);
    Vector2 size = Size();
    // Scales to pixels and flips y. In a window of 800 x 600 units with 1600 x 1200 pixels, (100,
    // 50) becomes (200, 1100). The lower limit of 1 prevents a division by zero.
    return {float(x) * size.x / float(std::max(width, 1)), size.y - float(y) * size.y / float(std::max(height, 1))};
}
// The finger's x and y are 0 to 1, from the top left.
static Vector2 TouchPosition(const SDL_TouchFingerEvent& finger) {
    Vector2 size = Size();
    return {finger.x * size.x, size.y - finger.y * size.y};
}

static Key KeyOf(SDL_Scancode code) {
    if (code == SDL_SCANCODE_AC_BACK) return Key::Escape;  // a phone's back button
    // Other keys keep SDL's scancode as their number. Codes from PadA upwards would be mistaken
    // for gamepad buttons, so they become None.
    return int(code) < int(Key::PadA) ? Key(code) : Key::None;
}

static void HandleWindowEvent(const SDL_WindowEvent& event, World& world) {
    switch (event.event) {
        // Queued instead of applied at once; Input sets the screen size when it reaches the event.
        case SDL_WINDOWEVENT_SIZE_CHANGED: Input::Feed({.What = InputEvent::Kind::Resize, .Position = Size()}); break;
        case SDL_WINDOWEVENT_DISPLAY_CHANGED: Window::UpdateFramePace(); break;
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN: s_isHidden = true; break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_SHOWN: s_isHidden = false; break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // Makes Input release all held touches and keys.
            Input::Feed({.What = InputEvent::Kind::FocusLost});
            LogExceptions([&] { world.OnFocus(false); });
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: LogExceptions([&] { world.OnFocus(true); }); break;
        case SDL_WINDOWEVENT_CLOSE: Application::Quit(); break;
        default: break;
    }
}

static void HandleEvent(const SDL_Event& event, World& world) {
    using Kind = InputEvent::Kind;
    switch (event.type) {
        case SDL_QUIT: return Application::Quit();
        case SDL_RENDER_DEVICE_RESET: return RenewContext();
        case SDL_WINDOWEVENT: return HandleWindowEvent(event.window, world);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // Other mouse buttons are ignored. The left one acts as a finger with the default id
            // of -1.
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return Input::Feed({.What = event.type == SDL_MOUSEBUTTONDOWN ? Kind::Down : Kind::Up,
                                .Position = MousePosition(event.button.x, event.button.y)});
        case SDL_MOUSEMOTION:
            return Input::Feed({.What = Kind::Move, .Position = MousePosition(event.motion.x, event.motion.y)});
        case SDL_MOUSEWHEEL: {
            // A flipped wheel reports reversed values, which the sign turns back.
            float sign = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
            return Input::Feed(
                {.What = Kind::Wheel, .Position = Vector2(event.wheel.preciseX, event.wheel.preciseY) * sign});
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            Kind kind = event.type == SDL_FINGERDOWN ? Kind::Down : event.type == SDL_FINGERUP ? Kind::Up : Kind::Move;
            return Input::Feed(
                {.What = kind, .FingerID = event.tfinger.fingerId, .Position = TouchPosition(event.tfinger)});
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return Input::Feed({.What = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp,
                                .KeyCode = KeyOf(event.key.keysym.scancode)});
        case SDL_TEXTINPUT: return Input::Feed({.What = Kind::Text, .TypedText = event.text.text});
        case SDL_TEXTEDITING: return Input::Feed({.What = Kind::Compose, .TypedText = event.edit.text});
        // SDL sends button events only for controllers that have been opened.
        case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(event.cdevice.which); return;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP: {
            // The pad keys must be in the same order as SDL's buttons, starting with A. Buttons
            // after PadRight are dropped.
            int keyCode = int(Key::PadA) + event.cbutton.button;
            if (keyCode > int(Key::PadRight)) return;
            return Input::Feed({.What = event.type == SDL_CONTROLLERBUTTONDOWN ? Kind::KeyDown : Kind::KeyUp,
                                .KeyCode = Key(keyCode)});
        }
        default: return;
    }
}

// Without a window this is false, so that Run keeps stepping the world instead of pausing.
bool Window::IsHidden() { return s_window && s_isHidden; }
void Window::HandleEvents(World& world) {
    if (!s_window) return;
    for (SDL_Event event; SDL_PollEvent(&event);) HandleEvent(event, world);
}
// Null leaves the event that ends the wait in the queue for HandleEvents. The minimum of 1 ms
// keeps tiny waits from being cut to 0.
void Window::Wait(double seconds) { SDL_WaitEventTimeout(nullptr, std::max(1, int(seconds * 1000))); }
void Window::Show() {
    if (!s_window) return;
    SDL_GL_SwapWindow(s_window);
    // Checked once per frame after the swap, so the context isn't replaced in the middle of
    // drawing.
    if (IsContextLost()) RenewContext();
}
