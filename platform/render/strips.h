// What lines, trails and particles share.
#pragma once
#include "render/effects.h"
#include "render/painter.h"

struct RibbonPoint {
    Vector3 at;  // in the world
    float width;
    Color color;
};
void PaintRibbon(ShapePainter& painter, const Renderer& of, std::span<const RibbonPoint> points);

float MeanScale(const Object& object);

// Fields are written freely. One that is no number is reported once, and its last good value holds.
class GoodNumbers {
public:
    template <class... F>
    void Keep(const char* owner, F&... fields) {
        m_last.resize(sizeof...(F));
        float* last = m_last.data();
        (One(owner, fields, *last++), ...);
    }

private:
    void One(const char* owner, float& field, float& last) {
        if (std::isfinite(field))
            last = field;
        else
            Mend(owner, field, last);
    }
    static void Mend(const char* owner, float& field, float last);
    std::vector<float> m_last;
};
