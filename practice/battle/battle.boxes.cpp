// Supply boxes. They drop in waves. Their content depends on whether the team that breaks them is ahead or behind.
#include <algorithm>

#include "game/rules/geometry.h"
#include "practice/battle/battle.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"

namespace Practice {

// Boxes stay for less time than the interval, so the removals of one wave fall due before the next
// wave drops.
static constexpr double BOX_WAVE_INTERVAL_SECONDS = 30, BOX_STAY_SECONDS = 15;
static constexpr int32_t HITS_PER_BOX = 3;

// Each run queues the next one, so a single call keeps the waves coming until a run finds no fight
// and queues nothing. A second call during the fight would start a second chain of waves.
void Battle::DropBoxes() {
    if (!IsFighting()) return;
    const int32_t count = DataManager::GetRefCommonconfigValueToInt("SupplyBoxRegenCount");
    const int32_t distance = DataManager::GetRefCommonconfigValueToInt("SupplyBoxRegenDistance");
    const DateTime end = After(m_now, BOX_STAY_SECONDS);
    // Must come before the loop, which advances m_lastID. With m_lastID at 100 and a count of 3,
    // the wave covers the IDs 101 to 103. SendBoxes relies on this range being unbroken.
    m_boxWaves.push_back({m_lastID + 1, m_lastID + count, end});
    for (int32_t i = 0; i < count; ++i) {
        const int32_t boxID = ++m_lastID;
        m_boxes[boxID] = {HITS_PER_BOX, Utility::SortingCenterX(i, count, distance)};
        Broadcast(CPData_NotifySupplyBoxInfo{
            .BoxID = boxID, .RemainHitCnt = HITS_PER_BOX, .State = ESupplyBoxState::Appear, .DisappearTime = end});
        // Holds the ID rather than a reference, since the box may be broken by then. In that case
        // erase returns 0, and no Disappear follows the Destroy that OnBoxHit sent.
        RunLater(BOX_STAY_SECONDS, [this, boxID] {
            if (m_boxes.erase(boxID))
                Broadcast(CPData_NotifySupplyBoxInfo{.BoxID = boxID, .State = ESupplyBoxState::Disappear});
        });
    }
    RunLater(BOX_WAVE_INTERVAL_SECONDS, [this] { DropBoxes(); });
}

// Sends the boxes to a client that missed a part of the fight. Clients show a complete wave when its first box appears,
// so boxes that are gone must appear as well, and then disappear.
void Battle::SendBoxes(const Fighter& receiver) const {
    for (const BoxWave& wave : m_boxWaves) {
        // Finds the lowest remaining ID from firstID on. It can belong to a later wave, hence the
        // check against lastID.
        const auto firstBox = m_boxes.lower_bound(wave.firstID);
        const bool hasBoxes = firstBox != m_boxes.end() && firstBox->first <= wave.lastID;
        if (!hasBoxes && wave.end < receiver.lastContact) continue;  // the client knows that it is over
        // If 102 of the wave 101 to 103 is broken, all three appear, 102 with no hits left, and
        // the loop below then removes 102. A wave without any boxes left skips this loop.
        for (int32_t boxID = wave.firstID; hasBoxes && boxID <= wave.lastID; ++boxID) {
            const auto box = m_boxes.find(boxID);
            receiver.peer->SendProtocol(
                CPData_NotifySupplyBoxInfo{.BoxID = boxID,
                                           .RemainHitCnt = box == m_boxes.end() ? 0 : box->second.hitsLeft,
                                           .State = ESupplyBoxState::Appear,
                                           .DisappearTime = wave.end});
        }
        // Also runs for a wave that is entirely gone, because the client may still show boxes from
        // before it lost contact.
        for (int32_t boxID = wave.firstID; boxID <= wave.lastID; ++boxID)
            if (!m_boxes.contains(boxID))
                receiver.peer->SendProtocol(
                    CPData_NotifySupplyBoxInfo{.BoxID = boxID, .State = ESupplyBoxState::Disappear});
    }
}

// Gives 0 for a box that is gone, which callers can't tell from a box at x = 0.
float Battle::BoxX(int32_t boxID) const {
    const auto found = m_boxes.find(boxID);
    return found == m_boxes.end() ? 0 : found->second.x;
}

void Battle::OnBoxHit(Fighter& attacker, int32_t boxID) {
    const auto found = m_boxes.find(boxID);
    if (found == m_boxes.end() || !attacker.IsAlive()) return;
    // The count goes from 3 to 2 to 1, and the third hit breaks the box.
    if (--found->second.hitsLeft > 0) return;
    // Erasing first makes later hits on this ID, and its queued removal, do nothing.
    m_boxes.erase(found);
    Broadcast(CPData_NotifyDestroySupplyBox{.AttackerPID = attacker.PID, .BoxID = boxID});
    Broadcast(CPData_NotifySupplyBoxInfo{.BoxID = boxID, .State = ESupplyBoxState::Destroy});
    if (attacker.account) AdvanceMissions(*attacker.account, EMissionType::DestorySupplyBox, 1);
    ApplyBoxEffect(attacker);
}

// Empty for effects that change no stat. ApplyBoxEffect handles invincibility and healing itself.
static std::optional<EEquipStat> BoostedStat(ESupplyBoxEffectType type) {
    switch (type) {
        case ESupplyBoxEffectType::IncAttackPower:
        case ESupplyBoxEffectType::SuperPower: return EEquipStat::Attack;
        case ESupplyBoxEffectType::IncAttackSpeed: return EEquipStat::ShootingDelay;
        case ESupplyBoxEffectType::IncReloadSpeed: return EEquipStat::ReloadCooltime;
        case ESupplyBoxEffectType::IncDefense: return EEquipStat::Defence;
        default: return {};
    }
}

void Battle::ApplyBoxEffect(Fighter& attacker) {
    const ETeam otherTeam = attacker.team == ETeam::A ? ETeam::B : ETeam::A;
    const int32_t scoreLead = Score(attacker.team) - Score(otherTeam);
    // Picks the column of weights for the draw. At 3 to 5 the lead is -2, so ScoreLowProb applies.
    const auto weightColumn = scoreLead > 0   ? &CRefSupplyBoxEffect::ScoreHighProb
                              : scoreLead < 0 ? &CRefSupplyBoxEffect::ScoreLowProb
                                              : &CRefSupplyBoxEffect::ScoreEqualProb;
    const CRefSupplyBoxEffect* effect = ChooseByWeight(DataManager::DicRefSupplyBoxEffect(), weightColumn);
    // Without a drawn effect, the box stays broken but gives nothing.
    if (!effect) return;
    const auto type = ESupplyBoxEffectType(effect->EffectID);
    // The duration is in milliseconds: 5000 becomes 5 seconds.
    const DateTime end = After(m_now, effect->EffectDuration * 0.001);
    for (auto& fighter : fighters) {
        const bool isForTeam = ESupplyBoxEffectTargetType(effect->TargetType) == ESupplyBoxEffectTargetType::Team;
        // A team effect reaches each living member of the attacker's team, any other only the
        // attacker.
        if (!fighter->IsAlive() || (isForTeam ? fighter->team != attacker.team : fighter.get() != &attacker)) continue;
        CPData_NotifySupplyBoxEffectInfo message{.PlayerPID = fighter->PID,
                                                 .ID = effect->ID,
                                                 .EffectType = type,
                                                 .EffectValue = effect->EffectValue,
                                                 .ExpireTime = end};
        if (const auto stat = BoostedStat(type))
            AddBoost(*fighter, *stat, effect->EffectValue, effect->EffectDuration * 0.001);
        // The later end wins, so a short effect can't cut longer protection.
        if (type == ESupplyBoxEffectType::Invincible) fighter->protectedUntil = std::max(fighter->protectedUntil, end);
        if (type == ESupplyBoxEffectType::RecoveryHP) Heal(*fighter, effect->EffectValue);
        Broadcast(message);
        // Entries are kept per effect ID, so a renewal overwrites the end that the earlier
        // callback compares with.
        fighter->boxEffects[effect->ID] = {m_now, end};
        // Changed only after the broadcast above. The callback's copy, without an expiry time, is
        // what announces the end.
        message.ExpireTime = {};
        // Ends the effect, unless a death has ended it or a later box renewed it. After the match, the end of a super
        // power would start the music of the last thirty seconds, with its warning.
        RunLater((end - m_now).TotalSeconds(), [this, message, end] {
            // If a 5-second effect starts at 10 and is renewed at 12, the callback at 15 finds the
            // end at 17 and stays silent. The one at 17 sends the message.
            if (IsFighting() && Find(message.PlayerPID)->boxEffects[message.ID].end == end) Broadcast(message);
        });
    }
}

}  // namespace Practice
