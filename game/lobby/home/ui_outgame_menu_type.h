// Marks an object as part of a lobby tab. No layout uses this component.
#pragma once
#include "game/refdata/common_enums.h"
#include "world/component.h"

class UIOutgameMenuType : public Component {
public:
    CommonDefine::eOutgameMenu Type{};
    FIELDS(Type)
};
