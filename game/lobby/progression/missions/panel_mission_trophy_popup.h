// The trophy road, with a reward at each step. When it opens, it scrolls to the player's current step.
#pragma once
#include <optional>
#include <vector>

#include "audio/audio.h"
#include "game/lobby/progression/missions/ui_mission_trophy_contents.h"
#include "game/screens/custom_ui_wrap_content.h"
#include "game/screens/ui_popup_panel.h"
#include "render/effects.h"
#include "ui/layout.h"

class PanelMissionTrophyPopup : public UIPopupPanel {
public:
    struct Shortcut {  // buttons at an edge that scroll to the player's step or the first reward to collect
        Ref<Grid> uiGrid;
        Ref<Object> BtnShortcutTrophy, BtnShortcutReward;
        FIELDS(uiGrid, BtnShortcutTrophy, BtnShortcutReward)
    };
    Ref<Object> BtnGameMoney, BtnCash, BtnClose;
    Maybe<Label> labelCash, labelGold;
    Ref<ScrollView> uiScrollView;
    Maybe<Slider> uiScrollBar;
    Ref<CustomUIWrapContent> uiWrapContent;
    Shortcut ShortcutLeft, ShortcutRight;
    Ref<AudioClip> audioGetGold, audioGetCash;
    Ref<ParticleSystem> particleGold, particleCash;
    std::vector<Ref<UIMissionTrophyContents>> m_listMissionTrophyContents;
    FIELDS(BtnGameMoney, BtnCash, BtnClose, labelCash, labelGold, uiScrollView, uiScrollBar, uiWrapContent,
           ShortcutLeft, ShortcutRight, audioGetGold, audioGetCash, particleGold, particleCash,
           m_listMissionTrophyContents)

    void OnIn(bool isFirstCall) override;
    void OnBackButton() override;
    void OnUpdate() override;
    bool IsPlaying() const { return m_isAutoScrolling; }  // scrolls by itself and ignores taps
    void PlayGoldEffect(int64_t oldGold);
    void PlayCashEffect(int64_t oldCash);

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void ShowAccount();
    void Refresh();  // shows the account's current state without scrolling

    // -- the strip. Positions are measured along it, from the middle of the first cell.
    struct Target {
        float position = 0,    // of the player or of the reward's cell
            windowCenter = 0;  // position to show in the middle of the window
    };
    void SetShortCut();
    void OnInitializeItem(const Ref<Object>& cellObject, int index);
    void FitStripToScreen();  // makes the visible part of the strip as wide as the screen
    void ScrollTo(const std::optional<Target>& target);
    Routine CorMove(float windowCenter);
    void CheckTopBottomContents();

    // -- rewards
    void CollectReward(int index);
    void RewardAccept(int index);
    void ShowReward(const TrophyStep& step);
    Routine PlayParticles(Ref<ParticleSystem> particles);

    std::vector<TrophyStep> m_listInfo;
    std::optional<Target> m_playerTarget, m_rewardTarget;
    int m_playerIndex = -1, m_firstRewardIndex = -1;
    bool m_isAutoScrolling = false;
};
