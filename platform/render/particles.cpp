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
constexpr size_t s_most = 2000;
constexpr float s_tiny = 1e-5f;  // so many frames make a second, whatever their sum
}  // namespace

struct ParticleSystem::Inner {
    std::vector<Particle> all;
    double time = 0;
    bool isEmitting = false;
    float owed = 0;  // the part of a particle that is due
    Vector3 place;   // where the last frame left the source
    GoodNumbers good;

    void Emit(const ParticleSystem& of, float age, float share);
    void Move(ParticleSystem& of, float seconds);
};

ParticleSystem::ParticleSystem() : inner(std::make_unique<Inner>()) {}
ParticleSystem::~ParticleSystem() = default;

template <class F>
static void WithChildren(ParticleSystem& one, bool withChildren, F&& call) {
    if (!withChildren || !one.Host()) return call(one);
    one.Host()->VisitBelow(s_type<ParticleSystem>, true,
                           [&](Component* each) { call(static_cast<ParticleSystem&>(*each)); });
}

void ParticleSystem::Play(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& one) {
        if (one.inner->isEmitting || !one.Host() || !one.Host()->IsActive() || !one.IsEnabled()) return;
        one.inner->isEmitting = true;
        one.inner->time = one.inner->owed = 0;
        one.inner->place = one.Host()->Position();
    });
}
void ParticleSystem::Stop(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& one) { one.inner->isEmitting = false; });
}
void ParticleSystem::Clear(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& one) { one.inner->all.clear(); });
}
void ParticleSystem::Advance(float seconds, bool withChildren) {
    WithChildren(*this, withChildren, [=](ParticleSystem& one) { one.Follow(seconds); });
}
bool ParticleSystem::IsPlaying() const { return inner->isEmitting || !inner->all.empty(); }
float ParticleSystem::Time() const { return float(inner->time); }

void ParticleSystem::OnEnable() {
    if (playOnShow) Play(false);
}
void ParticleSystem::OnDisable() {
    Stop(false);
    Clear(false);
}

void ParticleSystem::Follow(float delta) {
    if (!IsPlaying() || !Host() || !std::isfinite(delta) || delta < 0) return;
    inner->good.Keep(*this, duration, rate, lifetime.from, lifetime.to, speed.from, speed.to, size.from, size.to,
                     angle.from, angle.to, spin.from, spin.to, lifetimeFactor, radius, spread, acceleration.x,
                     acceleration.y, acceleration.z);
    inner->Move(*this, delta);
}

// `share`: how far the source had come on this frame's way when the particle left it.
void ParticleSystem::Inner::Emit(const ParticleSystem& of, float age, float share) {
    if (all.size() >= s_most) return;
    Particle one{};
    one.age = age;
    one.life = std::max(Draw(of.lifetime) * of.lifetimeFactor, s_tiny);
    one.size = Draw(of.size);
    one.angle = Draw(of.angle);
    one.spin = Draw(of.spin);
    one.speed = Within(of.spread) * Draw(of.speed);
    if (of.radius > 0) one.at = Within(180) * of.radius * std::cbrt(Draw(0, 1));
    if (of.isWorldSpace) {
        const Object& source = *of.Host();
        float scale = MeanScale(source);
        one.at = Lerp(place, source.Position(), share) + source.Rotation() * one.at * scale;
        one.speed = source.Rotation() * one.speed * scale;
    }
    all.push_back(one);
}

void ParticleSystem::Inner::Move(ParticleSystem& of, float seconds) {
    const size_t old = all.size();
    double from = time, to = time + seconds, end = of.isLooping ? to : std::min(to, double(of.duration));
    if (isEmitting) {
        auto emit = [&](double at) { Emit(of, float(to - at), seconds > 0 ? float((at - from) / seconds) : 1); };
        if (of.rate > 0 && end > from) {
            float due = owed + float(end - from) * of.rate;
            int count = int(std::min(due + s_tiny, float(s_most)));
            for (int i = 0; i < count; ++i) emit(from + (double(i) + 1 - double(owed)) / double(of.rate));
            owed = std::max(0.f, due - float(count));
        }
        double round = of.isLooping && of.duration > 0 ? double(of.duration) : 0;
        for (const Burst& burst : of.bursts)
            for (int cycle = 0; cycle < std::min(burst.cycles, int(s_most)); ++cycle) {
                double at = double(burst.time) + cycle * double(burst.interval);
                if (round > 0) {
                    if (at >= round) break;
                    at += std::ceil((from - at) / round) * round;  // the first one from now on
                }
                for (; at < to && (round > 0 || at <= double(of.duration)); at += round) {
                    if (at >= from)
                        for (int i = 0; i < std::min(burst.count, int(s_most)); ++i) emit(at);
                    if (round <= 0) break;
                }
            }
    }
    time = to;
    if (!of.isLooping && to >= double(of.duration) - s_tiny) isEmitting = false;
    place = of.Host()->Position();

    // Its direction is the world's; in the object's space it is seen turned.
    Vector3 pull = of.isWorldSpace ? of.acceleration * MeanScale(*of.Host())
                                   : glm::conjugate(of.Host()->Rotation()) * of.acceleration;
    size_t kept = 0;
    for (Particle& one : all) {
        // A new one has its age already and moves on by that.
        bool isNew = &one - all.data() >= std::ptrdiff_t(old);
        float step = isNew ? one.age : seconds;
        if (!isNew) one.age += seconds;
        if (one.age >= one.life - s_tiny) continue;
        one.at += one.speed * step + pull * (step * step / 2);
        one.speed += pull * step;
        one.angle += one.spin * step;
        all[kept++] = one;
    }
    all.resize(kept);
}

Bounds ParticleSystem::WorldBounds() const {
    if (inner->all.empty() || !Host()) return Renderer::WorldBounds();
    float scale = MeanScale(*Host()), most = 0;
    Vector3 low(1e30f), high(-1e30f);
    for (const Particle& one : inner->all) {
        Vector3 at = isWorldSpace ? one.at : Host()->ToWorld(one.at);
        low = min(low, at);
        high = max(high, at);
        most = std::max(most, std::abs(one.size));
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
    for (const Particle& one : inner->all) {
        float t = one.age / one.life;
        Vector3 at = isWorldSpace ? one.at : Vector3(matrix * Vector4(one.at, 1));
        float half = one.size * scale / 2 * (sizeOverLife.keys.empty() ? 1 : sizeOverLife.At(t));
        if (!painter.view.isParallel) half = std::min(half, length(painter.view.eye - at) * widest);
        auto tint = Packed(colorOverLife.keys.empty() ? Color{} : colorOverLife.At(t));
        Vector3 x, y;  // half the picture's width and height
        if (isStretched) {
            Vector3 flight = isWorldSpace ? one.speed : turned * one.speed * scale;
            Vector3 along = Normalized(flight);
            x = Normalized(cross(painter.view.TowardEye(at), along)) * half;
            y = along * (half + length(flight) * 0.03f);
        } else {
            float turn = glm::radians(one.angle);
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
