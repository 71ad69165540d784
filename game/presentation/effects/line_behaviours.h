// Components that draw lines. Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Camera;
class LineRenderer;
class TrailRenderer;

class DragLineRenderer : public MonoBehaviourObject {  // makes the trail on its object follow the touch
public:
    Ref<Camera> gameCamera;  // null for the main camera
    FIELDS(gameCamera)
    OPERATIONS(StartDrag, StopDrag)
    void StartDrag() { m_isDragging = true; }
    void StopDrag() { m_isDragging = false; }

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Ref<TrailRenderer> m_trail;
    bool m_isDragging = false;
};

class DummyLine : public MonoBehaviourObject {  // draws a line between two objects
public:
    Ref<LineRenderer> m_line;
    FIELDS(m_line)
    void SetLink(Ref<Object> sour, Ref<Object> desc, float time);  // destroys this object after `time` seconds

protected:
    void OnLateFrame() override;

private:
    Ref<Object> m_from, m_to;
};
