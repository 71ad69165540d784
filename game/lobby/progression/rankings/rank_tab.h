// A tab above the rankings, or above their rules.
#pragma once
#include "world/object.h"

struct RankTab {
    Ref<Object> ButtonObject, OnObject, OffObject, InfoObject;  // InfoObject: the tab's content
    FIELDS(ButtonObject, OnObject, OffObject, InfoObject)
    void Active(bool isSelected);
};
