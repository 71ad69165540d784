// For developers: a small window that shows the frame rate in scenes that contain this component. Not used yet.
#pragma once
#include <string>

#include "core/maths.h"
#include "world/component.h"

class FPSViewer : public Component {
public:
    Rect startRect{10, 10, 75, 50};  // pixels from the screen's top left; follows a drag
    bool updateColor = true, allowDrag = true;
    float frequency = 0.5f;  // seconds of game time between two values
    int32_t nbDecimal = 1;   // 0 to 10
    FIELDS(startRect, updateColor, allowDrag, frequency, nbDecimal)

    const std::string& ShownText() const { return sFPS; }
    Color ShownColor() const { return color; }

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Routine Measure();
    void Draw();

    float accum = 0;  // sum of the frame rates since the last value
    int32_t frames = 0;
    Color color{1, 1, 1, 1};
    std::string sFPS;
};
