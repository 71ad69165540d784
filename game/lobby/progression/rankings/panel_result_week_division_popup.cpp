/*
 * Plays a change of division as a routine that runs over many frames. OnIn fills the slots, turns
 * the old and new division ids into indexes and, if both are in the list, calls
 * StartDivisionChange. That sets the scene at once: scroll position, old slot, marker and title.
 * If the division differs, PlayDivisionChange then moves the marker and, for CENTER, the list.
 * m_type links these steps: it chooses the scrolling, and the back button works only while it is
 * NONE.
 */
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"

#include "core/flag.h"
#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/pictures.h"
#include "game/lobby/progression/rankings/divisions.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelResultWeekDivisionPopup, UIPopupPanel)

static constexpr float PAUSE_BEFORE_SCROLL = 1 / 9.f;

// Goes past the target and comes back: 0 gives 0, 0.5 gives about 1.09 and 1 gives exactly 1, so
// the marker still ends on its division.
static float EaseOutBack(float t) {
    constexpr float OVERSHOOT = 1.70158f;
    t -= 1;
    return t * t * ((OVERSHOOT + 1) * t + OVERSHOOT) + 1;
}
// Fast at first, then slower, without passing the target: 0.5 already gives 0.875.
static float EaseOutCubic(float t) { return 1 - (1 - t) * (1 - t) * (1 - t); }

static void JumpToEnd(const Ref<ClipPlayer>& player, const char* clip) {
    if (!player || Utility::Replay(player, clip) <= 0) return;
    const Ref<ClipState> state = player->State(clip);
    // Moves the clip to its last moment and applies the pose at once, so the slot takes its final
    // look without visibly playing.
    state->time = state->Length();
    player->ApplyPose();
}

void PanelResultWeekDivisionPopup::OnWake() {
    for (const Ref<Object>& button : {btnConfirm, btnClose}) Clicked(button).Set(this, [this] { Out(); });
}

void PanelResultWeekDivisionPopup::OnBackButton() {
    if (m_type == EffectType::NONE) Out();
}

void PanelResultWeekDivisionPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    PlaySound(clipPlay);
    m_type = EffectType::NONE;
    ShowDivisions();
    ShowPortrait(textureProfile, FacebookManager::Instance().FacebookID());
    const RankManager& ranks = RankManager::Instance();
    const int count = int(divisionData.size());
    // Ids start at 1 and slots at 0. An id of 0 becomes -1, which the range check below rejects;
    // then title and marker are hidden and nothing moves.
    m_prevIndex = ranks.PrevStartDivisionID - 1;
    m_currIndex = ranks.PrevEndDivisionID - 1;
    const bool hasDivisions = m_prevIndex >= 0 && m_currIndex >= 0 && m_prevIndex < count && m_currIndex < count;
    Show(labelTitle, hasDivisions);
    Show(objProfile, hasDivisions);
    if (hasDivisions && objProfile && scrollView && gird) StartDivisionChange();
}

void PanelResultWeekDivisionPopup::ShowDivisions() {
    for (size_t i = 0; i < divisionData.size(); ++i) {
        DivisionData& slot = divisionData[i];
        // Puts each slot into the same pose, whatever an earlier opening left. StartDivisionChange
        // then changes the old division's slot.
        JumpToEnd(slot.Slot, "WeekDivisionSlotOutro");
        Show(slot.Effect, false);
        const CRefLeagueDivision* division = DivisionAt(i);
        if (!division) continue;
        ShowEmblem(slot.Icon, *division);
        slot.Name->SetTerm(division->DivisionName);
        // A division without a perk shows no clock, info or bonus. A Benefit of 1250 is shown as
        // "-12.5%".
        const bool hasPerk = division->Benefit != 0;
        Show(slot.objClock, hasPerk);
        Show(slot.Info, hasPerk);
        slot.Bonus->SetText(hasPerk ? Format("-{0:#,0.##}%", PerkPercent(*division)) : "");
    }
    // DivisionX reads the slots' positions afterwards, so the grid has to lay them out first.
    if (gird) gird->Reposition();
}

// -- moving to the new division

float PanelResultWeekDivisionPopup::DivisionX(int index) const {
    const Ref<ClipPlayer>& slot = divisionData[size_t(index)].Slot;
    // Adds the grid's offset to the slot's, so that marker and scrolling use the same measure. A
    // missing slot counts as 0; gird itself must exist, which OnIn checks.
    return (slot ? slot->Host()->LocalPosition().x : 0) + gird->Host()->LocalPosition().x;
}

void PanelResultWeekDivisionPopup::ScrollTo(float x) {
    scrollView->MoveTo({x, scrollView->Host()->LocalPosition().y});
    // Keeps the list within its ends when a division near an end is the target.
    scrollView->RestrictWithinBounds(AT_ONCE);
}

void PanelResultWeekDivisionPopup::StartDivisionChange() {
    const int count = int(divisionData.size());
    // With 10 divisions, an old index of 0 or 1 gives START. Otherwise a new index up to 6 gives
    // CENTER, and 7 to 9 give END. START is tested first, so it wins if both ends apply.
    m_type = m_prevIndex + 1 <= CHECK_INDEX                     ? EffectType::START
             : count - CHECK_INDEX >= m_currIndex + CHECK_INDEX ? EffectType::CENTER
                                                                : EffectType::END;
    // The position is negated because the list has to move left to bring a division further right
    // into view.
    if (m_type == EffectType::CENTER)
        ScrollTo(-DivisionX(m_prevIndex));
    else
        scrollView->ScrollToFraction(m_type == EffectType::END ? 1 : 0, 0);
    JumpToEnd(divisionData[size_t(m_prevIndex)].Slot, "WeekDivisionSlotDownIntro");
    const Vector3 at = objProfile->LocalPosition();
    objProfile->SetLocalPosition({DivisionX(m_prevIndex) + addPosition, at.y, at.z});
    labelTitle->SetTerm(m_prevIndex < m_currIndex   ? "RankResultDivisionUp"
                        : m_currIndex < m_prevIndex ? "RankResultDivisionDown"
                                                    : "RankResultDivisionSame");
    // If the division stays the same, the marker is already in place and no routine is needed.
    if (m_prevIndex != m_currIndex) Restart("Change", PlayDivisionChange());
}

Routine PanelResultWeekDivisionPopup::PlayDivisionChange() {
    const bool isPromotion = m_prevIndex < m_currIndex;
    const Ref<ClipPlayer> oldSlot = divisionData[size_t(m_prevIndex)].Slot,
                          newSlot = divisionData[size_t(m_currIndex)].Slot;
    // The speed is turned into a duration: 1.3 waits about 0.77 seconds.
    co_await Seconds(1 / startWaitTime);
    co_await Utility::CoPlayCallback(oldSlot, "WeekDivisionSlotOutro");

    PlaySound(clipMove);
    // Both ends are fixed before the move, so each step depends only on the progress and not on
    // the marker's last position.
    const float from = DivisionX(m_prevIndex) + addPosition, to = DivisionX(m_currIndex) + addPosition;
    const std::function<void(float)> placeProfile = [=, this](float progress) {
        const Vector3 at = objProfile->LocalPosition();
        objProfile->SetLocalPosition({from + (to - from) * EaseOutBack(progress), at.y, at.z});
    };
    co_await Utility::coWait(1 / moveProfile, placeProfile, nullptr);

    PlaySound(isPromotion ? clipUp : clipDown);
    const std::string introClip = isPromotion ? "WeekDivisionSlotUpIntro" : "WeekDivisionSlotDownIntro";
    co_await Utility::CoPlayCallback(newSlot, introClip);
    // The effect appears only after a promotion; a demotion keeps it hidden.
    Show(divisionData[size_t(m_currIndex)].Effect, isPromotion);

    if (m_type == EffectType::CENTER) {
        co_await Seconds(PAUSE_BEFORE_SCROLL);
        // Starts where StartDivisionChange put the list, so there is no jump. For START and END
        // the list stays where it is.
        const float start = -DivisionX(m_prevIndex), end = -DivisionX(m_currIndex);
        const std::function<void(float)> scroll = [=, this](float progress) {
            ScrollTo(start + (end - start) * EaseOutCubic(progress));
        };
        co_await Utility::coWait(1 / moveScroll, scroll, nullptr);
    }
    // From here on the back button closes the popup.
    m_type = EffectType::NONE;
}
