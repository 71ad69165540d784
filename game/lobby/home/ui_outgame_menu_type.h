// Marks an object as part of a lobby tab. Not used yet.
#pragma once
#include "game/refdata/common_enums.h"
#include "world/component.h"

class UIOutgameMenuType : public Component {
public:
    CommonDefine::eOutgameMenu Type{};
    FIELDS(Type)
};
