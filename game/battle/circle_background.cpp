#include "game/battle/circle_background.h"

#include "core/bundle_rules.h"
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
        for (const BGObject& object : m_bgObjects)
            if (object.m_trans) {
                const float degrees = WorldClock().delta * object.m_speed * m_speed;
                object.m_trans->SetRotation(AxisAngle({0, 1, 0}, degrees) * object.m_trans->Rotation());
            }
        co_await NextFrame();
    }
}
