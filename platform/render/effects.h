// Trails and particle systems.
#pragma once
#include "core/flag.h"
#include "render/render.h"

class TrailRenderer : public Renderer {
public:
    TrailRenderer();
    ~TrailRenderer() override;
    float seconds = 0.5f, startWidth = 1, endWidth = 0;
    Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 0};
    void Clear();
    Bounds WorldBounds() const override;
    FIELDS(seconds, startWidth, endWidth, startColor, endColor)
    void Paint(ShapePainter& painter) const override;
    void Update(float delta);  // called each frame
    struct Inner;
    std::unique_ptr<Inner> inner;

protected:
    void OnEnable() override;
};

struct Range {  // limits of a value that is chosen at random for each particle
    float from = 1, to = 1;
    FIELDS(from, to)
};
struct Burst {
    float time = 0;
    int count = 1, cycles = 1;
    float interval = 0.1f;
    FIELDS(time, count, cycles, interval)
};
class ParticleSystem : public Renderer {
public:
    ParticleSystem();
    ~ParticleSystem() override;
    float duration = 1, rate = 10;  // seconds; particles per second
    std::vector<Burst> bursts;
    bool isLooping = false, playOnShow = true, isWorldSpace = false;
    bool isStretched = false;                                // longer in the direction of movement
    Range lifetime, speed, size, angle{0, 360}, spin{0, 0};  // seconds, units/s, units, degrees, degrees/s
    float lifetimeFactor = 1;
    float radius = 0, spread = 0;  // radius of the source; degrees around forward, 180 for all directions
    Vector3 acceleration;
    float widest = 0.35f;                 // with a perspective camera: largest half width, as a share of the distance
    Curve sizeOverLife;                   // always 1 without keys
    Gradient colorOverLife;               // white without keys
    int sheetColumns = 1, sheetRows = 1;  // the texture is a grid of pictures, shown in order during a particle's life
    using WithChildren = Flag<struct WithChildrenTag>;
    static constexpr WithChildren ALONE = false;
    void Play(WithChildren withChildren = true);
    void Stop(WithChildren withChildren = true);  // existing particles live on
    void Clear(WithChildren withChildren = true);
    void Advance(float seconds, WithChildren withChildren = true);
    bool IsPlaying() const;
    float Time() const;  // seconds since it began to emit particles; only grows while IsPlaying()
    Bounds WorldBounds() const override;
    FIELDS(duration, rate, bursts, isLooping, playOnShow, isWorldSpace, isStretched, lifetime, speed, size, angle, spin,
           lifetimeFactor, radius, spread, acceleration, widest, sizeOverLife, colorOverLife, sheetColumns, sheetRows)
    void Paint(ShapePainter& painter) const override;
    void Update(float delta);  // called each frame
    struct Inner;
    std::unique_ptr<Inner> inner;

protected:
    void OnEnable() override;
    void OnDisable() override;
};
