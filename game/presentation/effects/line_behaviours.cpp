/*
 * Moves a trail with the touch and stretches a line between two objects. The trail component polls
 * the input in each frame and switches between an idle and a dragging state. The line component
 * gets its two ends once, copies their positions into the line late in each frame, and destroys
 * its object after the given time.
 */
#include "game/presentation/effects/line_behaviours.h"

#include "core/bundle_rules.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/input_helper.h"
#include "render/effects.h"

COMPONENT(DragLineRenderer, MonoBehaviourObject)
COMPONENT(DummyLine, MonoBehaviourObject)
FOR_BUNDLES(DummyLine)

void DragLineRenderer::OnWake() {
    m_trail = Host()->Get<TrailRenderer>();
    if (!gameCamera) gameCamera = Camera::Main();
}

void DragLineRenderer::OnFrame() {
    if (!m_trail || !gameCamera) return;
    if (!m_isDragging) {
        // The frame of the press only changes the state. The trail first moves in the next frame,
        // if the touch is still held.
        if (InputHelper::IsPressed()) StartDrag();
    } else if (!InputHelper::IsPress()) {
        StopDrag();
    } else {
        Vector3 at = gameCamera->ScreenToViewport(InputHelper::TouchPos());
        at.z = 1;
        m_trail->Host()->SetPosition(gameCamera->ViewportToWorld(at));
    }
}

void DummyLine::SetLink(Ref<Object> sour, Ref<Object> desc, float time) {
    m_from = std::move(sour);
    m_to = std::move(desc);
    if (m_line) {
        m_line->isWorldSpace = true;
        m_line->points.resize(2);
    }
    // Places both ends at once, so that the line doesn't show old points until the next late
    // frame.
    OnLateFrame();
    Restart("link", Utility::coWait(time, [this] { Host()->Destroy(); }));
}

void DummyLine::OnLateFrame() {
    if (!m_line || !m_from || !m_to) return;
    m_line->SetPoint(0, m_to->Position());
    m_line->SetPoint(1, m_from->Position());
}
