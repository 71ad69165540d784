/*
 * Checks how results travel from a Promise, which another thread may finish, to a Pending and its
 * handlers on the main thread. Finishing only queues the result and MainThreadQueue::Run delivers
 * it, so the tests finish a promise, run the queue and then look. The queue and OnLog are shared
 * by the whole program, so work or handlers left over by one test would show up in the next.
 */
#include "core/pending.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/log.h"

TEST(Pending, IsDoneOnlyAfterTheMainThreadQueueHasRun) {
    Promise<int> promise;
    Pending<int> answer = promise.Get();
    int receivedSum = 0;
    answer.Finished().Add(nullptr, [&](const int& result) { receivedSum += result; });
    std::thread([&] { promise.SetProgress(0.5f), promise.Finish(5), promise.Finish(7); }).join();
    EXPECT_FALSE(answer.Done());
    // Progress is visible without a run of the queue, unlike the result.
    EXPECT_EQ(answer.Progress(), 0.5f);
    MainThreadQueue::Run();
    MainThreadQueue::Run();
    EXPECT_TRUE(answer.Done());
    EXPECT_EQ(answer.Result(), 5);
    EXPECT_EQ(receivedSum, 5);  // the second result was ignored
}

TEST(Pending, IsDroppedWhenNothingCanReceiveItsResult) {
    struct Owner : Tracked {
        void OnResult(const int&) { ++resultCount; }
        int resultCount = 0;
    };
    const struct {
        const char* name;
        std::function<void(Pending<int>&, std::optional<Owner>&)> act;
        bool isWanted;
    } cases[] = {
        {"held", [](auto&, auto&) {}, true},
        {"cancelled", [](auto& answer, auto&) { answer.Cancel(); }, false},
        {"dropped", [](auto& answer, auto&) { answer = {}; }, false},
        {"dropped, with a subscriber",
         [](auto& answer, auto& owner) {
             answer.Finished().Add(&*owner, &Owner::OnResult);
             answer = {};
         },
         true},
        {"dropped, subscriber destroyed",
         [](auto& answer, auto& owner) {
             answer.Finished().Add(&*owner, &Owner::OnResult);
             answer = {};
             owner.reset();
         },
         false},
    };
    for (const auto& test : cases) {
        // Held in an optional so that a case can destroy it before the promise finishes.
        std::optional<Owner> owner(std::in_place);
        Promise<int> promise;
        Pending<int> answer = promise.Get();
        test.act(answer, owner);
        MainThreadQueue::Run();
        EXPECT_EQ(promise.IsWanted(), test.isWanted) << test.name;
        promise.Finish(1);
        MainThreadQueue::Run();
        // A dropped answer is empty and so not done, even where its subscriber keeps the result
        // wanted.
        EXPECT_EQ(answer.Done(), answer && test.isWanted) << test.name;
    }
}

TEST(Pending, CanBeCancelledByItsHandler) {
    Promise<int> promise;
    Pending<int> answer = promise.Get();
    int receivedCount = 0;
    // The handler lets go of the Pending whose event is just calling it, so delivery must not rely
    // on that object afterwards.
    answer.Finished().Add(nullptr, [&](const int&) {
        ++receivedCount;
        answer.Cancel();
        answer = {};
    });
    promise.Finish(1);
    MainThreadQueue::Run();
    EXPECT_EQ(receivedCount, 1);
}

TEST(MainThreadQueue, RunsWorkPostedDuringARunInTheNextRun) {
    std::string order;
    MainThreadQueue::Post([&] {
        order += 'a';
        MainThreadQueue::Post([&] { order += 'c'; });
        throw std::runtime_error("logged, and the rest runs");
    });
    MainThreadQueue::Post([&] { order += 'b'; });
    int reportCount = 0;
    OnLog.Set(nullptr, [&](const LogEntry&) { ++reportCount; });
    MainThreadQueue::Run();
    // The first run takes only the work that was queued when it began: "c" waits, and the
    // exception thrown after "a" becomes one log entry.
    EXPECT_EQ(order, "ab");
    EXPECT_EQ(reportCount, 1);
    MainThreadQueue::Run();
    EXPECT_EQ(order, "abc");
    OnLog.Clear();
}

TEST(MainThreadQueue, RunUntilReturnsWhenDoneOrTimedOut) {
    bool isDone = false;
    // isDone needs no atomic, since the posted work runs on the main thread, inside RunUntil.
    std::thread helper([&] { MainThreadQueue::Post([&] { isDone = true; }); });
    EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return isDone; }, 60));
    helper.join();
    EXPECT_FALSE(MainThreadQueue::RunUntil([] { return false; }, 0.01f));
}

TEST(MainThreadQueue, CloseDeliversLastResults) {
    Promise<std::string> promise;
    const Pending<std::string> answer = promise.Get();
    MainThreadQueue::OnClose([&] { promise.Finish("closed"); });
    MainThreadQueue::Close();
    // There is no Run here: Close itself must deliver what its callbacks finish.
    EXPECT_EQ(answer.Result(), "closed");
}
