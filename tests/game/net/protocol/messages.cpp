/*
 * Pins down the format shared with the servers: the bytes of records in both directions, the
 * message numbers, and which messages are encrypted, compressed or unresendable. The byte tests
 * convert records directly with CBinaryConverter and need no registry. The number test first
 * installs the game's real protocols in CProtocolMethodManager and then queries that shared
 * registry.
 */
#include <gtest/gtest.h>

#include "game/net/protocol/game_protocols.h"
#include "tests/platform/hex.h"

namespace {

// Gives the serialized record as hex text, so that a failed comparison shows the differing bytes.
template <class R>
std::string BodyOf(const R& record) {
    return Show(CBinaryConverter::Serialize(record));
}

TEST(Messages, HaveTheBytesThatServersExpect) {
    // The leading 00 says that the record is present. Numbers follow with the lowest byte first:
    // 40 42 0F 00 is 0x000F4240, or 1000000.
    EXPECT_EQ(BodyOf(CPData_UseConsumableReq{.WeaponID = int32_t(EWeaponID::Crossbow)}), "00 40 42 0F 00");
    EXPECT_EQ(BodyOf(CPData_AttachEquipReq{.Slot = EEquipSlot::Weapon1, .EquipID = 1000000}),
              "00 01 00 00 00 40 42 0F 00");
    EXPECT_EQ(BodyOf(CPData_MatchReq{.ArenaID = 1, .MatchMode = EMatchMode::CrownMode}),
              "00 01 00 00 00 00 00 00 00 00 00 00 00");
    // The last 01 stands for a field that was left unset: a missing value takes this single byte.
    EXPECT_EQ(BodyOf(CPData_BuyProductReq{.ProductID = 2}), "00 02 00 00 00 01");
    // Two zeros lead, one for the message and one for the position nested in it. The floats
    // follow: 00 00 80 3F is 1, 00 00 00 40 is 2 and 00 00 40 40 is 3.
    EXPECT_EQ(BodyOf(CPData_NotifySyncPos{.Pos = {1, 2, 3}}), "00 00 00 00 80 3F 00 00 00 40 00 00 40 40");
    EXPECT_EQ(BodyOf(CPosition()), "00 FF FF 7F 7F FF FF 7F 7F FF FF 7F 7F");  // FLT_MAX means not set
    EXPECT_EQ(BodyOf(CWinChestInfo{.Slot = 2}), "00 02 00 00 00 00 00 00 00 00 00 00 00 00");
    // After the presence byte come the type 2, a number left at 0, the value F4 01 00 00, which is
    // 500, and 01 for the absent chest.
    EXPECT_EQ(BodyOf(CRewardItem{.ItemType = EItemType::Gold, .ItemValue = 500}),
              "00 02 00 00 00 00 00 00 00 F4 01 00 00 01");
}

TEST(Messages, CanBeReadFromTheServersBytes) {
    // A dictionary is its count, here 2, followed by the pairs. Each key takes four bytes and each
    // score one: team 1 has 2 points, team 2 has 1.
    const auto scores = CBinaryConverter::Deserialize<CPData_NotifyBattleFieldScoreInfo>(
        Hex("00 02 00 00 00 01 00 00 00 02 02 00 00 00 01"));
    EXPECT_EQ(scores.DicTeamScore, (Dictionary<ETeam, uint8_t>{{ETeam::A, uint8_t(2)}, {ETeam::B, uint8_t(1)}}));

    // The player's number takes eight bytes. PosX is a float, but PosZ is a signed two-byte
    // integer: 06 FF is 0xFF06, or 65286 - 65536 = -250.
    const auto move = CBinaryConverter::Deserialize<CPData_NotifyMoveInfo4BS>(
        Hex("00 07 00 00 00 00 00 00 00 00 00 80 3F 06 FF 23 00 01 00"));
    EXPECT_EQ(move.PlayerPID, 7);
    EXPECT_EQ(move.PosX, 1);
    EXPECT_EQ(move.PosZ, -250);
    EXPECT_EQ(move.Gauge, 35);

    // An opened chest with one reward. The final 01 means that the reward doesn't contain another chest.
    const auto chest = CBinaryConverter::Deserialize<CPData_OpenChestAck>(
        Hex("00 00 00 00 00  00 05 00 00 00 01 00 00 00 0A 00 00 00  01 00 00 00"
            "00 06 00 00 00 40 42 0F 00 03 00 00 00 01"));
    ASSERT_TRUE(chest.ChestRewardInfo);
    // Must stop the test on failure, because the next lines access the first element.
    ASSERT_EQ(chest.ChestRewardInfo->RewardItems.size(), 1u);
    EXPECT_EQ(chest.ChestRewardInfo->RewardItems[0].ItemType, EItemType::Equip);
    EXPECT_FALSE(chest.ChestRewardInfo->RewardItems[0].ChestRewardInfo);
    // Here a four-byte number, 0x138D, is followed by 01 in place of the chest, which must be read
    // as no chest.
    EXPECT_FALSE(CBinaryConverter::Deserialize<CPData_OpenChestAck>(Hex("00 8D 13 00 00 01")).ChestRewardInfo);

    CPData_NotifyEffectEvent effect;
    effect.Type = EEffectType(13);  // numbers without a name are preserved
    EXPECT_EQ(CBinaryConverter::Deserialize<CPData_NotifyEffectEvent>(CBinaryConverter::Serialize(effect)).Type,
              EEffectType(13));
}

// Servers identify messages by number, so no number may be missing or change.
TEST(Messages, HaveTheNumbersThatServersExpect) {
    std::string error;
    const ProtocolModule module = GameProtocols();
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error)) << error;
    std::string idRanges, unresendableNames;
    // The upper end is included because the bulk message has the number 1000000.
    for (int id = 0; id <= 1000000; ++id) {
        const auto isKnown = [](int number) { return CProtocolMethodManager::IsDefinedProtocol(EProtocolID{number}); };
        if (!isKnown(id)) continue;
        const std::string name = ToName(EProtocolID{id});
        // A known number opens a range if the one before is unknown, and closes it if the one
        // after is unknown. A lone number does both, so 1000000 is listed as reaching to itself.
        // Adjacent protocols merge: the range from 30999 to 31057 starts in C2LSProtocol and ends
        // in LS2CProtocol.
        if (!isKnown(id - 1)) idRanges += std::to_string(id) + " " + name;
        if (!isKnown(id + 1)) idRanges += " to " + std::to_string(id) + " " + name + "\n";
        // Low numbers can count as unresendable by their value alone, so the list starts above
        // 999, where the mark on the message decides.
        if (id > 999 && IsUnReSendableProtocol(EProtocolID{id})) unresendableNames += name + "\n";
    }
    EXPECT_EQ(idRanges,
              "100 C2SSystemProtocol.AuthReq to 102 C2SSystemProtocol.NotifyPing\n"
              "200 S2CSystemProtocol.AuthAck to 203 S2CSystemProtocol.NotifyReject\n"
              "30000 C2LSProtocol.LoginReq to 30037 C2LSProtocol.RewardTrophyCollectReq\n"
              "30999 C2LSProtocol.NotifyCheatCommand to 31057 LS2CProtocol.NotifyMatchInfo\n"
              "32000 C2BSProtocol.LoginReq to 32016 C2BSProtocol.NotifyUseDodge\n"
              "33000 BS2CProtocol.LoginAck to 33035 BS2CProtocol.NotifyWinningCrown\n"
              "1000000 BulkProtocol.NotifyMessages to 1000000 BulkProtocol.NotifyMessages\n");
    EXPECT_EQ(unresendableNames,
              "C2BSProtocol.NotifySyncPos\nC2BSProtocol.NotifyAimingInfo\n"
              "BS2CProtocol.NotifyMoveInfo\nBS2CProtocol.NotifyAimingInfo\n");
}

TEST(Messages, EncryptSecrets) {
    // The elements are plain CProtocolData values, so the number and both flags must survive the
    // conversion from the specific record.
    const CProtocolData encryptedRecords[] = {CPData_LoginReq(),
                                              CPData_BuyProductReq(),
                                              CPData_SearchInterlockedFacebookPlayerReq(),
                                              CPData_CheckIAPAck(),
                                              CPData_InterlockFacebookReq(),
                                              CPData_UpdatePrivacyPolicyReq(),
                                              CPData_LoginAck(),
                                              CPData_UpdatePrivacyInfoReq(),
                                              CPData_InterlockFacebookAck(),
                                              CPData_LoginReq4BS(),
                                              CPData_NotifyHitInfo(),
                                              CPData_LoginAck4BS(),
                                              CPData_NotifyJoinedBattlePlayerInfo()};
    for (const CProtocolData& data : encryptedRecords) {
        EXPECT_TRUE(data.IsEncrypt()) << int(data.ProtocolID());
        // Of these records, BuyProductReq alone is compressed as well.
        EXPECT_EQ(data.IsCompress(), data.ProtocolID() == C2LSProtocol::BuyProductReq);
    }
    EXPECT_FALSE(CPData_NotifyFireInfo().IsEncrypt());
    // The variant for the other protocol isn't encrypted, although BuyProductReq is: the flag
    // belongs to the single message.
    EXPECT_FALSE(CPData_BuyProductReq4BS().IsEncrypt());
}

}  // namespace
