// ./play --taps FILE replays the input in a file, to test the whole program. Each line is an action, which waits
// until it is possible:
//
//     tap PanelTutorial m_objSkip                       touches the object in this field of a visible component
//     tap PanelBattle uiWinChestInfos.0.BtnOpen         a field of another component that the first one refers to
//     hold PanelIngameInput m_objInput 1.5              the same for 1.5 s
//     reach PanelBattle BtnStartKill PanelMatchFinder   taps the button until PanelMatchFinder opens (or, if left out,
//                                                       any popup opens or PanelBattle closes). Closes popups above it
//     read PanelIngameResult 6                          prints a screen's texts after it has been visible for 6 s
#include <algorithm>
#include <cstdio>
#include <deque>
#include <random>

#include "core/flag.h"
#include "core/log.h"
#include "core/pending.h"
#include "core/text.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/files.h"
#include "io/start_option.h"
#include "ui/testing.h"
#include "ui/touch_area.h"
#include "world/world.h"

namespace {
struct ScriptLine {
    std::string text, verb;
    const Type* screen = nullptr;
    std::string field;
    const Type* targetScreen = nullptr;  // the screen to open; null for any
    float seconds = 0;
};

ScriptLine ReadLine(std::string_view text) {
    std::vector<std::string> words = Split(text, " ");
    const std::string verb = words[0];
    const bool hasSeconds = verb == "hold" || verb == "read", hasField = verb != "read";
    const bool isKnown = hasSeconds || verb == "tap" || verb == "reach";
    const bool hasTargetScreen = verb == "reach" && words.size() == 4;
    const Type* const screen =
        words.size() == 2u + hasSeconds + hasField + hasTargetScreen ? Type::Find(words[1]) : nullptr;
    const Type* const targetScreen = hasTargetScreen ? Type::Find(words[3]) : nullptr;
    const std::optional<float> seconds = hasSeconds ? Parse<float>(words.back()) : 0.f;
    if (!isKnown || !screen || !seconds || hasTargetScreen != bool(targetScreen))
        throw DataError(Format("Unknown action \"{0}\"", text));
    return {std::string(text), verb, screen, hasField ? words[2] : "", targetScreen, *seconds};
}

class TapScript {
public:
    explicit TapScript(std::deque<ScriptLine> lines) : m_lines(std::move(lines)) {}
    void Play() {  // call it between two frames, because m_touch runs frames itself
        const double now = World::Current().clock.realNow;
        if (now < m_nextTouchTime) return;
        if (std::exchange(m_isTouching, false)) m_touch.Release();
        m_nextTouchTime = now + PAUSE;
        if (m_lines.empty()) return;
        const ScriptLine line = m_lines.front();
        const bool isDone = line.verb == "read"    ? Read(line, now)
                            : line.verb == "reach" ? OpenScreen(line, now)
                                                   : Touch(line, now);
        if (!isDone && now >= m_lineStart + WARNING_SECONDS && !std::exchange(m_hasWarned, true))
            Log(ELog::Warning, Format("Still waiting for \"{0}\"", line.text));
        if (!isDone) return;
        m_lines.pop_front();
        m_hasWarned = false;
        m_lineStart = m_screenShownSince = now;
        m_pressTime = NEVER;
    }

private:
    bool Touch(const ScriptLine& line, double now) {
        const Ref<Object> object = FindByField(World::Current().Find(*line.screen, ONLY_SHOWN), line.field);
        if (!object || !object->IsActive()) return false;
        m_isTouching = m_touch.Hold(object);
        if (!m_isTouching) m_touch.Release();
        if (m_isTouching) m_nextTouchTime = now + line.seconds;
        return m_isTouching;
    }
    bool Read(const ScriptLine& line, double now) {
        const Ref<Component> screen = World::Current().Find(*line.screen, ONLY_SHOWN);
        if (!screen) m_screenShownSince = now;
        if (!screen || now < m_screenShownSince + line.seconds) return false;
        std::printf("%s says\n%s", line.screen->name.c_str(), Describe(screen->Host()).c_str());
        std::fflush(stdout);
        return true;
    }
    static Ref<UIPopupPanel> CurrentPopup() {
        const Ref<UIPopupPanelManager> screens = World::Current().Find<UIPopupPanelManager>();
        return screens ? screens->CurrentMainPopupPanel() : Ref<UIPopupPanel>();
    }
    bool HasOpenedScreen(const ScriptLine& line, double now) const {
        if (line.targetScreen) return bool(World::Current().Find(*line.targetScreen, ONLY_SHOWN));
        return now < m_pressTime + TIMEOUT && (CurrentPopup() || !World::Current().Find(*line.screen, ONLY_SHOWN));
    }
    bool OpenScreen(const ScriptLine& line, double now) {
        if (HasOpenedScreen(line, now)) return true;
        if (now < m_pressTime + 1) return false;  // the screen may be about to open
        if (Touch(line, now))
            m_pressTime = now;
        else if (now >= std::max(m_lineStart, m_pressTime) + TIMEOUT)
            DismissPopup();
        return false;
    }
    // Some popups close with the back key, others need a touch. Tries both, and random places, to avoid endless loops.
    void DismissPopup() {
        const Ref<UIPopupPanel> popup = CurrentPopup();
        if (!popup) return;
        m_dismissTries = std::exchange(m_popup, popup) == popup ? m_dismissTries + 1 : 0;
        const std::vector<Ref<TouchArea>> touchAreas = popup->Host()->AllBelow<TouchArea>(ONLY_SHOWN);
        if (m_dismissTries % 4 < 2 || touchAreas.empty())
            m_touch.PressKey(Key::Escape);
        else
            m_touch.Tap(touchAreas[m_random() % touchAreas.size()]->Host());
    }

    static constexpr double PAUSE = 0.25, TIMEOUT = 5, NEVER = -TIMEOUT;  // seconds; PAUSE: between two tries
    static constexpr double WARNING_SECONDS = 60;
    std::deque<ScriptLine> m_lines;
    TouchSimulator m_touch;
    double m_nextTouchTime = 0, m_screenShownSince = 0, m_lineStart = 0;  // m_lineStart: when the current line started
    double m_pressTime = NEVER;                                           // when the button was last pressed
    Ref<UIPopupPanel> m_popup;                                            // the popup that covers the button
    int m_dismissTries = 0;
    std::minstd_rand m_random;
    bool m_isTouching = false, m_hasWarned = false;
};

TapScript* LoadTapScript() {  // exists until the program ends
    TapScript* script = nullptr;
    if (const auto file = StartOption("taps"))
        LogExceptions([&] {
            std::deque<ScriptLine> lines;
            for (const std::string& line : Split(ToText(Files::Read(*file).value_or(Bytes())), "\n"))
                if (!line.empty()) lines.push_back(ReadLine(line));
            script = new TapScript(std::move(lines));
        });
    return script;
}
}  // namespace

// Adds the option "--taps" to programs that contain this source file.
[[maybe_unused]] static const bool s_isRegistered = [] {
    MainThreadQueue::OnRun([] {
        static TapScript* const s_script = LoadTapScript();
        if (s_script && World::Exists()) s_script->Play();
    });
    return true;
}();
