/*
 * Draws one slot for a won chest and handles its taps. SetUI looks the chest up in ChestManager
 * and derives the state from its opening time: closed, unlocking or ready to open. That state
 * selects the visible parts, the looping clips and what a tap does. While a chest is unlocking,
 * OnFrame updates time and price, switches to OPEN when the time is up and reports it through
 * OnChanged. Init must precede SetUI, which leaves an empty slot just as Init has drawn it.
 */
#include "game/lobby/economy/chests/ui_win_chest_box.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/common_texts.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/chest_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/chest_unlock.h"
#include "game/rules/money_text.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(UIWinChestBox, Component)

static constexpr Color EMPTY_COLOR{185 / 255.f, 185 / 255.f, 185 / 255.f, 100 / 255.f};
// The same grey as EMPTY_COLOR with an alpha of 205 instead of 100, so an occupied slot looks more
// solid.
static constexpr Color FILLED_COLOR{185 / 255.f, 185 / 255.f, 185 / 255.f, 205 / 255.f};
static constexpr const char* TOOL_TIP_CLIP = "MainBoxTooltip";

// A default DateTime marks a chest whose unlocking hasn't been started.
static bool IsUnlockStarted(const CWinChestInfo& chest) { return chest.OpenTime != DateTime{}; }
static TimeSpan RemainingTime(const CWinChestInfo& chest) { return QueltoNetwork::GetRemainTime(chest.OpenTime); }

// A chest whose time has run out no longer counts, even if it hasn't been opened yet, so the next
// one can be started.
bool UIWinChestBox::IsAnyUnlocking() {
    return std::ranges::any_of(ChestManager::Instance().GetListWinChestInfo(), [](const CWinChestInfo& chest) {
        return chest.ChestID != 0 && IsUnlockStarted(chest) && RemainingTime(chest).TotalSeconds() > 0;
    });
}

std::optional<CWinChestInfo> UIWinChestBox::WinChest() const {
    const auto& chests = ChestManager::Instance().GetListWinChestInfo();
    // Slots are numbered from 1 and m_index from 0, so index 0 finds slot 1. The result is a copy
    // and stays valid when ChestManager's list changes.
    const auto found = std::ranges::find(chests, m_index + 1, &CWinChestInfo::Slot);
    return found == chests.end() ? std::nullopt : std::optional(*found);
}

// Returns the box to an empty slot, whatever it showed before. The tutorial chest's ID is read
// here too, so IsTutorialChest and WriteTime rely on this call.
void UIWinChestBox::Init() {
    m_index = -1;
    m_state = State::EMPTY;
    m_tutorialChestId = ConfigValue("TutorialChestRewardID");
    if (aniBox) {
        aniBox->Stop();
        aniBox->Host()->SetLocalScale({1, 1, 1});  // the clip may have ended in the middle of a bounce
    }
    for (const auto& part : {objShadow, objOpen, objSlotedEffect, objUnlocking, objToolTip, objUnlock, objLocked})
        Show(part, false);
    Show(textureIcon, false);
    sprBG->SetTint(EMPTY_COLOR);
    Pressed(BtnOpen).Set(this, [this](Ref<Object>, bool isPressed) { OnPressToolTip(isPressed); });
}

// -- display

void UIWinChestBox::SetUI(int index) {
    // Set first, because WinChest reads it.
    m_index = index;
    const auto chest = WinChest();
    const CRefChestInfo* row = chest ? DataManager::GetRefChestInfo(chest->ChestID) : nullptr;
    if (!chest) return;
    Show(textureIcon, row != nullptr);
    // A chest without a reference row gets no icon, and the rest of the box is left as it was.
    if (!row) return;
    ShowImage(textureIcon, Format("IconSmallChest^{0}", row->ChestIconID), QueltoAssetEnum::IconSmallChest);
    sprBG->SetTint(FILLED_COLOR);

    // No opening time means closed, 90 seconds left means unlocking, and 0 or less means ready to
    // open.
    const TimeSpan timeLeft = RemainingTime(*chest);
    if (!IsUnlockStarted(*chest)) {
        DrawClosedChest(*chest);
    } else if (timeLeft.TotalSeconds() > 0) {
        DrawUnlockingChest(*chest, timeLeft);
    } else {
        ShowState(State::OPEN);
        SetTutorialSlot(*chest);
    }
    // Picks its clip by m_state, so it has to follow the drawing above.
    PlayStateClip();
    Clicked(BtnOpen).Set(this, [this] { OnClick(); });
}

// Serves the states without a countdown, which is why objUnlocking is always hidden.
// DrawUnlockingChest handles the remaining one.
void UIWinChestBox::ShowState(State state) {
    m_state = state;
    Show(objOpen, state == State::OPEN);
    Show(objUnlocking, false);
    Show(objUnlock, state == State::UNLOCK);
    Show(objLocked, state == State::LOCKED);
}

bool UIWinChestBox::IsTutorialChest(const CWinChestInfo& chest) const {
    return chest.ChestID == m_tutorialChestId && !PanelTutorialWinChest::IsCompleted();
}
void UIWinChestBox::SetTutorialSlot(const CWinChestInfo& chest) const {
    if (IsTutorialChest(chest)) PanelTutorialWinChest::SetInfo(Host());
}

// Shows a chest whose unlocking hasn't begun. It looks locked while another chest is unlocking.
void UIWinChestBox::DrawClosedChest(const CWinChestInfo& chest) {
    const bool isOtherChestUnlocking = IsAnyUnlocking();
    ShowState(isOtherChestUnlocking ? State::LOCKED : State::UNLOCK);
    // A chest that looks locked isn't offered to the tutorial, as its unlocking can't be started
    // now.
    if (!isOtherChestUnlocking) SetTutorialSlot(chest);
}

void UIWinChestBox::DrawUnlockingChest(const CWinChestInfo& chest, TimeSpan timeLeft) {
    // OnFrame keeps the countdown going only in this state.
    m_state = State::UNLOCKING;
    Show(objOpen, false);
    Show(objUnlocking);
    Show(objUnlock, false);
    Show(objLocked, false);
    WriteTime(chest, timeLeft);
    SetTutorialSlot(chest);
}

// Called every frame during unlocking, so the price for opening now and the time an ad would save
// follow the time left. The tutorial chest shows a fixed text in place of the countdown.
void UIWinChestBox::WriteTime(const CWinChestInfo& chest, TimeSpan timeLeft) {
    if (chest.ChestID == m_tutorialChestId)
        labelUnlockingTime->SetTerm("BoxBtnOpenInstantly");
    else
        labelUnlockingTime->SetText(TimeLeft(timeLeft));
    if (const CRefChestInfo* row = DataManager::GetRefChestInfo(chest.ChestID))
        labelCash->SetText(IntException::ToCash(OpenNowPrice(*row, timeLeft)));
    if (labelAD)
        labelAD->SetText("- " + CommonDefine::GetSimpleTimeText(TimeSpan::OfSeconds(SecondsSavedByAd(timeLeft))));
}

void UIWinChestBox::OnFrame() {
    if (m_state != State::UNLOCKING) return;
    const auto chest = WinChest();
    if (!chest) return;
    const TimeSpan timeLeft = RemainingTime(*chest);
    if (timeLeft.TotalSeconds() > 0) return WriteTime(*chest, timeLeft);
    // Leaving UNLOCKING makes OnFrame return at its first test from the next frame on, so
    // OnChanged is called once per finished chest.
    ShowState(State::OPEN);
    if (m_isAniPlay) PlayStateClip();
    OnChanged();  // the player can unlock another chest now
}

// -- clips

void UIWinChestBox::PlayClip(const Ref<ClipPlayer>& player, const char* clip) {
    // The clip's name also names the routine, so the two clips of an unlocking chest run under
    // separate names.
    if (player) Restart(clip, Utility::CoPlayCallback(player, clip));
}

void UIWinChestBox::PlayBoxEffectAnimation(bool isPlay) {
    // Remembered for OnFrame, which starts the clip for the open chest only if the box is meant to
    // be animated.
    m_isAniPlay = isPlay;
    if (isPlay)
        PlayStateClip();
    else if (aniBox)
        aniBox->Stop();
}

// An empty slot matches none of the cases and plays nothing. An unlocking chest needs two clips,
// one for the box and one for its rolling sign.
void UIWinChestBox::PlayStateClip() {
    if (m_state == State::OPEN) PlayClip(aniBox, "MainBoxOpen");
    if (m_state == State::UNLOCK) PlayClip(aniBox, "MainBoxUnlock");
    if (m_state == State::LOCKED) PlayClip(aniBox, "MainBoxLocked");
    if (m_state != State::UNLOCKING) return;
    PlayClip(aniBox, "MainBoxUnlocking");
    PlayClip(aniUnlocking, "MainBoxUnlockingRolling");
}

// The effect object is visible only while its clip runs; the callback hides it again.
void UIWinChestBox::PlaySlotedEffect() {
    if (!objSlotedEffect || !aniSlotedEffect) return;
    Show(objSlotedEffect);
    Start(Utility::CoPlayCallback(aniSlotedEffect, "MainBoxSloted", 1, [this] { Show(objSlotedEffect, false); }));
}

Vector3 UIWinChestBox::GetIconPos() const { return (textureIcon ? textureIcon->Host() : Host())->Position(); }

void UIWinChestBox::OnEnable() {
    // Restarts the clip of an occupied slot when the box becomes active again.
    if (m_state != State::NONE && m_state != State::EMPTY) PlayBoxEffectAnimation(true);
}
void UIWinChestBox::OnDisable() {
    // Hidden directly, so a tooltip doesn't depend on its closing clip finishing while the box is
    // disabled.
    if (aniToolTip) Show(objToolTip, false);
}

// Only an empty slot explains itself. Pressing shows the tooltip, and releasing plays the clip
// that ends with hiding it.
void UIWinChestBox::OnPressToolTip(bool isPressed) {
    if (m_state != State::EMPTY || !objToolTip) return;
    // Ends the closing clip of an earlier release, whose callback would otherwise hide the tooltip
    // during a new press.
    Stop("ToolTip");
    if (isPressed) {
        Show(objToolTip);
        Utility::Reset(aniToolTip, TOOL_TIP_CLIP);
        if (Ref<Widget> widget = objToolTip->Get<Widget>()) widget->SetTint({250 / 255.f, 250 / 255.f, 250 / 255.f, 1});
    } else if (aniToolTip) {
        Start("ToolTip", Utility::CoPlayCallback(aniToolTip, TOOL_TIP_CLIP, 1, [this] { Show(objToolTip, false); }));
    }
}

// -- taps

void UIWinChestBox::OnClick() {
    const auto chest = WinChest();
    if (!chest || m_state == State::NONE || m_state == State::EMPTY) return;
    using PopupType = CommonDefine::ChestBoxPopupType;
    // A finished chest is requested straight away, without a popup.
    if (m_state == State::OPEN) {
        QueltoNetwork& network = QueltoNetwork::Instance();
        // The handler is set before the request goes out, so no answer can come in before someone
        // listens.
        AwaitAnswer(network.OnOpenChestAck, this,
                    [this, chest = *chest](const auto& info, EErrorCode code) { OnOpenChestAck(chest, info, code); });
        network.OpenChestReq(EChestType::Win, chest->Slot, EOpenChestOptions::Retry);
        return;
    }
    // Holds a reference and tests it, since the box may be gone when the popup reports a change.
    const auto reportChange = [self = Ref<UIWinChestBox>(this)] {
        if (self) self->OnChanged();
    };
    // Captures local variables by reference, so it has to run before OnClick returns.
    OpenPopup<PanelBoxPopup>([&](PanelBoxPopup& popup) {
        if (m_state == State::UNLOCKING)
            return popup.SetInfo(chest->OpenTime, chest->ChestID, chest->Slot, EChestType::Win, PopupType::UNLOCKING,
                                 {});
        // Only one chest is meant to unlock at a time: while another is running, the popup offers
        // to buy this one now instead of starting it.
        if (IsAnyUnlocking())
            popup.SetInfo(chest->ChestID, chest->Slot, EChestType::Win, PopupType::WIN_CHEST_BUY_NOW, reportChange);
        else
            popup.SetInfo(chest->ChestID, chest->Slot, EChestType::Win, PopupType::START_UNLOCK, reportChange);
    });
}

// `chest` was copied before the request, since ChestManager may no longer list the chest when the answer arrives.
void UIWinChestBox::OnOpenChestAck(const CWinChestInfo& chest, const std::optional<CChestRewardInfo>& info,
                                   EErrorCode code) {
    if (!QueltoNetwork::IsSucceeded(code) || !info) return;  // QueltoNetwork reports failures to the player
    // Finish closes the tutorial and hands over its callback, which is passed on to RevealChest.
    // Other chests pass an empty FollowUp.
    const FollowUp onEnd = IsTutorialChest(chest) ? PanelTutorialWinChest::Finish() : FollowUp();
    // The slot is freed before the reveal begins, using the copied slot number.
    ChestManager::Instance().RemoveWinChestInfo(chest.Slot);
    RevealChest(*info, EChestType::Win, onEnd, chest.Slot);
}
