// Components that create or change the mesh of their object. Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class DiskObject : public MonoBehaviourObject {
public:
    float radius = 1;
    Color color;
    FIELDS(radius, color)
    OPERATIONS(CreateDisk)
    void CreateDisk();

protected:
    void OnWake() override { CreateDisk(); }
};

class DoubleSideMesh : public MonoBehaviourObject {  // makes the mesh visible from behind, too
protected:
    void OnStart() override;
};
