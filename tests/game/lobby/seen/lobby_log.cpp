/*
 * Plays steps in the lobby and writes what each one changed as lines of text. Do() clears the
 * records of the last step, runs the action, watches for two seconds and then compares the fields
 * with those it kept from the step before. While time passes, Watch() feeds these records: sounds
 * and flights on each frame, texts about ten times per second. LogIn() opens the lobby and has to
 * come before the first tap, and Compare() comes last, since it checks the whole text at once.
 */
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
#include "practice/lobby/friends.h"
#include "tests/game/look.h"
#include "ui/touch_area.h"

static constexpr float WATCH_SECONDS = 2, GLANCE_INTERVAL = 0.1f;

// Rounds to fifths of a second. Returns "" for less than 0.3 seconds.
static std::string TimeText(const char* prefix, double seconds, const char* suffix = "") {
    // For example, 0.34 s is 1.7 fifths, which rounds to 2 and gives 0.4 s, while 0.25 s rounds to
    // 0.2 s and is left out. Such coarse steps hide many small shifts in timing.
    const double roundedSeconds = std::round(seconds * 5) / 5;
    return roundedSeconds < 0.4 ? "" : Format("{0}{1:0.0} s{2}", prefix, roundedSeconds, suffix);
}

// Describes texts that were visible only briefly. A counting number becomes " counts", as the recorded values vary.
static std::string Summary(const std::set<std::string>& readings) {
    static constexpr size_t MAX_READINGS = 12;
    std::string text;
    std::set<std::string> withoutDigits;
    for (std::string reading : readings) {
        text += (text.empty() ? ": " : " | ") + reading;
        std::erase_if(reading, [](char letter) { return std::isdigit(letter) || letter == ',' || letter == '.'; });
        withoutDigits.insert(reading);
    }
    // "1,250" leaves nothing and "12 s" leaves two characters, so a remainder of under three
    // characters means a number. Longer texts count if they differ in their digits alone: "Level
    // 3" and "Level 4" both leave "Level ".
    const bool isCounting = std::ranges::any_of(withoutDigits, [](const std::string& word) { return word.size() < 3; });
    return isCounting || (withoutDigits.size() == 1 && readings.size() > 1) ? " counts"
           : readings.size() > MAX_READINGS                                 ? ""
                                                                            : text;
}
static std::optional<int64_t> NumberIn(std::string reading) {
    std::erase(reading, ',');
    return Parse<int64_t>(reading);
}
// True if a number, while counting from `start` to `end`, was outside the range between them.
static bool HasLeftRange(const std::set<std::string>& readings, const std::string& start, const std::string& end) {
    // From 100 to 250, a reading of 260 is outside; min and max make the same test work for a
    // number that falls. If either end isn't a number, the result is false.
    const auto from = NumberIn(start), to = NumberIn(end);
    return from && to && std::ranges::any_of(readings, [&](const std::string& reading) {
               const auto number = NumberIn(reading);
               return number && (*number < std::min(*from, *to) || *number > std::max(*from, *to));
           });
}
static std::string ScreenOf(const std::string& name) { return name.substr(0, name.find('.')); }

LobbyLog::LobbyLog() {
    AddDownloadableBundles(Folder());
    Random::Seed(7);
    // What a chest contains depends only on how often the game has sent the same request.
    connection->OnSending = [this](EProtocolID id) { Random::Seed(uint64_t(++m_requestCounts[id])); };
    AudioManager::Instance().Init();
    for (const char* operation : {"adverts.Show", "social.Login", "social.Show", "store.Initialise", "store.Buy"})
        services->On(operation);
    // MakeChampion() and LinkOtherAccount() rely on this id, and AddFriend() on the id of the
    // first friend below, so change them together.
    services->user = {"300000000000000", "Robin", "Player", ""};
    services->friends = {{"300000000000001", "Mina", "", "", Folder() / "download/images/bot01.png"},
                         {"300000000000002", "Leo", "", ""}};
}

// `prepare` must run before the login, so that the lobby opens with the finished state of the
// account.
void LobbyLog::LogIn(const std::function<void(Practice::Account&)>& prepare, bool isArrivalRecorded) {
    prepare(Account());
    ASSERT_TRUE(LogInToServer());
    QueltoNetwork::Instance().NonPurchase();
    Run(0.2f);
    Do("the lobby opens", [this] {
        Enter();
        Watch(5);
    });
    // The arrival is played in either case, because it fills m_lines and m_fields: without them,
    // the first step would report the whole screen as new, and its tap would find no field.
    if (!isArrivalRecorded) m_text.clear();
}

void LobbyLog::Do(const std::string& step) {
    Do(step, [&] {
        if (step == "back") return touch.PressKey(Key::Escape);
        std::string name = step;
        std::ranges::replace(name, ' ', '.');
        const auto field = m_fields.places.find(name);
        std::string parts;
        for (const auto& [otherName, object] : m_fields.places)
            if (ScreenOf(otherName) == ScreenOf(name) && object->Get<TouchArea>())
                parts += " " + otherName.substr(ScreenOf(name).size());
        EXPECT_TRUE(field != m_fields.places.end() && touch.Tap(field->second))
            << step << " must be one of these:" << parts;
        CountTimeFromNow();
    });
}

void LobbyLog::CountTimeFromNow() { m_beginTime = WorldClock().now; }

void LobbyLog::Do(const std::string& title, const std::function<void()>& action) {
    m_text += "== " + title + "\n";
    m_soundStarts.clear();
    m_changes.clear();
    services->calls.clear();
    m_flights.Begin(m_fields);
    m_beginTime = WorldClock().now;
    action();
    Watch(WATCH_SECONDS);
    // ReadLines() has to come first, since Geometry() returns what it has just found.
    const Lines lines = ReadLines(), geometry = Geometry();
    WriteNewLines(m_lines, lines);
    WriteNewLines(m_geometry, geometry);
    std::map<std::string, double> goneTimes;  // by screen or part: seconds until its last field disappeared
    // If two fields of a closed panel vanished after 0.6 and 1.0 s, one line names the panel with
    // 1.0 s. A field that went after the last glance may have no entry in m_changes; it then
    // counts as 0, which TimeText() leaves out.
    for (const auto& [name, reading] : m_lines)
        if (!lines.contains(name)) {
            double& time = goneTimes[OutermostGonePart(name)];
            time = std::max(time, m_changes[name].time);
        }
    for (const auto& [name, time] : goneTimes) m_text += "- " + name + TimeText(" after ", time) + "\n";
    for (const auto& [name, value] : m_geometry)  // lines that are gone although their widget is still visible
        if (!geometry.contains(name) && m_fields.places.contains(name.substr(0, name.rfind(' '))))
            m_text += "- " + name + "\n";
    // Must run before m_lines is replaced below, as it needs the texts from before and after the
    // step.
    WriteBriefTexts(lines);
    for (const std::string& flight : m_flights.FinishedFlights()) m_text += "^ " + flight + "\n";
    for (const auto& [sound, times] : m_soundStarts) {
        std::string startTimes;
        for (const double time : times)
            startTimes += Format("{0}{1:0.0}", startTimes.empty() ? " after " : ", ", std::round(time * 5) / 5);
        m_text += "! " + sound + (times.size() > 1 || times[0] > 0.3 ? startTimes + " s" : "") + "\n";
    }
    for (const std::string& call : services->calls) m_text += "> " + call + "\n";
    m_lines = lines;
    m_geometry = geometry;
    for (const auto& [name, place] : m_fields.places) m_knownFields.insert(name);
    ::Look(*world, Format("{0:D2} {1}", ++m_stepCount, title));
}

void LobbyLog::WriteNewLines(const Lines& oldLines, const Lines& lines) {
    for (const auto& [name, reading] : lines) {
        const auto oldLine = oldLines.find(name);
        if (oldLine != oldLines.end() && oldLine->second == reading) continue;
        const auto change = m_changes.find(name);
        // Finds "45s" and "1:05:30" but not "3h". A countdown changes by itself, so the time of
        // its last change says nothing about the step.
        const bool isCountdown = std::regex_search(reading, std::regex("\\ds\\b|:\\d\\d:"));
        m_text += "+ " + name + ": " + reading;
        if (change != m_changes.end() && !isCountdown) m_text += TimeText(" (after ", change->second.time, ")");
        m_text += "\n";
    }
}

void LobbyLog::WriteBriefTexts(const Lines& lines) {
    std::map<std::string, std::set<std::string>> newBriefTexts;
    for (auto& [name, glances] : m_glanceCounts) {
        if (lines.contains(name)) glances.erase(lines.at(name));
        if (m_lines.contains(name)) glances.erase(m_lines.at(name));
        std::set<std::string>& readings = newBriefTexts[name];
        int count = 0;
        for (const auto& [reading, number] : glances) {
            readings.insert(reading);
            count += number;
        }
        // An animation that repeats would otherwise fill each step with the same line. As
        // m_oldBriefTexts holds the previous step alone, the line returns after a step without it.
        if (readings.empty() || m_oldBriefTexts[name] == readings) continue;
        const bool isShown = lines.contains(name) && m_lines.contains(name);
        const bool isRandom = readings.contains("sparkles");  // particles live for a random time
        m_text += "~ " + name + Summary(readings) +
                  (isRandom ? "" : TimeText(" for ", float(count) * GLANCE_INTERVAL)) +
                  (isShown && HasLeftRange(readings, m_lines.at(name), lines.at(name)) ? ", out of range" : "") + "\n";
    }
    m_oldBriefTexts = std::move(newBriefTexts);
    m_glanceCounts.clear();
}

// Returns the outermost screen or part that has disappeared with this field.
std::string LobbyLog::OutermostGonePart(const std::string& name) const {
    // For "Panel.list.item" it tries "Panel", then "Panel.list". A prefix that never was a field
    // itself is passed over, so a mere group isn't reported as gone.
    for (size_t end = name.find('.'); end != name.npos; end = name.find('.', end + 1))
        if (!m_fields.places.contains(name.substr(0, end)) && m_knownFields.contains(name.substr(0, end)))
            return name.substr(0, end);
    return name;
}

void LobbyLog::Watch(float seconds) {
    Until(
        [&] {
            // Sounds and flights are checked on each frame, as short ones could begin and end
            // between two glances. The result is false on both paths, so that Until() runs for the
            // full time.
            RecordSounds();
            m_flights.Follow(*world, m_fields);
            // The thousandth makes up for rounding in summed frame times, which could delay a
            // glance by a whole frame.
            if (WorldClock().now - m_glanceTime < GLANCE_INTERVAL - 0.001) return false;
            m_glanceTime = WorldClock().now;
            Glance();
            return false;
        },
        seconds);
}

void LobbyLog::Glance() {
    const double elapsed = m_glanceTime - m_beginTime;
    const Lines lines = ReadLines();
    for (const auto& [name, reading] : lines) {
        ++m_glanceCounts[name][reading];
        const auto [change, isNew] = m_changes.try_emplace(name, reading, elapsed);
        // A field that still has its old text gets time 0, as it hasn't changed; otherwise its
        // first glance would pass for a change.
        if (isNew && m_lines.contains(name) && m_lines.at(name) == reading) change->second.time = 0;
        if (change->second.reading != reading) change->second = {reading, elapsed};
    }
    // A gone field gets an empty reading once. Later glances find it empty and keep the time, so
    // it stays the moment of the disappearance.
    for (const auto& [name, reading] : m_lines)
        if (!lines.contains(name))
            if (const auto [change, isNew] = m_changes.try_emplace(name, "", elapsed); !change->second.reading.empty())
                change->second = {"", elapsed};
}

LobbyLog::Lines LobbyLog::Geometry() const { return Lines(m_fields.geometry.begin(), m_fields.geometry.end()); }

LobbyLog::Lines LobbyLog::ReadLines() {
    m_fields = {};
    for (const Ref<UIPopupPanel>& panel : world->All<UIPopupPanel>()) LookAt(panel, m_fields);
    LookAtModels(*world, m_fields);
    std::set<std::string> loopNames;
    for (const Ref<AudioSource>& source : world->All<AudioSource>())
        if (source->clip && source->isLooping && source->IsPlaying() && source->volume > 0)
            loopNames.insert(source->clip->name);
    Lines lines;
    for (const std::string& clip : loopNames) lines.emplace("sound " + clip, "goes on");
    // The ID is random, and part of the name of players without a linked account.
    const std::string ownPID = std::to_string(Account().PID), nickname = Practice::ShownName({.PID = Account().PID});
    // The nickname is replaced before the id, which it can contain: the other way round, the name
    // would no longer be found.
    for (auto& [name, reading] : m_fields.lines) {
        for (const auto& [text, label] : {std::pair{nickname, "<player name>"}, {ownPID, "<player id>"}})
            for (size_t at; (at = reading.find(text)) != reading.npos;) reading.replace(at, text.size(), label);
        lines.emplace(name, reading);
    }
    return lines;
}

// Records the sounds that began since the last call. A sound that isn't a loop has restarted if its position went back.
void LobbyLog::RecordSounds() {
    std::map<std::pair<const AudioSource*, std::string>, float> soundTimes;
    for (const Ref<AudioSource>& source : world->All<AudioSource>())
        for (const AudioSource::PlayingSound& sound : source->PlayingSounds())
            if (sound.clip && source->volume > 0) {
                // If one source plays a clip twice, the lowest position is that of the newest
                // start. With 0.9 s found before and 0.0 now, the position has gone back, which
                // counts as a start.
                const auto [newestSound, isAdded] = soundTimes.try_emplace({&*source, sound.clip->name}, sound.time);
                newestSound->second = std::min(newestSound->second, sound.time);
            }
    for (const auto& [sound, time] : soundTimes) {
        const auto oldTime = m_soundTimes.find(sound);
        if (oldTime == m_soundTimes.end() || (time < oldTime->second && !sound.first->isLooping))
            m_soundStarts[sound.second].push_back(WorldClock().now - m_beginTime);
    }
    m_soundTimes = std::move(soundTimes);
}

void LobbyLog::Compare(const std::string& name) const {
    const Path file = "tests/game/lobby/seen/" + name + ".txt";
    // With SEEN set, whatever its value, the record is overwritten and nothing is compared.
    if (std::getenv("SEEN")) return void(Files::Replace(file, Bytes(m_text.begin(), m_text.end())));
    const auto expected = Files::Read(file);
    ASSERT_TRUE(expected) << file;
    EXPECT_EQ(ToText(*expected), m_text)
        << "If this is intended, run the test with SEEN=write and read the difference. See lobby_log.h.";
}
