#include "game/battle/circle_background.h"

#include "core/outside.h"
#include "game/foundation/utility_objects.h"

COMPONENT(CircleBackground, Component)
FOR_BUNDLES(CircleBackground)

void CircleBackground::OnStart() {
    if (!MixerData)
        if (const Ref<Object> carrier = Utility::FindChildByName(Host(), "MixerData"))
            MixerData = carrier->Get<BackgroundAudioMixerData>();
    Start("CoRotate", CoRotate());
}

Routine CircleBackground::CoRotate() {
    for (;;) {
        for (const BGObject& one : m_bgObjects)
            if (one.m_trans) {
                const float degrees = WorldClock().delta * one.m_speed * m_speed;
                one.m_trans->SetRotation(AxisAngle({0, 1, 0}, degrees) * one.m_trans->Rotation());
            }
        co_await NextFrame();
    }
}
