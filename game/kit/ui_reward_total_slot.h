// A reward in the summary of a chest.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

// A slot that shows either an amount or an item's level, with Init choosing between them.
class QueltoAssetEnum;

class UIRewardTotalSlot : public MonoBehaviourObject {
public:
    Ref<Picture> sprIcon;
    // `labelName` is hidden whichever kind of reward the slot shows.
    Maybe<Label> labelGetNum, labelName, labelEquipLevel;
    // Passed to ShowGlow as the tinted effect, together with `spGradeEpic`.
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spGradeEpic;
    Ref<Object> objEffectGradeLegend;
    Maybe<Sprite> sprLevelBack;
    Ref<ClipPlayer> aniSlot;
    FIELDS(sprIcon, labelGetNum, labelName, labelEquipLevel, objEffectGradeEpic, spGradeEpic, objEffectGradeLegend,
           sprLevelBack, aniSlot)

    void Init(const CRewardItem& reward);
    // Doesn't touch `labelGetNum`; Init hides it before calling this.
    void SetEquipInfo(int32_t grade, int32_t level, bool hasLevel, const std::string& assetName,
                      const QueltoAssetEnum& imageKind);
    void ShowLevel(bool on);
    void PlaySlotEffect();
};
