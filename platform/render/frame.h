// Draws one frame in two phases: first collects everything to draw, then sends it to the graphics card.
#pragma once
#include "render/merged_batches.h"

class Frame {
public:
    static Frame& Current();
    // First phase: collects what to draw. After Open, everything is drawn into that render target.
    void Begin();
    void Open(const Ref<Texture>& target, Color background);  // clears its colours at the first call in a frame
    bool HasOpened(const Texture& target) const;
    int AddView(const View& view);
    int AddLight(const Sun* sun);
    void AddRectangles(const DrawCall& call, int viewIndex);
    void AddShapes(int viewIndex, const Rect& clip);  // adds the painter's items; `clip`: visible pixels, empty for all
    void ApplyEffect(const Material& material);       // changes the picture drawn so far
    ShapePainter painter;
    void MergeShapesOf(const Object& model) { m_mergedBatches.MergeShapesOf(model); }
    int Width() const { return m_renderTarget->width; }
    int Height() const { return m_renderTarget->height; }

    void Draw();  // second phase: sends everything to the graphics card

    struct Batch : ShapePainter::Item {
        int instanceCount;
    };
    struct ValueSources {  // sources of a shader's values
        const Material* material;
        const ShaderValues *slotOverrides = nullptr, *rendererOverrides = nullptr;
    };

    // For benchmarks, which measure the draw calls alone.
    const std::vector<Batch>& Batches() const { return m_batches; }
    void FillBuffers() const;
    void Submit(const Batch& batch) const;

private:
    struct Step {
        enum Kind { Bind, Finish, Clear, Rectangles, Shapes, Effect } kind;
        Texture* target;
        Color background;
        bool clearsColors;
        const DrawCall* call;
        const Material* material;
        int viewIndex, first, count;
        Rect clip;
    };
    Step& Add(Step::Kind kind);
    void Close();
    void Upload();
    void DrawBatch(const Batch& batch);
    void DrawRectangles(const Step& step);
    void DrawEffect(const Step& step);
    enum class WrapMode { Repeated, Clamped };
    void SetShaderValues(Program& program, const ValueSources& sources, Texture* mainTexture, WrapMode wrapMode);
    void SetTexture(int unit, Texture& texture, bool isClamped);
    void BindProgram(const Program& program);
    struct BlendState {
        bool isOn = false, testsDepth = false, writesDepth = false;
    };
    void SetBlendState(BlendState state);
    void SetAlphaToCoverage(bool isOn);
    struct Culling {
        bool isOn = false, isMirrored = false;
    };
    void SetCulling(Culling state);
    void EnsureTriangles(int rectangleCount);

    void AddMergedBatch(const GpuMesh& mesh);
    void AddToBatch(const ShapePainter::Item& item, int firstBatch);

    MergedBatches m_mergedBatches;
    std::vector<Step> m_steps;
    std::vector<Batch> m_batches;
    std::vector<const ShapePainter::Item*> m_similarItems;
    std::vector<Vector4> m_matrixRows;  // three for each shape
    std::vector<StripVertex> m_stripVertices;
    std::vector<Texture*> m_openedTextures;
    const RenderTarget* m_renderTarget = nullptr;
    Texture* m_targetTexture = nullptr;

    void CreateContextObjects();               // creates the objects of a new context
    std::optional<CreationContext> m_context;  // empty before the first call of CreateContextObjects
    GLuint m_blocksBuffer = 0, m_rowsBuffer = 0, m_stripsBuffer = 0, m_trianglesBuffer = 0, m_stripLayout = 0;
    GLuint m_emptyLayout = 0, m_repeatSampler = 0, m_clampSampler = 0;
    int m_maxRectangles = 0;
    std::unique_ptr<Texture> m_whiteTexture;

    // Current state of the card.
    GLuint m_program = 0, m_textures[4] = {}, m_samplers[4] = {};
    int m_blendState = -1, m_cullState = -1, m_lightIndex = -1;
    bool m_isAlphaToCoverageOn = false;
};
