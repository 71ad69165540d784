// Scrolls a material's texture.
#pragma once
#include "render/render.h"

class UVAnimation : public Component {
public:
    Ref<Material> m_mtl;
    Vector2 m_uvSpeed;  // texture widths and heights per second
    FIELDS(m_mtl, m_uvSpeed)

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    Vector4 m_tiling;
};
