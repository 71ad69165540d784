/*
 * Turns renderers into a flat list of items, one per material. The three public Add methods fill
 * in what depends on the geometry, and the private Add completes the item with the view, materials
 * and overrides. Vertices of strips and matrices of skins go into shared arrays, which items refer
 * to by index because the arrays can move as they grow. Shapes and skins upload their mesh on
 * first use, and are skipped if it has nothing to draw.
 */
#include "render/painter.h"

#include <algorithm>

#include "world/camera.h"
#include "world/object.h"

bool View::Sees(const Bounds& box) const {
    // Enlarges the box by half, since limbs and rectangles that face the camera can exceed it.
    return Camera::Sees(toPicture, {box.center, box.size * 1.5f});
}

// Override numbers start again at 1 afterwards, so they can only be compared within one view.
void ShapePainter::Clear() {
    items.clear();
    strips.clear();
    m_overrideSets.clear();
}

// Returns the same number for equal overrides, so that the parts of a translucent vehicle can share a draw call.
int ShapePainter::OverrideSetNumberOf(const ShaderValues* overrides) {
    if (!overrides) return 0;
    const auto isEqual = [&](const ShaderValues* existingSet) { return existingSet->entries == overrides->entries; };
    const auto existingSet = std::ranges::find_if(m_overrideSets, isEqual);
    // If nothing was found, this is the size plus one, the number of the set about to be added. It
    // is computed first because push_back can invalidate the iterator.
    const int setNumber = int(existingSet - m_overrideSets.begin()) + 1;
    if (existingSet == m_overrideSets.end()) m_overrideSets.push_back(overrides);
    return setNumber;
}

// Adds the item once for each of the renderer's materials, since each of them draws the whole shape.
void ShapePainter::Add(const Renderer& renderer, Item item) {
    item.overrides = renderer.FindOverrides(-1);
    item.overrideSetNumber = OverrideSetNumberOf(item.overrides);
    // Parallel rays have no common origin, so the depth along the view direction counts there.
    item.distance = view.isOrthographic ? dot(view.forward, box.center - view.eye) : length(box.center - view.eye);
    item.number = number;
    item.lightIndex = lightIndex;
    for (int slot = 0; slot < int(renderer.materials.size()); ++slot) {
        const Ref<Material>& material = renderer.materials[size_t(slot)];
        if (!material) continue;
        item.material = &*material;
        item.shader = &material->Shader();
        // A negative queue means that the material leaves the choice to its shader.
        item.queue = material->queue < 0 ? item.shader->queue : material->queue;
        item.slotOverrides = renderer.FindOverrides(slot);
        item.slotOverrideSetNumber = OverrideSetNumberOf(item.slotOverrides);
        items.push_back(item);
    }
}

const GpuMesh* UploadMesh(const Mesh& mesh) {
    if (!mesh.gpuMesh || !mesh.gpuMesh->context.IsValid()) mesh.gpuMesh = std::make_shared<GpuMesh>();
    if (mesh.gpuMesh->version != mesh.version) mesh.gpuMesh->Upload(mesh);
    return mesh.gpuMesh->indexCount ? mesh.gpuMesh.get() : nullptr;
}

void ShapePainter::AddShape(const Renderer& renderer, const Mesh& mesh, const Matrix4& matrix) {
    Item item{};
    item.mesh = UploadMesh(mesh);
    if (!item.mesh) return;
    // Only the address is kept, so the matrix must outlive the item.
    item.matrix = &matrix;
    item.format = VertexFormat::Mesh;
    // A scale of (-1, 1, 1) gives a negative determinant, while (-1, -1, 1) is just a rotation and
    // gives a positive one.
    item.isMirrored = determinant(glm::mat3(matrix)) < 0;
    Add(renderer, item);
}

void ShapePainter::AddSkin(const Renderer& renderer, const Mesh& mesh, const Object* root,
                           const std::vector<Ref<Object>>& bones) {
    Item item{};
    item.mesh = UploadMesh(mesh);
    if (!item.mesh) return;
    item.format = VertexFormat::Skin;
    item.first = StartBlock();
    for (size_t i = 0; i < mesh.bindPoses.size() && i < MAX_BONES; ++i) {
        // A missing bone follows the root, so that the later bones keep their places in the block.
        const Object* bone = i < bones.size() && bones[i] ? &*bones[i] : root;
        // Matrix4 is indexed by column, so it is transposed to get rows. The fourth row of such a
        // transform is 0, 0, 0, 1 and is left out.
        Matrix4 rows = transpose(bone->Matrix() * mesh.bindPoses[i]);
        blocks.insert(blocks.end(), {rows[0], rows[1], rows[2]});
    }
    item.isMirrored = determinant(glm::mat3(root->Matrix())) < 0;
    Add(renderer, item);
}

StripVertex* ShapePainter::AddStrip(const Renderer& renderer, int rectangleCount) {
    Item item{};
    item.format = VertexFormat::Strip;
    item.first = int(strips.size());
    item.count = rectangleCount * 4;
    Add(renderer, item);
    strips.resize(strips.size() + size_t(item.count));
    // Valid until the next strip is added, which can move the array. Needs at least one rectangle.
    return &strips[size_t(item.first)];
}

int ShapePainter::StartBlock() {
    // Rounds up to the next multiple: with an alignment of 16, 17 entries become 32, and 16 stay
    // 16.
    blocks.resize((blocks.size() + size_t(blockAlignment) - 1) / size_t(blockAlignment) * size_t(blockAlignment));
    return int(blocks.size());
}
