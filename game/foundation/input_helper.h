// State of touches, the pointer and the back key.
#pragma once
#include <vector>

#include "core/maths.h"

class InputHelper {
public:
    static bool IsPressed();  // a touch began in this frame
    static bool IsPress();    // a touch is down
    static bool IsPressUp();  // the primary touch ended or was cancelled in this frame
    static bool IsPressedBackButton();
    static Vector3 TouchPos();  // position of the first touch in pixels, zero if none is down
    static Vector3 MousePos();
    static Vector3 TouchPos01();  // as fractions of the screen
    static Vector3 MousePos01();
    static std::vector<Vector3> TouchPosArray();
    static Vector3 tilt();  // always 0: a desktop has no sensor
};
