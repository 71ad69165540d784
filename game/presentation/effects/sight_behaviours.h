// Components that show and hide objects. Not used yet.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"

class ActiveObjectFromDistance : public MonoBehaviourObject {  // hides its objects while the target is far
public:
    Ref<Object> targetTransform;
    std::vector<Ref<Object>> m_ActiveObj;
    FIELDS(targetTransform, m_ActiveObj)

protected:
    void OnFrame() override;

private:
    bool m_isFar = false;
};

class ActiveObjectFromPlatform : public MonoBehaviourObject {  // hides its object on the chosen operating system
public:
    CommonDefine::EOperatingSystem eActiveOSType{};
    FIELDS(eActiveOSType)

protected:
    void OnStart() override;
};

class OnDisableAnimation : public MonoBehaviourObject {  // lets a clip hide its object
public:
    OPERATIONS(Disable)
    void Disable() { SetActive(false); }
};
