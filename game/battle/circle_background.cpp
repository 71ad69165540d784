/*
 * Turns the listed scenery objects a little each frame, in a routine that OnStart launches and
 * that never ends by itself.
 */
#include "game/battle/circle_background.h"

#include "core/bundle_rules.h"
#include "game/foundation/utility_objects.h"

COMPONENT(CircleBackground, Component)
FOR_BUNDLES(CircleBackground)

void CircleBackground::OnStart() {
    if (!MixerData)
        if (const Ref<Object> dataObject = Utility::FindChildByName(Host(), "MixerData"))
            MixerData = dataObject->Get<BackgroundAudioMixerData>();
    Start("CoRotate", CoRotate());
}

Routine CircleBackground::CoRotate() {
    for (;;) {
        for (const BGObject& background : m_bgObjects)
            if (background.m_trans) {
                const float degrees = WorldClock().delta * background.m_speed * m_speed;
                // The turn is applied on the left, so it is about the vertical axis and not the
                // object's own tilted one.
                background.m_trans->SetRotation(AxisAngle({0, 1, 0}, degrees) * background.m_trans->Rotation());
            }
        co_await NextFrame();
    }
}
