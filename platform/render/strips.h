// Functions that lines, trails and particles share.
#pragma once
#include "render/effects.h"
#include "render/painter.h"
#include "world/finite.h"

struct RibbonPoint {
    Vector3 at;  // world space
    float width;
    Color color;
};
void PaintRibbon(ShapePainter& painter, const Renderer& renderer, std::span<const RibbonPoint> points);

float MeanScale(const Object& object);

class LastFiniteValues {  // replaces infinite and NaN values of fields by their last finite ones
public:
    template <class... F>
    void RestoreFinite(const Component& renderer, F&... fields) {
        m_lastValues.resize(sizeof...(F));
        float* value = m_lastValues.data();
        (EnsureFinite(renderer, fields, *value++, m_isBadValueLogged), ...);
    }

private:
    std::vector<float> m_lastValues;
    bool m_isBadValueLogged = false;
};
