#include "game/content/www_manager.h"

#include "tests/game/content/web_world.h"
#include "tests/platform/io/raw_server.h"

namespace {
constexpr WWWManager::IsPost IS_POST = true;
constexpr WWWManager::MayGiveUp MAY_GIVE_UP = true;

class WebRequests : public WebWorld {
protected:
    WebRequests() {
        for (const char* name : {"/a", "/b", "/c", "/d"}) Publish(name, AsBytes(std::string("body of ") + name));
    }
    // Returns a callback that records "key=body ", or "key! " for a failure.
    CallbackLoadComplete Recorder() {
        return {nullptr, [this](const WWWObject& request) {
                    const bool isGood = WWWManager::IsSuccessWWWObject(&request);
                    received += request.privateKey + (isGood ? "=" + ToText(request.www->bytes()) : "!") + " ";
                }};
    }
    void Ask(const std::string& name, int priority = 0) {
        WWWManager::Instance().LoadWWWAsync(
            {.wwwPath = Address("/" + name), .priority = priority, .onCallback = Recorder()});
    }
    std::string received;
};

TEST_F(WebRequests, StartByPriorityThenInOrderOfRequest) {
    Ask("a");
    Step();
    Ask("b");
    Ask("c", 5);
    Ask("d", 5);
    Ask("lost", 9);
    EXPECT_TRUE(Until([&] { return received.find("b=") != received.npos; }));
    EXPECT_EQ(TakeRequests(), "/a /lost /c /d /b ");
    EXPECT_EQ(received, "a=body of /a lost! c=body of /c d=body of /d b=body of /b ");
}

TEST_F(WebRequests, DoNotCallBackWhenStopped) {
    WWWManager& web = WWWManager::Instance();
    Ask("a");
    Step();
    Ask("b");
    Ask("c");
    web.StopWWW("a");
    web.StopWWW("b");
    EXPECT_FALSE(web.IsWWWLoading());
    EXPECT_TRUE(Until([&] { return received.starts_with("c="); }));
    EXPECT_EQ(std::exchange(received, ""), "c=body of /c ");

    Ask("a");
    Step();
    EXPECT_TRUE(Until([&] { return !web.IsWWWLoading(); }));
    web.StopWWW("a");  // the request has finished, but its result hasn't been delivered
    Ask("a");
    Ask("b");
    Step();
    web.StopAllLoadWWW();
    Ask("d");
    EXPECT_TRUE(Until([&] { return received.find("d=") != received.npos; }));
    EXPECT_EQ(received, "d=body of /d ");
}

TEST_F(WebRequests, AreAnsweredFromCachesIgnoringLetterCase) {
    WWWManager& web = WWWManager::Instance();
    enum class Cache { None, OnDisk, InMemory };
    const auto ask = [&](const std::string& name, Cache where) {
        web.LoadWWWAsync({.wwwPath = Address("/a"),
                          .privateKey = name,
                          .isSaveFile = where == Cache::OnDisk,
                          .isMemory = where == Cache::InMemory,
                          .onCallback = Recorder()});
        EXPECT_TRUE(Until([&] { return received.ends_with("=body of /a "); })) << received;
        received.clear();
        return TakeRequests();
    };
    EXPECT_EQ(ask("Disk", Cache::OnDisk), "/a ");
    EXPECT_TRUE(web.IsExistCacheFile("dISK"));
    EXPECT_EQ(ask("disk", Cache::None), "");
    EXPECT_EQ(ask("Memory", Cache::InMemory), "/a ");
    EXPECT_EQ(ask("memory", Cache::InMemory), "");
    EXPECT_EQ(ToText(web.LoadMemoryObject("MEMORY")->bytes()), "body of /a");  // stays in memory after its use
    EXPECT_TRUE(web.DeleteWWWObject("memory"));
    EXPECT_FALSE(web.DeleteWWWObject("memory"));
    EXPECT_EQ(ask("../outside", Cache::OnDisk), "/a ");
    EXPECT_FALSE(Files::Exists(DataFolders::Get().cache / "outside"));

    WWWCache cache;
    constexpr bool isOverlap = true;
    EXPECT_FALSE(cache.SaveCache("DISK", AsBytes("other")));
    EXPECT_EQ(ToText(cache.LoadCache("disk").value()), "body of /a");
    EXPECT_TRUE(cache.SaveCache("DISK", AsBytes("other"), isOverlap));
    cache.ClearCacheFiles();
    EXPECT_FALSE(cache.LoadCache("disk"));
}

TEST_F(WebRequests, ClearTheirFormAfterPosting) {
    WWWManager& web = WWWManager::Instance();
    web.WWWRequest().AddPostData("name", "x y");
    web.WWWRequest().AddPostData("count", 3);
    web.WWWRequest().AddHeaderData("Accept", "text/plain");
    EXPECT_THROW(web.WWWRequest().AddHeaderData("Accept", "other"), std::invalid_argument);
    web.LoadTitleWWWAsync(Address("/form"), IS_POST, Recorder(), !MAY_GIVE_UP);
    EXPECT_TRUE(Until([&] { return !received.empty(); }));
    EXPECT_EQ(received, "form=name=x y&count=3 ");
    EXPECT_TRUE(web.WWWRequest().PostData().empty());
    EXPECT_TRUE(web.WWWRequest().Headers().empty());
}

TEST_F(WebRequests, ReportTimeOutsButOnlyTitleRequestsGiveUp) {
    std::atomic<bool> isOver = false;
    const RawServer silent([&](auto, const auto&) {
        while (!isOver) std::this_thread::yield();
    });
    WWWManager& web = WWWManager::Instance();
    web.LoadWWWAsync(silent.Address() + "slow", Recorder());
    web.LoadTitleWWWAsync(silent.Address() + "title", !IS_POST, Recorder(), MAY_GIVE_UP);
    Step();
    for (int i = 0; i < 20; ++i) Step(0.5f);
    EXPECT_FALSE(web.IsTimeOut());  // after exactly ten seconds
    Step(0.5f);
    EXPECT_TRUE(web.IsTimeOut());
    for (int i = 0; i < 38; ++i) Step(0.5f);
    EXPECT_EQ(received, "");
    for (int i = 0; i < 3; ++i) Step(0.5f);
    EXPECT_EQ(received, "title! ");
    web.StopAllLoadWWW();
    EXPECT_FALSE(web.IsTimeOut());
    isOver = true;
}

TEST_F(WebRequests, ReportRisingProgressThatEndsAtOne) {
    std::vector<float> rates;
    WWWManager::Instance().LoadWWWAsync(Address("/a"), Recorder(),
                                        {nullptr, [&](float rate) { rates.push_back(rate); }});
    EXPECT_TRUE(Until([&] { return !received.empty(); }));
    ASSERT_FALSE(rates.empty());
    EXPECT_EQ(rates.back(), 1);
    EXPECT_TRUE(std::ranges::is_sorted(rates));
    const size_t count = rates.size();
    for (int i = 0; i < 5; ++i) Step();
    EXPECT_EQ(rates.size(), count);
    EXPECT_EQ(WWWManager::Instance().GetProgressWithPath(Address("/a")), 1);
}
}  // namespace
