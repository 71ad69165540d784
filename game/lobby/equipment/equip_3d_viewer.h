// Shows one item in 3D. `Kit/Viewer` contains the stage, its camera and the picture that shows it.
#pragma once
#include "core/event.h"
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/enums.h"
#include "ui/tween.h"
#include "world/clip.h"

class QueltoAssetEnum;

// An item's place on a stage. Scales models of any size to fill it.
class ItemPlace : public Component {
public:
    float width = 2, height = 2;  // size of the space that a turning model fills
    bool isStanding = false;      // puts the model's bottom at this place, not its centre
    FIELDS(width, height, isStanding)
    void ScaleToFit(const Bounds& model);
};

class Equip3DViewer : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> m_motion;
    Ref<Tween> m_tweenRotation;  // turns the item
    Vector3 m_tweenRotWeaponFrom{328, 5, 350}, m_tweenRotWeaponTo{328, -30, 350};
    Vector3 m_tweenRotOtherFrom{0, -20, 0}, m_tweenRotOtherTo{0, -60, 0};
    FIELDS(m_motion, m_tweenRotation, m_tweenRotWeaponFrom, m_tweenRotWeaponTo, m_tweenRotOtherFrom, m_tweenRotOtherTo)

    using OnlyStage = Flag<struct OnlyStageTag>;
    static constexpr OnlyStage ONLY_STAGE = true;  // only loads the stage: no model, no `onCompleted`
    // Replaces the previous item. Returns the new one's parent object, or null if the item or its stage doesn't exist.
    // Calls `onCompleted` when the model is in place or can't be loaded, for example to hide a loading indicator.
    Ref<Object> Play(int32_t equipID, OnlyStage isOnlyStage = false, Callback<> onCompleted = {});
    Ref<Object> Play(int32_t equipID, Callback<> onCompleted) {
        return Play(equipID, !ONLY_STAGE, std::move(onCompleted));
    }

private:
    Ref<Object> LoadObject(const std::string& stage);
    void LoadEquip(const QueltoAssetEnum& modelKind, const std::string& name, const Ref<Object>& parent);
    void Attach(const Ref<Object>& model, const Ref<Object>& parent);
    Routine AwaitModel(std::string name);
    void PlayMotion(EEquipType type);
    void PlayRotation(EEquipType type);
    void Complete();

    Callback<> m_onCompleted;
};
