// One step of the trophy road: its reward on a board, and the way that leads there.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/chest_rows.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

struct TrophyStep {
    NORQ::ReferenceTable::CRefTrophyCollect row;
    int32_t from = 0;      // trophies at which the way to it begins
    bool isTaken = false;  // its reward
    bool IsReached() const;
    bool IsWaiting() const { return IsReached() && !isTaken; }
    float Share() const;  // of the way that the player has behind him, 0 to 1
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
    Bar bigBar, smallBar;  // the first step has half the way
    Ref<Object> objMyTrophy;
    Maybe<Label> labelMyTrophy;
    Ref<Picture> textureMyVehicle;
    Ref<ClipPlayer> aniReward;
    Color colorName, colorNum;
    BoxType uiSmallBoxType, uiBigBoxType;
    FIELDS(bigBar, smallBar, objMyTrophy, labelMyTrophy, textureMyVehicle, aniReward, colorName, colorNum,
           uiSmallBoxType, uiBigBoxType)

    struct Place {
        int index = 0;
        bool isFirstReward = false;  // of those that wait
        bool isUseTrophy = false;    // the player stands on the way to it
        float playerAt = 0;          // and how far from the cell's middle
    };
    void Init(const TrophyStep& step, const Place& place);
    void PlayCheck();  // its reward has been taken
    int Index() const { return m_place.index; }
    const BoxType& Box() const { return m_step.row.BoxType ? uiBigBoxType : uiSmallBoxType; }

private:
    void SetUI();
    void ShowWay();
    void ShowReward();
    Routine Check();
    TrophyStep m_step;
    Place m_place;
};
