// Videos that are watched for a reward.
#pragma once
#include "world/component.h"

class AdsManager : public Component {
public:
    static AdsManager& Instance();
    static Ref<AdsManager> Instance_noneCreate();
    bool IsShowing() const { return m_isShowing; }  // a video runs, or its reward is not settled
    void IsShowing(bool value) { m_isShowing = value; }

private:
    bool m_isShowing = false;
};
