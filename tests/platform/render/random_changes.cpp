// Objects share draw calls, and meshes stay on the graphics card. After any changes, the picture must be the same as
// with new objects that share nothing, and that have no overrides and aren't mirrored.
#include "core/preparing.h"
#include "core/random.h"
#include "screen.h"
#include "world/template.h"

// Keeps a grid of plates, one row for each entry of SHADERS, that share materials and meshes in
// part. Change() alters them at random, and DrawSeparateCopies() draws the expected picture from
// plates that each have their own mesh and material.
class RandomLooks : public Pictures {
protected:
    static constexpr const char* SHADERS[] = {"Solid", "Vehicle", "Rider", "Transparent/ObjectAlpah",
                                              "Add",   "Blend",   "Solid", "NORQ/WeaponTransparentAdd"};
    static constexpr int COLUMNS = 12, ROWS = int(std::size(SHADERS)), CELL_PIXELS = 8;

    RandomLooks() {
        // The fixed seed repeats the same changes in each run, so a failure in some round can be
        // reproduced.
        Random::Seed(5);
        Screen::Set(COLUMNS * CELL_PIXELS, ROWS * CELL_PIXELS);
        const Ref<Camera> camera = AddCamera();
        camera->isOrthographic = true;
        // The orthographic size is half of the visible height: 16 here, so 32 units cover 8 rows
        // of 8 pixels. That makes 2 pixels per unit.
        camera->orthographicSize = ROWS * 2;  // 4 units per object
        const Ref<Texture> texture = Own(std::make_unique<Texture>(2, 1));
        texture->Write(0, 0, 2, 1, Bytes{255, 255, 0, 255, 0, 255, 255, 255});
        for (int row = 0; row < ROWS; ++row) {
            const Ref<Material> material = MakeMaterial(SHADERS[row], RandomColor(), row % 2 ? texture : nullptr);
            Template model;  // its shapes are merged
            model.root = Object::Create("model");
            for (int column = 0; column < COLUMNS; ++column) {
                // Columns 0, 4 and 8 keep the mesh of the plate made before them, so some plates
                // share a mesh, even across two rows.
                if (column % 4) plateMesh = MakePlateMesh();
                m_objects.push_back(AddPlate({column * 4 - COLUMNS * 2 + 2, row * 4 - ROWS * 2 + 2, 0}, material));
                m_objects.back()->Host()->SetParent(model.root);
            }
            Preparing::Prepare(model);
        }
    }
    template <class T>
    static const T& Choose(const std::vector<T>& list) {
        // The upper bound of Random::Int is excluded, which keeps the index in range. The list
        // must not be empty.
        return list[size_t(Random::Int(0, int(list.size())))];
    }
    static Color RandomColor() {  // only few, so that some objects have the same
        return Choose<Color>({{1, 1, 1, 1}, {1, 0, 0, 1}, {0, 0.5f, 1, 1}, {0, 1, 0, 0.5f}});
    }
    static void Change(ShaderValues& values) {
        if (Random::Int(0, 2)) return values.Set("_Color", RandomColor());
        // The number is 0, 0.5 or 1.
        values.Set(Choose<const char*>({"_Alpha", "_IsEnemy", "_Damage", "_TintColor"}), float(Random::Int(0, 3)) / 2);
    }
    static void ChangeOverrides(MeshRenderer& object) {
        ShaderValues& values = object.Overrides(Random::Int(-1, 1));
        // Clearing first means that about half of the calls leave this slot without overrides, so
        // removing them is tested too.
        values.Clear();
        if (Random::Int(0, 2)) Change(values);
    }
    static void ChangeMesh(Mesh& mesh) {
        const float halfHeight = Random::Float(0.2f, 1.8f);
        // Only the height changes. Each vertex keeps the sign of its y, so the plate doesn't turn
        // over, and with at most 1.8 units to each side it stays within its cell of 4.
        for (Vector3& vertex : mesh.vertices) vertex.y = std::copysign(halfHeight, vertex.y);
        mesh.Changed();
    }
    void Change(MeshRenderer& object) {
        // The numbers 7 to 9 also reach the default case, so about three of ten changes concern
        // overrides.
        switch (Random::Int(0, 10)) {
            case 0: return void(object.materials = Choose(m_objects)->materials);
            case 1: return Change(object.OwnMaterial()->values);
            case 2: return Change(object.materials[0]->values);  // perhaps also other objects' material
            case 3: return object.Host()->SetLocalScale({Random::Int(0, 2) ? 1 : -1, 1, 1});
            case 4: return object.Host()->SetActive(Random::Int(0, 4));
            case 5: return void(object.mesh = Choose(m_objects)->mesh);
            case 6: return ChangeMesh(*object.mesh);
            default: return ChangeOverrides(object);
        }
    }
    Ref<Object> MakeSeparateCopy(const MeshRenderer& object) {
        const Ref<Material> material = object.materials[0]->Copy();
        // Slot -1 is applied before slot 0, so where both set the same name, the value of slot 0
        // remains.
        for (const int slot : {-1, 0})
            if (const ShaderValues* overrides = object.FindOverrides(slot))
                for (const ShaderValues::Entry& entry : overrides->entries)
                    material->values.Set(entry.name, entry.value);
        auto mesh = std::make_unique<Mesh>(*object.mesh);
        // The copied mesh would otherwise still refer to the original's data on the graphics card,
        // and outdated data there would appear in both pictures.
        mesh->gpuMesh = nullptr;
        if (object.Host()->LocalScale().x < 0) {
            for (Vector3& vertex : mesh->vertices) vertex.x = -vertex.x;
            // Mirroring turns the triangles' winding round, and reversing the whole index list
            // turns it back: 0, 3, 2 becomes 2, 3, 0. The normals can stay, since they point along
            // z.
            std::ranges::reverse(mesh->triangles);
        }
        plateMesh = Own(std::move(mesh));
        return AddPlate(object.Host()->Position(), material)->Host();
    }
    Screenshot DrawSeparateCopies() {
        std::vector<Ref<Object>> shownObjects, copies;
        for (const Ref<MeshRenderer>& object : m_objects) {
            if (!object->Host()->IsActive()) continue;
            copies.push_back(MakeSeparateCopy(*object));
            // Only the objects that were active are remembered, so hidden ones remain hidden
            // afterwards.
            shownObjects.emplace_back(object->Host());
        }
        for (const Ref<Object>& object : shownObjects) object->SetActive(false);
        world.Step(0);
        for (const Ref<Object>& object : shownObjects) object->SetActive(true);
        for (const Ref<Object>& copy : copies) copy->Destroy();
        // The new Screenshot takes the last drawn frame. That is still the one with the copies,
        // since nothing is drawn after Step(0).
        return {};
    }
    std::vector<Ref<MeshRenderer>> m_objects;
};

TEST_F(RandomLooks, AreThoseOfNewObjects) {
    for (int round = 0; round < 150; ++round) {
        for (int i = 0; i < 10; ++i) Change(*Choose(m_objects));
        world.Step(0);
        // The order matters: the first screenshot must be taken before DrawSeparateCopies() draws
        // another frame.
        const Screenshot screenshot, expected = DrawSeparateCopies();
        for (int y = 0; y < Screen::Height(); ++y)
            for (int x = 0; x < Screen::Width(); ++x)
                ASSERT_EQ(screenshot.At(x, y), expected.At(x, y)) << "in round " << round << " at " << x << ", " << y;
    }
}
