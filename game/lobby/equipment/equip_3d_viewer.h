// One item on a small stage of its own. `Kit/Viewer` holds the stage, its camera and the picture that shows it.
#pragma once
#include "core/event.h"
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/enums.h"
#include "ui/tween.h"
#include "world/clip.h"

class QueltoAssetEnum;

// On a stage: small and large models fill its place alike.
class ItemPlace : public Component {
public:
    float width = 2, height = 2;  // at most, while it turns
    bool isStanding = false;      // on the place, not about it
    FIELDS(width, height, isStanding)
    void Fit(const Bounds& model);
};

class Equip3DViewer : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> m_motion;
    Ref<Tween> m_tweenRotation;  // of the object that the item hangs on
    Vector3 m_tweenRotWeaponFrom{328, 5, 350}, m_tweenRotWeaponTo{328, -30, 350};
    Vector3 m_tweenRotOtherFrom{0, -20, 0}, m_tweenRotOtherTo{0, -60, 0};
    FIELDS(m_motion, m_tweenRotation, m_tweenRotWeaponFrom, m_tweenRotWeaponTo, m_tweenRotOtherFrom, m_tweenRotOtherTo)

    using OnlyPosition = Flag<struct OnlyPositionTag>;
    static constexpr OnlyPosition ONLY_POSITION = true;  // no model is loaded and nobody called
    // Gives the object that bears the item; none: there is no such item, or no stage for it. What was shown before
    // goes. `completed` is called once, when the model is in place or can't come any more: a loading mark ends there.
    Ref<Object> Play(int32_t equipID, OnlyPosition isOnlyPosCreate = false, Callback<> completed = {});
    Ref<Object> Play(int32_t equipID, Callback<> completed) {
        return Play(equipID, !ONLY_POSITION, std::move(completed));
    }

private:
    Ref<Object> LoadObject(const std::string& stage);
    void LoadEquip(const QueltoAssetEnum& kind, const std::string& name, const Ref<Object>& position);
    void Attach(const Ref<Object>& model, const Ref<Object>& position);
    Routine AwaitModel(std::string name);
    void PlayMotion(EEquipType type);
    void Turn(EEquipType type);
    void Complete();

    Callback<> m_onCompleted;
};
