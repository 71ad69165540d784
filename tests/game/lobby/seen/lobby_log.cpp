#include "lobby_log.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <regex>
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

// Rounds to fifths of a second. Returns "" for less than 0.3 seconds.
static std::string TimeText(const char* before, double seconds, const char* after = "") {
    const double rounded = std::round(seconds * 5) / 5;
    return rounded < 0.4 ? "" : Format("{0}{1:0.0} s{2}", before, rounded, after);
}

// Describes what was shown in passing. Changing numbers become " counts", since it varies which ones are caught.
static std::string Summary(const std::set<std::string>& readings) {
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
        m_beginTime = WorldClock().now;
    });
}

void LobbyLog::Do(const std::string& what, const std::function<void()>& act) {
    m_text += "== " + what + "\n";
    m_heard.clear();
    m_changes.clear();
    services->calls.clear();
    m_flights.Begin(m_seen);
    m_beginTime = WorldClock().now;
    act();
    Watch(REST_SECONDS);
    const Lines seen = Look(), geometry = Geometry();
    WriteNew(m_lines, seen);
    WriteNew(m_geometry, geometry);
    std::map<std::string, double> gone;  // when the last part disappeared
    for (const auto& [name, reading] : m_lines)
        if (!seen.contains(name)) {
            double& time = gone[OutermostGone(name)];
            time = std::max(time, m_changes[name].time);
        }
    for (const auto& [name, time] : gone) m_text += "- " + name + TimeText(" after ", time) + "\n";
    for (const auto& [name, value] : m_geometry)  // no longer listed, though the widget is visible
        if (!geometry.contains(name) && m_seen.places.contains(name.substr(0, name.rfind(' '))))
            m_text += "- " + name + "\n";
    WritePassing(seen);
    for (const std::string& way : m_flights.Finished()) m_text += "^ " + way + "\n";
    for (const auto& [sound, times] : m_heard) {
        std::string all;
        for (const double time : times)
            all += Format("{0}{1:0.0}", all.empty() ? " after " : ", ", std::round(time * 5) / 5);
        m_text += "! " + sound + (times.size() > 1 || times[0] > 0.3 ? all + " s" : "") + "\n";
    }
    for (const std::string& call : services->calls) m_text += "> " + call + "\n";
    m_lines = seen;
    m_geometry = geometry;
    for (const auto& [name, place] : m_seen.places) m_knownFields.insert(name);
    ::Look(*world, Format("{0:D2} {1}", ++m_stepCount, what));
}

void LobbyLog::WriteNew(const Lines& before, const Lines& seen) {
    for (const auto& [name, reading] : seen) {
        const auto known = before.find(name);
        if (known != before.end() && known->second == reading) continue;
        const auto change = m_changes.find(name);
        const bool isTicking = std::regex_search(reading, std::regex("\\ds\\b"));
        m_text += "+ " + name + ": " + reading;
        if (change != m_changes.end() && !isTicking) m_text += TimeText(" (after ", change->second.time, ")");
        m_text += "\n";
    }
}

void LobbyLog::WritePassing(const Lines& seen) {
    std::map<std::string, std::set<std::string>> passed;
    for (auto& [name, glances] : m_passing) {
        if (seen.contains(name)) glances.erase(seen.at(name));
        if (m_lines.contains(name)) glances.erase(m_lines.at(name));
        std::set<std::string>& readings = passed[name];
        int count = 0;
        for (const auto& [reading, number] : glances) {
            readings.insert(reading);
            count += number;
        }
        if (readings.empty() || m_passed[name] == readings) continue;
        const bool isKnown = seen.contains(name) && m_lines.contains(name);
        const bool isRandom = readings.contains("sparkles");  // particles live for a random time
        m_text += "~ " + name + Summary(readings) + (isRandom ? "" : TimeText(" for ", float(count) * GLANCE_SECONDS)) +
                  (isKnown && HasLeftRange(readings, m_lines.at(name), seen.at(name)) ? ", out of range" : "") + "\n";
    }
    m_passed = std::move(passed);
    m_passing.clear();
}

// Returns the outermost screen or part that has disappeared with this field.
std::string LobbyLog::OutermostGone(const std::string& name) const {
    for (size_t end = name.find('.'); end != name.npos; end = name.find('.', end + 1))
        if (!m_seen.places.contains(name.substr(0, end)) && m_knownFields.contains(name.substr(0, end)))
            return name.substr(0, end);
    return name;
}

void LobbyLog::Watch(float seconds) {
    Until(
        [&] {
            Listen();
            m_flights.Follow(*world, m_seen);
            if (WorldClock().now - m_glanceTime < GLANCE_SECONDS - 0.001) return false;
            m_glanceTime = WorldClock().now;
            Glance();
            return false;
        },
        seconds);
}

void LobbyLog::Glance() {
    const double passed = m_glanceTime - m_beginTime;
    const Lines seen = Look();
    for (const auto& [name, reading] : seen) {
        ++m_passing[name][reading];
        const auto [change, isNew] = m_changes.try_emplace(name, reading, passed);
        if (isNew && m_lines.contains(name) && m_lines.at(name) == reading) change->second.time = 0;
        if (change->second.reading != reading) change->second = {reading, passed};
    }
    for (const auto& [name, reading] : m_lines)
        if (!seen.contains(name))
            if (const auto [change, isNew] = m_changes.try_emplace(name, "", passed); !change->second.reading.empty())
                change->second = {"", passed};
}

LobbyLog::Lines LobbyLog::Geometry() const { return Lines(m_seen.geometry.begin(), m_seen.geometry.end()); }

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
    const std::string ownPID = std::to_string(Account().PID);
    for (auto& [name, reading] : m_seen.lines) {
        for (size_t at; (at = reading.find(ownPID)) != reading.npos;) reading.replace(at, ownPID.size(), "<player id>");
        all.emplace(name, reading);
    }
    return all;
}

// Notes the sounds that began since the last call: a new sound has played for less time than the one before.
void LobbyLog::Listen() {
    std::map<std::pair<const AudioSource*, std::string>, float> sounding;
    for (const Ref<AudioSource>& source : world->All<AudioSource>())
        for (const AudioSource::PlayingSound& sound : source->PlayingSounds())
            if (sound.clip && source->volume > 0) {
                const auto [newest, isFirst] = sounding.try_emplace({&*source, sound.clip->name}, sound.time);
                newest->second = std::min(newest->second, sound.time);
            }
    for (const auto& [sound, time] : sounding) {
        const auto before = m_sounding.find(sound);
        if (before == m_sounding.end() || (time < before->second && !sound.first->isLooping))
            m_heard[sound.second].push_back(WorldClock().now - m_beginTime);
    }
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
