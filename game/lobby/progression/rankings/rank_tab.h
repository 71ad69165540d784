// A tab above the rankings, or above their rules.
#pragma once
#include "world/object.h"

struct RankTab {
    Ref<Object> ButtonObject, OnObject, OffObject, InfoObject;  // the last one: what belongs to it
    FIELDS(ButtonObject, OnObject, OffObject, InfoObject)
    void Active(bool isSelected);
};
