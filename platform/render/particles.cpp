/*
 * Simulates particles and draws them as rectangles that face the camera or stretch along their
 * flight. A frame's update first emits particles for the time span that has passed, then advances
 * the clock and the remembered source position, and finally moves all particles and drops expired
 * ones. Births are placed at their exact times within the frame, so the result hardly depends on
 * the frame rate. Particles are stored in the object's space or in world space, and moving,
 * measuring and painting each have to respect that choice. Stopping ends only the emission, and
 * the system counts as playing until its last particle is gone.
 */
#include <algorithm>

#include "core/flag.h"
#include "render/strips.h"
#include "world/object.h"

COMPONENT(ParticleSystem, Renderer)

namespace {
// Uses its own generator, so that a game with a fixed random seed runs in the same way with and without effects.
std::uint32_t s_particleRandomState = 0x9E3779B9;
// A xorshift generator, shared by all particle systems. Its state must not be zero, as it would
// then stay zero; from any other state these steps never reach zero.
float RandomBetween(float from, float to) {
    s_particleRandomState ^= s_particleRandomState << 13;
    s_particleRandomState ^= s_particleRandomState >> 17;
    s_particleRandomState ^= s_particleRandomState << 5;
    // The upper 24 bits fit into a float exactly, which gives a factor from 0 to just below 1.
    return from + (to - from) * float(s_particleRandomState >> 8) / float(1 << 24);
}
float RandomBetween(const Range& range) { return RandomBetween(range.from, range.to); }

Vector3 RandomDirection(float spread) {  // up to `spread` degrees from z, evenly distributed
    // On a sphere, bands of equal height have equal area, so an evenly chosen z spreads directions
    // evenly. With a spread of 0, z is 1; with 180, it ranges from -1 to 1.
    float z = RandomBetween(std::cos(glm::radians(std::clamp(spread, 0.f, 180.f))), 1),
          angle = RandomBetween(0, 6.2831853f);
    // Rounding could make the difference slightly negative, and the root would then be NaN.
    float radius = std::sqrt(std::max(0.f, 1 - z * z));
    return {radius * std::cos(angle), radius * std::sin(angle), z};
}

struct Particle {
    Vector3 at, speed;  // in the object's space or, if isWorldSpace, in world space
    float age, lifetime, size, angle, spin;
};
constexpr size_t MAX_PARTICLES = 2000;
constexpr float TIME_TOLERANCE = 1e-5f;  // tolerance for rounding when frame times are added up
}  // namespace

struct ParticleSystem::Inner {
    std::vector<Particle> particles;
    double time = 0;
    bool isEmitting = false;
    float particleFraction = 0;  // how much of the next particle is already due, 0 to 1
    Vector3 source;              // position in the last frame
    LastFiniteValues lastFiniteValues;

    struct FrameSpan {  // the particle system's time before and after a frame
        double from, to;
    };
    void Update(ParticleSystem& system, float seconds);
    void Emit(const ParticleSystem& system, const FrameSpan& span, double birthTime);
    void EmitSteadily(const ParticleSystem& system, const FrameSpan& span);
    void EmitBursts(const ParticleSystem& system, const FrameSpan& span);
    // Particles from index `oldCount` on were emitted in the current frame.
    void Move(const ParticleSystem& system, size_t oldCount, float seconds);
};

ParticleSystem::ParticleSystem() : inner(std::make_unique<Inner>()) {}
// Defined here, where Inner is complete, since unique_ptr must be able to delete it.
ParticleSystem::~ParticleSystem() = default;

template <class F>
static void ForEachSystem(ParticleSystem& topSystem, ParticleSystem::WithChildren withChildren, F&& call) {
    // Without a host there are no children to visit, so the call reaches just this system.
    if (!withChildren || !topSystem.Host()) return call(topSystem);
    topSystem.Host()->VisitBelow(s_type<ParticleSystem>, HIDDEN_TOO,
                                 [&](Component* system) { call(static_cast<ParticleSystem&>(*system)); });
}

void ParticleSystem::Play(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& system) {
        // Hidden objects are visited too, so they are sorted out here. A system that is already
        // emitting continues and isn't restarted.
        if (system.inner->isEmitting || !system.Host() || !system.Host()->IsActive() || !system.IsEnabled()) return;
        system.inner->isEmitting = true;
        system.inner->time = system.inner->particleFraction = 0;
        // Otherwise the first particles would be spread along the path from wherever the source
        // was before.
        system.inner->source = system.Host()->Position();
    });
}
void ParticleSystem::Stop(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& system) { system.inner->isEmitting = false; });
}
void ParticleSystem::Clear(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& system) { system.inner->particles.clear(); });
}
void ParticleSystem::Advance(float seconds, WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [=](ParticleSystem& system) { system.Update(seconds); });
}
bool ParticleSystem::IsPlaying() const { return inner->isEmitting || !inner->particles.empty(); }
float ParticleSystem::Time() const { return float(inner->time); }

void ParticleSystem::OnEnable() {
    if (playOnShow) Play(ALONE);
}
void ParticleSystem::OnDisable() {
    Stop(ALONE);
    Clear(ALONE);
}

void ParticleSystem::Update(float delta) {
    // A negative or NaN step would spoil the clock and all positions for good.
    if (!IsPlaying() || !Host() || !std::isfinite(delta) || delta < 0) return;
    inner->lastFiniteValues.RestoreFinite(*this, duration, rate, lifetime.from, lifetime.to, speed.from, speed.to,
                                          size.from, size.to, angle.from, angle.to, spin.from, spin.to, lifetimeFactor,
                                          radius, spread, acceleration.x, acceleration.y, acceleration.z);
    inner->Update(*this, delta);
}

void ParticleSystem::Inner::Update(ParticleSystem& system, float seconds) {
    const size_t oldCount = particles.size();
    const FrameSpan span{time, time + seconds};
    if (isEmitting) {
        // Emission must come before `time` and `source` change, because Emit needs the source's
        // position at the beginning of the frame.
        EmitSteadily(system, span);
        EmitBursts(system, span);
    }
    time = span.to;
    // Sixty steps of 1/60 second can add up to slightly less than 1. The tolerance avoids an
    // additional frame of emission.
    if (!system.isLooping && time >= double(system.duration) - TIME_TOLERANCE) isEmitting = false;
    source = system.Host()->Position();
    Move(system, oldCount, seconds);
}

// -- emission
void ParticleSystem::Inner::Emit(const ParticleSystem& system, const FrameSpan& span, double birthTime) {
    if (particles.size() >= MAX_PARTICLES) return;
    Particle particle{};
    // The age at the end of the frame: a particle born 0.01 seconds before the end is already 0.01
    // seconds old.
    particle.age = float(span.to - birthTime);
    // Must stay above zero, since Paint divides by it.
    particle.lifetime = std::max(RandomBetween(system.lifetime) * system.lifetimeFactor, TIME_TOLERANCE);
    particle.size = RandomBetween(system.size);
    particle.angle = RandomBetween(system.angle);
    particle.spin = RandomBetween(system.spin);
    particle.speed = RandomDirection(system.spread) * RandomBetween(system.speed);
    // The cube root fills the ball evenly. Half the radius encloses an eighth of the volume, so a
    // random 0.125 gives 0.5.
    if (system.radius > 0) particle.at = RandomDirection(180) * system.radius * std::cbrt(RandomBetween(0, 1));
    if (system.isWorldSpace) {
        const Object& host = *system.Host();
        const float scale = MeanScale(host);
        // Distributes new particles along the path that the source has moved in this frame.
        const float fraction = span.to > span.from ? float((birthTime - span.from) / (span.to - span.from)) : 1;
        particle.at = Lerp(source, host.Position(), fraction) + host.Rotation() * particle.at * scale;
        particle.speed = host.Rotation() * particle.speed * scale;
    }
    particles.push_back(particle);
}

void ParticleSystem::Inner::EmitSteadily(const ParticleSystem& system, const FrameSpan& span) {
    // Without looping, emission ends within the frame in which the duration runs out.
    const double end = system.isLooping ? span.to : std::min(span.to, double(system.duration));
    if (system.rate <= 0 || end <= span.from) return;
    // With a fraction of 0.5, a rate of 20 and 0.1 seconds, 2.5 particles are due. Two are
    // emitted, 0.025 and 0.075 seconds into the frame, and 0.5 is carried over.
    const float dueCount = particleFraction + float(end - span.from) * system.rate;
    const int count = int(std::min(dueCount + TIME_TOLERANCE, float(MAX_PARTICLES)));
    for (int i = 0; i < count; ++i)
        Emit(system, span, span.from + (double(i) + 1 - double(particleFraction)) / double(system.rate));
    // The tolerance above can round 0.999995 up to one particle, which would leave a negative
    // rest.
    particleFraction = std::max(0.f, dueCount - float(count));
}

void ParticleSystem::Inner::EmitBursts(const ParticleSystem& system, const FrameSpan& span) {
    const double period = system.isLooping && system.duration > 0 ? double(system.duration) : 0;  // 0: no repetition
    auto emitAt = [&](double at, int count) {
        // The end belongs to the next frame, so a burst exactly between two frames happens once.
        if (at < span.from || at >= span.to) return;
        for (int i = 0; i < std::min(count, int(MAX_PARTICLES)); ++i) Emit(system, span, at);
    };
    for (const Burst& burst : system.bursts)
        for (int cycle = 0; cycle < std::min(burst.cycles, int(MAX_PARTICLES)); ++cycle) {
            double start = double(burst.time) + cycle * double(burst.interval);
            if (period <= 0) {
                if (start <= double(system.duration)) emitAt(start, burst.count);
                continue;
            }
            // Cycles that would begin at or after the end of the loop are dropped, not carried
            // into the next one.
            if (start >= period) break;
            // With a period of 2, a start of 0.5 and a frame from 4.4, 1.95 is rounded up to 2 and
            // the start becomes 4.5.
            start += std::ceil((span.from - start) / period) * period;  // the first repetition in or after this frame
            // A frame longer than the period gets several repetitions.
            for (; start < span.to; start += period) emitAt(start, burst.count);
        }
}

// -- movement and drawing
void ParticleSystem::Inner::Move(const ParticleSystem& system, size_t oldCount, float seconds) {
    // The acceleration's direction is in world space, also for particles in the object's space.
    const Vector3 acceleration = system.isWorldSpace ? system.acceleration * MeanScale(*system.Host())
                                                     : glm::conjugate(system.Host()->Rotation()) * system.acceleration;
    // Surviving particles move forward over the expired ones, which keeps their order and needs no
    // second list.
    size_t count = 0;
    for (size_t i = 0; i < particles.size(); ++i) {
        Particle& particle = particles[i];
        const bool isNew = i >= oldCount;  // emitted during this frame, so it has only moved for as long as its age
        const float moveSeconds = isNew ? particle.age : seconds;
        if (!isNew) particle.age += seconds;
        // Also drops new particles whose lifetime ended within the frame. For the others, age
        // divided by lifetime stays below 1 in Paint.
        if (particle.age >= particle.lifetime - TIME_TOLERANCE) continue;
        // Exact for a constant acceleration, whatever the frame length. From rest with an
        // acceleration of 1, one step of 2 seconds covers 2 units, and two steps of 1 second cover
        // 0.5 + 1.5. This needs the old speed, so the speed changes afterwards.
        particle.at += particle.speed * moveSeconds + acceleration * (moveSeconds * moveSeconds / 2);
        particle.speed += acceleration * moveSeconds;
        particle.angle += particle.spin * moveSeconds;
        particles[count++] = particle;
    }
    particles.resize(count);
}

Bounds ParticleSystem::WorldBounds() const {
    if (inner->particles.empty() || !Host()) return Renderer::WorldBounds();
    float scale = MeanScale(*Host()), maxSize = 0;
    // Starts inside out, so that the first particle sets both corners.
    Vector3 low(1e30f), high(-1e30f);
    for (const Particle& particle : inner->particles) {
        Vector3 at = isWorldSpace ? particle.at : Host()->ToWorld(particle.at);
        low = min(low, at);
        high = max(high, at);
        maxSize = std::max(maxSize, std::abs(particle.size));
    }
    // Adds the largest size once per axis, which is half of it on each side.
    return {(low + high) * 0.5f, high - low + maxSize * scale};
}

void ParticleSystem::Paint(ShapePainter& painter) const {
    if (inner->particles.empty()) return;
    // All these vertices must be filled in before another strip is added, since the pointer would
    // then be outdated.
    StripVertex* corners = painter.AddStrip(*this, int(inner->particles.size()));
    const Matrix4& matrix = Host()->Matrix();
    Quaternion rotation = Host()->Rotation();
    float scale = MeanScale(*Host());
    int columns = std::max(sheetColumns, 1), rows = std::max(sheetRows, 1);
    for (const Particle& particle : inner->particles) {
        float t = particle.age / particle.lifetime;
        Vector3 at = isWorldSpace ? particle.at : Vector3(matrix * Vector4(particle.at, 1));
        float halfSize = particle.size * scale / 2 * (sizeOverLife.keys.empty() ? 1 : sizeOverLife.At(t));
        // Keeps particles near the eye from covering the picture. If `widest` is 0.5, a particle 2
        // units away has a half size of at most 1.
        if (!painter.view.isOrthographic) halfSize = std::min(halfSize, length(painter.view.eye - at) * widest);
        auto tint = PackColor(colorOverLife.keys.empty() ? Color{} : colorOverLife.At(t));
        Vector3 x, y;  // from the particle's centre to its right and upper edge
        if (isStretched) {
            Vector3 velocity = isWorldSpace ? particle.speed : rotation * particle.speed * scale;
            Vector3 direction = Normalized(velocity);
            // The cross product is at right angles to both the flight and the line of sight, so
            // the rectangle turns around its flight axis toward the eye.
            x = Normalized(cross(painter.view.TowardEye(at), direction)) * halfSize;
            // Fast particles become longer: a speed of 10 adds 0.3 at each end.
            y = direction * (halfSize + length(velocity) * 0.03f);
        } else {
            float radians = glm::radians(particle.angle);
            // Turns both edges within the picture plane. At 90 degrees, x points up and y points
            // left.
            x = (painter.view.right * std::cos(radians) + painter.view.up * std::sin(radians)) * halfSize;
            y = (painter.view.up * std::cos(radians) - painter.view.right * std::sin(radians)) * halfSize;
        }
        // With 4 columns and 2 rows, t = 0.6 gives cell 4, the first one in the second row. The
        // limit keeps the index on the sheet even if t reaches 1.
        int index = std::min(int(t * float(columns * rows)), columns * rows - 1);
        Vector2 cellSize(1.f / float(columns), 1.f / float(rows));
        // The cell's lower left corner, with v growing upward. Cell 4 of that sheet begins at (0,
        // 0).
        Vector2 uv(float(index % columns) * cellSize.x,
                   1 - float(index / columns + 1) * cellSize.y);  // the top row is first
        corners[0] = {at - x - y, uv, tint};
        corners[1] = {at + x - y, {uv.x + cellSize.x, uv.y}, tint};
        corners[2] = {at + x + y, uv + cellSize, tint};
        corners[3] = {at - x + y, {uv.x, uv.y + cellSize.y}, tint};
        corners += 4;
    }
}
