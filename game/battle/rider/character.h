// Components for rider templates. Not used yet.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"

class Character : public MonoBehaviourObject {};

// Holds data only. CreateCharacter is empty, so calling it has no effect and the names and lists
// below stay unread here.
class CharacterObjectPack : public MonoBehaviourObject {
public:
    std::string objectName = "Character", parentTransformName = "Object152";
    std::vector<Ref<Object>> PackList, PackChildrenList;
    FIELDS(objectName, parentTransformName, PackList, PackChildrenList)
    void CreateCharacter() {}
};
