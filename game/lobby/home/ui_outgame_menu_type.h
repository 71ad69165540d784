// An object's lobby tab. No layout uses it.
#pragma once
#include "game/refdata/common_enums.h"
#include "world/component.h"

class UIOutgameMenuType : public Component {
public:
    CommonDefine::eOutgameMenu Type{};
    FIELDS(Type)
};
