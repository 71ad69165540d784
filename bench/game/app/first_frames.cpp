// Measures the longest frame while a screen opens for the first time: milliseconds of processor time of the main
// thread. Each round is a new process, and the quickest round counts, since other programs on the machine only make a
// round slower. Pictures are uploaded, but frames aren't drawn: without a graphics card, the processor would do that.
#include <sys/wait.h>
#include <unistd.h>

#include <map>
#include <set>

#include "bench/figure.h"
#include "core/log.h"
#include "game/app/panel_title.h"
#include "game/foundation/json_file.h"
#include "tests/journey/match_world.h"
#include "world/template.h"

// Forks one process per visit, runs one of three tours of the game in it, and keeps the shortest
// time for each named step. The child writes lines of name and milliseconds to a temporary file
// opened before the fork, and the parent reads them once the child has ended. Within a child, a
// callback on the world's input event measures frames, and a report writes the longest one since
// the previous report and starts again. Steps must therefore run in the order in which they are
// reported. Any failed step ends the whole program with 1.
static constexpr int ROUNDS = 3;
static constexpr double BOUND = 50, HOME_BOUND = 100, START_BOUND = 1000;
// Also the key by which main picks START_BOUND, so both places must use the same text.
static constexpr const char* PROGRAM_START = "program, before the first frame";

class Visit : private SmallScreen, public UndrawnMatch {
public:
    explicit Visit(std::FILE* results) : SmallScreen(1280, 720), UndrawnMatch(101, 12), m_results(results) {
        Render::isDrawingOff = true;
        // A frame lasts from one input event to the next, so it includes all work of this thread
        // in between, and waiting costs nothing.
        world->OnInput.Add(nullptr, [this](float) {
            const double frameEnd = Bench::ClockSeconds(CLOCK_THREAD_CPUTIME_ID);
            // The first event has no predecessor; without the check, all processor time since the
            // thread began would count as a frame.
            if (m_frameBegin > 0) m_longestSeconds = std::max(m_longestSeconds, frameEnd - m_frameBegin);
            m_frameBegin = frameEnd;
        });
        Account().privacy = {};
        Account().gold = Account().cash = 5000;
    }

    bool FinishLessons() {  // otherwise the title opens the first lesson
        const Value::Record steps{{"step1", true}, {"step2", true}, {"step3", true}, {"step4", true}};
        return JsonFile("tutorial_new").Save([&] { return steps; });
    }
    bool OpenTitle() {
        const double loadSeconds = Bench::Seconds(
            [] {  // as the program does before its first frame
                Interface::LoadSharedResources();
                Load<Scene>("title");
            },
            CLOCK_THREAD_CPUTIME_ID);
        // Writes the loading time directly; this overload leaves the frame measurement alone.
        Report(PROGRAM_START, loadSeconds);
        world->LoadScene("splash");
        Run(2);
        Report("title");
        if (!LogInToServer()) return false;
        AccountManager::Instance().IsLoginNews(false);
        return true;
    }
    bool OpenFirstLesson() {
        world->Find<PanelTitle>()->PlayState(PhaseTitle::State::CONNECTED);
        if (!UntilScene("tutorial")) return false;
        Run(5);
        Report("first lesson");
        return true;
    }
    bool OpenHome() {
        world->Find<PanelTitle>()->PlayState(PhaseTitle::State::CONNECTED);
        if (!UntilScene("main")) return false;
        Step();
        screen = PrefabManager::Get<PanelBattle>();
        Run(5);
        Report("home");
        // Comes after the report, so its frames don't count for "home". OpenTabs discards them,
        // while in PlayMatch they fall under "chest".
        CloseGreetings();
        return true;
    }

    // Battle comes last to return to the first tab. It isn't reported, since OpenHome has measured
    // that panel already.
    void OpenTabs() {
        for (const Menu tab : {Menu::Shop, Menu::Equip, Menu::Rank, Menu::Gift, Menu::Battle}) {
            ForgetFrames();
            touch.Tap(PrefabManager::Get<PanelOutgameBottom>()->m_buttons[size_t(tab)].Trans);
            Run(1);
            if (tab != Menu::Battle) Report("tab " + std::string(NameOf(tab)));
        }
    }

    // Opens all screens that have a layout, without the data that some of them need.
    void OpenPopups() {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator("assets/builtin/UI"))
            names.push_back(file.path().stem().string());
        // Directory order is unspecified. A fixed order keeps rounds comparable, because a popup
        // is cheaper to open if an earlier one has loaded what they share.
        std::ranges::sort(names);
        for (const std::string& name : names) {
            const Type* const type = Type::Find(name);
            // Skips layouts without a registered type, those that aren't popups, and those that
            // IsLobbyPopup excludes.
            if (!type || !type->Is(TypeOf<UIPopupPanel>()) || !IsLobbyPopup(name)) continue;
            ForgetFrames();
            LogExceptions([&] {
                const Ref<UIPopupPanel> popup = PrefabManager::Instance().FindOrCreate(*type, "");
                UIPopupPanelManager::PlayPopup(popup, SILENTLY);
            });
            Run(1);
            Report(name);
            UIPopupPanelManager::Instance().ClosePopup();
            // Frames of the closing popup pass here, and the next ForgetFrames drops them.
            Run(0.2f);
        }
    }

    bool PlayMatch() {
        if (!OpenFreeChest()) return false;
        Report("chest");
        if (!Start() || !UntilScene("game")) return false;
        Report("search and versus screen");
        if (!Until(IsFighting, 90)) return false;
        Run(2);
        Report("battle");
        while (!Result()) Shoot();
        Run(5);
        // Covers all frames since the "battle" report: the rest of the fight as well as the result
        // panel.
        Report("result");
        touch.Tap(Result()->BtnMenu);
        if (!UntilScene("main")) return false;
        Run(3);
        Report("home after a battle");
        return true;
    }

private:
    // False for screens that other parts of the visit open, and for those of a battle.
    static bool IsLobbyPopup(std::string_view name) {
        static const std::set<std::string_view> s_tabs{"PanelBattle", "PanelShop", "PanelEquip", "PanelRank",
                                                       "PanelGiftbox"};
        const auto isBeginning = [&](std::string_view words) { return name.starts_with(words); };
        // Tabs must match exactly, the others only by their beginning: "PanelShop" is left out but
        // a longer name that starts with it is not, whereas whatever starts with "PanelMatch" is
        // left out.
        return !s_tabs.contains(name) &&
               std::ranges::none_of(std::array{"PanelIngame", "PanelDeath", "PanelTutorial", "PanelLoading",
                                               "PanelMatch", "PanelOutgame", "PanelOpenChest"},
                                    isBeginning);
    }
    // Begins a frame now instead of at the next input event, so that work done directly after this
    // call, such as a tap, is part of the first frame.
    void ForgetFrames() {
        m_longestSeconds = 0;
        m_frameBegin = Bench::ClockSeconds(CLOCK_THREAD_CPUTIME_ID);
    }
    void Report(const std::string& name) {
        Report(name, m_longestSeconds);
        ForgetFrames();
    }
    // main reads these lines back, so a name must not contain a tab and must be shorter than 100
    // characters. 0.042 seconds become 42.000000.
    void Report(const std::string& name, double seconds) {
        std::fprintf(m_results, "%s\t%f\n", name.c_str(), seconds * 1000);
    }

    // Opened and closed by main.
    std::FILE* const m_results;
    double m_frameBegin = 0, m_longestSeconds = 0;
};

// VISITS is the number of kinds, not a kind.
enum EVisit { FIRST_LESSON, LOBBY, MATCH, VISITS };

// Lessons must be finished before the title opens, since the title decides by them where to go.
static bool Run(EVisit kind, std::FILE* results) {
    Visit visit(results);
    if (kind != FIRST_LESSON && !visit.FinishLessons()) return false;
    if (!visit.OpenTitle()) return false;
    if (kind == FIRST_LESSON) return visit.OpenFirstLesson();
    if (!visit.OpenHome()) return false;
    if (kind == MATCH) return visit.PlayMatch();
    visit.OpenTabs();
    visit.OpenPopups();
    return true;
}

int main() {
    std::vector<std::string> names;
    std::map<std::string, double> leastMilliseconds;
    for (int round = 0; round < ROUNDS * VISITS; ++round) {
        // Opened before the fork, so that both processes share the file.
        std::FILE* const results = std::tmpfile();
        const pid_t child = fork();
        if (child == 0) {
            const bool isComplete = Run(EVisit(round % VISITS), results);
            // _exit doesn't flush buffers, so without this line the results would be lost. It also
            // skips the exit handlers inherited from the parent.
            std::fflush(results);
            _exit(!isComplete);
        }
        int status = 0;
        waitpid(child, &status, 0);
        // Nonzero both for an incomplete visit and for a child that a signal ended.
        if (status != 0) {
            std::puts("A visit did not run to its end");
            return 1;
        }
        // The processes share the file's position, which stands behind the child's last line.
        std::rewind(results);
        char name[100];
        double milliseconds = 0;
        while (std::fscanf(results, "%99[^\t]\t%lf\n", name, &milliseconds) == 2) {
            // An existing entry stays as it is, and the next line lowers it: 48 and then 45 leave
            // 45. The title is part of each visit and so has nine values, the first lesson only
            // three.
            const auto [at, isNew] = leastMilliseconds.try_emplace(name, milliseconds);
            at->second = std::min(at->second, milliseconds);
            // Keeps the order of the visits for printing; the map would sort by name.
            if (isNew) names.push_back(name);
        }
        std::fclose(results);
    }
    for (const std::string& name : names)
        Bench::Report(("longest frame when first opened, ms: " + name).c_str(), leastMilliseconds[name],
                      name == PROGRAM_START      ? START_BOUND
                      : name.starts_with("home") ? HOME_BOUND
                                                 : BOUND);
    return Bench::s_exitCode;
}
