/*
 * Draws two chest bars, one for free chests and one for kills, and opens their chests on a tap.
 * Both send their request through OpenChest, where the bar's loading icon doubles as the mark of a
 * running request. MissionManager owns the counts and times; its events make Init redraw a bar,
 * and OnFrame then keeps the countdown running while Init has left it visible.
 */
#include "game/lobby/progression/missions/chest_bars.h"

#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/mission_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameMissionFreeGift, MonoBehaviourObject)
COMPONENT(UIOutgameMissionKill, MonoBehaviourObject)

static MissionManager& Missions() { return MissionManager::Instance(); }

// Ignores taps while this chest or a mission's reward is being requested, because answers don't name their request.
static void OpenChest(Component* bar, Ref<Object> waitingIcon, EChestType type, Event<>& onChanged) {
    if (Utility::GetActive(waitingIcon) || Missions().IsMissionCompleting) return;
    Show(waitingIcon);
    QueltoNetwork& network = QueltoNetwork::Instance();
    // The answer is awaited before the request goes out, so it can't be missed. `onChanged` is
    // captured by reference and must outlive the request, which is why callers pass an event of
    // MissionManager and not a local one.
    AwaitAnswer(
        network.OnOpenChestAck, bar,
        [=, &onChanged](const auto& reward, EErrorCode code) {
            // Hidden before the result is checked, so that a failure also frees the bar for
            // another tap.
            Show(waitingIcon, false);
            if (!QueltoNetwork::IsSucceeded(code) || !reward) return;  // QueltoNetwork reports failures to the player
            RevealChest(*reward, type);
            onChanged();
        },
        [waitingIcon] { Show(waitingIcon, false); });
    network.OpenChestReq(type, 0, EOpenChestOptions::None);
}

// -- free chests

void UIOutgameMissionFreeGift::OnWake() {
    Clicked(btnReward).Set(this, [this] {
        if (Missions().HasCount() > 0) OpenChest(this, loadingObject, EChestType::Free, Missions().onRefreshFree);
    });
}
void UIOutgameMissionFreeGift::OnEnable() { Listen(Missions().onRefreshFree, &UIOutgameMissionFreeGift::Init); }
// A visible icon blocks OpenChest, so one left over from a closed screen would disable the button
// on the next visit.
void UIOutgameMissionFreeGift::OnDisable() { Show(loadingObject, false); }

void UIOutgameMissionFreeGift::Init() {
    const int32_t count = Missions().HasCount();
    Show(btnReward, count > 0);
    Show(msgObject, count <= 0);
    // With a count of 2 and three boxes, boxes 0 and 1 are shown, and the empty marks begin at
    // index 2.
    for (size_t i = 0; i < boxImage.size(); ++i) {
        ShowChest(boxImage[i].Top, boxImage[i].Bottom, Missions().FreeChestID());
        Show(boxImage[i].GObject, int32_t(i) < count);
    }
    for (size_t i = 0; i < boxEmptyList.size(); ++i) Show(boxEmptyList[i], int32_t(i) >= count);
    // Once the store is full no further chest is due, so the countdown gives way to the message
    // for a full store.
    Show(timeObject, !Missions().IsFull());
    Show(touchObject, Missions().IsFull());
}

void UIOutgameMissionFreeGift::OnFrame() {
    if (Utility::GetActive(timeObject)) labelTime->SetText(TimeLeft(Missions().AddTime()));
}

// -- the chest for kills

void UIOutgameMissionKill::OnWake() {
    Clicked(btnReward).Set(this,
                           [this] { OpenChest(this, loadingObject, EChestType::Kill, Missions().onRefreshKill); });
}
void UIOutgameMissionKill::OnEnable() { Listen(Missions().onRefreshKill, &UIOutgameMissionKill::Init); }
void UIOutgameMissionKill::OnDisable() { Show(loadingObject, false); }

void UIOutgameMissionKill::Init() {
    // If the chest has no table row, the former pictures and name stay.
    if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(Missions().KillChestID())) {
        ShowChest(boxImage.Top, boxImage.Bottom, chest->ChestID);
        labelBoxName->SetTerm(chest->ChestName);
    }
    // Three cases follow: without a daily chest, the message and the countdown show; with one that
    // isn't earned yet, the bar and the message; with an earned one, only the button.
    const bool hasDailyChest = Missions().KillDailyChestCount() > 0, isFull = Missions().KillRatio() == 1;
    Show(barObject, hasDailyChest && !isFull);
    Show(btnReward, hasDailyChest && isFull);
    Show(msgObject, !hasDailyChest || !isFull);
    Show(timeObject, !hasDailyChest);
    // The count and the slider belong to the bar, which is hidden in these cases.
    if (!hasDailyChest || isFull) return;
    labelCount->SetText(Format("{0}/{1}", Missions().KillCount(), Missions().MaxKillCount()));
    sliderBar->SetValue(Missions().KillRatio());
}

void UIOutgameMissionKill::OnFrame() {
    if (Utility::GetActive(timeObject)) labelTime->SetText(TimeLeft(Missions().KillRefreshTime()));
}
