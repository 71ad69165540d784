/*
 * Gives the renderer on the same object a new mesh, either a flat disk or a two-sided copy of its
 * present one. In both cases the component owns the new mesh and the renderer refers to it. Shared
 * meshes and materials are copied before they are changed, so other objects keep their look.
 */
#include "game/presentation/effects/mesh_behaviours.h"

#include "core/bundle_rules.h"
#include "game/foundation/utility_objects.h"
#include "game/foundation/utility_shapes.h"

COMPONENT(DiskObject, MonoBehaviourObject)
COMPONENT(DoubleSideMesh, MonoBehaviourObject)
FOR_BUNDLES(DiskObject)
FOR_BUNDLES(DoubleSideMesh)

void DiskObject::CreateDisk() {
    const Ref<MeshRenderer> renderer = Host()->Get<MeshRenderer>();
    if (!renderer) return;
    renderer->mesh = Own(Utility::MakeMeshDisk(radius, 1, 30));
    for (size_t i = 0; i < renderer->materials.size(); ++i) renderer->OwnMaterial(int(i));  // copies shared ones
    Utility::SetDefaultColors(renderer->materials, color);
}

// Doubles a list, so {a, b} becomes {a, b, a, b}. An empty list stays empty, so data that the mesh
// lacks stays absent. The count is taken first because the list grows inside the loop.
template <class T>
static void AppendToItself(std::vector<T>& list) {
    const size_t count = list.size();
    list.reserve(count * 2);
    for (size_t i = 0; i < count; ++i) list.push_back(list[i]);
}

void DoubleSideMesh::OnStart() {
    const Ref<MeshRenderer> renderer = Host()->Get<MeshRenderer>();
    if (!renderer || !renderer->mesh) return;
    auto mesh = std::make_unique<Mesh>(*renderer->mesh);  // the original is shared
    // The copied pointer still refers to the GPU data of the original, which lacks the added
    // vertices.
    mesh->gpuMesh = nullptr;
    const uint32_t vertexCount = uint32_t(mesh->vertices.size());
    const size_t normalCount = mesh->normals.size(), indexCount = mesh->triangles.size();
    AppendToItself(mesh->vertices);
    AppendToItself(mesh->uv);
    AppendToItself(mesh->normals);
    AppendToItself(mesh->colors);
    AppendToItself(mesh->bonesAndWeights);
    for (size_t i = normalCount; i < mesh->normals.size(); ++i) mesh->normals[i] = -mesh->normals[i];
    // Adds each triangle again with the copied vertices and two corners swapped, so that it faces
    // the other way. With 4 original vertices, the triangle 0, 1, 2 also yields 4, 6, 5.
    for (size_t i = 0; i + 2 < indexCount; i += 3)
        for (const size_t index : {i, i + 2, i + 1}) mesh->triangles.push_back(vertexCount + mesh->triangles[index]);
    mesh->Changed();

    renderer->mesh = Own(std::move(mesh));
    if (const Ref<MeshCollider> collider = Host()->Get<MeshCollider>()) collider->mesh = renderer->mesh;
}
