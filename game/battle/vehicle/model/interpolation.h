// Moves a position from one point to another within a time, and tells when it has arrived. Its owner holds both the
// position and the clock.
#pragma once
#include <functional>

#include "game/battle/vehicle/model/curves.h"
#include "game/battle/vehicle/model/vector.h"

namespace Quelto::Vehicle {

enum class EInterpolationMode { Lerp, CURVE_MODES };

class CInterpolation : public Curves {
public:
    CVector NewPosition, OldPosition;

    CInterpolation& Init();  // leaves the mode, the callback and a move at work as they are
    CInterpolation& NewPos(CVector npos) { return NewPosition = npos, *this; }
    CInterpolation& OldPos(CVector opos) { return OldPosition = opos, *this; }
    CInterpolation& MoveTime(float mtime) { return m_moveTime = mtime, *this; }
    CInterpolation& SetMode(EInterpolationMode value) { return m_mode = value, *this; }

    void Play(std::function<void()> callback);
    void Stop();  // nobody is called
    void Update(CVector& position, float deltaTime);
    bool IsPlay() const { return m_isPlay; }

    static CVector Interpolate(CVector start, CVector end, float t, EInterpolationMode mode);
    static float Float(float t, EInterpolationMode mode) { return ByNumber(int(mode), t); }
    static float Lerp(float t, float start, float change) { return Linear(t, start, change); }

private:
    EInterpolationMode m_mode = EInterpolationMode::Lerp;
    float m_moveTime = 0, m_lastTime = 0, m_rate = 0;  // seconds in all, seconds passed, and their share
    std::function<void()> m_callback;
    bool m_isPlay = false;
};

}  // namespace Quelto::Vehicle
