#include <algorithm>

#include "core/flag.h"
#include "render/strips.h"
#include "world/object.h"

COMPONENT(ParticleSystem, Renderer)

namespace {
// Its own generator, so that a seeded game draws the same numbers with and without effects.
std::uint32_t s_seed = 0x9E3779B9;
float Draw(float from, float to) {
    s_seed ^= s_seed << 13;
    s_seed ^= s_seed >> 17;
    s_seed ^= s_seed << 5;
    return from + (to - from) * float(s_seed >> 8) / float(1 << 24);
}
float Draw(const Range& range) { return Draw(range.from, range.to); }

Vector3 Within(float spread) {  // a direction at most so many degrees from z, evenly spread
    float z = Draw(std::cos(glm::radians(std::clamp(spread, 0.f, 180.f))), 1), turn = Draw(0, 6.2831853f);
    float across = std::sqrt(std::max(0.f, 1 - z * z));
    return {across * std::cos(turn), across * std::sin(turn), z};
}

struct Particle {
    Vector3 at, speed;  // in the object's space, or the world's
    float age, life, size, angle, spin;
};
constexpr size_t MOST = 2000;
constexpr float TINY = 1e-5f;  // tolerance for rounding when frame times are added up
}  // namespace

struct ParticleSystem::Inner {
    std::vector<Particle> all;
    double time = 0;
    bool isEmitting = false;
    float owed = 0;  // the part of a particle that is due
    Vector3 source;  // where the last frame left it
    GoodNumbers good;

    struct Span {  // of the system's time: one frame
        double from, to;
    };
    void Follow(ParticleSystem& of, float seconds);
    void Emit(const ParticleSystem& of, const Span& span, double at);
    void EmitSteadily(const ParticleSystem& of, const Span& span);
    void EmitBursts(const ParticleSystem& of, const Span& span);
    void Move(const ParticleSystem& of, size_t oldCount, float seconds);
};

ParticleSystem::ParticleSystem() : inner(std::make_unique<Inner>()) {}
ParticleSystem::~ParticleSystem() = default;

template <class F>
static void ForEachSystem(ParticleSystem& one, ParticleSystem::WithChildren withChildren, F&& call) {
    if (!withChildren || !one.Host()) return call(one);
    one.Host()->VisitBelow(s_type<ParticleSystem>, HIDDEN_TOO,
                           [&](Component* each) { call(static_cast<ParticleSystem&>(*each)); });
}

void ParticleSystem::Play(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& one) {
        if (one.inner->isEmitting || !one.Host() || !one.Host()->IsActive() || !one.IsEnabled()) return;
        one.inner->isEmitting = true;
        one.inner->time = one.inner->owed = 0;
        one.inner->source = one.Host()->Position();
    });
}
void ParticleSystem::Stop(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& one) { one.inner->isEmitting = false; });
}
void ParticleSystem::Clear(WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [](ParticleSystem& one) { one.inner->all.clear(); });
}
void ParticleSystem::Advance(float seconds, WithChildren withChildren) {
    ForEachSystem(*this, withChildren, [=](ParticleSystem& one) { one.Follow(seconds); });
}
bool ParticleSystem::IsPlaying() const { return inner->isEmitting || !inner->all.empty(); }
float ParticleSystem::Time() const { return float(inner->time); }

void ParticleSystem::OnEnable() {
    if (playOnShow) Play(ALONE);
}
void ParticleSystem::OnDisable() {
    Stop(ALONE);
    Clear(ALONE);
}

void ParticleSystem::Follow(float delta) {
    if (!IsPlaying() || !Host() || !std::isfinite(delta) || delta < 0) return;
    inner->good.Keep(*this, duration, rate, lifetime.from, lifetime.to, speed.from, speed.to, size.from, size.to,
                     angle.from, angle.to, spin.from, spin.to, lifetimeFactor, radius, spread, acceleration.x,
                     acceleration.y, acceleration.z);
    inner->Follow(*this, delta);
}

void ParticleSystem::Inner::Follow(ParticleSystem& of, float seconds) {
    const size_t oldCount = all.size();
    const Span span{time, time + seconds};
    if (isEmitting) {
        EmitSteadily(of, span);
        EmitBursts(of, span);
    }
    time = span.to;
    if (!of.isLooping && time >= double(of.duration) - TINY) isEmitting = false;
    source = of.Host()->Position();
    Move(of, oldCount, seconds);
}

// -- new ones
void ParticleSystem::Inner::Emit(const ParticleSystem& of, const Span& span, double at) {
    if (all.size() >= MOST) return;
    Particle made{};
    made.age = float(span.to - at);
    made.life = std::max(Draw(of.lifetime) * of.lifetimeFactor, TINY);
    made.size = Draw(of.size);
    made.angle = Draw(of.angle);
    made.spin = Draw(of.spin);
    made.speed = Within(of.spread) * Draw(of.speed);
    if (of.radius > 0) made.at = Within(180) * of.radius * std::cbrt(Draw(0, 1));
    if (of.isWorldSpace) {
        const Object& host = *of.Host();
        const float scale = MeanScale(host);
        // It left the source on this frame's way.
        const float share = span.to > span.from ? float((at - span.from) / (span.to - span.from)) : 1;
        made.at = Lerp(source, host.Position(), share) + host.Rotation() * made.at * scale;
        made.speed = host.Rotation() * made.speed * scale;
    }
    all.push_back(made);
}

void ParticleSystem::Inner::EmitSteadily(const ParticleSystem& of, const Span& span) {
    const double end = of.isLooping ? span.to : std::min(span.to, double(of.duration));
    if (of.rate <= 0 || end <= span.from) return;
    const float due = owed + float(end - span.from) * of.rate;
    const int count = int(std::min(due + TINY, float(MOST)));
    for (int i = 0; i < count; ++i) Emit(of, span, span.from + (double(i) + 1 - double(owed)) / double(of.rate));
    owed = std::max(0.f, due - float(count));
}

void ParticleSystem::Inner::EmitBursts(const ParticleSystem& of, const Span& span) {
    const double round = of.isLooping && of.duration > 0 ? double(of.duration) : 0;  // 0: each comes once
    auto emitAt = [&](double at, int count) {
        if (at < span.from || at >= span.to) return;
        for (int i = 0; i < std::min(count, int(MOST)); ++i) Emit(of, span, at);
    };
    for (const Burst& burst : of.bursts)
        for (int cycle = 0; cycle < std::min(burst.cycles, int(MOST)); ++cycle) {
            double at = double(burst.time) + cycle * double(burst.interval);
            if (round <= 0) {
                if (at <= double(of.duration)) emitAt(at, burst.count);
                continue;
            }
            if (at >= round) break;
            at += std::ceil((span.from - at) / round) * round;  // the first one from now on
            for (; at < span.to; at += round) emitAt(at, burst.count);
        }
}

// -- all of them
void ParticleSystem::Inner::Move(const ParticleSystem& of, size_t oldCount, float seconds) {
    // The pull's direction is the world's; in the object's space it is seen turned.
    const Vector3 pull = of.isWorldSpace ? of.acceleration * MeanScale(*of.Host())
                                         : glm::conjugate(of.Host()->Rotation()) * of.acceleration;
    size_t kept = 0;
    for (size_t i = 0; i < all.size(); ++i) {
        Particle& particle = all[i];
        const bool isNew = i >= oldCount;  // it has its age already, and moves on by that
        const float step = isNew ? particle.age : seconds;
        if (!isNew) particle.age += seconds;
        if (particle.age >= particle.life - TINY) continue;
        particle.at += particle.speed * step + pull * (step * step / 2);
        particle.speed += pull * step;
        particle.angle += particle.spin * step;
        all[kept++] = particle;
    }
    all.resize(kept);
}

Bounds ParticleSystem::WorldBounds() const {
    if (inner->all.empty() || !Host()) return Renderer::WorldBounds();
    float scale = MeanScale(*Host()), most = 0;
    Vector3 low(1e30f), high(-1e30f);
    for (const Particle& particle : inner->all) {
        Vector3 at = isWorldSpace ? particle.at : Host()->ToWorld(particle.at);
        low = min(low, at);
        high = max(high, at);
        most = std::max(most, std::abs(particle.size));
    }
    return {(low + high) * 0.5f, high - low + most * scale};
}

void ParticleSystem::Paint(ShapePainter& painter) const {
    if (inner->all.empty()) return;
    StripVertex* to = painter.Strip(*this, int(inner->all.size()));
    const Matrix4& matrix = Host()->Matrix();
    Quaternion turned = Host()->Rotation();
    float scale = MeanScale(*Host());
    int columns = std::max(sheetColumns, 1), rows = std::max(sheetRows, 1);
    for (const Particle& particle : inner->all) {
        float t = particle.age / particle.life;
        Vector3 at = isWorldSpace ? particle.at : Vector3(matrix * Vector4(particle.at, 1));
        float half = particle.size * scale / 2 * (sizeOverLife.keys.empty() ? 1 : sizeOverLife.At(t));
        if (!painter.view.isParallel) half = std::min(half, length(painter.view.eye - at) * widest);
        auto tint = Packed(colorOverLife.keys.empty() ? Color{} : colorOverLife.At(t));
        Vector3 x, y;  // half the picture's width and height
        if (isStretched) {
            Vector3 flight = isWorldSpace ? particle.speed : turned * particle.speed * scale;
            Vector3 along = Normalized(flight);
            x = Normalized(cross(painter.view.TowardEye(at), along)) * half;
            y = along * (half + length(flight) * 0.03f);
        } else {
            float turn = glm::radians(particle.angle);
            x = (painter.view.right * std::cos(turn) + painter.view.up * std::sin(turn)) * half;
            y = (painter.view.up * std::cos(turn) - painter.view.right * std::sin(turn)) * half;
        }
        int picture = std::min(int(t * float(columns * rows)), columns * rows - 1);
        Vector2 part(1.f / float(columns), 1.f / float(rows));
        Vector2 uv(float(picture % columns) * part.x, 1 - float(picture / columns + 1) * part.y);  // from the top
        to[0] = {at - x - y, uv, tint};
        to[1] = {at + x - y, {uv.x + part.x, uv.y}, tint};
        to[2] = {at + x + y, uv + part, tint};
        to[3] = {at - x + y, {uv.x, uv.y + part.y}, tint};
        to += 4;
    }
}
