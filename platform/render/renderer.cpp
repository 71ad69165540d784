/*
 * Works out what drawing needs from the renderer components. Drawing first asks for `WorldBounds`
 * to skip what is out of sight, then calls `Paint`, which hands a mesh and its place or bones to
 * the painter. Materials stay shared until `OwnMaterial` copies one. Light and line widths keep
 * their last finite values, so that a bad number doesn't reach the card.
 */
#include <algorithm>
#include <map>

#include "core/bundle_rules.h"
#include "render/effects.h"
#include "render/painter.h"
#include "world/finite.h"
#include "world/object.h"

COMPONENT(Renderer, Component)
FOR_BUNDLES(Renderer)
COMPONENT(MeshRenderer, Renderer)
COMPONENT(SkinnedRenderer, Renderer)
COMPONENT(LineRenderer, Renderer)
COMPONENT(ImageEffect, Component)
COMPONENT(Sun, Component)

const Sun::Light& Sun::FiniteLight() const {
    auto toVector = [](const Color& rgba) { return Vector4(rgba.r, rgba.g, rgba.b, rgba.a); };
    Light light{toVector(color), toVector(ambient)};
    if (fogEnd > fogStart) {
        light.fog = toVector(fog);
        // Stores the reciprocal, so the shader only multiplies. Fog from 20 to 120 gives 0.01, and
        // at a distance of 70 it is (70 - 20) * 0.01 = 0.5 dense.
        light.fogReach = {fogStart, 1 / (fogEnd - fogStart), 0, 0};
    }
    // One NaN or infinity makes the whole sum non-finite, so a single test covers all fields. The
    // fog distances are added separately, because `light` doesn't contain them when there is no
    // fog.
    if (std::isfinite(dot(light.color + light.ambient + light.fog + light.fogReach, Vector4(1)) + fogStart + fogEnd))
        m_lastFiniteLight = light;
    else
        ReportNotFinite(*this, m_isBadValueLogged);
    return m_lastFiniteLight;
}

Ref<Material> Renderer::OwnMaterial(int slot) {
    if (slot < 0 || slot >= int(materials.size()) || !materials[size_t(slot)]) return {};
    m_ownMaterials.resize(std::max(m_ownMaterials.size(), materials.size()));
    Ref<Material>& material = materials[size_t(slot)];
    // Copies only if the slot doesn't already have this renderer's copy. After someone puts
    // another material into the slot, the next call copies that one.
    if (!(m_ownMaterials[size_t(slot)] == material)) m_ownMaterials[size_t(slot)] = material = material->Copy();
    return material;
}

ShaderValues& Renderer::Overrides(int slot) {
    // Slot -1 is entry 0 and slot 2 is entry 3; lower numbers count as -1. The entries are
    // pointers, so a returned reference survives a later resize.
    size_t at = size_t(std::max(slot, -1) + 1);
    if (m_overrides.size() <= at) m_overrides.resize(at + 1);
    if (!m_overrides[at]) m_overrides[at] = std::make_unique<ShaderValues>();
    return *m_overrides[at];
}
const ShaderValues* Renderer::FindOverrides(int slot) const {
    // A slot below -1 becomes a huge number here and fails the range test.
    size_t at = size_t(slot + 1);
    return at < m_overrides.size() && m_overrides[at] && !m_overrides[at]->entries.empty() ? m_overrides[at].get()
                                                                                           : nullptr;
}

// -- bounds and shapes
Bounds Renderer::WorldBounds() const { return {Host() ? Host()->Position() : Vector3(0), Vector3(0)}; }

Bounds MeshRenderer::WorldBounds() const {
    return mesh && Host() ? TransformBounds(mesh->Box(), Host()->Matrix()) : Renderer::WorldBounds();
}
void MeshRenderer::Paint(ShapePainter& painter) const {
    if (mesh) painter.AddShape(*this, *mesh, Host()->Matrix());
}

static const Object* RootOf(const SkinnedRenderer& skin) { return skin.rootBone ? &*skin.rootBone : skin.Host(); }

Bounds SkinnedRenderer::WorldBounds() const {
    const Object* root = RootOf(*this);
    if (!mesh || !root) return Renderer::WorldBounds();
    // The root bone's bind pose converts the mesh's box to the bone's space.
    Matrix4 toRoot(1);
    // If the root isn't among the bones, the matrix stays the identity.
    for (size_t i = 0; i < bones.size() && i < mesh->bindPoses.size(); ++i)
        if (bones[i] && &*bones[i] == root) toRoot = mesh->bindPoses[i];
    return TransformBounds(mesh->Box(), root->Matrix() * toRoot);
}
void SkinnedRenderer::Paint(ShapePainter& painter) const {
    const Object* root = RootOf(*this);
    // A mesh without weights can't follow bones, so it is drawn as a rigid shape at the root.
    if (mesh && mesh->bonesAndWeights.empty()) return painter.AddShape(*this, *mesh, root->Matrix());
    if (mesh) painter.AddSkin(*this, *mesh, root, bones);
}

void LineRenderer::SetPoint(int index, Vector3 point) {
    if (index >= 0 && index < int(points.size())) points[size_t(index)] = point;
}
Vector2 LineRenderer::FiniteWidths() const {
    Vector2 widths(startWidth, endWidth);
    EnsureFinite(*this, widths, m_lastFiniteWidths, m_isBadValueLogged);
    return widths;
}
Bounds LineRenderer::WorldBounds() const {
    if (points.empty() || !Host()) return Renderer::WorldBounds();
    // Starts at the first point, so that the world's origin isn't included by mistake.
    Bounds box{isWorldSpace ? points[0] : Host()->ToWorld(points[0]), Vector3(0)};
    for (const Vector3& point : points) box.Include(isWorldSpace ? point : Host()->ToWorld(point));
    const Vector2 widths = abs(FiniteWidths());
    // The strip reaches beyond its points, in a direction that isn't known here, so the box grows
    // along all axes.
    box.size += std::max(widths.x, widths.y);
    return box;
}
