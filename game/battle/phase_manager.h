// Leads the match through intro, fight and outro. It wakes before the battle's controller.
#pragma once
#include "game/foundation/mono_singleton.h"

class PhaseManager : public MonoSingleton<PhaseManager> {
public:
    void MoveToCombatLine();

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
};
