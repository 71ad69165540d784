// One step of the trophy road: its reward, and the progress bar that leads to it.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/chest_rows.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

struct TrophyStep {
    NORQ::ReferenceTable::CRefTrophyCollect row;
    int32_t from = 0;  // trophies that the previous step needs
    bool isCollected = false;
    bool IsReached() const;
    bool CanBeCollected() const { return IsReached() && !isCollected; }
    float Progress() const;  // progress towards this step, 0 to 1
};

class UIMissionTrophyContents : public MonoBehaviourObject {
public:
    struct BoxType {
        Ref<Object> objReward;
        Maybe<Label> labelName, labelCount;
        Ref<Picture> textureReward;
        Maybe<Sprite> sprReward;
        Ref<Object> objWaiting, objCheckMark, objEffect, NextMissionEffect, objEffectGradeEpic, objEffectGradeLegend;
        Ref<Sprite> spEffectGrade;
        Ref<ClipPlayer> aniBack;
        FIELDS(objReward, labelName, labelCount, textureReward, sprReward, objWaiting, objCheckMark, objEffect,
               NextMissionEffect, objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBack)
    };
    struct Bar {
        Ref<Object> objBar, objReached;
        Maybe<Label> labelTrophy;
        Maybe<Slider> sliderTrophy;
        FIELDS(objBar, objReached, labelTrophy, sliderTrophy)
    };
    Bar bigBar, smallBar;  // the first step has the small one
    Ref<Object> objMyTrophy;
    Maybe<Label> labelMyTrophy;
    Ref<Picture> textureMyVehicle;
    Ref<ClipPlayer> aniReward;
    Color colorName, colorNum;
    BoxType uiSmallBoxType, uiBigBoxType;
    FIELDS(bigBar, smallBar, objMyTrophy, labelMyTrophy, textureMyVehicle, aniReward, colorName, colorNum,
           uiSmallBoxType, uiBigBoxType)

    struct CellState {
        int index = 0;
        bool isFirstReward = false;  // the first reward that can be collected
        bool isCurrentStep = false;  // the player is on the way to this step
        float playerOffset = 0;      // the player's position, relative to the cell's middle
    };
    void Init(const TrophyStep& step, const CellState& cellState);
    void PlayCheckMark();  // call it when the reward has been collected
    int Index() const { return m_cellState.index; }
    const BoxType& Box() const { return m_step.row.BoxType ? uiBigBoxType : uiSmallBoxType; }

private:
    void SetUI();
    void ShowProgress();
    void ShowReward();
    Routine ShowCheckMark();
    TrophyStep m_step;
    CellState m_cellState;
};
