/*
 * Sends requests through the shared WWWManager to the local server and checks their order,
 * stopping, caching, posting, time-outs and progress. A request first waits in a queue and is
 * started by a later step of the world, so the position of Step in a test decides which requests
 * are running and which are still waiting. AnswerRecorder turns the results into text in one
 * string, and the tests step until the expected text appears. They then compare it with the paths
 * that the server has recorded, which shows whether an answer was transferred or came from a
 * cache.
 */
#include "game/content/www_manager.h"

#include "tests/game/content/web_world.h"
#include "tests/platform/io/raw_server.h"

namespace {
// Names for the flags, so that a call shows what it asks for. The opposite is written as !IS_POST.
constexpr WWWManager::IsPost IS_POST = true;
constexpr WWWManager::MayGiveUp MAY_GIVE_UP = true;

class WebRequests : public WebWorld {
protected:
    WebRequests() {
        // The body contains the path, so an answer shows which page it came from. "/lost" isn't
        // published and therefore fails.
        for (const char* name : {"/a", "/b", "/c", "/d"}) Publish(name, AsBytes(std::string("body of ") + name));
    }
    // Returns a callback that records "key=body ", or "key! " for a failure.
    CallbackLoadComplete AnswerRecorder() {
        // The body is read only after a success. A request without a key of its own is known by
        // the last part of its address, so "/a" is recorded as "a=body of /a ".
        return {nullptr, [this](const WWWObject& request) {
                    const bool isSuccess = WWWManager::IsSuccessWWWObject(&request);
                    answers += request.privateKey + (isSuccess ? "=" + ToText(request.www->bytes()) : "!") + " ";
                }};
    }
    void SendRequest(const std::string& name, int priority = 0) {
        WWWManager::Instance().LoadWWWAsync(
            {.wwwPath = Address("/" + name), .priority = priority, .onCallback = AnswerRecorder()});
    }
    std::string answers;
};

TEST_F(WebRequests, StartByPriorityThenInOrderOfRequest) {
    SendRequest("a");
    // Starts "a" before the others are queued, so it stays first although its priority is the
    // lowest.
    Step();
    SendRequest("b");
    SendRequest("c", 5);
    SendRequest("d", 5);
    SendRequest("lost", 9);
    // "b" has priority 0 and comes last, after 9, 5 and 5. "c" and "d" are equal and keep the
    // order in which they were requested. The failure of "lost" doesn't hold up those behind it.
    EXPECT_TRUE(Until([&] { return answers.find("b=") != answers.npos; }));
    EXPECT_EQ(TakeRequestedPaths(), "/a /lost /c /d /b ");
    EXPECT_EQ(answers, "a=body of /a lost! c=body of /c d=body of /d b=body of /b ");
}

TEST_F(WebRequests, DoNotCallBackWhenStopped) {
    WWWManager& web = WWWManager::Instance();
    int progressCount = 0;
    web.LoadWWWAsync(Address("/a"), AnswerRecorder(), {nullptr, [&](float) { ++progressCount; }});
    // Now "a" is running, while "b" and "c" will be waiting. Stopping must work for both kinds.
    Step();
    SendRequest("b");
    SendRequest("c");
    web.StopWWW("a");
    web.StopWWW("b");
    // Set to zero after the stop, so that only reports made after it are counted.
    progressCount = 0;
    // Stopping the running request ends the loading at once, and "c" starts only with a later
    // step.
    EXPECT_FALSE(web.IsWWWLoading());
    EXPECT_TRUE(Until([&] { return answers.starts_with("c="); }));
    EXPECT_EQ(std::exchange(answers, ""), "c=body of /c ");
    EXPECT_EQ(progressCount, 0);

    SendRequest("a");
    Step();
    EXPECT_TRUE(Until([&] { return !web.IsWWWLoading(); }));
    web.StopWWW("a");  // the request has finished, but its result hasn't been delivered
    // This request has the same key as the stopped one and must not receive its result.
    SendRequest("a");
    SendRequest("b");
    Step();
    // Must drop both the running "a" and the waiting "b". The request for "d" shows that the
    // manager still works afterwards and that no old answer comes before it.
    web.StopAllLoadWWW();
    SendRequest("d");
    EXPECT_TRUE(Until([&] { return answers.find("d=") != answers.npos; }));
    EXPECT_EQ(answers, "d=body of /d ");
}

TEST_F(WebRequests, FindCachedAnswersRegardlessOfLetterCase) {
    WWWManager& web = WWWManager::Instance();
    enum class CachePlace { None, OnDisk, InMemory };
    // Loads the same page under the given key and returns the paths that the server saw. An empty
    // result means that a cache gave the answer.
    const auto pathsRequestedFor = [&](const std::string& name, CachePlace cachePlace) {
        web.LoadWWWAsync({.wwwPath = Address("/a"),
                          .privateKey = name,
                          .isSaveFile = cachePlace == CachePlace::OnDisk,
                          .isMemory = cachePlace == CachePlace::InMemory,
                          .onCallback = AnswerRecorder()});
        EXPECT_TRUE(Until([&] { return answers.ends_with("=body of /a "); })) << answers;
        answers.clear();
        return TakeRequestedPaths();
    };
    EXPECT_EQ(pathsRequestedFor("Disk", CachePlace::OnDisk), "/a ");
    EXPECT_TRUE(web.IsExistCacheFile("dISK"));
    // The caches are searched even if the request itself asks for none, and "disk" finds what was
    // saved as "Disk".
    EXPECT_EQ(pathsRequestedFor("disk", CachePlace::None), "");
    EXPECT_EQ(pathsRequestedFor("Memory", CachePlace::InMemory), "/a ");
    EXPECT_EQ(pathsRequestedFor("memory", CachePlace::InMemory), "");
    EXPECT_EQ(ToText(web.LoadMemoryObject("MEMORY")->bytes()), "body of /a");  // stays in memory after its use
    EXPECT_FALSE(web.IsExistCacheFile("memory"));
    EXPECT_EQ(pathsRequestedFor("memory", CachePlace::OnDisk), "");
    EXPECT_TRUE(web.IsExistCacheFile("memory"));  // saved without another transfer
    // The first call removes the object and the second finds nothing left to remove.
    EXPECT_TRUE(web.DeleteWWWObject("memory"));
    EXPECT_FALSE(web.DeleteWWWObject("memory"));
    EXPECT_EQ(pathsRequestedFor("../outside", CachePlace::OnDisk), "/a ");
    EXPECT_FALSE(Files::Exists(DataFolders::Get().cache / "outside"));

    // A separate cache object works on the same files, so it sees what the manager has saved.
    WWWCache cache;
    constexpr bool isOverlap = true;
    // An existing entry is kept unless overwriting is asked for, and letter case doesn't make it a
    // different entry.
    EXPECT_FALSE(cache.SaveCache("DISK", AsBytes("other")));
    EXPECT_EQ(ToText(cache.LoadCache("disk").value()), "body of /a");
    EXPECT_TRUE(cache.SaveCache("DISK", AsBytes("other"), isOverlap));
    cache.ClearCacheFiles();
    EXPECT_FALSE(cache.LoadCache("disk"));
}

TEST_F(WebRequests, ClearFormFieldsAndHeadersAfterPosting) {
    WWWManager& web = WWWManager::Instance();
    web.WWWRequest().AddPostData("name", "x y");
    web.WWWRequest().AddPostData("count", 3);
    web.WWWRequest().AddHeaderData("Accept", "text/plain");
    EXPECT_THROW(web.WWWRequest().AddHeaderData("Accept", "other"), std::invalid_argument);
    web.LoadTitleWWWAsync(Address("/form"), IS_POST, AnswerRecorder(), !MAY_GIVE_UP);
    EXPECT_TRUE(Until([&] { return !answers.empty(); }));
    // The server sends the posted body back. "form=" comes from the recorder and the rest is the
    // body, with the fields in the order in which they were added.
    EXPECT_EQ(answers, "form=name=x y&count=3 ");
    // The fields and headers belong to the manager's shared request, so they would be sent again
    // with the next one if they stayed.
    EXPECT_TRUE(web.WWWRequest().PostData().empty());
    EXPECT_TRUE(web.WWWRequest().Headers().empty());
}

TEST_F(WebRequests, OnlyThoseOfTheTitleScreenGiveUpAfterATimeOut) {
    // The server's handler spins until this is true. It is declared first so that it outlives the
    // server. The checks use EXPECT because an early return would skip the last line and leave the
    // handler spinning.
    std::atomic<bool> isTestOver = false;
    const RawServer silentServer([&](auto, const auto&) {
        while (!isTestOver) std::this_thread::yield();
    });
    WWWManager& web = WWWManager::Instance();
    web.LoadWWWAsync(silentServer.Address() + "slow", AnswerRecorder());
    web.LoadTitleWWWAsync(silentServer.Address() + "title", !IS_POST, AnswerRecorder(), MAY_GIVE_UP);
    // Starts the waiting requests, so that the long steps below count towards their time.
    Step();
    // 20 steps of half a second make ten seconds. One more step passes the limit.
    for (int i = 0; i < 20; ++i) Step(0.5f);
    EXPECT_FALSE(web.IsTimeOut());  // exactly ten seconds are still allowed
    Step(0.5f);
    EXPECT_TRUE(web.IsTimeOut());
    // 38 further steps bring the time to about 29.5 seconds, and the title request still waits.
    // The next three lead to 31, and by then it has given up. The other request has waited as long
    // without an answer.
    for (int i = 0; i < 38; ++i) Step(0.5f);
    EXPECT_EQ(answers, "");
    for (int i = 0; i < 3; ++i) Step(0.5f);
    EXPECT_EQ(answers, "title! ");
    web.StopAllLoadWWW();
    EXPECT_FALSE(web.IsTimeOut());
    isTestOver = true;
}

TEST_F(WebRequests, ReportRisingProgressThatEndsAtOne) {
    std::vector<float> progressValues;
    WWWManager::Instance().LoadWWWAsync(Address("/a"), AnswerRecorder(),
                                        {nullptr, [&](float progress) { progressValues.push_back(progress); }});
    EXPECT_TRUE(Until([&] { return !answers.empty(); }));
    ASSERT_FALSE(progressValues.empty());
    EXPECT_EQ(progressValues.back(), 1);
    EXPECT_TRUE(std::ranges::is_sorted(progressValues));
    // After the end, further steps must not report progress again, although the value can still be
    // asked for by address.
    const size_t count = progressValues.size();
    for (int i = 0; i < 5; ++i) Step();
    EXPECT_EQ(progressValues.size(), count);
    EXPECT_EQ(WWWManager::Instance().GetProgressWithPath(Address("/a")), 1);
}
}  // namespace
