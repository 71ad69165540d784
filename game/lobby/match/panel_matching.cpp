/*
 * Drives the versus screen: Play resets the slots and starts the intro, after which the fee
 * animation and the prize count-up run as named routines, while OnUpdate counts down the remaining
 * time by the world clock. AddPlayer puts a player into a free slot of his team's row and
 * RemovePlayer frees it again. Which row belongs to a team depends on m_team, so Play or SetTeam
 * must have set it before players are added, removed or looked up. The chosen view is kept here
 * and passed to the slots.
 */
#include "game/lobby/match/panel_matching.h"

#include <algorithm>
#include <cmath>

#include "core/flag.h"
#include "core/random.h"
#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/lobby/match/ui_matching_slot.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"
#include "world/template.h"

COMPONENT(PanelMatching, UIPopupPanel)

static constexpr const char *SWITCH_ON = "MatchingBtnSwitchOn", *SWITCH_OFF = "MatchingBtnSwitchOff";
// Both delays count from the end of the intro: the coins sound after 0.5 seconds, and the prize
// counts up from 1.31 to 2.2.
static constexpr float COUNTUP_DELAY = 1.31f, COUNTUP_TIME = 0.89f, COIN_SOUND_DELAY = 0.5f, GRACE_SECONDS = 5;

static const CRefArena* Arena() { return DataManager::GetRefArena(AccountManager::Instance().SelectedArenaID); }

// The index starts again at 0 for the enemy row. An empty entry is skipped but keeps its index.
template <class Call>
void PanelMatching::ForEachSlot(Call call) const {
    for (const Slots* row : {&teamSlotList, &enemySlotList})
        for (size_t i = 0; i < row->size(); ++i)
            if ((*row)[i]) call(*(*row)[i], i);
}

void PanelMatching::OnWake() {
    m_objectCahracter = FindTemplate("Prefab/Character01");
    for (const ViewType view : {ViewType::VEHICLE, ViewType::EQUIPMENT}) {
        const Ref<ClipPlayer>& button = view == ViewType::VEHICLE ? changeVehicle : changeEquipment;
        if (button)
            Clicked(button->Host()).Set(this, [this, view] {
                // Clicks during the switch animation are ignored, so a change can't restart it
                // halfway.
                if (!IsPlayChange()) Change(view);
            });
    }
}

void PanelMatching::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::MatchSuccess);
    // Replaces the initial NONE, so that slots filled later get a real view.
    Change(ViewType::VEHICLE);
}

// -- the intro and the prize

void PanelMatching::Play(ETeam team) {
    m_team = team;
    PlaySound(audioIntro);
    const CRefArena* arena = Arena();
    const int32_t teamSize = arena ? arena->VersusCondition : 0;
    labelAveragePrize->SetText("0");
    // The fee counts once for each player of both teams: 500 with a team size of 3 gives 3,000.
    m_prize = arena ? float(arena->EntryFee * 2 * teamSize) : 0;
    if (arena) labelEntryFee->SetText(Format("{0:n0}", arena->EntryFee));
    SetActive(true);
    // A count-up left from an earlier call would overwrite the 0 just set.
    for (const char* routineName : {"prize", "gold", "count"}) Stop(routineName);
    Restart("intro",
            Utility::CoPlayCallback(AnimationObject(), "MatchingIntro", 1, [=, this] { PlayEntryFee(teamSize); }));
    ForEachSlot([&](UIMatchingSlot& slot, size_t index) {
        if (index >= size_t(teamSize)) return;
        slot.Stop();
        slot.Remove();  // otherwise players wouldn't be added again if the server sends the player list twice
        slot.Play(PlayerState::OFFLINE, m_viewType);
    });
}

void PanelMatching::PlayEntryFee(int32_t teamSize) {
    Restart("prize", After(COUNTUP_DELAY, [this] {
                Restart("count", Utility::coWait(COUNTUP_TIME,
                                                 [this](float progress) {
                                                     labelAveragePrize->SetText(Format("{0:n0}", m_prize * progress));
                                                 },
                                                 {}));
            }));
    Restart("gold", After(COIN_SOUND_DELAY, [this] { PlaySound(audioGoldDrop); }));
    // With a team size of 3, the first three coin effects of each side are shown and the others
    // hidden; with 0 they stay unchanged.
    if (teamSize > 0)
        for (const auto* coins : {&listParticleTeamCoin, &listParticleEnemyCoin})
            for (size_t i = 0; i < coins->size(); ++i) Show((*coins)[i], i < size_t(teamSize));
    Utility::Replay(AnimationObject(), "MatchingFee");
}

float PanelMatching::PlayOutro() {
    StopAll();
    ForEachSlot([](UIMatchingSlot& slot, size_t) { slot.Stop(); });
    PlaySound(audioOutro);
    return Utility::Replay(AnimationObject(), "MatchingOutro");
}

// -- remaining time

void PanelMatching::PlayWaitTime(int32_t seconds) {
    // A wait that has already run out gets five more seconds: 0 becomes 5 and -2 becomes 3.
    const int32_t waitSeconds = seconds > 0 ? seconds : seconds + int32_t(GRACE_SECONDS);
    m_waitingAssignTimeSec = WorldClock().now + waitSeconds;
    SetWaitTime(waitSeconds, SILENTLY);
}

void PanelMatching::SetWaitTime(int32_t seconds, WithSound isSound) {
    if (labelWaitTime) labelWaitTime->SetText(std::to_string(std::max(seconds, 0)));
    if (isSound) PlaySound(audioCountDown);
}

void PanelMatching::OnUpdate() {
    if (m_waitingAssignTimeSec <= 0) return;
    const double secondsLeft = m_waitingAssignTimeSec - WorldClock().now;
    // Rounded down. 3.0 becomes 2, like 2.98 in the next frame: otherwise the countdown would begin with two ticks.
    const int32_t wholeSeconds = std::max(int32_t(std::ceil(secondsLeft)) - 1, 0);
    // Example with 10 seconds: at 9.98 left, wholeSeconds is 9 and the label shows 10; at 8.99 it
    // is 8 and the label shows 9. The label is rounded to the nearest number because this branch
    // normally runs just after a full second has passed.
    if (wholeSeconds != m_lastTime) {
        m_lastTime = wholeSeconds;
        SetWaitTime(int32_t(std::nearbyint(secondsLeft)), WITH_SOUND);
    } else if (secondsLeft <= 0) {
        // Ends the countdown; otherwise the 0 and its sound would come again in each frame.
        m_waitingAssignTimeSec = 0;
        SetWaitTime(0, WITH_SOUND);
    }
}

// -- the players

Ref<UIMatchingSlot> PanelMatching::FindSlot(const Slots& slots, PlayerState state) {
    // Empty entries are skipped, so they can't keep a match incomplete in IsCompleteMatching.
    const auto found = std::ranges::find_if(slots, [=](const auto& one) { return one && one->State() == state; });
    return found == slots.end() ? Ref<UIMatchingSlot>() : *found;
}

Ref<UIMatchingSlot> PanelMatching::FindSlot(const Slots& slots, int64_t playerPID) {
    const auto found = std::ranges::find_if(
        slots, [=](const auto& one) { return one && one->PlayerInfo() && one->PlayerInfo()->PlayerPID == playerPID; });
    return found == slots.end() ? Ref<UIMatchingSlot>() : *found;
}

bool PanelMatching::IsIn(const CJoinedBattlePlayerInfo& player) const {
    return bool(FindSlot(SlotsOf(player.Team), player.PlayerPID));
}

bool PanelMatching::IsCompleteMatching() const {
    return !FindSlot(teamSlotList, PlayerState::OFFLINE) && !FindSlot(enemySlotList, PlayerState::OFFLINE);
}

void PanelMatching::AddPlayer(const CJoinedBattlePlayerInfo& player) {
    float introSeconds = 0;
    // A player who finds no free slot is dropped. The player's ID isn't compared here; IsIn does
    // that.
    if (const Ref<UIMatchingSlot> slot = FindSlot(SlotsOf(player.Team), PlayerState::OFFLINE)) {
        slot->Init(player, m_objectCahracter, player.Team == m_team);
        introSeconds = slot->Play(PlayerState::ONLINE, m_viewType);
    }
    if (!IsCompleteMatching() || audioMatchVox.empty()) return;
    Restart("voice", Utility::coWait(introSeconds, [this] {
                PlaySound(audioMatchVox[size_t(Random::Int(0, int(audioMatchVox.size())))]);
            }));
}

void PanelMatching::RemovePlayer(const CJoinedBattlePlayerInfo& player) {
    const Ref<UIMatchingSlot> slot = FindSlot(SlotsOf(player.Team), player.PlayerPID);
    if (!slot) return;
    // Back to OFFLINE, so that AddPlayer can use the slot again.
    slot->Play(PlayerState::OFFLINE, m_viewType);
    slot->Stop();
    slot->Remove();
}

// -- vehicle and equipment view

void PanelMatching::SetActiveButtons(bool isActive) {
    IsActiveButtons = isActive;
    Show(changeVehicle, isActive);
    Show(changeEquipment, isActive);
}

bool PanelMatching::IsPlayChange() const {
    return std::ranges::any_of(std::array{changeVehicle, changeEquipment}, [](const Ref<ClipPlayer>& button) {
        return button && (button->IsPlaying(SWITCH_ON) || button->IsPlaying(SWITCH_OFF));
    });
}

void PanelMatching::Change(ViewType view) {
    const bool isVehicleView = view == ViewType::VEHICLE;
    Utility::Replay(changeVehicle, isVehicleView ? SWITCH_OFF : SWITCH_ON);
    Utility::Replay(changeEquipment, isVehicleView ? SWITCH_ON : SWITCH_OFF);
    // Kept for players who join later, whose slots start in this view.
    m_viewType = view;
    ForEachSlot([=](UIMatchingSlot& slot, size_t) { slot.Change(view); });
}
