// The home screen: its animations, and the display of the last battle's rewards.
#include <algorithm>

#include "core/flag.h"
#include "core/text.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/frame_routines.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/home/panel_battle.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"

// Runs the home screen's greetings one after another and animates what the last battle brought.
// QueueFirstGreetings and SetWinChest queue the steps, and each step shown here calls PlayPopup
// when it has finished, early exits included, so a new path through a step must do so too. The
// steps share the battle's result in the account, whose gold and trophies are set to zero once
// they have been shown. They also share m_isWinChestEffect, which decides whether the goods effect
// or the chest's landing makes the PlayPopup call.
static AccountManager& Account() { return AccountManager::Instance(); }
// Returns a reference, so setting a reward to zero through it changes the account's own record.
// Methods that need stable numbers across a delay take a copy instead.
static std::optional<CBattlePlayerResultInfo>& Result() { return Account().PlayerResultInfo; }

// -- greetings when the home screen opens for the first time

void PanelBattle::QueueFirstGreetings() {
    Enqueue([this] { PlayFirstIntro(); });
    // May queue the chest's flight or the goods effect, so it stands between the intro and the
    // trophy count to give that order.
    SetWinChest();
    if (const auto& result = Result(); result && result->RewardTrophy > 0) Enqueue([this] { PalyTrophyEffect(); });
    if (Account().IsArenaUnlock) Enqueue([this] { PlayArenaUnlock(); });
    SetArenaUnlockReward();
    SetGiftPopup();
    SetUnlockOffer();
}

void PanelBattle::SetWinChest() {
    const auto& result = Result();
    m_isWinChestEffect = false;
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo()) {
        // The won chest is held back here, or it would be visible in its slot before it has flown
        // there. If no listed chest has the result's slot, the flag stays false and no flight is
        // queued.
        if (result && result->RewardChestSlot == chest.Slot)
            m_isWinChestEffect = true;  // LandWinChest shows this chest after its flight to the slot
        else
            ShowWinChest(chest);
    }
    Show(objBoxGetEffect, false);
    if (m_isWinChestEffect) {
        // Switches the boxes' effects off during the flight. LandWinChest turns them on again for
        // the slots that hold a chest.
        for (const Ref<UIWinChestBox>& slot : uiWinChestInfos)
            if (slot) slot->PlayBoxEffectAnimation(false);
        Enqueue([this] { PlayNewWinChestBox(); });
    } else if (result && (result->RewardGold > 0 || result->RewardTrophy > 0 ||
                          (result->KillCnt >= 1 && MissionManager::Instance().KillDailyChestCount() >= 1))) {
        Enqueue([this] { PlayResultGoodsEffect(); });
    }
}

// -- the screen's clips

float PanelBattle::PlayScreenClip(const char* clip, std::function<void()> then) {
    // Without a player the method returns 0 and `then` is not called. Callers that depend on their
    // follow-up therefore test AnimationObject first.
    const Ref<ClipPlayer> player = AnimationObject();
    if (!player) return 0;
    // Intro, outro and return share the name "Own", so starting one replaces another that is still
    // running.
    Restart("Own", Utility::CoPlayCallback(player, clip, 1, std::move(then)));
    const Ref<ClipState> state = player->State(clip);
    return state ? state->Length() : 0;
}

void PanelBattle::PlayFirstIntro() {
    if (!AnimationObject()) return PlayPopup(AT_ONCE);
    PlayScreenClip("MainBattleStartIntro", [this] {
        // Stays hidden for a player who has not yet played a match.
        if (Account().TotalPlayCount > 0) Show(objThrowing);
        PlayPopup(!AT_ONCE);
    });
}

void PanelBattle::PlayIntro() { PlayScreenClip("MainBattleStartIntro"); }

float PanelBattle::PlayOutro() {
    // Hidden before the test for a player, so that it disappears even on a screen without
    // animations.
    Show(objThrowing, false);
    if (!AnimationObject()) return 0;
    HideOffers();
    return PlayScreenClip("MainBattleStartOutro");
}

float PanelBattle::PlayReturn() {
    if (!AnimationObject()) return 0;
    // PlayOutro hid the offers, so they are rebuilt before the screen comes back into view.
    SetRollingPage();
    return PlayScreenClip("MainBattleStartReturn", [this] {
        Show(objThrowing);
        ShowFreeChest();  // a new player's first search begins before the greetings have shown it
    });
}

// -- gold, trophies and kills

static void PlayFlyingParticles(PanelBattle& screen, const Ref<ParticleSystem>& particles) {
    Show(particles);
    // The object is hidden again when the particles have ended, which leaves it ready for the next
    // Show.
    screen.Start(Utility::coParticleSystemPlay(particles, [particles] { Show(particles, false); }));
}

void PanelBattle::PlayResultGoodsEffect() {
    // A copy, because the delayed callbacks below still need the won amounts after the account's
    // record has been changed.
    const auto result = Result();
    Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>();
    const bool hasGold = result && result->RewardGold > 0 && parGold;
    const bool hasTrophies = result && result->RewardTrophy > 0 && parTrophy;
    const bool hasKills = result && result->KillCnt > 0 && MissionManager::Instance().KillDailyChestCount() > 0;
    if (hasGold) {
        PlaySound(audioGold);
        PlayFlyingParticles(*this, parGold);
        // The account already includes the reward, so the count starts from the difference: 500
        // gold with 120 won starts at 380. Setting RewardGold to zero keeps SetWinChest from
        // counting this gold as unshown later.
        Start(After(0.4f, [=] {
            if (topBar) topBar->PlayGoldEffect(Account().Gold() - result->RewardGold);
            if (Result()) Result()->RewardGold = 0;
        }));
    }
    if (hasTrophies) {
        // The cap limits the particles and keeps the interval positive. One trophy gives an
        // interval of 0.17 s, while 25 trophies give 10 particles at 0.08 s each.
        const int count = std::min(10, result->RewardTrophy);
        parTrophy->bursts = {{.time = 0, .count = 1, .cycles = count, .interval = 0.18f - 0.01f * float(count)}};
        PlaySound(audioTrophy);
        PlayFlyingParticles(*this, parTrophy);
        // RewardTrophy is not cleared here, unlike the gold, because CountUpTrophies still needs
        // it and clears it itself.
        Start(After(0.4f, [=] {
            if (topBar) topBar->PlayTrophyEffect(Account().TotalTrophy - result->RewardTrophy);
        }));
    }
    if (hasKills) PlayKillParticles(result->KillCnt);

    if (m_isWinChestEffect) return;  // LandWinChest will call PlayPopup
    if (hasGold || hasTrophies || hasKills)
        Start(After(2, [this] { PlayPopup(!AT_ONCE); }));
    else
        PlayPopup(!AT_ONCE);
}

void PanelBattle::PlayKillParticles(int32_t count) {
    if (parKill) {
        if (parKill->bursts.empty()) parKill->bursts.emplace_back();
        Burst& burst = parKill->bursts.front();
        burst.cycles = count;
        // Spreads the kills over 0.4 s whatever their number, so 4 kills come 0.1 s apart. `count`
        // must be above 0, which hasKills ensures.
        burst.interval = 0.4f / float(count);
        // One kill takes the first sound, 2 or 3 the second, and 4 or more the third. A shorter
        // list of sounds just leaves the missing one out.
        const size_t soundIndex = count == 1 ? 0 : count < 4 ? 1 : 2;
        if (soundIndex < audioKillAppear.size())
            Start(After(burst.interval, [clip = audioKillAppear[soundIndex]] { PlaySound(clip); }));
        Start(After(burst.interval * float(count) + 0.25f, [this] { PlaySound(audioKillFly); }));
        PlayFlyingParticles(*this, parKill);
    }
    // The old count is taken now and the new one when the second has passed. This also runs
    // without particles, so the number still counts up.
    Start(After(1, [this, oldCount = KillCountBeforeBattle()] {
        const MissionManager& missions = MissionManager::Instance();
        Start(EffectKill(oldCount, missions.KillCount(), missions.MaxKillCount()));
    }));
}

int32_t PanelBattle::KillCountBeforeBattle() {
    // Takes the larger of two estimates. After a restart, a count of 12 with 3 kills from the
    // battle gives max(0, 9) = 9.
    const MissionManager& missions = MissionManager::Instance();
    // PrevKillCount is 0 if the game was restarted during the battle.
    return std::max(missions.PrevKillCount(), missions.KillCount() - (Result() ? Result()->KillCnt : 0));
}

Routine PanelBattle::EffectKill(int32_t prevCount, int32_t currCount, int32_t maxCount) {
    // From 7 to 10 this shows 8, 9 and 10. If the count hasn't changed, min() still gives one
    // pass, so the last clip and its sound play once.
    for (int32_t count = std::min(prevCount + 1, currCount); count <= currCount; ++count) {
        ShowKillCount(count, maxCount);
        PlaySound(audioKillEffect);
        const char* clip = count < currCount ? "MissionKillCount" : "MissionKillCountLast";
        co_await Utility::CoPlayCallback(aniKillCount, clip);
    }
    // Only a full count goes on to the reward clips, which ActiveQuest held back while the old
    // count was on display.
    if (currCount < maxCount) co_return;
    if (aniKillCount) aniKillCount->Play("MissionKillReward");
    if (aniKillReward) aniKillReward->Play("MissionRewardNoti");
    Show(objKillMissionEffect);
}

// -- flight of a won chest to its slot

Ref<UIWinChestBox> PanelBattle::WinChestBox(int slot) const {
    // Slots count from 1 and the list from 0. Numbers outside the list, 0 included, give an empty
    // reference, which callers have to test.
    return slot >= 1 && slot <= int(uiWinChestInfos.size()) ? uiWinChestInfos[size_t(slot - 1)] : Ref<UIWinChestBox>();
}

void PanelBattle::PlayNewWinChestBox() {
    const auto result = Result();
    const Ref<UIWinChestBox> slot = result ? WinChestBox(result->RewardChestSlot) : Ref<UIWinChestBox>();
    if (!objBoxGetEffect || !aniBoxRewardEffect || !slot) {  // shows the chest in its slot without an animation
        // Must be cleared before PlayResultGoodsEffect. With the flag set, that method leaves
        // PlayPopup to LandWinChest, which is never reached on this path.
        m_isWinChestEffect = false;
        // Draws the won chest too, which SetWinChest had left out.
        RefreshWinChestBox();
        return PlayResultGoodsEffect();
    }
    Show(objBoxGetEffect);
    if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(result->RewardChestID))
        ShowImage(TextureBoxGetIcon, Format("IconSmallChest^{0}", chest->ChestIconID), QueltoAssetEnum::IconSmallChest);
    // Gold, trophies and kills play alongside the flight. The flag is still set, so PlayPopup
    // waits for the landing.
    PlayResultGoodsEffect();
    Start(Utility::CoPlayCallback(aniBoxRewardEffect, "MainBattleBoxGetEffect"));
    PlaySound(audioBoxMove);

    static constexpr float FLIGHT_SECONDS = 1.1f;
    const Vector3 from = TextureBoxGetIcon ? TextureBoxGetIcon->Host()->Position() : Vector3(), to = slot->GetIconPos();
    // Moves the icon along the curve for 1.1 s. The final call uses exactly 1 instead of the
    // elapsed time, so the icon ends at the curve's end whatever the frame rate. The landing also
    // happens if the icon is missing.
    Start(Utility::CoUpdate(FLIGHT_SECONDS, [=, this, elapsed = 0.f](float delta, bool isDone) mutable {
        elapsed += isDone ? 0 : delta;
        const float progress = IntroCurve0to1.At(isDone ? 1 : std::clamp(elapsed / FLIGHT_SECONDS, 0.f, 1.f));
        if (TextureBoxGetIcon) TextureBoxGetIcon->Host()->SetPosition(glm::mix(from, to, progress));
        if (isDone) LandWinChest(slot, result->RewardChestSlot);
    }));
}

void PanelBattle::LandWinChest(const Ref<UIWinChestBox>& slot, int slotNumber) {
    Show(objBoxGetEffect, false);
    if (slot) {
        slot->PlaySlotedEffect();
        // SetUI takes an index from 0, while slotNumber counts from 1.
        slot->SetUI(slotNumber - 1);
    }
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo())
        if (Ref<UIWinChestBox> box = WinChestBox(chest.Slot); box && chest.ChestID != 0)
            box->PlayBoxEffectAnimation(true);
    PlayPopup(!AT_ONCE);
}

void PanelBattle::ShowWinChest(const CWinChestInfo& chest) {
    // An entry without a chest is skipped and its box is left as it was, so this method fills
    // boxes but never empties one.
    if (Ref<UIWinChestBox> box = WinChestBox(chest.Slot); box && chest.ChestID != 0) box->SetUI(chest.Slot - 1);
}

void PanelBattle::RefreshWinChestBox() {
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo()) ShowWinChest(chest);
}

// Empties the slot and redraws the remaining chests.
void PanelBattle::RemoveWinChestBox(uint8_t slot) {
    // The redraw doesn't empty boxes, so this one is reset first. ChestManager must have dropped
    // the chest by then, or the redraw would fill the slot again.
    if (Ref<UIWinChestBox> box = WinChestBox(slot)) box->Init();
    RefreshWinChestBox();
}

bool PanelBattle::IsWinChestUnlocking() const { return UIWinChestBox::IsAnyUnlocking(); }

// -- the arena's trophies

void PanelBattle::PalyTrophyEffect() {
    const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID);
    const CArenaRecordInfo* record = RecordOf(Account().SelectedArenaID);
    // If the count can't be shown, PlayPopup is still called so that the greetings continue.
    if (!Result() || !arena || !record) return PlayPopup(!AT_ONCE);
    Start("TrophyEffect", CountUpTrophies(Result()->RewardTrophy, record->Trophy, arena->MaxTrophy));
}

Routine PanelBattle::CountUpTrophies(int32_t wonTrophies, int32_t total, int32_t maxTrophies) {
    // The time grows with the win: up to 3 trophies take 0.5 s, 6 take about 0.71 s, and 10 or
    // more take 1 s.
    const float seconds = wonTrophies <= 2 ? 0.5f : wonTrophies > 10 ? 1 : 0.5f + 0.5f * float(wonTrophies - 3) / 7;
    const Ref<Object> effect = Pick(objTrophyEffect, objTrophyEffectSelect);
    const Ref<ClipPlayer> player = Pick(aniTrophyEffect, aniTrophyEffectSelect),
                          gradientPlayer = Pick(aniTrophyEffectGradient, aniTrophyEffectGradientSelect),
                          glowPlayer = Pick(aniTrophyEffectGlow, aniTrophyEffectGlowSelect);
    Show(effect);
    Stop("TrophyGradient");
    // The last argument falls from 2 for an empty gauge to 1 for a full one: 300 of 400 trophies
    // give 1.25. The outro uses the same formula.
    if (gradientPlayer)
        Start(
            Utility::CoPlayCallback(gradientPlayer, "BattleStartGuageGradient", 2 - float(total) / float(maxTrophies)));
    co_await Utility::CoPlayCallback(player, "BattleStartTrophyEffectIntro");

    // A looping sound, so each way out of this routine after this point has to stop it.
    AudioManager::Instance().PlayAudioClip(audioTrophyCountEffect, LOOPING, AudioType::Effect);
    // Begins with the first trophy won: a total of 110 with 10 won counts from 101 to 110.
    const float start = float(total - wonTrophies + 1);
    for (float elapsed = 0; elapsed < seconds; elapsed += WorldClock().delta) {
        SetTrophyGauge(glm::mix(start, float(total), std::clamp(elapsed / seconds, 0.f, 1.f)), maxTrophies);
        if (glowPlayer && !glowPlayer->IsPlaying())
            Restart("TrophyGlow", Utility::CoPlayCallback(glowPlayer, "BattleStartGuageGlow"));
        co_await NextFrame();
    }
    // The loop ends before it has drawn the full time, so the exact total is set here.
    SetTrophyGauge(float(total), maxTrophies);
    // The routine has run over many frames, so the result is tested again. Setting it to zero
    // keeps this win from being counted a second time.
    if (Result()) Result()->RewardTrophy = 0;
    Stop("TrophyGlow");
    if (gradientPlayer) Restart("TrophyGradient", CoTrophyGradientEffect());
    AudioManager::Instance().StopAudioClip(audioTrophyCountEffect, AudioType::Effect);
    PlaySound(audioTrophyLastCountEffect);
    if (Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>())
        topBar->Refresh();  // it may have returned to the old number meanwhile, and shows the trophy road's hint now

    co_await Utility::CoPlayCallback(player, "BattleStartTrophyEffectOutro", 2 - float(total) / float(maxTrophies));
    Show(effect, false);
    PlayPopup(!AT_ONCE);
}

// -- a new arena

void PanelBattle::PlayArenaUnlock() {
    if (!aniStart) return PlayPopup(!AT_ONCE);
    const auto page = std::ranges::find(m_listArenaStage, Account().MaxUnlockArenaID, &CArenaStage::ID);
    // Turns to the new arena's page before the clip plays. If the arena isn't in the list, the
    // current page stays.
    if (page != m_listArenaStage.end()) SetArena(page->Index);
    PlaySound(audioUnlock);
    Start(Utility::CoPlayCallback(aniStart, "MainBattleStartUnlock", 1, [this] {
        Show(objUnLock, false);
        // Cleared only when the clip has ended, and from then on QueueFirstGreetings no longer
        // queues this step.
        Account().IsArenaUnlock = false;
        PlayPopup(!AT_ONCE);
    }));
}
