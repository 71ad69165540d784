/*
 * Plays the career of one player by calling the lobby's own operations on an account, with a
 * simulated clock. A round consists of VisitLobby, which collects what is due and then spends it,
 * and PlayMatch; Rest and StayAway let hours pass. The steps share the account, so their order
 * counts: rewards come before purchases, and the best items are worn before coins go into levels.
 * Counters such as income, choices and levelUps record on the way how the career went. The clock
 * is static, and a new career sets it back to its start.
 */
#include "tests/practice/simulated_career.h"

#include <algorithm>

#include "core/random.h"
#include "game/rules/item_level.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"
#include "tests/practice/simulated_player.h"

namespace Practice {

SimulatedCareer::SimulatedCareer(double hitRate) : m_hitRate(hitRate) {
    s_now = DateTime::Of(2026, 6, 1, 12);
    // Reads a static member and not this object, so the clock stays usable after the career is
    // destroyed.
    DateTime::SetClock([] { return s_now; });
    // Each career gets the next seed: careers differ from each other, but the same sequence of
    // them can be repeated.
    Random::Seed(++s_careerCount);
    // The server's PID is random. It would change the player's face, and so the choice of bots, in each run.
    account.PID = FIRST_PLAYER_PID;
    FillNewAccount(account);
}

// Counts matches from the start of the career, not from this call: after 20 matches, a total of 30
// plays ten more.
void SimulatedCareer::PlaySittings(int32_t totalMatches) {
    static constexpr int32_t MATCHES_PER_SITTING = 5;
    while (matches < totalMatches) {
        VisitLobby();
        PlayMatch();
        // After 5 and 10 matches the player rests for 4 hours, after 15 for 14 hours, which is the
        // night after three sittings.
        if (matches % MATCHES_PER_SITTING == 0) Rest((matches % (MATCHES_PER_SITTING * 3) ? 4 : 14) * 3600);
    }
    VisitLobby();
}

void SimulatedCareer::Rest(double seconds) {
    VisitLobby();
    UnlockChest(FindLockedChest(std::greater()));
    StayAway(seconds);
}

void SimulatedCareer::StayAway(double seconds) { s_now = After(s_now, seconds); }

void SimulatedCareer::PlayMatch() {
    // Taken before the fee is paid, so income gets the net result: a fee of 50 and a prize of 90
    // add 40.
    const int64_t oldGold = account.gold;
    int32_t arena = account.maxArena;
    // Goes down to an arena that the player can afford and counts each step as an unpaid fee. The
    // loop has no lower bound; it relies on the lobby visit before, which leaves at least the
    // lowest fee.
    for (; DataManager::GetRefArena(arena)->EntryFee > account.gold; --arena) ++unpaidFees;
    account.gold -= DataManager::GetRefArena(arena)->EntryFee;
    constexpr int32_t BOTH_MODES = 3;
    // Where an arena has both modes they alternate, starting with KillMode, because matches is
    // still the number of earlier matches here.
    const bool isCrownMatch = DataManager::GetRefArena(arena)->Mode == BOTH_MODES && matches % 2;
    const EMatchMode mode = isCrownMatch ? EMatchMode::CrownMode : EMatchMode::KillMode;
    MatchCount& count = matchCounts[{arena, mode}];
    ++count.matches;
    latestMatch = SimulatedPlayer::Play(account, arena, mode, s_now, ++matches, m_hitRate);
    count.victories += latestMatch.isWon;
    income += account.gold - oldGold;
    // This player doesn't open chests won while all slots were full, so they count as lost.
    lostChests += account.reservedChest != 0;
    // Keeps the first entry of each arena, the number of matches it took to reach it.
    matchesUntilArena.try_emplace(account.maxArena, matches);
    s_now = After(s_now, 60);  // the player spends a minute in the lobby
}

void SimulatedCareer::VisitLobby() {
    Refresh(account, s_now);
    // Only chests and rewards are measured; what the later steps spend must not lower the income.
    const int64_t oldGold = account.gold;
    OpenChests();
    ClaimRewards();
    income += account.gold - oldGold;
    EquipBestItems();
    SpendGems();
    LevelUpItems();
    BuyCards();
    Refresh(account, s_now);  // gives the lowest fee to players who have spent all coins
}

int64_t SimulatedCareer::CoinReserve() const {
    // With an entry fee of 50 this keeps 100 + 150 = 250 coins.
    return 100 + int64_t(DataManager::GetRefArena(account.maxArena)->EntryFee) * 3;
}

// -- chests

static const CRefChestInfo& RowOf(const CWinChestInfo& chest) { return *DataManager::GetRefChestInfo(chest.ChestID); }

// Returns the locked chest with the shortest (std::less) or longest (std::greater) opening time.
const CWinChestInfo* SimulatedCareer::FindLockedChest(const std::function<bool(int32_t, int32_t)>& isBetter) const {
    const CWinChestInfo* found = nullptr;
    for (const CWinChestInfo& chest : account.winChests)
        if (chest.ChestID && chest.OpenTime == DateTime{} &&
            (!found || isBetter(RowOf(chest).OpenTime, RowOf(*found).OpenTime)))
            found = &chest;
    return found;
}

void SimulatedCareer::UnlockChest(const CWinChestInfo* chest) {  // does nothing while another chest unlocks
    if (chest) UnlockWinChest(m_player, {.Slot = chest->Slot});
}

void SimulatedCareer::Open(EChestType type, uint8_t slot, EOpenChestOptions options) {
    const auto answer = OpenChest(m_player, {.ChestType = type, .Slot = slot, .Options = options});
    if (!answer || !answer->ChestRewardInfo) return;
    ++openedChests;
    if (type == EChestType::Win)
        openedGrades.insert(DataManager::GetRefChestInfo(answer->ChestRewardInfo->ChestID)->ChestGrade);
    // The first content is taken at once, without using retries.
    AcceptOfferedChest(account);
}

void SimulatedCareer::OpenChests() {
    Open(EChestType::Free);
    Open(EChestType::Kill);
    // Loops over a copy, because opening a chest changes the slots. A chest is ready if its
    // unlocking has begun and its time has come.
    for (const CWinChestInfo& chest : std::vector(account.winChests))
        if (chest.ChestID && chest.OpenTime != DateTime{} && chest.OpenTime <= s_now) Open(EChestType::Win, chest.Slot);
    // Gems are only spent if no slot is free, since the next chest would be lost then. A chest
    // that costs 30 gems needs a balance of at least 90.
    const bool areSlotsFull = !std::ranges::count(account.winChests, 0, &CWinChestInfo::ChestID);
    const CWinChestInfo* chest = FindLockedChest(std::less());
    if (areSlotsFull && chest && RowOf(*chest).OpenCost * 3 <= account.cash)  // at most a third of the gems
        Open(EChestType::Win, chest->Slot, EOpenChestOptions::ReduceOpenTime);
    // Searches again, because the chest found above may just have been opened.
    UnlockChest(FindLockedChest(std::less()));
}

// -- rewards

void SimulatedCareer::ClaimRewards() {
    // Asks for each reward without checking whether it is due, and ignores refusals. Missions and
    // gifts are copied, because collecting them can change the lists.
    PlayRoulette(m_player, {.RouletteID = 1});
    for (const CMissionInfo& mission : std::vector(account.missions.Missions))
        CollectMissionReward(m_player, {.MissionID = int32_t(mission.ID)});
    for (const CRefTrophyCollect& step : CReferenceManager::Instance().GetRefTrophyCollects())
        RewardTrophyCollect(m_player, {.RewardID = step.ID});
    for (const CGiftInfo& gift : std::vector(account.gifts)) RecvGift(m_player, {.GiftID = gift.GiftID});
}

void SimulatedCareer::Buy(int32_t productID) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    if (!product) return;
    // The number of receipts so far serves as order ID, so it changes as soon as a purchase has
    // stored its receipt.
    const std::string orderID = std::to_string(account.receipts.size()),
                      receipt = R"({"PurchaseData":"{\"orderId\":\")" + orderID + R"(\",\"productId\":\")" +
                                product->ProductID + R"(\"}","Signature":"practice"})";
    const CIAPInfo info{.Token = "1", .StoreType = EStoreType::AOS, .Receipt = receipt};
    BuyProduct(m_player, {.ProductID = productID, .IAPInfo = info});
    AcceptOfferedChest(account);
}

// -- equipment

static double WorthOf(const CEquipInfo& item) {
    // Weapons are rated by damage, other items by health plus durability at their level. The
    // numbers can therefore only be compared within a type.
    if (item.Type == EEquipType::Weapon) return SimulatedPlayer::DamagePerSecond(item);
    CBattleEquipInfo equip = BattleEquips({{item.ID, item.Type, EEquipSlot::Max, item.Level, 1}})[0];
    return StatOf(equip, EEquipStat::HP) + StatOf(equip, EEquipStat::Durability);
}

void SimulatedCareer::EquipBestItems() {
    for (const EEquipSlot slot :
         {EEquipSlot::Weapon1, EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Shield, EEquipSlot::Vehicle}) {
        // Starts from the worn item, so the slot must not be empty. As only a greater worth
        // replaces it, equal items don't cause a change.
        const CEquipInfo* bestItem = account.EquipIn(slot);
        for (const CEquipInfo& item : account.equips)
            if (FitsSlot(item, slot) && WorthOf(item) > WorthOf(*bestItem)) bestItem = &item;
        if (bestItem->Slot != slot) AttachEquip(m_player, {.Slot = slot, .EquipID = bestItem->ID});
    }
}

std::set<int32_t> SimulatedCareer::Favourites() const {
    constexpr double MIN_WORTH = 0.8;  // least worth of an unused favourite, relative to the best item of its type
    std::map<EEquipType, double> bestWorths;
    for (const CEquipInfo& item : account.equips)
        bestWorths[item.Type] = std::max(bestWorths[item.Type], WorthOf(item));
    std::set<int32_t> favourites;
    // Favourites are worn items and those close to the best: if that is worth 100, an unused item
    // counts from 80 on.
    for (const CEquipInfo& item : account.equips)
        if (!IsStackable(item.ID) &&
            (item.Slot != EEquipSlot::None || WorthOf(item) >= bestWorths[item.Type] * MIN_WORTH))
            favourites.insert(item.ID);
    return favourites;
}

std::vector<int32_t> SimulatedCareer::UpgradableItems(const std::set<int32_t>& items, int64_t reserve) const {
    std::vector<int32_t> itemIDs;
    // The reserve must remain after paying: a level for 300 coins with a reserve of 250 needs 550.
    for (const CEquipInfo& item : account.equips)
        if (items.contains(item.ID) && HasCardsForNextLevel(item) &&
            LevelUpCostOf(item.ID, item.Level).gold + reserve <= account.gold)
            itemIDs.push_back(item.ID);
    return itemIDs;
}

// Buys levels, first for the player's favourites. While a favourite has enough cards for its next level, other items
// only get cheap levels, to save coins.
void SimulatedCareer::LevelUpItems() {
    constexpr int64_t CHEAP_DIVISOR = 8;  // a cheap level costs at most 1/8 of the player's coins
    std::set<int32_t> allItems;
    for (const CEquipInfo& item : account.equips) allItems.insert(item.ID);
    const auto price = [&](int32_t id) { return LevelUpCostOf(id, account.FindEquip(id)->Level).gold; };
    // Each level changes the coins and the worth of an item, so favourites and candidates are
    // determined anew in each round. UpgradableItems must only list levels that LevelUpEquip
    // grants, or the same item would be chosen again and again.
    while (true) {
        const std::set<int32_t> favourites = Favourites();
        const bool isSavingCoins =
            std::ranges::any_of(favourites, [&](int32_t id) { return HasCardsForNextLevel(*account.FindEquip(id)); });
        std::vector<int32_t> items = UpgradableItems(favourites, CoinReserve());
        // Other items get their turn only if no favourite can be improved, and must leave twice
        // the reserve.
        if (items.empty()) items = UpgradableItems(allItems, CoinReserve() * 2);
        if (items.empty()) return;
        const int32_t chosenID = *std::ranges::min_element(items, {}, price);
        // With 1000 coins, a level for 125 still counts as cheap and one for 126 doesn't. The
        // chosen item has the lowest price, so the others would be too expensive as well.
        if (isSavingCoins && !favourites.contains(chosenID) && price(chosenID) * CHEAP_DIVISOR > account.gold) return;
        // It's a real choice only if more than one item could be improved.
        choices += UpgradableItems(allItems, CoinReserve()).size() > 1;
        LevelUpEquip(m_player, {.EquipID = chosenID});
        levelUps.push_back(matches);
    }
}

void SimulatedCareer::SpendGems() {  // buys coins, which are scarcer than cards
    constexpr int32_t COIN_PRODUCT = 2003, GEM_RESERVE = 100;
    const CRefShopProduct_new* coinProduct = DataManager::GetRefShopProduct(COIN_PRODUCT);
    // Keeps 100 gems: a product for 200 is bought from 300 gems on. A refused purchase must end
    // the loop, because the balance would not fall.
    while (coinProduct && account.cash >= coinProduct->Cost + GEM_RESERVE) {
        const int64_t oldGold = account.gold;
        if (BuyProduct(m_player, {.ProductID = COIN_PRODUCT}).Result != EErrorCode::SUCCESS) return;
        income += account.gold - oldGold;
    }
}

std::vector<CEquipCurationInfo> SimulatedCareer::DailyOffer() { return GetDailyOffer(m_player).EquipCurations; }

void SimulatedCareer::BuyCards() {  // spends coins that nothing else needs
    // TryCount continues after the purchases already made, so the first request is for BuyCount +
    // 1. The coins are checked before each purchase, and a refusal only ends the purchases of this
    // offer.
    for (const CEquipCurationInfo& offer : DailyOffer())
        for (int32_t count = offer.BuyCount + 1; account.gold > CoinReserve() * 3; ++count)
            if (BuyEquip(m_player, {.EquipID = offer.EquipID, .TryCount = count}).Result != EErrorCode::SUCCESS) break;
}

}  // namespace Practice
