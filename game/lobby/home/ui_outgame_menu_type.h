// Marks the lobby tab that an object belongs to.
#pragma once
#include "game/refdata/common_enums.h"
#include "world/component.h"

class UIOutgameMenuType : public Component {
public:
    CommonDefine::eOutgameMenu Type{};
    FIELDS(Type)
};
