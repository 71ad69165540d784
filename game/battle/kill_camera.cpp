#include "game/battle/kill_camera.h"

void KillCamera::DeathUSER_Camera(NetworkPlayer&, int64_t, bool, bool) {}
void KillCamera::PlayDeathEffect(float, NetworkPlayer&, bool) {}
void KillCamera::PlayKillCam(float, int64_t, std::function<void()>) {}
void KillCamera::StopKillCam() {}
void KillCamera::FirstToThird(Ref<Object>, float, CommonDefine::Team, std::function<void()>) {}
void KillCamera::ThirdToFirst(float, std::function<void()>) {}
