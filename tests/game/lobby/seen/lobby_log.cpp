#include "lobby_log.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "audio/audio.h"
#include "core/random.h"
#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/audio_manager.h"
#include "io/files.h"
#include "practice/lobby/account_rules.h"
#include "tests/game/look.h"
#include "ui/touch_area.h"

static constexpr float REST_SECONDS = 2, GLANCE_SECONDS = 0.1f;

// Describes texts that were shown for a moment. Numbers that count up become " counts", because each run sees others.
static std::string Passing(const std::set<std::string>& readings) {
    static constexpr size_t LIMIT = 12;
    std::string all;
    std::set<std::string> words;
    for (std::string reading : readings) {
        all += (all.empty() ? ": " : " | ") + reading;
        std::erase_if(reading, [](char letter) { return std::isdigit(letter) || letter == ',' || letter == '.'; });
        words.insert(reading);
    }
    const bool isCounting = std::ranges::any_of(words, [](const std::string& word) { return word.size() < 3; });
    return isCounting || (words.size() == 1 && readings.size() > 1) ? " counts" : readings.size() > LIMIT ? "" : all;
}
static std::optional<int64_t> NumberIn(std::string reading) {
    std::erase(reading, ',');
    return Parse<int64_t>(reading);
}
// True if a number that counted left the range between its start and its end.
static bool HasLeftRange(const std::set<std::string>& readings, const std::string& before, const std::string& after) {
    const auto from = NumberIn(before), to = NumberIn(after);
    return from && to && std::ranges::any_of(readings, [&](const std::string& one) {
               const auto number = NumberIn(one);
               return number && (*number < std::min(*from, *to) || *number > std::max(*from, *to));
           });
}
static std::string ScreenOf(const std::string& name) { return name.substr(0, name.find('.')); }

LobbyLog::LobbyLog() {
    FetchBundles(Folder());
    Random::Seed(7);
    AudioManager::Instance().Init();
    for (const char* operation : {"adverts.Show", "social.Login", "social.Show", "store.Initialise", "store.Buy"})
        services->On(operation);
    services->user = {"300000000000000", "Robin", "Player", ""};
    services->friends = {{"300000000000001", "Mina", "", "", Folder() / "download/images/bot01.png"},
                         {"300000000000002", "Leo", "", ""}};
}

void LobbyLog::LogIn(const std::function<void(Practice::Account&)>& prepare, bool isArrivalRecorded) {
    prepare(Account());
    ASSERT_TRUE(LogInToServer());
    QueltoNetwork::Instance().NonPurchase();
    Run(0.2f);
    Do("the lobby opens", [this] {
        Enter();
        Watch(5);
    });
    if (!isArrivalRecorded) m_text.clear();
}

void LobbyLog::Do(const std::string& step) {
    Do(step, [&] {
        if (step == "back") return touch.PressKey(Key::Escape);
        std::string name = step;
        std::ranges::replace(name, ' ', '.');
        const auto place = m_seen.places.find(name);
        std::string others;
        for (const auto& [other, object] : m_seen.places)
            if (ScreenOf(other) == ScreenOf(name) && object->Get<TouchArea>())
                others += " " + other.substr(ScreenOf(name).size());
        EXPECT_TRUE(place != m_seen.places.end() && touch.Tap(place->second)) << step << " is none of these:" << others;
    });
}

void LobbyLog::Do(const std::string& what, const std::function<void()>& act) {
    m_text += "== " + what + "\n";
    m_heard.clear();
    services->calls.clear();
    m_flights.Begin(m_seen);
    act();
    Watch(REST_SECONDS);
    const Lines seen = Look();
    for (const auto& [name, reading] : seen)
        if (const auto before = m_shown.find(name); before == m_shown.end() || before->second != reading)
            m_text += "+ " + name + ": " + reading + "\n";
    std::set<std::string> gone;
    for (const auto& [name, reading] : m_shown)
        if (!seen.contains(name)) gone.insert(OutermostGone(name));
    for (const std::string& name : gone) m_text += "- " + name + "\n";
    for (auto& [name, readings] : m_passing) {
        if (seen.contains(name)) readings.erase(seen.at(name));
        if (m_shown.contains(name)) readings.erase(m_shown.at(name));
        if (readings.empty() || m_passed[name] == readings) continue;
        const bool isKnown = seen.contains(name) && m_shown.contains(name);
        m_text += "~ " + name + Passing(readings) +
                  (isKnown && HasLeftRange(readings, m_shown.at(name), seen.at(name)) ? ", out of range" : "") + "\n";
    }
    m_passed = std::exchange(m_passing, {});
    for (const std::string& way : m_flights.Finished()) m_text += "^ " + way + "\n";
    for (const std::string& sound : m_heard) m_text += "! " + sound + "\n";
    for (const std::string& call : services->calls) m_text += "> " + call + "\n";
    m_shown = seen;
    for (const auto& [name, place] : m_seen.places) m_known.insert(name);
    ::Look(*world, Format("{0:D2} {1}", ++m_stepCount, what));
}

// Returns the outermost screen or part that has disappeared with this field.
std::string LobbyLog::OutermostGone(const std::string& name) const {
    for (size_t end = name.find('.'); end != name.npos; end = name.find('.', end + 1))
        if (!m_seen.places.contains(name.substr(0, end)) && m_known.contains(name.substr(0, end)))
            return name.substr(0, end);
    return name;
}

void LobbyLog::Watch(float seconds) {
    float glance = 0;
    Until(
        [&] {
            Listen();
            m_flights.Follow(*world, m_seen);
            if ((glance += FRAME) < GLANCE_SECONDS) return false;
            glance = 0;
            for (const auto& [name, reading] : Look())
                if (!name.ends_with(MOVED) && !name.ends_with(RESIZED))  // these change during every movement
                    m_passing[name].insert(reading);
            return false;
        },
        seconds);
}

LobbyLog::Lines LobbyLog::Look() {
    m_seen = {};
    for (const Ref<UIPopupPanel>& panel : world->All<UIPopupPanel>()) LookAt(panel, m_seen);
    LookAtModels(*world, m_seen);
    std::set<std::string> loops;
    for (const Ref<AudioSource>& source : world->All<AudioSource>())
        if (source->clip && source->isLooping && source->IsPlaying() && source->volume > 0)
            loops.insert(source->clip->name);
    Lines all;
    for (const std::string& clip : loops) all.emplace("sound " + clip, "goes on");
    const std::string own = std::to_string(Account().PID);
    for (auto& [name, reading] : m_seen.lines) {
        for (size_t at; (at = reading.find(own)) != reading.npos;) reading.replace(at, own.size(), "<player id>");
        all.emplace(name, reading);
    }
    return all;
}

void LobbyLog::Listen() {
    std::set<std::string> sounding;
    for (const Ref<AudioSource>& source : world->All<AudioSource>())
        if (source->clip && source->IsPlaying() && source->volume > 0) sounding.insert(source->clip->name);
    for (const std::string& clip : sounding)
        if (!m_sounding.contains(clip)) m_heard.insert(clip);
    m_sounding = std::move(sounding);
}

void LobbyLog::Compare(const std::string& name) const {
    const Path file = "tests/game/lobby/seen/" + name + ".txt";
    if (std::getenv("SEEN")) return void(Files::Replace(file, Bytes(m_text.begin(), m_text.end())));
    const auto expected = Files::Read(file);
    ASSERT_TRUE(expected) << file;
    EXPECT_EQ(ToText(*expected), m_text)
        << "If this is intended, run SEEN=write build/test_game_lobby_seen and read the difference. See lobby_log.h.";
}
