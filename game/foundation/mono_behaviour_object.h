// Base of most components of the game. Gives short access to the object and its other components.
#pragma once
#include "world/component.h"
#include "world/object.h"

class Body;
class ClipPlayer;
class Collider;

class MonoBehaviourObject : public Component {
public:
    Ref<Object> _gameObject() const { return Host(); }
    Ref<Object> _transform() const { return Host(); }
    Ref<Body> _rigidbody() const;  // this and the next two are null if missing
    Ref<Collider> _collider() const;
    Ref<ClipPlayer> _animation() const;

    Vector3 _position() const { return Host()->Position(); }
    void _position(Vector3 to) { Host()->SetPosition(to); }
    Vector3 _localPosition() const { return Host()->LocalPosition(); }
    void _localPosition(Vector3 to) { Host()->SetLocalPosition(to); }
    Quaternion _rotation() const { return Host()->Rotation(); }
    void _rotation(Quaternion to) { Host()->SetRotation(to); }
    bool _activeSelf() const { return Host()->IsActiveSelf(); }
    bool _activeInHierarchy() const { return Host()->IsActive(); }
    virtual void SetActive(bool state) { Host()->SetActive(state); }

private:
    mutable Ref<Body> m_rigidbody;
    mutable Ref<Collider> m_collider;
    mutable Ref<ClipPlayer> m_animtaion;
};
