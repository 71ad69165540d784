/*
 * Moves a texture across its material by adding speed times frame time to the offset each late
 * frame, starting from the material's own tiling.
 */
#include "game/presentation/uv_animation.h"

#include "core/bundle_rules.h"

COMPONENT(UVAnimation, Component)
FOR_BUNDLES(UVAnimation)

void UVAnimation::OnStart() {
    if (m_mtl) m_tiling = m_mtl->values.GetVector("_MainTex");
}

void UVAnimation::OnLateFrame() {
    if (!m_mtl || m_uvSpeed == Vector2()) return;
    m_tiling.z += m_uvSpeed.x * WorldClock().delta;
    m_tiling.w += m_uvSpeed.y * WorldClock().delta;
    m_mtl->values.SetTiling("_MainTex", {m_tiling.x, m_tiling.y}, {m_tiling.z, m_tiling.w});
}
