// Draws a frame: first the draw lists with a target texture, then the world for its cameras, then the other draw lists.
#include <algorithm>
#include <cstring>

#include "core/log.h"
#include "core/preparing.h"
#include "render/effects.h"
#include "render/frame.h"
#include "render/picture_file.h"
#include "world/per_world.h"
#include "world/template.h"

int Render::lightmapMode = 0;
bool Render::isDrawingOff = false;

static bool s_isOpen = false, s_hasWindow = false;
static unsigned s_contextNumber = 0;
// Allocated with `new`, so no destructor runs at program exit, when the OpenGL context may be
// gone. `Render::Close` empties it in time.
static Ref<Texture>& ScreenTexture() {
    static auto* screen = new Ref<Texture>;
    return *screen;
}

namespace {
// One for each attached world. `Render::Draw` fills `lists` during a frame; `Draw` shows them and
// empties the queue. What lies below `claimedObjects` appears through these lists, and `m_cameras`
// show the rest.
class WorldDrawing : public PerWorld<WorldDrawing> {
public:
    using PerWorld::PerWorld;

    struct QueuedList {
        Ref<Camera> camera;
        DrawList calls;
        Ref<Texture> target;
        bool hasTarget = false;
    };
    std::vector<Ref<Object>> claimedObjects;
    std::vector<QueuedList> lists;  // only the first `listCount` are used; the others keep their memory for later
    size_t listCount = 0;

    void Update(float delta);
    void Draw();
    void CollectCameras();

private:
    const Object* ClaimedRootOf(const Object* object) const;
    int LightIndexOf(const Object* claimedRoot);
    void SetView(const Camera& camera);
    void DrawAll();
    void DrawWorld();
    void DrawQueuedList(const QueuedList& list);
    void AddShapes(const DrawCall& call, const Camera& camera);

    struct UnclaimedRenderer {
        const Renderer* renderer;
        Bounds box;
    };
    std::vector<UnclaimedRenderer> m_unclaimedRenderers;  // outside of `claimedObjects`: drawn by the world's cameras
    std::vector<Camera*> m_cameras;
    // Each effect with the material it returned in this frame, null if it returned none.
    std::vector<std::pair<Ref<ImageEffect>, Ref<Material>>> m_effects;
    // The light of one claimed root; a null `root` stands for the world. `lightIndex` is -1 until
    // a shape needs the light.
    struct RootLight {
        const Object* root;
        const Sun* sun;
        int lightIndex;
    };
    std::vector<RootLight> m_rootLights;
};
}  // namespace

// Walks from the object up through its parents, so with nested claims the nearest one counts. Null
// means that the object belongs to the world's cameras.
const Object* WorldDrawing::ClaimedRootOf(const Object* object) const {
    if (claimedObjects.empty()) return nullptr;
    for (; object; object = object->ParentPointer())
        for (const Ref<Object>& claimedRoot : claimedObjects)
            if (claimedRoot.Target() == object) return object;
    return nullptr;
}

// Sorts the world's cameras by depth and also refreshes `isClaimed` on the claimed ones.
// `std::sort` may swap equal elements, so the number decides between equal depths and keeps their
// order the same in every frame.
void WorldDrawing::CollectCameras() {
    std::erase_if(claimedObjects, [](const Ref<Object>& claimedRoot) { return !claimedRoot; });
    m_cameras.clear();
    world.Visit(s_type<Camera>, [this](Component& component) {
        auto& camera = static_cast<Camera&>(component);
        camera.isClaimed = ClaimedRootOf(camera.Host());
        if (!camera.isClaimed) m_cameras.push_back(&camera);
    });
    std::sort(m_cameras.begin(), m_cameras.end(), [](const Camera* a, const Camera* b) {
        return a->depth != b->depth ? a->depth < b->depth : a->Number() < b->Number();
    });
}

void WorldDrawing::Update(float delta) {
    world.Visit(s_type<TrailRenderer>, [=](Component& c) { static_cast<TrailRenderer&>(c).Update(delta); });
    world.Visit(s_type<ParticleSystem>, [=](Component& c) { static_cast<ParticleSystem&>(c).Update(delta); });
}

// Adds a sun to the frame when the first shape needs it, so the sun of a root that shows nothing
// is not added. A root without a sun gets an entry with a null sun, which its later shapes reuse.
// `DrawAll` clears the entries, because the indices belong to one frame.
int WorldDrawing::LightIndexOf(const Object* claimedRoot) {
    for (RootLight& rootLight : m_rootLights)
        if (rootLight.root == claimedRoot) {
            if (rootLight.lightIndex < 0) rootLight.lightIndex = Frame::Current().AddLight(rootLight.sun);
            return rootLight.lightIndex;
        }
    m_rootLights.push_back({claimedRoot, nullptr, Frame::Current().AddLight(nullptr)});
    return m_rootLights.back().lightIndex;
}

void WorldDrawing::DrawAll() {
    m_rootLights.clear();
    world.Visit(s_type<Sun>, [this](Component& component) {
        const Object* claimedRoot = ClaimedRootOf(component.Host());
        // A sun visited later replaces an earlier one of the same root, so a root never has two
        // entries.
        for (RootLight& rootLight : m_rootLights)
            if (rootLight.root == claimedRoot) return void(rootLight.sun = static_cast<const Sun*>(&component));
        m_rootLights.push_back({claimedRoot, static_cast<const Sun*>(&component), -1});
    });
    Ref<Texture>& screen = ScreenTexture();
    // Also replaces the picture after a change of the screen's size, before anything opens it.
    if (!screen || screen->Width() != Screen::Width() || screen->Height() != Screen::Height())
        screen = Own(std::make_unique<Texture>(Screen::Width(), Screen::Height()));
    Frame& frame = Frame::Current();
    frame.Begin();
    // Lists with a target come first, so that the world and the interface can show those textures
    // in the same frame. Within both groups the lists keep the order in which they were queued.
    for (size_t i = 0; i < listCount; ++i)
        if (lists[i].hasTarget) DrawQueuedList(lists[i]);
    DrawWorld();
    for (size_t i = 0; i < listCount; ++i)
        if (!lists[i].hasTarget) DrawQueuedList(lists[i]);
    // With no camera and no list for the screen, nothing has opened the picture yet. It then
    // becomes black instead of keeping the last frame.
    if (!frame.HasOpened(*screen)) frame.Open(screen, Color{0, 0, 0, 1});
    frame.Draw();
    if (s_hasWindow) screen->inner->renderTarget->BlitInto(0);
}

// Collects the cameras, runs their effects, draws, and then empties the queue. The effects come
// before the drawing because `DrawWorld` needs their materials.
void WorldDrawing::Draw() {
    CollectCameras();
    // Effects also run without a window. Their code may destroy objects, so `m_effects` has references.
    m_effects.clear();
    for (const Camera* camera : m_cameras)
        for (Component* part : camera->Host()->Parts())
            if (part->IsEnabled() && part->Class() && part->Class()->Is(s_type<ImageEffect>))
                m_effects.emplace_back(static_cast<ImageEffect*>(part), nullptr);
    // An effect that throws is logged and its material stays null, so `DrawWorld` passes over it
    // and the others still run. An effect may also have been destroyed by one before it, hence the
    // test.
    for (auto& [effect, material] : m_effects)
        if (effect) LogExceptions([&, called = effect, to = &material] { *to = called->UpdateMaterial(); });
    // `m_cameras` has bare pointers, and an effect may just have destroyed or added a camera.
    if (!m_effects.empty()) CollectCameras();

    if (s_isOpen) ContinueUploads();
    if (s_isOpen && !Render::isDrawingOff) LogExceptions([this] { DrawAll(); });
    // Also runs if drawing is off or has thrown an exception. Otherwise the queue would grow from
    // frame to frame and keep its textures and renderers referenced.
    for (size_t i = 0; i < listCount; ++i) {  // drops the references, but keeps the lists' memory
        lists[i].camera = {};
        lists[i].target = {};
        for (DrawCall& call : lists[i].calls) {
            call.quads.buffer = {};
            call.texture = {};
            call.material = {};
            call.renderers.clear();
        }
    }
    listCount = 0;
}

static float AspectOf(const Frame& frame) { return float(frame.Width()) / float(frame.Height()); }

// Needs an opened target, because the aspect comes from the frame's current size. Both callers
// open theirs first.
void WorldDrawing::SetView(const Camera& camera) {
    View& view = Frame::Current().painter.view;
    const Object& host = *camera.Host();
    view.toPicture = camera.Projection(AspectOf(Frame::Current())) * camera.View();
    view.eye = host.Position();
    view.right = host.Right();
    view.up = host.Up();
    view.forward = host.Forward();
    view.isOrthographic = camera.isOrthographic;
}

void WorldDrawing::DrawWorld() {
    Frame& frame = Frame::Current();
    if (m_cameras.empty()) return;
    m_unclaimedRenderers.clear();
    // The boxes are worked out once here and then tested against every camera. Renderers without
    // materials are left out.
    world.Visit(s_type<Renderer>, [this](Component& component) {
        if (ClaimedRootOf(component.Host())) return;
        auto& renderer = static_cast<const Renderer&>(component);
        if (!renderer.materials.empty()) m_unclaimedRenderers.push_back({&renderer, renderer.WorldBounds()});
    });
    frame.painter.lightIndex = LightIndexOf(nullptr);
    for (const Camera* camera : m_cameras) {
        frame.Open(ScreenTexture(), camera->background);
        SetView(*camera);
        for (const UnclaimedRenderer& unclaimedRenderer : m_unclaimedRenderers) {
            if (!frame.painter.view.Sees(unclaimedRenderer.box)) continue;
            frame.painter.box = unclaimedRenderer.box;
            frame.painter.number = unclaimedRenderer.renderer->Number();
            unclaimedRenderer.renderer->Paint(frame.painter);
        }
        frame.AddShapes(frame.AddView(frame.painter.view), {});
        // An effect is applied after the shapes of its own camera and before the next camera
        // starts, so it doesn't change what later cameras draw.
        for (auto& [effect, material] : m_effects)
            if (material && effect && effect->Host() == camera->Host()) frame.ApplyEffect(*material);
    }
}

// -- draw lists
void WorldDrawing::DrawQueuedList(const QueuedList& list) {
    // The camera or the target may have been destroyed since the list was queued. `hasTarget`
    // remembers that there was a target; without it, such a list would land on the screen.
    if (!list.camera || !list.camera->Host() || (list.hasTarget && !list.target)) return;
    Frame& frame = Frame::Current();
    frame.Open(list.hasTarget ? list.target : ScreenTexture(), list.camera->background);
    SetView(*list.camera);
    int view = frame.AddView(frame.painter.view);
    for (const DrawCall& call : list.calls) {
        if (call.alpha <= 0) continue;
        // If a call has both, the renderers win. The list refers to a shared buffer, whose size
        // may have changed since, so the range is tested again: first 10 and count 5 need 60
        // vertices. A range that doesn't fit is skipped.
        if (!call.renderers.empty())
            AddShapes(call, *list.camera);
        else if (call.quads.buffer && call.quads.count > 0 &&
                 size_t(call.quads.first + call.quads.count) * 4 <= call.quads.buffer->vertices.size())
            frame.AddRectangles(call, view);
    }
}

// Returns the bounding box of `call.window` on the render target, in whole pixels.
static Rect PixelBox(const DrawCall& call, const Matrix4& toPicture, const Frame& frame) {
    // Starts with the limits swapped, so the first corner sets both.
    Vector2 low(1e9f), high(-1e9f);
    // The bits of `i` choose the corner: 1 is right, 2 is top, 3 is both. All four are needed,
    // because a rotated window can have its extremes at any of them.
    for (int i = 0; i < 4; ++i) {
        Vector4 corner(call.window.x + (i & 1 ? call.window.width : 0),
                       call.window.y + (i & 2 ? call.window.height : 0), 0, 1);
        Vector4 projected = toPicture * call.matrix * corner;
        // Goes from -1..1 to pixels: with a width of 800, an x of 0.5 becomes (0.5 * 0.5 + 0.5) *
        // 800 = 600.
        Vector2 at = (Vector2(projected) / projected.w * 0.5f + 0.5f) * Vector2(frame.Width(), frame.Height());
        low = min(low, at);
        high = max(high, at);
    }
    low = clamp(round(low), Vector2(0), Vector2(frame.Width(), frame.Height()));
    // Clamping from `low` upwards means that the size is never negative. A window beside the
    // picture gets a width or height of 0, and `AddShapes` then draws nothing.
    high = clamp(round(high), low, Vector2(frame.Width(), frame.Height()));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void WorldDrawing::AddShapes(const DrawCall& call, const Camera& camera) {
    Frame& frame = Frame::Current();
    Rect clip{0, 0, float(frame.Width()), float(frame.Height())};
    if (call.window.width > 0 || call.window.height > 0) clip = PixelBox(call, frame.painter.view.toPicture, frame);
    if (clip.width < 1 || clip.height < 1) return;
    // Put back at the end. The next call's `PixelBox` reads `view.toPicture` and needs the matrix
    // from `SetView`, not the one with the camera's scale.
    View oldView = frame.painter.view;
    // Unlike Camera::View, this matrix includes the camera's scale: the near and far plane are in its local units.
    frame.painter.view.toPicture = camera.Projection(AspectOf(frame)) * inverse(camera.Host()->Matrix());
    for (const Ref<Renderer>& rendererRef : call.renderers) {
        // Renderers may have been destroyed, disabled or emptied since the list was queued.
        if (!rendererRef || !rendererRef->IsEnabled() || !rendererRef->Host() || !rendererRef->Host()->IsActive() ||
            rendererRef->materials.empty())
            continue;
        frame.painter.box = rendererRef->WorldBounds();
        if (!frame.painter.view.Sees(frame.painter.box)) continue;
        frame.painter.number = rendererRef->Number();
        // Models below a claimed root get that root's sun. One that isn't claimed gives null here
        // and gets the world's.
        frame.painter.lightIndex = LightIndexOf(ClaimedRootOf(rendererRef->Host()));
        rendererRef->Paint(frame.painter);
    }
    // Adding 0.5 rounds to the nearest value: 255 at an alpha of 0.5 becomes 128, not 127.
    if (call.alpha < 1)
        for (StripVertex& vertex : frame.painter.strips)  // particles, trails and lines
            vertex.tint[3] = std::uint8_t(float(vertex.tint[3]) * call.alpha + 0.5f);
    frame.AddShapes(frame.AddView(frame.painter.view), clip);
    frame.painter.view = oldView;
}

// -- public functions
void Render::Attach(World& world) {
    // A second call must not add the handlers again, or trails and particles would advance twice a
    // frame.
    if (WorldDrawing::Find(world)) return;
    // Both handlers share ownership, so the drawing lives as long as one of them.
    auto drawing = std::make_shared<WorldDrawing>(world);
    world.OnEffects.Add(nullptr, [drawing](float delta) { drawing->Update(delta); });
    world.OnDraw.Add(nullptr, [drawing](float) { drawing->Draw(); });
}

// Uploads a loaded resource now, so that the first frame that draws it isn't delayed.
static void UploadAsset(Asset& asset) {
    // While `Preparing::isAhead` is set, a texture goes to `UploadLater` instead of being prepared
    // on the spot. Meshes are uploaded at once in either case.
    if (auto* texture = dynamic_cast<Texture*>(&asset)) {
        if (Preparing::isAhead)
            UploadLater(*texture);
        else
            texture->inner->PrepareForUse();
    }
    if (auto* mesh = dynamic_cast<Mesh*>(&asset)) UploadMesh(*mesh);
    if (auto* model = dynamic_cast<Template*>(&asset); model && model->root)
        Frame::Current().MergeShapesOf(*model->root);
}

unsigned Render::ContextNumber() { return s_contextNumber; }

// May be called again. In the same context the mark is still a buffer, so the number, the counts
// and the screen's picture stay. In a new one they start anew, and the changed number tells others
// that their things on the card are lost.
void Render::Open() {
    s_isOpen = true;
    static GLuint s_contextMark = 0;  // a buffer; if it is missing, the context is new
    if (!glIsBuffer(s_contextMark)) {
        ++s_contextNumber;
        Counts() = {};
        ScreenTexture() = {};
        glGenBuffers(1, &s_contextMark);
        // `glGenBuffers` only reserves a name. `glIsBuffer` is false until the name has been bound
        // once, so without this line every call would look like a new context.
        glBindBuffer(GL_ARRAY_BUFFER, s_contextMark);
    }
    Preparing::Prepare = UploadAsset;
    // Framebuffer 0 is the window's. A context without a window surface reports it as incomplete,
    // and `DrawAll` then leaves out the copy to the window.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    s_hasWindow = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}
bool Render::IsOpen() { return s_isOpen; }
RenderCounts& Render::Counts() {
    static RenderCounts counts;
    return counts;
}
void Render::Close() {
    // Released while the context still exists.
    ScreenTexture() = {};
    Preparing::Prepare = {};
    s_isOpen = false;
}

void Render::ClaimForDrawLists(Ref<Object> object) {
    WorldDrawing* drawing = WorldDrawing::Current();
    if (!drawing || !object ||
        std::find(drawing->claimedObjects.begin(), drawing->claimedObjects.end(), object) !=
            drawing->claimedObjects.end())
        return;
    drawing->claimedObjects.push_back(std::move(object));
    // Updates `isClaimed` at once, instead of leaving the old value until the next `Draw`.
    drawing->CollectCameras();
}

void Render::Draw(Ref<Camera> camera, const DrawList& list, Ref<Texture> target) {
    WorldDrawing* drawing = WorldDrawing::Current();
    if (!drawing || !camera) return;
    // Set before the test of `s_isOpen`, so the camera's aspect is also right for code that runs
    // without drawing. It is 0 if there is no target.
    camera->aspect = target ? float(target->Width()) / float(target->Height()) : 0;
    if (!s_isOpen) return;
    // Entries of earlier frames are reused; the queue only grows when more lists are waiting than
    // ever before.
    if (drawing->listCount == drawing->lists.size()) drawing->lists.emplace_back();
    WorldDrawing::QueuedList& newList = drawing->lists[drawing->listCount++];
    newList.camera = std::move(camera);
    newList.calls = list;
    // Must come before the next line, which moves `target` away and leaves nothing to test.
    newList.hasTarget = bool(target);
    newList.target = std::move(target);
}

// Gives empty bytes if drawing is closed or no picture has been made yet.
Bytes Render::TakePicture() {
    const Ref<Texture>& screen = ScreenTexture();
    if (!s_isOpen || !screen || !screen->inner->renderTarget) return {};
    int width = screen->Width(), height = screen->Height();
    Bytes pixels(size_t(width) * size_t(height) * 4);
    screen->inner->renderTarget->Finish();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen->inner->renderTarget->FinishedFramebuffer());
    // Rows follow each other without padding, so pixel i starts at byte 4 * i.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    Bytes rgbRows(size_t(width) * size_t(height) * 3);
    // Leaves out the alpha: pixel 2 moves from byte 8 to byte 6.
    for (size_t i = 0; i < size_t(width) * size_t(height); ++i) std::memcpy(&rgbRows[i * 3], &pixels[i * 4], 3);
    return WritePng(width, height, rgbRows);
}
