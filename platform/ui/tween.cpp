/*
 * Animates objects in two ways. A Tween leads a position, rotation or tint from one value to
 * another in a given time, while a Spring draws the local position towards a target, quickly at
 * first and then more slowly. Starting one through the functions here replaces the object's
 * earlier animation of that kind, so two don't write the same value. Both disable themselves on
 * arrival and then raise OnFinished.
 */
#include "ui/tween.h"

#include <algorithm>

#include "ui/inner.h"
#include "ui/scroll_view.h"

COMPONENT(Tween, Component)
COMPONENT(Spring, Component)

// -- tweens
void Tween::OnEnable() {
    m_start = WorldClock().now;
    // Writing the untouched defaults would put a zero value into the object before the tween is
    // set up.
    bool isJustAdded = from == to && tintFrom == tintTo && from == Vector3(0);  // its fields will be set later
    if (!isJustAdded) WriteValue(0);
}

void Tween::WriteValue(float timeShare) {
    float progress = curve.keys.empty() ? timeShare : curve.At(timeShare);
    // The progress isn't limited here: a curve value of 1.1 leads a tenth of the way past the
    // target.
    Vector3 value = from + (to - from) * progress;
    switch (what) {
        case What::Position: return Host()->SetLocalPosition(value);
        case What::WorldPosition: return Host()->SetPosition(value);
        case What::Rotation: return Host()->SetLocalAngles(value);
        case What::Tint: break;
    }
    auto mix = [&](float a, float b) { return a + (b - a) * progress; };
    if (Ref<Widget> widget = Host()->Get<Widget>())
        widget->SetTint({mix(tintFrom.r, tintTo.r), mix(tintFrom.g, tintTo.g), mix(tintFrom.b, tintTo.b),
                         mix(tintFrom.a, tintTo.a)});
}

void Tween::OnFrame() {
    double time = WorldClock().now - m_start - delay;
    if (time < 0) return;
    // A duration of zero counts as finished, so a tween that runs once jumps to its end.
    double progress = seconds > 0 ? time / seconds : 1;
    // The small tolerance accepts a quotient that rounding left just below 1. The end value is
    // then written exactly.
    if (style == Style::Once && progress >= 1 - 1e-6) {
        WriteValue(1);
        // Disabled before OnFinished, so a handler that enables the tween again isn't overruled.
        SetEnabled(false);
        OnFinished();
        return;
    }
    double finishedRuns = std::floor(progress);
    float runProgress = float(progress - finishedRuns);
    // A progress of 1.25 means one finished run and 0.25 of the next. PingPong runs odd ones
    // backwards and writes 0.75, other styles write 0.25.
    WriteValue(style == Style::PingPong && std::fmod(finishedRuns, 2) == 1 ? 1 - runProgress : runProgress);
}

static Ref<Tween> MakeTween(const Ref<Object>& object, Tween::What what, float seconds) {
    for (const Ref<Component>& component : object->Components())
        if (Ref<Tween> oldTween = component.As<Tween>(); oldTween && oldTween->what == what) oldTween->Destroy();
    Ref<Tween> tween = object->Add<Tween>();
    // Stays disabled until the caller has set both ends, because OnEnable takes the start time and
    // writes the first value.
    tween->SetEnabled(false);
    tween->what = what;
    tween->seconds = seconds;
    return tween;
}

Ref<Tween> TweenTo(Ref<Object> object, float seconds, Vector3 target, Tween::What what) {
    if (!object) return {};
    if (what == Tween::What::Tint) {
        Ref<Widget> widget = object->Get<Widget>();
        // The target has no alpha, so the widget's present one is kept.
        return TintTo(object, seconds, {target.x, target.y, target.z, widget ? widget->tint.a : 1});
    }
    Ref<Tween> tween = MakeTween(object, what, seconds);
    // Starts from the present value, so replacing a tween halfway causes no jump.
    tween->from = what == Tween::What::Position        ? object->LocalPosition()
                  : what == Tween::What::WorldPosition ? object->Position()
                                                       : object->LocalAngles();
    tween->to = target;
    tween->SetEnabled(true);
    return tween;
}

Ref<Tween> TintTo(Ref<Object> object, float seconds, Color tint) {
    if (!object) return {};
    Ref<Tween> tween = MakeTween(object, Tween::What::Tint, seconds);
    if (Ref<Widget> widget = object->Get<Widget>()) tween->tintFrom = widget->tint;
    tween->tintTo = tint;
    tween->SetEnabled(true);
    return tween;
}

// -- springs
void Spring::OnEnable() { InterfaceState::Get()->springs.emplace_back(this); }
void Spring::OnDisable() { std::erase(InterfaceState::Get()->springs, Ref<Spring>(this)); }

void Spring::Advance(float seconds) {
    if (!IsEnabled()) return;
    Vector3 position = Host()->LocalPosition(), offset = position - target;
    // The factor is what remains of the offset after one millisecond, which makes the motion
    // independent of the frame rate. Strength 10 keeps 0.99, so after 0.1 s about 0.37 of the
    // offset is left. From 1000 on, nothing remains.
    offset *= std::pow(std::clamp(1 - strength / 1000, 0.f, 1.f), 1000 * seconds);
    // The offset shrinks by a share and might not reach zero, so the last half unit is skipped.
    bool hasArrived = length(offset) < 0.5f;
    Vector3 newPosition = hasArrived ? target : target + offset;
    Ref<ScrollView> view = Host()->Get<ScrollView>();
    if (view)
        view->MoveTo(Vector2(newPosition));
    else
        Host()->SetLocalPosition(newPosition);
    if (view) view->OnMomentumMove();
    if (!hasArrived) return;
    // Comes before the callbacks, so they can enable the spring again with a new target.
    SetEnabled(false);
    if (view) view->OnStoppedMoving();
    OnFinished();
}

Ref<Spring> SpringTo(Ref<Object> object, Vector3 localPosition, float strength) {
    if (!object) return {};
    StopSpring(object);
    // Unlike a tween, a spring writes nothing in OnEnable, so its fields can be set afterwards.
    Ref<Spring> spring = object->Add<Spring>();
    spring->target = localPosition;
    spring->strength = strength;
    return spring;
}

void StopSpring(Ref<Object> object) {
    if (!object) return;
    if (Ref<Spring> oldSpring = object->Get<Spring>()) oldSpring->Destroy();
}
