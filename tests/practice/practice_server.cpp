#include "practice/practice_server.h"

#include "game/net/engine/encryptor.h"
#include "io/settings.h"
#include "tests/practice/practice_world.h"

namespace {

class Practice : public testing::Test {
protected:
    Practice() { Settings::Override(server->ClientSettings()); }
    HttpAnswer Get(const std::string& path) {
        return Http::Call({.address = "https://127.0.0.1:" + std::to_string(server->Port()) + path, .limitSeconds = 5});
    }
    PracticeFolders folders;
    std::unique_ptr<PracticeServer> server = std::make_unique<PracticeServer>(folders.data, folders.content);
};

TEST_F(Practice, ServesTheBuildersTreeAndNothingElse) {
    EXPECT_EQ(ToText(Get("/download/8.av?t=1").body), "assets");
    EXPECT_EQ(Get("/download/../../data/accounts.json").status, 404);
    EXPECT_EQ(Get("/download/").status, 404);
    EXPECT_EQ(Get("/nothing").status, 404);
    EXPECT_EQ(Get("/ping").error, "");
}

TEST_F(Practice, ANewPlayerGetsEverythingThatTheLobbyWaitsFor) {
    TestClient client(server->Port());
    const CPData_LoginAck login = client.Login();
    EXPECT_GT(login.PID, 1000000);
    const auto equips = client.Take<CPData_NotifyEquipInfo>();
    ASSERT_TRUE(equips);
    EXPECT_EQ(equips->Equips.size(), 8u);
    EXPECT_TRUE(client.Take<CPData_NotifyRouletteInfo>());
    EXPECT_GT(client.Take<CPData_NotifyMoneyInfo>()->Gold, 0);
    EXPECT_TRUE(client.Take<CPData_NotifyWinChestInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyArenaRecordInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyUnlockOfferInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyTrophyCollectRewardInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyTrophyCollectInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyDailyMissionInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyFreeChestInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyKillChestInfo>());
    EXPECT_TRUE(client.Take<CPData_NotifyRankingSeasonInfo4C>());
}

TEST_F(Practice, TheAccountSurvivesARestartAndOpensWithItsKeyOnly) {
    const CPData_LoginAck first = TestClient(server->Port()).Login();
    server.reset();
    server = std::make_unique<PracticeServer>(folders.data, folders.content);
    EXPECT_EQ(TestClient(server->Port()).Login(first.PID, first.AccessKey).PID, first.PID);
    EXPECT_EQ(TestClient(server->Port()).Login(first.PID, "0").ErrorCode, EErrorCode::NOT_EXIST_PLAYER_INFO);
}

}  // namespace
