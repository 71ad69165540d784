// A lane: the stretch of ground that one participant keeps to. It wanders to and fro with the clock.
#pragma once
#include "core/maths.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

class VehicleMoveArea : public Component {
public:
    void Init(int arena, CommonDefine::Team team, bool isIntro);
    void Play();
    void SetPosX(float x);
    Vector3 DirectionOriginal() const;
    Vector3 GetPosition(bool isFar) const;
    Vector3 GetFarPosition3D(float rateX) const;
};
