// Movement by code: tweens that last a given time, and springs that slow down near their target.
#pragma once
#include "ui/widget.h"

class Tween : public Component {  // enabling starts it from `from`; at its end it disables itself
public:
    enum class What { Position, WorldPosition, Rotation, Tint };
    enum class Style { Once, Loop, PingPong };
    What what = What::Position;
    Vector3 from, to;        // rotations are Euler angles
    Color tintFrom, tintTo;  // used by What::Tint
    float seconds = 1, delay = 0;
    Style style = Style::Once;
    Curve curve;  // progress over time: runs from 0 to 1, may overshoot; without keys: linear
    Event<> OnFinished;
    FIELDS(what, from, to, tintFrom, tintTo, seconds, delay, style, curve, OnFinished)
    SETTER(From, from)
    SETTER(To, to)
    SETTER(Delay, delay)

protected:
    void OnEnable() override;
    void OnFrame() override;

private:
    void WriteValue(float timeShare);
    double m_start = 0;
};
NAMES(Tween::What, Position, WorldPosition, Rotation, Tint)
NAMES(Tween::Style, Once, Loop, PingPong)

class Spring : public Component {  // moves in real time, at the layout stage
public:
    Vector3 target;  // local position
    float strength = 10;
    Event<> OnFinished;
    FIELDS(target, strength, OnFinished)
    void Advance(float seconds);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// An object has one tween of each kind and one spring: a new one replaces the old, whose OnFinished is not raised.
Ref<Tween> TweenTo(Ref<Object> object, float seconds, Vector3 target, Tween::What what = Tween::What::Position);
Ref<Tween> TintTo(Ref<Object> object, float seconds, Color tint);
Ref<Spring> SpringTo(Ref<Object> object, Vector3 localPosition, float strength);
void StopSpring(Ref<Object> object);
