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

class FiniteNumbers {  // the last finite values of many fields
public:
    template <class... F>
    void Keep(const Component& renderer, F&... fields) {
        m_last.resize(sizeof...(F));
        float* last = m_last.data();
        (KeepFinite(renderer, fields, *last++, m_isReported), ...);
    }

private:
    std::vector<float> m_last;
    bool m_isReported = false;
};
