// The home screen: the carousel of arenas.
#include <algorithm>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/lobby/bars/arena_colors.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/home/tutorial_arena_click.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

// Selects an arena and draws it with its lock, texts, trophy gauge and colours. Arrows, swipes and
// the opening of the screen come in through SetArena(int), which bounds the index, stores the
// selection, redraws everything through SetUI and then adjusts the arrows. The selection lives in
// AccountManager as an ID and an index that must change together. Drawing goes through Pick, so
// BaseMode must have been read before the first SetUI. The trophy panel is reset by each redraw
// with a valid arena and opened or closed by TrophyInfo.
static AccountManager& Account() { return AccountManager::Instance(); }
static constexpr const char* TROPHY_INFO_CLIP = "BattleStartTrophyInfo";

// -- selection

void PanelBattle::SetArena(NextArena isNext) { SetArena(Account().SelectArenaIndex + (isNext ? 1 : -1)); }

void PanelBattle::SetArena(int index) {
    // Both ends of the carousel are harmless: from the first arena, PREVIOUS gives -1, which
    // becomes 0 and selects that arena again, while an index past the last page leaves the
    // selection as it is. An empty list returns here too.
    index = std::max(index, 0);
    if (index >= int(m_listArenaStage.size())) return;
    const int32_t id = m_listArenaStage[size_t(index)].ID;
    // Stores the selection before SetUI draws it, so OnChanged handlers already read the new ID
    // while the widgets still show the old arena.
    SelectedArena(id, index);
    SetUI(DataManager::GetRefArena(id));
    SetArrow(index);
}

void PanelBattle::SelectedArena(int32_t id, int index) {
    Account().SelectedArenaID = id;
    Account().SelectArenaIndex = index;
    SetGameModeButton();
    OnChanged();
    // On the first opening Init selects an arena before OnIn adds this component, so it may be
    // absent here.
    if (Ref<TutorialArenaClick> hint = Host()->Get<TutorialArenaClick>()) hint->CheckHighlight();
}

void PanelBattle::SetArrow(int index) {
    Show(BtnArrowLeft, index != 0);
    // With a single arena both conditions fail and both arrows disappear.
    Show(BtnArrowRight, index != m_ArenaCount - 1);
}

// -- display

const CArenaRecordInfo* PanelBattle::RecordOf(int32_t arenaID) {
    const auto& records = Account().ArenaRecordInfos;
    const auto found = std::ranges::find(records, arenaID, &CArenaRecordInfo::ArenaID);
    // The pointer leads into the account's own records, so use it at once and don't keep it across
    // a change of that list.
    return found == records.end() ? nullptr : &*found;
}

void PanelBattle::SetUI(const CRefArena* refArena) {
    if (!refArena) return;
    const CRefArena& arena = *refArena;
    const bool isUnlocked = Account().MaxUnlockArenaID >= arena.ArenaID;
    // Must come before the panel is shown below, because the reset ends by hiding it.
    ResetTrophyInfo();
    if (objArena && objArenaSelect) {
        Show(objArena, isUnlocked && !UsesSelectWidgets());
        Show(objArenaSelect, isUnlocked && UsesSelectWidgets());
    }
    Show(objLock, !isUnlocked);
    Show(objUnLock, false);
    Show(Pick(objTrophyEffect, objTrophyEffectSelect), false);
    // The trophy panel is active but transparent until its button is held.
    const Ref<Object>& info = Pick(objTrophyInfo, objTrophyInfoSelect);
    Show(info, isUnlocked);
    if (Ref<Widget> background = info ? info->Get<Widget>() : Ref<Widget>()) background->SetAlpha(0);
    ShowArenaTexts(arena);
    ShowTrophies(arena);
    TintArena(arena);
}

void PanelBattle::ShowArenaTexts(const CRefArena& arena) {
    const auto formatNumber = [](int32_t value) { return Format("{0:n0}", value); };
    // The trophies still missing: 500 needed and 420 owned shows 80.
    labelLockTrophy->SetTerm("BattleUnlockTrophies", formatNumber(arena.UnlockTrophy - Account().TotalTrophy));
    // Shows the last two digits of the ID, so 1003 appears as 3.
    Pick(labelArenaID, labelArenaIDSelect)->SetTerm("Arena", arena.ArenaID % 100);
    if (!UsesSelectWidgets()) labelArenaName->SetTerm(arena.ArenaName);
    Pick(labelEntryFee, labelEntryFeeSelect)->SetText(formatNumber(arena.EntryFee));
    Pick(labelReward, labelRewardSelect)->SetText(formatNumber(2 * arena.EntryFee));
    Pick(labelWinPoint, labelWinPointSelect)->SetText(formatNumber(arena.WinTrophy));
    Pick(labelLosePoint, labelLosePointSelect)->SetText(formatNumber(arena.LoseTrophy));
}

// Leaves out the trophies of the last battle, which CountUpTrophies adds.
void PanelBattle::ShowTrophies(const CRefArena& arena) {
    const CArenaRecordInfo* record = RecordOf(arena.ArenaID);
    const auto& result = Account().PlayerResultInfo;
    // With a record of 120 and 8 trophies just won, the gauge starts at 112. A loss is negative
    // and counts as 0, so the record is then shown unchanged. Without a record the gauge shows 0.
    const int32_t trophies = record ? record->Trophy - (result ? std::max(result->RewardTrophy, 0) : 0) : 0;
    SetTrophyGauge(float(trophies), arena.MaxTrophy);
    if (Pick(objTrophyEffectGradient, objTrophyEffectGradientSelect) &&
        Pick(aniTrophyEffectGradient, aniTrophyEffectGradientSelect))
        Restart("TrophyGradient", CoTrophyGradientEffect());
}

void PanelBattle::SetTrophyGauge(float trophies, int32_t maxTrophies) {
    const float progress = trophies / float(maxTrophies);
    // The cast cuts off fractions while the gauge keeps them: 37.5 of 100 reads 37/100 with
    // progress 0.375.
    Pick(labelTrophy, labelTrophySelect)->SetText(Format("{0:n0}/{1:n0}", int32_t(trophies), maxTrophies));
    Pick(sliderTrophy, sliderTrophySelect)->SetValue(progress);
    if (const Ref<Object>& gradient = Pick(objTrophyEffectGradient, objTrophyEffectGradientSelect);
        gradient && Pick(sliderTrophy, sliderTrophySelect))
        gradient->SetLocalScale({std::clamp(progress, 0.f, 1.f), 1, 1});
}

void PanelBattle::TintArena(const CRefArena& arena) {
    const Maybe<Sprite>&upperSprite = Pick(spUpper, spUpperSelect), &middleSprite = Pick(spMiddle, spMiddleSelect);
    if (!upperSprite || !middleSprite) return;
    const ArenaColors colors = ArenaColors::Of(arena.EmblemRGB);
    if (colors.upper) upperSprite->SetTint(*colors.upper);
    // Without a middle colour the lock backgrounds also keep their earlier tint, since they share
    // it.
    if (!colors.middle) return;
    middleSprite->SetTint(*colors.middle);
    for (const Maybe<Sprite>& background : spLockBG) background->SetTint(*colors.middle);
}

// Plays a light that runs over the gauge again and again.
Routine PanelBattle::CoTrophyGradientEffect() {
    const float speed = 2 - (sliderTrophy ? sliderTrophy->value : 0);
    co_await NextFrame();
    const Ref<ClipPlayer> gradientPlayer = Pick(aniTrophyEffectGradient, aniTrophyEffectGradientSelect);
    // The light may still run from before a change of the arena.
    while (gradientPlayer && gradientPlayer->IsPlaying()) co_await NextFrame();
    // Has no exit of its own: the routine runs until it is stopped or restarted, as ShowTrophies
    // does for each arena drawn.
    while (true) {
        co_await Utility::CoPlayCallback(gradientPlayer, "BattleStartGuageGradient", speed);
        co_await Seconds(2.5f);
    }
}

// -- the trophy panel, shown while its button is held

void PanelBattle::ResetTrophyInfo() {
    const Ref<ClipPlayer>& player = Pick(aniTrophyInfo, aniTrophyInfoSelect);
    Utility::Reset(player, TROPHY_INFO_CLIP);
    Show(Pick(objTrophyInfo, objTrophyInfoSelect), false);
}

void PanelBattle::TrophyInfo(bool state) {
    const Ref<ClipPlayer>& player = Pick(aniTrophyInfo, aniTrophyInfoSelect);
    const Ref<Object>& panel = Pick(objTrophyInfo, objTrophyInfoSelect);
    if (!state) {
        // The panel stays visible during the clip and is hidden by the callback. The lambda holds
        // its own copy of the reference, as it runs after this method has returned.
        if (player)
            Restart("TrophyInfo",
                    Utility::CoPlayCallback(player, TROPHY_INFO_CLIP, 1, [panel] { Show(panel, false); }));
        return;
    }
    // Blocks opening only. A release is handled above, so a panel that is already open can still
    // close.
    if (MissionManager::Instance().HasCount() > 0 || !panel) return;
    // Cancels a closing still in progress, whose callback would otherwise hide the panel again
    // under the player's finger.
    Stop("TrophyInfo");
    Utility::Reset(player, TROPHY_INFO_CLIP);
    // Undoes the transparency that SetUI gave the panel.
    if (Ref<Widget> background = panel->Get<Widget>()) background->SetAlpha(1);
    Show(panel);
}
