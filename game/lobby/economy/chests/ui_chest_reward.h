// A row of chests with a gauge and a button. Nothing fills its widgets, and the button does nothing. Not used yet.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIChestReward : public MonoBehaviourObject {
public:
    struct RewardBox {
        CommonDefine::eChestType type = CommonDefine::eChestType::None;
        Maybe<Sprite> sprLine;
        Ref<Object> objLine;
        Ref<ClipPlayer> aniBoxIcon;
        Ref<Object> objBoxIcon;
        FIELDS(type, sprLine, objLine, aniBoxIcon, objBoxIcon)
    };
    Ref<Object> BtnReward;
    Maybe<Label> labelBtnReward;
    Ref<Slider> sliGuage;
    Ref<ClipPlayer> aniAccept;
    std::vector<RewardBox> uiRewardBox;
    FIELDS(BtnReward, labelBtnReward, sliGuage, aniAccept, uiRewardBox)
};
