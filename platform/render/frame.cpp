/*
 * Collects one frame as a list of steps and then replays that list through OpenGL. After Begin,
 * Open chooses a target, AddView and AddLight append uniform data to the painter's blocks and
 * return its position, and AddShapes, AddRectangles and ApplyEffect queue work for the open
 * target. Shapes become batches that refer by index to shared arrays of matrix rows, strip
 * vertices and blocks. Draw uploads those arrays once and walks the steps in order, remembering
 * the card's state to skip redundant calls. Steps keep plain pointers, so the queued draw calls,
 * materials and textures must stay alive and in place until Draw returns.
 */
#include "render/frame.h"

#include <algorithm>

#include "world/world.h"

static constexpr int TRANSLUCENT = 2500;  // materials in this queue and later ones are translucent

Frame& Frame::Current() {
    static Frame* frame = new Frame;  // never destroyed: OpenGL objects end with their context
    return *frame;
}

// -- collecting the frame's steps
void Frame::CreateContextObjects() {
    m_context = CreationContext();
    for (GLuint* buffer : {&m_blocksBuffer, &m_rowsBuffer, &m_stripsBuffer, &m_trianglesBuffer})
        glGenBuffers(1, buffer);
    // The new index buffer is empty, so this makes EnsureTriangles fill it even if the buffer of
    // an earlier context was large enough.
    m_maxRectangles = 0;
    m_stripLayout = MakeStripLayout(m_stripsBuffer, m_trianglesBuffer);
    // OpenGL's core profile draws nothing without a bound vertex array, even when no attributes
    // are read, as in DrawEffect.
    glGenVertexArrays(1, &m_emptyLayout);
    // A bound sampler overrides the filter and wrap settings of the texture itself, so one texture
    // can repeat on shapes and be clamped in the interface.
    for (GLuint* sampler : {&m_repeatSampler, &m_clampSampler}) {
        glGenSamplers(1, sampler);
        glSamplerParameteri(*sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        glSamplerParameteri(*sampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        for (const int wrapAxis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glSamplerParameteri(*sampler, GLenum(wrapAxis), sampler == &m_repeatSampler ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    }
    // OpenGL reports bytes, but block positions count Vector4s of 16 bytes: an alignment of 256
    // becomes 16. The initial value remains if the query fails.
    GLint alignment = 256;
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
    painter.blockAlignment = std::max(1, alignment / int(sizeof(Vector4)));
    // A single texel with all four channels at 255, which SetShaderValues binds for picture slots
    // that have no texture.
    m_whiteTexture = std::make_unique<Texture>(1, 1);
    m_whiteTexture->Write(0, 0, 1, 1, Bytes(4, 255));
    m_mergedBatches.RebuildBatches();
}

void Frame::Begin() {
    if (!m_context || !m_context->IsValid()) CreateContextObjects();
    BuildNextProgram();
    UnloadUnusedTextures();
    m_mergedBatches.RemoveDeadBatches();
    m_steps.clear();
    m_batches.clear();
    m_matrixRows.clear();
    m_stripVertices.clear();
    m_openedTextures.clear();
    painter.Clear();
    // AddShapes also calls painter.Clear() in the middle of a frame, when the blocks must survive
    // because views, lights and bones are addressed by their position in them. They are therefore
    // emptied separately, here.
    painter.blocks.clear();
    m_targetTexture = nullptr;
    m_renderTarget = nullptr;
}

// The returned reference is valid until the next Add, which may move the steps. Fields that the
// caller doesn't set are zero or null.
Frame::Step& Frame::Add(Step::Kind kind) {
    Step& step = m_steps.emplace_back();
    step.kind = kind;
    return step;
}

// Runs when Open switches to another target, so that the old one is finished before the steps of
// the new one.
void Frame::Close() {
    if (m_targetTexture) Add(Step::Finish).target = m_targetTexture;
    m_targetTexture = nullptr;
}

// Opening A, B and then A again clears A's colours once: the second time its picture is kept and
// just its depth is cleared. Opening the current target again adds no Bind, but still clears the
// depth.
void Frame::Open(const Ref<Texture>& target, Color background) {
    Texture* openedTexture = &*target;
    if (openedTexture != m_targetTexture) {
        Close();
        m_targetTexture = openedTexture;
        // The render target is made while collecting, not in Draw, because Width and Height read
        // it as soon as Open returns.
        m_renderTarget = &openedTexture->inner->EnsureRenderTarget();
        Add(Step::Bind).target = openedTexture;
    }
    Step& clearStep = Add(Step::Clear);
    clearStep.clearsColors = !HasOpened(*openedTexture);
    clearStep.background = background;
    if (clearStep.clearsColors) m_openedTextures.push_back(openedTexture);
}

bool Frame::HasOpened(const Texture& target) const {
    return std::find(m_openedTextures.begin(), m_openedTextures.end(), &target) != m_openedTextures.end();
}

// Writes six Vector4s: the four matrix columns, the eye and the time. Draw binds exactly six from
// the returned position, and DrawRectangles reads the first four back, so a change of the layout
// must be made in all these places and in the shaders.
int Frame::AddView(const View& view) {
    int blockIndex = painter.StartBlock();
    const Matrix4& m = view.toPicture;
    // The time starts again from zero each hour: 7250 seconds become 50.
    float time = float(std::fmod(WorldClock().now, 3600.));  // large floats are too imprecise for smooth waves
    painter.blocks.insert(painter.blocks.end(), {m[0], m[1], m[2], m[3], Vector4(view.eye, 1), Vector4(time, 0, 0, 0)});
    return blockIndex;
}

// Writes five Vector4s, the number that DrawBatch binds. The first points towards the sun, hence
// the negated forward direction; without a sun the light comes from straight above, along the y
// axis.
int Frame::AddLight(const Sun* sun) {
    int blockIndex = painter.StartBlock();
    static const Sun::Light s_defaultLight{{0.7f, 0.7f, 0.7f, 1}, {0.5f, 0.5f, 0.5f, 1}};
    const Vector4 toSun = sun ? Vector4(-sun->Host()->Forward(), 0) : Vector4(0, 1, 0, 0);
    const Sun::Light& light = sun ? sun->FiniteLight() : s_defaultLight;
    painter.blocks.insert(painter.blocks.end(), {toSun, light.color, light.ambient, light.fog, light.fogReach});
    return blockIndex;
}

void Frame::AddRectangles(const DrawCall& call, int viewIndex) {
    Step& step = Add(Step::Rectangles);
    step.call = &call;
    step.viewIndex = viewIndex;
}

// Needs an open target, because DrawEffect dereferences the one stored here.
void Frame::ApplyEffect(const Material& material) {
    Step& step = Add(Step::Effect);
    step.target = m_targetTexture;
    step.material = &material;
}

// Sorts opaque items by material and mesh, so that equal ones share a draw call, and transparent ones from far to near.
static bool IsBefore(const ShapePainter::Item& a, const ShapePainter::Item& b) {
    if (a.queue != b.queue) return a.queue < b.queue;
    // The number settles equal distances. std::sort isn't stable, so without it such items could
    // swap places from one frame to the next and flicker where they overlap.
    if (a.queue >= TRANSLUCENT) return a.distance != b.distance ? a.distance > b.distance : a.number < b.number;
    if (a.material != b.material) return a.material->number < b.material->number;
    if (a.overrideSetNumber != b.overrideSetNumber) return a.overrideSetNumber < b.overrideSetNumber;
    if (a.slotOverrideSetNumber != b.slotOverrideSetNumber) return a.slotOverrideSetNumber < b.slotOverrideSetNumber;
    // Shapes without a mesh count as number 0.
    if (a.mesh != b.mesh) return (a.mesh ? a.mesh->number : 0) < (b.mesh ? b.mesh->number : 0);
    return a.number < b.number;
}

// Compares what DrawBatch sets once for a whole batch. The mesh is left out on purpose: merged
// batches combine different meshes, and AddToBatch compares it itself.
static bool CanShareDrawCall(const ShapePainter::Item& a, const ShapePainter::Item& b) {
    return a.material == b.material && a.format == b.format && a.lightIndex == b.lightIndex &&
           a.isMirrored == b.isMirrored && a.shader == b.shader && a.overrideSetNumber == b.overrideSetNumber &&
           a.slotOverrideSetNumber == b.slotOverrideSetNumber;
}

// Draws many shapes in one call by treating the merged mesh as a skinned one, with each shape's
// matrix as a bone. The position in the list is the bone's number, so absent shapes keep their
// place as null and get a zero matrix, which collapses their triangles to a point. At least one
// entry must not be null, as it supplies the material, light and shader for all.
void Frame::AddMergedBatch(const GpuMesh& mesh) {
    const auto& shapes = m_mergedBatches.shapes;
    Batch& batch = m_batches.emplace_back();
    static_cast<ShapePainter::Item&>(batch) = **std::ranges::find_if(shapes, std::identity());
    batch.mesh = &mesh;
    batch.format = VertexFormat::Skin;
    batch.instanceCount = 1;
    // The matrices are bound as a uniform range, whose offset has to be aligned, so they need a
    // block of their own.
    batch.first = painter.StartBlock();
    for (const ShapePainter::Item* item : shapes) {
        // OpenGL matrices are stored by columns; transposing gives the rows. Three are enough
        // because the fourth row of such a transform is 0, 0, 0, 1.
        const Matrix4 rows = item ? transpose(*item->matrix) : Matrix4(0);
        painter.blocks.insert(painter.blocks.end(), {rows[0], rows[1], rows[2]});
    }
}

void Frame::AddToBatch(const ShapePainter::Item& item, int firstBatch) {
    // Batches before firstBatch belong to earlier steps, which may have another view or clip, so
    // they are not extended. Skinned items are never joined, because each needs its own bones.
    bool fitsLastBatch = int(m_batches.size()) > firstBatch && item.format != VertexFormat::Skin &&
                         m_batches.back().mesh == item.mesh && CanShareDrawCall(m_batches.back(), item);
    if (!fitsLastBatch) {
        Batch& batch = m_batches.emplace_back();
        static_cast<ShapePainter::Item&>(batch) = item;
        batch.instanceCount = 0;
        // For a skinned item, first keeps the copied value, the position of its bones in the
        // blocks. For the other formats it is replaced by a position in the frame's own arrays.
        if (item.format == VertexFormat::Mesh) batch.first = int(m_matrixRows.size());
        // The count copied from the item is reset because it is added again below. Strips of 8 and
        // 12 vertices thus give a batch of 20, drawn with 30 indices.
        if (item.format == VertexFormat::Strip) batch.first = int(m_stripVertices.size()), batch.count = 0;
    }
    ++m_batches.back().instanceCount;
    if (item.format == VertexFormat::Mesh) {
        Matrix4 rows = transpose(*item.matrix);
        m_matrixRows.insert(m_matrixRows.end(), {rows[0], rows[1], rows[2]});
    } else if (item.format == VertexFormat::Strip) {
        // Copying the strips in drawing order puts those of one batch next to each other, so a
        // single range covers them.
        auto from = painter.strips.begin() + item.first;
        m_stripVertices.insert(m_stripVertices.end(), from, from + item.count);
        m_batches.back().count += item.count;
    }
}

// Turns the painter's current items into batches and empties the painter, so each view's items
// must be added before this call and the next view's after it.
void Frame::AddShapes(int viewIndex, const Rect& clip) {
    auto& items = painter.items;
    std::sort(items.begin(), items.end(), IsBefore);
    Step& step = Add(Step::Shapes);
    step.viewIndex = viewIndex;
    step.clip = clip;
    step.first = int(m_batches.size());
    for (size_t i = 0, end; i < items.size(); i = end) {
        end = i + 1;
        // Merging ignores the order within a run, which is harmless for opaque meshes as the depth
        // test sorts them out. Translucent items form runs of one and keep their order from far to
        // near, though AddToBatch may still join equal neighbours.
        const bool canMerge = items[i].format == VertexFormat::Mesh && items[i].queue < TRANSLUCENT;
        while (canMerge && end < items.size() && CanShareDrawCall(items[i], items[end])) ++end;
        m_similarItems.clear();
        for (size_t at = i; at < end; ++at) m_similarItems.push_back(&items[at]);
        // Merged meshes come first, until TakeBatch returns null. The items that are still listed
        // then are drawn with instancing.
        while (const GpuMesh* mesh = canMerge ? m_mergedBatches.TakeBatch(m_similarItems) : nullptr)
            AddMergedBatch(*mesh);
        for (const ShapePainter::Item* item : m_similarItems) AddToBatch(*item, step.first);
    }
    step.count = int(m_batches.size()) - step.first;
    // The batches hold copies of their items, so nothing in them depends on the painter's list any
    // longer.
    painter.Clear();
}

// -- drawing on the graphics card
void Frame::EnsureTriangles(int rectangleCount) {
    if (rectangleCount <= m_maxRectangles) return;
    // Doubling keeps slowly growing frames from refilling the buffer each time: 100 rectangles
    // reserve 4096, and 5000 reserve 10000.
    m_maxRectangles = std::max(rectangleCount * 2, 4096);
    std::vector<std::uint32_t> indices;
    indices.reserve(size_t(m_maxRectangles) * 6);
    // Each rectangle has four consecutive vertices. The first gets the triangles 0, 2, 1 and 0, 3,
    // 2, the second 4, 6, 5 and 4, 7, 6. This pattern doesn't depend on the vertices, so strips
    // and interface quads share the buffer.
    for (std::uint32_t i = 0; i < std::uint32_t(m_maxRectangles) * 4; i += 4)
        indices.insert(indices.end(), {i, i + 2, i + 1, i, i + 3, i + 2});
    // The index buffer binding is part of the bound vertex array. Without this line, the next one
    // would replace the indices of whichever mesh layout was bound last.
    glBindVertexArray(0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_trianglesBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof indices[0]), indices.data(),
                 GL_STATIC_DRAW);
}

// Replacing the whole storage lets the driver hand out fresh memory instead of waiting until the
// card has finished reading the previous frame's data.
void Frame::FillBuffers() const {
    auto upload = [](GLenum kind, GLuint buffer, const auto& list) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, GLsizeiptr(list.size() * sizeof list[0]), list.data(), GL_STREAM_DRAW);
    };
    upload(GL_UNIFORM_BUFFER, m_blocksBuffer, painter.blocks);
    upload(GL_ARRAY_BUFFER, m_stripsBuffer, m_stripVertices);
    upload(GL_ARRAY_BUFFER, m_rowsBuffer, m_matrixRows);
}

void Frame::Upload() {
    painter.blocks.resize(painter.blocks.size() + MAX_BONES * 3);  // padding: each skeleton is bound at maximum size
    FillBuffers();
    EnsureTriangles(int(m_stripVertices.size() / 4));
    for (const Step& step : m_steps)
        if (step.kind == Step::Rectangles) {
            // The quads are drawn from an offset into the shared indices, so these must reach the
            // end of the range, not just cover its length.
            EnsureTriangles(step.call->quads.first + step.call->quads.count);
            UploadQuads(*step.call->quads.buffer, m_trianglesBuffer);
        }
}

static void SetCapability(GLenum capability, bool isOn) {
    if (isOn)
        glEnable(capability);
    else
        glDisable(capability);
}

void Frame::SetBlendState(BlendState state) {
    // Packs the flags into one number to compare them at once: a depth test with depth writes but
    // no blending is 2 + 4 = 6. The initial -1 equals no combination and so forces the first
    // change.
    int newState = state.isOn | state.testsDepth << 1 | state.writesDepth << 2;
    if (newState == m_blendState) return;
    m_blendState = newState;
    SetCapability(GL_BLEND, state.isOn);
    SetCapability(GL_DEPTH_TEST, state.testsDepth);
    glDepthMask(state.writesDepth);
}

// Reads the values that SetShaderValues has resolved into the slots, so it must be called after
// that, for the same batch.
static bool IsTranslucent(const Program& program) {
    static const int s_alphaId = PropertyId("_Alpha"), s_colorId = PropertyId("_Color");
    return std::ranges::any_of(program.slots, [](const Program::Slot& slot) {
        return (slot.property->id == s_alphaId && slot.value.x < 1) ||
               (slot.property->id == s_colorId && slot.value.w < 1);
    });
}

// While on, alpha decides how many of a pixel's samples are drawn, and isn't written, so the picture stays opaque.
void Frame::SetAlphaToCoverage(bool isOn) {
    if (std::exchange(m_isAlphaToCoverageOn, isOn) == isOn) return;
    SetCapability(GL_SAMPLE_ALPHA_TO_COVERAGE, isOn);
    glColorMask(true, true, true, !isOn);
}

void Frame::SetCulling(Culling state) {
    int newState = state.isOn | state.isMirrored << 1;
    if (newState == m_cullState) return;
    m_cullState = newState;
    SetCapability(GL_CULL_FACE, state.isOn);
    // A mirroring matrix reverses the winding of triangles, so their front faces run the other way
    // round.
    glFrontFace(state.isMirrored ? GL_CCW : GL_CW);
}

void Frame::BindProgram(const Program& program) {
    if (m_program == program.handle) return;
    m_program = program.handle;
    glUseProgram(program.handle);
}

// The unit must be below 4, the size of the remembered arrays. Texture and sampler are compared
// separately, as either can change alone.
void Frame::SetTexture(int unit, Texture& texture, bool isClamped) {
    GLuint handle = texture.inner->PrepareForUse(), sampler = isClamped ? m_clampSampler : m_repeatSampler;
    if (m_textures[unit] != handle) {
        m_textures[unit] = handle;
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
        glBindTexture(GL_TEXTURE_2D, handle);
    }
    if (m_samplers[unit] != sampler) {
        m_samplers[unit] = sampler;
        glBindSampler(GLuint(unit), sampler);
    }
}

// Overrides for a material slot take precedence over those of the renderer, and these over the material's values.
static void ResolveValues(Program& program, const Frame::ValueSources& sources) {
    for (Program::Slot& slot : program.slots) {
        const bool isPicture = slot.property->kind == ShaderInfo::PropertyKind::Picture;
        // Value and picture are searched for independently. If the renderer overrides just the
        // tiling of a picture, the texture still comes from the material.
        const ShaderValues::Entry *value = nullptr, *picture = nullptr;
        for (const ShaderValues* values : {sources.slotOverrides, sources.rendererOverrides,
                                           sources.material ? &sources.material->values : nullptr}) {
            const ShaderValues::Entry* entry = values ? values->Find(slot.property->id) : nullptr;
            if (!value && entry && entry->hasValue) value = entry;
            if (!picture && entry && entry->hasTexture) picture = entry;
        }
        // The value of a picture is its tiling, scale then offset, so by default it is scaled by 1
        // and not shifted.
        slot.value = value ? value->value : isPicture ? Vector4(1, 1, 0, 0) : slot.property->value;
        // An entry whose texture was set to nothing still hides those of lower precedence, and the
        // slot then shows the white texture.
        slot.texture = picture && picture->texture ? &*picture->texture : nullptr;
    }
}

void Frame::SetShaderValues(Program& program, const ValueSources& sources, Texture* mainTexture, WrapMode wrapMode) {
    BindProgram(program);
    const bool hasNoOverrides = !sources.slotOverrides && !sources.rendererOverrides;
    // Consecutive draws with the same material and no overrides reuse the resolved slots. After a
    // draw with overrides the slots hold foreign values, so isResolved becomes false and the next
    // draw resolves again.
    if (!hasNoOverrides || !program.isResolved || program.material != sources.material) ResolveValues(program, sources);
    program.isResolved = hasNoOverrides;
    program.material = sources.material;
    for (Program::Slot& slot : program.slots) {
        // Uniforms belong to their program and keep their values while others are in use, so each
        // slot can remember what was sent last and skip equal values.
        const bool hasChanged = !(std::exchange(slot.sentValue, slot.value) == slot.value);
        if (slot.property->kind == ShaderInfo::PropertyKind::Picture) {
            // The main texture, that of a draw call or the picture under an effect, replaces just
            // the one in unit 0.
            Texture* texture = mainTexture && slot.unit == 0 ? mainTexture
                               : slot.texture                ? slot.texture
                                                             : m_whiteTexture.get();
            SetTexture(slot.unit, *texture, wrapMode == WrapMode::Clamped);
            if (hasChanged) glUniform4fv(slot.tilingLocation, 1, &slot.value.x);
            const float flag = texture->inner->isPremultiplied;
            if (std::exchange(slot.sentPremultiplied, flag) != flag) glUniform1f(slot.premultipliedLocation, flag);
        } else if (hasChanged) {
            if (slot.property->kind == ShaderInfo::PropertyKind::Number)
                glUniform1f(slot.location, slot.value.x);
            else
                glUniform4fv(slot.location, 1, &slot.value.x);
        }
    }
}

void Frame::DrawBatch(const Batch& batch) {
    Program& program = ProgramOf(*batch.shader, batch.format);
    SetShaderValues(program, {batch.material, batch.slotOverrides, batch.overrides}, nullptr, WrapMode::Repeated);
    SetBlendState(
        {.isOn = batch.shader->queue >= TRANSLUCENT, .testsDepth = true, .writesDepth = !batch.shader->isTwoSided});
    // Has to follow SetShaderValues, because IsTranslucent looks at the slots filled there.
    SetAlphaToCoverage(batch.shader->usesAlphaToCoverage && IsTranslucent(program));
    SetCulling(
        {.isOn = !batch.shader->isTwoSided && batch.format != VertexFormat::Strip, .isMirrored = batch.isMirrored});
    // Draw resets the remembered index to -1, so the first batch of a frame binds its light in any
    // case.
    if (m_lightIndex != batch.lightIndex) {
        m_lightIndex = batch.lightIndex;
        glBindBufferRange(GL_UNIFORM_BUFFER, LightBlock, m_blocksBuffer, m_lightIndex * GLintptr(sizeof(Vector4)),
                          5 * sizeof(Vector4));
    }
    Submit(batch);
}

static void CountDrawCall(int indexCount) {
    ++Render::Counts().drawCalls;
    Render::Counts().triangles += indexCount / 3;
}

void Frame::Submit(const Batch& batch) const {
    if (batch.format == VertexFormat::Strip) {
        // Four vertices make a rectangle of six indices. A batch that starts at vertex 40 starts
        // at rectangle 10, index 60 and therefore byte 240.
        CountDrawCall(batch.count / 4 * 6);
        glBindVertexArray(m_stripLayout);
        glDrawElements(GL_TRIANGLES, batch.count / 4 * 6, GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(size_t(batch.first) / 4 * 6 * sizeof(std::uint32_t)));
        return;
    }
    CountDrawCall(batch.mesh->indexCount * (batch.format == VertexFormat::Skin ? 1 : batch.instanceCount));
    glBindVertexArray(batch.mesh->layout);
    if (batch.format == VertexFormat::Skin) {
        glBindBufferRange(GL_UNIFORM_BUFFER, BoneBlock, m_blocksBuffer, batch.first * GLintptr(sizeof(Vector4)),
                          MAX_BONES * 3 * sizeof(Vector4));
        glDrawElements(GL_TRIANGLES, batch.mesh->indexCount, GL_UNSIGNED_INT, nullptr);
        return;
    }
    // Points the instance attributes at this batch's first matrix: with first = 6, its rows start
    // at bytes 96, 112 and 128. The pointers refer to the buffer bound to GL_ARRAY_BUFFER, so the
    // caller must have bound m_rowsBuffer, as Draw does before its batches.
    for (GLuint row = 0; row < 3; ++row)
        glVertexAttribPointer(MatrixRow0 + row, 4, GL_FLOAT, false, 3 * sizeof(Vector4),
                              reinterpret_cast<void*>((size_t(batch.first) + row) * sizeof(Vector4)));
    glDrawElementsInstanced(GL_TRIANGLES, batch.mesh->indexCount, GL_UNSIGNED_INT, nullptr, batch.instanceCount);
}

void Frame::DrawRectangles(const Step& step) {
    static const ShaderInfo& s_interfaceShader = *FindShader("Interface");
    const DrawCall& call = *step.call;
    const ShaderInfo& shader = call.material ? call.material->Shader() : s_interfaceShader;
    Program& program = ProgramOf(shader, VertexFormat::Quad);
    SetShaderValues(program, {call.material ? &*call.material : nullptr}, call.texture ? &*call.texture : nullptr,
                    WrapMode::Clamped);
    // There is no depth test, so later rectangles cover earlier ones.
    SetBlendState({.isOn = true});
    SetCulling({});
    // The view's matrix is read back from the blocks, to be combined with that of the call here
    // instead of in the shader.
    const Vector4* viewColumns = &painter.blocks[size_t(step.viewIndex)];
    Matrix4 toScreen = Matrix4(viewColumns[0], viewColumns[1], viewColumns[2], viewColumns[3]) * call.matrix;
    glUniformMatrix4fv(program.toScreenLocation, 1, false, &toScreen[0].x);
    constexpr float far = 1e9f;
    const Rect& window = call.window;
    // A window without any size means no limit, expressed as bounds too far away to cut anything
    // off.
    if (window.width > 0 || window.height > 0)
        glUniform4f(program.windowLocation, window.x, window.y, window.x + window.width, window.y + window.height);
    else
        glUniform4f(program.windowLocation, -far, -far, far, far);
    glUniform2f(program.softnessLocation, call.softness.x, call.softness.y);
    glUniform1f(program.fadeLocation, std::clamp(call.alpha, 0.f, 1.f));
    glBindVertexArray(call.quads.buffer->gpuBuffers->layout);
    CountDrawCall(call.quads.count * 6);
    glDrawElements(GL_TRIANGLES, call.quads.count * 6, GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(size_t(call.quads.first) * 6 * sizeof(std::uint32_t)));
}

void Frame::DrawEffect(const Step& step) {
    Texture& picture = *step.target;
    // The effect reads the target's own picture as its main texture, so drawing into the target is
    // finished first and the target is then bound again for the result.
    picture.inner->renderTarget->Finish();
    picture.inner->renderTarget->Bind();
    const ShaderInfo& shader = step.material->Shader();
    Program& program = ProgramOf(shader, VertexFormat::Image);
    SetShaderValues(program, {step.material}, &picture, WrapMode::Clamped);
    SetBlendState({});
    SetCulling({});
    glBindVertexArray(m_emptyLayout);
    CountDrawCall(3);
    // The empty layout supplies no vertex data, so the shader has to derive the three corners from
    // the vertex number.
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void Frame::Draw() {
    m_targetTexture = nullptr;  // no Close(): the caller copies the screen's render target directly to the window
    Upload();
    ForgetMaterials();
    Render::Counts().drawCalls = Render::Counts().triangles = 0;
    // Other code may have changed OpenGL's state since the last frame, so the remembered state is
    // set to values that no real object or combination has.
    m_program = 0;
    m_blendState = m_cullState = m_lightIndex = -1;
    std::fill(std::begin(m_textures), std::end(m_textures), 0);
    std::fill(std::begin(m_samplers), std::end(m_samplers), 0);
    // Colours are expected to be multiplied by their alpha already. The clear colour below follows
    // the same rule: red 1 with alpha 0.5 is cleared as 0.5.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);
    auto clear = [&](GLbitfield buffers) {
        // glClear leaves the depth alone while depth writes are off. Switching them on here
        // bypasses SetBlendState, so its remembered state must be dropped.
        glDepthMask(true);
        m_blendState = -1;
        glClear(buffers);
    };
    for (const Step& step : m_steps) switch (step.kind) {
            case Step::Bind: step.target->inner->renderTarget->Bind(); break;
            case Step::Finish: step.target->inner->renderTarget->Finish(); break;
            case Step::Clear: {
                Color color = step.background;
                glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
                clear(GL_DEPTH_BUFFER_BIT | (step.clearsColors ? GL_COLOR_BUFFER_BIT : 0));
                break;
            }
            case Step::Shapes: {
                bool isClipped = step.clip.width > 0 || step.clip.height > 0;
                if (isClipped) {
                    glEnable(GL_SCISSOR_TEST);
                    glScissor(int(step.clip.x), int(step.clip.y), int(step.clip.width), int(step.clip.height));
                    // The scissor also limits glClear, so just the depth inside the clip is reset
                    // and the shapes appear on top of the picture drawn there before.
                    clear(GL_DEPTH_BUFFER_BIT);
                }
                glBindBufferRange(GL_UNIFORM_BUFFER, ViewBlock, m_blocksBuffer,
                                  step.viewIndex * GLintptr(sizeof(Vector4)), 6 * sizeof(Vector4));
                glBindBuffer(GL_ARRAY_BUFFER, m_rowsBuffer);
                for (int i = 0; i < step.count; ++i) DrawBatch(m_batches[size_t(step.first + i)]);
                // Alpha to coverage blocks writing alpha, which would also affect later clears,
                // rectangles and effects. Ending each step with it off also keeps the flag right
                // across frames, as Draw doesn't reset it.
                SetAlphaToCoverage(false);
                if (isClipped) glDisable(GL_SCISSOR_TEST);
                break;
            }
            case Step::Rectangles: DrawRectangles(step); break;
            case Step::Effect: DrawEffect(step); break;
        }
    // Keeps later changes of the index buffer binding from altering the layout that was drawn
    // last.
    glBindVertexArray(0);
}
