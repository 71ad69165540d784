// One frame's drawing, in two halves: what is to be drawn is noted down first, then the card is told.
#pragma once
#include "render/merged_batches.h"

class Frame {
public:
    static Frame& Current();
    // Noting down. What is drawn lands on the latest render target opened.
    void Begin();
    void Open(const Ref<Texture>& target, Color background);  // cleared, if it is the first time in this frame
    bool HasOpened(const Texture& target) const;
    int AddView(const View& view);
    int AddLight(const Sun* sun);
    void Rectangles(const DrawCall& call, int view);
    void Shapes(int view, const Rect& cut);  // what the painter holds; pixels, without a size: everything
    void Through(const Material& material);  // the picture so far
    ShapePainter painter;
    void Learn(const Object& model) { m_merged.Learn(model); }
    int Width() const { return m_renderTarget->width; }
    int Height() const { return m_renderTarget->height; }

    void Draw();  // all of it

    struct Batch : ShapePainter::Item {
        int instances;
    };
    struct Values {  // where a shader's come from
        const Material* material;
        const ShaderValues *slot = nullptr, *renderer = nullptr;  // its own for this material, and for all of its own
    };

    // For measuring: the calls alone.
    const std::vector<Batch>& Batches() const { return m_batches; }
    void Fill() const;
    void Submit(const Batch& batch) const;

private:
    struct Step {
        enum Kind { Use, Finish, Clear, Rectangles, Shapes, Through } kind;
        Texture* target;
        Color background;
        bool isWhole;  // clears colours too
        const DrawCall* call;
        const Material* material;
        int view, first, count;
        Rect cut;
    };
    Step& Add(Step::Kind kind);
    void Close();
    void Upload();
    void DrawBatch(const Batch& batch);
    void DrawRectangles(const Step& step);
    void DrawThrough(const Step& step);
    enum class Edge { Repeated, Clamped };
    void SetValues(Program& program, const Values& values, Texture* main, Edge edge);
    void SetPicture(int unit, Texture& texture, bool isClamped);
    void Use(const Program& program);
    struct Mixing {
        bool isMixed = false, hasDepth = false, writesDepth = false;
    };
    void Blend(Mixing how);
    void Thin(bool isOn);
    struct Culling {
        bool isOn = false, isTurned = false;
    };
    void Cull(Culling how);
    void NeedTriangles(int rectangles);

    void AddMerged(const MeshOnCard& mesh);
    void AddToBatch(const ShapePainter::Item& item, int firstBatch);

    MergedBatches m_merged;
    std::vector<Step> m_steps;
    std::vector<Batch> m_batches;
    std::vector<const ShapePainter::Item*> m_alike;
    std::vector<Vector4> m_rows;  // three for each shape
    std::vector<StripVertex> m_strips;
    std::vector<Texture*> m_drawnOn;
    const RenderTarget* m_renderTarget = nullptr;
    Texture* m_target = nullptr;

    void Prepare();                      // for a context that is new
    std::optional<OnContext> m_context;  // none: there was none yet
    GLuint m_blocksBuffer = 0, m_rowsBuffer = 0, m_stripsBuffer = 0, m_trianglesBuffer = 0, m_stripLayout = 0;
    GLuint m_empty = 0, m_repeat = 0, m_clamp = 0;
    int m_triangles = 0;
    std::unique_ptr<Texture> m_white;

    // What the card is set to.
    GLuint m_program = 0, m_pictures[4] = {}, m_samplers[4] = {};
    int m_blend = -1, m_cull = -1, m_light = -1;
    bool m_isThin = false;
};
