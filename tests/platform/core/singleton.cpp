#include "core/singleton.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

TEST(Singletons, AreCreatedOnceAndRetriedAfterAFailure) {
    static std::atomic<int> made = 0;
    if (made) GTEST_SKIP() << "works only once in a program";
    struct Slow : CSingleton<Slow> {
        Slow() {
            if (!made++) throw std::runtime_error("first");
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    };
    EXPECT_THROW(Slow::Instance(), std::runtime_error);
    Slow* seen[2];
    std::thread other([&] { seen[0] = &Slow::Instance(); });
    seen[1] = &Slow::Instance();
    other.join();
    EXPECT_EQ(seen[0], seen[1]);
    EXPECT_EQ(made, 2);

    struct Plain : Singleton<Plain> {};
    EXPECT_EQ(Plain::Instance_noneCreate(), nullptr);
    const Plain* plain = &Plain::Instance();
    EXPECT_EQ(Plain::Instance_noneCreate(), plain);
}
