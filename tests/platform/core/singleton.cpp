/*
 * Checks that CSingleton makes one instance although its first constructor call fails and two
 * threads then ask at once, and that Singleton can be queried without being created.
 */
#include "core/singleton.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

TEST(Singletons, AreCreatedOnceAndRetriedAfterAFailure) {
    // Static because a local class can't use automatic variables of its function.
    static std::atomic<int> instanceCount = 0;
    if (instanceCount) GTEST_SKIP() << "works only once in a program";
    struct SlowSingleton : CSingleton<SlowSingleton> {
        SlowSingleton() {
            if (!instanceCount++) throw std::runtime_error("first");
            // Gives the other thread time to ask while the instance is still being made.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    };
    EXPECT_THROW(SlowSingleton::Instance(), std::runtime_error);
    SlowSingleton* instances[2];
    std::thread otherThread([&] { instances[0] = &SlowSingleton::Instance(); });
    instances[1] = &SlowSingleton::Instance();
    otherThread.join();
    EXPECT_EQ(instances[0], instances[1]);
    EXPECT_EQ(instanceCount, 2);

    struct PlainSingleton : Singleton<PlainSingleton> {};
    EXPECT_EQ(PlainSingleton::Instance_noneCreate(), nullptr);
    const PlainSingleton* instance = &PlainSingleton::Instance();
    EXPECT_EQ(PlainSingleton::Instance_noneCreate(), instance);
}
