// The chests that need no victory: free ones that arrive over time, and one that is earned with kills.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"

class UIOutgameMissionFreeGift : public MonoBehaviourObject {
public:
    struct BoxImageData {
        Ref<Object> GObject;
        Ref<Picture> Top, Bottom;
        FIELDS(GObject, Top, Bottom)
    };
    Ref<Object> btnReward;
    std::vector<BoxImageData> boxImage;     // one for each chest that can be stored
    std::vector<Ref<Object>> boxEmptyList;  // shown in place of missing chests
    Ref<Object> timeObject;
    Maybe<Label> labelTime;
    Ref<Object> msgObject, touchObject, loadingObject;  // shown if empty, if full, and during a request, respectively
    FIELDS(btnReward, boxImage, boxEmptyList, timeObject, labelTime, msgObject, touchObject, loadingObject)

    void Init();

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
};

class UIOutgameMissionKill : public MonoBehaviourObject {
public:
    struct BoxImageData {
        Ref<Picture> Top, Bottom;
        FIELDS(Top, Bottom)
    };
    BoxImageData boxImage;
    Maybe<Label> labelBoxName;
    Ref<Object> barObject;
    Maybe<Label> labelCount;
    Maybe<Slider> sliderBar;
    Ref<Object> timeObject;
    Maybe<Label> labelTime;
    Ref<Object> btnReward, msgObject, loadingObject;
    FIELDS(boxImage, labelBoxName, barObject, labelCount, sliderBar, timeObject, labelTime, btnReward, msgObject,
           loadingObject)

    void Init();

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
};
