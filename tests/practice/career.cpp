// The way of somebody who never pays nor watches an advert, through hundreds of matches: nothing that the game shows
// him stays out of his reach, and at no time does he only win or only lose.
#include <algorithm>
#include <set>

#include "io/settings.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"
#include "tests/game/game_tables.h"
#include "tests/platform/scratch.h"
#include "tests/practice/simulated_player.h"

namespace {
using namespace Practice;

class Career {
public:
    explicit Career(double shareOfHits = 0.5) : m_aim(shareOfHits) {
        s_now = DateTime::Of(2026, 6, 1, 12);
        DateTime::SetClock([] { return s_now; });
        Random::Seed(++s_count);
        FillNewAccount(account);
    }

    // Three sittings a day.
    void Play(int32_t count) {
        while (matches < count) {
            Collect();
            PlayMatch();
            if (matches % SITTING) continue;
            Collect();
            Unlock(FindChest(std::greater()));
            s_now = After(s_now, (matches % (SITTING * 3) ? 4 : 14) * 3600);
        }
        Collect();
    }

    struct Count {
        int32_t played = 0, won = 0;
    };
    std::map<std::pair<int32_t, EMatchMode>, Count> counts;  // by arena and mode
    int32_t matches = 0;
    std::vector<int32_t> levelUps;      // after how many matches each came
    std::map<int32_t, int32_t> arenas;  // after how many matches each opened
    std::set<int32_t> openedGrades;     // of chests that victories brought
    int32_t lostChests = 0;             // won while all slots were full
    int32_t turnedAway = 0;             // from an arena whose fee he could not pay

private:
    const double m_aim;
    const Scratch m_device;
    Accounts m_accounts{m_device.folder / "accounts.db"};
    Lobby m_lobby{m_accounts};
    Player m_player{m_lobby, m_lobby.peers.Join([](const CMessage&) {}), m_accounts.Create("DE")};

public:
    Account& account = m_player.account;

private:
    static constexpr size_t SITTING = 5;

    void PlayMatch() {
        int32_t arena = account.maxArena;
        for (; DataManager::GetRefArena(arena)->EntryFee > account.gold; --arena) ++turnedAway;
        account.gold -= DataManager::GetRefArena(arena)->EntryFee;
        constexpr int32_t BOTH = 3;
        const bool isCrowns = DataManager::GetRefArena(arena)->Mode == BOTH && matches % 2;
        const EMatchMode mode = isCrowns ? EMatchMode::CrownMode : EMatchMode::KillMode;
        Count& count = counts[{arena, mode}];
        ++count.played;
        count.won += SimulatedPlayer::Play(account, arena, mode, s_now, ++matches, m_aim).isWon;
        lostChests += account.reservedChest != 0;
        arenas.try_emplace(account.maxArena, matches);
        s_now = After(s_now, 60);  // to look around in the lobby
    }

    // All that waits, then better equipment and new levels.
    void Collect() {
        Refresh(account, s_now);
        OpenChests();
        ClaimRewards();
        WearBest();
        LevelUp();
        Shop();
    }
    int64_t Reserve() const { return 100 + int64_t(DataManager::GetRefArena(account.maxArena)->EntryFee) * 3; }

    // -- chests

    static const CRefChestInfo& RowOf(const CWinChestInfo& one) { return *DataManager::GetRefChestInfo(one.ChestID); }
    // The quickest of those that are still locked, or the slowest.
    const CWinChestInfo* FindChest(std::function<bool(int32_t, int32_t)> isBetter) const {
        const CWinChestInfo* found = nullptr;
        for (const CWinChestInfo& one : account.winChests)
            if (one.ChestID && one.OpenTime == DateTime{} &&
                (!found || isBetter(RowOf(one).OpenTime, RowOf(*found).OpenTime)))
                found = &one;
        return found;
    }
    void Unlock(const CWinChestInfo* chest) {  // refused while another one is at it
        if (chest) UnlockWinChest(m_player, {.Slot = chest->Slot});
    }
    void Open(EChestType type, uint8_t slot = 0, EOpenChestOptions options = {}) {
        const auto answer = OpenChest(m_player, {.ChestType = type, .Slot = slot, .Options = options});
        if (!answer || !answer->ChestRewardInfo) return;
        if (type == EChestType::Win)
            openedGrades.insert(DataManager::GetRefChestInfo(answer->ChestRewardInfo->ChestID)->ChestGrade);
        AcceptOfferedChest(account);
    }
    void OpenChests() {
        Open(EChestType::Free);
        Open(EChestType::Kill);
        for (const CWinChestInfo& one : std::vector(account.winChests))
            if (one.ChestID && one.OpenTime != DateTime{} && one.OpenTime <= s_now) Open(EChestType::Win, one.Slot);
        const bool isFull = !std::ranges::count(account.winChests, 0, &CWinChestInfo::ChestID);
        const CWinChestInfo* quick = FindChest(std::less());
        if (isFull && quick && RowOf(*quick).OpenCost * 3 <= account.cash)  // gems that he can spare
            Open(EChestType::Win, quick->Slot, EOpenChestOptions::ReduceOpenTime);
        Unlock(FindChest(std::less()));
    }

    // -- rewards, equipment

    void ClaimRewards() {
        PlayRoulette(m_player, {.RouletteID = 1});
        for (const CMissionInfo& one : std::vector(account.missions.Missions))
            CollectMissionReward(m_player, {.MissionID = int32_t(one.ID)});
        for (const CRefTrophyCollect& step : CReferenceManager::Instance().GetRefTrophyCollects())
            RewardTrophyCollect(m_player, {.RewardID = step.ID});
        for (const CGiftInfo& one : std::vector(account.gifts)) RecvGift(m_player, {.GiftID = one.GiftID});
    }

    static double Worth(const CEquipInfo& item) {
        if (item.Type == EEquipType::Weapon) return SimulatedPlayer::DamagePerSecond(item);
        CBattleEquipInfo one = BattleEquips({{item.ID, item.Type, EEquipSlot::Max, item.Level, 1}})[0];
        return StatOf(one, EEquipStat::HP) + StatOf(one, EEquipStat::Durability);
    }
    void WearBest() {
        for (const EEquipSlot slot :
             {EEquipSlot::Weapon1, EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Shield, EEquipSlot::Vehicle}) {
            const CEquipInfo* best = account.EquipIn(slot);
            for (const CEquipInfo& one : account.equips)
                if (Fits(one, slot) && Worth(one) > Worth(*best)) best = &one;
            if (best->Slot != slot) AttachEquip(m_player, {.Slot = slot, .EquipID = best->ID});
        }
    }
    void LevelUp() {
        for (const CEquipInfo& one : std::vector(account.equips))
            if (one.Slot != EEquipSlot::None && account.gold > Reserve() &&
                LevelUpEquip(m_player, {.EquipID = one.ID}).ErrorCode == EErrorCode::SUCCESS)
                levelUps.push_back(matches);
    }
    void Shop() {  // cards, for the gold that nothing else needs
        for (const CEquipCurationInfo& one : AskDailyOffer(m_player).EquipCurations)
            for (int32_t count = one.BuyCount + 1; account.gold > Reserve() * 3; ++count)
                if (BuyEquip(m_player, {.EquipID = one.EquipID, .TryCount = count}).Result != EErrorCode::SUCCESS)
                    break;
    }

    static inline DateTime s_now;
    static inline uint64_t s_count = 0;
};

// Several ways, since luck is a part of each.
TEST(Careers, LeadEverywhereWithoutACoin) {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    constexpr int32_t CAREERS = 16, MATCHES = 300;
    std::map<std::pair<int32_t, EMatchMode>, Career::Count> all;
    std::set<int32_t> grades;
    std::map<int32_t, int32_t> arenas;
    int32_t trophies = 0, lostChests = 0, turnedAway = 0;
    for (int32_t number = 0; number < CAREERS; ++number) {
        SCOPED_TRACE(number);
        Career one;
        one.Play(MATCHES);
        EXPECT_GE(std::ranges::max(one.account.equips, {}, &CEquipInfo::Level).Level, 8);
        EXPECT_LE(one.levelUps.at(0), 5);
        one.levelUps.push_back(MATCHES);
        for (size_t i = 1; i < one.levelUps.size(); ++i)
            EXPECT_LT(one.levelUps[i] - one.levelUps[i - 1], 100) << "nothing new until " << one.levelUps[i];
        for (const auto& [stage, count] : one.counts) {
            all[stage].played += count.played;
            all[stage].won += count.won;
        }
        for (const int32_t arena : {102, 103})
            arenas[arena] += one.arenas.contains(arena) ? one.arenas[arena] : MATCHES;
        grades.merge(one.openedGrades);
        trophies += one.account.Totals().Trophy;
        lostChests += one.lostChests;
        turnedAway += one.turnedAway;
    }
    EXPECT_EQ(grades.size(), 4u) << "of the chests that victories bring";
    EXPECT_NEAR(arenas[102] / CAREERS, 15, 10) << "matches until the second arena opens";
    EXPECT_NEAR(arenas[103] / CAREERS, 75, 45);
    for (const auto& [stage, count] : all) {
        const double share = double(count.won) / count.played;
        const bool isFirst = stage.first == 101;  // where the game wants to be liked
        EXPECT_GT(share, isFirst ? 0.6 : 0.4) << stage.first << NameOf(stage.second);
        EXPECT_LT(share, isFirst ? 0.95 : 0.65) << stage.first << NameOf(stage.second);
    }
    EXPECT_GT(trophies / CAREERS, 850) << "the end of the trophy road is in sight";
    EXPECT_LT(lostChests / CAREERS, MATCHES / 5) << "victories without a chest, since all slots were full";
    EXPECT_LT(turnedAway / CAREERS, MATCHES / 15) << "matches in a lower arena, for want of the fee";
}

// Also whoever strikes with every fourth shot only wins often enough to go on.
TEST(Careers, AreForBeginnersToo) {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    int32_t won = 0, arenas = 0;
    for (int32_t number = 0; number < 8; ++number) {
        Career one(0.25);
        one.Play(60);
        for (const auto& [stage, count] : one.counts) won += count.won;
        arenas += one.account.maxArena > 101;
    }
    EXPECT_GT(won, 8 * 60 / 3);
    EXPECT_EQ(arenas, 8);
}

}  // namespace
