// Small behaviours that make or change the mesh beside them.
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

class DoubleSideMesh : public MonoBehaviourObject {  // can be seen, and lit, from behind, too
protected:
    void OnStart() override;
};
