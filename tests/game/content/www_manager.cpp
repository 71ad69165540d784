#include "game/content/www_manager.h"

#include "tests/game/content/web_world.h"
#include "tests/platform/io/raw_server.h"

namespace {
constexpr WWWManager::IsPost IS_POST = true;
constexpr WWWManager::MayGiveUp MAY_GIVE_UP = true;

class Requests : public WebWorld {
protected:
    Requests() {
        for (const char* name : {"/a", "/b", "/c", "/d"}) Publish(name, AsBytes(std::string("body of ") + name));
    }
    // Notes each delivery as "key=body " or "key! ".
    CallbackLoadComplete Note() {
        return {nullptr, [this](const WWWObject& one) {
                    const bool isGood = WWWManager::IsSuccessWWWObject(&one);
                    heard += one.privateKey + (isGood ? "=" + ToText(one.www->bytes()) : "!") + " ";
                }};
    }
    void Ask(const std::string& name, int priority = 0) {
        WWWManager::Instance().LoadWWWAsync(
            {.wwwPath = Address("/" + name), .priority = priority, .onCallback = Note()});
    }
    std::string heard;
};

TEST_F(Requests, StartByPriorityAndThenInTheirOrder) {
    Ask("a");
    Step();
    Ask("b");
    Ask("c", 5);
    Ask("d", 5);
    Ask("lost", 9);
    EXPECT_TRUE(Until([&] { return heard.find("b=") != heard.npos; }));
    EXPECT_EQ(Asked(), "/a /lost /c /d /b ");
    EXPECT_EQ(heard, "a=body of /a lost! c=body of /c d=body of /d b=body of /b ");
}

TEST_F(Requests, OneThatIsStoppedIsNeverHeardOf) {
    WWWManager& web = WWWManager::Instance();
    Ask("a");
    Step();
    Ask("b");
    Ask("c");
    web.StopWWW("a");
    web.StopWWW("b");
    EXPECT_FALSE(web.IsWWWLoading());
    EXPECT_TRUE(Until([&] { return heard.starts_with("c="); }));
    EXPECT_EQ(std::exchange(heard, ""), "c=body of /c ");

    Ask("a");
    Step();
    EXPECT_TRUE(Until([&] { return !web.IsWWWLoading(); }));
    web.StopWWW("a");  // it has come, but nobody has heard of it yet
    Ask("a");
    Ask("b");
    Step();
    web.StopAllLoadWWW();
    Ask("d");
    EXPECT_TRUE(Until([&] { return heard.find("d=") != heard.npos; }));
    EXPECT_EQ(heard, "d=body of /d ");
}

TEST_F(Requests, AreAnsweredFromTheCachesWithoutRegardToLetterCase) {
    WWWManager& web = WWWManager::Instance();
    enum class Kept { Nowhere, OnDisk, InMemory };
    const auto ask = [&](const std::string& name, Kept where) {
        web.LoadWWWAsync({.wwwPath = Address("/a"),
                          .privateKey = name,
                          .isSaveFile = where == Kept::OnDisk,
                          .isMemory = where == Kept::InMemory,
                          .onCallback = Note()});
        EXPECT_TRUE(Until([&] { return heard.ends_with("=body of /a "); })) << heard;
        heard.clear();
        return Asked();
    };
    EXPECT_EQ(ask("Disk", Kept::OnDisk), "/a ");
    EXPECT_TRUE(web.IsExistCacheFile("dISK"));
    EXPECT_EQ(ask("disk", Kept::Nowhere), "");
    EXPECT_EQ(ask("Memory", Kept::InMemory), "/a ");
    EXPECT_EQ(ask("memory", Kept::InMemory), "");
    EXPECT_EQ(ToText(web.LoadMemoryObject("MEMORY")->bytes()), "body of /a");  // also after a second use
    EXPECT_TRUE(web.DeleteWWWObject("memory"));
    EXPECT_FALSE(web.DeleteWWWObject("memory"));
    EXPECT_EQ(ask("../outside", Kept::OnDisk), "/a ");
    EXPECT_FALSE(Files::Exists(Places::Get().cache / "outside"));

    WWWCache cache;
    constexpr bool isOverlap = true;
    EXPECT_FALSE(cache.SaveCache("DISK", AsBytes("other")));
    EXPECT_EQ(ToText(cache.LoadCache("disk").value()), "body of /a");
    EXPECT_TRUE(cache.SaveCache("DISK", AsBytes("other"), isOverlap));
    cache.ClearCacheFiles();
    EXPECT_FALSE(cache.LoadCache("disk"));
}

TEST_F(Requests, APostTakesItsFormOnce) {
    WWWManager& web = WWWManager::Instance();
    web.WWWRequest().AddPostData("name", "x y");
    web.WWWRequest().AddPostData("count", 3);
    web.WWWRequest().AddHeaderData("Accept", "text/plain");
    EXPECT_THROW(web.WWWRequest().AddHeaderData("Accept", "other"), std::invalid_argument);
    web.LoadTitleWWWAsync(Address("/form"), IS_POST, Note(), !MAY_GIVE_UP);
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(heard, "form=name=x y&count=3 ");
    EXPECT_TRUE(web.WWWRequest().PostData().empty());
    EXPECT_TRUE(web.WWWRequest().Headers().empty());
}

TEST_F(Requests, ASlowServerIsNoticedAndTheTitleGivesUp) {
    std::atomic<bool> isOver = false;
    const RawServer silent([&](auto, const auto&) {
        while (!isOver) std::this_thread::yield();
    });
    WWWManager& web = WWWManager::Instance();
    web.LoadWWWAsync(silent.Address() + "slow", Note());
    web.LoadTitleWWWAsync(silent.Address() + "title", !IS_POST, Note(), MAY_GIVE_UP);
    Step();
    for (int i = 0; i < 20; ++i) Step(0.5f);
    EXPECT_FALSE(web.IsTimeOut());  // ten seconds, and not more
    Step(0.5f);
    EXPECT_TRUE(web.IsTimeOut());
    for (int i = 0; i < 38; ++i) Step(0.5f);
    EXPECT_EQ(heard, "");
    for (int i = 0; i < 3; ++i) Step(0.5f);
    EXPECT_EQ(heard, "title! ");
    web.StopAllLoadWWW();
    EXPECT_FALSE(web.IsTimeOut());
    isOver = true;
}

TEST_F(Requests, ProgressRisesToOneAndEndsThere) {
    std::vector<float> rates;
    WWWManager::Instance().LoadWWWAsync(Address("/a"), Note(), {nullptr, [&](float rate) { rates.push_back(rate); }});
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    ASSERT_FALSE(rates.empty());
    EXPECT_EQ(rates.back(), 1);
    EXPECT_TRUE(std::ranges::is_sorted(rates));
    const size_t count = rates.size();
    for (int i = 0; i < 5; ++i) Step();
    EXPECT_EQ(rates.size(), count);
    EXPECT_EQ(WWWManager::Instance().GetProgressWithPath(Address("/a")), 1);
}
}  // namespace
