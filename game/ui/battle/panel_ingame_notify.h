// The large banners. The ends of "ready" and "finish" drive the battle on.
#pragma once
#include <functional>

#include "game/foundation/mono_singleton.h"

class UIKillCamInfo;

class PanelIngameNotify : public MonoSingleton<PanelIngameNotify> {
public:
    Ref<UIKillCamInfo> killCamInfo;
    FIELDS(killCamInfo)

    void StageStart(int stage, std::function<void()> done);
    void Finish(std::function<void()> done);
    void Win(std::function<void()> done);
    void Lose(std::function<void()> done);
    void NextArea(std::function<void()> done);
    void ThirtySec(std::function<void()> done);
    void EmergencyEscape();
};
