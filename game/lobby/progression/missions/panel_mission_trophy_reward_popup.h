// Shows a piece of equipment won on the trophy road.
#pragma once
#include "audio/audio.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

// Init fills the private fields, OnIn reads them to draw the item, and OnOut reports back to the
// opener.
class PanelMissionTrophyRewardPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm;
    Ref<Picture> textureEquip;
    Maybe<Label> labelName, labelCount;
    Ref<AudioClip> audioEffect;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spEffectGrade;
    Ref<Object> objEffectGradeLegend;
    Ref<ClipPlayer> aniBG;
    Maybe<Label> labelGrade;
    FIELDS(btnConfirm, textureEquip, labelName, labelCount, audioEffect, objEffectGradeEpic, spEffectGrade,
           objEffectGradeLegend, aniBG, labelGrade)

    void Init(int32_t id, int32_t amount, FollowUp onClose);  // call it before the popup opens
    void OnIn(bool isFirstCall) override;
    // Runs the opener's follow-up as the popup goes out, so m_onClose must come from Init before
    // then.
    void OnOut() override { m_onClose(); }

protected:
    void OnWake() override;

private:
    int32_t m_ID = 0, m_amount = 0;
    // Replaced by each Init, so a callback from an earlier opening isn't used again.
    FollowUp m_onClose;
};
