/*
 * Builds camera-facing ribbons for lines and trails. Both Paint methods fill a static list with
 * world-space points, widths and colours, and PaintRibbon turns it into quads in memory from the
 * painter. A trail gathers its points in Update, which ages them and appends the object's
 * position, so they are stored from oldest to newest, and Paint reads them backwards. As later
 * calls reuse the static lists, Paint must not run on two threads at once.
 */
#include "render/strips.h"

#include <algorithm>

#include "world/object.h"
#include "world/world.h"

COMPONENT(TrailRenderer, Renderer)

float MeanScale(const Object& object) {
    // Absolute values keep mirrored axes from cancelling the others: a scale of (-1, 1, 3) gives
    // 5/3, not 1.
    Vector3 scale = abs(object.WorldScale());
    return (scale.x + scale.y + scale.z) / 3;
}

// Draws a ribbon that faces the camera. Neighbouring segments share vertices, so that bends have no gaps.
void PaintRibbon(ShapePainter& painter, const Renderer& renderer, std::span<const RibbonPoint> points) {
    if (points.size() < 2) return;
    StripVertex* corners = painter.AddStrip(renderer, int(points.size()) - 1);
    Vector3 sideDirection(0);
    for (size_t i = 0; i < points.size(); ++i) {
        const RibbonPoint& point = points[i];
        Vector3 direction = points[std::min(i + 1, points.size() - 1)].at - points[i ? i - 1 : 0].at;
        Vector3 perpendicular = cross(direction, painter.view.TowardEye(point.at));
        // The product is zero where neighbours coincide or the ribbon runs straight towards the
        // eye. The previous side direction then stays, as a zero vector can't be normalized.
        if (dot(perpendicular, perpendicular) > 0) sideDirection = normalize(perpendicular);
        float u = float(i) / float(points.size() - 1);
        auto tint = PackColor(point.color);
        StripVertex low{point.at - sideDirection * (point.width / 2), {u, 0}, tint};
        StripVertex high{point.at + sideDirection * (point.width / 2), {u, 1}, tint};
        // A segment has four vertices: 0 and 3 at its start, 1 and 2 at its end. With three
        // points, the middle one writes 1 and 2, moves on by four and writes 4 and 7 of the whole
        // strip.
        if (i) corners[1] = low, corners[2] = high, corners += 4;
        if (i + 1 < points.size()) corners[0] = low, corners[3] = high;
    }
}

void LineRenderer::Paint(ShapePainter& painter) const {
    static std::vector<RibbonPoint> s_points;
    s_points.clear();
    float scale = isWorldSpace ? 1 : MeanScale(*Host());
    const Vector2 widths = FiniteWidths();
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3 at = isWorldSpace ? points[i] : Host()->ToWorld(points[i]);
        float t = points.size() > 1 ? float(i) / float(points.size() - 1) : 0;
        if (IsFinite(at))
            s_points.push_back({at, Lerp(widths.x, widths.y, t) * scale, Lerp(startColor, endColor, t)});
        else
            ReportNotFinite(*this, m_isBadValueLogged);
    }
    PaintRibbon(painter, *this, s_points);
}

// -- trails
struct TrailRenderer::Inner {
    struct Point {
        Vector3 at;
        float age;
    };
    std::vector<Point> points;  // the last one is the object's position
    LastFiniteValues lastFiniteValues;
};
static constexpr size_t MAX_TRAIL_POINTS = 240;

TrailRenderer::TrailRenderer() : inner(std::make_unique<Inner>()) {}
TrailRenderer::~TrailRenderer() = default;
void TrailRenderer::Clear() { inner->points.clear(); }
// Otherwise a ribbon would join the places where the trail was disabled and enabled again.
void TrailRenderer::OnEnable() { Clear(); }

void TrailRenderer::Update(float delta) {
    inner->lastFiniteValues.RestoreFinite(*this, seconds, startWidth, endWidth);
    auto& points = inner->points;
    for (Inner::Point& point : points) point.age += delta;
    // With seconds at 2 and ages 5, 3 and 1, only the first point goes. Paint needs the second to
    // find where the segment reaches age 2.
    size_t expiredCount = 0;  // the last expired point stays, as the end of the fading segment
    while (expiredCount + 1 < points.size() && points[expiredCount + 1].age > seconds) ++expiredCount;
    if (points.size() - expiredCount > MAX_TRAIL_POINTS) ++expiredCount;
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(expiredCount));
    Vector3 position = Host()->Position();
    // A lone resting point is kept at age 0, or the first segment after a rest would be cut short.
    if (points.size() == 1 && points[0].at == position) points[0].age = 0;
    if (points.empty() || points.back().at != position) points.push_back({position, 0});
}

Bounds TrailRenderer::WorldBounds() const {
    if (inner->points.empty()) return Renderer::WorldBounds();
    Bounds box{inner->points[0].at, Vector3(0)};
    for (const Inner::Point& point : inner->points) box.Include(point.at);
    box.size += std::max(std::abs(startWidth), std::abs(endWidth)) * MeanScale(*Host());
    return box;
}

// Limits the width near the camera, where a trail would cover the whole picture.
static void LimitWidth(std::span<RibbonPoint> points, Vector3 eye) {
    constexpr float maxRatio = 0.03f;  // largest width, as a share of the distance to the camera
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        const Vector3 from = points[i].at - eye, segment = points[i + 1].at - points[i].at;
        // Finds the segment's nearest point to the eye, which may lie between two distant ends. If
        // from is (-1, 0, 2) and segment is (4, 0, 0), the fraction is 4 / 16 = 0.25, the distance
        // 2 and the limit 0.06.
        const float fraction = std::clamp(-dot(from, segment) / std::max(dot(segment, segment), 1e-6f), 0.f, 1.f);
        const float maxWidth = length(from + segment * fraction) * maxRatio;
        for (RibbonPoint* end : {&points[i], &points[i + 1]}) end->width = std::min(end->width, maxWidth);
    }
}

void TrailRenderer::Paint(ShapePainter& painter) const {
    static std::vector<RibbonPoint> s_points;
    s_points.clear();
    const auto& points = inner->points;
    float scale = MeanScale(*Host());
    for (size_t i = points.size(); i-- > 0;) {
        Inner::Point point = points[i];
        if (point.age > seconds && i + 1 < points.size()) {  // shortens the expired segment
            const Inner::Point& newerPoint = points[i + 1];
            // With seconds at 2 and ages 1 and 3, the fraction is 0.5, so the ribbon ends halfway
            // along this segment.
            float fraction = (seconds - newerPoint.age) / std::max(point.age - newerPoint.age, 1e-6f);
            point = {Lerp(newerPoint.at, point.at, fraction), seconds};
        }
        float t = seconds > 0 ? point.age / seconds : 1;
        s_points.push_back({point.at, Lerp(startWidth, endWidth, t) * scale, Lerp(startColor, endColor, t)});
    }
    if (!painter.view.isOrthographic) LimitWidth(s_points, painter.view.eye);
    PaintRibbon(painter, *this, s_points);
}
