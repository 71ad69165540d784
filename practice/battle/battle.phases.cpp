// Who takes part, and how a battle begins, counts and comes to its end.
#include <algorithm>
#include <cmath>
#include <limits>

#include "practice/battle/battle.h"
#include "practice/battle/bot.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"

namespace Practice {

static constexpr double READY_SECONDS = 180;       // a slow machine loads models for the first time
static constexpr double CALL_AHEAD_SECONDS = 0.7;  // clients show their opponents for another second once called
static constexpr double INTRO_SECONDS = 4;         // from the start to the first shot
static constexpr double BOXES_SECONDS = 25;        // from there to the first supply boxes
static constexpr double REBIRTH_SECONDS = 7;       // the camera flies to the killer and back
static constexpr double PROTECTION_SECONDS = 3;
static constexpr double CROWN_SECONDS = 10;
static constexpr double SUDDEN_DEATH_SECONDS = 30;

Battle::Battle(int64_t room, const CRefArena& row, EMatchMode matchMode, const std::vector<Account*>& players)
    : number(room), arena(row), mode(matchMode), m_now(DateTime::Steady()) {
    for (Account* player : players) {
        auto one = std::make_unique<Fighter>();
        one->PID = player->PID;
        one->account = player;
        one->trophies = player->Totals().Trophy;
        one->equips = BattleEquips(player->equips);
        fighters.push_back(std::move(one));
    }
    AddBots(*players.front());
    uint8_t seats[3] = {};     // taken so far, by team
    std::vector<ETeam> sides;  // one player stands on either in turn
    for (size_t i = 0; i < fighters.size(); ++i) sides.push_back((int64_t(i) + number) % 2 ? ETeam::A : ETeam::B);
    if (players.size() > 1) Random::Shuffle(sides);  // friends stand together or not, by lot
    for (size_t i = 0; i < fighters.size(); ++i) {
        Fighter& one = *fighters[i];
        one.team = sides[i];
        one.slot = ++seats[int(one.team)];
        const bool isMate =
            std::ranges::any_of(players, [&](const Account* player) { return Find(player->PID)->team == one.team; });
        if (!one.account && isMate) one.patternID = BotPattern(one.PID, MateGroup(*players.front(), arena.ArenaID));
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Vehicle})
            one.maxHP += one.Stat(slot, EEquipStat::HP);
        one.hp = one.maxHP;
        one.isReady = !one.account;
        one.dodgeGauge = float(DataManager::GetRefCommonconfigValueToInt("DodgeGaugeMax"));
        const CBattleEquipInfo* weapon = one.EquipIn(EEquipSlot::Weapon1);
        one.weaponID = weapon ? weapon->ID : 0;
    }
    m_readyEnd = After(m_now, READY_SECONDS);
    Later(READY_SECONDS, [this] {
        if (phase > EPhase::Loading) return;
        phase = EPhase::Over;
        for (auto& one : fighters)
            if (one->peer) one->peer->Reject();
    });
}

void Battle::AddBots(const Account& player) {
    const int32_t trophies = player.Totals().Trophy, group = BotGroup(player, arena.ArenaID);
    std::vector<int32_t> patterns = GroupPatterns(group), faces;
    for (const CRefAIProfile& one : DataManager::DicRefAIProfile()) faces.push_back(one.ID);
    Random::Shuffle(patterns);
    Random::Shuffle(faces);
    const auto seats = size_t(arena.VersusCondition) * 2;
    for (size_t i = 0; fighters.size() < seats && !patterns.empty(); ++i) {
        const int32_t pattern = patterns[i % patterns.size()];
        // Of those who always fight so, whoever looks least like the others: a twin is worse than several who share
        // something.
        const auto likeness = [&](int32_t face) {
            if (BotPattern(face, group) != pattern) return std::numeric_limits<int>::max();
            const std::vector<CEquipInfo> things = BotEquips(face, arena.ArenaID, pattern);
            int sum = 0;
            for (auto& one : fighters) {
                int shared = 0;
                for (const CEquipInfo& own : things)
                    if (own.Type != EEquipType::Weapon && !one->account && one->FindEquip(own.ID))
                        shared += own.Type == EEquipType::Vehicle ? 3 : 1;
                sum += shared * shared;
            }
            return sum;
        };
        const auto face = std::ranges::min_element(faces, {}, likeness);
        if (face == faces.end() || BotPattern(*face, group) != pattern) break;
        auto bot = std::make_unique<Fighter>();
        bot->PID = *face;
        bot->patternID = pattern;
        bot->trophies = std::max(0, trophies + Random::Int(-15, 30));
        bot->equips = BattleEquips(PatternEquips(pattern));
        bot->Dress(BotEquips(*face, arena.ArenaID, pattern));
        faces.erase(face);
        fighters.push_back(std::move(bot));
    }
}

// -- the beginning

void Battle::Announce(Fighter& to) {
    CPData_NotifyJoinedBattlePlayerInfo all{.ExpireReadyTime = m_readyEnd};
    for (const auto& one : fighters) {
        const CRefAIProfile* bot = one->account ? nullptr : DataManager::GetRefAIProfile(int32_t(one->PID));
        all.JoinedBattlePlayerInfos.push_back({.PlayerPID = one->PID,
                                               .FacebookUserID = one->account ? one->account->facebookID : "",
                                               .FacebookFirstName = one->account ? one->account->firstName : "",
                                               .CountryCode = bot            ? bot->CountryCode
                                                              : one->account ? one->account->country
                                                                             : "",
                                               .Team = one->team,
                                               .TeamSlot = one->slot,
                                               .Trophy = one->trophies,
                                               .EquipInfos = one->equips});
    }
    to.peer->SendProtocol(all);
}

// For somebody who has missed a part of the fight. Whoever saw it stands before everybody anew, as they are now.
void Battle::CatchUp(CPeer& peer, HasSeenIt hasSeenIt) const {
    peer.SendProtocol(CPData_NotifyStartBattleFieldInfo{.EndTime = m_end});
    for (const auto& one : fighters) {
        const auto show = [&](EBattlePlayerState state, int32_t hp) {
            peer.SendProtocol(CPData_NotifyBattlePlayerStateInfo{
                .BattlePlayerStateInfo = {.PlayerPID = one->PID, .State = state, .HP = hp}});
        };
        peer.SendProtocol(CPData_NotifyBattleEquipInfo{.PID = one->PID, .Equips = one->equips});
        if (one->IsAlive()) {
            show(hasSeenIt ? EBattlePlayerState::Rebirth : EBattlePlayerState::Battle, one->maxHP);
            show(EBattlePlayerState::Battle, one->hp);
        }
        if (hasSeenIt && one->state != EBattlePlayerState::Battle) show(one->state, one->hp);
    }
    peer.SendProtocol(ScoreInfo());
    for (const auto& one : fighters)  // nobody has lost these just now
        if (one->crowns) peer.SendProtocol(CPData_NotifyMoveCrown{.ToPID = one->PID, .ToCrownCnt = one->crowns});
    if (m_crownTeam != ETeam::None)
        peer.SendProtocol(CPData_NotifyWinningCrown{
            .Team = m_crownTeam, .RemainTimeSec = int32_t(std::ceil((m_crownEnd - m_now).TotalSeconds()))});
    for (const auto& [id, box] : m_boxes)
        peer.SendProtocol(CPData_NotifySupplyBoxInfo{
            .BoxID = id, .RemainHitCnt = box.hits, .State = ESupplyBoxState::Appear, .DisappearTime = box.end});
    if (phase == EPhase::SuddenDeath) peer.SendProtocol(BS2CProtocol::NotifyStartSuddenDeath);
}

void Battle::Enter(Fighter& fighter, CPeer& peer) {
    fighter.peer = &peer;
    Announce(fighter);
    if (m_isCalled && phase != EPhase::Over) peer.SendProtocol(BS2CProtocol::NotifyReadyToStartBattleField);
    if (IsFighting()) CatchUp(peer, HAS_SEEN_IT);
    if (phase != EPhase::Gathering) return;
    phase = EPhase::Loading;
    Later(DataManager::GetRefCommonconfigValueToInt("WaitingAssignTeamSec") - CALL_AHEAD_SECONDS, [this] {
        m_isCalled = true;
        Broadcast(BS2CProtocol::NotifyReadyToStartBattleField);
    });
}

void Battle::Leave(CPeer& peer) {
    for (auto& one : fighters)
        if (one->peer == &peer) one->peer = nullptr;
}

bool Battle::IsAbandoned() const {
    const bool isEmpty = std::ranges::none_of(fighters, [](const auto& one) { return one->peer; });
    return isEmpty && (phase == EPhase::Over || phase == EPhase::Loading);
}

// The bots load their models, too: one after the other.
void Battle::Watch() {
    if (std::exchange(m_isWatched, true)) return;
    double seconds = 1;
    for (auto& one : fighters)
        if (!one->account)
            Later(seconds += Random::Float(0.3f, 1), [this, pid = one->PID] {
                Broadcast(CPData_NotifyCompleteReadyToStartBattleField{.PlayerPID = pid});
            });
}

void Battle::BeReady(Fighter& fighter) {
    fighter.isReady = true;
    if (IsFighting() && fighter.peer) CatchUp(*fighter.peer);  // the others have begun without him
    Broadcast(CPData_NotifyCompleteReadyToStartBattleField{.PlayerPID = fighter.PID});
}

void Battle::Start() {
    phase = EPhase::Fighting;
    m_begin = After(m_now, INTRO_SECONDS);
    m_end = After(m_begin, arena.PlayingTime);
    CPData_NotifyStartBattleFieldInfo start{.EndTime = m_end};
    for (auto& one : fighters) {
        one->state = EBattlePlayerState::Battle;
        ShowState(*one);
        if (one->account) continue;
        start.AIPlayerPIDs.push_back(one->PID);
        const auto bot = m_bots.emplace(one->PID, std::make_unique<Bot>(*this, *one)).first;
        bot->second->Begin(After(m_begin, Random::Float(0.5f, 2.5f)));
    }
    Broadcast(start);
    ShowScore();
    Later(INTRO_SECONDS + BOXES_SECONDS, [this] { DropBoxes(); });
}

// -- death is not the end

void Battle::Rebirth(Fighter& fighter) {
    if (!IsFighting()) return;
    for (CBattleEquipInfo& item : fighter.equips) {
        const int32_t whole = fighter.WholeDurability(item);
        if (!whole || StatOf(item, EEquipStat::Durability) == whole) continue;
        StatOf(item, EEquipStat::Durability) = whole;
        ShowEquip(fighter, item);
    }
    fighter.hp = fighter.maxHP;
    if (const CBattleEquipInfo* first = fighter.EquipIn(EEquipSlot::Weapon1)) fighter.weaponID = first->ID;
    fighter.isShieldUp = false;
    fighter.boosts.clear();
    fighter.effectEnds.clear();
    ShowStats(fighter);
    fighter.status.Clear();
    fighter.stacks.clear();
    fighter.hurtBy.clear();
    fighter.helped.clear();
    fighter.protectedUntil = After(m_now, PROTECTION_SECONDS);
    fighter.state = EBattlePlayerState::Rebirth;
    ShowState(fighter);
    fighter.state = EBattlePlayerState::Battle;
    Later(PROTECTION_SECONDS, [this, pid = fighter.PID] {
        const Fighter& one = *Find(pid);
        if (IsFighting() && m_now >= one.protectedUntil) ShowState(one);  // ends the protection's look
    });
}

// -- score and time

int32_t Battle::Score(ETeam team) const {
    int32_t sum = 0;
    for (const auto& one : fighters)
        if (mode == EMatchMode::CrownMode)
            sum += one->team == team ? one->crowns : 0;
        else
            sum += one->team == team ? 0 : one->deaths;
    return sum;
}

CPData_NotifyBattleFieldScoreInfo Battle::ScoreInfo() const {
    return {.DicTeamScore = {{ETeam::A, uint8_t(Score(ETeam::A))}, {ETeam::B, uint8_t(Score(ETeam::B))}}};
}
void Battle::ShowScore() { Broadcast(ScoreInfo()); }

// A team that holds enough crowns wins early, unless it loses one in time.
void Battle::CheckCrowns() {
    if (mode != EMatchMode::CrownMode || arena.CrownWinCnt <= 0) return;
    ETeam leader = ETeam::None;
    for (const ETeam team : {ETeam::A, ETeam::B})
        if (Score(team) >= arena.CrownWinCnt && (leader == ETeam::None || Score(team) > Score(leader))) leader = team;
    if (leader == m_crownTeam) return;
    const ETeam told = leader == ETeam::None ? m_crownTeam : leader;
    m_crownTeam = leader;
    m_crownEnd = After(m_now, CROWN_SECONDS);
    Broadcast(
        CPData_NotifyWinningCrown{.Team = told, .RemainTimeSec = leader == ETeam::None ? 0 : int32_t(CROWN_SECONDS)});
}

void Battle::CheckTime() {
    const int32_t a = Score(ETeam::A), b = Score(ETeam::B);
    if (m_crownTeam != ETeam::None && m_now >= m_crownEnd) return End(m_crownTeam);
    if (m_now < m_end && (phase == EPhase::Fighting || a == b)) return;
    if (a != b) return End(a > b ? ETeam::A : ETeam::B);
    if (phase == EPhase::Fighting) {
        phase = EPhase::SuddenDeath;
        m_end = After(m_now, SUDDEN_DEATH_SECONDS);
        Broadcast(BS2CProtocol::NotifyStartSuddenDeath);
        return Broadcast(CPData_NotifyStartBattleFieldInfo{.EndTime = m_end});  // so that the clock goes on
    }
    float health = 0;  // as the badges show it; when they say nothing, luck does
    for (const auto& one : fighters)
        health += (one->team == ETeam::A ? 1 : -1) * float(one->hp) / float(std::max(one->maxHP, 1));
    if (std::abs(health) < 0.001f) health = Random::Int(0, 2) ? 1 : -1;
    End(health > 0 ? ETeam::A : ETeam::B);
}

// -- called by damage

void Battle::Kill(Fighter& killer, Fighter& victim, bool isHeadshot) {
    victim.hp = 0;
    victim.state = EBattlePlayerState::Dead;
    victim.isShieldUp = false;
    ++victim.deaths;
    ++killer.kills;
    killer.headshots += isHeadshot;
    for (const int64_t pid : victim.hurtBy)
        if (Fighter* helper = Find(pid); helper && helper != &killer) ++helper->helps;
    if (killer.account) {
        KillChest& chest = killer.account->killChest;
        if (chest.chances > 0)  // else the day's last one is open already
            chest.kills = std::min(chest.kills + 1, DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"));
        CountMission(*killer.account, EMissionType::TotalKillCount, 1);
    }
    if (mode == EMatchMode::CrownMode) {  // one more for the deed itself
        const int32_t moved = std::exchange(victim.crowns, 0) + 1;
        killer.crowns += moved;
        Broadcast(CPData_NotifyMoveCrown{
            .FromPID = victim.PID, .ToPID = killer.PID, .ToCrownCnt = killer.crowns, .MoveCrownCnt = moved});
    }
    ShowScore();
    CheckCrowns();
    Later(REBIRTH_SECONDS, [this, pid = victim.PID] { Rebirth(*Find(pid)); });
}

}  // namespace Practice
