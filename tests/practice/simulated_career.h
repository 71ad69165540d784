// Simulates a player for days and weeks: matches, and visits to the lobby between them, by the practice server's rules.
// The player claims rewards, opens chests as soon as possible, and spends coins on better equipment.
#pragma once
#include <functional>
#include <set>

#include "practice/lobby/lobby.h"
#include "tests/platform/scratch.h"
#include "tests/practice/simulated_player.h"

namespace Practice {

class SimulatedCareer {
public:
    explicit SimulatedCareer(double hitRate = 0.5);  // makes DateTime use the simulated time

    void PlayMatch();
    void VisitLobby();                        // claims rewards, then improves the equipment
    void Rest(double seconds);                // waits for the next sitting, while a chest unlocks
    void StayAway(double seconds);            // lets time pass without a visit to the lobby
    void Buy(int32_t productID);              // buys the product for real money
    void PlaySittings(int32_t totalMatches);  // plays three sittings a day until this many matches are played

    std::vector<CEquipCurationInfo> DailyOffer();

    static DateTime Now() { return s_now; }

    struct MatchCount {
        int32_t matches = 0, victories = 0;
    };
    SimulatedPlayer::Match latestMatch;
    std::map<std::pair<int32_t, EMatchMode>, MatchCount> matchCounts;  // by arena and mode
    int32_t matches = 0;
    std::vector<int32_t> levelUps;                 // number of matches played before each level-up
    int32_t choices = 0;                           // level-ups for which the player could choose between items
    int64_t income = 0;                            // coins, entry fees deducted
    std::map<int32_t, int32_t> matchesUntilArena;  // by arena: number of matches played before it was unlocked
    std::set<int32_t> openedGrades;                // grades of the opened chests that were won in matches
    int32_t openedChests = 0;                      // of all kinds
    int32_t lostChests = 0;                        // chests won while all slots were full
    int32_t unpaidFees = 0;                        // times that the player could not pay an arena's fee

private:
    const double m_hitRate;
    const TemporaryDataFolder m_scratch;
    Accounts m_accounts{m_scratch.folder / "accounts.db"};
    Lobby m_lobby{m_accounts};
    Player m_player{m_lobby, m_lobby.peers.AddLocalClient([](const CMessage&) {}), m_accounts.Create("DE")};

public:
    Account& account = m_player.account;
    int64_t CoinReserve() const;           // coins reserved for the next entry fees
    std::set<int32_t> Favourites() const;  // equipment in use, and items that are nearly as good

private:
    const CWinChestInfo* FindLockedChest(const std::function<bool(int32_t, int32_t)>& isBetter) const;
    void UnlockChest(const CWinChestInfo* chest);
    void Open(EChestType type, uint8_t slot = 0, EOpenChestOptions options = {});
    void OpenChests();
    void ClaimRewards();
    void EquipBestItems();
    std::vector<int32_t> UpgradableItems(const std::set<int32_t>& items, int64_t reserve) const;
    void LevelUpItems();
    void SpendGems();
    void BuyCards();

    static inline DateTime s_now;
    static inline uint64_t s_careerCount = 0;
};

}  // namespace Practice
