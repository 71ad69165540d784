// Moves a vehicle to another place within a given time, optionally waits there, and then calls back.
//
//     m_moveLerp.Init().OldPos(from).NewPos(to).MoveTime(2).WaitTime(1).Play([] { … });
//     m_moveLerp.Update(1, position);  // each frame
#pragma once
#include <functional>

#include "core/maths.h"
#include "game/battle/vehicle/model/curves.h"

class MoveLerp : public Quelto::Vehicle::Curves {
public:
    enum class InterpolationMode { None, CURVE_MODES };

    MoveLerp& Init();  // resets positions and times, but not the curve and the callback
    MoveLerp& NewPos(Vector3 p) { return newPos = p, *this; }
    MoveLerp& OldPos(Vector3 p) { return oldPos = p, *this; }
    MoveLerp& MoveTime(float seconds) { return moveTime = seconds, *this; }
    MoveLerp& WaitTime(float seconds) { return waitTime = seconds, *this; }  // after the move
    MoveLerp& SetMode(InterpolationMode value) { return mode = value, *this; }

    void Play(std::function<void()> callback = {});
    void Stop();                             // doesn't call back; the position stays
    void Update(float speed, Vector3& pos);  // `speed` is unused
    bool IsPlay() const { return Abs(moveTime) > 0 || Abs(waitTime) > 0; }

    static Vector3 V3(InterpolationMode curve, Vector3 from, Vector3 to, float t);
    static float Float(InterpolationMode curve, float t) { return EvaluateCurve(int(curve), t); }
    static float None(float t, float start, float change) { return Linear(t, start, change); }
    static float Abs(float v) { return v < 0 ? -v : v; }

private:
    void Finish();
    InterpolationMode mode = InterpolationMode::None;
    float moveTime = 0, waitTime = 0;  // seconds to move, then to wait; reset to 0 at the end
    double lastTime = 0;
    float lastMoveSeconds = 0;  // duration of the move before the wait
    std::function<void()> m_callback;
    Vector3 newPos, oldPos;
    float rate = 0;
};
