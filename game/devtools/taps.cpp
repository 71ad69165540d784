// game-client --taps FILE plays the game as a file says, so that the program can be tried as a whole. A line waits
// until its touch is taken:
//
//     tap PanelTutorial m_objSkip
//     hold PanelIngameInput m_objInput 1.5
//
// names a component that is shown, its field, and for how many seconds the finger stays.
#include <deque>

#include "core/log.h"
#include "core/pending.h"
#include "core/text.h"
#include "io/files.h"
#include "io/start_option.h"
#include "ui/testing.h"
#include "world/world.h"

namespace {
struct Line {
    const Type* screen = nullptr;
    std::string field;
    float seconds = 0;
};

Line ReadLine(std::string_view text) {
    const std::vector<std::string> words = Split(text, " ");
    const bool isHeld = words.size() == 4 && words[0] == "hold", isTap = words.size() == 3 && words[0] == "tap";
    const std::optional<float> seconds = isHeld ? Parse<float>(words[3]) : 0.f;
    const Type* const screen = isHeld || isTap ? Type::Find(words[1]) : nullptr;
    if (!screen || !seconds) throw DataError(Format("Nobody can do \"{0}\"", text));
    return {screen, std::string(words[2]), *seconds};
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
        const Ref<Object> object = Named(World::Current().Find(*line.screen, false), line.field);
        if (!object || !object->IsActive()) return;
        m_isHolding = m_hand.Hold(object);
        if (!m_isHolding) return m_hand.Release();
        m_next = now + line.seconds;
        m_lines.pop_front();
    }

private:
    static constexpr double PAUSE = 0.25;  // seconds between two touches
    std::deque<Line> m_lines;
    Hand m_hand;
    double m_next = 0;
    bool m_isHolding = false;
};

Player* Begin() {  // it stays to the end of the run
    Player* player = nullptr;
    if (const auto file = StartOption("taps"))
        Guard([&] {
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
    Intake::OnRun([] {
        static Player* const s_player = Begin();
        if (s_player && World::Exists()) s_player->Play();
    });
    return true;
}();
