#include "core/singleton.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

TEST(Singletons, AreCreatedOnceAndRetriedAfterAFailure) {
    static std::atomic<int> instanceCount = 0;
    if (instanceCount) GTEST_SKIP() << "works only once in a program";
    struct Slow : CSingleton<Slow> {
        Slow() {
            if (!instanceCount++) throw std::runtime_error("first");
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    };
    EXPECT_THROW(Slow::Instance(), std::runtime_error);
    Slow* instances[2];
    std::thread other([&] { instances[0] = &Slow::Instance(); });
    instances[1] = &Slow::Instance();
    other.join();
    EXPECT_EQ(instances[0], instances[1]);
    EXPECT_EQ(instanceCount, 2);

    struct Plain : Singleton<Plain> {};
    EXPECT_EQ(Plain::Instance_noneCreate(), nullptr);
    const Plain* plain = &Plain::Instance();
    EXPECT_EQ(Plain::Instance_noneCreate(), plain);
}
