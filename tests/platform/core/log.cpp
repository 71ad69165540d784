/*
 * Checks that logged entries and caught exceptions reach the handlers of OnLog. A fixture
 * subscribes a handler that collects entries in a vector, and each test logs and then inspects
 * that vector. Entries of the main thread arrive at once, those of other threads after
 * MainThreadQueue::Run.
 */
#include "core/log.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "core/pending.h"

class LogTest : public testing::Test {
protected:
    LogTest() {
        OnLog.Set(nullptr, [this](const LogEntry& entry) { entries.push_back(entry); });
    }
    // The handler holds this, so it must go before the fixture does.
    ~LogTest() override { OnLog.Clear(); }
    std::vector<LogEntry> entries;
};

[[gnu::noinline]] static void Fail(const char* text) { throw std::runtime_error(text); }
[[gnu::noinline]] static void FailElsewhere() { throw 5; }

TEST_F(LogTest, ExceptionsFromTheSamePlaceHaveEqualStacks) {
    const int callCount = std::atoi("2");  // keeps the compiler from unrolling the loop, which must throw in one place
    for (int i = 0; i < callCount; ++i) LogExceptions([&] { Fail(i ? "b" : "a"); });
    LogExceptions(FailElsewhere);
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_EQ(entries[0].kind, ELog::Exception);
    EXPECT_EQ(entries[1].text, "b");
    EXPECT_EQ(entries[2].text, "unknown exception");
    EXPECT_NE(entries[0].stack.find("test_platform_core+"), std::string::npos);
    EXPECT_EQ(entries[0].stack, entries[1].stack);
    EXPECT_NE(entries[0].stack, entries[2].stack);
}

TEST_F(LogTest, EntriesOfOtherThreadsArriveOnTheMainThread) {
    std::thread([] { Log(ELog::Warning, "from afar"), LogExceptions([] { Fail("there"); }); }).join();
    EXPECT_TRUE(entries.empty());
    MainThreadQueue::Run();
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].text, "from afar");
    EXPECT_FALSE(entries[1].stack.empty());
}

TEST_F(LogTest, HandlersMayLogAndThrow) {
    OnLog.Add(nullptr, [](const LogEntry&) { Log(ELog::Error, "inner"); });
    Log(ELog::Debug, "outer");
    // The nested "inner" entry doesn't reach the handlers, or the one that logs it would call
    // itself without end.
    ASSERT_EQ(entries.size(), 1u);
    OnLog.Add(nullptr, [](const LogEntry&) { throw 1; });
    // A handler that throws doesn't stop Log from returning.
    Log(ELog::Debug, "again");
    EXPECT_EQ(entries.size(), 2u);
}
