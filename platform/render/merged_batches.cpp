#include "render/merged_batches.h"

#include <algorithm>
#include <map>

#include "core/flag.h"
#include "world/object.h"

static constexpr size_t LEAST = 3, MOST = 48, MOST_CORNERS = 30000;

static std::unique_ptr<MeshOnCard> Merge(const std::vector<Ref<Mesh>>& meshes) {
    Mesh all;
    for (const Ref<Mesh>& mesh : meshes) {
        const Mesh& one = *mesh;
        auto first = std::uint32_t(all.vertices.size());
        auto bone = std::uint8_t(&mesh - meshes.data());
        for (size_t i = 0; i < one.vertices.size(); ++i) {
            Vector3 normal = i < one.normals.size() ? one.normals[i] : Vector3(0);
            all.vertices.push_back(one.vertices[i]);
            all.normals.push_back(normal);
            all.uv.push_back(i < one.uv.size() ? one.uv[i] : FlatUv(one.vertices[i], normal, one.Box()));
            all.colors.push_back(i < one.colors.size() ? one.colors[i] : Color{});
            all.weights.push_back({bone, 0, 0, 0, 255, 0, 0, 0});
        }
        for (std::uint32_t corner : one.triangles) all.triangles.push_back(first + corner);
    }
    auto made = std::make_unique<MeshOnCard>();
    made->TakeOver(all);
    return made;
}

void MergedBatches::Learn(const Object& model) {
    Forget();
    std::map<const Material*, std::vector<Ref<Mesh>>> sets;
    model.VisitBelow(s_type<MeshRenderer>, HIDDEN_TOO, [&](Component* one) {
        const auto& shape = static_cast<const MeshRenderer&>(*one);
        for (const Ref<Material>& material : shape.materials)
            if (material && shape.mesh && OnCard(*shape.mesh)) sets[&*material].push_back(shape.mesh);
    });
    for (auto& [material, meshes] : sets) Add(meshes);
}

void MergedBatches::Add(std::vector<Ref<Mesh>>& meshes) {
    const auto number = [](const Ref<Mesh>& one) { return one->onCard->number; };
    std::ranges::sort(meshes, {}, number);
    const auto isSame = [=](const auto& a, const auto& b) { return number(a) == number(b); };
    meshes.erase(std::unique(meshes.begin(), meshes.end(), isSame), meshes.end());
    if (meshes.size() < LEAST || meshes.size() > MOST) return;
    size_t corners = 0;
    std::vector<Part> parts;
    for (const Ref<Mesh>& one : meshes) {
        corners += one->vertices.size();
        parts.push_back({one->onCard->number, one->onCard->version});
    }
    if (corners > MOST_CORNERS || std::ranges::find(m_all, parts, &MergedBatch::parts) != m_all.end()) return;
    std::unique_ptr<MeshOnCard> made = Merge(meshes);
    m_all.push_back({std::move(parts), std::move(meshes), std::move(made)});
}

void MergedBatches::Forget() {
    std::erase_if(m_all,
                  [](const MergedBatch& one) { return !std::ranges::all_of(one.meshes, &Ref<Mesh>::operator bool); });
}

void MergedBatches::Renew() {
    Forget();
    for (MergedBatch& batch : std::exchange(m_all, {})) {
        for (const Ref<Mesh>& mesh : batch.meshes) OnCard(*mesh);
        Add(batch.meshes);
    }
}

// How many of its shapes are there, once each: what is there more often shares its calls already.
size_t MergedBatches::Match(const MergedBatch& batch, const std::vector<const Item*>& alike,
                            std::vector<const Item*>* found) {
    size_t count = 0, at = 0;
    for (const Part& part : batch.parts) {
        while (at < alike.size() && alike[at]->mesh->number < part.mesh) ++at;
        const bool isOnce = at < alike.size() && alike[at]->mesh->number == part.mesh &&
                            alike[at]->mesh->version == part.version &&
                            (at + 1 == alike.size() || alike[at + 1]->mesh->number != part.mesh);
        count += isOnce;
        if (found) found->push_back(isOnce ? alike[at] : nullptr);
    }
    return count;
}

const MeshOnCard* MergedBatches::Take(std::vector<const Item*>& alike) {
    if (alike.size() < LEAST) return nullptr;
    const MergedBatch* best = nullptr;
    size_t most = LEAST - 1;
    for (const MergedBatch& one : m_all)
        if (const size_t count = one.parts.size() > most ? Match(one, alike, nullptr) : 0; count > most)
            best = &one, most = count;
    if (!best) return nullptr;
    taken.clear();
    Match(*best, alike, &taken);
    std::erase_if(alike, [&](const Item* one) { return std::ranges::find(taken, one) != taken.end(); });
    return best->mesh.get();
}
