// The course of a battle: participants, start, deaths, score and time.
#include <algorithm>
#include <cmath>
#include <limits>

#include "game/rules/faces.h"
#include "practice/battle/battle.h"
#include "practice/battle/bot.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/friends.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"

namespace Practice {

static constexpr double MAX_LOADING_SECONDS = 180;   // limit for loading; a slow machine's first match takes long
static constexpr double LOGIN_SECONDS = 10;          // for the others to log in after the first player
static constexpr double NOTIFY_AHEAD_SECONDS = 0.7;  // before the countdown ends, since clients wait 1 s before loading
static constexpr double INTRO_SECONDS = 4;           // from the start to the first shot
static constexpr double IDLE_SECONDS = 5;            // without a touch, before newcomers get a hint
static constexpr double FIRST_BOXES_SECONDS = 25;    // from the first shot to the first supply boxes
static constexpr double RESPAWN_SECONDS = 7;         // from a death to the respawn
static constexpr double SPAWN_PROTECTION_SECONDS = 3;
static constexpr double MAX_RETURN_SECONDS = 40;  // limit for the protection of players who load the match again
static constexpr double CROWN_LEAD_SECONDS = 10;
static constexpr double RESUME_SECONDS = 1.5;  // until a returning client has received the messages that are sent again
static constexpr double SUDDEN_DEATH_SECONDS = 30;
static constexpr int32_t PROTECTION = 7000103;  // row of RefSupplyBoxEffect

Battle::Battle(int64_t roomNumber, const CRefArena& arenaRow, EMatchMode matchMode,
               const std::vector<Account*>& players)
    : number(roomNumber), arena(arenaRow), mode(matchMode), m_now(DateTime::SteadyNow()) {
    for (Account* player : players) {
        auto fighter = std::make_unique<Fighter>();
        fighter->PID = player->PID;
        fighter->account = player;
        fighter->trophies = player->Totals().Trophy;
        fighter->equips = BattleEquips(player->equips);
        fighters.push_back(std::move(fighter));
    }
    // Bots that suit an experienced player would overwhelm a friend who is new.
    const Account& leastExperienced =
        **std::ranges::min_element(players, {}, [](const Account* player) { return player->Totals().Trophy; });
    AddBots(leastExperienced);
    uint8_t takenSlots[3] = {};  // how many are taken in each team
    std::vector<ETeam> teams;    // the battle's number decides the team of a single player
    for (size_t i = 0; i < fighters.size(); ++i) teams.push_back((int64_t(i) + number) % 2 ? ETeam::A : ETeam::B);
    if (players.size() > 1) Random::Shuffle(teams);  // several players get random teams
    for (size_t i = 0; i < fighters.size(); ++i) {
        Fighter& fighter = *fighters[i];
        fighter.team = teams[i];
        fighter.slot = ++takenSlots[int(fighter.team)];
        const bool hasAllPlayersInTeam = std::ranges::all_of(
            players, [&](const Account* player) { return Find(player->PID)->team == fighter.team; });
        if (!fighter.account && hasAllPlayersInTeam)
            fighter.patternID = PatternOfBot(fighter.PID, MatePatternGroup(leastExperienced, arena.ArenaID));
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Vehicle})
            fighter.maxHP += fighter.Stat(slot, EEquipStat::HP);
        fighter.hp = fighter.maxHP;
        fighter.isReady = !fighter.account;
        fighter.dodgeGauge = MaxDodgeGauge();
        const CBattleEquipInfo* weapon = fighter.EquipIn(EEquipSlot::Weapon1);
        fighter.weaponID = weapon ? weapon->ID : 0;
    }
    m_loadingEnd = After(m_now, MAX_LOADING_SECONDS);
    RunLater(MAX_LOADING_SECONDS, [this] {
        if (phase > EPhase::Loading) return;
        // A client that never gets ready must not end the match of the others. It can still join later.
        if (std::ranges::any_of(fighters, [](const auto& fighter) { return fighter->peer && fighter->isReady; }))
            return Start();
        phase = EPhase::Over;
        for (auto& fighter : fighters)
            if (fighter->peer) fighter->peer->Reject();
    });
}

void Battle::AddBots(const Account& player) {
    const int32_t trophies = player.Totals().Trophy, enemyGroup = EnemyPatternGroup(player, arena.ArenaID);
    std::vector<int32_t> patternIDs = PatternsOfGroup(enemyGroup), profileIDs;
    for (const CRefAIProfile& profile : DataManager::DicRefAIProfile()) profileIDs.push_back(profile.ID);
    Random::Shuffle(patternIDs);
    Random::Shuffle(profileIDs);
    constexpr int SAME_FACE = 30;  // almost as much as if all equipment was the same
    const auto seatCount = size_t(arena.VersusCondition) * 2;
    for (size_t i = 0; fighters.size() < seatCount && !patternIDs.empty(); ++i) {
        const int32_t patternID = patternIDs[i % patternIDs.size()];
        // Chooses the bot with this pattern who looks least like the others.
        const auto likeness = [&](int32_t profileID) {
            if (PatternOfBot(profileID, enemyGroup) != patternID) return std::numeric_limits<int>::max();
            const std::vector<CEquipInfo> equips = EquipsOfBot(profileID, arena.ArenaID, patternID);
            int totalLikeness = 0;
            for (auto& fighter : fighters) {
                int likenessToFighter = 0;
                for (const CEquipInfo& equip : equips)
                    if (equip.Type != EEquipType::Weapon && !fighter->account && fighter->FindEquip(equip.ID))
                        likenessToFighter += equip.Type == EEquipType::Vehicle ? 3 : 1;
                totalLikeness += likenessToFighter * likenessToFighter;
                if (FaceOf(fighter->PID) == FaceOf(profileID)) totalLikeness += SAME_FACE;
            }
            return totalLikeness;
        };
        const auto profileID = std::ranges::min_element(profileIDs, {}, likeness);
        if (profileID == profileIDs.end() || PatternOfBot(*profileID, enemyGroup) != patternID) break;
        auto bot = std::make_unique<Fighter>();
        bot->PID = *profileID;
        bot->patternID = patternID;
        bot->trophies = std::max(0, trophies + Random::Int(-15, 30));
        bot->equips = BattleEquips(EquipsOfBot(*profileID, arena.ArenaID, patternID));
        profileIDs.erase(profileID);
        fighters.push_back(std::move(bot));
    }
}

// -- start of the fight

static std::string NameOf(const Fighter& fighter) {
    if (fighter.account) return ShownName(*fighter.account);
    const CRefAIProfile* bot = DataManager::GetRefAIProfile(int32_t(fighter.PID));
    return bot ? bot->Name : "";
}

void Battle::SendParticipants(Fighter& receiver) {
    // The receiver swaps places with the teammate in the middle, so that both teammates start beside the camera.
    constexpr uint8_t MIDDLE = 2;
    const auto placeOf = [&](const Fighter& fighter) {
        if (&fighter == &receiver) return MIDDLE;
        return fighter.team == receiver.team && fighter.slot == MIDDLE ? receiver.slot : fighter.slot;
    };
    const auto uniqueNameOf = [&](const Fighter& fighter) {  // friends may have the same first name
        const std::string name = NameOf(fighter);
        const auto hasSameName = [&](const auto& other) { return NameOf(*other) == name; };
        const bool isUnique = std::ranges::count_if(fighters, hasSameName) == 1;
        return isUnique || !fighter.account ? name : name + " " + LastDigits(fighter.PID);
    };
    CPData_NotifyJoinedBattlePlayerInfo participants{.ExpireReadyTime = m_loadingEnd};
    for (const auto& fighter : fighters) {
        const CRefAIProfile* bot = fighter->account ? nullptr : DataManager::GetRefAIProfile(int32_t(fighter->PID));
        participants.JoinedBattlePlayerInfos.push_back(
            {.PlayerPID = fighter->PID,
             .FacebookUserID = fighter->account ? SocialIDFor(*receiver.account, *fighter->account) : "",
             .FacebookFirstName = uniqueNameOf(*fighter),
             .CountryCode = bot                ? bot->CountryCode
                            : fighter->account ? fighter->account->country
                                               : "",
             .Team = fighter->team,
             .TeamSlot = placeOf(*fighter),
             .Trophy = fighter->trophies,
             .EquipInfos = fighter->equips});
    }
    receiver.peer->SendProtocol(participants);
}

// The players' clocks have run out when sudden death begins.
CPData_NotifyStartBattleFieldInfo Battle::StartInfo() const {
    return {.EndTime = phase == EPhase::SuddenDeath ? m_now : m_end};
}

// Sends the state of a fight to a client that missed a part of it. A returning client may still show a living fighter
// as dead, so it is first told that the fighter respawns. This is not done for fighters whom it has seen on foot:
// otherwise, their vehicles would explode again.
void Battle::SendFightState(const Fighter& receiver, IsReturning isReturning) const {
    CPeer& peer = *receiver.peer;
    peer.SendProtocol(StartInfo());
    for (const auto& [time, event] : m_endedEffects)
        if (isReturning && time >= receiver.lastContact) peer.SendProtocol(event);
    for (const auto& fighter : fighters) {
        const bool wasSeenOnFoot =
            isReturning && fighter->state == EBattlePlayerState::Escape && fighter->escapeTime < receiver.lastContact;
        const bool needsState = fighter->IsAlive() && !wasSeenOnFoot;
        const auto sendState = [&](EBattlePlayerState state, int32_t hp) {
            peer.SendProtocol(CPData_NotifyBattlePlayerStateInfo{
                .BattlePlayerStateInfo = {.PlayerPID = fighter->PID, .State = state, .HP = hp}});
        };
        const auto sendEquips = [&](const std::vector<CBattleEquipInfo>& equips) {
            peer.SendProtocol(CPData_NotifyBattleEquipInfo{.PID = fighter->PID, .Equips = equips});
        };
        // Clients show broken items again when a fighter respawns, so these must break afterwards.
        std::vector<CBattleEquipInfo> equips = fighter->equips, brokenEquips;
        for (CBattleEquipInfo& item : equips) {
            const int32_t fullDurability = isReturning && needsState ? FullDurability(item) : 0;
            if (!fullDurability || StatOf(item, EEquipStat::Durability) > 0) continue;
            brokenEquips.push_back(item);
            StatOf(item, EEquipStat::Durability) = fullDurability;
        }
        sendEquips(equips);
        if (needsState) {
            sendState(isReturning ? EBattlePlayerState::Rebirth : EBattlePlayerState::Battle, fighter->maxHP);
            sendState(EBattlePlayerState::Battle, fighter->hp);
        }
        if (fighter->IsAlive() && fighter->peer != &peer) {
            peer.SendProtocol(PositionOf(*fighter));  // the client has put respawned vehicles into their lanes
            peer.SendProtocol(
                CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = fighter->PID, .WeaponID = fighter->weaponID});
            if (fighter->isShieldUp)
                peer.SendProtocol(CPData_NotifyActivateShieldInfo{.PID = fighter->PID, .IsActivated = true});
        }
        if (!brokenEquips.empty()) sendEquips(brokenEquips);
        // The client knows what happened before the outage. The end of a super power would start its music again.
        if (isReturning && fighter->state == EBattlePlayerState::Dead &&
            fighter->latestDeath.time > receiver.lastContact)
            peer.SendProtocol(fighter->latestDeath.message);
        const bool isSentLater = needsState && fighter->peer == &peer;  // by OnDriving
        if (fighter->peer == &peer) fighter->isPlacingVehicle = isSentLater;
        if (fighter->state != EBattlePlayerState::Battle && !isSentLater) sendState(fighter->state, fighter->hp);
        if (!isReturning) continue;
        using enum EEffectType;  // the client ends these at a respawn; stuns and pulls would last too long
        for (const EEffectType type : {MakeFlame, MoveSpeedUp, DefenceUp, ShotAndReloadDelayDown})
            if (fighter->status.Has(type, m_now)) peer.SendProtocol(m_latestEffects.at({fighter->PID, type}));
        for (const CRefSupplyBoxEffect& effect : DataManager::DicRefSupplyBoxEffect()) {
            const auto found = fighter->boxEffects.find(effect.ID);
            if (found == fighter->boxEffects.end()) continue;
            const bool isRunning = found->second.end > m_now;
            if ((isRunning ? found->second.begin : found->second.end) <= receiver.lastContact) continue;
            peer.SendProtocol(
                CPData_NotifySupplyBoxEffectInfo{.PlayerPID = fighter->PID,
                                                 .ID = effect.ID,
                                                 .EffectType = ESupplyBoxEffectType(effect.EffectID),
                                                 .EffectValue = effect.EffectValue,
                                                 .ExpireTime = isRunning ? found->second.end : DateTime{}});
        }
    }
    peer.SendProtocol(ScoreInfo());
    for (const auto& fighter : fighters)     // without FromPID, since no crown changes its owner now
        if (fighter->crowns || isReturning)  // a returning client may still show crowns that were lost meanwhile
            peer.SendProtocol(CPData_NotifyMoveCrown{.ToPID = fighter->PID, .ToCrownCnt = fighter->crowns});
    const bool mayShowCountdown = isReturning && mode == EMatchMode::CrownMode;  // from before the outage
    if (m_crownLeader != ETeam::None || mayShowCountdown) peer.SendProtocol(CrownCountdown());
    SendBoxes(receiver);
    const bool knowsSuddenDeath = isReturning && After(m_end, -SUDDEN_DEATH_SECONDS) < receiver.lastContact;
    if (phase == EPhase::SuddenDeath && !knowsSuddenDeath) peer.SendProtocol(BS2CProtocol::NotifyStartSuddenDeath);
}

// After the match, players can only return to see a result that they have missed.
bool Battle::CanReturn(const Fighter& fighter) const {
    if (phase != EPhase::Over) return fighter.account;
    return fighter.hasLoggedIn && !fighter.hasSeenResult && !fighter.hasGivenUp && m_now < m_resultEnd;
}

// Until the player can act, nothing hurts the fighter, and what has happened since the game was closed doesn't count:
// the fighter gets the old health back, or is as after a respawn if the vehicle was lost.
void Battle::PrepareReturn(Fighter& fighter) {
    fighter.isReady = fighter.hasSeenScene = false;
    fighter.isReloading = phase > EPhase::Loading;
    if (!IsFighting()) return;
    const bool hasDied = fighter.lastContactHP <= 0 || fighter.latestDeath.time >= fighter.lastContact;
    if (fighter.state == EBattlePlayerState::Escape && fighter.escapeTime >= fighter.lastContact) Respawn(fighter);
    if (fighter.IsAlive()) Heal(fighter, std::max(0, (hasDied ? fighter.maxHP : fighter.lastContactHP) - fighter.hp));
    Protect(fighter, MAX_RETURN_SECONDS);
}

void Battle::Enter(Fighter& fighter, CPeer& peer) {
    fighter.peer = &peer;
    fighter.hasLoggedIn = true;
    SendParticipants(fighter);
    if (m_hasNotifiedClients) peer.SendProtocol(BS2CProtocol::NotifyReadyToStartBattleField);
    if (IsFighting()) {
        // The client loads the match again, or is told that the player respawns. In both cases it lowers the shield,
        // fills the dodge gauge and offers all help.
        SetShieldUp(fighter, false);
        fighter.dodgeGauge = MaxDodgeGauge();
        fighter.helpedPIDs.clear();
        if (!fighter.isReloading) SendFightState(fighter, RETURNING);
    }
    if (phase == EPhase::Over) SendEnd(fighter);
    if (phase != EPhase::Gathering) return;
    phase = EPhase::Loading;
    m_loginEnd = After(m_now, LOGIN_SECONDS);
    RunLater(DataManager::GetRefCommonconfigValueToInt("WaitingAssignTeamSec") - NOTIFY_AHEAD_SECONDS, [this] {
        m_hasNotifiedClients = true;
        Broadcast(BS2CProtocol::NotifyReadyToStartBattleField);
    });
}

// Sends what a client has missed during an outage and doesn't get again: positions, the dodge gauge, and how much of a
// crown countdown is over. The missed messages must arrive first: otherwise, a vehicle that was lost would drive on.
void Battle::OnResumed(Fighter& fighter) {
    RunLater(RESUME_SECONDS, [this, &fighter, lastContact = fighter.lastContact] {
        if (!IsFighting() || !fighter.peer) return;
        SendDodgeGauge(fighter);
        if (m_crownLeader != ETeam::None && After(m_crownWinTime, -CROWN_LEAD_SECONDS) >= lastContact)
            fighter.peer->SendProtocol(CrownCountdown());
        // On foot, the player stands where the client last reported the vehicle, not where the server has driven it.
        if (fighter.state == EBattlePlayerState::Escape && fighter.reported.time != DateTime{})
            Move(fighter, fighter.reported.position.x, fighter.reported.position.y);
        for (const auto& other : fighters)
            if (other.get() != &fighter && other->HasPosition()) fighter.peer->SendProtocol(PositionOf(*other));
    });
}

void Battle::Leave(CPeer& peer) {
    for (auto& fighter : fighters)
        if (fighter->peer == &peer) fighter->peer = nullptr;
}

bool Battle::IsAbandoned() const {
    const bool hasNoClients = std::ranges::none_of(fighters, [](const auto& fighter) { return fighter->peer; });
    // Otherwise, a cheater who enters first and leaves at once would end the others' match.
    const bool mayOthersLogIn = m_now < m_loginEnd && std::ranges::any_of(fighters, [](const auto& fighter) {
                                    return fighter->account && !fighter->hasLoggedIn;
                                });
    const bool canOthersReturn =
        std::ranges::any_of(fighters, [this](const auto& fighter) { return CanReturn(*fighter); });
    return hasNoClients &&
           ((phase == EPhase::Over && !canOthersReturn) || (phase == EPhase::Loading && !mayOthersLogIn));
}

// Tells the player who else is ready. One after the other, so that bots look like players who load the battle. If the
// fight has already begun, the client leaves out the introduction.
void Battle::OnSceneShown(Fighter& viewer) {
    if (std::exchange(viewer.hasSeenScene, true)) return;
    if (phase > EPhase::Loading) return viewer.peer->SendProtocol(StartInfo());
    double delay = 1;
    for (auto& fighter : fighters)
        if (fighter->isReady && fighter.get() != &viewer)
            RunLater(delay += Random::Float(0.3f, 1), [&viewer, pid = fighter->PID] {
                if (viewer.peer)
                    viewer.peer->SendProtocol(CPData_NotifyCompleteReadyToStartBattleField{.PlayerPID = pid});
            });
}

// The player may have lost the vehicle while the server was driving. The client is notified after it has reported its
// position, because it reports none on foot, and the others would see the player elsewhere.
void Battle::OnDriving(Fighter& fighter) {
    constexpr double REPORT_SECONDS = 0.5;  // enough for a slow device to report its position
    if (std::exchange(fighter.isReloading, false)) {
        Protect(fighter, SPAWN_PROTECTION_SECONDS);
        if (phase == EPhase::Over) SendEnd(fighter);
    }
    RunLater(REPORT_SECONDS, [this, &fighter] {
        fighter.isPlacingVehicle = false;
        if (IsFighting() && fighter.state == EBattlePlayerState::Escape) BroadcastState(fighter);
    });
}

void Battle::OnReady(Fighter& fighter) {
    if (fighter.isReloading && fighter.state == EBattlePlayerState::Dead) {
        Respawn(fighter);
        fighter.latestDeath.time = {};  // prevents a second respawn
    }
    fighter.isReady = true;
    // The fight has begun without this player. It may even be over, but clients only end a battle that they have begun.
    if (phase > EPhase::Loading && fighter.peer) SendFightState(fighter);
    Broadcast(CPData_NotifyCompleteReadyToStartBattleField{.PlayerPID = fighter.PID});
}

void Battle::Start() {
    phase = EPhase::Fighting;
    m_begin = After(m_now, INTRO_SECONDS);
    m_end = After(m_begin, arena.PlayingTime);
    CPData_NotifyStartBattleFieldInfo startInfo{.EndTime = m_end};
    for (auto& fighter : fighters) {
        fighter->state = EBattlePlayerState::Battle;
        BroadcastState(*fighter);
        if (fighter->account) {
            RunLater(INTRO_SECONDS + 2, [this, &player = *fighter] { ExplainCrowns(player); });
            RunLater(INTRO_SECONDS + IDLE_SECONDS, [this, &player = *fighter] { HelpUntilFirstShot(player); });
            continue;
        }
        startInfo.AIPlayerPIDs.push_back(fighter->PID);
        const auto bot = m_bots.emplace(fighter->PID, std::make_unique<Bot>(*this, *fighter)).first;
        bot->second->Begin(After(m_begin, Random::Float(0.5f, 2.5f)));
    }
    Broadcast(startInfo);
    BroadcastScore();
    RunLater(INTRO_SECONDS + FIRST_BOXES_SECONDS, [this] { DropBoxes(); });
}

// -- respawns

void Battle::Respawn(Fighter& fighter) {
    if (!IsFighting()) return;
    for (CBattleEquipInfo& item : fighter.equips) {
        const int32_t fullDurability = FullDurability(item);
        if (!fullDurability || StatOf(item, EEquipStat::Durability) == fullDurability) continue;
        StatOf(item, EEquipStat::Durability) = fullDurability;
        BroadcastEquip(fighter, item);
    }
    fighter.hp = fighter.maxHP;
    fighter.dodgeGauge = MaxDodgeGauge();
    if (const CBattleEquipInfo* firstWeapon = fighter.EquipIn(EEquipSlot::Weapon1)) fighter.weaponID = firstWeapon->ID;
    fighter.isShieldUp = false;
    fighter.boosts.clear();
    BroadcastStats(fighter);
    fighter.status.Clear();
    fighter.hitCounts.clear();
    fighter.attackerPIDs.clear();
    fighter.helpedPIDs.clear();
    fighter.protectedUntil = std::max(fighter.protectedUntil, After(m_now, SPAWN_PROTECTION_SECONDS));
    fighter.state = EBattlePlayerState::Rebirth;
    BroadcastState(fighter);
    fighter.state = EBattlePlayerState::Battle;
    RunLater(SPAWN_PROTECTION_SECONDS, [this, &fighter] {
        if (IsFighting()) BroadcastState(fighter);  // ends the protection's effect, except that of a supply box
    });
}

// Clients show this protection like that of a supply box. That of a respawn would move the vehicle.
void Battle::Protect(Fighter& fighter, double seconds) {
    if (!IsFighting()) return;
    fighter.protectedUntil = After(m_now, seconds);
    CPData_NotifySupplyBoxEffectInfo message{.PlayerPID = fighter.PID,
                                             .ID = PROTECTION,
                                             .EffectType = ESupplyBoxEffectType::Invincible,
                                             .ExpireTime = fighter.protectedUntil};
    Broadcast(message);
    message.ExpireTime = {};
    RunLater(seconds, [this, &fighter, message] {
        if (IsFighting() && m_now >= fighter.protectedUntil) Broadcast(message);
    });
}

// -- score and time

int32_t Battle::Score(ETeam team) const {
    int32_t sum = 0;
    for (const auto& fighter : fighters)
        if (mode == EMatchMode::CrownMode)
            sum += fighter->team == team ? fighter->crowns : 0;
        else
            sum += fighter->team == team ? 0 : fighter->deaths;
    return sum;
}

CPData_NotifyBattleFieldScoreInfo Battle::ScoreInfo() const {
    return {.DicTeamScore = {{ETeam::A, uint8_t(Score(ETeam::A))}, {ETeam::B, uint8_t(Score(ETeam::B))}}};
}
void Battle::BroadcastScore() { Broadcast(ScoreInfo()); }

CPData_NotifyWinningCrown Battle::CrownCountdown() const {
    const double seconds = m_crownLeader == ETeam::None ? 0 : (m_crownWinTime - m_now).TotalSeconds();
    return {.Team = m_crownLeader, .RemainTimeSec = int32_t(std::ceil(seconds))};
}

// A team that leads with enough crowns for CROWN_LEAD_SECONDS wins.
void Battle::UpdateCrownLeader() {
    if (mode != EMatchMode::CrownMode || arena.CrownWinCnt <= 0) return;
    const int32_t a = Score(ETeam::A), b = Score(ETeam::B);
    const ETeam leadingTeam = std::max(a, b) < arena.CrownWinCnt || a == b ? ETeam::None : a > b ? ETeam::A : ETeam::B;
    if (leadingTeam == m_crownLeader) return;
    const ETeam announcedTeam = leadingTeam == ETeam::None ? m_crownLeader : leadingTeam;
    m_crownLeader = leadingTeam;
    m_crownWinTime = After(m_now, CROWN_LEAD_SECONDS);
    Broadcast(CPData_NotifyWinningCrown{.Team = announcedTeam,
                                        .RemainTimeSec = leadingTeam == ETeam::None ? 0 : int32_t(CROWN_LEAD_SECONDS)});
}

void Battle::EndIfDecided() {
    const int32_t a = Score(ETeam::A), b = Score(ETeam::B);
    if (m_crownLeader != ETeam::None && m_now >= m_crownWinTime) return End(m_crownLeader);
    if (m_now < m_end && (phase == EPhase::Fighting || a == b)) return;
    if (a != b) return End(a > b ? ETeam::A : ETeam::B);
    if (phase == EPhase::Fighting) {
        phase = EPhase::SuddenDeath;
        m_end = After(m_now, SUDDEN_DEATH_SECONDS);
        return Broadcast(BS2CProtocol::NotifyStartSuddenDeath);
    }
    float healthLead = 0;  // positive if team A's fighters have more of their health left; a tie is decided at random
    for (const auto& fighter : fighters)
        healthLead += (fighter->team == ETeam::A ? 1 : -1) * float(fighter->hp) / float(std::max(fighter->maxHP, 1));
    if (std::abs(healthLead) < 0.001f) healthLead = Random::Int(0, 2) ? 1 : -1;
    End(healthLead > 0 ? ETeam::A : ETeam::B);
}

// -- deaths

void Battle::Kill(Fighter& killer, Fighter& victim, bool isHeadshot) {
    victim.hp = 0;
    victim.state = EBattlePlayerState::Dead;
    victim.isShieldUp = false;
    for (auto& [id, effect] : victim.boxEffects) effect.end = std::min(effect.end, m_now);  // as clients do
    if (victim.currentlyHelpedPID) SetHelpState(victim, victim.currentlyHelpedPID, EHelpGaugeState::Abort);
    ++victim.deaths;
    ++killer.kills;
    killer.headshots += isHeadshot;
    for (const int64_t pid : victim.attackerPIDs)
        if (Fighter* helper = Find(pid); helper && helper != &killer) ++helper->helps;
    if (killer.account) {
        KillChest& chest = killer.account->killChest;
        const bool isNewDay = chest.nextRefresh <= m_now;  // if so, the lobby renews the chances after the battle
        if (chest.chances > 0 || isNewDay)                 // otherwise today's last chest has already been opened
            chest.kills = std::min(chest.kills + 1, DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"));
        AdvanceMissions(*killer.account, EMissionType::TotalKillCount, 1);
    }
    if (mode == EMatchMode::CrownMode) {  // the victim's crowns, and one for the kill
        const int32_t movedCrowns = std::exchange(victim.crowns, 0) + 1;
        killer.crowns += movedCrowns;
        Broadcast(CPData_NotifyMoveCrown{
            .FromPID = victim.PID, .ToPID = killer.PID, .ToCrownCnt = killer.crowns, .MoveCrownCnt = movedCrowns});
    }
    BroadcastScore();
    UpdateCrownLeader();
    RunLater(RESPAWN_SECONDS, [this, &victim] {
        if (victim.latestDeath.time != DateTime{}) Respawn(victim);  // else see OnReady
    });
}

}  // namespace Practice
