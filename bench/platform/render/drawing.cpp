// Measures a scene as busy as a battle: draw calls, allocations, and processor time compared with a bare loop that
// submits the same calls. The picture is tiny, because without a graphics card the processor also paints it.
#include "bench/allocations.h"
#include "bench/figure.h"
#include "core/preparing.h"
#include "render/effects.h"
#include "render/frame.h"
#include "tests/platform/render/context.h"
#include "world/template.h"
#include "world/world.h"

// Returns the processor seconds that this thread needs for `run` and for the driver's work.
template <class F>
static double BestThreadSeconds(F&& run) {
    auto runWithDriver = [&] {
        run();
        // Waits for the submitted calls, so their work counts for this run and not for a later
        // one.
        glFinish();
    };
    return Bench::BestSeconds(300, runWithDriver, CLOCK_THREAD_CPUTIME_ID);
}

static Ref<Mesh> MakeMesh(int triangleCount) {  // upright triangles around a common vertical axis
    auto mesh = std::make_unique<Mesh>();
    for (int i = 0; i < triangleCount; ++i) {
        // Triangle 15 of 60 gets a quarter turn, about 1.571, so its outer edge stands at x 0, z 1
        // and its third corner lies on the axis at height 1.
        float a = float(i) / float(triangleCount) * 6.2831853f;
        // Must be read before the insertion, while the size is still the index of the new
        // triangle's first vertex. Triangles share no vertices, so 60 of them have 180.
        auto firstVertex = std::uint32_t(mesh->vertices.size());
        mesh->vertices.insert(mesh->vertices.end(),
                              {{std::cos(a), 0, std::sin(a)}, {std::cos(a), 2, std::sin(a)}, {0, 1, 0}});
        mesh->triangles.insert(mesh->triangles.end(), {firstVertex, firstVertex + 1, firstVertex + 2});
    }
    mesh->RecalculateNormals();
    return Own(std::move(mesh));
}

// Each call makes a new material, so the caller decides what is shared: the ground shapes use one
// together, while each vehicle and rider gets its own.
static Ref<Material> MakeMaterial(const char* shader) {
    auto material = std::make_unique<Material>();
    material->shader = shader;
    material->values.Set("_Color", Color{0.5f, 0.7f, 0.2f, 1});
    return Own(std::move(material));
}

static Ref<Object> AddShape(Ref<Object> parent, Vector3 place, Ref<Mesh> mesh, Ref<Material> material) {
    Ref<Object> object = Object::Create("shape", parent);
    object->SetLocalPosition(place);
    Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = std::move(mesh);
    renderer->materials = {std::move(material)};
    return object;
}

static void AddVehicle(Vector3 place, const std::vector<Ref<Mesh>>& parts) {
    Ref<Object> vehicle = Object::Create("vehicle");
    vehicle->SetPosition(place);
    Ref<Material> material = MakeMaterial("Vehicle");  // not shared, because a vehicle flashes when hit
    // Integer arithmetic lays the parts out in rows of five, five and three. Part 7 lands at (0,
    // 2, 0). Each part has a different mesh, but they share the vehicle's material.
    for (int i = 0; i < 13; ++i) AddShape(vehicle, {i % 5 * 2 - 4, i / 5 * 2, 0}, parts[size_t(i)], material);
    Template model;
    model.root = vehicle;
    Preparing::Prepare(model);  // the engine does this after loading a template
}

static void AddRider(Vector3 place, Ref<Mesh> body, Ref<Mesh> equipment) {
    Ref<Object> rider = Object::Create("rider");
    rider->SetPosition(place);
    Ref<SkinnedRenderer> renderer = rider->Add<SkinnedRenderer>();
    renderer->mesh = std::move(body);
    renderer->materials = {MakeMaterial("Rider")};
    // The count must match the body mesh, whose vertices name bones 0 to 15 and which has 16 bind
    // poses.
    for (int i = 0; i < 16; ++i) renderer->bones.push_back(Object::Create("bone", rider));
    AddShape(renderer->bones[3], {0, 2, 0}, equipment, MakeMaterial("Rider"));  // the helmet, then the weapon
    AddShape(renderer->bones[7], {1, 1, 0}, equipment, MakeMaterial("Solid"));
}

static void AddBattleObjects() {
    std::vector<Ref<Mesh>> parts, shapes;
    // Triangle counts of 60 to 72 here and 20 to 31 below make each mesh different.
    for (int i = 0; i < 13; ++i) parts.push_back(MakeMesh(60 + i));
    for (int i = 0; i < 12; ++i) shapes.push_back(MakeMesh(20 + i));
    Ref<Material> ground = MakeMaterial("Solid"), dustMaterials[5];
    // Ten rows of 20 shapes, with x from -50 to 45 and z from 30 to 102. The empty parent leaves
    // them without a vehicle or other owner above them.
    for (int i = 0; i < 200; ++i) AddShape({}, {i % 20 * 5 - 50, 0, i / 20 * 8 + 30}, shapes[size_t(i % 12)], ground);
    // Works on a copy, which gets the skinning data before it becomes a shared mesh.
    auto body = std::make_unique<Mesh>(*MakeMesh(400));
    // Ties each vertex to a single bone with the full byte weight of 255. Vertex 35, for example,
    // follows bone 35 % 16 = 3.
    for (size_t i = 0; i < body->vertices.size(); ++i)
        body->bonesAndWeights.push_back({std::uint8_t(i % 16), 0, 0, 0, 255});
    body->bindPoses.assign(16, Matrix4(1));
    Ref<Mesh> riderMesh = Own(std::move(body));
    for (int i = 0; i < 8; ++i) {
        AddVehicle({i * 12 - 42, 0, 10}, parts);
        AddRider({i * 12 - 42, 6, 10}, riderMesh, shapes[0]);
    }
    // Five materials serve 20 particle systems, so systems 0, 5, 10 and 15 share one.
    for (auto& material : dustMaterials) material = MakeMaterial("Blend");
    for (int i = 0; i < 20; ++i) {
        Ref<Object> object = Object::Create("dust");
        object->SetPosition({i * 5 - 50, 0, 8});
        Ref<ParticleSystem> particles = object->Add<ParticleSystem>();
        particles->isLooping = true;
        particles->rate = 30;
        particles->spread = 60;
        particles->materials = {dustMaterials[i % 5]};
    }
}

// The bare loop: submits the frame's calls with the same data, without deciding what to draw.
static void Submit(const Frame& frame, const RenderTarget& renderTarget) {
    renderTarget.Bind();
    glDisable(GL_BLEND);
    // The last call may have ended with depth writing off, and glClear leaves the depth buffer
    // alone in that state. So this must come before the clearing.
    glDepthMask(true);
    glEnable(GL_CULL_FACE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    frame.FillBuffers();
    const Program* program = nullptr;
    for (const Frame::Batch& batch : frame.Batches()) {
        const Program* nextProgram = &ProgramOf(*batch.shader, batch.format);
        // Switches programs just where the next batch needs a different one.
        if (nextProgram != program) glUseProgram((program = nextProgram)->handle);
        // The loop doesn't switch these states back, so they hold for the batches that follow,
        // until the next call of Submit resets them.
        if (batch.shader->isTwoSided) glEnable(GL_BLEND), glDepthMask(false), glDisable(GL_CULL_FACE);
        frame.Submit(batch);
    }
    renderTarget.Finish();
}

int main() {
    // Must come before everything that makes OpenGL objects.
    if (!EnsureContext()) return 1;
    Screen::Set(64, 36);
    World world;
    Render::Attach(world);
    Ref<Object> camera = Object::Create("camera");
    camera->SetPosition({0, 12, -60});
    camera->Add<Camera>();
    AddBattleObjects();
    // Four seconds of world time let the particle systems fill and the buffers grow, so that
    // start-up work stays out of the figures below.
    for (int i = 0; i < 200; ++i) world.Step(0.02f);

    // The counter runs on through the whole program, so the difference over 100 frames is what
    // counts.
    long oldAllocations = Bench::s_allocations;
    for (int i = 0; i < 100; ++i) world.Step(0.02f);
    double allocationsPerFrame = double(Bench::s_allocations - oldAllocations) / 100;
    // A step of no time leaves the scene as it is, so each run draws the same picture, and the
    // last one leaves the frame that Submit repeats.
    double drawSeconds = BestThreadSeconds([&] { world.Step(0); });
    const int drawCalls = Render::Counts().drawCalls;  // read before Submit increases it
    const Frame& frame = Frame::Current();
    // As large as the screen set above, so both sides paint equally many pixels.
    Texture target(64, 36);
    const RenderTarget& renderTarget = target.inner->EnsureRenderTarget();
    double submitSeconds = BestThreadSeconds([&] { Submit(frame, renderTarget); });

    Bench::Report("draw calls of a battle scene", drawCalls, 150);
    Bench::Report("drawing a battle scene / a bare loop of the same calls", drawSeconds / submitSeconds, 3);
    Bench::Report("allocations per frame of an unchanged battle scene", allocationsPerFrame, 0);
    return Bench::s_exitCode;
}
