// Analytics, exception reports, the version text, and reminders while the game is in the background.
#include <cmath>
#include <set>

#include "game/app/exception_handler.h"
#include "game/app/google_analytics.h"
#include "game/app/panel_version.h"
#include "game/app/push_manager.h"
#include "game/connection/network_manager.h"
#include "game/content/client_version.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "io/preferences.h"
#include "tests/game/app/start_world.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"

namespace {

// -- analytics

TEST(AnalyticsEvents, AreEncodedForTheAnalyticsService) {
    EXPECT_EQ((GAEvent{{}, "Launch", "a b"}.ToText()), "5(Launch*a%20b)");
    // A value of 0 is still written, so it differs from an event without a value.
    EXPECT_EQ((GAEvent{{}, "c", "a", "l", 0}.ToText()), "5(c*a*l)(0)");
    EXPECT_THROW((void)(GAEvent{{}, "c", ""}.ToText()), std::invalid_argument);
    GAUserTimer timer{{}, "load", "arena", "", 100, 103};
    // The difference 103 - 100 = 3 is written as 3000, in thousandths.
    EXPECT_EQ(timer.ToText(), "14(90!arena*load*3000)(90!3000)");
    // With a stop time of 0 the difference would be negative, and ElapsedTime has to throw
    // instead.
    timer._stopTime = 0;
    EXPECT_THROW((void)timer.ElapsedTime(), std::invalid_argument);
    // Fixed results pin the hash, so a change to its calculation shows up here.
    EXPECT_EQ(GoogleAnalytics::Hash("quelto.example"), 52144297);
    EXPECT_EQ(GoogleAnalytics::Hash("abc"), 37651568);
}

using ExceptionReports = StartWorld;
TEST_F(ExceptionReports, AreSentOncePerDistinctException) {
    // No component has been added yet, and the call must cope with that.
    GoogleAnalytics::SendEvent({"Without", "instance"});
    Object::Create("analytics")->Add<GoogleAnalytics>()->defaultURL = "quelto.example";
    ExceptionHandler& handler = ExceptionHandler::Instance();
    // Counts the hits that contain the text, not how often it occurs within one hit.
    const auto count = [&](std::string_view text) {
        return std::ranges::count_if(server->AnalyticsHits(),
                                     [&](const std::string& hit) { return hit.find(text) != hit.npos; });
    };
    ASSERT_TRUE(Until([&] { return count("5(Launch*Review*") == 1; }));
    const std::string version = "__" + ClientVersion::GetServerVersion(ClientVersion::CurrServer) + "__0";

    const auto causeException = [] { LogExceptions([] { throw std::runtime_error("a wheel came off"); }); };
    // The same exception from the same place three times must lead to a single hit.
    for (int i = 0; i < 3; ++i) causeException();
    handler.HandleException("first", "a(b)", ELog::Exception);
    // Both brackets of "a(b)" replaced by spaces give "a b ", so this counts as a repeat of the
    // first one although its message differs.
    handler.HandleException("second", "a b ", ELog::Exception);
    handler.HandleException("a warning", "c", ELog::Warning);
    handler.HandleException("Disk full", "d", ELog::Exception);
    // This exception is raised last, so its hit serves as the sign that the earlier ones have
    // arrived and can be counted.
    EXPECT_TRUE(Until([&] { return count("Disk%20full" + version + "%20%3A%20d)") == 1; }));
    EXPECT_EQ(count("a%20wheel%20came%20off" + version + "__"), 1);
    EXPECT_EQ(count("first__"), 1);
    // The three are the wheel, "first" and "Disk full". Neither the warning nor "second" may be
    // among them.
    EXPECT_EQ(count("5(Exception"), 3);
    EXPECT_EQ(Preferences::GetInt("gaNumSessions"), 1);
}

// -- the version on the title

TEST(Version, BeginsWithTheServerTypeIfGiven) {
    // The spaces around the type are dropped. Without a type, or with an empty text, the prefix is
    // "v".
    EXPECT_EQ(PanelVersion::Read("<v><type> qa </type><ver>1.2.3</ver></v>"), "qa.1.2.3");
    EXPECT_EQ(PanelVersion::Read("<v><ver>1.2.3</ver></v>"), "v.1.2.3");
    EXPECT_EQ(PanelVersion::Read(""), "v.");
}

TEST(Version, IsTheSameOnTheTitleAndInTheOptions) {
    const BuiltContent content;
    const Ref<TextAsset> text = Load<TextAsset>("version");
    ASSERT_TRUE(text);
    // The prefix "v." means that this also fails if the built version text names a server type.
    EXPECT_EQ(PanelVersion::Read(text->text), "v." + ClientVersion::GetServerVersion(ClientVersion::CurrServer));
}

// -- reminders

struct Reminders : testing::Test {
    Reminders() {
        Object::Create("push")->Add<PushManager>();
        world.Step();
        world.world->OnPause(false);  // as after each start of the game
    }
    static constexpr std::string_view SCHEDULE_CALL = "notifications.Schedule ";
    // Pauses the game. Returns the scheduled reminders: seconds and id, such as "3600 1000".
    std::vector<std::string> Pause() {
        // Drops earlier calls, so that the result holds only what this pause schedules.
        world.services->calls.clear();
        world.world->OnPause(true);
        std::vector<std::string> reminders;
        for (const std::string& call : world.services->calls)
            if (call.starts_with(SCHEDULE_CALL)) reminders.push_back(call.substr(SCHEDULE_CALL.size()));
        return reminders;
    }
    // Sets the time of a free chest and pauses the game, then looks for a reminder less than 2 s
    // away from that time. For 3 hours, delays of 10799 to 10801 s are accepted.
    bool SchedulesChestReminder(double hours) {
        MissionManager::Instance().SettingFreeChest(
            0, CNetworkManager::Instance().ServerTime() + TimeSpan::OfSeconds(hours * 3600));
        return std::ranges::any_of(Pause(), [&](const std::string& reminder) {
            return std::abs(Parse<int>(Split(reminder, " ")[0]).value() - hours * 3600) < 2;
        });
    }
    LobbyWorld world;  // its clock starts at noon
};

TEST_F(Reminders, AreNotShownAtNight) {
    const auto delay = [](double hours) { return std::to_string(int(hours * 3600)); };
    EXPECT_EQ(Pause(), std::vector<std::string>{delay(48) + " 1000"});  // the other reminders need data from the lobby

    world.LogIn();
    const DateTime now = CNetworkManager::Instance().ServerTime();
    // From noon, the delays below place the start of the quiet time between 20:30 and 21:06 and
    // its end between 9:30 and 10:06. A time in the past must not give a reminder either.
    EXPECT_TRUE(SchedulesChestReminder(3));
    EXPECT_TRUE(SchedulesChestReminder(8.5));    // 20:30
    EXPECT_FALSE(SchedulesChestReminder(9.1));   // 21:06
    EXPECT_FALSE(SchedulesChestReminder(21.5));  // 9:30
    EXPECT_TRUE(SchedulesChestReminder(22.1));   // 10:06
    EXPECT_FALSE(SchedulesChestReminder(-1));

    // The nearest time is deliberately not the first entry, and the last entry has none. Simply
    // taking the first would give 7200 s.
    world.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{1, 2, now + TimeSpan::OfSeconds(7200)},
                                                              {2, 3, now + TimeSpan::OfSeconds(3600)},
                                                              {3, 4, {}}}});
    const std::vector<std::string> reminders = Pause();
    // The space after the number keeps delays such as 36000 from matching.
    EXPECT_TRUE(std::ranges::any_of(reminders, [](const std::string& one) { return one.starts_with("3600 "); }))
        << testing::PrintToString(reminders);

    world.services->calls.clear();
    world.world->OnPause(false);
    // Comparing the whole list also proves that resuming schedules nothing new.
    EXPECT_EQ(world.services->calls, std::vector<std::string>{"notifications.CancelAll"});
}

// Seasons end at midnight, when no reminder may appear.
TEST_F(Reminders, AnnounceTheEndAndStartOfSeasons) {
    world.LogIn();
    // A chest that is due now adds no hour to the set compared below.
    MissionManager::Instance().SettingFreeChest(0, world.now);
    const auto seasonEndingIn = [&](ERankingType type, double hours) {
        return CRankingSeasonInfo{.RankingType = type, .EndTime = world.now + TimeSpan::OfSeconds(hours * 3600)};
    };
    world.Deliver(CPData_NotifyRankingSeasonInfo4C{
        .RankingSeasonInfos = {seasonEndingIn(ERankingType::League, 84), seasonEndingIn(ERankingType::GoldRush, 36)}});
    std::set<int> hours;
    // Rounding to whole hours hides the few seconds that may pass before the pause.
    for (const std::string& reminder : Pause())
        hours.insert(int(std::lround(Parse<int>(Split(reminder, " ")[0]).value() / 3600.0)));
    // From noon, 84 and 36 hours both lead to midnight. Six hours earlier and 18 hours later are
    // each 18:00, outside the quiet time. So 84 gives 78 and 102, 36 gives 30 and 54, and the 48
    // is the invitation to return.
    EXPECT_EQ(hours, (std::set{84 - 6, 84 + 18, 36 - 6, 36 + 18, 48})) << "one reminder must invite the player back";
}

TEST_F(Reminders, ShowTranslatedTexts) {
    world.LogIn();
    ASSERT_FALSE(Pause().empty());
    // Moves the clock past the reminder at 48 hours, so that at least this one is due in the next
    // steps.
    world.now = world.now + TimeSpan::OfSeconds(49 * 3600);
    world.Run(0.2f);
    std::string shownNotifications;
    // The log still holds the calls from the pause, so only those for shown notifications are
    // kept.
    for (const std::string& call : world.services->calls)
        if (call.starts_with("notifications.Shown")) shownNotifications += call + "\n";
    const auto isShown = [&](const CRefPushInfo& row) {
        return shownNotifications.find(Texts::Translate(row.PushTextKey)) != shownNotifications.npos;
    };
    EXPECT_TRUE(std::ranges::any_of(DataManager::DicRefPushInfo(), isShown)) << shownNotifications;
}

TEST_F(Reminders, CanBeSwitchedOff) {
    world.LogIn();
    world.Deliver(CPData_NotifyConfigInfo{.Configs = {{EPlayerConfig::OnPush, false}}});
    // Even the reminder at 48 hours, which is scheduled before any login, has to be missing.
    EXPECT_TRUE(Pause().empty());
}

}  // namespace
