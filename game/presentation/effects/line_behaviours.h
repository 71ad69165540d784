// Small behaviours that draw lines.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Camera;
class LineRenderer;
class TrailRenderer;

class DragLineRenderer : public MonoBehaviourObject {  // the trail beside it follows the finger
public:
    Ref<Camera> gameCamera;  // none: the main one
    FIELDS(gameCamera)
    OPERATIONS(StartDrag, StopDrag)
    void StartDrag() { m_isDrag = true; }
    void StopDrag() { m_isDrag = false; }

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Ref<TrailRenderer> m_trail;
    bool m_isDrag = false;
};

class DummyLine : public MonoBehaviourObject {  // ties two objects together for a while
public:
    Ref<LineRenderer> m_line;
    FIELDS(m_line)
    void SetLink(Ref<Object> sour, Ref<Object> desc, float time);  // after so many seconds it is gone

protected:
    void OnLate() override;

private:
    Ref<Object> m_from, m_to;
};
