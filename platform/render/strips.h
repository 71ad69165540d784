// What lines, trails and particles share.
#pragma once
#include "render/effects.h"
#include "render/painter.h"
#include "world/finite.h"

struct RibbonPoint {
    Vector3 at;  // in the world
    float width;
    Color color;
};
void PaintRibbon(ShapePainter& painter, const Renderer& of, std::span<const RibbonPoint> points);

float MeanScale(const Object& object);

class GoodNumbers {  // the last finite values of many fields
public:
    template <class... F>
    void Keep(const Component& of, F&... fields) {
        m_last.resize(sizeof...(F));
        float* last = m_last.data();
        (KeepFinite(of, fields, *last++, m_isReported), ...);
    }

private:
    std::vector<float> m_last;
    bool m_isReported = false;
};
