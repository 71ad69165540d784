#include "game/battle/rider/arm.h"

#include "world/object.h"

COMPONENT(Arm, Component)

float Arm::PlayAnimation(std::string_view, float, bool) { return {}; }
float Arm::GetThrowForceMultiple() const { return {}; }
void Arm::Attach(const Ref<Object>&) {}
void Arm::AttachAxeChild(const Ref<Object>&) {}
void Arm::AttachShotGun(const Ref<Object>&) {}
void Arm::AttachCrossBow(const Ref<Object>&) {}
void Arm::ActiveAxeEffect(bool, int) {}
void Arm::ActiveShotgunEffect(bool) {}
void Arm::PlayRunning(bool) {}
void Arm::PlayGuideLine(bool) {}
void Arm::SetActive(bool) {}
