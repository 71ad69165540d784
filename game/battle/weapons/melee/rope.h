// Draws a rope from the object of `line` to `root`.
#pragma once
#include "render/render.h"
#include "world/object.h"

inline void StretchRope(const Ref<LineRenderer>& line, const Ref<Object>& root) {
    if (!line || !root) return;
    line->isWorldSpace = true;
    line->SetPoint(0, line->Host()->Position());
    line->SetPoint(1, root->Position());
}
