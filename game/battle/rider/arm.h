// The local player's first-person arm: holds the weapons, sways, and shows where an aimed throw will land.
#pragma once
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "world/clip.h"

class Arm : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> m_rootAnimation;  // sways the arm with the clips Idle and Running
    Ref<ClipPlayer> m_animation;      // the arm's own clips, which the shield uses
    Ref<Object> m_dummyWeapons;       // parent of the weapons
    Ref<Object> m_dummyAxeTrans;      // start of a beam that links the shooter to a victim
    Ref<Object> m_ShotgunShell, m_ShotgunEffect;
    std::vector<Ref<Object>> m_AxeEffects;  // by the swing's index
    Ref<Object> m_guideOffset;              // where the predicted throw begins
    float m_throwOffsetAngle = 0;           // degrees above the line of sight
    Vector2 m_throwAngle, m_throwMutiple;   // pitch range in degrees, must start at 0; force factors at its two ends
    float m_circleForce = 0, m_circleGravityScale = 1;
    int32_t m_circleLength = 100;  // how many steps of a throw's path are searched for the ground
    bool m_isProjection = false;   // m_targetCircleProjection replaces m_targetCircle
    Ref<Object> m_targetCircle, m_targetCircleProjection, m_targetCircleEffect;
    FIELDS(m_rootAnimation, m_animation, m_dummyWeapons, m_dummyAxeTrans, m_ShotgunShell, m_ShotgunEffect, m_AxeEffects,
           m_guideOffset, m_throwOffsetAngle, m_throwAngle, m_throwMutiple, m_circleForce, m_circleGravityScale,
           m_circleLength, m_isProjection, m_targetCircle, m_targetCircleProjection, m_targetCircleEffect)
    bool IsRunning = false;  // the player is on foot, so the arm sways more

    using CrossFade = Flag<struct CrossFadeTag>;
    // Returns the duration. A negative speed plays the clip backward.
    float PlayAnimation(std::string_view clip, float speed, CrossFade crossFade);
    void PlayRunning(bool on);

    void Attach(const Ref<Object>& weapon);
    void AttachChild(const Ref<Object>& weapon) { Attach(weapon); }
    void AttachCrossBow(const Ref<Object>& weapon) { Attach(weapon); }
    void AttachAxeChild(const Ref<Object>& weapon) { Attach(weapon); }
    void AttachShotGun(const Ref<Object>& weapon) { Attach(weapon); }
    void ConnectLink();  // finds the rig's parts by their names

    void ActiveShotgunEffect(bool on);
    void ActiveAxeEffect(bool on, int32_t index = -1);

    void PlayGuideLine(bool on) { m_isGuideCircle = on; }
    void HideGuideLine();
    float GetThrowForceMultiple() const;  // grows with the height of the aim
    static float GetAngle(Vector3 start, Vector3 end);

protected:
    void OnLateFrame() override;

private:
    void ShowLanding(Vector3 point, Vector3 normal);
    bool m_isGuideCircle = false;
};
