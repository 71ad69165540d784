// Moves a position to another point within a given time and calls back on arrival. The caller provides position and
// time.
#pragma once
#include <functional>

#include "game/battle/vehicle/model/curves.h"
#include "game/battle/vehicle/model/vector.h"

namespace Quelto::Vehicle {

enum class EInterpolationMode { Lerp, CURVE_MODES };

class CInterpolation : public Curves {
public:
    CVector NewPosition, OldPosition;

    CInterpolation& Init();  // resets positions and times, but not mode, callback and IsPlay()
    CInterpolation& NewPos(CVector pos) { return NewPosition = pos, *this; }
    CInterpolation& OldPos(CVector pos) { return OldPosition = pos, *this; }
    CInterpolation& MoveTime(float seconds) { return m_moveTime = seconds, *this; }
    CInterpolation& SetMode(EInterpolationMode value) { return m_mode = value, *this; }

    void Play(std::function<void()> callback);
    void Stop();  // without calling back
    void Update(CVector& position, float deltaTime);
    bool IsPlay() const { return m_isPlay; }

    static CVector Interpolate(CVector start, CVector end, float t, EInterpolationMode mode);
    static float Float(float t, EInterpolationMode mode) { return EvaluateCurve(int(mode), t); }
    static float Lerp(float t, float start, float change) { return Linear(t, start, change); }

private:
    EInterpolationMode m_mode = EInterpolationMode::Lerp;
    float m_moveTime = 0, m_lastTime = 0, m_rate = 0;  // duration, elapsed time (both in seconds), elapsed / duration
    std::function<void()> m_callback;
    bool m_isPlay = false;
};

}  // namespace Quelto::Vehicle
