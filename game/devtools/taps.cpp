// game-client --taps FILE plays the game as a file says, so that the program can be tried as a whole. A line waits
// until its touch is taken:
//
//     tap PanelTutorial m_objSkip
//     hold PanelIngameInput m_objInput 1.5
//
// names a component that is shown, its field, and for how many seconds the finger stays. Two more lines
//
//     reach PanelBattle BtnStartKill PanelMatchFinder
//     read PanelIngameResult 6
//
// close or follow whatever stands before the button and touch it until it has led to that screen, or, where none is
// named, to any; and print what a screen says when it has been there for 6 s.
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
struct Line {
    std::string verb;
    const Type* screen = nullptr;
    std::string field;
    const Type* goal = nullptr;  // the screen to be reached; none: any
    float seconds = 0;
};

Line ReadLine(std::string_view text) {
    std::vector<std::string> words = Split(text, " ");
    const std::string verb = words[0];
    const bool isTimed = verb == "hold" || verb == "read", hasField = verb != "read";
    const bool isKnown = isTimed || verb == "tap" || verb == "reach";
    const bool hasGoal = verb == "reach" && words.size() == 4;
    const Type* const screen = words.size() == 2u + isTimed + hasField + hasGoal ? Type::Find(words[1]) : nullptr;
    const Type* const goal = hasGoal ? Type::Find(words[3]) : nullptr;
    const std::optional<float> seconds = isTimed ? Parse<float>(words.back()) : 0.f;
    if (!isKnown || !screen || !seconds || hasGoal != bool(goal))
        throw DataError(Format("Nobody can do \"{0}\"", text));
    return {verb, screen, hasField ? words[2] : "", goal, *seconds};
}

class Player {
public:
    explicit Player(std::deque<Line> lines) : m_lines(std::move(lines)) {}
    void Play() {  // between two frames: the finger makes frames of its own
        const double now = World::Current().clock.real;
        if (now < m_next) return;
        if (std::exchange(m_isHolding, false)) m_hand.Release();
        m_next = now + PAUSE;
        if (m_lines.empty()) return;
        const Line line = m_lines.front();
        const bool isDone = line.verb == "read"    ? Read(line, now)
                            : line.verb == "reach" ? Reach(line, now)
                                                   : Touch(line, now);
        if (!isDone) return;
        m_lines.pop_front();
        m_begin = m_shownSince = now;
        m_taken = NEVER;
    }

private:
    bool Touch(const Line& line, double now) {
        const Ref<Object> object = Named(World::Current().Find(*line.screen, ONLY_SHOWN), line.field);
        if (!object || !object->IsActive()) return false;
        m_isHolding = m_hand.Hold(object);
        if (!m_isHolding) m_hand.Release();
        if (m_isHolding) m_next = now + line.seconds;
        return m_isHolding;
    }
    bool Read(const Line& line, double now) {
        const Ref<Component> screen = World::Current().Find(*line.screen, ONLY_SHOWN);
        if (!screen) m_shownSince = now;
        if (now < m_shownSince + line.seconds) return false;
        std::printf("%s says\n%s", line.screen->name.c_str(), Describe(screen->Host()).c_str());
        std::fflush(stdout);
        return true;
    }
    static Ref<UIPopupPanel> Popup() {
        const Ref<UIPopupPanelManager> screens = World::Current().Find<UIPopupPanelManager>();
        return screens ? screens->CurrentMainPopupPanel() : Ref<UIPopupPanel>();
    }
    bool HasLedOn(const Line& line, double now) const {
        if (line.goal) return bool(World::Current().Find(*line.goal, ONLY_SHOWN));
        return now < m_taken + PATIENCE && (Popup() || !World::Current().Find(*line.screen, ONLY_SHOWN));
    }
    bool Reach(const Line& line, double now) {
        if (HasLedOn(line, now)) return true;
        if (now < m_taken + 1) return false;  // it may be about to
        if (Touch(line, now))
            m_taken = now;
        else if (now >= std::max(m_begin, m_taken) + PATIENCE)
            Clear();
        return false;
    }
    // Greetings go with the back key, hints and chests want a touch: whichever, or he might go in circles.
    void Clear() {
        const Ref<UIPopupPanel> popup = Popup();
        if (!popup) return;
        m_tries = std::exchange(m_popup, popup) == popup ? m_tries + 1 : 0;
        const std::vector<Ref<TouchArea>> areas = popup->Host()->AllBelow<TouchArea>(ONLY_SHOWN);
        if (m_tries % 4 < 2 || areas.empty())
            m_hand.Strike(Key::Escape);
        else
            m_hand.Tap(areas[m_dice() % areas.size()]->Host());
    }

    static constexpr double PAUSE = 0.25, PATIENCE = 5, NEVER = -PATIENCE;  // seconds; between two touches
    std::deque<Line> m_lines;
    TouchSimulator m_hand;
    double m_next = 0, m_shownSince = 0, m_begin = 0;  // of the line
    double m_taken = NEVER;                            // when the button to be reached took a touch
    Ref<UIPopupPanel> m_popup;                         // that stands before it
    int m_tries = 0;
    std::minstd_rand m_dice;
    bool m_isHolding = false;
};

Player* Begin() {  // it stays to the end of the run
    Player* player = nullptr;
    if (const auto file = StartOption("taps"))
        LogExceptions([&] {
            std::deque<Line> lines;
            for (const std::string& line : Split(ToText(Files::Read(*file).value_or(Bytes())), "\n"))
                if (!line.empty()) lines.push_back(ReadLine(line));
            player = new Player(std::move(lines));
        });
    return player;
}
}  // namespace

// A program without these tools knows no such option.
[[maybe_unused]] static const bool s_mayPlay = [] {
    MainThreadQueue::OnRun([] {
        static Player* const s_player = Begin();
        if (s_player && World::Exists()) s_player->Play();
    });
    return true;
}();
