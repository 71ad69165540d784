/*
 * Feeds answers of the resource server to Read and compares the filled fields and the error text.
 * Commas separate the pairs, and "$" separates a name from its value.
 */
#include "game/connection/result_resource_server.h"

#include <gtest/gtest.h>

#include "core/bytes.h"

namespace {

TEST(ResourceServer, AnswerIsReadUpToTheFirstError) {
    const struct {
        const char *answer, *error;  // error: empty on success
        // On an error this holds the fields read before it: with ErrorCode$none, the ServerURI
        // from the pair in front stays set.
        CResultResourceServer expectedResult;
    } cases[] = {
        {"ErrorCode$101,RemainMaintenanceSec$600",
         "",
         {.ErrorCode = EResourceErrorCode::MAINTENANCE_TIME, .RemainMaintenanceSec = 600}},
        {"ServerGroupType$Release,RecommendUpdate$TRUE,New$1",
         "",
         {.ServerGroupType = EServerGroupType::Release, .IsRecommendUpdate = true}},
        {"ServerGroupType$4,MarketURL$,ResourceVersion$1,ResourceVersion$ +7 ",
         "",
         {.ServerGroupType = EServerGroupType::Release, .ResourceVersion = 7}},
        {"", "Invalid ResultInfo", {}},
        {"MarketURL$a$b", "Invalid ResultInfo", {}},
        {"ServerURL$wss://127.0.0.1:1/lobby,ErrorCode$none",
         "Invalid ErrorCode",
         {.ServerURI = "wss://127.0.0.1:1/lobby"}},
        {"ResourceVersion$", "Invalid ResourceVersion", {}},
        {"ServerGroupType$release", "Invalid ServerGroupType", {}},
        {"RecommendUpdate$1", "Invalid RecommendUpdate", {}},
        {"ServerURL$lobby", "Invalid ServerURL", {}},
    };
    // The third case covers three rules: 4 is accepted as Release, MarketURL may be empty, and of
    // two versions the last one, " +7 ", counts as 7.
    for (const auto& test : cases) {
        CResultResourceServer result;
        std::string message;
        try {
            result.Read(test.answer);
        } catch (const DataError& failure) {
            message = failure.what();
        }
        EXPECT_EQ(message, test.error) << test.answer;
        EXPECT_EQ(result, test.expectedResult) << test.answer;
    }
}

}  // namespace
