// The own arm, in front of the lens. Own weapons hang from it.
#pragma once
#include <string_view>

#include "core/ref.h"
#include "world/component.h"

class Arm : public Component {
public:
    float PlayAnimation(std::string_view clip, float speed, bool crossFade);  // its length in seconds
    float GetThrowForceMultiple() const;
    void Attach(const Ref<Object>& weapon);
    void AttachAxeChild(const Ref<Object>& weapon);
    void AttachShotGun(const Ref<Object>& weapon);
    void AttachCrossBow(const Ref<Object>& weapon);
    Ref<Object> m_dummyWeapons;  // where weapons hang
    Ref<Object> m_dummyAxeTrans;  // the hand, from which shots leave
    FIELDS(m_dummyWeapons, m_dummyAxeTrans)

    void ActiveAxeEffect(bool on, int index);  // the trail of a swing, for a moment
    void ActiveShotgunEffect(bool on);         // shell and flash
    void PlayRunning(bool on);
    void PlayGuideLine(bool on);  // where a throw would land
    void SetActive(bool on);
};
