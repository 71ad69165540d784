// Moves an object along a curve between three markers, in real time: also while the game is slowed or paused.
#pragma once
#include "game/battle/camera/ignore_time_scale.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/curves.h"

class Bezier3Object : public Component {
public:
    using Space = Utility::Space;
    enum class EType { Start, Control, End };
    Space m_targetSpace = Space::World, m_pathSpace = Space::World;  // space of the moved object, space of the markers
    Ref<Object> m_target, m_start, m_ctrl, m_end;
    FIELDS(m_targetSpace, m_pathSpace, m_target, m_start, m_ctrl, m_end)

    void Play(float speed, Callback<> callback = {});  // takes 1 / speed seconds
    void PlayInverse(float speed, Callback<> callback = {});
    void Stop();  // returns to the first marker without calling the callback
    Vector3 GetPath(EType type, Space space) const;
    void SetPos(Vector3 pos);

protected:
    void OnFrame() override;

private:
    Bezier3 m_path;  // made from the markers' positions when Play is called
    IgnoreTimeScale m_timer;
    Callback<> m_callback;
    float m_speed = 1, m_startValue = 0, m_endValue = 1;
    bool m_isPlay = false;
};
